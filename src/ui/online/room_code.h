// The code of a room as five small cards on a rail, for reading it out to a friend.
#pragma once

#include <string>

#include "scene/widgets.h"

namespace qm {

class RoomCode : public Control {
 public:
  RoomCode();
  void show_code(const std::string& code);  // each card drops onto the rail
  const std::string& code() const { return _code; }
  void draw(Canvas& canvas) override;
  void resized() override;

 private:
  class Card;
  std::string _code;
  std::vector<Card*> _cards;
  float _flash = 0;  // of the rail, as the cards drop onto it
};

}  // namespace qm
