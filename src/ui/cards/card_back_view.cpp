/*
 * Shows a card back in one of two ways: as a child view with pictures loaded from the folder of
 * that back, or as a plain shape painted by draw. setup stores the choice, and _sync makes, shows
 * or hides the child to match. Pictures are loaded only inside the tree, so entered runs _sync
 * again for a back that was set up before it got there.
 */
#include "ui/cards/card_back_view.h"

#include "cardkit/kit_card_view.h"
#include "scene/viewport.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_frame.h"

namespace qm {

CardBackView::CardBackView() {
  pointer = Pointer::ignore;
  set_size(CardGeometry::CARD_SIZE);
}

bool CardBackView::is_lab() const { return _view.alive() && !Cosmetics::lab_back_dir(back_id).empty(); }
KitCard* CardBackView::lab_card() const { return _view.alive() ? &_view->card() : nullptr; }

CardBackView& CardBackView::setup(const Json& id, bool with_frame, Color tint_color, std::optional<bool> as_pentagon) {
  back_id = Cosmetics::sanitize_card_back(id);
  framed = with_frame, back_tint = tint_color, pentagon = as_pentagon.value_or(true);
  _sync();
  redraw();
  return *this;
}

void CardBackView::_sync() {
  const std::string folder = Cosmetics::lab_back_dir(back_id);
  if (folder.empty()) {
    if (_view) _view->hide(), _view->process(false);
    _loaded.clear();
    return;
  }
  if (!_view) {
    auto& view = add<KitCardView>();
    view.name = "LabBack";
    view.set_canvas_material(CardFaceLab::premultiplied());
    view.card().show_back(true);
    view.process(false);  // switched on below: a back made while its slot turns has no width yet
    _view = view;
    _fit();
  }
  _view->show(), _view->process(true);
  // _loaded keeps the same back from being loaded twice. The plain branch above clears it, so a
  // later return to this back loads it anew.
  if (!in_tree() || _loaded == back_id) return;
  _loaded = back_id;
  _view->card().load_back(folder);
  _view->refresh();
  _redraws = LAB_REDRAWS;
  updates(true);
}

void CardBackView::_fit() {
  if (!_view) return;
  // A control 100 pixels wide gets a view 200 wide at scale 0.5, which covers the same 100 pixels.
  _view->set_rect({{}, size() * LAB_RESOLUTION});
  _view->set_scale({1 / LAB_RESOLUTION, 1 / LAB_RESOLUTION});
}

void CardBackView::entered() { _sync(), _fit(); }
void CardBackView::resized() { _fit(), redraw(); }

void CardBackView::update(double) {
  // The count falls from 3 to 0 over three updates, and the third also switches updates off.
  if (_redraws > 0) {
    --_redraws;
    if (auto* stage = ancestor<Viewport>(); stage && stage->update_mode() == Viewport::Update::never)
      stage->draw_once();
  }
  if (_redraws == 0) updates(false);
}

void CardBackView::draw(Canvas& canvas) {
  if (is_lab()) return;
  if (pentagon)
    canvas.polygon(CardFrame::pentagon(size()), spec().base);
  else
    canvas.rect({{}, size()}, spec().base);
}

}  // namespace qm
