/*
 * Shows the glossary as a searchable list with a chapter for each section, either as a screen or
 * as a dialog over another one. Tabs, drop-down and search field change `section` or `query` and
 * then call _show_entries(), which brings everything visible into line with the two. Rows are made
 * when their section is first shown and later only hidden or shown again, while update() fills in
 * their pictures.
 */
#include "ui/detail/glossary_screen.h"

#include <set>

#include "core/i18n.h"
#include "core/texts/explain.h"
#include "ui/cards/explain_popup.h"
#include "ui/detail/glossary_row.h"
#include "ui/scenery/ambient.h"
#include "ui/toolkit/focus_grid.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/screen_header.h"
#include "ui/toolkit/screen_nav.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_motion.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr int DIALOG_LAYER = 100;
constexpr Vec2 TAB_SIZE{250, 42};
constexpr float TALL_TAB = 62;
constexpr float TAB_STEP = 14;  // how far the chosen tab sticks out

// A thumb tab: cut corners on its left, open where it reaches into the panel.
class TabStyle : public Style {
 public:
  TabStyle(bool chosen, bool lit) : _chosen(chosen), _lit(lit) {
    // The text starts at 20 in the chosen tab and at 20 + 14 / 2 = 27 in the others, so it shifts
    // by half of what the tab's edge does.
    content = {chosen ? 20.0f : 20 + TAB_STEP / 2, 6, 8, 6};
  }
  void draw(Canvas& canvas, const Rect& rect) const override {
    constexpr float CUT = 12, FRAME = 8;  // the panel's frame begins this far before the tab's end
    // A tab 250 wide is drawn from 0 to 256 when chosen, over the panel's frame, and otherwise
    // from 14 to 242, short of it.
    const float left = rect.left() + (_chosen ? 0 : TAB_STEP), right = rect.right() + (_chosen ? 6 : -FRAME);
    const float top = rect.top() + 1, foot = rect.bottom() - 1;
    // The first and the last point both lie on the right: the line is not closed between them, and
    // they are the two that get the far color.
    const Polygon outline = {{right, top},       {left + CUT, top},  {left, top + CUT},
                             {left, foot - CUT}, {left + CUT, foot}, {right, foot}};
    const Color near = _chosen ? UITheme::PANEL_LIGHT.lightened(0.1f) : _lit ? UITheme::PANEL_LIGHT : UITheme::PANEL;
    const Color far = _chosen ? UITheme::PANEL : UITheme::SURFACE;
    canvas.polygon(outline, {far, near, near, near, near, far});
    canvas.polyline(outline, _chosen ? UITheme::ACCENT.lightened(0.3f) : UITheme::EDGE.with_alpha(_lit ? 1 : 0.7f),
                    _chosen ? 2.5f : 1.5f);
  }
  std::shared_ptr<Style> copy() const override { return std::make_shared<TabStyle>(*this); }

 private:
  bool _chosen, _lit;
};

std::unique_ptr<Button> tab(std::string text) {
  auto made = UITheme::button(std::move(text), UITheme::BUTTON_GHOST);
  made->set_toggle(true);
  // One group for all tabs, so that pressing one releases the others.
  made->set_exclusive("glossary_sections");
  made->set_text_align(Align::begin);
  made->set_minimum(TAB_SIZE);
  made->override_font_size("font_size", 18);
  for (const auto& [state, chosen, lit] : {std::tuple{"normal", false, false}, std::tuple{"hover", false, true},
                                           std::tuple{"pressed", true, false}, std::tuple{"hover_pressed", true, true}})
    made->override_style(state, std::make_shared<TabStyle>(chosen, lit));
  for (const char* state : {"font_pressed_color", "font_hover_pressed_color"})
    made->override_color(state, UITheme::ACCENT);
  return made;
}

}  // namespace

// ---- Building ----

