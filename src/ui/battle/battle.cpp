#include "ui/battle/battle.h"

#include <algorithm>

#include "core/catalogue/characters.h"
#include "core/i18n.h"
#include "core/player/deck_store.h"
#include "ui/battle/aiming.h"
#include "ui/battle/battle_extras.h"
#include "ui/battle/battle_layout.h"
#include "ui/battle/battle_log.h"
#include "ui/battle/battle_view.h"
#include "ui/battle/board_picture.h"
#include "ui/battle/card_flights.h"
#include "ui/battle/event_effects.h"
#include "ui/battle/feedback.h"
#include "ui/battle/game_over.h"
#include "ui/battle/hand_drawing.h"
#include "ui/battle/match_setup.h"
#include "ui/battle/player_actions.h"
#include "ui/battle/state_drawing.h"
#include "ui/battle/status_drawing.h"
#include "ui/battle/turn_flow.h"
#include "ui/battle/turn_playback.h"
#include "ui/board/battle_board.h"
#include "ui/hud/player_hud.h"
#include "ui/toolkit/fx.h"

namespace qm {

Battle::Battle(BattleView& screen) : screen(screen), match(NextMatch::take()) {
  host.layer = &screen;
  host.is_modal_open = [&screen] { return screen.is_modal_open(); };
  _picture = std::make_unique<BoardPicture>();
  _drawing = std::make_unique<StateDrawing>(*this);
  _hand = std::make_unique<HandDrawing>(*this);
  _status = std::make_unique<StatusDrawing>(*this);
  _layout = std::make_unique<BattleLayout>(*this);
  _setup = std::make_unique<MatchSetup>(*this);
  _flow = std::make_unique<TurnFlow>(*this);
  _playback = std::make_unique<TurnPlayback>(*this);
  _effects = std::make_unique<EventEffects>(*this);
  _feedback = std::make_unique<Feedback>(*this);
  _flights = std::make_unique<CardFlights>(*this);
  _actions = std::make_unique<PlayerActions>(*this);
  _aiming = std::make_unique<Aiming>(*this);
  _attacks = std::make_unique<AttackDrags>(*this);
  _log = std::make_unique<BattleLog>(*this);
  _game_over = std::make_unique<GameOver>(*this);
  _extras = std::make_unique<BattleExtras>(*this);
  if (BattleView::fill_extras) BattleView::fill_extras(*_extras);
}

Battle::~Battle() = default;

Battle::Phase Battle::phase() const { return _flow->phase(); }

bool Battle::may_act() const { return phase() == Phase::planning && my_turn() && session->can_program(local); }

int Battle::slot_count() const { return state() ? std::min(layout->size, state()->field_size()) : layout->size; }

std::string Battle::side_name(int seat) const {
  if (online) return tr(seat == local ? "battle.you" : "battle.rival");
  if (vs_ai && seat == 0) return tr("battle.you");
  return state() ? state()->players[seat].label() : tr("battle.player_n", seat + 1);
}

CardRef Battle::face_of(int seat) const {
  if (seat != local && match.rival) return match.rival;
  return state() ? Characters::card(state()->players[seat].character) : no_card();
}

bool Battle::hand_is_open() const {
  if (vs_ai || online) return true;
  return phase() != Phase::opening && (phase() != Phase::watching || turn_mode());
}

const Cards& Battle::own_hand() const {
  const Snapshot* held = picture().held();
  return held ? held->players[local].hand : me().hand;
}

CardRef Battle::hand_card(int index) const {
  if (!state() || !hand_is_open() || index < 0 || index >= static_cast<int>(own_hand().size())) return no_card();
  return own_hand()[index];
}

CardRef Battle::own_module(CardRef card) const {
  if (!card->is_unit() || !state()) return nullptr;
  const WornEquipment& worn = state()->equipment[local];
  if (!online || !worn.empty()) return worn.of(card);
  const EquipmentMap equipment = DeckStore::match_deck().equipment;  // a server doesn't send it
  const auto found = equipment.find(card->name);
  return found == equipment.end() ? nullptr : found->second;
}

const std::vector<SlotView*>& Battle::views_of(bool own) const {
  static const std::vector<SlotView*> NONE;
  return ui.board ? ui.board->views_of(own) : NONE;
}

SlotView* Battle::slot_view(int seat, int slot) const {
  if (seat != 0 && seat != 1) return nullptr;
  const std::vector<SlotView*>& views = views_of(seat == local);
  return slot >= 0 && slot < static_cast<int>(views.size()) ? views[slot] : nullptr;
}

Rect Battle::scene_at(const Control& place) const {
  Rect scene = Fx::rect_of(place);
  const BattleBoard& board = *ui.board;
  for (const auto* boxes : {&board.lane_boxes_own, &board.lane_boxes_foe})
    for (size_t lane = 0; lane < boxes->size(); ++lane) {
      const Rect side = (*boxes)[lane]->global_rect();
      if (!side.contains(scene.center())) continue;
      const Rect all = side.merged(board.lane_strips[lane]->global_rect());
      return {{scene.left(), all.top()}, {scene.size.x, all.size.y}};
    }
  return scene;
}

Control* Battle::node_for(int seat, int slot) const {
  if (seat != 0 && seat != 1) return nullptr;
  if (slot < 0) return ui.hud(seat == local);
  return slot_view(seat, slot);
}

Control* Battle::spell_node(CardRef card, int seat, int slot) const {
  return aims_at_lane(card) && slot >= 0 ? lane_anchor(seat, layout->lane(slot)) : node_for(seat, slot);
}

Control* Battle::lane_anchor(int seat, int lane) const {
  Rect area;
  for (int slot : layout->lane_slots(lane))
    if (const SlotView* view = slot_view(seat, slot))
      area = area.empty() ? Fx::rect_of(*view) : area.merged(Fx::rect_of(*view));
  const int key = seat * MAX_LOCATIONS + lane;
  auto found = std::find_if(_anchors.begin(), _anchors.end(), [&](const auto& entry) { return entry.first == key; });
  if (found == _anchors.end()) {
    Control& anchor = screen.add<Control>();
    anchor.name = "LaneAnchor";
    anchor.pointer = Pointer::ignore;
    anchor.set_screen_placed(true);
    found = _anchors.insert(_anchors.end(), {key, Ref<Control>(anchor)});
  }
  found->second->set_rect(area);
  return found->second.get();
}

}  // namespace qm
