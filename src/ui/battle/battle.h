// What all parts of the battle screen share: the match, the seat from which it is seen, and the way to each other. The
// screen owns it and the parts; each part does one thing and keeps a reference to it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "net/match_session.h"
#include "net/next_match.h"
#include "ui/battle/battle_widgets.h"
#include "ui/hud/battle_host.h"

namespace qm {

class Aiming;
class AttackDrags;
class BattleExtras;
class BattleLayout;
class BattleLog;
class BattleView;
class BoardPicture;
class CardFlights;
class EventEffects;
class Feedback;
class GameOver;
class HandDrawing;
class MatchSetup;
class PlayerActions;
class SlotView;
class StateDrawing;
class StatusDrawing;
class TurnFlow;
class TurnPlayback;

struct Battle {
  explicit Battle(BattleView& screen);
  ~Battle();
  BattleView& screen;

  // The match
  const NextMatch match;  // as it was asked for
  std::shared_ptr<MatchSession> session;
  bool vs_ai = match.vs_ai();                 // the other seat is the computer
  const bool online = match.is_online();      // it runs on a server
  int local = 0;                              // the seat whose hand and orders the screen shows, at the bottom
  LayoutRef layout = BoardLayout::classic();  // of the board that is built

  BattleState* state() const { return session ? session->state.get() : nullptr; }  // null before there is a match
  const PlayerState& me() const { return state()->players[local]; }
  const PlayerState& foe() const { return state()->players[1 - local]; }
  int seat_of(bool own) const { return own ? local : 1 - local; }
  bool is_over() const { return session && session->is_over(); }
  bool turn_mode() const { return session && session->is_turn_mode(); }
  bool my_turn() const { return !turn_mode() || state()->active == local; }
  int slot_count() const;  // of one side
  std::string side_name(int seat) const;
  CardRef face_of(int seat) const;                             // the card whose figure stands for it
  bool are_twins() const { return face_of(0) == face_of(1); }  // the rival is drawn mirrored then, in red ink
  // While two players on one device watch together, the local one's hand, deck, reprisals and essence stay secret.
  bool hand_is_open() const;
  const Cards& own_hand() const;           // as it is shown: new cards come with a turn's events
  CardRef hand_card(int index) const;      // in the player's hand; empty outside it and while it is face down
  CardRef own_module(CardRef card) const;  // worn by the local player's units of this card; null when none

  // The course of the match, as the screen shows it; TurnFlow leads it
  enum class Phase {
    opening,   // both players meet and choose their hands
    planning,  // the clock runs, also for a player who has locked in already
    watching,  // a turn or an action is shown; online also until the server starts the next turn
    over
  };
  Phase phase() const;
  bool busy() const { return phase() == Phase::watching; }
  bool may_act() const;  // the local player may give orders, play cards and lock in now

  // Pace: durations are divided by the speed
  double playback_speed = 1;
  double pace() const { return 1 / playback_speed; }

  // The widgets, and what they may ask of the screen
  BattleWidgets ui;
  BattleHost host;
  SlotView* slot_view(int seat, int slot) const;  // null outside the board
  const std::vector<SlotView*>& views_of(bool own) const;
  Rect scene_at(const Control& place) const;    // its place, as high as its side of the location with the name
  Control* node_for(int seat, int slot) const;  // the cell, or the seat's panel for a slot below 0; null when none
  Control* spell_node(CardRef card, int seat, int slot) const;  // the same, but the whole lane for a spell on lanes
  Control* lane_anchor(int seat, int lane) const;  // an invisible control that covers the seat's cells in a lane
  static bool aims_at_lane(CardRef card) { return card->is_spell() && card->target == SpellTarget::enemy_lane; }
  static bool is_global(CardRef card) { return card->is_spell() && card->target == SpellTarget::none_; }

  // The parts, by what they are for
  BoardPicture& picture() const { return *_picture; }  // which moment of the match is shown
  StateDrawing& drawing() const { return *_drawing; }  // draws the match; `refresh` after every change
  HandDrawing& hand() const { return *_hand; }
  StatusDrawing& status() const { return *_status; }  // texts, lock button, priority, the message line
  BattleLayout& layout_part() const { return *_layout; }
  MatchSetup& setup() const { return *_setup; }
  TurnFlow& flow() const { return *_flow; }
  TurnPlayback& playback() const { return *_playback; }
  EventEffects& effects() const { return *_effects; }
  Feedback& feedback() const { return *_feedback; }
  CardFlights& flights() const { return *_flights; }
  PlayerActions& actions() const { return *_actions; }
  Aiming& aiming() const { return *_aiming; }
  AttackDrags& attacks() const { return *_attacks; }
  BattleLog& log() const { return *_log; }
  GameOver& game_over() const { return *_game_over; }
  BattleExtras& extras() const { return *_extras; }  // what stands around the match

 private:
  std::unique_ptr<BoardPicture> _picture;
  std::unique_ptr<StateDrawing> _drawing;
  std::unique_ptr<HandDrawing> _hand;
  std::unique_ptr<StatusDrawing> _status;
  std::unique_ptr<BattleLayout> _layout;
  std::unique_ptr<MatchSetup> _setup;
  std::unique_ptr<TurnFlow> _flow;
  std::unique_ptr<TurnPlayback> _playback;
  std::unique_ptr<EventEffects> _effects;
  std::unique_ptr<Feedback> _feedback;
  std::unique_ptr<CardFlights> _flights;
  std::unique_ptr<PlayerActions> _actions;
  std::unique_ptr<Aiming> _aiming;
  std::unique_ptr<AttackDrags> _attacks;
  std::unique_ptr<BattleLog> _log;
  std::unique_ptr<GameOver> _game_over;
  std::unique_ptr<BattleExtras> _extras;
  mutable std::vector<std::pair<int, Ref<Control>>> _anchors;
};

}  // namespace qm
