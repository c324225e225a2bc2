/*
 * Keeps a 3D board in step with the flat slots and sends what the player does on it back to them
 * or to the host. setup() pairs every flat slot with a twin and must run before input or updates,
 * because the board doesn't exist until then. From there slot events flow through _follow() to the
 * board and its cards, while update() hands the board the frame's state and writes each card's
 * screen place back to its flat slot. Marks have two layers, the twin's base and the drag's hover,
 * which _apply_mark() joins. teardown() undoes the pairing.
 */
#include "ui/table/board3d_view.h"

#include <algorithm>

#include "scene/stage.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/explain_popup.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

// The host is kept by reference and must outlive the view. The handler reads `_board` when it
// runs, so connecting it before setup() is fine as long as no pointer leaves earlier.
Board3DView::Board3DView(const BattleHost& host) : _host(host) {
  name = "Board3DView";
  clip = Clip::rect;
  cover();
  on_pointer_left.connect([this] { _board->set_pointer(std::nullopt); });
}

Board3DView::~Board3DView() = default;

// A view's index in its list becomes its slot number, so both lists must be in slot order.
// Animation is off while the first state is copied and on again afterwards.
void Board3DView::setup(LayoutRef layout, const Slots& rival, const Slots& own) {
  _board = &add<Board3D>(layout);
  _board->animated = false;
  for (const int side : {Board3DLayout::FOE, Board3DLayout::OWN})
    for (SlotView* view : side == Board3DLayout::OWN ? own : rival) {
      // Read before the twin is added, so the first view gets 0, the next 1.
      const Slot slot{side, static_cast<int>(_twins[side].size())};
      view->set_mirrored(true);
      const ConnectionId link =
          view->view_event.connect(*this, [this, slot](const SlotEvent& event) { _follow(slot, event); });
      // Must come before _mirror() and _set_base(), which both look the twin up.
      _twins[side].push_back({Ref<SlotView>(*view), link});
      _mirror(slot);
      if (view->is_highlighted())
        _set_base(slot, Board3D::Mark::valid);
      else if (view->is_dimmed())
        _set_base(slot, Board3D::Mark::dim);
    }
  _board->animated = true;
  updates(true);
}

// Disconnects every slot that still exists, so none of them calls a view that is waiting to be
// freed. With the lists empty, later lookups find no twin.
void Board3DView::teardown() {
  for (auto& side : _twins)
    for (Twin& twin : side) {
      if (!twin.view) continue;
      twin.view->set_mirrored(false);
      twin.view->set_screen_rect({});
      twin.view->view_event.disconnect(twin.link);
    }
  for (auto& side : _twins) side.clear();
  free_later();
}

// ----- Events of the flat slots

Board3DView::Twin* Board3DView::_twin(Slot slot) {
  // Only the slot number is checked, so the side must be FOE or OWN. The pointer holds until the
  // list changes.
  std::vector<Twin>& side = _twins[slot.side];
  return slot.slot >= 0 && slot.slot < static_cast<int>(side.size()) ? &side[slot.slot] : nullptr;
}
SlotView* Board3DView::_flat(Slot slot) const {
  // The cast only lets a const method share the lookup; nothing is changed through it.
  const Twin* twin = const_cast<Board3DView*>(this)->_twin(slot);
  return twin ? twin->view.get() : nullptr;
}

// Compares addresses, so a view that setup() didn't get, or one that is gone, has no slot.
std::optional<Board3DView::Slot> Board3DView::_slot_of(const SlotView& view) const {
  for (const int side : {Board3DLayout::FOE, Board3DLayout::OWN})
    for (int slot = 0; slot < static_cast<int>(_twins[side].size()); ++slot)
      if (_flat({side, slot}) == &view) return Slot{side, slot};
  return std::nullopt;
}

