// The samples of what the renderer can do.
#include <cmath>

#include "app/stage_page.h"
#include "base/files.h"
#include "scene/containers.h"
#include "scene/particles.h"
#include "scene/space/world3d.h"
#include "scene/stage.h"
#include "scene/tween.h"
#include "scene/widgets.h"

namespace qm {

namespace {

constexpr Color RED = Color::hex("e05563"), GREEN = Color::hex("6fcf7c"), BLUE = Color::hex("4aa8e8"),
                GOLD = Color::hex("f5c75a");

// Draws with a function.
class Sketch : public Control {
 public:
  // The function is kept for the life of the control and runs at each draw with the size the
  // control has by then. It must therefore not refer to locals of the sample that made it.
  explicit Sketch(std::function<void(Canvas&, Vec2)> how) : _how(std::move(how)) {}
  void draw(Canvas& canvas) override { _how(canvas, size()); }

 private:
  std::function<void(Canvas&, Vec2)> _how;
};

// Places a box at a fixed rect in the parent's own coordinates. The parent owns it; the reference
// is handed back so that a sample can go on to turn it, layer it or put children into it.
Control& coloured(Node& parent, const Rect& rect, Color color) {
  auto& made = parent.add<ColorBox>(color);
  made.set_rect(rect);
  return made;
}

// Squares of 8 pixels, six across and four down. Where the sum of column and row is odd the square
// is blue: pixel (8, 0) gives 1 + 0. The others go from gold to red with x, half mixed at x = 24.
// Left and right differ, so a mirrored or cropped picture can be told from a whole one.
TextureRef checkers() {
  Image image(48, 32);
  for (int y = 0; y < image.height; ++y)
    for (int x = 0; x < image.width; ++x)
      image.set_pixel(x, y, (x / 8 + y / 8) % 2 ? BLUE : GOLD.mixed(RED, float(x) / 48));
  return Texture::from_image(std::move(image));
}

// The coordinates are fixed and the control's size is ignored, so whatever is added here has to
// stay within the 220 by 108 that drawing_samples asks for.
void shapes_sample(Canvas& canvas, Vec2) {
  canvas.rect({4, 4, 34, 24}, BLUE), canvas.rect_outline({44, 4, 34, 24}, GOLD, 2);
  canvas.rounded_rect({84, 4, 34, 24}, {2, 8, 12, 0}, GREEN);
  canvas.disc({140, 16}, 12, RED), canvas.circle({170, 16}, 11, GOLD, 3);
  canvas.arc({200, 16}, 11, 0, 4.2f, BLUE, 5);
  canvas.line({4, 40}, {60, 60}, GOLD, 1), canvas.line({4, 46}, {60, 66}, GOLD, 4);
  canvas.polyline({{70, 64}, {84, 40}, {98, 64}, {112, 40}}, GREEN, 5, false, true);
  canvas.polyline({{124, 42}, {152, 42}, {138, 64}}, BLUE, 3, true);
  // Ten corners, a tenth of a full turn apart (0.6283 is 2π / 10), lie by turns 17 and 7 from the
  // centre. The start at -π / 2 puts the first tip straight up, at (184, 37).
  const Polygon star = [] {
    Polygon points;
    for (int i = 0; i < 10; ++i)
      points.push_back(Vec2{184, 54} + Vec2{i % 2 ? 7.0f : 17.0f, 0}.rotated(i * 0.6283185f - 1.5708f));
    return points;
  }();
  // The grown shape may come as several polygons, hence the loop. It is drawn before the star
  // itself, which covers the middle and leaves just a pale rim of 4 to be seen.
  for (const Polygon& grown : shapes::grown(star, 4, true)) canvas.polygon(grown, GOLD.with_alpha(0.35f));
  canvas.polygon(star, GOLD);
  // Takes one colour for each corner, in the order of the points, so the two lists must have the
  // same length.
  canvas.polygon({{4, 76}, {70, 76}, {70, 100}, {4, 100}}, {RED, GOLD, GREEN, BLUE});
  // Stretching comes first, then turning, then moving: the disc's edge point (14, 0) goes to (28,
  // 0), to about (26.7, 8.3) and ends near (136.7, 96.3). The transform would act on shapes drawn
  // after it too, so this stays the last step of the function.
  canvas.transform(Transform2D::moved({110, 88}) * Transform2D::rotated(0.3f) * Transform2D::scaled({2, 0.6f}));
  canvas.disc({0, 0}, 14, BLUE);
}

void styles(Control& into) {
  auto& place = into.add<Control>();
  auto flat = std::make_shared<FlatStyle>();
  flat->fill = Color::hex("2a2550"), flat->border_color = GOLD, flat->border = {1, 1, 1, 4},
  flat->radius = {14, 4, 14, 4};
  flat->shadow_color = {0, 0, 0, 0.8f}, flat->shadow_size = 8, flat->shadow_offset = {0, 4};
  auto ring = std::make_shared<FlatStyle>();
  // Without its centre the style is a bare outline. It reaches 3 beyond its panel, which the gaps
  // of 10 between the panels below leave room for.
  ring->draw_center = false, ring->border_color = BLUE, ring->border = 3, ring->radius = 10, ring->expand = 3;
  auto picture = std::make_shared<PictureStyle>();
  Image frame(24, 24);
  for (int y = 0; y < 24; ++y)
    for (int x = 0; x < 24; ++x) {
      // Distance to the nearest side of the picture, so equal values form square rings: pixel (3,
      // 10) gives min(3, 10, 20, 13) = 3 and becomes red. The three rings end at 8, the same
      // number as the border set below, so the part inside the border is one plain colour. Change
      // both together.
      const int edge = std::min({x, y, 23 - x, 23 - y});
      frame.set_pixel(x, y,
                      edge < 2   ? GOLD
                      : edge < 5 ? RED
                      : edge < 8 ? GOLD.darkened(0.5f)
                                 : Color(0.15f, 0.12f, 0.25f));
    }
  picture->texture = Texture::from_image(std::move(frame)), picture->border = 8;
  // Styles are held by shared pointers, so changing `picture` itself would change its own panel as
  // well. The copy comes back as the general style type and has to be cast before the fields of a
  // picture style can be set.
  auto bright = std::static_pointer_cast<PictureStyle>(picture->copy());
  bright->tint = {1.8f, 1.8f, 1.8f}, bright->reach = 4;
  int at = 0;
  // Two panels to a row: the third style, at = 2, lands at (8, 56). The last one ends at (122,
  // 94), inside the field of 130 by 100.
  for (const StyleRef& style : std::vector<StyleRef>{flat, ring, picture, bright}) {
    place.add<Panel>(style).set_rect({8.0f + 62 * (at % 2), 8.0f + 48 * (at / 2), 52, 38});
    ++at;
  }
}

// Eight pictures in four columns make two rows of squares. The checkers are 48 by 32, not square,
// so the modes have to stretch, crop or leave room, and their difference shows.
void pictures(Control& into) {
  auto& grid = into.add<Grid>(4, 6.0f, 6.0f);
  const auto add = [&](const TextureRef& texture, PictureBox::Mode mode) -> PictureBox& {
    auto& made = grid.add<PictureBox>(texture, mode);
    made.set_minimum({46, 46});
    return made;
  };
  const TextureRef picture = checkers();
  for (const auto mode :
       {PictureBox::Mode::stretch, PictureBox::Mode::keep, PictureBox::Mode::keep_centered, PictureBox::Mode::cover})
    add(picture, mode);
  add(linear_gradient({{0, RED}, {0.5f, GOLD}, {1, BLUE}}), PictureBox::Mode::stretch);
  // The last stop keeps the blue and drops just its alpha, so the rim fades away without turning
  // into another colour first.
  add(radial_gradient({{0, {1, 1, 1}}, {0.5f, BLUE}, {1, BLUE.with_alpha(0)}}), PictureBox::Mode::stretch);
  const Image leaf = Image::from_svg(
      R"(<svg viewBox="0 0 24 24"><path fill="#6fcf7c" d="M3 21C3 9 9 3 21 3c0 12-6 18-18 18z"/><path fill="#0b0a18" d="M5 20L17 7l1 1L6 21z"/></svg>)",
      2);
  add(Texture::from_image(leaf), PictureBox::Mode::keep_centered);
  add(picture, PictureBox::Mode::stretch).set_flipped(true);
}

void tints(Control& into) {
  auto& row = into.add<Row>(6);
  const TextureRef picture = checkers();
  // A tint multiplies the colours: 0.4 darkens, 1 changes nothing, and the values above 1
  // brighten.
  for (const float bright : {0.4f, 1.0f, 1.8f, 3.0f}) {
    auto& box = row.add<PictureBox>(picture, PictureBox::Mode::cover);
    box.set_minimum({44, 44});
    box.tint = {bright, bright, bright};
  }
  // The box is white so that the tint alone gives its colour. The white child inside is the test:
  // it stays white, whereas an ordinary tint would redden it along with its parent.
  auto& own = row.add<ColorBox>(Color{1, 1, 1});
  own.set_minimum({44, 44});
  own.own_tint = RED;  // for it alone
  coloured(own, {12, 12, 20, 20}, {1, 1, 1});
}

void clips(Control& into) {
  auto& row = into.add<Row>(10);
  // The same picture under each kind of clip. The holder draws a diamond, which is smaller than
  // its square, so clipping to the rect and clipping to what is drawn give different edges. The
  // bar runs from -8 to 68 in a holder 60 high and so sticks out above and below where nothing
  // clips it.
  for (const Clip clip : {Clip::none, Clip::rect, Clip::drawn, Clip::drawn_hidden}) {
    auto& holder = row.add<Sketch>([](Canvas& canvas, Vec2 size) {
      canvas.polygon({{size.x / 2, 0}, {size.x, size.y / 2}, {size.x / 2, size.y}, {0, size.y / 2}}, BLUE);
    });
    holder.set_minimum({60, 60});
    // Keeps the holder at its 60 in height instead of stretching it to the row, which leaves space
    // for the unclipped bar.
    holder.fit(Fit::fill, Fit::center);
    holder.clip = clip;
    auto& inside = coloured(holder, {20, -8, 26, 76}, GOLD.with_alpha(0.85f));
    inside.set_rotation(0.4f);
  }
}

// Two branches: what stands in the first one may lie above the second one.
void layers(Control& into) {
  auto& place = into.add<Control>();
  Control& first = coloured(place, {4, 4, 90, 60}, BLUE.darkened(0.4f));
  Control& second = coloured(place, {40, 24, 90, 60}, GOLD.darkened(0.4f));
  // Child rects count from the parent's corner, so this bar stands at (54, 12) and runs into the
  // second box, which begins at (40, 24). Added earlier and without a layer, it is covered there;
  // its red neighbour on layer 5 is not.
  coloured(first, {50, 8, 22, 44}, BLUE);
  coloured(first, {74, 8, 22, 44}, RED).set_layer(5);
  // Sticks out 12 above the second box and to its right. Where the two overlap the parent covers
  // it, although children are otherwise drawn over their parent.
  coloured(second, {60, -12, 60, 24}, GREEN).behind_parent = true;
  // Added before the green box but on the higher layer, so the red one lies on top where they
  // cross: the layer goes before the order of adding.
  coloured(place, {150, 10, 30, 70}, RED).set_layer(2);
  coloured(place, {140, 30, 50, 30}, GREEN).set_layer(1);
}

void transforms(Control& into) {
  auto& place = into.add<Control>();
  const auto card = [&](float x) -> Control& { return coloured(place, {x, 10, 36, 50}, BLUE); };
  card(8).set_rotation(0.2f);
  Control& scaled = card(62);
  // The pivot is the middle of the 36 by 50 card, so it shrinks and grows around its centre and
  // not from its corner.
  scaled.set_pivot({18, 25}), scaled.set_scale({0.7f, 1.1f});
  Control& shown = card(112);
  // These values sit apart from the card's own rotation, scale and rect, which keep their usual
  // values here.
  shown.display().rotation = -0.3f, shown.display().pixels = {0, 8}, shown.display().scale = {1.1f, 1.1f};
  Control& leaning = card(160);
  // Two axes and an offset. A step down also goes 0.35 to the left, so the foot of the 50 high
  // card lies 17.5 left of its head: a slant that rotation and scale alone cannot give. The offset
  // of 12 makes up for part of that.
  leaning.display().matrix = {{1, 0.1f}, {-0.35f, 1}, {12, 0}};
  // The marks come last, as children of the cards, and show that children follow each kind of
  // transform. The loop adds to the cards and not to `place`, so the list it walks does not
  // change.
  for (const auto& child : place.children()) coloured(*child, {6, 6, 24, 14}, GOLD);
}

void blends(Control& into) {
  auto& place = into.add<Sketch>([](Canvas& canvas, Vec2) {
    canvas.rect({0, 0, 200, 60}, Color::hex("3a3466"));
    // Discs of radius 18 stand 14 apart and overlap, which is where the blends differ. The blend
    // is a state of the canvas and holds until the next call, so the order of these steps matters.
    for (int i = 0; i < 3; ++i) canvas.disc({24 + 14.0f * i, 30}, 18, RED.with_alpha(0.6f));
    canvas.blend(Blend::add);
    for (int i = 0; i < 3; ++i) canvas.disc({90 + 14.0f * i, 30}, 18, RED.with_alpha(0.6f));
    canvas.blend(Blend::premultiplied);
    // Premultiplied colours are added as they are, while alpha only says how much of the ground is
    // taken away. At 0.2 the full red lands on 80 percent of the ground, so the discs glow despite
    // the low alpha.
    for (int i = 0; i < 3; ++i) canvas.disc({156 + 14.0f * i, 30}, 18, RED.with_alpha(0.2f));
  });
  place.set_minimum({200, 60});
}

void particles(Control& into) {
  auto& place = into.add<Control>();
  place.clip = Clip::rect;
  ParticleLook burst;
  // One-shot is turned off in all three looks, since the page stays open and a single burst would
  // soon leave the field empty.
  burst.one_shot = false, burst.released_at_once = 0.9f, burst.color = GOLD, burst.gravity = {0, 90};
  ParticleLook sparks;
  sparks.one_shot = false, sparks.spread = 0.4f, sparks.blend = Blend::add, sparks.color = BLUE, sparks.run_ahead = 2;
  sparks.color_over_life = {{0, {1, 1, 1}}, {1, {1, 1, 1, 0}}};
  ParticleLook motes;
  // Running 16 seconds ahead is four lifetimes, so the motes are spread out from the first picture
  // on.
  motes.one_shot = false, motes.amount = 40, motes.lifetime = 4, motes.run_ahead = 16, motes.box = {50, 40};
  motes.speed_min = 2, motes.speed_max = 12, motes.size_min = 2, motes.size_max = 9;
  motes.texture = radial_gradient({{0, {1, 1, 1}}, {1, {1, 1, 1, 0}}}, 32), motes.color = GREEN;
  float x = 50;
  for (ParticleLook* look : {&burst, &sparks, &motes}) {
    // A fixed seed starts the particles from the same random numbers each time, so pictures of the
    // page can be compared.
    look->seed = 7;
    place.add<Particles>(*look).set_position({x, look == &sparks ? 90.0f : 50.0f});
    x += 110;
  }
}

// Every curve over time, with a dot that runs along it.
class Curves : public Control {
 public:
  Curves() {
    // Each pass of two seconds takes t from 0 to 1. The dots depend on `_at` alone, so without the
    // redraw they would stand still.
    tween(*this).each(2, [this](float t) { _at = t, redraw(); }).loops();
  }
  void draw(Canvas& canvas) override {
    // Relies on elastic_in_out being the last curve and on the values running from 0 without gaps.
    // A curve added after it would not be shown.
    constexpr int COUNT = static_cast<int>(Curve::elastic_in_out) + 1;
    constexpr Vec2 CELL{44, 40}, GRAPH{34, 22};
    for (int i = 0; i < COUNT; ++i) {
      // The foot of graph i, nine to a row: i = 10 gives column 1, row 1 and the point (48, 72).
      // The field of 400 by 124 has room for three rows.
      const Vec2 low = Vec2(float(i % 9), float(i / 9)) * CELL + Vec2{4, 32};
      // The minus turns the graph upright, as y grows downwards. Curves that overshoot leave the
      // 22 high graph and use the spare height of the 40 high cell.
      const auto point = [&](float t) { return low + Vec2{t, -ease(Curve(i), t)} * GRAPH; };
      Polygon line;
      for (int k = 0; k <= 24; ++k) line.push_back(point(float(k) / 24));
      canvas.line(low, low + Vec2{GRAPH.x, 0}, {1, 1, 1, 0.2f});
      canvas.polyline(line, i % 3 == 1 ? GOLD : i % 3 == 2 ? GREEN : BLUE, 1.5f);
      canvas.disc(point(_at), 3, {1, 1, 1});
    }
  }

