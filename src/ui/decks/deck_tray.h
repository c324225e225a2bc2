// The lower band of the deck editor: a summary of the deck - count, mana curve, loadout, essence - and its cards in a
// row. In a tall window the row is below the summary; on phones a button unfolds the summary.
#pragma once

#include <memory>
#include <string>

#include "core/player/deck_editor_model.h"
#include "scene/widgets.h"
#include "ui/decks/deck_lip.h"

namespace qm {

class DeckCurve;
class DeckEssence;
class LazyGrid;
class LoadoutSummary;

class DeckTray : public Panel {
 public:
  explicit DeckTray(DeckEditorModel& deck);
  void show_deck();          // after each change
  void fit_to(Vec2 screen);  // `screen`: its size in units of the tray; the cards grow with its height
  void rise();               // as the editor opens
  void fly_in(const std::string& card, const Rect& from);  // from `from`, on the screen, to the card's place in the row
  Signal<CardRef> detail_asked;
  Signal<> loadout_asked;  // another character or reprisal
  Button* change_loadout;
  void draw(Canvas& canvas) override;

 private:
  void _add_brief();
  void _unfold(bool on);
  void _add_info(Row& in);
  void _add_loadout(Row& in);
  void _add_row();
  void _show_info();
  void _show_row();
  std::unique_ptr<Control> _cell(CardRef card);
  void _add_copy(const std::string& card);
  void _remove_copy(const std::string& card);
  Task<> _fly(std::string card, Rect from);

  DeckEditorModel& _deck;
  DeckLip _lip{*this};
  Box* _floors;
  Column* _facts;  // the next one, and on phones the essence
  Row* _about;
  Button* _brief;  // the button on phones that unfolds the summary
  Margin* _info;
  Label *_title, *_count, *_validity, *_curve_title, *_empty;
  DeckCurve* _curve;
  LoadoutSummary* _loadout;
  DeckEssence* _essence;
  Control* _essence_line;  // beside it
  Control* _hollow;        // the background of the row, as high even when the row is empty
  Scroll* _scroll;
  LazyGrid* _row;
  float _card_scale = 1;
  bool _has_essence = false;
};

}  // namespace qm