// Rebuilds the slot's whole description from the flat view, which must still exist. A unit goes
// before an order and an order before a hidden one; a slot with none of them passes on its hint. A
// hidden order hands over its back alone, never its face.
void Board3DView::_mirror(Slot slot) {
  const SlotView& view = *_flat(slot);
  SlotSpec spec;
  if (view.shown_unit()) {
    spec.kind = SlotSpec::Kind::unit;
  } else if (!view.shown_placed()->empty()) {
    spec.kind = SlotSpec::Kind::order;
  } else if (view.shows_hidden_order()) {
    spec.kind = SlotSpec::Kind::hidden;
    spec.back_id = view.back_id;
  } else {
    spec.hint = view.shown_text().hint;
  }
  if (spec.kind == SlotSpec::Kind::unit || spec.kind == SlotSpec::Kind::order) {
    spec.face = view.face_args();
    const CardRef card = view.shown_unit() ? view.shown_unit()->def : view.shown_placed();
    if (view.look_for) spec.look = view.look_for(card);
  }
  _board->set_slot(slot, spec);
}

void Board3DView::_follow(Slot slot, const SlotEvent& event) {
  using Kind = SlotEvent::Kind;
  using Mark = Board3D::Mark;
  // First the events that concern the slot itself, which work without a card on it.
  switch (event.kind) {
    case Kind::render: return _mirror(slot);
    case Kind::dissolve: return _board->dissolve(slot, event.pace, event.cause);
    case Kind::highlight: return _set_base(slot, event.on ? Mark::valid : Mark::none);
    case Kind::dim:
      // A valid target outranks dimming: neither the start nor the end of a dim changes its mark.
      if (_twin(slot)->base != Mark::valid) _set_base(slot, event.on ? Mark::dim : Mark::none);
      return;
    default: break;
  }
  // The remaining events play on a card, so they are dropped when the slot has none.
  Card3D* card = _board->card_at(slot);
  if (!card) return;
  switch (event.kind) {
    case Kind::pop_in: return card->pop_in(event.pace, event.landing);
    case Kind::turn_down: return card->turn_down(event.pace);
    case Kind::reveal_slam: return card->reveal_slam(event.pace, event.landing);
    case Kind::lunge: return _lunge(*card, slot, event);
    case Kind::slide:
      // If that point of the screen doesn't meet the table, the card stays where it is without a
      // slide.
      if (const auto start = _board->eye().table_point(to_local(event.toward))) card->slide_from(*start, event.pace);
      return;
    case Kind::moment: return card->play_moment(event.sequences, event.pace);
    case Kind::flash:
      card->hit_flash(event.color, event.pace, event.hold);
      return _board->burst(slot, event.color.lightened(0.3f), 10);
    case Kind::shake: return card->shake(event.pace, event.hold);
    case Kind::glow:
      return card->glow_pulse(event.color.lightened(0.2f), 1.8f, 0.6,
                              _board->slot_state(slot) == Mark::valid ? 0.9f : 0);
    default: return;  // keywords glow only on the flat card
  }
}

// Toward what lies under that point of the screen, else toward the slot across.
void Board3DView::_lunge(Card3D& card, Slot slot, const SlotEvent& event) {
  // OWN is 1 and FOE 0, so this swaps the sides: 1 - 0 = 1 and 1 - 1 = 0.
  const int across = Board3DLayout::OWN - slot.side;
  const std::optional<Vec3> point = _board->eye().table_point(to_local(event.toward));
  card.lunge(point.value_or(_board->slot_point({across, slot.slot})), event.pace, event.heavy, event.style);
}

// ----- Marks

void Board3DView::_set_base(Slot slot, Board3D::Mark mark) {
  _twin(slot)->base = mark;
  _apply_mark(slot);
}

void Board3DView::_apply_mark(Slot slot) {
  const Board3D::Mark base = _twin(slot)->base;
  // The hover shows on valid slots only. As the base is kept apart, a slot returns to it when the
  // drag moves on.
  const bool hovered = base == Board3D::Mark::valid && _drag_hover == slot;
  _board->set_slot_state(slot, hovered ? Board3D::Mark::hover : base);
}

void Board3DView::_hover_drag(std::optional<Slot> slot) {
  if (slot == _drag_hover) return;
  // The exchange runs first and stores the new slot, so the old one is already drawn without its
  // hover and the new one with it.
  for (const std::optional<Slot>& changed : {std::exchange(_drag_hover, slot), slot})
    if (changed) _apply_mark(*changed);
}

