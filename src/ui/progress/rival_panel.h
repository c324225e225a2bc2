// What there is to know about one rival of the conquest path: who he is, how he plays, which stars he gives and what
// his defeat brings; below it the button that starts the match.
#pragma once

#include "core/player/conquest_path.h"
#include "scene/widgets.h"

namespace qm {

class Country;

class RivalPanel : public Panel {
 public:
  explicit RivalPanel(const WonMap& won);
  void show_rival(const ConquestNode& node);
  void set_tall(bool on);  // stars and reward stand side by side, and nothing scrolls
  Signal<> cards_asked;    // the player wants to see what can be won

  Button* play;
  Container& foot() const { return *_foot; }  // holds the play button

 private:
  void _build_head(Column& in);
  void _build_stars(Column& in);
  void _build_reward(Column& in);
  void _build_foot(Column& in);
  void _show_stars(const ConquestNode& node);
  void _show_reward(const ConquestNode& node);
  void _show_head(CardRef card);
  void _show_fan(const std::vector<std::string>& items);
  void _show_foot(const ConquestNode& node, std::string_view state);

  const WonMap _won;
  const ConquestNode* _node = nullptr;
  std::string_view _state;
  CardRef _country_of = nullptr;
  TextureRef _portrait;
  Country* _country;
  Control* _coin;
  Scroll* _scroll;
  Box* _parts;
  Flow* _chips;
  Control* _fan;  // some of the cards to win, as a picture
  Column* _objectives;
  Label *_region, *_state_label, *_name, *_title, *_opponent, *_intro, *_claimed, *_hint;
  Column* _foot;
};

}  // namespace qm
