#include "ui/choices/board_modal.h"

#include "core/i18n.h"
#include "ui/choices/board_picker.h"
#include "ui/choices/board_skin_picker.h"

namespace qm {

namespace {

constexpr float WIDTH = 1440;
constexpr float WIDE_FROM = 1500;  // room for boards and styles side by side
constexpr float KEPT_FREE = 140;   // of the window's height: the head, and the modal's edges
constexpr Sides OVERHANG(10, 10);  // of the frames inside

}  // namespace

BoardModal::BoardModal(int layer) : Modal({.least = {WIDTH, 0}, .layer = layer, .cancel = Cancel::first}) {
  name = "BoardModal";
  add_head(tr("board.picker_title"));
  _scroll = &content->add<Scroll>();
  _scroll->set_bars(Scroll::Bar::off, Scroll::Bar::automatic);
  _inside = &_scroll->add<Margin>(OVERHANG);
  _halves = &_inside->add<Box>(false, 30.0f);
  picker = &_halves->add<BoardPicker>();
  skin_picker = &_halves->add<BoardSkinPicker>();
  for (Control* half : {static_cast<Control*>(picker), static_cast<Control*>(skin_picker)}) half->expand(true, false);
  picker->chosen.connect([this](const std::string& id) {
    chosen(id);
    close_view();
  });
  _inside->on_needs_changed.connect([this] { _arrange(); });
  _scroll->on_resized.connect([this] { _arrange(); });
}

void BoardModal::open() {
  picker->show_choice();
  skin_picker->rebuild();
  _arrange();
  open_view();
}

Control* BoardModal::first_focus() { return picker->entry_button(picker->selected()); }

void BoardModal::resized() {
  Modal::resized();
  _arrange();
}

// As high as both lists need, but the head stays on the screen.
void BoardModal::_arrange() {
  const bool wide = room().x >= WIDE_FROM;
  _halves->set_vertical(!wide);
  skin_picker->set_preview_height(wide ? 200 : 320);  // at least
  const float width = _scroll->size().x, needed = _inside->minimum_height(width);
  _scroll->set_minimum({0, std::min(needed, room().y - KEPT_FREE)});
}

}  // namespace qm
