// What a slot shows for a unit, an order or nothing: numbers, notes, tooltips and terms. No widget is touched here.

#include "core/battle/battle_state.h"
#include "core/battle/event.h"
#include "core/texts/effect_text.h"
#include "core/texts/text_colors.h"
#include "ui/board/slot_parts.h"
#include "ui/cards/card_tooltip.h"
#include "ui/cards/unit_status.h"
#include "ui/hud/charge_bar_view.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

// Numbers, with the effect of the pending orders

struct Change {
  int atk = 0, hp = 0, shield = 0;
};
// Adds up what all pending orders would change. An empty list gives zeros, which preview_of()
// shows as plain values.
Change sum_of(const std::vector<IncomingOrder>& incoming) {
  Change sum;
  for (const IncomingOrder& order : incoming)
    sum.atk += order.preview.atk, sum.hp += order.preview.hp, sum.shield += order.preview.shield;
  return sum;
}

// The tone is only a view, so the text behind it must outlive the Number.
struct Number {
  std::string text;
  std::string_view tone;
};
// With no change the value keeps the tone passed in; otherwise the sign of the change decides. A
// value of 3 with a change of -5 reads "3→0", or "→0" on phones, since the result stops at zero.
Number preview_of(int value, int change, std::string_view tone) {
  if (change == 0) return {std::to_string(value), tone};
  const int after = std::max(value + change, 0);
  return {TouchKit::is_phone() ? fill("→%d", {after}) : fill("%d→%d", {value, after}), TextColors::delta_tone(change)};
}

struct Strength {
  int atk = 0, hp = 0, max_hp = 0, shield = 0, printed_atk = 0, printed_hp = 0;
};
Strength strength_of(const BattleUnit& unit) {
  return {unit.atk(), unit.hp, unit.max_hp, unit.shield, unit.def->attack, unit.def->health};
}
// A placed card has taken no damage yet, so its health serves as the maximum too. Without preview
// stats the printed values are used, with no shield.
Strength strength_of(CardRef placed, const std::optional<UnitPreview>& stats) {
  const UnitPreview now = stats.value_or(UnitPreview{placed->attack, placed->health, 0});
  return {now.atk, now.hp, now.hp, now.shield, placed->attack, placed->health};
}
ShownStats stats_of(const Strength& s, const std::vector<IncomingOrder>& incoming) {
  return SlotView::gem_stats(s.atk, s.hp, s.max_hp, s.shield, s.printed_atk, s.printed_hp, incoming);
}

// Notes

std::vector<std::string> incoming_lines(const std::vector<IncomingOrder>& incoming) {
  std::vector<std::string> lines;
  // Notes are plain text without a category, so it is found by looking for the translated glossary
  // word. This needs the notes to be in the same language that tr() uses.
  const auto mentions = [](const std::string& note, const char* key) {
    return note.find(tr(key)) != std::string::npos;
  };
  for (const IncomingOrder& order : incoming) {
    const char* heading = order.card->is_module() ? "battle.install_s" : "battle.target_s";
    lines.push_back(TextColors::tag("keyword", tr(heading, escape_markup(shown_name(order.card)))));
    const SpellTarget aim = order.card->target;
    const bool harms = order.card->is_spell() && (aim == SpellTarget::enemy_unit || aim == SpellTarget::enemy_lane);
    for (const std::string& note : order.preview.notes) {
      // The first match wins: a note that mentions both burn and poison is tagged as burn. Only
      // notes with neither word depend on whether the order is a spell aimed at the enemy.
      const char* category = mentions(note, "glossary.burn")     ? "burn"
                             : mentions(note, "glossary.poison") ? "poison"
                             : harms                             ? "debuff"
                                                                 : "buff";
      lines.push_back(TextColors::tag(category, escape_markup(note)));
    }
  }
  return lines;
}

