// The dialog in which the player spends essence: chooses an evolution and the points that pay for it, how to pay for a
// card, or the colours of points that have none. The card stands large beside the choices. Nothing is decided here: the
// session judges every choice as it is made, and what is confirmed goes to the match like any other action.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "ui/battle/battle.h"
#include "ui/toolkit/modal.h"

namespace qm {

class EssencePicker;
class PaidCard;

class EssenceModal : public Modal {
 public:
  static constexpr float WIDTH = 620;      // of the choices
  static constexpr Vec2 WHOLE{1320, 728};  // with the card

  explicit EssenceModal(Battle& battle);

  bool open_evolve(int slot, EssenceKind color = EssenceKind::none);  // false: nothing can evolve there
  void open_play(int hand_index, int slot, bool own);
  bool open_assign();  // false: every point has a colour
  void select_route(std::string_view id);
  void close_view();  // gone at once, so that the next card can be taken
  bool is_assigning() const { return is_open() && _mode == Mode::assign; }
  bool is_outdated() const;  // the hand is no longer the one whose card is being paid

  // Whether a price can be paid in more than one way
  static bool has_choice(const Price& price, const Essence& totals);

  std::map<std::string, Button*, std::less<>> route_buttons;  // by the route's id
  EssencePicker *picker, *gain_picker;                        // what is paid; colours of gained or free points
  Button *confirm_button, *cancel_button;
  std::string plain_text() const;  // what it says, a line for each text

  void resized() override;

 protected:
  Control* first_focus() override;
  bool cancelled() override;

 private:
  enum class Mode { evolve, play, assign };
  void _build_choices();
  void _place_actions();
  void _open(Mode mode, const std::string& title);

  // Evolving
  const EvolutionOption* _route() const;  // null outside of that view
  void _add_route(const EvolutionOption& option);
  std::string _first_route() const;
  std::string _preview(const EvolutionOption& option) const;
  std::string _notes(const EvolutionOption& option) const;

  // Paying
  void _offer_payment(bool offered);
  void _offer_gains(int points, const char* title, ColorSet colors, const std::array<std::string, 4>& notes = {});
  Payment _payment() const;
  GainColors _gains() const;
  std::string _error() const;
  std::string _promises() const;
  void _update();
  void _show_points();
  void _guide_focus();
  void _confirm();

  Battle& _battle;
  Mode _mode = Mode::assign;
  int _slot = -1, _hand_index = -1;
  bool _own = true;
  Cards _hand;  // as it was when the view was opened
  Price _price;
  EssenceKind _color = EssenceKind::none;  // that was dropped
  Unit _unit;                              // that evolves
  std::vector<EvolutionOption> _options;
  std::string _route_id;

  Box* _body;
  Margin* _beside;  // all but the card
  PaidCard* _card;
  Column* _routes;
  Row* _actions;  // the last buttons beside the card
  RichText* _preview_line;
  Label *_pay_title, *_gain_title, *_credit, *_status, *_note;
};

}  // namespace qm
