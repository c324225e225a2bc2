/*
 * Builds a dialog as nested boxes (stand, panel, frame, margin, lines, content) and rearranges
 * them as the window changes. Each resize and each opening runs _fit, which scales the stand, lets
 * _follow_phone choose between panel and sheet, and then sizes the panel for the result. On phones
 * the content hangs in a scroll view, in a sheet the head hangs in a strip; both return to the
 * lines afterwards. Closing goes through close_view, where ModalMotion runs the animation and then
 * calls back to hide the dialog.
 */
#include "ui/toolkit/modal.h"

#include <algorithm>

#include "core/i18n.h"
#include "scene/stage.h"
#include "ui/toolkit/content_view.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/input_hub.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/phone_foot.h"
#include "ui/toolkit/screen.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

int stages_of(Modal::Cancel cancel) {
  return cancel == Modal::Cancel::first ? Node::early : cancel == Modal::Cancel::last ? Node::late : 0;
}

}  // namespace

// ---- Building ----

Modal::Modal(const ModalOptions& options) : _options(options) {
  constexpr Color NIGHT{0.02f, 0.025f, 0.04f};
  hide();
  set_layer(options.layer);
  // Only one of early_input and late_input is asked for, or neither with `never`; both do the same
  // work in _heard.
  listen(stages_of(options.cancel));
  backdrop = &add<ColorBox>(NIGHT.with_alpha(options.dark));
  backdrop->cover();
  backdrop->on_input.connect([this](InputEvent& event) {
    if (event.left_press() && _options.beside) close_view();
  });

  _stand = &add<Box>(true, 0.0f);
  _stand->pointer = Pointer::ignore;
  panel = &_stand->adopt(UITheme::modal_panel());
  _place_panel(false);
  _frame = &panel->add<Column>(0.0f);
  _inside = &_frame->add<Margin>(options.margin);
  _inside->expand();
  _lines = &_inside->add<Column>(options.gap);
  content = &_lines->add<Column>(options.gap);
  content->expand();
  if (options.cancel == Cancel::never) InputHub::ask_hints(*this, [] { return InputHub::default_hints(false); });
  ModalMotion::attach(*this, *panel);
  FocusKit::attach_modal(*this, [this] {
    Control* wished = first_focus();
    return wished ? wished : FocusKit::first_inside(*content);
  });
  cover();  // last: what it holds is fitted into it
}

Row& Modal::add_head(std::string text, float size) {
  constexpr float GAP = 16;
  auto& head = _lines->add<Row>(GAP);
  // The content is in the lines since the constructor, so the head has to be moved before it.
  head.move_to(0);
  _head = &head;
  title = &head.adopt(UITheme::title_label(std::move(text), size));
  title->set_align(Align::begin, Align::center);
  title->set_wrap(Wrap::words);
  title->expand(true, false);
  auto& between = head.add<Row>(GAP / 2);
  close_button = &head.adopt(UITheme::close_button([this] { close_view(); }, tr("battle.pile_close")));
  close_button->name = "Close";
  return between;
}

// In the middle, at the right, or as a sheet that rises from the window's foot
void Modal::_place_panel(bool sheet) {
  // A sheet takes precedence over the drawer, so a dialog at the right also rises from the foot on
  // an upright phone.
  const bool drawer = !sheet && _options.place == Place::right;
  _stand->set_vertical(!drawer);
  _stand->set_align(sheet || drawer ? Align::end : Align::center);
  panel->fit(sheet || drawer ? Fit::fill : Fit::center, Fit::fill);
}

Row& Modal::add_buttons(float gap) {
  // Later calls return the same row, and their gap has no effect.
  if (!_buttons) _buttons = &_lines->add<Row>(gap);
  return *_buttons;
}

// Before the first sheet there is no foot; until then only references are kept, and those whose
// buttons are gone by then are skipped.
void Modal::claim_for_foot(Container& buttons) { _foot ? _foot->claim(buttons) : void(_claimed.emplace_back(buttons)); }

// ---- On phones ----

// The content scrolls where it has to. In portrait the dialog is a sheet with its title at the top and its buttons at
// the bottom.
void Modal::_follow_phone() {
  const bool phone = TouchKit::is_phone(), sheet = (_head || _options.sheet) && TouchKit::is_upright_phone();
  // Made once, on the first phone layout, at the content's place among the lines; after that it is
  // only shown or hidden.
  if (phone && !_view) {
    _view = &_lines->add<ContentView>();
    _view->expand();
    _view->move_to(content->index());
    content->on_needs_changed.connect([this] {
      // Inside the view, a change of the content's needs has to set the panel's height anew. Under
      // one name, several changes in a step are meant to lead to a single fit.
      if (_view && content->parent() == _view) once_at_end_of_step("fit", [this] { _fit(); });
    });
  }
  if (_view && phone != (content->parent() == _view)) {
    // Read before the content is detached, so that it comes back to the place the view holds for
    // it, between head and buttons.
    const int at = phone ? content->index() : _view->index();
    _view->set_visible(phone);
    if (phone)
      _view->adopt(content->detach());
    else
      _lines->adopt(content->detach(), at);
  }
  // Nothing to do while the form stays the same, which includes a dialog that has never been a
  // sheet.
  if (sheet == (_foot && _foot->in_use())) return;
  if (!_foot) {
    _strip = &_frame->add<Panel>(std::make_shared<PhoneBarStyle>(false, Sides{17, 8, 17, 11}));
    _strip->move_to(0);
    _strip->set_minimum({0, PhoneFoot::HEAD});
    _strip->hide();
    _foot = &_frame->add<PhoneFoot>();
    _foot->set_back(*close_button, PhoneFoot::Sign::cross);
    if (_buttons) _foot->claim(*_buttons);
    for (const Ref<Container>& claimed : std::exchange(_claimed, {}))
      if (claimed) _foot->claim(*claimed);
    // Kept before the first override below, or the way back from the sheet would find the night
    // style.
    _usual_style = panel->theme_style("panel");
  }
  _foot->follow(sheet);
  _place_panel(sheet);
  _strip->set_visible(sheet && _head);
  if (_head && sheet)
    _strip->adopt(_head->detach());
  else if (_head)
    _lines->adopt(_head->detach(), 0);
  const auto night = std::make_shared<FlatStyle>();
  night->fill = Color::hex("0d0a20");
  panel->override_style("panel", sheet ? night : _usual_style);
}

