/*
 * Builds styles from picture files and keeps them by a text key, so that repeated requests share
 * one object. `style` joins kind, look, state and device size into a file name, then scales the
 * frame's measures to fit that picture. Frames and the header fall back to a plain box when the
 * picture is missing, while icons and board parts give null. The backdrop is built from child
 * controls instead of a style.
 */
#include "ui/toolkit/panel_art.h"

#include <algorithm>
#include <map>
#include <optional>

#include "base/platform.h"
#include "ui/toolkit/frame_style.h"
#include "ui/toolkit/fx.h"
#include "ui/toolkit/touch_kit.h"

namespace qm {

namespace {

constexpr float TOUCH_PICTURE_SCALE = 1.5f;
// Buttons are drawn this much smaller than their touch area, so that neighbours stay apart.
constexpr float TOUCH_INSET = 4;

struct Kept {
  std::map<std::string, StyleRef, std::less<>> styles;
  std::map<std::string, TextureRef, std::less<>> pictures;  // null: the file is missing
};
// The first call also registers the clearing of both maps on reset. The object itself stays, so
// the reference to it holds, but references to its entries end with a reset.
Kept& kept() {
  static Kept all;
  static const bool registered = (on_reset([] { kept() = {}; }), true);
  (void)registered;
  return all;
}

// The reference points into a std::map, whose entries do not move when others are added, so it
// holds until the next reset. A failed load is kept as null and not tried again.
const TextureRef& picture(const std::string& name) {
  auto& pictures = kept().pictures;
  const auto known = pictures.find(name);
  return known != pictures.end()
             ? known->second
             : pictures.emplace(name, Texture::load(std::string(PanelArt::DIR) + name)).first->second;
}

// Makes the part of a key that tells apart styles with the same picture. Sides 12, 6, 12, 6 begin
// it with "/12.000000/6.000000"; values that differ only after the sixth decimal share a key.
std::string numbers(const Sides& sides, Color tint) {
  std::string key;
  for (float value : {sides.left, sides.top, sides.right, sides.bottom, tint.r, tint.g, tint.b, tint.a})
    key += "/" + std::to_string(value);
  return key;
}

StyleRef plain_box(const Sides& content) {
  auto box = std::make_shared<FlatStyle>();
  box->fill = {0.1f, 0.088f, 0.19f};
  box->border_color = {0.34f, 0.38f, 0.62f};
  box->border = 2, box->radius = 6;
  box->content = content;
  return box;
}

Sides times(float value, float scale) { return value * scale; }

// The key holds only the file, so each file must always be asked for with the same border and
// `hollow`; otherwise the first call decides. A null style is kept too.
StyleRef board_style(const std::string& file, const Sides& border, bool hollow) {
  auto& styles = kept().styles;
  const std::string key = "board/" + file;
  if (const auto known = styles.find(key); known != styles.end()) return known->second;
  std::shared_ptr<PictureStyle> style;
  if (const TextureRef& texture = picture(file)) {
    style = std::make_shared<PictureStyle>();
    style->texture = texture, style->border = border, style->draw_center = !hollow;
  }
  return styles[key] = style;
}

}  // namespace

// Frames

std::string_view PanelArt::tag() { return TouchKit::is_touch() ? "15" : "10"; }

StyleRef PanelArt::style(std::string_view kind, std::string_view look, std::string_view state, const Sides& content,
                         Color tint) {
  // For example "button_gold_normal_", then "10" or "15", then ".png". The bare name is needed
  // again below for the finer picture.
  const std::string name = std::string(kind) + "_" + std::string(look) + "_" + std::string(state) + "_";
  const std::string file = name + std::string(tag());
  const std::string key = file + numbers(content, tint);
  auto& styles = kept().styles;
  if (const auto known = styles.find(key); known != styles.end()) return known->second;
  const TextureRef texture = picture(file + ".png");
  const auto* found =
      std::find_if(std::begin(KINDS), std::end(KINDS), [&](const Kind& one) { return one.name == kind; });
  // An unknown kind has no measures in KINDS, so it gets the plain box even if a picture exists.
  // This box is not put into `styles`.
  if (!texture || found == std::end(KINDS)) return plain_box(content);

  const float scale = TouchKit::is_touch() ? TOUCH_PICTURE_SCALE : 1;
  auto frame = std::make_shared<FrameStyle>();
  frame->texture = texture;
  frame->border = times(found->margin, scale), frame->reach = times(found->pad, scale);
  // On touch devices a button's frame reaches 7 * 1.5 - 4 = 6.5 beyond the control instead of
  // 10.5; other kinds keep the full scaled reach.
  if (scale > 1 && kind == "button") frame->reach = found->pad * scale - TOUCH_INSET;
  frame->low_below = found->low_below * scale;
  frame->content = content, frame->tint = tint;
  // The normal picture also carries its larger twin and their ratio. The twin may be null.
  if (scale == 1) frame->finer = picture(name + "15.png"), frame->finer_scale = TOUCH_PICTURE_SCALE;
  return styles[key] = frame;
}

std::string_view PanelArt::look_for(Color color) {
  struct Step {
    float below;  // degrees
    std::string_view look;
  };
  static constexpr Step STEPS[] = {{20, "red"},   {38, "orange"}, {70, "gold"},    {165, "green"},
                                   {200, "cyan"}, {255, "blue"},  {340, "purple"}, {361, "red"}};
  constexpr float LEAST_SATURATION = 0.22f;
  const float most = std::max({color.r, color.g, color.b}), least = std::min({color.r, color.g, color.b});
  const float range = most - least;
  // This also guards the divisions below: past this line `range` is above zero.
  if (most <= 0 || range / most < LEAST_SATURATION) return "steel";
  float hue = most == color.r   ? (color.g - color.b) / range
              : most == color.g ? 2 + (color.b - color.r) / range
                                : 4 + (color.r - color.g) / range;
  hue = (hue < 0 ? hue + 6 : hue) * 60;
  // The search leaves out the last step and so ends on it when nothing matches. Hues from 340 up
  // become red this way, and the result can always be dereferenced.
  return std::find_if(std::begin(STEPS), std::end(STEPS) - 1, [&](const Step& step) { return hue < step.below; })->look;
}

StyleRef PanelArt::header(const Sides& content) {
  const std::string key = "header" + numbers(content, {1, 1, 1});
  auto& styles = kept().styles;
  if (const auto known = styles.find(key); known != styles.end()) return known->second;
  const TextureRef texture = Texture::load(std::string(DIR) + "header.png");
  if (!texture) return plain_box(content);
  auto strip = std::make_shared<PictureStyle>();
  strip->texture = texture, strip->border = {120, 2, 120, 10}, strip->content = content;
  return styles[key] = strip;
}

// Single pictures

TextureRef PanelArt::icon(std::string_view name) { return picture(std::string(name) + ".png"); }
StyleRef PanelArt::board_frame() { return board_style("board_frame.png", 128, true); }
StyleRef PanelArt::board_lane(bool focused) {
  return board_style(focused ? "board_lane_focus.png" : "board_lane.png", 56, true);
}
StyleRef PanelArt::board_strip() { return board_style("board_strip.png", {44, 14}, false); }

// Backdrop

void PanelArt::dress_backdrop(ColorBox* background) {
  constexpr float QUIET = 0.7f;  // its moon lies behind cards and texts
  if (!background) return;
  if (const TextureRef& painting = picture("backdrop.webp"); painting && !background->child("BackdropArt")) {
    auto& art = background->add<PictureBox>(painting, PictureBox::Mode::cover);
    art.name = "BackdropArt";
    art.set_alpha(QUIET);
    art.pointer = Pointer::ignore;
    art.cover();
  }
  // The child's name shows that the stripes are there already, as "BackdropArt" does for the
  // painting.
  if (background->child(BACKDROP_PATTERN) || !Fx::shaders_on() || !Fx::shader("board_pattern")) return;
  add_stripes(*background, BACKDROP_PATTERN, BACKDROP_PATTERN_TINT, BACKDROP_PATTERN_OPACITY);
}

ColorBox& PanelArt::add_stripes(Control& over, std::string_view name, Color color, float opacity, float cell) {
  auto& stripes = over.add<ColorBox>();
  stripes.name = name;
  stripes.pointer = Pointer::ignore;
  stripes.cover();
  stripes.set_visible(Fx::shader("board_pattern") != nullptr);
  const MaterialRef material = Fx::material("board_pattern");
  material->set("pattern", BACKDROP_STRIPES);
  material->set("colour_a", color);
  material->set("colour_b", Color(0, 0, 0, 0));
  material->set("opacity", opacity);
  material->set("cell_px", cell);
  material->set("corner_px", 0.0f);
  material->set("rect_size", stripes.size());
  stripes.material = material;
  // The shader gets the size as a plain value, so it has to be told again after each resize, or
  // the pattern would keep the old proportions.
  stripes.on_resized.connect([&stripes] { stripes.material->set("rect_size", stripes.size()); });
  return stripes;
}

}  // namespace qm
