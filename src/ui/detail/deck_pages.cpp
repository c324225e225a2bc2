#include "ui/detail/deck_pages.h"

#include "core/battle/battle_state.h"
#include "core/i18n.h"
#include "core/player/deck_editor_model.h"
#include "core/player/deck_store.h"
#include "core/player/economy.h"
#include "core/player/progression_data.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_cell.h"
#include "ui/cards/card_ink.h"
#include "ui/detail/art_side.h"
#include "ui/detail/card_detail.h"
#include "ui/detail/card_info.h"
#include "ui/detail/info_parts.h"
#include "ui/effects/module_equip_fx.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/lazy_grid.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float NOTE = 17, PAGE_GAP = 10;
constexpr Vec2 BUTTON{180, 44};

// "Attack 3", or "Attack 3 → 5" in the tone of the change.
std::string number_text(const char* same, const char* changed, int before, int after) {
  return TextColors::stat_bbcode(before == after ? tr(same, before) : tr(changed, before, after),
                                 TextColors::stat_tone(after, before));
}
std::string change_text(CardRef unit, CardRef module, std::string_view between) {
  const UnitStats before = DeckStore::stats_with(unit, nullptr), after = DeckStore::stats_with(unit, module);
  std::string text = number_text("card_detail.atk_n", "card_detail.atk_n_n", before.atk, after.atk);
  text += std::string(between) + number_text("card_detail.hp_n", "card_detail.hp_n_n", before.hp, after.hp);
  if (after.shield > 0)
    text += std::string(between) + TextColors::tag("shield", tr("card_detail.shield_n", after.shield));
  if (const int cost = BattleState::cost_with(unit, module); cost != unit->cost)
    text += std::string(between) + TextColors::tag("mana", tr("card_detail.cost_n", cost));
  return text;
}

bool owned(CardRef module) { return Economy::owns(ProgressionData::module_item(module->name)); }

void add_refusal(Column& in, const char* key) { InfoParts::wrapped(in, tr(key), 18, UITheme::EQUIPMENT); }

}  // namespace

// A moving module has already left its old place on the screen. If the screen closes meanwhile, the module still
// arrives in the deck.
DeckPages::DeckPages(CardDetail& detail) : _detail(detail) {
  detail.on_left.connect([this] { _land(); });
}

CardRef DeckPages::module_of(CardRef unit) const {
  const CardRef module = unit->is_unit() ? _deck->module_named(_deck->equipment_of_unit(unit->name)) : no_card();
  return module->empty() ? nullptr : module;
}

ShownStats DeckPages::stats_of(CardRef unit) const {
  ShownStats shown;
  if (const CardRef module = module_of(unit)) {
    const UnitStats stats = DeckStore::stats_with(unit, module);
    shown.atk = stats.atk, shown.hp = stats.hp, shown.shield = stats.shield;
  }
  return shown;
}

// ---- Copies ----

void DeckPages::add_copies(Column& in, CardRef card) {
  const std::string name = card->name;
  const int copies = _deck->copies_of(name), limit = CardDB::copy_limit(card);
  const bool phone = TouchKit::is_upright_phone();  // there both buttons are below, the first with the count
  Node& box = phone ? static_cast<Node&>(in) : InfoParts::section(in, tr("card_detail.deck"), UITheme::PLAYER);
  Row& row = box.add<Row>(PAGE_GAP);
  if (!phone) InfoParts::line(row, tr("card_detail.copies_n_n", copies, limit), 20, UITheme::TEXT).expand(true, false);
  const auto button = [&](const char* key, std::string_view variant, bool possible,
                          std::function<void()> change) -> Button& {
    Button& made = InfoParts::button(
        row, tr(key),
        [this, change = std::move(change)] {
          change();
          _detail.refresh();
        },
        TouchKit::is_phone() ? Vec2() : BUTTON, variant);
    made.name = key;
    made.set_disabled(!possible);
    return made;
  };
  Button& add = button("card_detail.add_deck", UITheme::BUTTON_PRIMARY, _deck->can_add(name),
                       [this, name] { _deck->add_card(name); });
  if (phone) add.set_value(fill("%s: %d / %d", {tr("card_detail.deck"), copies, limit}));
  button("card_detail.remove_from_deck", UITheme::BUTTON_SECONDARY, copies > 0 && !_deck->is_preset(),
         [this, name] { _deck->remove_card(name); });
  if (phone) _detail.claim_for_foot(row);
}

// ---- The module of a unit ----

void DeckPages::add_module_page(Column& in, CardRef unit) {
  _modules = nullptr;
  Column& box = InfoParts::section(in, tr("card_detail.equipment_permanent_module_unit"), UITheme::EQUIPMENT);
  InfoParts::note(box, tr("card_detail.equipment_stays_with_unit_deck"), 16);
  if (_deck->is_preset()) return add_refusal(box, "deck_editor.preset_deck_read_only");
  if (_deck->is_base()) return add_refusal(box, "card_detail.base_deck_has_no_equipment");
  if (_deck->copies_of(unit->name) == 0) return add_refusal(box, "card_detail.add_unit_deck_give_equipment");
  _preview_label = InfoParts::rich(box, "", 22);
  LazyGrid& grid = in.add<LazyGrid>(InfoParts::GAP, InfoParts::GAP);
  grid.eager = !Fx::tweens_on();
  _modules = grid;
  refresh_modules(unit);
}