// On phones: symbols and numbers; the opened card shows the rest.
std::vector<std::string> signs_of(const BattleUnit& unit) {
  std::vector<std::string> signs = status_signs(unit);
  if (unit.evolution) signs.push_back(TextColors::tag("buff", "★", false));
  for (const ChargeBar& bar : ChargeBarView::shown(unit.charge_bars()))
    signs.push_back(TextColors::span(ChargeBarView::color_of(bar.counter).to_hex(),
                                     fill("◆\u00a0%d/%d", {bar.value, ChargeBarView::steps(bar)})));
  return signs;
}

// Skips terms already listed, so a keyword shared by two orders is explained once. The term for
// pending orders comes last, and only if there are any.
void add_incoming_terms(Terms& terms, const std::vector<IncomingOrder>& incoming) {
  for (const IncomingOrder& order : incoming)
    for (std::string& term : Explain::keys_for_card(order.card))
      if (std::find(terms.begin(), terms.end(), term) == terms.end()) terms.push_back(std::move(term));
  if (!incoming.empty()) terms.push_back(Explain::key("battle", "pending"));
}

// Tooltip

std::string heading_of(const BattleUnit& unit) {
  const CardRef card = unit.def;
  // The family takes the place of the faction in the heading; the faction is named only for cards
  // without a family.
  const std::string kin = card->family != Family::none ? I18n::family_name(text_of(card->family))
                                                       : I18n::faction_name(text_of(card->faction));
  const std::string rules = EffectText::bbcode(EffectText::lines_for(card));
  return fill("[b]%s[/b]  ·  %s  ·  %s\n%s%s",
              {escape_markup(unit.name_text()), kin, tr(BoardLayout::position_key(*unit.layout, unit.slot)),
               SlotView::stats_bbcode(unit), rules.empty() ? "" : "\n" + rules});
}

std::string section_of(CardRef module, std::string_view glyph, const char* kind_key) {
  return fill("%s [b]%s[/b]  %s\n%s",
              {glyph, escape_markup(shown_name(module)), TextColors::span(TextColors::MUTED_HEX, tr(kind_key)),
               EffectText::short_bbcode(module)});
}

std::vector<std::string> tips_of(const BattleUnit& unit, const std::vector<std::string>& status,
                                 const std::vector<std::string>& incoming) {
  std::vector<std::string> tips = {heading_of(unit)};
  // Empty sections are dropped here, so callers can pass joined lists without checking them. A
  // unit with no status and no incoming orders gets no blank sections.
  const auto add = [&](std::string section) {
    if (!section.empty()) tips.push_back(std::move(section));
  };
  if (unit.equipment)
    add(section_of(unit.equipment, ModuleChip::slot_glyph(ModuleChip::PERMANENT), "common.equipment"));
  if (unit.module) add(section_of(unit.module, ModuleChip::slot_glyph(ModuleChip::TACTICAL), "battle.module"));
  if (unit.evolution) add(EffectText::bbcode(EffectText::evolution_lines(*unit.evolution)));
  add(join(status, "\n"));
  add(join(incoming, "\n"));
  return tips;
}

// A dead unit counts as none, so the slot can already show what has been placed there.
bool lives(const Unit& unit) { return unit && !unit->dead; }
// Gives no_card() in place of null, so callers can ask empty() or read the name without a check.
CardRef placed_in(const SlotShow& show) { return show.placed ? show.placed : no_card(); }

}  // namespace

// ----- For views that show the same face

ShownStats SlotView::gem_stats(int atk, int hp, int max_hp, int shield, int printed_atk, int printed_hp,
                               const std::vector<IncomingOrder>& incoming) {
  const Change change = sum_of(incoming);
  const Number attack = preview_of(atk, change.atk, TextColors::stat_tone(atk, printed_atk));
  const Number health = preview_of(hp, change.hp, TextColors::health_tone(hp, max_hp, printed_hp));
  ShownStats stats;
  stats.atk = atk, stats.hp = hp;
  // The shield has no text with an arrow, so its number already includes the pending change: 2
  // with 3 to come gives 5. Attack and health keep their current numbers, and only their texts
  // show the change.
  stats.shield = std::max(0, shield + change.shield);
  stats.atk_text = attack.text, stats.hp_text = health.text;
  stats.atk_color = CardFaceLab::tone_color(attack.tone), stats.hp_color = CardFaceLab::tone_color(health.tone);
  return stats;
}