// ----- Each frame

void Board3DView::update(double) {
  if (frame) {
    const Frame now = frame();
    _board->set_bands(now.top, now.bottom);
    _board->set_night(now.night);
    _board->focus_lane(now.lane);
  }
  // accepts_drop() clears the hover only while it is being asked. A finger is exempt because the
  // pointer's hovering says nothing about it.
  if (_drag_hover && !_finger && !hovered()) _hover_drag(std::nullopt);  // the drag has left the table
  // The board gives rects in this control's space, while the flat slots need them on the stage.
  const Transform2D on_stage = global_transform();
  for (const int side : {Board3DLayout::FOE, Board3DLayout::OWN})
    for (int slot = 0; slot < static_cast<int>(_twins[side].size()); ++slot)
      if (SlotView* view = _flat({side, slot}))
        view->set_screen_rect(on_stage.bounds(_board->screen_rect({side, slot})));
}

void Board3DView::set_lanes(const std::vector<LaneTexts>& lanes) {
  for (int lane = 0; lane < static_cast<int>(lanes.size()); ++lane) {
    const LaneTexts& texts = lanes[lane];
    _board->set_lane_rule(lane, texts.rule);
    _board->set_lane_title(lane, texts.title, texts.tint);
    _board->set_lane_tint(lane, texts.tint);
  }
}

// Empty when the view isn't mirrored here or its slot has no card.
Polygon Board3DView::element_quad(const SlotView& view, std::string_view element) const {
  Polygon quad;
  const std::optional<Slot> slot = _slot_of(view);
  if (const Card3D* card = slot ? _board->card_at(*slot) : nullptr)
    for (const Vec3 point : card->element_points(element)) quad.push_back(to_global(_board->eye().pixel_of(point)));
  return quad;
}

Polygon Board3DView::seat_outline(const SlotView& view) const {
  const std::optional<Slot> slot = _slot_of(view);
  if (!slot) return {};
  const Vec2 size = Board3DLayout::card();
  Polygon outline = CardFrame::pentagon(size);
  for (Vec2& point : outline) {
    // Measured from the card's middle and laid on the table, where the flat y becomes z. The
    // corner {0, 0} of a card of width w and height h lands at -w/2, -h/2, far left of the slot's
    // center. No card is needed, so this works for empty slots too.
    const Vec2 away = point - size / 2;
    point = to_global(_board->eye().pixel_of(_board->slot_point(*slot) + Vec3(away.x, 0, away.y)));
  }
  return outline;
}

// ----- Pointer

void Board3DView::input(InputEvent& event) {
  // A finger gives no motion before it touches, so its press sets the pointer as well.
  if (event.type == InputEvent::Type::motion || (event.left_press() && TouchKit::is_touch()))
    _board->set_pointer(event.position);
  if (event.left_press()) _press = event.position;
  if (!event.left_release()) return;
  // Only the distance between press and release counts; a longer way is no click.
  if ((event.position - _press).length() <= TouchKit::tap_slop()) _clicked(event.position);
  // Without a finger on the glass nothing is hovered. Waiting for the end of the step keeps the
  // pointer in place while the release is handled.
  if (TouchKit::is_touch()) at_end_of_step([this] { _board->set_pointer(std::nullopt); });
}

void Board3DView::_clicked(Vec2 at) {
  if (const std::optional<Slot> slot = _board->pick(at)) {
    // A marked part of the card's face opens its first term. Anything else on the slot, including
    // a marked part without terms, counts as a click on the slot. Lane titles come last.
    const Control* part = _part_at(*slot, at);
    const Terms terms = part && part->has_mark(ExplainPopup::CLICK_META) ? ExplainPopup::keys_of(part) : Terms();
    if (terms.empty()) return ask(_host.slot_clicked, slot->slot, _is_own(*slot));
    return ExplainPopup::open(terms.front(), this);
  }
  if (const int lane = _board->header_at(at); lane >= 0 && lane_clicked) lane_clicked(lane);
}

