/*
 * Puts a placeholder screen wherever the game has no screen of its own, so that navigating there
 * still works. fill_gaps() walks a table of scenes and registers a factory for those that
 * ScreenNav does not know; the factory builds a ComingSoon with the scene's title, and its header
 * leads back to the main menu.
 */
#include "ui/menu/coming_soon.h"

#include "core/i18n.h"
#include "scene/widgets.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

// Scene path and translation key of its title. The views point at string literals, so the
// factories may keep them for good.
constexpr std::pair<std::string_view, std::string_view> SCREENS[] = {{"scenes/profile_screen", "profile.title"},
                                                                     {"scenes/deck_editor", "deck_editor.title"},
                                                                     {"scenes/glossary", "common.glossary"},
                                                                     {"scenes/collection_screen", "collection.title"},
                                                                     {"scenes/shop_screen", "shop.title"},
                                                                     {"scenes/missions_screen", "missions.title"},
                                                                     {"scenes/conquest_path_screen", "campaign.title"},
                                                                     {"scenes/daily_challenge_screen", "daily.title"},
                                                                     {"scenes/expedition_screen", "expedition.title"},
                                                                     {"scenes/ranked_screen", "ranked.title"},
                                                                     {"scenes/account_screen", "common.account"},
                                                                     {"scenes/auth_gate", "common.account"}};

}  // namespace

// Takes a translation key, not finished text; it is translated when the screen is built.
ComingSoon::ComingSoon(std::string_view title) {
  name = "ComingSoon";
  dress();
  auto& page = add<Center>();
  page.cover();
  page.adopt(UITheme::title_label(tr("menu.hub_coming_soon"), static_cast<float>(UITheme::SCREEN_TITLE_SIZE)));
  ScreenHeader::attach(*this, page, tr(title), [this] { cancelled(); });
}

bool ComingSoon::cancelled() {
  go(ScreenNav::MAIN_MENU);
  return true;
}

// Call it after the real screens are registered: a scene known by then is left alone, while one
// missing gets the placeholder.
void ComingSoon::fill_gaps() {
  for (const auto& [scene, title] : SCREENS)
    if (!ScreenNav::has_screen(scene))
      ScreenNav::add_screen(scene, [title = title] { return std::make_unique<ComingSoon>(title); });
}

}  // namespace qm