// Height at which nothing has to scroll. It counts the content by itself and leaves out the view,
// so it is right only while the content hangs in the view, as it does when _fit asks. In a sheet
// the head is no longer among the lines and is added with the strip.
float Modal::_needed_height(float width) const {
  const Sides frame = panel->theme_style("panel")->content, margin = _inside->margin();
  const float inside = width - frame.total().x - margin.total().x;
  float height = frame.total().y + margin.total().y + content->minimum_height(inside);
  for (const auto& line : _lines->children())
    if (const Control* part = line->as_control(); part && part != _view && part->visible())
      height += part->minimum_height(inside) + _lines->gap();
  if (_foot && _foot->in_use()) height += (_head ? _strip->minimum_height(width) : 0) + PhoneFoot::HEIGHT;
  return height;
}

// ---- Size ----

Vec2 Modal::room() const { return size() / _stand->scale(); }

// The stand is enlarged, not the panel, so that the panel's own scale stays free for motion and layout documents.
void Modal::_fit() {
  const float usual = Screen::portrait_zoom(size(), Screen::DESIGN_WIDTH, Screen::TALL);
  const float zoom = std::max(Screen::zoom_of(*this), usual);  // also over a screen that shows more, and smaller
  // Before room() is used below, since that divides by this scale.
  _stand->set_scale({zoom, zoom});
  _follow_phone();
  const bool sheet = _foot && _foot->in_use();
  constexpr float PHONE_SPARE = 28;
  const Vec2 spare = TouchKit::is_phone()
                         ? Vec2(std::min(_options.spare.x, PHONE_SPARE), std::min(_options.spare.y, PHONE_SPARE))
                         : _options.spare;
  const Vec2 most = sheet ? room() : room() - spare;
  // Capped by the room: with ALL, a room of 1280 x 720 and 20 spared each way, the panel gets 1260
  // x 700. It also keeps the lower bound of the clamp below from exceeding the upper one.
  Vec2 least{std::min(_options.least.x, most.x), std::min(_options.least.y, most.y)};
  if (sheet) least.x = most.x;
  if (sheet && (_options.sheet || _options.place == Place::right)) least.y = most.y;
  // On phones the panel grows with its content up to the room there is; beyond that the content
  // scrolls.
  if (_view && _view->visible()) least.y = std::clamp(_needed_height(std::max(least.x, 1.0f)), least.y, most.y);
  panel->set_minimum(least);
  _stand->set_rect({{}, room()});  // last: it is never smaller than the panel
}

// ---- Opening and closing ----

void Modal::open_view() {
  end_double_click();
  _fit();
  ModalMotion::open(*this);
  // What is dragged must not drop behind it. The drop that opens it is over by then.
  at_end_of_step([] { Stage::get().cancel_drag(); });
}

void Modal::close_view() {
  // ModalMotion::close ignores repeated calls by itself, but `closing` is sent from here and needs
  // the same check to be sent once.
  if (is_open() && !ModalMotion::is_closing(*this)) {
    Stage::get().end_double_press();
    closing();
  }
  ModalMotion::close(*this, [this] {
    // Hidden first, so that listeners to `closed` find is_open() false.
    hide();
    closed();
  });
}

void Modal::end_double_click() {
  if (!InputHub::keys_active()) Stage::get().end_double_press();
}

bool Modal::cancelled() {
  close_view();
  return true;
}

bool Modal::_heard(const InputEvent& event) {
  // Of stacked dialogs only the one that holds the focus answers; the others leave the event
  // alone.
  if (FocusKit::open_modal() != this) return false;
  // An override that returns false leaves the event to whoever hears it next.
  if (GameInput::is_cancel(event)) return cancelled();
  if (_options.also_closes.empty() || !Actions::pressed(event, _options.also_closes)) return false;
  close_view();
  return true;
}

void Modal::early_input(InputEvent& event) {
  if (_heard(event)) event.take();
}

void Modal::late_input(InputEvent& event) {
  if (_heard(event)) event.take();
}

}  // namespace qm
