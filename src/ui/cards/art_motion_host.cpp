/*
 * Starts, pauses and ends the motion of a card's art. play_on_face finds or adds the host under a
 * loaded face and hands its card to play, which sets up a MotionPlayer and turns per-frame updates
 * on. From then on update watches whether the card is shown: it puts a hidden card back to rest,
 * starts the idle loop again when the card returns, and turns updates off once nothing plays.
 */
#include "ui/cards/art_motion_host.h"

#include "core/player/match_config.h"
#include "scene/viewport.h"
#include "ui/cards/card_face_lab.h"
#include "ui/toolkit/fx.h"

namespace qm {

// ---- Finding a host ----

bool ArtMotionHost::idle_allowed(std::string_view context) {
  // BOARD gets no idle loop at all, and TABLE gets one at the saved quality "high"; the other
  // contexts need no more than motion being on.
  if (!Fx::motion_on() || context == BOARD) return false;
  return context != TABLE || MatchConfig::saved_quality() == "high";
}

ArtMotionHost* ArtMotionHost::find_on(const Node* owner) {
  return owner ? owner->child_as<ArtMotionHost>(NAME) : nullptr;
}

ArtMotionHost& ArtMotionHost::of(Node& owner, std::string_view context) {
  ArtMotionHost* host = find_on(&owner);
  if (!host) host = &owner.add<ArtMotionHost>();
  host->context = context;
  return *host;
}

ArtMotionHost* ArtMotionHost::play_on_face(CardFaceLab& face, std::string_view context, bool intro) {
  if (!face.view()) return nullptr;
  if (!face.is_loaded()) {
    // The flag lives in the lambda, so a second loaded signal does not start the intro again.
    // context is kept as a view, so its text must outlive the loading, as the constants of this
    // class do.
    face.loaded.connect(face, [&face, context, intro, done = false]() mutable {
      if (!std::exchange(done, true)) play_on_face(face, context, intro);
    });
    return nullptr;
  }
  if (ArtMotion::read(face.lab()->art_motion()).empty()) {
    if (ArtMotionHost* old = find_on(&face)) old->clear();
    return nullptr;
  }
  ArtMotionHost& host = of(face, context);
  host.watch = Ref<Node>(face);
  host.play(*face.lab(), intro);
  return &host;
}

CardFaceLab* ArtMotionHost::shown_face(const Node* below) {
  if (!below) return nullptr;
  CardFaceLab* first = nullptr;
  for (CardFaceLab* face : below->all<CardFaceLab>()) {
    if (!face->view()) continue;
    if (face->visible()) return face;
    if (!first) first = face;
  }
  return first;
}

// ---- Playing ----

bool ArtMotionHost::play(KitCard& card, bool intro) {
  ArtMotion motion = ArtMotion::read(card.art_motion());
  if (motion.empty()) {
    clear();
    return false;
  }
  if (!_motion) {
    _motion = add<MotionPlayer>();
    _motion->name = "Motion";
    _motion->on_intro_finished.connect(*this, [this] { intro_finished.emit(); });
  }
  if (_card.get() != &card) {
    _card = card;
    // The handler of an earlier card stays connected, so it compares its own card with _card
    // first. A rebuild that keeps the same motion lets it play on.
    card.on_rebuilt.connect(*this, [this, rebuilt = &card] {  // with another skin
      if (_card.get() == rebuilt && _motion && !(ArtMotion::read(rebuilt->art_motion()) == _motion->motion())) clear();
    });
  }
  // Setup is skipped for the same card with an equal motion, so playing again just restarts it.
  if (_motion->card() != &card || !(_motion->motion() == motion)) _motion->setup(card, std::move(motion));
  _idle = idle_allowed(context), _suspended = false;
  _motion->chain_idle = _idle;
  _motion->play_intro(intro && Fx::motion_on() ? MotionPlayer::Start::moving : MotionPlayer::Start::at_end);
  updates(true);
  return true;
}

void ArtMotionHost::hold(bool on) {
  if (!_motion) return;
  if (on) return _motion->stop();
  if (!_idle || !Fx::motion_on() || _motion->playing()) return;
  // The time is read before play_idle and sought after it, so that the loop goes on from where it
  // was held.
  const double time = _motion->time();
  _motion->play_idle();
  _motion->seek(time);
  updates(true);
}

void ArtMotionHost::clear() {
  if (_motion) {
    _motion->restore_rest();
    _motion->free_later();
  }
  _motion = nullptr, _card = nullptr;
  _suspended = false;
  updates(false);
}

void ArtMotionHost::left() {
  if (_motion && _card) _motion->restore_rest();
}

bool ArtMotionHost::_shown() const {
  const Node* target = watch ? watch.get() : parent();
  const Control* control = target ? target->as_control() : nullptr;
  return control ? control->shown() : target && target->in_tree();
}

// A picture that is drawn only once must be redrawn while something moves on it.
void ArtMotionHost::_keep_drawing() const {
  auto* stage = _card->ancestor<Viewport>();
  if (stage && stage->update_mode() == Viewport::Update::never) stage->draw_once();
}

void ArtMotionHost::update(double) {
  if (!_motion || !_card) return clear();
  if (!_shown()) {
    // The flag is set only if something was playing, so a motion that had ended does not start
    // again when the card returns. Updates stay on meanwhile, because this method is what notices
    // the return.
    if (!_suspended && _motion->playing()) _motion->restore_rest(), _suspended = true;
    return;
  }
  if (std::exchange(_suspended, false) && _idle && Fx::motion_on()) _motion->play_idle();
  if (_motion->playing())
    _keep_drawing();
  else
    updates(false);
}

}  // namespace qm
