// The crest of a mastered card: when the card is revealed, its emblem is forged over its place on the face, then
// leaves. In the card detail it stays as long as the card does.
#pragma once

#include <functional>
#include <optional>

#include "cardkit/motion_player.h"
#include "core/catalogue/card_def.h"
#include "core/player/card_look.h"
#include "scene/control.h"

namespace qm {

class MasteryEmblem;

class MasteryCrestFx : public Control {
 public:
  static constexpr std::string_view ELEMENT = "mastery";  // the element of the face that the crest follows
  static constexpr std::string_view CINEMATIC_GROUP = "cinematic_overlay";  // its members fill the whole screen
  static constexpr std::string_view GROUP = "mastery_crests";
  static constexpr double PLACE_TIMEOUT = 3;

  // The corners of the place that the crest follows, on the stage: top left, top right, bottom right, bottom left.
  // Empty: there is none.
  using Source = std::function<Polygon()>;
  static Source face_source(Node& above);  // of the first card face that shows below a node

  // The level of a card's crest, or -1; and how long that crest plays
  static int level_for(CardRef card, const std::optional<Look>& look = std::nullopt);
  static double duration_for(CardRef card, const std::optional<Look>& look = std::nullopt);

  struct Options {
    bool stays = false;  // until leave()
    bool waits = false;  // while something fills the whole screen
    std::optional<Look> look;
  };
  static MasteryCrestFx* spawn(Node& parent, CardRef card, Source source, const Options& options);
  static void clear_in(const Node& above);  // all that do not stay

  MasteryCrestFx(int level, Source source, const Options& options);
  const int level;
  const bool stays, waits;
  std::function<float()> opacity_source;  // may be missing
  void leave();                           // for when the card goes

  void entered() override;
  void update(double dt) override;

 private:
  void _follow(double dt);
  void _place(const Polygon& quad);
  void _begin();

  const Source _source;
  MasteryEmblem* _emblem = nullptr;  // sized like the element at its first placement
  Ref<MotionPlayer> _motion;
  bool _begun = false, _still = false;
  double _unplaced = 0;
};

}  // namespace qm
