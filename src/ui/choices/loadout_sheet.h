// The loadout picker on a phone held upright: pictures to choose from, with the text of the chosen one only. A touch
// chooses; missing ones can be viewed and crafted.
#pragma once

#include <string>
#include <vector>

#include "core/catalogue/card_def.h"
#include "scene/widgets.h"

namespace qm {

class CardHolder;
class LoadoutPicker;

class LoadoutSheet : public Column {
 public:
  explicit LoadoutSheet(LoadoutPicker& picker);
  void refresh();

 private:
  struct Face {
    std::string id, item;
    CardRef card;
    CardHolder* holder;
    Ref<Control> halo;  // of the one whose text shows
    bool missing = false;
  };
  using Faces = std::vector<Face>;
  void _add_face(Flow& row, Faces& faces, CardRef card, const std::string& id, bool character);
  void _look_at(const std::string& id, bool character);
  const Face* _mark(Faces& faces, const std::string& id) const;
  void _show_character(const Face& face);
  void _show_reprisal(const Face& face);
  void _show_lives();
  void _add_actions(Row& row, const Face& face);

  LoadoutPicker& _picker;
  std::string _character, _reprisal;  // viewed without being chosen
  Faces _characters, _reprisals;
  Control* _ground;
  Row *_hero, *_lives;
  Column *_reprisal_part, *_rules;
  Button* _per_life;
};

}  // namespace qm
