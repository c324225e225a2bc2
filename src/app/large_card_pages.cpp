// Pages that show how large cards move: turned step by step, their crests, the art of the legendary ones.
#include "app/pages.h"
#include "base/platform.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "ui/cards/art_motion_host.h"
#include "ui/cards/card_art_flip.h"
#include "ui/cards/card_skins.h"
#include "ui/cards/mastery_crest_fx.h"
#include "ui/toolkit/screen.h"

namespace qm {

namespace {

class TurnSteps : public Screen {
 public:
  TurnSteps() {
    constexpr Vec2 CARD{450, 666};
    dress();
    const CardRef card = CardDB::card_named(option("--card", "Sentinel Prime"));
    for (size_t i = 0; i < std::size(TURNS); ++i) {
      auto& flip = add<CardArtFlip>(CARD, CardArtFlip::Shown{card, !has_option("--details")});
      flip.set_position(Vec2{MIDDLES[i], 540} - CARD * (0.5f + CardArtFlip::MARGIN));
      flip.hover_tilt = false;
      _flips.push_back(&flip);
    }
    updates(true);
  }
  void update(double) override {
    for (size_t i = 0; i < _flips.size(); ++i) _flips[i]->turn_to(TURNS[i]);
  }

 private:
  static constexpr Vec2 TURNS[] = {{0.14f, 0}, {0.9f, 0.04f}, {1.57f, 0}, {2.3f, 0.04f}, {2.98f, 0}};
  static constexpr float MIDDLES[] = {277, 692, 967, 1220, 1638};
  std::vector<CardArtFlip*> _flips;
};

class Crests : public Screen {
 public:
  Crests() {
    dress();
    for (int level = 1; level <= CardLook::MAX_MASTERY; ++level) _forge(level);
  }

 private:
  void _forge(int level) {
    constexpr Vec2 BOX{200, 160};  // far enough apart to keep flying parts from mixing
    const Vec2 at{110 + 375 * static_cast<float>(level - 1), 460};
    const auto place = [=, this] {
      Polygon quad = {at, at + Vec2{BOX.x, 0}, at + BOX, at + Vec2{0, BOX.y}};
      for (Vec2& point : quad) point = to_global(point);
      return quad;
    };
    auto& crest = add<MasteryCrestFx>(level, place, MasteryCrestFx::Options{});
    crest.on_left.connect(*this, [this, level] {
      if (in_tree()) after(0.6, [this, level] { _forge(level); });
    });
  }
};

class ArtMotions : public Screen {
 public:
  ArtMotions() { dress(); }
  void ready() override {
    constexpr Vec2 CARD{168, 247}, STEP{188, 264};
    constexpr int COLUMNS = 10;
    int place = 0;
    for (CardRef card : CardDB::load_cards()) {
      KitCard kit;
      if (!CardSkins::load_skin(kit, card) || kit.art_motion().empty()) continue;
      auto& cell = add<Control>();
      cell.set_rect({Vec2{34, 30} + STEP * Vec2(float(place % COLUMNS), float(place / COLUMNS)), CARD});
      ++place;
      auto& face = cell.add<CardFaceLab>();
      face.outline_at_rest = false;
      face.setup(card, true, {.sway = 0, .box = CARD});
      _faces.push_back(&face);
    }
    _play();
  }
  void input(InputEvent& event) override {
    if (event.left_press()) _play();
  }

 private:
  void _play() {
    for (CardFaceLab* face : _faces) ArtMotionHost::play_on_face(*face, ArtMotionHost::DETAIL);
  }
  std::vector<CardFaceLab*> _faces;
};

template <class T>
std::unique_ptr<Control> make_large() {
  return std::make_unique<T>();
}

const AddPages LARGE_CARD_PAGES{
    {"card-turned-steps", "a card on its way from its front to its back: --card NAME, --details", make_large<TurnSteps>,
     1},
    {"crests", "the crests of all levels of mastery, forged again and again", make_large<Crests>, 1},
    {"art-motions", "every card whose art moves; a press begins anew", make_large<ArtMotions>, 2},
};

}  // namespace
}  // namespace qm