Control* Board3DView::_part_at(Slot slot, Vec2 at) const {
  const auto* face = dynamic_cast<const SlotView*>(_board->face_view(slot));
  // The point is on the face's own flat picture, so part_at() can search it like a flat slot.
  const std::optional<Vec2> point = _board->face_point(slot, at);
  return face && point ? face->part_at(*point) : nullptr;
}

Cursor Board3DView::cursor_at(Vec2 at) const { return _board->header_at(at) >= 0 ? Cursor::hand : Cursor::arrow; }

// Remembers the control that answered, because make_tooltip() and tooltip_about() work on it and
// must be called afterwards. The control is asked at its own middle, since a point on the table
// means nothing in its space.
std::string Board3DView::tooltip_at(Vec2 at) const {
  _explains = nullptr;
  if (const std::optional<Slot> slot = _board->pick(at))
    _explains = _flat(*slot);
  else if (const int lane = _board->header_at(at); lane >= 0 && lane_strip)
    _explains = lane_strip(lane);
  return _explains ? _explains->tooltip_at(_explains->size() / 2) : "";
}

std::unique_ptr<Control> Board3DView::make_tooltip(const std::string& text) {
  if (!_explains) return nullptr;
  return _explains->tooltip_maker ? _explains->tooltip_maker(text) : _explains->make_tooltip(text);
}

Rect Board3DView::tooltip_about() const {
  // A lane's strip is no slot view, so its tooltip gets an empty rect.
  const auto* slot = dynamic_cast<const SlotView*>(_explains.get());
  return slot ? slot->effect_rect() : Rect();
}

// ----- Drags and drops

Vec2 Board3DView::_within(Slot slot, Vec2 at) const {
  const Rect card = _board->screen_rect(slot);
  // A fraction of {0.25, 0.5} on a flat slot of 152 by 208 becomes {38, 104}. The flat slot must
  // exist, which drag_data() checks first.
  return TouchKit::grab_fraction(at - card.position, card.size) * _flat(slot)->size();
}

std::any Board3DView::drag_data(Vec2 at) {
  const std::optional<Slot> slot = _board->pick(at);
  SlotView* view = slot ? _flat(*slot) : nullptr;
  if (!view) return {};
  _board->set_pointer(std::nullopt);
  std::any data = view->drag_data(_within(*slot, at));
  if (data.has_value()) _hover_drag(std::nullopt);
  return data;
}

// Asking has an effect: the hover mark moves to the slot if the host accepts and goes away if not.
// During a touch drag the finger's place is used instead of `at`.
bool Board3DView::accepts_drop(Vec2 at, const std::any& data) {
  const DragData* drag = drag_of(data);
  const std::optional<Slot> slot = drag ? _board->pick(_finger.value_or(at)) : std::nullopt;
  const bool accepted = slot && ask(_host.can_drop_on_slot, slot->slot, *drag, _is_own(*slot));
  _hover_drag(accepted ? slot : std::nullopt);
  return accepted;
}

void Board3DView::dropped(Vec2 at, const std::any& data) {
  // Takes the finger's place and clears it before any return, so it can't leak into a later drop
  // with the mouse.
  const Vec2 point = std::exchange(_finger, std::nullopt).value_or(at);
  const DragData* drag = drag_of(data);
  const std::optional<Slot> slot = _board->pick(point);
  _hover_drag(std::nullopt);
  if (!drag || !slot) return;
  // Set for the length of the host's call alone, so a card played from the hand can start where it
  // was dropped and later entrances don't.
  if (std::holds_alternative<HandCardDrag>(*drag)) _board->pop_origin = _board->eye().table_point(point);
  ask(_host.drop_on_slot, slot->slot, *drag, _is_own(*slot));
  _board->pop_origin.reset();
}

void Board3DView::drag_ended(bool) {
  _finger.reset();
  _hover_drag(std::nullopt);
}

bool Board3DView::touch_drag_over(Vec2 finger, const DragData& data) {
  // Stays set until dropped() or drag_ended() clears it. The answer of accepts_drop() is ignored,
  // as the call is made for the hover mark.
  _finger = to_local(finger);
  accepts_drop(*_finger, std::any(data));
  return true;
}

}  // namespace qm
