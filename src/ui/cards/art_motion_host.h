// Decides when the art of a card moves: whether its intro plays and whether its idle loop follows. It pauses while
// nobody sees the card. It is a child of the node that shows the card, and is found there by its name.
#pragma once

#include <string_view>

#include "cardkit/motion_player.h"

namespace qm {

class CardFaceLab;

class ArtMotionHost : public Node {
 public:
  static constexpr std::string_view NAME = "ArtMotionHost";
  static constexpr std::string_view DETAIL = "detail", REVEAL = "reveal", TABLE = "table", BOARD = "board",
                                    IMMERSIVE = "immersive";

  static bool idle_allowed(std::string_view context);
  static ArtMotionHost* find_on(const Node* owner);
  static ArtMotionHost& of(Node& owner, std::string_view context);  // made when it is missing
  // Null when nothing moves, or not yet: a face that is still loading starts once it has loaded.
  static ArtMotionHost* play_on_face(CardFaceLab& face, std::string_view context, bool intro = true);
  static CardFaceLab* shown_face(const Node* below);  // the first visible face, else the first

  ArtMotionHost() { name = NAME; }
  std::string_view context = DETAIL;
  Ref<Node> watch;  // the art moves while this node is shown; none: the host's parent

  bool play(KitCard& card, bool intro = true);  // false: the card has no art motion
  void hold(bool on);                           // pauses; off: continues where it stopped
  void clear();                                 // back to the card's rest pose
  bool is_animating() const { return _motion && _motion->playing(); }
  KitCard* card() const { return _card.get(); }
  MotionPlayer* motion() const { return _motion.get(); }
  Signal<> intro_finished;

  void left() override;
  void update(double dt) override;

 private:
  bool _shown() const;
  void _keep_drawing() const;
  Ref<KitCard> _card;
  Ref<MotionPlayer> _motion;
  bool _idle = false, _suspended = false;
};

}  // namespace qm
