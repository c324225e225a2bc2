/*
 * Shows a stored picture of a card while it is near the screen and a tinted waiting card
 * otherwise. update checks the position from time to time and calls _load or _drop. _load takes
 * the picture from the art store's cache, or requests it once and finds it at a later check. If
 * there can be no picture, _give_up ends the updates and sends `unavailable`, so that the owner
 * can put something else there. setup must come first, since it computes the key that the store is
 * asked for.
 */
#include "ui/cards/card_thumb.h"

#include "base/files.h"
#include "scene/stage.h"
#include "ui/cards/art_store.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_thumbs.h"

namespace qm {

namespace {

// Pictures decoded in the present frame, of all thumbnails together.
struct DrawingTime {
  uint64_t frame = 0;
  int spent = 0;
  bool take() {
    const uint64_t now = Stage::get().frame_number();
    if (now != frame) *this = {now, 0};
    // The right side counts the turn and is true as well, since the count is then at least 1. With
    // a limit of 6, the sixth call raises 5 to 6 and succeeds, and the seventh fails.
    return spent < CardThumb::PER_FRAME && ++spent;
  }
};
DrawingTime drawing_time;

}  // namespace

CardThumb::CardThumb() {
  pointer = Pointer::ignore;
  cover();
  updates(true);
}

CardThumb& CardThumb::setup(CardRef card, Color color, Vec2 box, const std::optional<Look>& look) {
  _key = CardThumbs::key(card, look);
  _tint = color;
  set_minimum(box);
  set_size(box);
  return *this;
}

void CardThumb::entered() {
  if (!_waiting && !_picture) _waiting = add<WaitingCard>(_tint);
}

void CardThumb::update(double) {
  if (_gave_up) return updates(false);
  // Adding the node's number spreads the checks of many thumbnails over the frames: number 10 is
  // checked in frames 2, 8 and 14, number 11 one frame earlier. The first check is made without
  // waiting.
  if (_looked && (Stage::get().frame_number() + number()) % CHECK_EVERY != 0) return;
  _looked = true;
  // Between NEAR and FAR nothing changes, so small scrolling does not load and drop in turn. On a
  // screen 1000 high, pictures load within 600 and go beyond 2000.
  if (_picture) {
    if (!_within(FAR)) _drop();
  } else if (_within(NEAR)) {
    _load();
  }
}

bool CardThumb::_within(float screens) const {
  const Vec2 screen = Stage::get().size();
  // The margin is measured in screen heights on all four sides. A hidden thumbnail is never
  // within, so it loses its picture at its next check.
  return shown() && global_rect().overlaps(Rect({}, screen).grown(screens * screen.y));
}

void CardThumb::_load() {
  ArtStore* store = ArtStore::shared();
  if (!store) return _give_up();
  if (const std::string path = store->cached_path(_key); !path.empty()) {
    if (!drawing_time.take())
      _looked = false;  // again in the next frame
    else if (!_show(path))
      _give_up();
  } else if (!std::exchange(_asked, true)) {
    _wait_for_art();
  }
}

void CardThumb::_wait_for_art() {
  ArtStore& store = *ArtStore::shared();
  store.art_failed.connect(*this, [this](const std::string& key) {
    // The store reports failures of any key. Giving up waits for the end of the step because
    // listeners of `unavailable` may free this thumbnail while the store is still sending its
    // signal.
    if (key == _key) at_end_of_step([this] { _give_up(); });
  });
  store.manifest_changed.connect(*this, [this, &store](bool usable) {
    if (!usable && store.cached_path(_key).empty()) at_end_of_step([this] { _give_up(); });
  });
  if (store.manifest_state == ArtStore::ManifestState::unavailable)
    _give_up();
  else
    store.request(_key);
}

bool CardThumb::_show(const std::string& path) {
  Image image = Image::decode(read_file(path));
  if (image.empty()) return false;
  PictureBox& picture = add<PictureBox>(Texture::from_image(std::move(image)), PictureBox::Mode::stretch);
  picture.name = "Picture";
  picture.pointer = Pointer::ignore;
  const float margin = CardFaceLab::MARGIN;
  // The stored picture includes the face's margins, so it reaches beyond the box: a margin of 0.1
  // on a box 100 wide would start at -10 and be 120 wide.
  picture.set_rect({size() * -margin, size() * (1 + 2 * margin)});
  _picture = picture;
  if (_waiting) _waiting->free_later();
  return true;
}

void CardThumb::_drop() {
  _picture->free_later();
  _picture = nullptr;
  _waiting = add<WaitingCard>(_tint);
}

void CardThumb::_give_up() {
  // A picture already shown outweighs a late failure, and the exchange keeps the signal to a
  // single sending.
  if (_picture || std::exchange(_gave_up, true)) return;
  unavailable();
}

}  // namespace qm
