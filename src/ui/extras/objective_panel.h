// The goals of a match as a row of small cards, each with a progress bar for either player below it. A chip of light
// flies into a card when a player makes progress; a goal that is won or cancelled fades.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/battle/types.h"
#include "scene/widgets.h"
#include "ui/battle/battle_extras.h"

namespace qm {

class CardView;

class ObjectivePanel : public Row {
 public:
  using Form = ObjectivesPart::Form;
  static constexpr float BAR_HEIGHT = 7;
  static constexpr Vec2 CHIP_SIZE{16, 22};
  static constexpr double FLIGHT_TIME = 0.5;  // of a chip, at the usual speed

  ObjectivePanel();
  Signal<const std::string&> card_tapped;  // with the objective's id

  // Content. Setting the goals again voids the chips that are still in flight.
  void set_objectives(const std::vector<ObjectiveView>& objectives, int local_seat);
  void apply_progress(std::string_view id, const std::array<int, 2>& progress);
  void resolve_objective(std::string_view id, int winner, const std::string& reward);  // -1: cancelled
  void fly_chip(const std::string& id, int seat, Vec2 from, double speed, const std::array<int, 2>& progress);
  void refresh_presentation();
  void set_form(Form form);  // cards; on phones plaques, side by side or one below the other

  // Its cards, in the order of the goals
  int card_count() const { return static_cast<int>(_cards.size()); }
  int index_of(std::string_view id) const;  // -1: none
  const ObjectiveView& objective(int index) const { return _cards[index].view; }
  CardRef card_for(int index) const;  // the goal as a card, with its rules, state and prize
  std::vector<Control*> card_roots() const;
  Rect card_place(int index) const;        // on the screen
  float bar(int index, bool local) const;  // how full it is
  static float card_scale();
  static Vec2 card_size();

 private:
  struct Card {
    ObjectiveView view;
    Container* root = nullptr;
    Control* holder = nullptr;  // of the card's face, or a plaque's picture
    CardView* face = nullptr;
    Label* name = nullptr;               // of a plaque
    std::array<ProgressBar*, 2> bars{};  // the local seat's first
  };
  void _build(Card& card);
  void _build_plaque(Card& card);
  void _show_face(int index);
  void _build_anew();
  Form _form = Form::cards;
  void _redraw(int index);
  Color _color_of(int seat) const;

  int _local_seat = 0;
  int _round = 0;  // grows whenever the goals are set
  std::vector<Card> _cards;
};

}  // namespace qm
