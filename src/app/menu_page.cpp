#include "app/menu_page.h"

#include "base/json.h"
#include "base/platform.h"
#include "core/player/economy.h"
#include "ui/menu/main_menu.h"
#include "ui/menu/menu_layouts.h"
#include "ui/toolkit/screen_header.h"

namespace qm {

namespace {

Json mission(const char* event, const char* card_type, int progress, int target) {
  Json objective = {{"event", event}, {"progress", progress}, {"target", target}};
  if (*card_type) objective["filters"] = {{"kind", card_type}};
  return {{"distribution", "DAILY"}, {"state", "ACTIVE"}, {"objectives", Json::array({objective})}};
}

}  // namespace

std::unique_ptr<Control> make_menu_page() {
  Economy::signed_member_answer = [] { return true; };
  ScreenHeader::account_name = [] { return std::string("Wren"); };
  Economy::set_collection({{"level", 14},
                           {"xp", 62},
                           {"gold", 2450},
                           {"dust", 1180},
                           {"packs", {{"standard", 2}}},
                           {"tutorialDone", true}});
  Economy::missions = {
      {"missions", Json::array({mission("MATCH_WON", "", 1, 2), mission("CARD_PLAYED", "spell", 5, 8)})}};
  MenuLayouts::forced_style = option("--menu");
  return std::make_unique<MainMenu>();
}

}  // namespace qm
