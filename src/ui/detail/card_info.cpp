#include "ui/detail/card_info.h"

#include <algorithm>

#include "base/json.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"
#include "core/texts/text_colors.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/card_view.h"
#include "ui/cards/module_chip.h"
#include "ui/cards/module_icon.h"
#include "ui/detail/info_parts.h"
#include "ui/detail/item_texts.h"
#include "ui/toolkit/progress_ui.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

bool flag(CardRef card, std::string_view key) { return card->raw && get_bool(*card->raw, key); }
std::string own_text(CardRef card) { return card->raw ? I18n::card_text(*card->raw) : std::string(); }

// Whether a glossary term explains a card's rules. Its kind and numbers need no terms: they are explained here.
bool explains_rules(const std::string& term) {
  for (std::string_view section : {"mechanics:", "statuses:", "conditions:", "module_modes:"})
    if (starts_with(term, section)) return true;
  return term == "battle:edge" || term == "battle:token";
}

// Includes the terms of each part of a composed ability. "Composed" itself is only explained if there are several
// parts.
Terms terms_of_rules(CardRef card) {
  Terms terms;
  const auto add = [&](const Terms& more) {
    for (const std::string& term : more)
      if (explains_rules(term) && !contains(terms, term)) terms.push_back(term);
  };
  add(Explain::keys_for_card(card));
  bool several = false;
  for (AbilityRef ability : card->abilities) {
    if (!ability->is_composed()) continue;
    add(Explain::keys_for_abilities(ability->effects));
    several = several || ability->effects.size() > 1;
  }
  if (!several) std::erase(terms, "mechanics:composed");
  return terms;
}

void add_objective_bar(Column& in, const char* text, int value, int target, Color color) {
  Row& row = in.add<Row>(12);
  InfoParts::line(row, tr(text, value, target), 17, UITheme::TEXT).set_minimum({150, 0});
  ProgressBar& bar = row.adopt(ProgressUI::bar(color, value, target, 16));
  bar.expand(true, false).fit(Fit::fill, Fit::center);
}

void add_objective_bars(Column& in, CardRef card) {
  const Json& progress = get_list(*card->raw, "progress");
  const auto value = [&](size_t seat) {
    return seat < progress.size() && progress[seat].is_number() ? progress[seat].get<int>() : 0;
  };
  const int target = std::max<int>(static_cast<int>(get_int(*card->raw, "target", 1)), 1);
  add_objective_bar(in, "objective.you_progress", value(0), target, UITheme::PLAYER);
  add_objective_bar(in, "objective.rival_progress", value(1), target, UITheme::ENEMY);
}

void add_essence(Column& in, CardRef card, bool may_evolve) {
  if (card->essence_cost.present) {
    Column& price = InfoParts::section(in, tr("card_detail.essence_cost"), UITheme::ACCENT);
    InfoParts::wrapped(price, EffectText::price_text(card->essence_cost), 18, UITheme::TEXT);
  }
  if (!may_evolve || card->evolutions.empty()) return;
  Column& routes = InfoParts::section(in, tr("card_detail.evolutions"), TextColors::color("buff"));
  for (const Route& route : card->evolutions)
    InfoParts::wrapped(routes, EffectText::route_text(route), 18, UITheme::TEXT);
}

// How the module's abilities may be used, each way once
std::string modes_of(CardRef module) {
  std::string lines;
  std::vector<std::string> seen;
  for (AbilityRef ability : module->abilities) {
    const std::string mode =
        get_text(*ability->raw, "mode", ability->effect == Effect::consume_bonus ? "consumed" : "always");
    const Glossary::ModuleMode* known = Glossary::module_mode(mode);
    if (!known || contains(seen, mode)) continue;
    seen.push_back(mode);
    lines += "\n" + TextColors::tag(known->category, fill("%s %s", {known->symbol, tr(known->title_key)}), false);
  }
  return lines;
}

std::string state_of(ModuleState state) {
  if (state == ModuleState::active) return TextColors::tag("buff", tr("card_detail.module_active"));
  const ModuleChip::StateLook& look = ModuleChip::state_look(state);
  return TextColors::tag(look.tone, fill("%s %s", {look.mark, tr(look.text_key)}), false);
}

}  // namespace

// ---- Head ----

void CardInfo::add_head(Column& in, CardRef card) {
  constexpr float CLOSE_BUTTON = 56;                // covers the end of this row
  const bool phone = TouchKit::is_upright_phone();  // there it is below, and the name needs the whole row
  const std::string faction(text_of(card->faction));
  const Color color = UITheme::faction_color(faction);
  Column& head = in.add<Column>(8);
  Row& row = head.add<Row>(InfoParts::GAP);
  Label& name = row.adopt(UITheme::title_label(I18n::card_name(card->name), 38));
  name.name = "CardName";
  name.set_align(Align::begin);
  name.set_wrap(Wrap::words);
  name.expand(true, false);
  Row& second = phone ? head.add<Row>(8) : row;

  std::string kind = EffectText::kind_line(card);
  if (!flag(card, "objective") && !flag(card, "permanent") && !CardSkins::is_costless(card))
    kind += "  ·  " + tr("card_detail.cost_n", card->cost);
  InfoParts::wrapped(phone ? static_cast<Node&>(second) : head, std::move(kind), 20, UITheme::TEXT);
  if (!faction.empty()) InfoParts::tag(second, I18n::faction_name(faction), color);
  if (card->family != Family::none) InfoParts::tag(second, I18n::family_name(text_of(card->family)), color);
  if (!phone) row.add<Spacer>(Vec2(CLOSE_BUTTON, 0));
  if (card->is_module() && !flag(card, "permanent"))
    InfoParts::wrapped(head, tr("card_detail.module_card_goes_deck_drawn"), 17, UITheme::MODULE_CARD);
}

