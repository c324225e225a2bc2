// For tests of the page, which play with a true mouse or finger: where a control stands, and what somebody who knows
// the rules could do next in a match. Places are those of the page.
#include <emscripten.h>

#include "base/json.h"
#include "net/match_session.h"
#include "scene/stage.h"
#include "scene/widgets.h"
#include "ui/battle/battle.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/battle_widgets.h"
#include "ui/battle/game_over.h"
#include "ui/battle/result_overlay.h"
#include "ui/board/hand_fan.h"
#include "ui/hud/setup_screen.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/screen_nav.h"

namespace qm {

namespace {

Json place(Vec2 at) {
  const Vec2 in_page = at * Stage::get().pixels_a_unit() / Stage::get().device.scale;
  return {std::round(in_page.x), std::round(in_page.y)};
}
Json press(const Control& control) { return {{"press", place(control.global_rect().center())}}; }

// A point where a card of the hand shows: its neighbours cover parts of it.
std::optional<Vec2> grip(const HandFan& hand, int card) {
  constexpr int STEPS = 9;
  const Rect rect = hand.drawn_rect(card);
  for (int i = 1; i < STEPS; ++i) {
    const Vec2 at = rect.position + rect.size * Vec2(static_cast<float>(i) / STEPS, 0.3f);
    if (hand.card_at(at) == card) return at;
  }
  return std::nullopt;
}

Json next_move(Battle& table) {
  const HandFan& hand = *table.ui.hand_box;
  for (int card = 0; card < hand.card_count(); ++card)
    for (int slot = 0; slot < table.slot_count(); ++slot) {
      const SlotView* target = table.slot_view(table.local, slot);
      const std::optional<Vec2> from = grip(hand, card);
      if (target && from && table.session->validate_order(table.local, card, slot, table.local).empty())
        return {{"drag", {place(*from), place(Fx::rect_of(*table.node_for(table.local, slot)).center())}}};
    }
  return press(*table.ui.lock_button);
}

Json match_now(Battle& table) {
  if (table.game_over().was_shown()) {
    Json over = press(*table.ui.result->primary);
    over["over"] = true;
    return over;
  }
  if (table.state() && table.ui.setup_screen->visible() && !table.busy()) return press(*table.ui.setup_screen->button);
  return table.state() && table.may_act() && !table.busy() ? next_move(table) : Json{{"wait", true}};
}

// Whether nothing covers the control's middle, and it is no disabled button.
bool can_be_pressed(const Control& control) {
  const auto* button = dynamic_cast<const Button*>(&control);
  if (button && button->disabled()) return false;
  const Control* there = Stage::get().control_at(control.global_rect().center());
  return there && (there == &control || there->is_below(control));
}

const Control* named(const Node& node, std::string_view name) {
  const Control* control = node.as_control();
  if (control && control->name == name && control->shown() && can_be_pressed(*control)) return control;
  for (const auto& child : node.children())
    if (const Control* found = named(*child, name)) return found;
  return nullptr;
}

Json probe(std::string_view name) {
  if (!name.empty()) {
    const Control* control = named(Stage::get().root(), name);
    return control ? press(*control) : Json();
  }
  Control* screen = ScreenNav::current();
  Json now = {{"screen", screen && !ScreenNav::is_busy() ? screen->name : ""}};
  if (auto* view = dynamic_cast<BattleView*>(screen)) now.update(match_now(view->battle()));
  return now;
}

}  // namespace
}  // namespace qm

extern "C" EMSCRIPTEN_KEEPALIVE const char* qm_probe(const char* name) {
  static std::string answer;
  answer = qm::write_json(qm::probe(name));
  return answer.c_str();
}
