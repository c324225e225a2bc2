/*
 * Shows a card's mastery emblem as an animation that follows a quad on the stage. spawn() makes a
 * crest only in reveal mode and for a level that shows. Each update then asks the source for the
 * quad, places the emblem there and starts the motion once nothing holds it back. The crest frees
 * itself when the motion ends or when no place turns up in time.
 */
#include "ui/cards/mastery_crest_fx.h"

#include "cardkit/rank_element.h"
#include "scene/stage.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/mastery_emblem.h"
#include "ui/toolkit/fx.h"

namespace qm {

// ---- Which cards have one ----

int MasteryCrestFx::level_for(CardRef card, const std::optional<Look>& look) {
  // In the other mode the face carries the emblem itself, so a crest would show it twice.
  if (MasteryEmblem::show_mode() != MasteryEmblem::SHOW_REVEAL) return -1;
  const int level = CardSkins::mastery_of(card, look);
  return MasteryEmblem::shows(level) ? level : -1;
}

double MasteryCrestFx::duration_for(CardRef card, const std::optional<Look>& look) {
  constexpr double LEAST_STILL = 0.3;
  const int level = level_for(card, look);
  if (level < 0) return 0;
  const MotionSequence forged = RankElement::animation_of(MasteryEmblem::RANK_ID, level);
  // Without motion the emblem just stands for its hold time, but at least 0.3 seconds.
  return Fx::motion_on() ? forged.length() : std::max(forged.hold, LEAST_STILL);
}

MasteryCrestFx* MasteryCrestFx::spawn(Node& parent, CardRef card, Source source, const Options& options) {
  const int level = level_for(card, options.look);
  return level < 0 ? nullptr : &parent.add<MasteryCrestFx>(level, std::move(source), options);
}

void MasteryCrestFx::clear_in(const Node& above) {
  for (MasteryCrestFx* crest : above.all<MasteryCrestFx>())
    if (!crest->stays) crest->free_later();
}

MasteryCrestFx::Source MasteryCrestFx::face_source(Node& above) {
  // The lambda keeps the face it found between calls and searches again only when that face is
  // gone or no longer loaded. Both are held by Ref, as the source may outlive them.
  return [above = Ref<Node>(above), found = Ref<CardFaceLab>()]() mutable {
    if (!above) return Polygon();
    if (!found || !found->is_loaded()) {
      found = nullptr;
      for (CardFaceLab* face : above->all<CardFaceLab>())
        if (!found && face->is_loaded() && face->shown()) found = *face;
    }
    return found ? found->element_quad(ELEMENT) : Polygon();
  };
}

// ---- One crest ----

MasteryCrestFx::MasteryCrestFx(int its_level, Source source, const Options& options)
    : level(its_level), stays(options.stays), waits(options.waits), _source(std::move(source)) {
  name = "MasteryCrest";
  pointer = Pointer::ignore;
  // Stays hidden until _begin(), or the emblem would show unanimated while the crest waits.
  hide();
  join_group(GROUP);
  updates(true);
}

void MasteryCrestFx::entered() { _follow(0); }
void MasteryCrestFx::update(double dt) { _follow(dt); }

void MasteryCrestFx::_follow(double dt) {
  if (opacity_source) set_alpha(opacity_source());
  const Polygon quad = _source ? _source() : Polygon();
  if (quad.size() >= 4) {
    _place(quad);
  } else if (!_emblem) {
    // Only a crest that has not been placed yet gives up. Once it has its emblem, it stays at the
    // last place when the source returns nothing.
    if ((_unplaced += dt) > PLACE_TIMEOUT) free_later();
    return;
  }
  // A waiting crest still follows its place, so it starts in the right spot when the group is
  // empty.
  if (!_begun && !(waits && !Stage::get().group(CINEMATIC_GROUP).empty())) _begin();
}

// It is fitted to three of the corners; on so small a thing nobody sees how perspective moves the fourth.
void MasteryCrestFx::_place(const Polygon& quad) {
  const Control* above = parent()->as_control();
  const Transform2D to_parent = above ? above->global_transform().inverse() : Transform2D();
  // The quad is in stage coordinates, but position and matrix count from the parent. Subtracting
  // the corner leaves two pure edge vectors.
  const Vec2 corner = to_parent * quad[0], across = to_parent * quad[1] - corner, down = to_parent * quad[3] - corner;
  if (!_emblem) {
    // The size is fixed at the first placement, and at least 1 because the matrix divides by it.
    const Vec2 box{std::max(across.length(), 1.0f), std::max(down.length(), 1.0f)};
    set_size(box);
    _emblem = &add<MasteryEmblem>(level, box);
  }
  // Later changes go into the matrix: a crest made 100 wide whose top edge grows to 150 is
  // stretched by 1.5.
  const Transform2D place{across / size().x, down / size().y, {}};
  set_position(corner);
  if (!(display().matrix == place)) display().matrix = place;
}

void MasteryCrestFx::_begin() {
  _begun = true;
  show();
  RankElement& element = _emblem->element();
  _still = !Fx::motion_on();
  _motion = element.add<MotionPlayer>();
  _motion->name = "Motion";
  _motion->setup(element);
  _motion->loop_hold = stays;
  _motion->on_finished.connect(*this, [this] { free_later(); });
  _motion->play_intro(_still ? MotionPlayer::Start::still : MotionPlayer::Start::moving);
}

void MasteryCrestFx::leave() {
  // A crest that has not begun or stands still has no motion to leave with, so it goes at once.
  if (!_begun || !_motion || _still) return free_later();
  _motion->leave();
}

}  // namespace qm