GlossaryScreen::GlossaryScreen(Place place) : _embedded(place == Place::over_another) {
  name = "Glossary";
  listen(early);
  updates(true);
  I18n::start();
  dress();
  if (!_embedded) Ambient::add_to(*this);
  _page = &add<Margin>(Sides(24));
  _page->cover();
  auto& column = _page->add<Column>(12.0f);
  auto& bar = column.add<Row>(10.0f);
  // A screen gets its back button from the header, a dialog from _build_bar(). _link() needs it in
  // both cases.
  if (!_embedded)
    back_button = ScreenHeader::attach(*this, *_page, tr("common.glossary"), [this] { go_back(); }).back_button;
  // Comes before the sections, because each tab also adds its entry to the picker that is made
  // here.
  _build_bar(bar);

  auto& body = column.add<Row>(0.0f);
  body.expand();
  _side = &body.add<Margin>(Sides(0, 14, 0, 14));
  _side->set_layer(1);  // the chosen tab covers the panel's frame
  _build_sections(_side->add<Column>(6.0f));
  auto& panel = body.add<Panel>(UITheme::panel_box(UITheme::SURFACE, UITheme::ACCENT, 2, 12));
  panel.expand();
  _build_list(panel.add<Margin>(Sides(2, 6, 2, 4)).add<Column>(6.0f));

  // Needs the tabs, the search field, the back button and the list, so it follows all the building
  // steps.
  _link();
  _show_entries();
  UIMotion::enter_buttons(*this, 0.012, 0.3);
  if (!_embedded) return;
  set_layer(DIALOG_LAYER);
  FocusKit::attach_modal(*this, [this] { return search; });
}

void GlossaryScreen::_build_bar(Row& bar) {
  if (_embedded) {
    // Only a dialog has this title. On a screen the pointer stays null, which resized() checks.
    _title = &bar.adopt(UITheme::title_label(tr("common.glossary"), 28));
    _title->set_align(Align::begin, Align::center);
    _title->expand(true, false);
  }
  _picker = &bar.add<DropDown>();
  _picker->name = "Sections";
  _picker->on_selected.connect([this](int) { select_section(_picker->value()); });
  search = &bar.add<TextField>("", tr("glossary.search_glossary"));
  search->name = "Search";
  search->set_clear_button(true);
  search->on_changed.connect([this](const std::string& text) { set_query(text); });
  FocusGrid::leave_line_edit(*search);
  if (!_embedded) return;
  back_button = &bar.adopt(UITheme::button(tr("common.back"), UITheme::BUTTON_SECONDARY, [this] { go_back(); }));
  back_button->set_minimum({120, 44});
}

void GlossaryScreen::_build_sections(Column& side) {
  const auto add_tab = [&](std::string_view id, std::string_view key) {
    Button& button = side.adopt(tab(tr(key)));
    button.name = "Section_" + std::string(id);
    // The handler keeps a view of the id and no copy, so the id's text must last as long as the
    // button, as the constants passed below do.
    button.on_pressed.connect([this, id] { select_section(id); });
    section_buttons[std::string(id)] = &button;
    _tabs.push_back(&button);
    _picker->add_entry(tr(key), std::string(id));
  };
  add_tab(ALL, "deck_editor.all");
  for (const Glossary::Section& each : Glossary::SECTIONS) add_tab(each.id, each.title_key);
}

void GlossaryScreen::_build_list(Column& list) {
  auto& head = list.add<Margin>(Sides(16, 0, 16, 0));
  count = &head.adopt(UITheme::text_label("", 16, UITheme::MUTED));
  auto& stack = list.add<Margin>();
  stack.expand();
  scroll = &stack.add<Scroll>();
  scroll->name = "Entries";
  scroll->focus_mode = FocusMode::all;
  scroll->on_input.connect([this](InputEvent& event) { _scroll_by_keys(event); });
  // Lies over the list to draw the focus box on top of the rows, and ignores the pointer so that
  // the list still gets it.
  auto& frame = stack.add<Control>();
  frame.pointer = Pointer::ignore;
  frame.on_draw.connect([this, &frame](Canvas& canvas) {
    if (scroll->has_focus()) canvas.style(*UITheme::focus_box(), {{}, frame.size()});
  });
  // The box depends on has_focus(), so the frame has to be drawn again whenever the focus comes or
  // goes.
  for (Signal<>* change : {&scroll->on_focus_gained, &scroll->on_focus_lost})
    change->connect([&frame] { frame.redraw(); });

  auto& chapters = scroll->add<Column>(0.0f);
  chapters.expand(true, false);
  for (const Glossary::Section& each : Glossary::SECTIONS) {
    auto& box = chapters.add<Column>(0.0f);
    auto& heading = box.add<Margin>(Sides(16, 18, 16, 8));
    // The rows start out empty and are made by _show_entries(). The order on the screen is that of
    // SECTIONS, in which the boxes are added, whatever the order of the map.
    _chapters[std::string(each.id)] = {
        &box, &heading.adopt(UITheme::text_label(Glossary::section_title(each.id), 22, UITheme::ACCENT)), {}};
  }
  nothing = &chapters.add<Margin>(Sides(16)).adopt(
      UITheme::text_label(tr("glossary.nothing_matches_search"), 19, UITheme::MUTED));
}

