// What a phone held across shows without scrolling. tools/check-phone looks for what is too small or cut off.
#include "core/i18n.h"
#include "core/player/match_config.h"
#include "net/protocol.h"
#include "ui/decks/deck_editor.h"
#include "ui/game.h"
#include "ui/online/online_screen.h"

namespace qm {
namespace {

class PhoneAcrossTest : public GameTest {
 protected:
  PhoneAcrossTest() {
    force_touch_device(true);
    stage.device.scale = 2.5f;
  }
  template <class Shown>
  Shown& open(Vec2 pixels) {
    stage.set_pixels(pixels);
    ScreenNav::go(Shown::SCENE);
    stage.run_for(0.5);
    return *static_cast<Shown*>(ScreenNav::current());
  }
  static constexpr Vec2 FORMS[] = {{2400, 1080}, {1920, 1080}, {1440, 1080}};
};

TEST_F(PhoneAcrossTest, WhoWaitsForARivalCanCancel) {
  for (const Vec2 pixels : FORMS)
    for (const char* code : {"", "K7RMQ"}) {
      SCOPED_TRACE(number_text(pixels.x) + code);
      auto& screen = open<OnlineScreen>(pixels);
      screen.show_room_code(code);
      screen.show_search(*code ? Protocol::MODE_CREATE : Protocol::MODE_RANKED, 1);
      stage.run_for(0.2);
      const Rect button = screen.cancel_button->global_rect();
      EXPECT_EQ(button.clipped(screen.cancel_button->ancestor<Scroll>()->global_rect()), button);
    }
}

TEST_F(PhoneAcrossTest, ARefusalIsSeenWithoutScrolling) {
  MatchConfig::dev_anonymous = true;
  for (const Vec2 pixels : {FORMS[0], FORMS[2], Vec2(1080, 2400)}) {
    SCOPED_TRACE(number_text(pixels.x));
    auto& screen = open<OnlineScreen>(pixels);
    screen.join_button->press();  // without a code
    stage.run_for(0.2);
    const Rect text = screen.status_label->global_rect();
    EXPECT_FALSE(screen.status_label->text().empty());
    EXPECT_EQ(text.clipped(screen.status_label->ancestor<Scroll>()->global_rect()), text);
  }
}

TEST_F(PhoneAcrossTest, TheDeckEditorsButtonsShareALine) {
  for (const Vec2 pixels : FORMS)
    for (const char* language : {"en", "es"}) {
      SCOPED_TRACE(number_text(pixels.x) + language);
      I18n::use_language(language);
      auto& editor = open<DeckEditor>(pixels);
      editor.show_deck(editor.model.current());
      stage.run_for(0.2);
      EXPECT_EQ(editor.use->global_rect().center().y, editor.picker->global_rect().center().y);
    }
}

}  // namespace
}  // namespace qm
