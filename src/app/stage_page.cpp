/*
 * Builds the developers' pages from lists of samples, each with a title, a least size and a
 * function that fills a control. make_page lays them out as titled panels that flow inside a
 * scroll area, with one theme set at the root. The fill functions run once, while the page is
 * being built and is not yet shown; what has to happen later hangs on the controls themselves, as
 * a tween or a call for the next frame. STAGE_PAGES at the end hands over the makers of both
 * pages.
 */
#include "app/stage_page.h"

#include "app/pages.h"
#include "scene/containers.h"
#include "scene/widgets.h"

namespace qm {

namespace {

constexpr Color INK = Color::hex("0b0a18"), SHEET = Color::hex("1a1730"), EDGE = Color::hex("4a4378");
constexpr Color TITLE_GOLD = Color::hex("f5c75a"), TEXT = Color::hex("f2f3ff"), MUTED = Color::hex("a0a5cc");

// Called with a fill alone it gives a box without border, with round corners and room around its
// content. Each call makes a new style, so no two theme entries share one.
StyleRef box(Color fill, Color border = {0, 0, 0, 0}, float width = 0, float radius = 6, Sides content = {12, 6}) {
  auto style = std::make_shared<FlatStyle>();
  style->fill = fill, style->border_color = border, style->border = width, style->radius = radius,
  style->content = content;
  return style;
}

StyleRef focus_ring() {
  auto ring = std::make_shared<FlatStyle>();
  // The centre stays open so that the ring does not hide the button or text field it surrounds.
  ring->draw_center = false;
  ring->border_color = TITLE_GOLD, ring->border = 2, ring->radius = 9, ring->expand = 3;
  ring->shadow_color = TITLE_GOLD.with_alpha(0.4f), ring->shadow_size = 6;
  return ring;
}

ThemeRef page_theme() {
  auto theme = std::make_shared<Theme>();
  theme->default_font_size = 15;
  theme->set_color("Label", "font_color", TEXT);
  theme->set_color("RichText", "default_color", TEXT);
  theme->set_style("Panel", "panel", box(SHEET, EDGE, 1, 8, {10, 8}));

  theme->set_style("Button", "normal", box(SHEET.lightened(0.08f), EDGE, 1));
  theme->set_style("Button", "hover", box(SHEET.lightened(0.16f), TITLE_GOLD, 1));
  theme->set_style("Button", "pressed", box(TITLE_GOLD.darkened(0.55f), TITLE_GOLD, 1));
  theme->set_style("Button", "hover_pressed", box(TITLE_GOLD.darkened(0.45f), TITLE_GOLD, 1));
  theme->set_style("Button", "disabled", box(SHEET, EDGE.with_alpha(0.4f), 1));
  theme->set_style("Button", "focus", focus_ring());
  theme->set_color("Button", "font_color", TEXT);
  theme->set_color("Button", "font_hover_color", TITLE_GOLD);
  theme->set_color("Button", "font_disabled_color", MUTED.with_alpha(0.5f));
  theme->set_style("ButtonPrimary", "normal", box(TITLE_GOLD, TITLE_GOLD.lightened(0.4f), 1));
  theme->set_color("ButtonPrimary", "font_color", INK);
  // Derived types take Button's entries, so a change to those reaches the drop-down and its popup
  // too. Popup entries then replace just their normal style with a transparent one, to let the
  // popup's panel show through.
  theme->derive("DropDown", "Button");
  theme->derive("PopupEntry", "Button");
  theme->set_style("PopupEntry", "normal", box({0, 0, 0, 0}));
  theme->set_style("PopupPanel", "panel", box(SHEET.lightened(0.05f), EDGE, 1, 8, 6));

  theme->set_style("TextField", "normal", box(INK, EDGE, 1));
  theme->set_style("TextField", "read_only", box(SHEET, EDGE.with_alpha(0.5f), 1));
  theme->set_style("TextField", "focus", focus_ring());
  theme->set_color("TextField", "font_color", TEXT);
  theme->set_color("TextField", "read_only_color", MUTED);
  theme->set_color("TextField", "placeholder_color", MUTED.with_alpha(0.7f));
  theme->set_color("TextField", "caret_color", TITLE_GOLD);
  theme->set_style("ProgressBar", "background", box(INK, EDGE, 1, 5, {0, 5}));
  theme->set_style("ProgressBar", "fill", box(TITLE_GOLD, {0, 0, 0, 0}, 0, 5, {0, 5}));
  for (const char* bar : {"VScrollBar", "HScrollBar"}) {
    theme->set_style(bar, "scroll", box({1, 1, 1, 0.05f}, {0, 0, 0, 0}, 0, 4, 4));
    theme->set_style(bar, "grabber", box(MUTED.with_alpha(0.5f), {0, 0, 0, 0}, 0, 4, 4));
    theme->set_style(bar, "grabber_pressed", box(TITLE_GOLD, {0, 0, 0, 0}, 0, 4, 4));
  }
  for (const char* separator : {"HSeparator", "VSeparator"}) {
    auto line = std::make_shared<LineStyle>();
    // The first letter of the type name decides the direction: "VSeparator" gives an upright line.
    line->color = {1, 1, 1, 0.25f}, line->vertical = separator[0] == 'V';
    theme->set_style(separator, "separator", line);
  }
  theme->set_style("TooltipPanel", "panel", box(INK, TITLE_GOLD, 1, 8, {14, 10}));
  return theme;
}

std::unique_ptr<Control> make_page(const std::vector<StageSample>& samples) {
  auto page = std::make_unique<ColorBox>(INK);
  page->set_theme(page_theme());
  page->cover();
  auto& scroll = page->add<Scroll>();
  scroll.cover(10);
  auto& fields = scroll.add<Flow>(8.0f, 8.0f);
  for (const StageSample& sample : samples) {
    auto& column = fields.add<Panel>().add<Column>(6);
    auto& title = column.add<Label>(sample.title);
    title.override_color("font_color", TITLE_GOLD);
    title.override_font_size("font_size", 13);
    auto& field = column.add<Margin>();
    // The size is a minimum; a longer title can make the panel, and the field with it, wider.
    field.set_minimum(sample.size);
    // Runs at once. The list of samples may be gone as soon as the page is made, so nothing put
    // into the field may keep a reference to its sample.
    sample.fill(field);
  }
  return page;
}

std::unique_ptr<Control> make_stage_page() {
  std::vector<StageSample> all = widget_samples();
  // The loop keeps the returned list alive until it ends, so its samples can be moved out rather
  // than copied. Widgets come first on the page, drawings after them.
  for (StageSample& sample : drawing_samples()) all.push_back(std::move(sample));
  return make_page(all);
}
std::unique_ptr<Control> make_space_page() { return make_page(space_samples()); }

// A global whose construction enters the pages when the program starts. The makers are passed as
// functions, so no page is built until one is asked for.
const AddPages STAGE_PAGES{
    {"stage", "every container, widget, style, shader and animation of the stage", make_stage_page},
    {"space", "things in space: every shape, surface, light, model and particle", make_space_page, 1.5},
};

}  // namespace
}  // namespace qm
