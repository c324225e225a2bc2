#include "ui/detail/card_eyes.h"

#include <algorithm>

#include "cardkit/card_kit.h"
#include "scene/stage.h"
#include "ui/cards/art_variant.h"

namespace qm {

namespace {

// The height of the eyes in a card's picture, or of what takes their place, as a share of it.
float eyes_of(std::string_view card) {
  constexpr float USUAL = 0.3f;
  constexpr std::pair<std::string_view, float> OTHERS[] = {{"Marshal Ysolde", 0.36f},
                                                           {"Thessa Greenmantle", 0.355f},
                                                           {"Captain Marrow", 0.35f},
                                                           {"Avel the Hermit", 0.335f},
                                                           {"The Lantern Widow", 0.335f},
                                                           {"Arc Colossus", 0.15f},
                                                           {"Dread Visage", 0.44f},
                                                           {"Ember Spark", 0.42f},
                                                           {"Frost Spirit", 0.46f},
                                                           {"Hive Scout", 0.44f},
                                                           {"Hush", 0.4f},
                                                           {"Lance Rider", 0.21f},
                                                           {"Mark the Quarry", 0.36f},
                                                           {"Marked for Ruin", 0.39f},
                                                           {"Pale Wisp", 0.54f},
                                                           {"Thunder Stun", 0.4f}};
  for (const auto& [name, height] : OTHERS)
    if (name == card) return height;
  return USUAL;
}

}  // namespace

CardEyes::CardEyes(CardRef card, float width) : _card(card) {
  pointer = Pointer::ignore;
  set_minimum({width, 0});
  fit(Fit::end, Fit::fill);
}

bool CardEyes::load() {
  if (_asked || !shown() || !global_rect().overlaps({{}, Stage::get().size()})) return false;
  _asked = true;
  _show();
  if (!_picture) ArtVariant::when_ready(_card, *this, [this](const std::string&) { _show(); });
  return true;
}

void CardEyes::_show() {
  constexpr float SHARPNESS = 0.8f;  // the strip fades out, and may be a little coarser than a card
  _picture = CardKit::load_tex(ArtVariant::art_path(_card), size().x * SHARPNESS);
  redraw();
}

void CardEyes::draw(Canvas& canvas) {
  if (!_picture) return;
  const Vec2 picture = _picture->size();
  const float share = std::min(1.0f, size().y / size().x * picture.x / picture.y);
  const float top = std::clamp(eyes_of(_card->name) - share / 2, 0.0f, 1 - share);
  const auto band = [&](float from, float to, float alpha) {
    const auto at = [&](float x, float y, float strength) {
      return Vertex{size() * Vec2(x, y), {x, top + share * y}, Color(1, 1, 1, strength)};
    };
    const Vertex a = at(from, 0, alpha), b = at(to, 0, 1), c = at(to, 1, 1), d = at(from, 1, alpha);
    canvas.triangles({a, b, c, a, c, d}, _picture);
  };
  band(FADE_FROM, FADE_TO, 0);
  band(FADE_TO, 1, 1);
}

}  // namespace qm
