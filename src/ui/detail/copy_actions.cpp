#include "ui/detail/copy_actions.h"

#include "core/i18n.h"
#include "core/player/progression_data.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/item_actions.h"
#include "ui/detail/mastery_views.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr Color DUST = Color::hex("a6ccff");

int64_t price(const char* table, const std::string& item) {
  return get_int(ProgressionData::config(table), ProgressionData::rarity_of(item));
}

}  // namespace

bool CopyActions::applies(const std::string& item) {
  return Economy::limited() && ProgressionData::has_item(item) && !ProgressionData::is_free(item);
}

bool CopyActions::wants_craft(const std::string& item, int usable, int limit) {
  return applies(item) && usable < limit && !ProgressionData::reward_only(item);
}

CopyActions::CopyActions(std::string item, bool compact) : Column(6), _item(std::move(item)), _compact(compact) {
  name = "CopyActions";
  if (!compact) _copies = &InfoParts::wrapped(*this, "", 17, UITheme::MUTED);
  const bool shared = !compact && TouchKit::is_upright_phone();  // the buttons share the width
  Container& row = shared ? static_cast<Container&>(add<Row>(8.0f)) : add<Flow>(8.0f, 6.0f);
  if (compact) static_cast<Flow&>(row).set_align(Align::center);
  if (!ProgressionData::reward_only(_item)) {
    // On a missing card, crafting comes first.
    const bool missing = Economy::copies(_item) + Economy::invested(_item) == 0;
    craft_button = _add_button(row, "Craft", tr("collection.craft_n_dust", price("craft", _item)),
                               missing && !compact ? UITheme::BUTTON_PRIMARY : UITheme::BUTTON_SECONDARY,
                               [this] { return ItemActions::craft(_item); });
    if (!compact)
      convert_button = _add_button(row, "Convert", tr("collection.convert_one_n_dust", price("convert", _item)),
                                   UITheme::BUTTON_SECONDARY, [this] { return Economy::convert_copies(_item, 1); });
  }
  if (!compact) {
    invest_button = _add_button(row, "Invest", tr("collection.invest"), UITheme::BUTTON_SECONDARY,
                                [this] { return Economy::invest(_item); });
    invest_button->tooltip = tr("collection.invest_hint");
  }
  _problem = &InfoParts::wrapped(*this, "", compact ? 14 : 16, UITheme::ENEMY);
  _problem->name = "Problem";
  _problem->hide();
  _collection_changes = Economy::listen([this] { _tell(""); });  // it spoke of the old collection
  _show();
}

Button* CopyActions::_add_button(Container& row, const char* node_name, std::string text, std::string_view variant,
                                 Action action) {
  Button& button = InfoParts::button(
      row, std::move(text), [this, action] { start(_act(action())); }, {0, 38}, variant);
  button.name = node_name;
  button.ignore_double_presses();
  button.override_font_size("font_size", _compact ? 14 : 17);
  const bool shared = dynamic_cast<Row*>(&row);
  button.set_wrap(_compact || shared ? Wrap::words : Wrap::none);
  button.expand(shared, false);
  if (_compact) button.set_minimum({132, 40});  // no wider than the card above it
  if (variant == UITheme::BUTTON_SECONDARY && node_name != std::string_view("Invest"))
    button.override_color("font_color", DUST);
  return &button;
}

void CopyActions::_show() {
  const bool member = Economy::signed_member() && Economy::limited(), has_copies = Economy::copies(_item) > 0;
  const bool poor = craft_button && Economy::dust() < price("craft", _item);
  if (_copies)
    _copies->set_text(tr("collection.copies_invested", Economy::copies(_item), Economy::invested(_item)) +
                      (poor && !_problem->visible() ? " · " + tr("economy.error_not_enough_dust") : ""));
  const auto allow = [&](Button* button, bool possible) {
    if (button) button->set_disabled(_request.busy() || !member || !possible);
  };
  allow(craft_button, !poor);
  allow(convert_button, has_copies);
  allow(invest_button, MasteryViews::can_invest(_item));
}

void CopyActions::_tell(const std::string& problem) {
  _problem->set_text(problem);
  _problem->set_visible(!problem.empty());
  _show();
}

// After a success the collection has changed, and this box may already be gone.
Task<> CopyActions::_act(Task<EconomyOutcome> action) {
  const EconomyOutcome outcome = co_await _request.ask(std::move(action));
  if (outcome.ok) changed();
}

}  // namespace qm
