// A page for developers: card faces at rest, leaning and turned, in every finish, with every keyword effect.
#include "app/pages.h"
#include "cardkit/kit_card_view.h"
#include "core/catalogue/card_db.h"
#include "core/catalogue/characters.h"
#include "scene/space/world3d.h"
#include "scene/widgets.h"
#include "ui/cards/card_back_view.h"
#include "ui/cards/card_face_lab.h"
#include "ui/cards/card_view.h"
#include "ui/cards/keyword_layers.h"
#include "ui/cards/tilt_overlay.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Vec2 BOX = CardGeometry::CARD_SIZE, STEP{176, 256};

class FacePage : public Control {
 public:
  FacePage() {
    cover();
    set_theme(UITheme::make());
    add<ColorBox>(Color::hex("0f0c1e")).cover();
  }
  void ready() override {  // faces load as they enter the tree
    _leaning();
    _finishes();
    _keywords();
    _table();
  }

 private:
  CardFaceLab& _face(CardRef card, int column, int row, bool full_art, std::string variant = "", float scale = 1) {
    auto& cell = add<Control>();
    cell.set_rect({Vec2{40, 20} + STEP * Vec2(float(column), float(row)), BOX});
    cell.set_scale({scale, scale});
    auto& face = cell.add<CardFaceLab>();
    face.outline_at_rest = false;
    face.setup(card, full_art, {.variant = std::move(variant)});
    cell.on_pointer_entered.connect(face, [&face] { face.set_hovered(true); });
    cell.on_pointer_left.connect(face, [&face] { face.set_hovered(false); });
    return face;
  }

  void _leaning() {
    const CardRef card = CardDB::card_named("Grand Paladin");
    const Vec2 targets[] = {{0, 0}, {-1, -1}, {1, 1}};
    for (int i = 0; i < 3; ++i)
      _face(card, i, 0, false).drive_tilt(targets[i], 0, true, targets[i] * 0.4f + Vec2{0.5f, 0.5f});
    const float turns[] = {0.8f, 2.2f, 3.14159f};
    for (int i = 0; i < 3; ++i) {
      CardFaceLab& face = _face(card, 3 + i, 0, true);
      face.drive_tilt({}, 0, true);
      face.lab()->load_back("card_backs/default");
      face.lab()->thickness = 0.07f;
      face.lab()->set_turn(turns[i], 0.2f);
    }
    CardFaceLab& deep = _face(CardDB::card_named("Kraken"), 6, 0, true);
    deep.view()->in_depth = true;
    deep.drive_tilt({1, -0.6f}, 0, true, Vec2{0.8f, 0.3f});
    CardFaceLab& cut = _face(CardDB::card_named("Kraken"), 7, 0, true);
    cut.drive_tilt({-0.6f, 0}, 0, true);
    cut.set_reveal(0.6f), cut.set_shine(0.9f);
    CardFaceLab& burning = _face(CardDB::card_named("Kraken"), 8, 0, true);
    burning.lab()->set_dissolve(0.5f);
    auto& flat = add<TiltOverlay>(
        BOX,
        [] {
          auto card =
              CardView::ghost_of(CardDB::card_named("Kraken"));  // smaller than the picture: stones hang over it
          card->set_pivot(BOX / 2);
          card->set_scale({CardFaceLab::OVERHANG_INSET, CardFaceLab::OVERHANG_INSET});
          return card;
        },
        0.35f);
    flat.set_position(Vec2{40, 790} + STEP * Vec2{6, 0});
    auto& back = add<CardBackView>();
    back.set_rect({Vec2{40, 20} + STEP * Vec2{9, 0}, BOX});
    back.setup("crimson");
  }

  void _finishes() {
    int place = 0;
    for (std::string_view finish : CardSkins::PRESET_FINISHES) {
      _face(CardDB::card_named("Storm Dragon"), place % 10, 1 + place / 10, true, std::string(finish));
      ++place;
    }
  }

  void _keywords() {
    int column = 1;
    const auto show = [&](std::vector<KeywordEffect> looks) {
      CardFaceLab& face = _face(CardDB::card_named("Town Militia"), column++, 2, true);
      auto& layer = face.add<KeywordLayer>();
      layer.cover();
      layer.set_looks(std::move(looks));
      _layers.push_back({&layer, &face});
    };
    for (const char* effect : {"dome", "mist", "embers", "drain", "streaks", "spikes", "ring"})
      show({{effect, effect, "5fa8ff", nullptr, true, false, {}}});
    show(KeywordLayers::effects_of(KeywordLooks::for_keywords({Keyword::piercing, Keyword::double_attack})));
    auto& layer = *_layers[0].first;
    layer.after(0.2, [&layer] { layer.shatter("dome"); });
    updates(true);
  }

  // The same cards as things in space
  void _table() {
    constexpr Vec2 SIZE{860, 260};
    auto& view = add<Viewport>(SIZE);
    view.samples = 2;
    auto& world = view.add<World3D>();
    world.camera().position = {0, 3.2f, 9.5f};
    world.camera().look_at({0, 0, 0});
    int place = 0;
    for (const char* name : {"Kraken", "Storm Dragon", "Grand Paladin", "Venom Weaver"}) {
      auto& card = world.add<KitCard>();
      card.position = {3.1f * float(place) - 4.6f, 0, 0};
      card.rotation = {-0.9f, 0, 0};
      CardSkins::setup(card, {.card = CardDB::card_named(name)}, CardSkins::LAYOUT_FULL_ART);
      card.stand_on_table(200);
      if (place++ == 3) card.set_turn(2.6f, 0);
    }
    add<PictureBox>(view.texture(), PictureBox::Mode::stretch).set_rect({{40, 790}, SIZE});
  }

  void update(double) override {
    for (auto& [layer, face] : _layers) KeywordLayers::fit(*layer, face->def, face);
    updates(false);
  }

  std::vector<std::pair<KeywordLayer*, CardFaceLab*>> _layers;
};

std::unique_ptr<Control> make_face_page() { return std::make_unique<FacePage>(); }

const AddPages FACE_PAGES{
    {"faces", "card faces at rest, leaning, turned, in every finish, under every keyword effect, on a table",
     make_face_page},
};

}  // namespace
}  // namespace qm