// ---- Rules ----

void CardInfo::add_keyword_help(Column& in, CardRef card) {
  for (Keyword keyword : card->keywords)
    if (const std::string help = EffectText::keyword_help(text_of(keyword)); !help.empty())
      InfoParts::note(in, fill("%s: %s", {EffectText::keyword_name(keyword), help}));
}

void CardInfo::add_rules(Column& in, CardRef card, bool may_evolve) {
  const bool objective = flag(card, "objective");
  const std::string faction = card->faction == Faction::none ? "neutral" : std::string(text_of(card->faction));
  const TextLines lines = EffectText::lines_for(card);
  Column& box = InfoParts::ground(in, tr("card_detail.effects"), faction);
  InfoParts::rich(box,
                  !lines.empty() ? EffectText::bbcode(lines)
                  : objective    ? escape_markup(own_text(card))
                                 : tr("card_detail.no_special_rules"),
                  21);
  if (objective) add_objective_bars(box, card);
  add_keyword_help(box, card);
  for (const std::string& term : terms_of_rules(card)) InfoParts::note(box, Explain::definitions_text({term}));
  if (lines.empty() && !objective && card->raw && !get_text(*card->raw, "rules_text").empty())
    InfoParts::note(box, own_text(card), 16);
  add_essence(in, card, may_evolve);
}

// ---- Collection ----

void CardInfo::add_item_facts(Column& in, const std::string& item) {
  constexpr float SIZE = 14;
  Flow& facts = in.add<Flow>(6.0f, 6.0f);
  facts.name = "ItemFacts";
  const std::string rarity = ProgressionData::rarity_of(item);
  facts.adopt(ProgressUI::chip(ItemTexts::rarity_text(rarity), ItemTexts::rarity_color(rarity), true, SIZE));
  facts.adopt(ProgressUI::chip(ItemTexts::kind_text(ProgressionData::kind_of(item)), UITheme::MUTED, false, SIZE));
  facts.adopt(ProgressUI::chip(ItemTexts::classification(item), UITheme::MUTED, false, SIZE));
  if (ProgressionData::is_free(item))
    facts.adopt(ProgressUI::chip(tr("collection.free_item"), UITheme::GOOD, false, SIZE));
  const RewardSource source = ProgressionData::reward_source(item);
  if (source.kind != RewardSource::none)
    InfoParts::wrapped(in, ItemTexts::source_text(source), 17, UITheme::TEXT).name = "RewardSource";
}

// ---- Modules ----

void CardInfo::add_brought_module(Column& in, CardRef module) {
  Column& box = InfoParts::section(in, tr("card_detail.brings_module"), UITheme::EQUIPMENT);
  add_module(box, module, ModuleChip::PERMANENT);
  card_strip(box, {CardView::equipment_card(module)}, "ModuleCard");
}

void CardInfo::add_module(Column& in, CardRef module, std::string_view place, ModuleState state) {
  constexpr float ICON = 54;
  const bool permanent = place == ModuleChip::PERMANENT;
  Row& row = in.add<Row>(12);
  ModuleIcon& icon = row.add<ModuleIcon>(module, ICON);
  icon.color = ModuleChip::slot_color(place);
  icon.set_minimum({ICON, ICON});
  icon.fit(Fit::begin, Fit::begin);

  std::string text = fill("%s [b]%s[/b]  ·  %s", {ModuleChip::slot_glyph(place), I18n::card_name(module->name),
                                                  tr(permanent ? "common.equipment" : "battle.module")});
  if (!permanent && module->temporary)
    text += "  " + TextColors::tag("keyword",
                                   fill("%s %s", {ModuleChip::TEMPORARY_MARK, tr("module_chip.temporary_tag")}), false);
  text += "   " + state_of(state) + modes_of(module);
  if (const TextLines lines = EffectText::lines_for(module); !lines.empty()) text += "\n" + EffectText::bbcode(lines);
  const std::string terms = Explain::definitions_bbcode(Explain::keys_for_module(module, state));
  if (!terms.empty()) text += "\n" + terms;
  InfoParts::rich(row, std::move(text), 18);
}

// ---- Shared ----

std::string CardInfo::keyword_names(const KeywordList& keywords) {
  std::vector<std::string> names;
  for (Keyword keyword : keywords) names.push_back(EffectText::keyword_name(keyword));
  return join(names, ", ");
}

Flow& CardInfo::card_strip(Node& in, const Cards& cards, std::string_view node_name) {
  Flow& strip = in.add<Flow>(InfoParts::GAP, InfoParts::GAP);
  for (CardRef card : cards) {
    CardView& view = strip.add<CardView>();
    view.name = node_name;
    view.setup(card, {.interactive = false});
  }
  return strip;
}

}  // namespace qm
