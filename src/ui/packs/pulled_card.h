// One card out of a pack: a back that turns into a face, the light of its rarity behind it, and its badges below. It
// animates itself; the ceremony decides where it belongs.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/widgets.h"
#include "ui/packs/tween_list.h"
#include "ui/toolkit/effect_target.h"

namespace qm {

class FlyingBack;
class LeaningFigure;

class PulledCard : public Control, public EffectTarget {
 public:
  enum Rank { common, rare, epic, legendary };
  static constexpr float HALO[] = {0, 0.5f, 0.65f, 0.8f};  // its opacity by rank, once revealed

  // What the server says of a card: {"item", "rarity", "isNew", "preset"}. A preset "repeat:ID" was owned already and
  // became dust.
  static int rank_of(const Json& pull);  // an unknown rarity counts as common
  static CardRef card_of(const Json& pull);
  static std::optional<Look> look_of(const Json& pull);
  struct Badge {
    enum Kind { fresh, dust, preset } kind;
    std::string text;
  };
  static std::vector<Badge> badges_of(const Json& pull);

  explicit PulledCard(const Json& pull);
  const int rank;
  const Color color;               // of its rarity
  const CardRef card;              // empty: the game does not know the item
  const std::optional<Look> look;  // the finish that it came with

  // Pictures are composed for the size in which they are seen. Since that takes a moment, `prepare` does it ahead of
  // time, a part of it in each call. False: there is more.
  void fit_back(float scale);
  bool prepare(float scale);
  static constexpr float FOOT = 212;  // lower end of its lowest stone
  Polygon card_polygon() const override;

  // Movement. Only one runs at a time, and the ceremony doesn't move a card that is `held`.
  struct Place {
    Vec2 middle;
    float scale = 1, turn = 0;
  };
  std::function<Place()> target;  // where it belongs now
  void put(const Place& place);   // at once
  TweenRef move(const Place& place, double seconds, double delay = 0);
  TweenRef animate();  // returns an empty tween for another kind of movement; ends the one before
  void stop_moving();
  bool held = false;

  // Its face
  bool revealed = false;  // from the start of its reveal on
  bool face_shown() const { return _face->visible(); }
  void show_face(bool on);
  void reveal(bool dragged);  // with all effects; after a drag without suspense
  bool revealing() const { return !_reveal_over.finished(); }
  Completion<Done> reveal_over() const { return _reveal_over; }
  void settle();  // ends all animations and shows the state after the reveal
  void stop_breathing();
  enum class Stand { pile, tray, grid, floor };  // tray: close together, no light, no badges; floor: reflected in it
  void stand(Stand where);
  Signal<> released;  // the reveal no longer holds the card, which can move to its place

 private:
  bool _prepare_more();
  Task<> _reveal(bool dragged);
  Task<> _suspense();
  Task<> _flip(double seconds);
  void _shine();
  void _burst();

  TaskScope _steps;
  TweenList _tweens, _breath;
  TweenRef _moving;
  Completion<Done> _reveal_over;
  Control *_halo, *_face, *_mirror, *_sparks;
  FlyingBack* _back;
  Row* _badges;
  LeaningFigure* _figure = nullptr;  // of a legendary
};

}  // namespace qm
