/*
 * Ties glossary terms to controls and explains them, as a tooltip or in a popup that a click
 * opens. The terms are stored as a mark on the control; `attach` adds the tooltip and, if wanted,
 * a click handler that reads the mark again and calls `open`. That finds the outermost themed
 * control, reuses the popup already below it or adds one, and fills it through `show_entry`. The
 * two tooltip builders stand apart from this and only lay out text.
 */
#include "ui/cards/explain_popup.h"

#include "core/i18n.h"
#include "core/texts/text_colors.h"
#include "scene/stage.h"
#include "ui/toolkit/text_line.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr std::string_view META = "explain_keys", PRESS_META = "explain_press";
constexpr float CLICK_SLOP = 10;  // a press and release farther apart are a drag

// A click is put together from two events: the press leaves its position as a mark, and the
// release compares its own with it. Both are taken, so controls that respect `taken` don't act on
// them too.
void clicked(Control& control, InputEvent& event) {
  if (event.taken || event.type != InputEvent::Type::mouse_button || event.button != MouseButton::left) return;
  event.take();
  if (event.pressed) return control.set_mark(PRESS_META, event.position);
  const Vec2 pressed = control.mark<Vec2>(PRESS_META, event.position);
  // Read at the release rather than when the handler was connected, so terms registered later
  // count. Only the first one is opened.
  const Terms terms = ExplainPopup::keys_of(&control);
  if (!terms.empty() && (event.position - pressed).length() <= std::max(CLICK_SLOP, TouchKit::tap_slop()))
    ExplainPopup::open(terms.front(), &control);
}

// The outermost control above the node that has a theme
Node& screen_of(const Node& from) {
  // Each themed ancestor replaces the one found before, so the last match is nearest to the root.
  // The search starts at the parent, and the stage's root serves if none has a theme.
  Node* screen = &Stage::get().root();
  for (Node* node = from.parent(); node; node = node->parent())
    if (const Control* control = node->as_control(); control && control->theme()) screen = node;
  return *screen;
}

}  // namespace

// ----- Terms of a control

void ExplainPopup::register_terms(Control& control, const Terms& terms) { control.set_mark(META, terms); }

Terms ExplainPopup::keys_of(const Control* control) { return control ? control->mark<Terms>(META) : Terms(); }

void ExplainPopup::attach(Control& control, const std::string& term, std::string_view prefix, bool click) {
  register_terms(control, {term});
  control.tooltip = Explain::tip(term, prefix);
  // A control that ignores the pointer would get neither tooltip nor click; `pass` lets it take
  // part.
  if (control.pointer == Pointer::ignore) control.pointer = Pointer::pass;
  // Calling this again may change the term and the tooltip, but a second handler must not be
  // connected.
  if (!click || control.has_mark(CLICK_META)) return;
  control.set_mark(CLICK_META, true);
  control.on_input.connect(control, [&control](InputEvent& event) { clicked(control, event); });
}

void ExplainPopup::open(const std::string& term, const Node* from) {
  if (!Explain::exists(term) || !from || !from->in_tree()) return;
  Node& host = screen_of(*from);
  // The constructor joins `GROUP`, which is what makes the popup findable here and the cast below
  // valid. One popup for each host is enough, since a new term simply replaces its text.
  const std::vector<Node*> popups = Stage::get().group(GROUP, &host);
  auto& popup = popups.empty() ? host.add<ExplainPopup>() : static_cast<ExplainPopup&>(*popups.front());
  popup.show_entry(term);
}

// ----- Tooltips

std::unique_ptr<Control> ExplainPopup::rich_tooltip(const std::string& bbcode, float least_width) {
  auto frame = std::make_unique<Panel>(std::make_shared<EmptyStyle>());
  RichText& text = frame->add<RichText>();
  // A width of zero or less means the scaled default of 300.
  text.set_minimum({least_width > 0 ? least_width : TouchKit::scaled(300), 0});
  UITheme::set_bbcode(text, bbcode);
  return frame;
}

std::unique_ptr<Control> ExplainPopup::panel_tooltip(const std::vector<std::string>& blocks) {
  auto column = std::make_unique<Column>(6);
  for (const std::string& block : blocks) {
    auto style = UITheme::flat_box({0.06f, 0.07f, 0.11f, 0.96f}, {0.36f, 0.4f, 0.5f, 0.8f}, 1, 8);
    style->content = 10;
    RichText& text = column->add<Panel>(style).add<RichText>();
    text.set_minimum({250, 0});
    UITheme::set_bbcode(text, block);
  }
  // Comes after the loop so that it reaches the blocks added there.
  column->set_pointer_below(Pointer::ignore);
  return column;
}

// ----- The popup

ExplainPopup::ExplainPopup()
    : Modal({.least = {640, 0},
             .margin = 24,
             .gap = 12,
             .layer = 200,
             .dark = 0.78f,
             .cancel = Cancel::first,
             .also_closes = "ui_accept"}) {
  name = "ExplainPopup";
  join_group(GROUP);
  _title = &add_line(*content, "", 32, UITheme::ACCENT, {.wrap = true});
  UITheme::style_title(*_title, 32);
  _kind = &add_line(*content, "", 16, UITheme::MUTED, {.wrap = true});
  _body = &add_line(*content, "", 22, UITheme::TEXT, {.wrap = true});
  _example = &add_line(*content, "", 19, TextColors::color("heal"), {.wrap = true});

  Row& buttons = content->add<Row>(12);
  buttons.set_align(Align::end);
  _glossary = &buttons.adopt(UITheme::button(tr("explain.open_glossary"), UITheme::BUTTON_SECONDARY, [this] {
    // The entry is copied before the view closes. A connected signal takes precedence over
    // `open_glossary`, which is used only when nobody listens.
    const Glossary::Entry entry = Explain::entry(current);
    close_view();
    if (entry.empty()) return;
    if (glossary_requested.connected())
      glossary_requested(entry.section);
    else
      open_glossary(*parent(), current);
  }));
  _glossary->set_minimum({240, 48});
  _close = &buttons.adopt(UITheme::button(tr("battle.pile_close"), UITheme::BUTTON_GHOST, [this] { close_view(); }));
  _close->set_minimum({140, 48});
}

void ExplainPopup::show_entry(const std::string& term) {
  const Glossary::Entry& entry = Explain::entry(term);
  // An unknown term leaves the popup as it was, neither changed nor opened.
  if (entry.empty()) return;
  current = term;
  _title->set_text(entry.symbol + "  " + entry.title);
  _title->override_color("font_color", entry.color);
  _kind->set_text(Glossary::section_title(entry.section));
  _body->set_text(entry.body);
  const std::string example = Explain::example(term);
  _example->set_text(example.empty() ? "" : tr("explain.example") + ": " + example);
  // An empty line is hidden, so that it takes no gap in the column.
  _example->set_visible(!example.empty());
  // Checked each time, as a listener may be connected after the popup was made. With neither way
  // to open the glossary the button would have nothing to call.
  _glossary->set_visible(glossary_requested.connected() || open_glossary);
  open_view();
}

// Accept closes the popup, unless the glossary button has the focus.
void ExplainPopup::early_input(InputEvent& event) {
  // The modal is set to close on `ui_accept`, so it must not see that event while the button has
  // the focus; other events still reach it.
  if (!_glossary->has_focus() || !Actions::pressed(event, "ui_accept")) Modal::early_input(event);
}

}  // namespace qm