 private:
  float _at = 0;
};

void tweens(Control& into) {
  auto& place = into.add<Control>();
  Control& run = coloured(place, {0, 4, 24, 24}, GOLD);
  // Steps run one after another, `with` lets the next one run beside the last, and `curve` belongs
  // to the step before it. So the box moves and turns for 1 second, then comes back in 0.6. The
  // run ends where it began, and the loop shows no jump. The field is 16 wider than the far
  // position, for the overshoot of back_out.
  tween(run)
      .to(1, part_of(shift_of(run), &Vec2::x), 150.0f)
      .curve(Curve::back_out)
      .with()
      .to(1, turn_of(run), 3.14f)
      .to(0.6, shift_of(run), {})
      .curve(Curve::cubic_in)
      .with()
      .to(0.6, turn_of(run), 0.0f)
      .loops();
  Control& pulse = coloured(place, {0, 44, 174, 12}, RED);
  tween(pulse)
      .to(0.5, tint_of(pulse), {2, 2, 2})
      .to(0.5, alpha_of(pulse), 0.2f)
      .to(0.2, tint_of(pulse), {1, 1, 1})
      .loops();
}

void small_stage(Control& into) {
  auto& row = into.add<Row>(6);
  // Drawn at 220 by 180 but shown at 110 by 90 below, so there are two pixels to each unit in both
  // directions and the edges come out finer.
  auto& world_view = row.add<Viewport>(Vec2{220, 180});
  auto& world = world_view.add<World3D>();
  world.camera().position = {0, 0.6f, 3.4f};
  world.camera().look_at({0, 0, 0});
  const TextureRef face = checkers();
  for (int i = -1; i <= 1; ++i) {
    auto& card = world.add<Item3D>(Shape3D::upright({0.7f, 1}));
    card.texture = face, card.position = {i * 0.75f, 0, i == 0 ? 0.3f : 0}, card.rotation = {0, i * -0.6f, 0};
  }
  // The second size gives the viewport units of its own: 110 by 90 units over 220 by 180 pixels.
  // The label's place and font count in these units.
  auto& flat_view = row.add<Viewport>(Vec2{220, 180}, Vec2{110, 90});
  flat_view.root().add<ColorBox>(BLUE.darkened(0.5f)).cover();
  flat_view.root().add<Label>("A stage\nof its own").set_position({14, 22});
  for (const Viewport* view : {&world_view, &flat_view}) {
    auto& shown = row.add<PictureBox>(view->texture(), PictureBox::Mode::stretch);
    shown.set_minimum({110, 90});
  }
}

// Parameters whose usual value shows nothing; all others stay as the program has them.
struct ShaderValue {
  const char *shader, *parameter;
  Material::Value value;
};
// Built at the first call and kept. The shader's name must equal its file name without the ending;
// an entry that matches nothing is passed over silently.
const std::vector<ShaderValue>& shader_values() {
  static const std::vector<ShaderValue> VALUES = {
      {"arena_bg", "lane_edges", Vec2{0.33f, 0.67f}},
      {"arena_bg", "lane_strength", 0.8f},
      {"arena_bg", "lane_tint_0", RED},
      {"arena_bg", "lane_tint_1", GREEN},
      {"arena_bg", "lane_tint_2", BLUE},
      {"bar_fill_liquid", "value", 0.6f},
      {"bar_fill_liquid", "trail", 0.8f},
      {"board_pattern", "colour_a", BLUE},
      {"board_pattern", "colour_b", GOLD},
      {"board_pattern", "cell_px", 16.0f},
      {"board_pattern", "pattern", 1},
      {"vignette", "strength", 1.0f},
      {"card_tilt_foil", "foil_strength", 1.0f},
      {"card_tilt_foil", "mouse_offset", Vec2{0.4f, -0.3f}},
      {"chromatic_split", "strength", 0.03f},
      {"dissolve_burn", "progress", 0.5f},
      {"hit_flash", "flash", 0.5f},
      {"outline_glow", "glow_color", GOLD},
      {"reveal", "edge", 0.5f},
      {"reveal_fade", "progress", 0.5f},
      {"screen_wipe", "progress", 0.5f},
      {"screen_wipe", "color_accent", GOLD},
      {"slash", "progress", 0.5f},
  };
  return VALUES;
}

void shaders(Control& into) {
  constexpr Vec2 BOX{92, 60};
  auto& flow = into.add<Flow>(6.0f, 4.0f);
  const TextureRef picture = checkers();
  constexpr size_t npos = std::string::npos;
  for (const std::string& file : list_files(data_path("shaders"))) {
    // Cuts at the last dot. A name without a dot stays whole, because substr then gets npos as its
    // length.
    const std::string name = file.substr(0, file.rfind('.'));
    const std::string source = read_file(data_path("shaders/" + file));
    // A plain search in the source text, so the spelling counts: a shader that writes `vec4
    // shade(` with two spaces would be left out. Pieces shared by other shaders and those that
    // include some have no place here.
    if (name == "common" || source.find("#include ") != npos || source.find("vec4 shade(") == npos)
      continue;  // the "space" page shows what is drawn there
    const MaterialRef material = Material::load(name);
    auto& column = flow.add<Column>(2);
    // A margin gives its children the same place, so the box with the shader lies exactly over the
    // picture added before it.
    auto& place = column.add<Margin>();
    if (name == "chromatic_split" || name == "vignette")  // they change what is drawn already
      place.add<PictureBox>(picture, PictureBox::Mode::stretch);
    auto& box = place.add<PictureBox>(picture, PictureBox::Mode::stretch);
    box.set_minimum(BOX);
    box.material = material;
    // A shader that does not load leaves its box without a material, and its name still appears
    // below.
    if (material) {
      // Must match the size the box really gets, which is why BOX is also its minimum.
      material->set("rect_size", BOX);
      for (const ShaderValue& value : shader_values())
        if (name == value.shader) material->set(value.parameter, value.value);
    }
    auto& label = column.add<Label>(name);
    // Clipping keeps a long name from widening the column, and with it the box, beyond BOX.
    label.override_font_size("font_size", 10), label.set_align(Align::center), label.set_clip_text(true);
  }
}

void sketch(Control& into, void (*how)(Canvas&, Vec2)) { into.add<Sketch>(how); }

}  // namespace

// The sizes belong to the builders: many of them place things at fixed coordinates, so a sample
// that grows needs a larger size here too. The order is the order on the page.
std::vector<StageSample> drawing_samples() {
  return {{"Shapes", {220, 108}, [](Control& into) { sketch(into, shapes_sample); }},
          {"Flat and picture styles", {130, 100}, styles},
          {"Pictures, gradients, SVG", {210, 100}, pictures},
          {"Tints up to 3; own tint", {250, 50}, tints},
          {"Clips: none, rect, drawn, hidden", {280, 80}, clips},
          {"Layers across branches, behind", {200, 94}, layers},
          {"Scale, rotation, display offset", {210, 76}, transforms},
          {"Normal, added, premultiplied", {200, 60}, blends},
          {"Particles", {330, 110}, particles},
          {"Curves: in, out, in and out", {400, 124}, [](Control& into) { into.add<Curves>(); }},
          {"Tweens", {190, 66}, tweens},
          {"Viewports: 3D, own units", {230, 90}, small_stage},
          {"Shaders", {500, 150}, shaders}};
}

}  // namespace qm