// Cells whose content is the same stay, with their faces, their place and the focus.
bool DeckPages::refresh_modules(CardRef unit) {
  if (!_modules) return false;
  const CardRef worn = module_of(unit);
  _preview(unit, worn);
  Cards modules = _deck->equipment_catalog();
  std::stable_partition(modules.begin(), modules.end(), [&](CardRef module) { return module == worn; });
  std::vector<LazyGrid::Entry> cells;
  for (CardRef module : modules)
    cells.push_back({module->name,
                     _deck->holder_of(module->name) +
                         (module == worn ? " here"
                          : worn         ? " instead"
                                         : "") +
                         (owned(module) ? "" : " missing"),
                     [this, unit, module] { return _module_cell(unit, module); }});
  _modules->show_cells(std::move(cells));
  return true;
}

std::unique_ptr<Control> DeckPages::_module_cell(CardRef unit, CardRef module) {
  constexpr float WIDTH = CardView::SIZE.x * MODULE_CARD_SCALE;
  const CardRef worn = module_of(unit);
  const std::string holder = _deck->holder_of(module->name);
  const bool equipped = module == worn, move = !equipped && !holder.empty();
  auto cell = std::make_unique<Column>(6.0f);
  cell->name = "ModuleCell";

  CardCell& card = cell->add<CardCell>(MODULE_CARD_SCALE);
  card.name = module->name;
  card.card().name = "ModuleCard";
  card.show_card(CardView::equipment_card(module), {.art_only = TouchKit::is_phone()});  // rules would be too small
  if (!owned(module)) ink_card(card.card());
  card.pressed.connect([this, module] { _detail.go_to(module); });

  Label& status = InfoParts::line(*cell,
                                  equipped ? tr("card_detail.equipped")
                                  : move   ? tr("card_detail.used_by_s", I18n::card_name(holder))
                                           : "",
                                  15, equipped ? UITheme::GOOD : UITheme::ENEMY);
  status.set_align(Align::center, Align::center);
  status.set_clip_text(true);
  status.set_minimum({WIDTH, 22});

  const char* action = equipped ? "card_detail.remove_equipment"
                       : move   ? "card_detail.move_here"
                       : worn   ? "card_detail.replace"
                                : "card_detail.assign";
  Button& button = InfoParts::button(*cell, tr(action),
                                     [this, equipped, move, unit = unit->name, module = module->name] {
                                       equipped ? unassign(unit) : assign(unit, module, move);
                                     },
                                     {WIDTH, 40});
  button.name = "Assign " + module->name;
  if (equipped) return cell;
  for (Control* part : {static_cast<Control*>(&card.card()), static_cast<Control*>(&button)}) {
    part->on_pointer_entered.connect([this, unit, module] { _preview(unit, module); });
    part->on_pointer_left.connect([this, unit] { _preview(unit, module_of(unit)); });
  }
  button.on_focus_gained.connect([this, unit, module] { _preview(unit, module); });
  return cell;
}

void DeckPages::_preview(CardRef unit, CardRef module) {
  if (!_preview_label) return;
  const std::string title =
      module ? tr("card_detail.with_s", I18n::card_name(module->name)) : tr("card_detail.without_equipment");
  _preview_label->set_text(TextColors::span(TextColors::MUTED_HEX, title) + "   " + change_text(unit, module, "   "));
}

// ---- The unit of a module ----

void DeckPages::add_equipment_head(Column& head, Column& in, CardRef module) {
  Label& name = head.adopt(UITheme::title_label(I18n::card_name(module->name), 38, UITheme::EQUIPMENT));
  name.set_align(Align::begin);
  name.set_wrap(Wrap::words);
  InfoParts::tag(head, tr("card_detail.equipment_module_permanent_deck"), UITheme::EQUIPMENT);
  Column& box = InfoParts::section(in, tr("card_detail.effects"), UITheme::EQUIPMENT);
  InfoParts::rich(box, EffectText::bbcode(EffectText::lines_for(module)), 21);
  if (module->raw) InfoParts::note(box, I18n::card_text(*module->raw));
  CardInfo::add_keyword_help(box, module);
  InfoParts::note(in, tr("card_detail.equipment_assigned_unit_deck_stays"), 16);
}

