// The dialog for spending essence: the player chooses an evolution and its payment, the payment for a card, or colors
// for colorless points. The card is shown large beside the choices. The session validates every choice as it is made,
// and a confirmed one goes to the match like any other action.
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
  bool open_assign();  // false: every point has a color
  void select_route(std::string_view id);
  void close_view();  // closes at once, so that the next card can be picked up
  bool is_assigning() const { return is_open() && _mode == Mode::assign; }
  bool is_outdated() const;  // another card lies where the card to pay for was

  // Whether a price can be paid in more than one way
  static bool has_choice(const Price& price, const Essence& totals);

  std::map<std::string, Button*, std::less<>> route_buttons;  // by the route's id
  EssencePicker *picker, *gain_picker;  // for the payment; for the colors of gained or colorless points
  Button *confirm_button, *cancel_button;
  std::string plain_text() const;  // all visible texts, one per line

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
  const EvolutionOption* _route() const;  // null unless evolving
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
  CardRef _card_to_pay = nullptr;
  Price _price;
  EssenceKind _color = EssenceKind::none;  // the color that the player dropped
  Unit _unit;                              // the unit that evolves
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
