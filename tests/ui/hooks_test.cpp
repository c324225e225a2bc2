// Lower rooms ask the rooms above them through function pointers. If one stays empty, the lower room silently uses a
// fallback, and nobody would notice.
#include <filesystem>
#include <map>

#include "base/text.h"
#include "cardkit/card_kit.h"
#include "core/player/board_skins.h"
#include "core/player/card_look.h"
#include "core/player/card_news.h"
#include "core/player/deck_editor_model.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/match_config.h"
#include "core/player/saved_record.h"
#include "core/presentation/card_moments.h"
#include "platform/account_sync.h"
#include "platform/auth_service.h"
#include "platform/qk_http_client.h"
#include "ui/battle/battle_view.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/explain_popup.h"
#include "ui/detail/card_detail.h"
#include "ui/game.h"
#include "ui/menu/menu_hooks.h"
#include "ui/toolkit/font_installer.h"
#include "ui/toolkit/screen_header.h"

namespace qm {
namespace {

// The hooks hold what install_game() has put there through GameTest, plus what a test fills
// itself.
class HooksTest : public GameTest {
 protected:
  // The root is static and outlives the test. Set back here, it is restored even after a failed
  // expectation, and later tests read the usual skins again.
  ~HooksTest() override { CardSkins::skins_root = CardSkins::ROOT; }
};

// Two checks work together: the first asks whether the listed hooks are filled, the second
// searches the headers for hooks that the list forgot.
TEST_F(HooksTest, EachOneInAHeaderIsAnsweredOnceSomebodyPlays) {
  // These calls must come before the list, because it reads each pointer once, as it is built. A
  // hook filled later would still count as empty.
  AuthService::client();
  AccountSync::start();
  CardSkins::ensure_art_resolver();
  // A key is the header's file name, a blank and the pointer's name, exactly as the search below
  // puts it together. A null pointer turns into false.
  const std::map<std::string, bool> answered = {
      {"battle_view.h fill_extras", BattleView::fill_extras},
      {"board_skins.h decodes", BoardSkins::decodes},
      {"board_skins.h on_saved", BoardSkins::on_saved},
      {"card_detail.h collection_part", CardDetail::collection_part},
      {"card_kit.h art_resolver", CardKit::art_resolver},
      {"card_look.h authored_variants", CardLook::authored_variants},
      {"card_look.h on_saved", CardLook::on_saved},
      {"card_moments.h chosen_variant", CardMoments::chosen_variant},
      {"card_news.h on_saved", CardNews::on_saved},
      {"daily_challenge_screen.h recorder", true},  // may stay empty: the server records then
      {"deck_editor_model.h on_used", DeckEditorModel::on_used},
      {"deck_store.h on_saved", DeckStore::on_saved},
      {"economy.h account_id_answer", Economy::account_id_answer},
      {"economy.h send", Economy::send},
      {"economy.h signed_member_answer", Economy::signed_member_answer},
      {"explain_popup.h open_glossary", ExplainPopup::open_glossary},
      {"font_installer.h card_fonts", FontInstaller::card_fonts},
      {"fx.h card_outline", Fx::card_outline},
      {"match_config.h choose_opponent", MatchConfig::choose_opponent},
      {"match_config.h on_board_saved", MatchConfig::on_board_saved},
      {"menu_hooks.h begin_tour", MenuHooks::begin_tour},
      {"menu_hooks.h decline_tutorial", MenuHooks::decline_tutorial},
      {"menu_hooks.h name_prompt", MenuHooks::name_prompt},
      {"menu_hooks.h prepare_online", MenuHooks::prepare_online},
      {"menu_hooks.h prepare_return", MenuHooks::prepare_return},
      {"menu_hooks.h prepare_tutorial", MenuHooks::prepare_tutorial},
      {"menu_hooks.h tutorial_due", MenuHooks::tutorial_due},
      {"qk_http_client.h transport", QKHttpClient::transport},
      {"saved_record.h tell_of_saved_file", tell_of_saved_file},
      {"screen_header.h account_name", ScreenHeader::account_name},
      {"screen_nav.h on_view", ScreenNav::on_view},
      {"settings.h on_unsaved", Settings::on_unsaved},
  };
  for (const auto& [hook, is_answered] : answered) EXPECT_TRUE(is_answered) << hook << ": see ui/install_game.cpp";

  // The path is relative, so the test has to run in the folder that holds src; otherwise the
  // iterator throws.
  for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
    if (file.path().extension() != ".h") continue;
    for (const std::string& line : split(read_file(file.path()), "\n")) {
      const std::string declared(trim(line));
      // Without "(*" find() gives npos, and adding 2 wraps it round to 1, which is why a name
      // below 2 means no pointer. In "static int (*send)(int);" the bracket is at 11, so the name
      // runs from 13 up to 17.
      const size_t name = declared.find("(*") + 2, end = declared.find(")(", name);
      if (name < 2 || end == std::string::npos) continue;
      // Only lines that begin with static or extern count, so parameters and plain members of
      // pointer type are passed over.
      if (!starts_with(declared, "static") && !starts_with(declared, "extern")) continue;
      const std::string hook = file.path().filename().string() + " " + declared.substr(name, end - name);
      EXPECT_TRUE(answered.contains(hook)) << hook << ": ask for it here";
    }
  }
}

TEST_F(HooksTest, TheCardsAnswerLowerRooms) {
  // The folders are the card's name in small letters and the variant's name; an empty manifest is
  // enough for the variant to be offered.
  write_user_file("skins/mend/gold/manifest.json", "{}");
  CardSkins::skins_root = user_path("skins");
  EXPECT_TRUE(contains(CardLook::variants_of("Mend"), "gold")) << "a second skin on disk is offered";
  EXPECT_FALSE(BoardSkins::decodes("no picture", "png"));
  EXPECT_EQ(Fx::card_outline({100, 146}), CardFrame::pentagon({100, 146}));
}

}  // namespace
}  // namespace qm
