// Shows one card large, with everything that the game knows about it. Each screen that shows cards owns one, built once
// and hidden until a card is opened:
//
//   _detail = &add<CardDetail>();
//   _detail->open_card(card);
//
// The card is on the left (art_side.h), information and actions are on the right. Which ones depends on how the detail
// was opened (detail_source.h).
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/listeners.h"
#include "ui/detail/detail_source.h"
#include "ui/toolkit/modal.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

class ArtSide;
class DeckPages;

class CardDetail : public Modal {
 public:
  static constexpr int MODAL_LAYER = 100;

  CardDetail();
  ~CardDetail() override;

  // Opening. An open detail switches to the new card.
  void open(DeckEditorModel& deck, Cards entries, int at = 0);
  void open_card(CardRef card, ShownStats stats = {}, CardRef module = nullptr);
  void open_card_with_look(CardRef card, std::optional<Look> look = {});  // `look`: until the player turns to a tab
  void open_item(CardRef card, const std::string& item);
  void open_unit(const Unit& unit);
  void open_pile(const Cards& cards, const std::string& title);  // does nothing for an empty pile
  Signal<> opened;              // it was hidden or closing; `closed` comes from the dialog
  Signal<> collection_changed;  // an action in here changed what the player owns

  // Moving on
  void step(int direction);   // to the next or previous card, around the ends
  void go_to(CardRef entry);  // one card, with a way back
  void back();
  void choose(DetailTab tab);
  CardRef current_entry() const { return _source.shown(); }
  bool shows_item() const { return _source.kind == DetailSource::Kind::item; }
  DetailTab tab() const;  // the tab shown

  // After a change from outside
  void refresh();  // after a change of the deck; also shows its model's message
  void redraw();
  void set_status(std::string text);

  // Set by the owner
  bool show_mastery = true;  // the card is the player's own
  bool in_match = false;     // copies cannot be invested now
  std::string copy_item;     // open_card: the item whose copies can be changed; empty: none

  // Makes the parts that the collection adds: copy actions, mastery and the choice of a look. Null without a
  // collection; returns null for an item that has no such part.
  static inline std::unique_ptr<Control> (*collection_part)(CardDetail& detail, DetailBlock part,
                                                            const std::string& item) = nullptr;

  // Its parts
  ArtSide& art() const { return *_art; }
  Column& info_column() const { return *_info; }
  std::string plain_text() const;  // all texts beside the card
  std::map<DetailTab, Button*> tab_buttons;

  void early_input(InputEvent& event) override;
  void resized() override;

 protected:
  Control* first_focus() override;

 private:
  struct Place {  // an entry of the history
    Cards entries;
    int index;
  };
  void _build_frame();
  void _build_bar(Column& in);
  void _open(DetailSource source);
  void _rebuild();
  void _build(DetailBlock block);
  void _show_art();
  void _build_tabs();
  void _turn_tab(int direction);
  void _add_arrows();
  void _show_steps();
  void _keep_focus(const std::string& name);

  DetailSource _source;
  DetailTab _tab = DetailTab::info;  // as chosen; a card without that tab shows the first
  std::vector<Place> _history;
  TouchKit::Form _built_for{};

  std::unique_ptr<DeckPages> _deck;
  Box* _body;
  ArtSide* _art;
  Margin* _beside;  // everything but the art
  Scroll* _scroll;
  Column *_head, *_info, *_tail;  // fixed; scrolls below it; on upright phones, fixed at the bottom
  Margin* _bar;
  Label *_status, *_position;
  Button *_back, *_previous, *_next, *_close;
  Button* _arrows[2];  // beside the card on upright phones, instead of the bar's
  Label* _corner;      // shows the position on upright phones
  Listening _collection_changes;
};

}  // namespace qm
