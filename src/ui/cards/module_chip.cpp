/*
 * Turns a module, its place and its state into a small panel and into the longer text of its
 * tooltip. The constructor builds the controls once; show_module then refills them and can be
 * called again for another module, and show_compact runs it first and trims the result to one
 * line. The details are not stored but composed from module, slot_kind and state when asked for,
 * so they follow the latest call. The frame is changed in place, and each such change has to be
 * announced with changed().
 */
#include "ui/cards/module_chip.h"

#include "base/json.h"
#include "base/text.h"
#include "core/i18n.h"
#include "core/texts/effect_text.h"
#include "core/texts/explain.h"
#include "core/texts/text_colors.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/module_icon.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

std::string_view ModuleChip::slot_glyph(std::string_view kind) {
  return kind == PERMANENT ? "⚙" : kind == TACTICAL ? "✶" : "";
}

// Any word other than PERMANENT counts as tactical here, whereas slot_glyph tells the two apart
// from the rest.
Color ModuleChip::slot_color(std::string_view kind) {
  return kind == PERMANENT ? UITheme::EQUIPMENT : UITheme::MODULE_CARD;
}

// The state is used as an index, so the rows must stand in the order of the ModuleState values,
// and a new state needs a row of its own.
const ModuleChip::StateLook& ModuleChip::state_look(ModuleState state) {
  static constexpr StateLook LOOKS[] = {{"", "", "", ""},
                                        {"✖", "debuff", "module_chip.spent", "once"},
                                        {"⏻", "silence", "module_chip.disabled", "activate_once_then_disabled"}};
  return LOOKS[static_cast<size_t>(state)];
}

// An ability without a mode counts as "always", except consume_bonus, which counts as "consumed".
// Modes that the glossary does not know are passed over and the search goes on.
std::string ModuleChip::limited_mode(CardRef module) {
  for (AbilityRef ability : module->abilities) {
    const std::string fallback = ability->effect == Effect::consume_bonus ? "consumed" : "always";
    const std::string mode = get_text(*ability->raw, "mode", fallback);
    if (mode != "always" && Glossary::module_mode(mode)) return mode;
  }
  return {};
}

// Tries one size after another downwards from the largest. It stops at 8 even if the text is still
// too wide; the name label then clips it.
float ModuleChip::fit_width(const FontRef& font, std::string_view text, float width, float largest) {
  constexpr float SMALLEST = 8;
  float size = largest;
  while (size > SMALLEST && font->width(text, size) > width) --size;
  return size;
}

ModuleChip::ModuleChip() {
  pointer = Pointer::pass;
  _frame = std::make_shared<FlatStyle>();
  _frame->fill = {0.08f, 0.07f, 0.14f, 0.95f};
  _frame->border = {8, 2, 2, 2};
  _frame->radius = 6;
  _frame->content = {10, 2, 4, 2};
  override_style("panel", _frame);

  Column& column = add<Column>(0);
  column.pointer = Pointer::ignore;
  Row& head = column.add<Row>(4);
  _icon = &head.add<Center>();
  _icon->set_minimum({20, 20});
  _name = &head.add<Label>();
  _name->override_font_size("font_size", 12);
  _name->override_color("font_color", UITheme::TEXT);
  _name->set_align(Align::begin, Align::center);
  _name->set_clip_text(true, false);
  _name->expand();
  _slot = &head.add<Label>();
  _slot->override_font_size("font_size", 12);
  _slot->set_align(Align::begin, Align::center);
  _effects = &column.add<RichText>();
  _effects->override_font_size("normal_font_size", 10);
  _effects->override_font_size("bold_font_size", 10);
  // Comes after the children exist, so the pointer passes through them and the chip itself gets
  // the hover. The ModuleIcon added later ignores the pointer by its own constructor.
  column.set_pointer_below(Pointer::ignore);
}

