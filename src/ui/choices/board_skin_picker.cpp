/*
 * Shows the available skins as swatches under a larger preview, and lets the player add a picture
 * as a further skin. Choices from a swatch and from a new picture both end in choose, which stores
 * the skin, puts it on and updates the marks before it tells listeners. The swatches are built
 * from the stored list, so a change to that list needs rebuild before the new skin can be marked.
 */
#include "ui/choices/board_skin_picker.h"

#include "cardkit/card_geometry.h"
#include "core/i18n.h"
#include "core/player/board_skins.h"
#include "ui/board/side_backdrop.h"
#include "ui/choices/picture_question.h"
#include "ui/detail/picker_parts.h"
#include "ui/toolkit/touch_kit.h"
#include "ui/toolkit/ui_theme.h"

namespace qm {

namespace {

constexpr Color PLAIN{0.06f, 0.09f, 0.24f};  // of a side without a skin

// Fades from top to foot: the corners run clockwise from the top left, so the first two take the
// upper color and the last two the lower.
void shade(Canvas& canvas, const Rect& box, Color top, Color foot) {
  canvas.polygon({box.position, {box.right(), box.top()}, box.end(), {box.left(), box.bottom()}},
                 {top, top, foot, foot});
}

// The table below a skin. Patterns are translucent, so the table takes their color.
void draw_ground(Canvas& canvas, Vec2 size, std::string_view skin) {
  // A second color with no opacity counts as none, and the table is then PLAIN.
  const BoardSkin& look = BoardSkins::spec(skin);
  const Color color = look.b.a > 0 ? look.b.with_alpha(1) : PLAIN;
  shade(canvas, {{}, size}, color.lightened(0.06f), color.darkened(0.35f));
}

}  // namespace

// Three empty places for cards on the chosen skin, above the edge that shines in the player's color.
class BoardSkinPicker::Preview : public Control {
 public:
  Preview() {
    name = "BoardPreview";
    clip = Clip::rect;
    pointer = Pointer::ignore;
    // Added before the places for cards, so that the skin lies beneath them.
    _backdrop = &add<SideBackdrop>();
    Control& slots = add<Control>();
    slots.cover();
    slots.pointer = Pointer::ignore;
    slots.on_draw.connect([this](Canvas& canvas) { _draw_slots(canvas); });
    on_resized.connect([&slots] { slots.redraw(); });
  }
  void show_skin(const std::string& id) {
    _backdrop->set_skin(id);
    // The ground is painted by this control and depends on the skin, so it must be redrawn along
    // with the backdrop.
    redraw();
  }
  void draw(Canvas& canvas) override { draw_ground(canvas, size(), _backdrop->skin); }

 private:
  SideBackdrop* _backdrop;
  void _draw_slots(Canvas& canvas) const {
    constexpr int SLOTS = 3;
    constexpr float SHARE = 0.6f, SPREAD = 1.33f;  // of the height; from one to the next in their width
    // The height decides the size and the width follows the card's proportions: a preview 200 high
    // gives cards 120 high, however wide it is.
    const Vec2 card = CardGeometry::UNITS * (size().y * SHARE / CardGeometry::UNITS.y);
    for (int i = 0; i < SLOTS; ++i) {
      // The index less one gives -1, 0 and 1, so the second card is in the middle and a third of a
      // card's width stays free between neighbors.
      const Vec2 middle = size() / 2 + Vec2{(static_cast<float>(i) - 1) * card.x * SPREAD, 0};
      Polygon outline, inner;
      for (const Vec2 corner : CardGeometry::PANEL) {
        // Measured from the card's middle, so that the factor 0.93 below draws the inner line
        // evenly inside the outer one.
        const Vec2 from_middle = (CardGeometry::unit_to_share(corner) - Vec2(0.5f, 0.5f)) * card;
        outline.push_back(middle + from_middle);
        inner.push_back(middle + from_middle * 0.93f);
      }
      canvas.polygon(outline, {0, 0, 0, 0.35f});
      canvas.polyline(outline, UITheme::PLAYER.mixed({0.5f, 0.5f, 1}, 0.4f), 2, true);
      canvas.polyline(inner, {1, 1, 1, 0.12f}, 1, true);
    }
    const Rect edge{0, size().y - 26, size().x, 26};
    shade(canvas, edge, UITheme::PLAYER.with_alpha(0), UITheme::PLAYER.with_alpha(0.4f));
    canvas.rect({0, size().y - 4, size().x, 2}, UITheme::PLAYER);
    canvas.rect_outline({{}, size()}, UITheme::ACCENT.darkened(0.25f), 2);
  }
};

// The skin at half its size, with its name; the chosen one has a frame of gold.
class BoardSkinPicker::Swatch : public Button {
 public:
  explicit Swatch(const std::string& id) {
    constexpr float PATTERN_ZOOM = 0.5f;
    name = "Skin_" + id;
    tooltip = BoardSkins::display_name(id);
    set_toggle(true);
    set_minimum(TouchKit::scaled_size(SWATCH));
    expand(true, false);
    // The button's own boxes are emptied in these states, because draw and _draw_frame paint its
    // look, including the focus.
    for (std::string_view state : {"normal", "hover", "pressed", "hover_pressed", "focus"})
      override_style(state, std::make_shared<EmptyStyle>());

    _backdrop = &add<SideBackdrop>();
    _backdrop->set_skin(id);
    // With its anchors in the corner, the backdrop gets its size from the handler below. That is
    // twice the swatch, so at half scale it fits exactly: 112 by 98 becomes 224 by 196.
    _backdrop->set_anchors(0, 0, 0, 0);
    _backdrop->set_scale({PATTERN_ZOOM, PATTERN_ZOOM});
    on_resized.connect([this] { _backdrop->set_rect({{}, size() / PATTERN_ZOOM}); });

    Label& title = adopt(UITheme::text_label(tooltip, 15, {1, 1, 1}, 700));
    title.cover({4, 4, 4, 7});
    title.set_align(Align::center, Align::end);
    title.set_wrap(Wrap::words);
    title.override_number("outline_size", 4);
    title.override_color("outline_color", {0, 0, 0, 0.95f});
    title.pointer = Pointer::ignore;

    Control& frame = add<Control>();
    frame.cover();
    frame.pointer = Pointer::ignore;
    frame.on_draw.connect([this](Canvas& canvas) { _draw_frame(canvas); });
    // The frame also darkens the lower part of the swatch, so the title, added earlier, has to
    // move in front of it.
    title.move_to(-1);
    // The frame is a control of its own but draws the button's state, so it must be told when
    // focus, hover or size changes. A change of the pressed state by code comes through mark.
    for (Signal<>* change : {&on_focus_gained, &on_focus_lost, &on_pointer_entered, &on_pointer_left, &on_resized})
      change->connect([&frame] { frame.redraw(); });
    _frame = &frame;
  }
  void mark(bool chosen) {
    // Before the redraw, since the frame takes its color and width from the pressed state.
    set_pressed(chosen);
    _frame->redraw();
  }
  void draw(Canvas& canvas) override { draw_ground(canvas, size(), _backdrop->skin); }