// A living unit comes before a placed card and is drawn fully opaque. With neither, the default
// Face is returned, and Content::of() recognizes the empty slot by that face's empty card.
SlotView::Face SlotView::lab_of(const SlotFaceArgs& args) {
  if (lives(args.unit)) {
    Face face{args.unit->def, 1, stats_of(strength_of(*args.unit), args.incoming)};
    add_live_fields(face.stats, *args.unit);
    return face;
  }
  const CardRef placed = placed_in(args);
  if (placed->empty()) return {};
  Face face{placed, PLACED_ALPHA, {}};
  // Only unit cards have numbers here; other cards keep the default stats.
  if (placed->is_unit()) face.stats = stats_of(strength_of(placed, args.placed_stats), args.incoming);
  return face;
}

// Joins the side, the language, the unit or placed card and the incoming orders into one string,
// so that comparing two strings tells whether any of these differ. Something new that changes the
// face through these inputs must be added here as well.
std::string SlotView::face_signature(const SlotFaceArgs& args) {
  const auto numbers = [](int atk, int hp, int shield) { return fill("%d,%d,%d", {atk, hp, shield}); };
  std::vector<std::string> parts = {args.own ? "own" : "rival", std::string(I18n::active_language())};
  if (args.unit) {
    parts.push_back(args.unit->display_signature() + ":" + std::to_string(args.unit->contract));
  } else {
    parts.push_back("p:" + placed_in(args)->name);
    // Missing stats or a missing module still add an empty part, so later parts keep their place
    // in the list. Stats of 3 attack, 4 health and no shield give "3,4,0".
    parts.push_back(
        args.placed_stats ? numbers(args.placed_stats->atk, args.placed_stats->hp, args.placed_stats->shield) : "");
    parts.push_back(args.placed_module ? args.placed_module->name : "");
  }
  for (const IncomingOrder& order : args.incoming)
    parts.push_back(order.card->name + ":" + numbers(order.preview.atk, order.preview.hp, order.preview.shield) + "," +
                    join(order.preview.notes, ","));
  return join(parts, "|");
}

// Shows the current values only; pending orders are left out and have their own section in the
// tooltip.
std::string SlotView::stats_bbcode(const BattleUnit& unit) {
  const Strength s = strength_of(unit);
  const std::string attack = std::string(TextColors::symbol("attack")) + " " + tr("card_detail.atk_n", s.atk);
  const std::string health = std::string(TextColors::symbol("health")) + " " + tr("battle.hp_n_n", s.hp, s.max_hp);
  return TextColors::stat_bbcode(attack, TextColors::stat_tone(s.atk, s.printed_atk)) + "   " +
         TextColors::stat_bbcode(health, TextColors::health_tone(s.hp, s.max_hp, s.printed_hp));
}

// ----- Content

void SlotView::Content::_add_badges(int atk_, int hp_, int max_hp, int shield_,
                                    const std::vector<IncomingOrder>& incoming) {
  // Reads the card from the face, so the face must be set before this is called; of() does that
  // first.
  const CardRef card = face.card;
  const Change change = sum_of(incoming);
  const auto badge = [](int value, int by, std::string_view plain_tone) {
    const Number number = preview_of(value, by, plain_tone);
    return Badge{true, number.text, number.tone};
  };
  // Structures get no attack badge.
  if (!card->structure) atk = badge(atk_, change.atk, TextColors::stat_tone(atk_, card->attack));
  hp = badge(hp_, change.hp, TextColors::health_tone(hp_, max_hp, card->health));
  // A shield of 0 still gets a badge when an order would change it: 0 with 2 to come reads "0→2"
  // on larger screens.
  if (shield_ > 0 || change.shield != 0) shield = badge(shield_, change.shield, "same");
}

