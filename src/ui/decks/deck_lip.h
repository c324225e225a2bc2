// The upper edge of the deck's tray, which counts the deck: one stud for each card, in its faction's metal, and an
// empty socket for each missing card. The stud of a new card springs out of its socket; the last one sends a gleam
// along the edge.
#pragma once

#include <vector>

#include "core/catalogue/card_db.h"
#include "scene/control.h"

namespace qm {

class DeckLip {
 public:
  explicit DeckLip(Control& on) : _on(on) {}  // draws itself in that control's `draw`
  void show_cards(const Cards& deck);         // one for each copy
  void light_up();                            // from the left, as the tray opens
  void draw(Canvas& canvas) const;

 private:
  float _size_of(int stud) const;
  void _animate(double seconds, float& value, float target);

  Control& _on;
  std::vector<Faction> _studs;
  int _new_stud = -1;
  float _spring = 1;  // of the new stud: 0 in its socket, 1 in place
  float _lit = 1;     // how much of the lip is lit
  float _gleam = 1;   // where it is; 1: gone
};

}  // namespace qm