void DeckPages::add_equipment_holder(Column& in, CardRef module) {
  const std::string holder = _deck->holder_of(module->name);
  const bool move = !holder.empty();
  Column& box = InfoParts::section(in, tr("card_detail.assignment"), UITheme::EQUIPMENT);
  InfoParts::wrapped(box, move ? tr("card_detail.carried_by_s", I18n::card_name(holder)) : tr("deck_editor.free"), 21,
                     UITheme::TEXT);
  if (_deck->is_base()) return add_refusal(box, "card_detail.base_deck_has_no_equipment");
  if (_deck->is_preset()) return add_refusal(box, "deck_editor.preset_deck_read_only");
  if (move) {
    Row& row = box.add<Row>(PAGE_GAP);
    InfoParts::button(row, tr("card_detail.go_unit"), [this, holder] {
      _detail.go_to(_deck->card_named(holder));
    }).name = "GoToUnit";
    InfoParts::button(row, tr("card_detail.remove_equipment"), [this, holder] { unassign(holder); }).name = "Remove";
  }
  const std::vector<std::string> free = _deck->free_units(module);
  if (free.empty()) return void(InfoParts::note(box, tr("card_detail.every_unit_deck_already_has"), NOTE));
  InfoParts::note(
      box, tr(move ? "card_detail.move_unit_without_equipment" : "card_detail.assign_unit_without_equipment"), NOTE);
  for (const std::string& unit : free) {
    Row& row = box.add<Row>(PAGE_GAP);
    const bool phone = TouchKit::is_phone();  // has no room for both texts beside the button
    Box& texts = row.add<Box>(phone, phone ? 0.0f : PAGE_GAP);
    texts.expand(true, false);
    InfoParts::line(texts, I18n::card_name(unit), 18, UITheme::TEXT).expand(true, false);
    RichText& change = InfoParts::rich(texts, change_text(_deck->card_named(unit), module, "  ·  "), NOTE);
    change.set_wrap(false);
    change.expand(false, false).fit(Fit::fill, Fit::center);
    change.set_minimum({240, 0});
    InfoParts::button(row, tr(move ? "card_detail.move_here" : "card_detail.assign"),
                      [this, unit, module = module->name, move] { assign(unit, module, move); }, {120, 40})
        .name = "Assign " + unit;
  }
}

// ---- Changes ----

Control* DeckPages::_card_of(const std::string& module) const {
  return _modules ? _modules->find_as<Control>(module) : nullptr;
}

void DeckPages::assign(const std::string& unit, const std::string& module, bool move) {
  if (_equipping) return;
  _on_its_way = Assignment{unit, module, move};
  const Control* card = _card_of(module);
  const CardRef flying = _deck->module_named(module);
  const bool refused = !owned(flying) || !CardDB::equipment_fits(_deck->card_named(unit), flying);
  if (refused || !card || !card->shown() || !Fx::flights_on()) return _land();
  _equipping = true;
  _detail.start(_fly(unit, module, card->global_rect()));
}

void DeckPages::_land() {
  _equipping = false;
  if (!_on_its_way) return;
  const Assignment done = *std::exchange(_on_its_way, std::nullopt);
  if (Control* card = _card_of(done.module)) card->set_alpha(1);
  _deck->assign_equipment(done.unit, done.module, done.move);
  if (_detail.in_tree()) _detail.refresh();
}

void DeckPages::unassign(const std::string& unit) {
  if (_equipping) return;
  _equipping = true;
  _detail.start(_take_off(unit));
}

Task<> DeckPages::_fly(std::string unit, std::string module, Rect from) {
  if (Control* card = _card_of(module)) card->set_alpha(0);
  const CardRef old = _deck->module_named(_deck->equipment_of_unit(unit));
  if (!old->empty()) co_await _burn(old);
  const Rect card = _detail.art().card_rect();
  ModuleEquipFx::Flight flight{.host = card, .target = ModuleEquipFx::badge_point(card), .from = from};
  flight.on_land = [this] { _land(); };
  ModuleEquipFx::play(_detail, _deck->module_named(module), std::move(flight));
}

Task<> DeckPages::_take_off(std::string unit) {
  const CardRef module = _deck->module_named(_deck->equipment_of_unit(unit));
  if (!module->empty() && Fx::flights_on()) co_await _burn(module);
  _equipping = false;
  _deck->remove_equipment(unit);
  _detail.refresh();
}

// The module's card covers that of the unit, which no longer wears it, for a moment and burns away.
Task<> DeckPages::_burn(CardRef module) {
  const Rect card = _detail.art().card_rect();
  const Vec2 size = card.size / 2;
  Control& holder = _detail.adopt(ModuleEquipFx::card_holder(module, size));
  holder.set_layer(ModuleEquipFx::LAYER_Z);
  holder.set_position(_detail.to_local(card.position + card.size * Vec2(0.72f, 0.34f)) - size / 2);
  const Ref<Control> burning = holder;
  for (int i = 0; i < 2; ++i) co_await next_frame();  // its picture has to be on the screen first
  if (!burning) co_return;
  _detail.art().show_card({_detail.art().shown().card});
  if (Fx::dissolve(*burning, _detail, "burn", OLD_FADE_TIME, 2))
    burning->free_later();
  else
    ModuleEquipFx::fade_out(*burning, OLD_FADE_TIME / ModuleEquipFx::FADE_TIME);
  co_await seconds(OLD_FADE_TIME);
}

}  // namespace qm
