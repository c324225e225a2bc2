// The marks of a module: its glyph and color, and the jewel that a unit wears.

#include "ui/cards/module_badge.h"

#include <map>

#include "base/json.h"
#include "core/i18n.h"
#include "scene/canvas.h"
#include "ui/cards/explain_popup.h"
#include "ui/cards/module_chip.h"

namespace qm {

namespace {

// Style tables refer to a row by its name, and a name that is not found here ends up as the
// shield. The paths carry no fill of their own, so they take the white set on the svg element in
// glyph_texture.
struct Glyph {
  std::string_view name, paths;  // SVG paths on a grid of 24 x 24
};
// Names are unique, so the order of rows is free. Where a row says evenodd, an inner outline cuts
// a hole: the cross of plus_shield is an opening in the shield, not a second shape on top. Keep
// the row "shield", since paths_of falls back on it.
constexpr Glyph GLYPHS[] = {
    {"blade", R"(<path d="M11.2 1.4 14.8 5v9.6l-3.6 3.6-3.6-3.6V5z M4.6 15.1h14.8v2.2H4.6z M11 17.4h2v4.2h-2z"/>)"},
    {"plus_shield",
     R"(<path fill-rule="evenodd" d="M12 1.8 20.4 5v6.9c0 5.1-4.4 8.6-8.4 10.3-4-1.7-8.4-5.2-8.4-10.3V5z M11.1 6.4h1.8v3.3h3.3v1.8h-3.3v3.3h-1.8v-3.3H7.8V9.7h3.3z"/>)"},
    {"shield", R"(<path d="M12 1.8 20.4 5v6.9c0 5.1-4.4 8.6-8.4 10.3-4-1.7-8.4-5.2-8.4-10.3V5z"/>)"},
    {"star", R"(<path d="M12 1.4 14.9 9.1 22.6 12 14.9 14.9 12 22.6 9.1 14.9 1.4 12 9.1 9.1z"/>)"},
    {"cycle", R"(<path d="M12 3.4V.8L6.6 5.2 12 9.6V6.8a5.2 5.2 0 1 1-5.2 5.2H4.1A7.9 7.9 0 1 0 12 3.4z"/>)"},
    {"bolt", R"(<path d="M13.4 1.5 3.6 13.8h6.2L8.6 22.5 19.4 9.4h-6.4z"/>)"},
    {"drop", R"(<path d="M12 2c3.9 4.9 6 8 6 10.9a6 6 0 0 1-12 0C6 10 8.1 6.9 12 2z"/>)"},
    {"snow", R"(<path d="M11 1.5h2v21h-2z M2.9 6.8l1-1.7 18.2 10.5-1 1.7z M2.9 17.2 21.1 6.7l1 1.7L3.9 18.9z"/>)"},
    {"flag", R"(<path d="M5 2h2.2v20H5z M7.2 3.2h12.6l-3.4 4.6 3.4 4.6H7.2z"/>)"},
    {"chip",
     R"(<path fill-rule="evenodd" d="M7 7h10v10H7z M9.5 9.5v5h5v-5z"/><path d="M9 2h1.6v3H9z M13.4 2H15v3h-1.6z M9 19h1.6v3H9z M13.4 19H15v3h-1.6z M2 9h3v1.6H2z M2 13.4h3V15H2z M19 9h3v1.6h-3z M19 13.4h3V15h-3z"/>)"},
    {"horn", R"(<path d="M3 9h4l8-5v16l-8-5H3z M17 8.5a5 5 0 0 1 0 7l-1.4-1.4a3 3 0 0 0 0-4.2z"/>)"},
    {"target",
     R"(<path fill-rule="evenodd" d="M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20z M12 5a7 7 0 1 1 0 14 7 7 0 0 1 0-14z M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8z"/>)"},
    {"thorn", R"(<path d="M12 1l2.2 7.2L21 5.5l-4.6 5.6L23 15l-7.4-.4L12 23l-3.6-8.4L1 15l6.6-3.9L3 5.5l6.8 2.7z"/>)"},
    {"waves",
     R"(<path d="M2 6c3-3 5-3 8 0s5 3 8 0l4-2v4l-4 2c-3 3-5 3-8 0s-5-3-8 0z M2 14c3-3 5-3 8 0s5 3 8 0l4-2v4l-4 2c-3 3-5 3-8 0s-5-3-8 0z"/>)"},
    {"heart", R"(<path d="M12 21 3.5 12.5a5.2 5.2 0 0 1 7.4-7.4L12 6.2l1.1-1.1a5.2 5.2 0 0 1 7.4 7.4z"/>)"},
    {"skull",
     R"(<path fill-rule="evenodd" d="M12 2a8.5 8.5 0 0 0-8.5 8.5c0 3 1.5 4.8 3.5 6V21h2.2v-2.5h1.6V21h2.4v-2.5h1.6V21H17v-4.5c2-1.2 3.5-3 3.5-6A8.5 8.5 0 0 0 12 2z M8.2 9a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4z M15.8 9a2.2 2.2 0 1 1 0 4.4 2.2 2.2 0 0 1 0-4.4z"/>)"},
    {"lanes", R"(<path d="M3 11h5v10H3z M9.5 3h5v18h-5z M16 7h5v14h-5z"/>)"},
    {"barrier", R"(<path d="M2 18a10 10 0 0 1 20 0h-3.2a6.8 6.8 0 0 0-13.6 0z M10.5 19h3v3h-3z"/>)"},
    {"fang", R"(<path d="M4 3h16c0 6-2 13-8 19C6 16 4 9 4 3z"/>)"},
    {"chevrons", R"(<path d="M3 4l9 8-9 8V16l5-4-5-4z M12 4l9 8-9 8V16l5-4-5-4z"/>)"},
    {"eye",
     R"(<path fill-rule="evenodd" d="M12 5C6.5 5 2.5 9 1 12c1.5 3 5.5 7 11 7s9.5-4 11-7c-1.5-3-5.5-7-11-7z M12 8.5a3.5 3.5 0 1 1 0 7 3.5 3.5 0 0 1 0-7z"/>)"},
    {"weave", R"(<path d="M12 1l5 5-5 5-5-5z M5 8l5 5-5 5-5-5z M19 8l5 5-5 5-5-5z M12 15l5 5-5 5-5-5z"/>)"},
    {"flame", R"(<path d="M12 2c1 4 6 6 6 12a6 6 0 0 1-12 0c0-3 1.5-4.5 3-6 0 2 1 3 2 3 0-3-1-5 1-9z"/>)"},
    {"needle",
     R"(<path d="M18 2l4 4-2 2-1-1-3.5 3.5 1.5 1.5-1.5 1.5L13 12.5 5 20.5l-2.5.5.5-2.5 8-8L9.5 9.5 11 8l1.5 1.5L16 6l-1-1z"/>)"},
    {"chain",
     R"(<path d="M8 4a4 4 0 1 0 0 8h3V9.6H8a1.6 1.6 0 1 1 0-3.2h3V4z M16 12a4 4 0 1 1 0 8h-3v-2.4h3a1.6 1.6 0 1 0 0-3.2h-3V12z M9 12h6v2.4H9z"/>)"},
    {"tower", R"(<path d="M4 3h3.5v2.5h2V3h5v2.5h2V3H20v7l-2 2v6l2 3H4l2-3v-6l-2-2z"/>)"},
    {"burst",
     R"(<path d="M12 1l2 5.5 5.5-2.5-2.5 5.5L23 12l-6 2 2.5 5.5-5.5-2.5L12 23l-2-6-5.5 2.5L7 14 1 12l6-2L4.5 4.5 10 7z"/>)"},
    {"bomb",
     R"(<path d="M10 8a7 7 0 1 0 0 14 7 7 0 0 0 0-14z M14.5 5.5l2.2-2.2 1 1 1-1.9 2.6.8-1.3 2.4 1.1 1-2.1 2.1z"/>)"},
    {"trophy",
     R"(<path d="M6 3h12v5a6 6 0 0 1-5 5.9V17h3v2h1v2H7v-2h1v-2h3v-3.1A6 6 0 0 1 6 8z M3 4h3v2.5H4.5a2 2 0 0 0 1.5 2.4V11A4.5 4.5 0 0 1 3 7z M21 4h-3v2.5h1.5a2 2 0 0 1-1.5 2.4V11a4.5 4.5 0 0 0 3-4z"/>)"},
    {"plated",
     R"(<path fill-rule="evenodd" d="M12 1.8 20.4 5v6.9c0 5.1-4.4 8.6-8.4 10.3-4-1.7-8.4-5.2-8.4-10.3V5z M6.5 8.5h11V10h-11z M6.5 12h11v1.5h-11z M8 15.5h8V17H8z"/>)"},
    {"axe", R"(<path d="M11 4h2v18h-2z M12 3C8 3 4 6 3 10c3-1 6-1 9 1z M12 3c4 0 8 3 9 7-3-1-6-1-9 1z"/>)"},
    {"core",
     R"(<path fill-rule="evenodd" d="M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20z M12 5.5a6.5 6.5 0 1 1 0 13 6.5 6.5 0 0 1 0-13z M12 9.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 0 0 0-5z"/>)"},
    {"sprout", R"(<path d="M11 21v-8C6 13 3 10 3 5c5 0 8 2 8 6V9c0-4 3-6 10-6 0 6-4 9-10 9v9z"/>)"},
    {"blades", R"(<path d="M9 1.5 12 6 6.5 22.5 3 18z M18 1.5 21 6 15.5 22.5 12 18z"/>)"},
    {"split_shield",
     R"(<path d="M12.2 1.8 3 4.8v7.1c0 4.3 2.9 7.5 6 9.4z M15.6 2.7 21 4.8v7.1c0 4.9-3.7 8.4-9 10.9z"/>)"},
};

// One row of a lookup table. The name is the key, and its meaning depends on the table: a module's
// name, an effect or a keyword. The glyph names a row of GLYPHS, and the color is six hex digits
// without a leading sign. All three point at literals, so views taken from a row stay valid for
// the whole run.
struct NamedStyle {
  std::string_view name, glyph, color;
};
// Matched exactly, capitals included, against the module's own name and not the translated one
// that players read. A module renamed in the data without its row here gets its look from its
// effects instead. Modules that share a glyph are told apart by color: Venom Tip and Plague Sac
// are both a drop, in 7ee06a and 84cc16.
constexpr NamedStyle BY_NAME[] = {
    {"Reinforced Plating", "plus_shield", "4ade80"},
    {"Overclock Chip", "chip", "f5a623"},
    {"Aegis Emitter", "shield", "38bdf8"},
    {"Taunt Beacon", "horn", "fb923c"},
    {"Quick Servo", "bolt", "facc15"},
    {"Piercing Lens", "target", "fb7185"},
    {"Thorn Casing", "thorn", "a3e635"},
    {"Damping Field", "waves", "2dd4bf"},
    {"Repair Nanites", "heart", "34d399"},
    {"Death Charge", "skull", "f2643d"},
    {"Last Rites Core", "lanes", "dc2626"},
    {"Venom Tip", "drop", "7ee06a"},
    {"Barrier Plating", "barrier", "60a5fa"},
    {"Vampire Fang", "fang", "be123c"},
    {"Ram Core", "chevrons", "d97706"},
    {"Phantom Veil", "eye", "94a3b8"},
    {"Ritual Engine", "star", "c084fc"},
    {"Metal Weave", "weave", "9ca3af"},
    {"Frost Emitter", "snow", "7dd3fc"},
    {"Ashen Cradle", "flame", "f97316"},
    {"Standard Mast", "flag", "f472b6"},
    {"Plague Needle", "needle", "65a30d"},
    {"Chain Servo", "chain", "fbbf24"},
    {"Bulwark Cell", "tower", "3b82f6"},
    {"Burst Capacitor", "burst", "fde047"},
    {"Fuse Charge", "bomb", "f87171"},
    {"Reboot Relay", "cycle", "22d3ee"},
    {"Trophy Rack", "trophy", "eab308"},
    {"Veteran Plating", "plated", "22c55e"},
    {"Executioner Core", "axe", "b91c1c"},
    {"Overload Core", "core", "ef4444"},
    {"Liquid Shield", "shield", "0ea5e9"},
    {"Iron Plate", "plated", "78716c"},
    {"Barrier Cell", "barrier", "818cf8"},
    {"Siphon Fang", "fang", "7c3aed"},
    {"Impact Ram", "chevrons", "a16207"},
    {"Phase Cloak", "eye", "6366f1"},
    {"Frost Coil", "snow", "67e8f9"},
    {"Rally Banner", "flag", "facc15"},
    {"Ritual Core", "star", "d946ef"},
    {"Plating Weaver", "weave", "6b7280"},
    {"Rebirth Seed", "sprout", "4ade80"},
    {"Chain Trigger", "chain", "eab308"},
    {"Plague Sac", "drop", "84cc16"},
    {"Twin Fang", "fang", "db2777"},
    {"Overdrive Cell", "bolt", "fde047"},
};
// Keys are the words that text_of gives for an effect. Related effects share a glyph and a color
// on purpose of grouping: shield, reduce_damage, plated and reactive_armor look alike.
constexpr NamedStyle BY_EFFECT[] = {
    {"bonus_attack", "blade", ModuleBadge::COLOR_ATTACK},
    {"extra_base_damage", "blade", ModuleBadge::COLOR_ATTACK},
    {"combo_attack", "bolt", ModuleBadge::COLOR_DAMAGE},
    {"damage_opposing", "bolt", ModuleBadge::COLOR_DAMAGE},
    {"damage_opposing_lane", "bolt", ModuleBadge::COLOR_DAMAGE},
    {"return_damage", "bolt", ModuleBadge::COLOR_DAMAGE},
    {"bonus_health", "plus_shield", ModuleBadge::COLOR_DEFENCE},
    {"regenerate", "plus_shield", ModuleBadge::COLOR_DEFENCE},
    {"shield", "shield", ModuleBadge::COLOR_DEFENCE},
    {"reduce_damage", "shield", ModuleBadge::COLOR_DEFENCE},
    {"plated", "shield", ModuleBadge::COLOR_DEFENCE},
    {"reactive_armor", "shield", ModuleBadge::COLOR_DEFENCE},
    {"ritual", "star", ModuleBadge::COLOR_RITUAL},
    {"banner", "flag", ModuleBadge::COLOR_RITUAL},
    {"reactivate_module", "cycle", ModuleBadge::COLOR_UTILITY},
    {"poison", "drop", ModuleBadge::COLOR_POISON},
    {"proliferate", "drop", ModuleBadge::COLOR_POISON},
    {"frostbite", "snow", ModuleBadge::COLOR_FROST},
};
// Keys here are keywords, not glyphs: the keyword barrier wears the glyph "shield", although a
// glyph called "barrier" exists too.
constexpr NamedStyle BY_KEYWORD[] = {
    {"barrier", "shield", ModuleBadge::COLOR_DEFENCE},     {"taunt", "shield", ModuleBadge::COLOR_DEFENCE},
    {"reborn", "plus_shield", ModuleBadge::COLOR_DEFENCE}, {"stealth", "star", ModuleBadge::COLOR_RITUAL},
    {"lifesteal", "blade", ModuleBadge::COLOR_ATTACK},     {"overwhelm", "blade", ModuleBadge::COLOR_ATTACK},
    {"piercing", "blade", ModuleBadge::COLOR_ATTACK},      {"quick_attack", "bolt", ModuleBadge::COLOR_DAMAGE},
};
// Used when name, effects and keywords all miss. Its empty name is not compared with anything,
// since this row stands in no table.
constexpr NamedStyle FALLBACK = {"", "plus_shield", ModuleBadge::COLOR_UTILITY};

// Takes the table by reference to the array, so its length is deduced and a new row needs no count
// to be updated. The pointer leads into the constant table and is null when no row matches.
template <size_t N>
const NamedStyle* row_of(const NamedStyle (&table)[N], std::string_view name) {
  for (const NamedStyle& row : table)
    if (row.name == name) return &row;
  return nullptr;
}

// Goes from the most specific table to the least. A module with an unlisted name and the effects
// regenerate, then poison gets the plus_shield in the color of defence, because the first ability
// with a row decides. The module must not be null; the returned reference is to constant data and
// outlives it.
const NamedStyle& style_row(CardRef module) {
  if (const NamedStyle* row = row_of(BY_NAME, module->name)) return *row;
  // An effect without a row is passed over, so a later ability can still decide. Any match here
  // beats the keywords: poison together with taunt gives the drop, not the shield.
  for (AbilityRef ability : module->abilities)
    if (const NamedStyle* row = row_of(BY_EFFECT, text_of(ability->effect))) return *row;
  for (Keyword keyword : module->keywords)
    if (const NamedStyle* row = row_of(BY_KEYWORD, text_of(keyword))) return *row;
  return FALLBACK;
}

// Finds the glyph and its substitute in one pass. An unknown name runs through the whole table and
// comes back with the shield's paths, so the svg built from the result has something to show.
std::string_view paths_of(std::string_view glyph) {
  std::string_view shield;
  for (const Glyph& row : GLYPHS) {
    if (row.name == glyph) return row.paths;
    if (row.name == "shield") shield = row.paths;
  }
  return shield;
}

}  // namespace

// The glyph is a view into the constant tables, which is why ModuleIcon can store it without a
// copy.
ModuleBadge::Style ModuleBadge::style_of(CardRef module) {
  const NamedStyle& row = style_row(module);
  return {row.glyph, Color::hex(row.color)};
}

// Draws each pair of glyph and size once and then hands out the same texture. It is white so that
// callers can tint it: ModuleIcon passes the module's color, the medallion black for a shadow and
// white for the mark.
TextureRef ModuleBadge::glyph_texture(std::string_view glyph, int pixels) {
  static std::map<std::pair<std::string, int>, TextureRef> cache;
  // Raised before the key is made, so requests for 3 and for 8 pixels share one entry, and zero or
  // a negative size still gives a drawable picture.
  const int size = std::max(8, pixels);
  // The name is copied into a string, so an entry does not depend on how long the caller's view
  // lives.
  const auto key = std::make_pair(std::string(glyph), size);
  if (const auto known = cache.find(key); known != cache.end()) return known->second;
  const std::string svg = "<svg viewBox=\"0 0 24 24\" width=\"24\" height=\"24\" fill=\"#ffffff\">" +
                          std::string(paths_of(glyph)) + "</svg>";
  // The scale is relative to the 24 units of the grid: 48 pixels give 2. The cast matters, as 30 /
  // 24 in whole numbers would be 1 instead of 1.25.
  Image image = Image::from_svg(svg, static_cast<float>(size) / 24);
  // A picture that could not be drawn is stored as null too, so it is not tried again on the next
  // frame. Callers must therefore test the result.
  return cache[key] = image.empty() ? nullptr : Texture::from_image(std::move(image));
}

// Puts the middle of the shape, (50, 50), on the center and scales around it. With width 40 the
// corner (100, 50) lands 20 to the right of the center, and with scale 0.5 it lands 10 to the
// right.
Polygon ModuleBadge::polygon(const Polygon& shape, Vec2 center, float width, float scale) {
  Polygon points;
  for (Vec2 point : shape) points.push_back(center + (point - Vec2(50, 50)) * (width * scale / 100));
  return points;
}

// Paints from back to front: shadow, metal rim, stone, glyph, and a bar across if the module is
// idle. Each layer covers the middle of the one before, so the order of the calls is what leaves
// the rings visible. All measures are fractions of the width, so the medallion looks the same at
// any size.
void ModuleBadge::draw(Canvas& canvas, CardRef module, bool permanent, Vec2 center, float width, ModuleState state) {
  static const Polygon PERMANENT_SHAPE = {{25, 0}, {75, 0}, {100, 50}, {75, 100}, {25, 100}, {0, 50}};
  static const Polygon TEMPORARY_SHAPE = {{29, 0},   {71, 0},   {100, 29}, {100, 71},
                                          {71, 100}, {29, 100}, {0, 71},   {0, 29}};
  const Polygon& shape = permanent ? PERMANENT_SHAPE : TEMPORARY_SHAPE;
  const Style style = style_of(module);
  // Every state but active gets the same faded look and bar. Which of them it is can be read from
  // the mark on ModuleChip.
  const bool idle = state != ModuleState::active;
  const float fade = idle ? 0.55f : 1;
  // The stone is pulled towards grey but keeps some of its own color, so an idle module can still
  // be recognized.
  const Color stone = idle ? style.color.mixed({0.45f, 0.47f, 0.5f}, 0.7f) : style.color;
  // The offset is a fraction of the width and moves the layer's center; the scale then shrinks the
  // shape around that moved center. At width 60 an offset of 0.05 is 3 pixels.
  const auto fill = [&](Vec2 offset, float scale, Color color) {
    canvas.polygon(polygon(shape, center + offset * width, width, scale), color);
  };
  // Larger than the rim and shifted down, so the shadow shows around the edge and most of all
  // below.
  fill({0, 0.05f}, 1.08f, {0, 0, 0, 0.45f * fade});
  fill({}, 1, Color::hex("343a42").with_alpha(fade));
  fill({}, 0.94f, Color::hex("cdd5e0").with_alpha(fade));
  // The shift makes the recess look lit from the upper left. At width 100 this dark layer reaches
  // 40 to the left of the center and 46 to the right, while the stone painted next reaches 40 both
  // ways, so the dark band shows on the right but not on the left.
  fill({0.03f, 0.04f}, 0.86f, Color::hex("22272d").with_alpha(fade));
  // Four steps from dark at the edge to light in the middle give the stone its cut facets. They
  // must go from large to small, or the larger ones would hide the rest.
  fill({}, 0.8f, stone.darkened(0.55f).with_alpha(fade));
  fill({}, 0.675f, stone.darkened(0.3f).with_alpha(fade));
  fill({}, 0.55f, stone.with_alpha(fade));
  fill({}, 0.425f, stone.lightened(0.28f).with_alpha(fade));
  // A glint near the upper left, laid over the finished stone but under the glyph.
  fill({-0.1f, -0.14f}, 0.2f, {1, 1, 1, 0.3f * fade});

  // Rounded down to whole pixels, which also keeps the number of cached sizes low. The texture is
  // made at twice the side for sharpness: width 60 gives a side of 37 and a texture of 74 pixels.
  const float side = std::floor(0.62f * width);
  // Without a texture the glyph is left out and the stone stands alone.
  if (const TextureRef glyph = glyph_texture(style.glyph, static_cast<int>(2 * side))) {
    const Rect place(center - Vec2(side, side) / 2, {side, side});
    // The dark copy, slightly lower, has to come before the white one to read as its shadow.
    canvas.picture(glyph, place.moved({0, 0.04f * width}), {0, 0, 0, 0.55f * fade});
    canvas.picture(glyph, place, {1, 1, 1, fade});
  }
  const Vec2 reach = Vec2(0.34f, 0.34f) * width;
  // Painted last so that it crosses the glyph as well, and not dimmed by fade. The minimum of 1.5
  // takes over below a width of about 17, where the bar would become too thin to see.
  if (idle) canvas.line(center - reach, center + reach, {0.1f, 0.1f, 0.12f, 0.9f}, std::max(0.09f * width, 1.5f));
}

// ----- The control over a medallion that explains the module

ModuleHit::ModuleHit() { pointer = Pointer::pass; }
// Defined here because the header only declares ModuleChip, and deleting the chip through its
// unique_ptr needs the complete type.
ModuleHit::~ModuleHit() = default;

// Needs a module that is not null, as its name is read at once. The chip is built just for its
// texts and is not added as a child.
void ModuleHit::show_module(CardRef module_, std::string_view slot_kind, ModuleState state) {
  module = module_;
  // Each call replaces the former chip and destroys it, so keep no pointer to it across calls.
  chip = std::make_unique<ModuleChip>();
  chip->show_module(module, slot_kind, 120, state);
  // A plain text beside the rich tooltip: the chip's make_tooltip ignores it and builds its own
  // from the details.
  tooltip = I18n::card_name(module->name);
  // Registered on this control and not just on the chip, since this is the one that the pointer
  // meets.
  ExplainPopup::register_terms(*this, Explain::keys_for_module(module, state));
}

std::string ModuleHit::details_bbcode() const { return chip ? chip->details_bbcode() : std::string(); }

// Null until show_module has made a chip.
std::unique_ptr<Control> ModuleHit::make_tooltip(const std::string& text) {
  return chip ? chip->make_tooltip(text) : nullptr;
}

}  // namespace qm