 private:
  void _draw_frame(Canvas& canvas) const {
    const Rect box{{}, size()};
    shade(canvas, {0, size().y * 0.4f, size().x, size().y * 0.6f}, {0, 0, 0, 0}, {0, 0, 0, 0.75f});
    const Color metal = pressed()   ? UITheme::ACCENT
                        : hovered() ? UITheme::ACCENT.darkened(0.35f)
                                    : UITheme::EDGE.darkened(0.35f);
    canvas.rect_outline(box, metal, pressed() ? 3.0f : 1.5f);
    if (has_focus()) canvas.style(*UITheme::focus_box(), box);
  }
  SideBackdrop* _backdrop;
  Control* _frame;
};

// Building

BoardSkinPicker::BoardSkinPicker() : Column(12) {
  constexpr int COLUMNS = 4;
  name = "BoardSkinPicker";
  adopt(part_title(tr("board_skin.title")));
  _preview = &add<Preview>();
  _preview->expand();
  set_preview_height(200);
  _grid = &add<Grid>(COLUMNS, 6.0f, 6.0f);
  auto& row = add<Row>(14.0f);
  Button& add_button =
      row.adopt(UITheme::button(tr("board_skin.add_picture"), UITheme::BUTTON_SECONDARY, [this] { open_dialog(); }));
  add_button.name = "AddPicture";
  add_button.set_minimum({0, 48});
  message = &row.adopt(UITheme::text_label("", 16, UITheme::MUTED.lightened(0.3f)));
  message->set_wrap(Wrap::words);
  message->set_align(Align::begin, Align::center);
  message->expand(true, false);
  // Comes last because it fills the grid and marks the preview, which must both exist by then.
  rebuild();
}

void BoardSkinPicker::set_preview_height(float least) { _preview->set_minimum({0, least}); }

void BoardSkinPicker::rebuild() {
  _selected = BoardSkins::saved();
  // The map holds plain pointers to the swatches in the grid, so the two are emptied and filled
  // together.
  _swatches.clear();
  _grid->clear();
  for (const std::string& id : BoardSkins::ids()) {
    Swatch& swatch = _grid->add<Swatch>(id);
    swatch.on_pressed.connect([this, id] { choose(id); });
    _swatches[id] = &swatch;
  }
  _mark();
}

void BoardSkinPicker::_mark() {
  // The preview follows the chosen skin even when no swatch stands for it.
  _preview->show_skin(_selected);
  for (const auto& [id, swatch] : _swatches) swatch->mark(id == _selected);
}

Button* BoardSkinPicker::swatch(std::string_view id) const {
  const auto found = _swatches.find(id);
  return found == _swatches.end() ? nullptr : found->second;
}

// Choosing

void BoardSkinPicker::choose(const std::string& id) {
  // A press has already toggled the swatch, so marking again puts the look back to the skin still
  // selected. Nothing is stored and no signal is sent.
  if (!BoardSkins::is_valid(id)) return _mark();  // its picture has been deleted
  _selected = id;
  BoardSkins::save(id);
  BoardSkins::wear(0, id);
  _mark();
  chosen(id);
}

std::string BoardSkinPicker::add_picture(const std::string& path) {
  // A refused picture leaves skins and choice as they were, and the reason goes to the message
  // line and the caller. After a success the order matters: the old texture is forgotten before
  // new swatches ask for it, and the swatch exists before choose marks it.
  const BoardSkins::Import import = BoardSkins::import_image(path);
  message->set_text(tr(import.problem.empty() ? "board_skin.picture_added" : "board_skin.problem_" + import.problem));
  if (!import.problem.empty()) return import.problem;
  Texture::forget(BoardSkins::image_file(import.id));  // it may have replaced another picture
  rebuild();
  choose(import.id);
  return {};
}

void BoardSkinPicker::open_dialog() {
  // Made at the first request and then kept, so its answer is connected just once.
  if (!_question) {
    _question = &add<PictureQuestion>(tr("board_skin.add_picture"));
    _question->answered.connect([this](const std::string& path) { add_picture(path); });
  }
  _question->ask();
}

}  // namespace qm