void GlossaryScreen::_link() {
  const auto lead = [](Control& from, Control& up, Control& down, Control& left, Control& right, Control& next) {
    // The top link is borrowed for a moment: link() sets it to `next`, next_focus copies the
    // result, and then the top gets its real neighbour. For the search field it points to the back
    // button first and to the field itself in the end.
    FocusGrid::link(from, Edge::top, next);
    from.next_focus = from.neighbour(Edge::top);
    FocusGrid::link(from, Edge::top, up);
    FocusGrid::link(from, Edge::bottom, down);
    FocusGrid::link(from, Edge::left, left);
    FocusGrid::link(from, Edge::right, right);
  };
  FocusGrid::column(_tabs);
  for (Control* each : _tabs) FocusGrid::link(*each, Edge::right, *scroll);
  Control& first = *_tabs.front();
  FocusGrid::link(first, Edge::top, *search);
  // A control named as its own neighbour keeps the focus in that direction. The `next` order runs
  // from the search field to the back button and on to the first tab, and from the list back to
  // the search field.
  lead(*search, *search, first, *search, *back_button, *back_button);
  lead(*back_button, *back_button, *scroll, *search, *back_button, first);
  lead(*scroll, *back_button, *scroll, first, *scroll, *search);
}

// ---- What it shows ----

void GlossaryScreen::select_section(std::string_view wished) {
  // An id without a tab changes nothing, so show_term() then stays in the present section.
  if (!section_buttons.contains(wished)) return;
  section = wished;
  _show_entries();
}

void GlossaryScreen::show_term(const std::string& term) {
  const Glossary::Entry& entry = Explain::entry(term);
  select_section(entry.section);
  next_frame_call([this, row_name = Explain::key(entry.section, entry.id)] {  // once the rows are laid out
    if (const Control* row = scroll->find_as<Control>(row_name))
      scroll->set_scroll({0, scroll->scroll().y + scroll->to_local(row->global_rect().position).y});
  });
}

void GlossaryScreen::set_query(const std::string& text) {
  query = text;
  _show_entries();
}

// Makes all controls match `section` and `query`. Call it after each change of either.
void GlossaryScreen::_show_entries() {
  for (const auto& [id, button] : section_buttons) button->set_pressed(id == section);
  _picker->select_value(section);
  std::set<std::string> shown;
  const Glossary::Entries entries = shown_entries();
  for (const Glossary::Entry& entry : entries) shown.insert(Explain::key(entry.section, entry.id));
  for (auto& [id, chapter] : _chapters) {
    // Choosing all sections makes the rows of every chapter; a single section makes only its own,
    // and only once.
    if (chapter.rows.empty() && (section == ALL || section == id))
      for (const Glossary::Entry& entry : Glossary::entries(id))
        chapter.rows.push_back(&chapter.box->add<GlossaryRow>(entry));
    bool any = false;
    for (GlossaryRow* row : chapter.rows) {
      // A row's name is its key, the same that was put into `shown`.
      row->set_visible(shown.contains(row->name));
      any |= row->visible();
    }
    chapter.box->set_visible(any);
    // The margin around the heading is hidden and not just the label, or its 18 above and 8 below
    // would remain as a gap.
    chapter.heading->parent()->as_control()->set_visible(section == ALL);
  }
  nothing->parent()->as_control()->set_visible(entries.empty());
  nothing->set_text(tr(section == ALL ? "glossary.nothing_matches_search" : "glossary.nothing_in_section"));
  count->set_text(tr("glossary.n_entries", static_cast<int>(entries.size())));
  // A new selection starts at the top. show_term() scrolls a frame later, so this doesn't undo it.
  scroll->set_scroll({});
}

