// Covers the battle screen before play: the opening hand with the cards to replace, the choice of a deck when two
// players share the device, and the gate shown while they hand it over. It only collects the choices; the battle screen
// applies them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/player/deck_store.h"
#include "scene/widgets.h"
#include "ui/cards/card_host.h"
#include "ui/toolkit/first_moment.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

class SetupScreen : public Control {
 public:
  static constexpr float CARD_GAP = 20, MAX_CARD_SCALE = 1.9f, MIN_CARD_SCALE = 0.3f, MARGIN = 32;
  static constexpr std::string_view MARK_NAME = "ExchangeMark";  // on a card that is to be replaced
  struct DeckOption {
    std::string label;  // may have two lines
    std::vector<std::string> names;
    bool enabled = false;
    std::string deck;
    Equipment equipment;
    Loadout loadout;
  };
  struct CardLayout {
    int columns = 1, rows = 1;
    float scale = 1;
  };

  SetupScreen();

  // The three forms
  void show_mulligan(const std::string& player, const Cards& hand, const EquipmentMap& modules = {});
  void show_deck_choice(const std::string& player, const std::vector<DeckOption>& options);
  void show_gate(const std::string& title);
  static std::vector<DeckOption> deck_options(const DeckData& data, const Cards& catalog);
  static CardLayout best_layout(int count, Vec2 room);

  // The player's choices
  Signal<std::vector<int>> confirmed;            // hand indices to replace, in the order they were chosen; may be empty
  Signal<std::vector<std::string>> deck_chosen;  // card names
  Signal<CardRef, CardRef> read;                 // a card to show large, and the module it would wear
  std::string chosen_deck;
  Equipment chosen_equipment;
  Loadout chosen_loadout;

  double pace = 1;       // of the discard animation
  float card_scale = 1;  // of the last layout
  std::vector<Control*> cards() const { return _cards; }
  void lead_up_to(std::vector<Control*> row);  // buttons outside this screen that "up" reaches from the cards
  // `above` returns the height to leave free above the cards on phones and in tall windows. It is called only now and
  // when the window is resized, so that cards don't move while the player marks them. Its owner must outlive this
  // screen.
  void leave_room(std::function<float()> above);
  Button* button = nullptr;  // keep, replace, ready
  Label *title = nullptr, *subtitle = nullptr;

  void lower_cards();  // a card raised under the pointer would cover a dialog
  void resized() override;

 private:
  enum class Mode { mulligan, deck, gate };
  void _build();
  void _rebuild();
  void _clear();
  void _toggle(int index);
  void _show_choice(int index);
  void _count_choice();
  void _read(const CardView& view);
  void _lay_out();
  void _measure();
  void _wire_focus();
  void _confirm();
  void _let_dawn();
  Mode _mode = Mode::gate;
  FirstMoment _answered;  // a double press must not answer the next form too, which may hide another player's hand
  TouchKit::Form _built_for{};
  Cards _hand;
  EquipmentMap _modules;
  std::vector<int> _selected;
  std::vector<Control*> _cards;
  std::vector<Ref<Control>> _above;
  std::function<float()> _ask_room;
  float _room_above = 0;
  bool _discarding = false;
  Center* _stand = nullptr;  // enlarged in tall windows
  Column* _column = nullptr;
  Control* _holder = nullptr;
  Flow* _grid = nullptr;  // its last row may be shorter than the others
  int _columns = 1;
  Scroll* _decks = nullptr;
  CardHost _host;  // has no operations: dragging a card here does nothing
};

}  // namespace qm
