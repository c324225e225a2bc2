// The deck of the next match: ActiveDeck is its data, for every menu look; MenuDeckView is the classic look's view,
// with card back, title and loadout above all cards.
#pragma once

#include <string>
#include <vector>

#include "core/player/deck_store.h"
#include "scene/widgets.h"

namespace qm {

class CardHolder;
class CardView;
class LoadoutSummary;

struct ActiveDeck {
  std::string name;
  Cards cards;              // each once, sorted by cost, then name
  std::vector<int> counts;  // copies of each
  int size = 0;             // all copies
  Loadout loadout;
  EquipmentMap equipment;
  Cards copies() const;  // one for each copy
};

class MenuDeckView : public Column {
 public:
  static constexpr int MIN_COLUMNS = 4, MAX_COLUMNS = 12;
  static constexpr float CARD_GAP = 30, PHONE_CARD_GAP = 10, BACK_SCALE = 0.3f, MAX_SCALE = 1;

  static ActiveDeck active_deck(const DeckData& data = DeckStore::load_data());
  struct Layout {
    int columns = MAX_COLUMNS, rows = 1;
    float scale = 0;
  };
  static Layout best_layout(int count, Vec2 room);
  static float card_gap();
  static bool face_loaded(const CardView& card);

  MenuDeckView();
  void show_deck(const ActiveDeck& deck);
  void fit_cards(Vec2 room);
  void reset_hover();
  Signal<CardRef> card_chosen;

  Label* title_label;
  LoadoutSummary* loadout_summary;
  Grid* cards_grid;
  const std::vector<CardHolder*>& card_holders() const { return _holders; }
  float scale_used = 0;

 private:
  void _add_badge(CardHolder& holder, int copies);
  static Task<> _reveal_badge(Ref<Control> badge, Ref<CardView> card);
  Flow* _head;
  std::vector<CardHolder*> _holders;
  std::vector<Panel*> _badges;  // null for a single copy
};

}  // namespace qm
