/*
 * Draws two pictures of a card that the kit composes at a width in pixels taken from the card's
 * scale. Both classes ask the kit for its face during draw(), and a face marked for_now makes them
 * redraw in the next frame, until one without that mark is there. Without a picture the back
 * becomes a plain pentagon, and the reflection draws nothing.
 */
#include "ui/packs/card_pictures.h"

#include <cmath>

#include "base/platform.h"
#include "core/player/cosmetics.h"
#include "scene/stage.h"
#include "ui/cards/card_frame.h"
#include "ui/cards/card_view.h"
#include "ui/packs/pulled_card.h"

namespace qm {

namespace {

constexpr Rect CARD = CardGeometry::card_in_box(CardView::SIZE);
// The kit's pictures reach beyond the card by a margin, so they are drawn into this larger area.
constexpr Rect PICTURE(CARD.position - CARD.size * CardGeometry::MARGIN, CARD.size* CardGeometry::WITH_MARGINS);

float pixels_at(float scale) { return std::round(CARD.size.x * scale * Stage::get().pixels_a_unit()); }

}  // namespace

FlyingBack::FlyingBack(std::string back_id) : _id(std::move(back_id)), _card(add<KitCard>()) {
  if (const std::string folder = Cosmetics::lab_back_dir(_id); !folder.empty()) _card.load_back(folder);
}

void FlyingBack::fit_scale(float scale) {
  _scale = scale;
  redraw();
}

bool FlyingBack::_has_picture() const { return !no_display() && !Cosmetics::lab_back_dir(_id).empty(); }

bool FlyingBack::prepare() {
  // Returns false while the kit has work left; a back without a picture is ready at once.
  if (_has_picture() && !_card.prepare_pictures(pixels_at(_scale), Texture::Pace::in_steps)) return false;
  _picture();
  return true;
}

FaceRef FlyingBack::_picture() { return _has_picture() ? _card.back(pixels_at(_scale)) : nullptr; }

void FlyingBack::draw(Canvas& canvas) {
  const FaceRef back = _picture();
  if (back && back->for_now) next_frame_call([this] { redraw(); });
  if (!back || !back->picture) return canvas.polygon(CardFrame::pentagon(size()), Cosmetics::back_spec(_id).base);
  canvas.picture(back->picture, PICTURE);
}

void MirroredCard::draw(Canvas& canvas) {
  constexpr float STRENGTH = 0.24f, DEEP = 92, FOOT = PulledCard::FOOT;
  KitCard* const kit = _view.faces().empty() ? nullptr : _view.faces().front()->lab();
  if (no_display() || !kit || !kit->has_skin()) return;
  const FaceRef face = kit->face(pixels_at(_card.target().scale));
  if (face && face->for_now) next_frame_call([this] { redraw(); });
  if (!face || !face->picture) return;
  const auto corner = [](float x, float below, float strength) {
    // The texture's height is mirrored about FOOT: a vertex 92 below the foot shows the card 92
    // above it.
    return Vertex{{x, FOOT + below}, (Vec2(x, FOOT - below) - PICTURE.position) / PICTURE.size, {1, 1, 1, strength}};
  };
  canvas.quad({corner(PICTURE.left(), 0, STRENGTH), corner(PICTURE.right(), 0, STRENGTH),
               corner(PICTURE.right(), DEEP, 0), corner(PICTURE.left(), DEEP, 0)},
              face->picture);
}

}  // namespace qm
