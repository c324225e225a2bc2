#include "ui/toolkit/modal.h"

#include <algorithm>

#include "core/i18n.h"
#include "ui/toolkit/focus_kit.h"
#include "ui/toolkit/game_input.h"
#include "ui/toolkit/modal_motion.h"
#include "ui/toolkit/screen.h"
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
  listen(stages_of(options.cancel));
  backdrop = &add<ColorBox>(NIGHT.with_alpha(options.dark));
  backdrop->cover();
  backdrop->on_input.connect([this](InputEvent& event) {
    if (event.left_press() && _options.beside) close_view();
  });

  const bool drawer = options.place == Place::right;
  if (drawer)
    add<Row>(0).set_align(Align::end);
  else
    add<Center>();
  _stand = static_cast<Container*>(children().back().get());
  _stand->pointer = Pointer::ignore;
  panel = &_stand->adopt(UITheme::modal_panel());
  _lines = &panel->add<Margin>(options.margin).add<Column>(options.gap);
  content = &_lines->add<Column>(options.gap);
  content->expand();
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
  head.move_to(0);
  title = &head.adopt(UITheme::title_label(std::move(text), size));
  title->set_align(Align::begin, Align::center);
  title->set_wrap(Wrap::words);
  title->expand(true, false);
  auto& between = head.add<Row>(GAP / 2);
  close_button = &head.adopt(UITheme::close_button([this] { close_view(); }, tr("battle.pile_close")));
  close_button->name = "Close";
  return between;
}

// ---- Size ----

Vec2 Modal::room() const { return size() / _stand->scale(); }

// The stand is enlarged, not the panel, so that the panel's own scale stays free for motion and layout documents.
void Modal::_fit() {
  const float zoom = Screen::zoom_of(*this);
  _stand->set_scale({zoom, zoom});
  const Vec2 most = room() - _options.spare;
  panel->set_minimum({std::min(_options.least.x, most.x), std::min(_options.least.y, most.y)});
  _stand->set_rect({{}, room()});  // last: it is never smaller than the panel
}

// ---- Opening and closing ----

void Modal::open_view() {
  _fit();
  ModalMotion::open(*this);
}

void Modal::close_view() {
  if (is_open() && !ModalMotion::is_closing(*this)) closing();
  ModalMotion::close(*this, [this] {
    hide();
    closed();
  });
}

bool Modal::cancelled() {
  close_view();
  return true;
}

bool Modal::_heard(const InputEvent& event) {
  if (FocusKit::open_modal() != this) return false;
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
