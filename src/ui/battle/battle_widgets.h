// Every widget of the battle screen that more than one part uses. BattleLayout makes them; they are null before.
#pragma once

#include <array>

#include "scene/widgets.h"

namespace qm {

class ArrowLayer;
class ArrowRibbon;
class BattleBoard;
class CardPile;
class DropZone;
class HandDrop;
class HandFan;
class ManaCrystals;
class MatchBanner;
class MoonChip;
class PendingOrders;
class LivesModal;
class PileModal;
class PlayerHud;
class ReserveShelf;
class ResultOverlay;
class SetupScreen;
class TurnTimerBar;

struct BattleWidgets {
  // Behind everything
  ColorBox *sky = nullptr, *moon_tint = nullptr;
  Control* motes = nullptr;  // dust in the air, and where it is seen

  // The three rows: rival's hand, board, own hand
  Column* middle = nullptr;
  BattleBoard* board = nullptr;  // another one when the layout changes
  Control* top_band = nullptr;
  HandFan *rival_fan = nullptr, *hand_box = nullptr;
  HandDrop* hand_zone = nullptr;
  std::array<Control*, 2> top_seats{}, bottom_seats{};  // room for what stands in the corners

  // The corners
  Control* hud_layer = nullptr;
  Column* toolbar = nullptr;
  Row *toolbar_head = nullptr, *toolbar_buttons = nullptr;
  Label *turn_label = nullptr, *timer_label = nullptr, *phase_label = nullptr, *rival_label = nullptr;
  MoonChip* moon_chip = nullptr;
  Button *history_button = nullptr, *settings_button = nullptr, *skip_button = nullptr;
  PlayerHud *you_hud = nullptr, *rival_hud = nullptr;
  CardPile *own_deck = nullptr, *own_grave = nullptr, *rival_deck = nullptr, *rival_grave = nullptr;
  Row* ready_corner = nullptr;
  Control *side_column = nullptr, *lift = nullptr;
  Label* toast = nullptr;
  Button* lock_button = nullptr;
  ReserveShelf* reserve = nullptr;

  // Above the board
  DropZone* global_zone = nullptr;
  ArrowLayer* arrows = nullptr;
  ArrowRibbon* ribbons = nullptr;
  MatchBanner* banner = nullptr;
  PendingOrders* pending = nullptr;
  TurnTimerBar* turn_bar = nullptr;

  // Modals
  PileModal* pile_modal = nullptr;
  LivesModal* lives_modal = nullptr;
  SetupScreen* setup_screen = nullptr;
  ResultOverlay* result = nullptr;
  Control* reconnect = nullptr;
  Label *reconnect_title = nullptr, *reconnect_body = nullptr;

  PlayerHud* hud(bool own) const { return own ? you_hud : rival_hud; }
  HandFan* fan(bool own) const { return own ? hand_box : rival_fan; }
  CardPile* deck(bool own) const { return own ? own_deck : rival_deck; }
  CardPile* grave(bool own) const { return own ? own_grave : rival_grave; }
};

}  // namespace qm
