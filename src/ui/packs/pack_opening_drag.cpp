// Drags of the pile's front card: dragged far enough, a hidden card turns over and a revealed one leaves the pile.

#include <algorithm>

#include "ui/cards/card_view.h"
#include "ui/packs/pack_opening.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

// In the summary a press on any card opens its detail. Before that just the front card answers,
// and not while all cards are being revealed.
void PackOpening::_card_input(int index, InputEvent& event) {
  if (_phase == Phase::summary && event.left_press()) {
    event.take();
    return open_detail(index);
  }
  PulledCard* card = _front_card();
  if (!card || _revealing_all || card != _cards[index]) return;
  if (event.left_press() && !card->revealing()) {
    event.take();
    _drag = Drag{event.global, {}, 0};
    card->held = true;
    card->stop_moving();
  } else if (_drag && event.type == InputEvent::Type::motion) {
    _drag_to(event.global);
  } else if (_drag && event.left_release()) {
    event.take();
    // A way as long as the view is no tap, and zero progress stays below both thresholds in
    // _drop(), so the card returns to its place.
    if (event.lost_release())  // the card goes back
      _drag->way = size(), _drag->progress = 0;
    else
      _drag_to(event.global);
    _drop();
  }
}

// Needs a front card and a running drag, which _card_input() has checked. For a card shown 200
// wide, 140 of travel is full progress, and the card itself has then moved 98.
void PackOpening::_drag_to(Vec2 global) {
  constexpr float FOLLOWS = 0.7f, LEAN = 0.28f, THINNEST = 0.02f;
  PulledCard& card = *_front_card();
  const PulledCard::Place rest = card.target();
  const float threshold = FOLLOWS * CardView::SIZE.x * _card_scale;
  _drag->way = to_local(global) - to_local(_drag->start);
  _drag->progress = std::min(1.0f, _drag->way.length() / threshold);
  card.put({rest.middle + _drag->way * FOLLOWS, rest.scale, std::clamp(_drag->way.x / threshold, -1.0f, 1.0f) * LEAN});
  if (card.revealed) return;
  // The cosine runs from 1 through 0 to -1, so the card narrows, stands on edge at half progress
  // and widens again. The face changes there, where the swap hardly shows.
  card.set_scale({rest.scale * std::max(std::abs(std::cos(_drag->progress * PI)), THINNEST), rest.scale});
  card.show_face(_drag->progress > 0.5f);
}

void PackOpening::_drop() {
  constexpr float LEAVES = 0.5f;
  PulledCard& card = *_front_card();
  // Empties _drag first, so that whatever opens or reveals below finds no drag still running.
  const Drag drag = *std::exchange(_drag, std::nullopt);
  card.held = false;
  if (drag.way.length() < TouchKit::tap_slop()) {
    card.put(card.target());
    if (card.revealed) return open_detail(_front);
    card.show_face(false);
    return _reveal(card, false);
  }
  if (card.revealed && drag.progress >= LEAVES) return _dismiss(drag.way);
  if (!card.revealed && drag.progress >= REVEAL_AT) return _reveal(card, true);
  if (!card.revealed) card.show_face(false);
  card.move(card.target(), card.revealed ? 0.25 : 0.3);
}

}  // namespace qm