void ModuleChip::show_module(CardRef module_, std::string_view kind, float width, ModuleState state_) {
  module = module_;
  slot_kind = kind;
  state = state_;
  const StateLook& look = state_look(state);
  const bool active = state == ModuleState::active;
  const Color tint = active ? slot_color(kind) : TextColors::color(look.tone);
  const std::string name = I18n::card_name(module->name);

  _frame->border_color = tint;
  _frame->changed();
  redraw();
  // Without this a second call would put another icon beside the first.
  _icon->clear();
  _icon->add<ModuleIcon>(module, 20.0f);
  _name->set_text(name);
  // The name gets what the rest of its row leaves: 56 at the width of 120 that ModuleHit uses.
  _name->override_font_size("font_size", fit_width(_name->theme_font(), name, width - 64, 12));
  set_alpha(active ? 1 : 0.6f);

  std::string slot(slot_glyph(kind)), effects = EffectText::short_bbcode(module);
  // Each tag goes to the front, so the one put last is read first: a disabled temporary module
  // shows its state, then the temporary tag, then the effects. The dot is left out when nothing
  // follows.
  const auto put_before = [&](const std::string& tag) { effects = effects.empty() ? tag : tag + " · " + effects; };
  if (_temporary()) {
    slot += " " + std::string(TEMPORARY_MARK);
    put_before(TextColors::tag("keyword", tr("module_chip.temporary_tag")));
  }
  if (!active) {
    slot += " " + std::string(look.mark);
    put_before(TextColors::tag(look.tone, tr(look.text_key)));
  }
  _slot->set_text(slot);
  _slot->override_color("font_color", tint);
  _effects->set_text(effects);
  _effects->show();
  set_minimum({width, 0});
  tooltip = name;
  ExplainPopup::register_terms(*this, Explain::keys_for_module(module, state));
  show();
}

// show_module must run first, as it sets the texts, font size and visibility that are changed
// here. No state is passed, so the module appears as active.
void ModuleChip::show_compact(CardRef module_, float width) {
  show_module(module_, PERMANENT, width);
  _effects->hide();
  _name->override_font_size("font_size", fit_width(_name->theme_font(), _name->text(), width - 62, 11));
  if (const Glossary::ModuleMode* mode = Glossary::module_mode(limited_mode(module))) {
    // Appended to the text that show_module has just written afresh, so repeated calls do not pile
    // up symbols.
    _slot->set_text(_slot->text() + " " + std::string(mode->symbol));
    tooltip = _name->text() + " (" + tr(mode->title_key) + ")";
  }
  _frame->content.top = _frame->content.bottom = 0;
  _frame->fill.a = 0.88f;
  _frame->changed();
  needs_changed();
}

std::string ModuleChip::details_bbcode() const {
  // PERMANENT is tested first; a tactical module then splits into one that ends with the turn and
  // one that stays for the match.
  const std::string_view kind_key = slot_kind == PERMANENT ? "card_detail.equipment_module_permanent_deck"
                                    : _temporary()         ? "module_chip.temporary_module_until_turn_ends"
                                                           : "module_chip.tactical_module_until_match_ends";
  std::vector<std::string> lines = {
      "[b]" + escape_markup(I18n::card_name(module->name)) + "[/b]",
      TextColors::span(slot_color(slot_kind).to_hex(), std::string(slot_glyph(slot_kind)) + " " + tr(kind_key))};
  // Name and card text are plain words and must be escaped, or a bracket in them would be read as
  // markup. A module without raw data has no card text, and the line is skipped.
  if (const std::string text = module->raw ? I18n::card_text(*module->raw) : ""; !text.empty())
    lines.push_back(TextColors::span(TextColors::MUTED_HEX, escape_markup(text)));
  if (state != ModuleState::active) {
    const StateLook& look = state_look(state);
    // The glossary entry is used without a test, so each mode in state_look, apart from the empty
    // one for active, must be known to the glossary.
    lines.push_back(
        TextColors::tag(look.tone, tr(look.text_key) + ": " + tr(Glossary::module_mode(look.mode)->body_key)));
  }
  if (const std::string rules = EffectText::bbcode(EffectText::lines_for(module)); !rules.empty())
    lines.push_back(rules);
  if (const std::string terms = Explain::definitions_bbcode(Explain::keys_for_module(module, state)); !terms.empty())
    lines.push_back("\n" + terms);
  return join(lines, "\n");
}

std::unique_ptr<Control> ModuleChip::make_tooltip(const std::string&) {
  return ExplainPopup::rich_tooltip(details_bbcode(), 280);
}

}  // namespace qm