// Loads one picture a frame, so that a new section appears at once.
void GlossaryScreen::update(double) {
  // Rows without a picture left to load answer false, so once all are done this only asks each row
  // in every frame. load_picture() has to stay cheap in that case.
  for (const auto& [id, chapter] : _chapters)
    for (GlossaryRow* row : chapter.rows)
      if (row->load_picture()) return;
}

void GlossaryScreen::entered() {
  if (!TouchKit::is_touch()) at_end_of_step([this] { search->grab_focus(); });
}

// The tabs share the height of a wide window; in a tall one they keep their own. A screen is enlarged by its header.
void GlossaryScreen::resized() {
  const bool tall = size().y > size().x, phone = TouchKit::is_phone();
  // May be called before the constructor has got this far. The picker and the search field are
  // made before _side, so once it is set they exist too.
  if (!_side) return;
  _side->set_visible(!phone), _picker->set_visible(phone);
  if (_title) _title->set_visible(!phone);
  search->set_minimum({phone ? 200.0f : 320.0f, 44});
  search->expand(!_embedded || phone, false);
  // In a tall window a tab is 62 high and does not stretch; in a wide one it is at least 42 and
  // takes its share of the height.
  for (Control* each : _tabs) each->expand(false, !tall).set_minimum({TAB_SIZE.x, tall ? TALL_TAB : TAB_SIZE.y});
  if (!_embedded) return;
  const float zoom = zoom_of(*this);
  // The page is laid out at the size divided by the zoom and then enlarged: a dialog 1200 wide at
  // zoom 1.5 is laid out for 800 and fills 1200 again. The anchors from cover() are dropped first,
  // so that only this rect decides the size.
  _page->set_scale({zoom, zoom});
  _page->set_anchors(0, 0, 0, 0);
  _page->set_rect({{}, size() / zoom});
}

// ---- Keys ----

void GlossaryScreen::_scroll_by_keys(InputEvent& event) {
  constexpr float STEP = 90;
  for (const auto& [action, step] : {std::pair{"ui_down", STEP}, std::pair{"ui_up", -STEP}}) {
    if (!Actions::pressed(event, action, true)) continue;
    event.take();
    // Only the upper end is limited here: from 60 a step up gives max(0, 60 - 90) = 0.
    return scroll->set_scroll({0, std::max(0.0f, scroll->scroll().y + step)});
  }
  if (!Actions::pressed(event, "ui_left")) return;
  event.take();
  // The brackets would add a null button for an unknown id; select_section() lets no such id in.
  section_buttons[section]->grab_focus();
}

void GlossaryScreen::early_input(InputEvent& event) {
  const Control* dialog = FocusKit::open_modal();
  // Another open dialog gets the key for itself. cancelled() stands last because it acts at once
  // and must run only for a cancel key.
  if ((!dialog || dialog == this) && GameInput::is_cancel(event) && cancelled()) event.take();
}

// Goes back one step at a time: a search text is cleared first, and only with an empty field does
// the glossary close. Either way the key counts as used.
bool GlossaryScreen::cancelled() {
  if (search->text().empty()) {
    go_back();
  } else {
    search->set_text("");
    set_query("");
  }
  return true;
}

void GlossaryScreen::go_back() {
  if (!_embedded) return go(ScreenNav::MAIN_MENU);
  // Reported before the dialog is freed, so that listeners can still use it.
  closed();
  free_later();
}

namespace {

// Setting this constant installs the hook when the program starts, so the popup can open the
// glossary without knowing this class. The constructor has finished when show_term() is called, so
// the tabs and chapters it needs are there.
const bool HOOKED = [] {
  ExplainPopup::open_glossary = [](Node& screen, const std::string& term) {
    screen.add<GlossaryScreen>(GlossaryScreen::Place::over_another).show_term(term);
  };
  return true;
}();

}  // namespace

}  // namespace qm