void SlotView::Content::_fill_unit(const BattleUnit& unit, const std::vector<IncomingOrder>& incoming) {
  state = SlotState::unit;
  numbers = {unit.name_text(), unit.hp, unit.shield, unit.atk()};
  name = unit.name_text() + (unit.is_token ? " (token)" : "");
  tooltip = unit.name_text();
  permanent = unit.equipment, permanent_state = unit.equipment_state;
  tactical = unit.module, tactical_state = unit.module_state;
  _add_badges(unit.atk(), unit.hp, unit.max_hp, unit.shield, incoming);
  // The notes start as full status lines because the tooltip is built from them. Only afterwards
  // are they replaced by short signs on phones or extended by the incoming lines, so the tooltip
  // has the full text on both. Moving that step up would put the signs into the tooltip or list
  // the incoming orders twice.
  notes = status_lines(unit);
  const std::vector<std::string> coming = incoming_lines(incoming);
  tips = tips_of(unit, notes, coming);
  if (TouchKit::is_phone())
    notes = signs_of(unit);
  else
    notes.insert(notes.end(), coming.begin(), coming.end());
  terms = Explain::keys_for_unit(unit);
  add_incoming_terms(terms, incoming);
}

void SlotView::Content::_fill_placed(const SlotFaceArgs& args) {
  state = SlotState::placed;
  const CardRef card = face.card;
  name = tooltip = shown_name(card);
  // Stays at its defaults unless preview stats were passed, so the tooltip is given changed
  // numbers only when there are some.
  ShownStats changed;
  if (card->is_unit()) {
    const Strength s = strength_of(card, args.placed_stats);
    _add_badges(s.atk, s.hp, s.max_hp, s.shield, args.incoming);
    permanent = args.placed_module;
    if (args.placed_stats) changed.atk = s.atk, changed.hp = s.hp, changed.shield = s.shield;
  }
  if (!TouchKit::is_phone()) notes = incoming_lines(args.incoming);
  const std::string hint =
      TextColors::span(TextColors::MUTED_HEX, tr(args.own ? "battle.click_for_details" : "battle.revealed"));
  tips = {CardTooltip::bbcode(card, true, false) + CardTooltip::stats_bbcode(card, changed), hint};
  terms = Explain::keys_for_card(card);
  // Added whether or not other orders are incoming, because the placed card is itself still
  // pending.
  terms.push_back(Explain::key("battle", "pending"));
}

void SlotView::Content::_fill_empty(const SlotFaceArgs& args) {
  hint = tr(BoardLayout::position_key(*args.layout, args.slot));
  marker = SlotMarker::mode_at(*args.layout, args.slot);
  // A lane with a single slot is explained as unique, even if that slot also counts as an edge.
  const bool alone = args.layout->lane_slots(args.layout->lane(args.slot)).count == 1;
  terms = {Explain::key("battle", alone ? "unique" : args.layout->edge(args.slot) ? "edge" : "center")};
  tips = {Explain::definitions_bbcode(terms)};
}

// Picks one state in a fixed order: living unit, hidden order, placed card, empty slot. A hidden
// order leaves the face at its default and gets only a general name and term, so nothing in the
// content tells which card it is. The face is set before the fill methods, which read it.
SlotView::Content SlotView::Content::of(const SlotFaceArgs& args) {
  Content content;
  const bool hidden = !lives(args.unit) && args.hidden && !placed_in(args)->empty();
  if (!hidden) content.face = lab_of(args);
  if (lives(args.unit)) {
    content._fill_unit(*args.unit, args.incoming);
  } else if (hidden) {
    content.state = SlotState::hidden_order;
    content.name = tr("battle.hidden_order");
    content.terms = {Explain::key("battle", "hidden_order")};
  } else if (!content.face.card->empty()) {
    content._fill_placed(args);
  } else {
    content._fill_empty(args);
  }
  return content;
}

// of() never yields this state: it sees a dead unit as none. The caller therefore has to pass the
// name of the fallen unit.
SlotView::Content SlotView::Content::ghost(const std::string& unit_name) {
  Content content;
  content.state = SlotState::ghost;
  content.name = unit_name;
  content.hint = tr("battle.defeated");
  return content;
}

}  // namespace qm
