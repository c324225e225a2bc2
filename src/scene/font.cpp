/*
 * Opens font files as faces and gets from them what text needs: metrics, shaped words, pictures of
 * glyphs, and a face that has a given character. Each face reads the same file content through two
 * libraries: FreeType for metrics, character lookup and pictures, HarfBuzz for shaping. Both have
 * to be set to the same weight, or advances and pictures would not match. Fonts are light objects
 * that point to shared faces and add spacing and fallbacks. The caches take no lock, so calls must
 * not overlap between threads.
 */
#include "scene/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_MULTIPLE_MASTERS_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>

#include <map>

#include "base/files.h"
#include "base/platform.h"
#include "scene/font_face.h"

namespace qm {

namespace {

constexpr int SHAPE_UNITS = 1 << 16;  // the font size in the shaper's integer units
constexpr size_t WORDS_KEPT = 8192;   // of each face
constexpr const char* USUAL_FONT = "assets/fonts/Exo2-Variable.ttf";
constexpr float USUAL_WEIGHT = 500;
// The same font's other alphabets.
constexpr const char* ALPHABETS[] = {
    "assets/fonts/Exo2-Variable-latin-ext.ttf", "assets/fonts/Exo2-Variable-vietnamese.ttf",
    "assets/fonts/Exo2-Variable-cyrillic.ttf", "assets/fonts/Exo2-Variable-cyrillic-ext.ttf"};
constexpr char32_t SYMBOLS = 0x2000;  // first symbol; the letters of most scripts come before it

FT_Library library() {
  static const FT_Library made = [] {
    FT_Library fresh = nullptr;
    FT_Init_FreeType(&fresh);
    return fresh;
  }();
  return made;
}

// Shared by all faces, so its radius has to be set before each use.
FT_Stroker stroker() {
  static const FT_Stroker made = [] {
    FT_Stroker fresh = nullptr;
    FT_Stroker_New(library(), &fresh);
    return fresh;
  }();
  return made;
}

constexpr FT_ULong WEIGHT_AXIS = FT_MAKE_TAG('w', 'g', 'h', 't');

// False when the font has no such axis.
bool set_weight(FT_Face face, float weight) {
  FT_MM_Var* axes = nullptr;
  if (!FT_HAS_MULTIPLE_MASTERS(face) || FT_Get_MM_Var(face, &axes) != 0) return false;
  std::vector<FT_Fixed> values(axes->num_axis);
  bool found = false;
  for (FT_UInt i = 0; i < axes->num_axis; ++i) {
    const FT_Var_Axis& axis = axes->axis[i];
    // The coordinates of all axes are set in one call, so the other axes need their defaults here.
    values[i] = axis.def;
    if (axis.tag != WEIGHT_AXIS) continue;
    // FreeType takes 16.16 fixed point: weight 500 becomes 32768000, then is held within the
    // axis's range.
    values[i] = std::clamp(static_cast<FT_Fixed>(weight * 65536), axis.minimum, axis.maximum);
    found = true;
  }
  FT_Done_MM_Var(library(), axes);
  return found && FT_Set_Var_Design_Coordinates(face, static_cast<FT_UInt>(values.size()), values.data()) == 0;
}

// The file is memory-mapped where possible: a font may hold tens of thousands of characters, and few are ever drawn.
hb_blob_t* file_content(const std::string& file) {
  // The blobs are never released, because FreeType reads from this memory for as long as a face
  // exists. A file that can't be opened stays known as an empty blob.
  static std::map<std::string, hb_blob_t*> opened;
  const auto [known, is_new] = opened.try_emplace(file);
  if (is_new) known->second = hb_blob_create_from_file(file.c_str());
  return known->second;
}

std::string font_file(const std::string& path) { return !path.empty() && path[0] == '/' ? path : data_path(path); }

FontRef& usual_font() {
  static FontRef font;
  // The initializer of a static runs once, so the reset is registered once however often this is
  // called.
  static const bool registered = (on_reset([] { usual_font() = nullptr; }), true);
  (void)registered;
  return font;
}

}  // namespace

// Faces

Font::Face::Face() {
  static uint32_t made = 0;
  number = made++;
}

Font::Face* Font::Face::get(const std::string& file, float weight, float embolden, int place) {
  static auto& faces =
      *new std::map<std::tuple<std::string, int, float, float>, std::unique_ptr<Face>>;  // outlives all users
  const auto key = std::make_tuple(file, place, weight, embolden);
  // The key holds the weight as asked for, not as clamped, so two weights beyond the axis's range
  // make two faces.
  if (const auto known = faces.find(key); known != faces.end()) return known->second.get();

  hb_blob_t* content = file_content(file);
  unsigned size = 0;
  const char* bytes = hb_blob_get_data(content, &size);
  FT_Face ft = nullptr;
  // A failure is not stored among the faces, so null can come back for the same key again.
  if (size == 0 || FT_New_Memory_Face(library(), reinterpret_cast<const FT_Byte*>(bytes), size, place, &ft) != 0)
    return nullptr;
  std::unique_ptr<Face> face(new Face);
  face->file = file, face->weight = weight, face->embolden = embolden;
  face->_ft = ft;
  const bool weighted = weight > 0 && set_weight(ft, weight);
  // Metrics become shares of the font size: an ascender of 900 in 1000 units is 0.9, or 18 pixels
  // at size 20. The 1000 prevents a division by zero for fonts that give no units.
  const float units = ft->units_per_EM > 0 ? ft->units_per_EM : 1000;
  face->ascent = ft->ascender / units, face->descent = -ft->descender / units, face->line = ft->height / units;

  hb_face_t* shaped = hb_face_create(content, static_cast<unsigned>(place));
  face->_hb = hb_font_create(shaped);
  hb_font_set_scale(face->_hb, SHAPE_UNITS, SHAPE_UNITS);
  // HarfBuzz gets the weight only if FreeType accepted it, so a font without the axis stays plain
  // in both.
  if (weighted) {
    const hb_variation_t axis{HB_TAG('w', 'g', 'h', 't'), weight};
    hb_font_set_variations(face->_hb, &axis, 1);
  }
  // The font holds its own reference to this face, so only the local one ends here.
  hb_face_destroy(shaped);
  return faces.emplace(key, std::move(face)).first->second.get();
}

bool Font::Face::has(char32_t sign) const {
  const auto known = _has.find(sign);
  if (known != _has.end()) return known->second;
  // Misses are remembered as well as hits.
  return _has[sign] = _finds(sign);
}
bool Font::Face::_finds(char32_t sign) const { return FT_Get_Char_Index(_ft, sign) != 0; }

const std::vector<Font::Face::Shaped>& Font::Face::shape(std::string_view word, bool leftward) const {
  // Each direction has its own table, since the same word can give other glyphs or another order.
  auto& words = _words[leftward];
  std::string key(word);
  const auto known = words.find(key);
  if (known != words.end()) return known->second;
  // A full table is emptied as a whole. References returned earlier end with it, so a caller must
  // not keep one across another call.
  if (words.size() >= WORDS_KEPT) words.clear();
  return words.emplace(std::move(key), _shape(word, leftward)).first->second;
}

std::vector<Font::Face::Shaped> Font::Face::_shape(std::string_view word, bool leftward) const {
  static hb_buffer_t* const buffer = hb_buffer_create();
  hb_buffer_reset(buffer);
  hb_buffer_add_utf8(buffer, word.data(), static_cast<int>(word.size()), 0, static_cast<int>(word.size()));
  hb_buffer_set_direction(buffer, leftward ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  // Fills in only what is still unset, script and language, so the direction has to be set before.
  hb_buffer_guess_segment_properties(buffer);
  hb_shape(_hb, buffer, nullptr, 0);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
  std::vector<Shaped> glyphs(count);
  // Dividing by the scale gives shares of the font size, so one cached word serves all sizes:
  // 32768 units are 0.5, or 10 pixels at size 20. HarfBuzz counts y upward, hence the minus. The
  // cluster is a byte offset into the word.
  for (unsigned i = 0; i < count; ++i)
    glyphs[i] = {infos[i].codepoint, infos[i].cluster, float(places[i].x_advance) / SHAPE_UNITS,
                 Vec2(float(places[i].x_offset), -float(places[i].y_offset)) / SHAPE_UNITS};
  return glyphs;
}

Font::Face::Picture Font::Face::picture(uint32_t glyph, float pixels, float outline, float shift) const {
  Picture result;
  // The size is a state of the FreeType face, so it is set only when it differs from the last one.
  if (pixels != _pixels) {
    _pixels = pixels;
    // At 72 dots per inch a point is a pixel, and FreeType counts in 64ths: 16.5 pixels become
    // 1056.
    FT_Set_Char_Size(_ft, 0, static_cast<FT_F26Dot6>(std::lround(pixels * 64)), 72, 72);
  }
  // Hinting would bend the outlines to the pixel grid, while the shaped advances scale evenly with
  // the size.
  if (FT_Load_Glyph(_ft, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return result;
  if (_ft->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return result;
  if (embolden != 0) {
    const FT_Pos strength = std::lround(embolden * pixels * 64);
    FT_Outline_Embolden(&_ft->glyph->outline, strength);
    // Emboldening grows the outline to the right and upward; half of that is taken back to keep it
    // centred. A share of 0.05 at 20 pixels is 64 units, so it moves back by half a pixel.
    FT_Outline_Translate(&_ft->glyph->outline, -strength / 2, -strength / 2);
  }
  // Part of a pixel, such as 16 units for 0.25. It has to happen before the glyph is copied out of
  // the slot.
  FT_Outline_Translate(&_ft->glyph->outline, std::lround(shift * 64), 0);

  FT_Glyph drawn = nullptr;
  if (FT_Get_Glyph(_ft->glyph, &drawn) != 0) return result;
  if (outline > 0) {
    FT_Stroker_Set(stroker(), std::lround(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Keeps the outer border only, which is filled when rendered, so the picture covers the letter
    // as well as its rim. The old glyph is replaced.
    FT_Glyph_StrokeBorder(&drawn, stroker(), false, true);
  }
  // On success the bitmap takes the place of the glyph, on failure the glyph stays; either way
  // `drawn` is what has to be freed below.
  if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn);
    result.left = bitmap->left, result.top = bitmap->top;
    result.width = static_cast<int>(bitmap->bitmap.width), result.height = static_cast<int>(bitmap->bitmap.rows);
    result.cover.resize(size_t(result.width) * result.height);
    // Rows are copied one by one, since the pitch may be larger than the width.
    for (int y = 0; y < result.height; ++y)
      std::copy_n(bitmap->bitmap.buffer + y * bitmap->bitmap.pitch, result.width,
                  result.cover.data() + size_t(y) * result.width);
  }
  FT_Done_Glyph(drawn);
  return result;
}

// Fonts

FontRef Font::load(const std::string& path) {
  static std::map<std::string, FontRef> loaded;
  // Fonts that name each other as fallbacks would keep each other alive, so a reset cuts these
  // links.
  static const bool registered = (on_reset([] {
                                    for (auto& [file, font] : loaded) font->_fallbacks.clear();
                                  }),
                                  true);
  (void)registered;
  const std::string file = font_file(path);
  if (const auto known = loaded.find(file); known != loaded.end()) return known->second;
  Face* face = file_exists(file) ? Face::get(file, 0, 0) : nullptr;
  if (!face) return nullptr;
  FontRef font(new Font);
  font->_face = face;
  return loaded[file] = font;
}

FontRef Font::variation(const FontRef& base, float weight, float embolden, float spacing) {
  if (!base) return nullptr;
  FontRef font(new Font);
  const Face& from = *base->_face;
  // Weight 0 keeps the base's weight, while emboldening and spacing add up: 0.02 on a base with
  // 0.03 gives 0.05.
  font->_face = Face::get(from.file, weight > 0 ? weight : from.weight, from.embolden + embolden);
  font->_spacing = base->_spacing + spacing;
  font->_is_variation = true;
  return font;
}

FontRef Font::default_font() {
  FontRef& font = usual_font();
  if (!font) font = variation(load(USUAL_FONT), USUAL_WEIGHT);
  // The system is asked only if the usual font could not be had. If that fails too, the result is
  // null and the next call tries again.
  if (Face* stand_in = font ? nullptr : Face::of_system(U'a', USUAL_WEIGHT))
    font.reset(new Font), font->_face = stand_in;
  return font;
}

namespace {

// Goes depth first: all that lies below one fallback is searched before the next fallback. `depth`
// ends the search where fonts name each other in a circle.
const Font* search(const Font& font, char32_t sign, int depth) {
  if (font.has_glyph(sign)) return &font;
  for (const FontRef& next : font.fallbacks())
    if (const Font* found = next && depth > 0 ? search(*next, sign, depth - 1) : nullptr) return found;
  return nullptr;
}

const Font::Face* other_alphabet(char32_t sign, float weight) {
  static std::map<float, std::vector<const Font::Face*>> opened;
  const auto [faces, is_new] = opened.try_emplace(weight);
  // The files are opened once for each weight. One that fails stays in the list as null and is
  // skipped below.
  if (is_new)
    for (const char* path : ALPHABETS) faces->second.push_back(Font::Face::get(data_path(path), weight, 0));
  for (const Font::Face* face : faces->second)
    if (face && face->has(sign)) return face;
  return nullptr;
}

}  // namespace

const Font::Face& face_with(const Font& font, char32_t sign, const Font::Face* before) {
  if (font.has_glyph(sign)) return font.face();
  const auto of_system = [&] {
    // A face that served the character before is preferred, so neighbouring characters tend to
    // stay in one system font.
    return before && before->has(sign) ? before : Font::Face::of_system(sign, font.weight());
  };
  if (sign < SYMBOLS) {  // fonts for symbols have some letters too, but no whole alphabet
    if (const Font::Face* face = other_alphabet(sign, font.weight())) return *face;
    if (const Font::Face* face = of_system()) return *face;
  }
  constexpr int DEPTH = 3;  // fallbacks may name each other
  // Reached by symbols, and by letters found nowhere above. U+0416 tries the other alphabets
  // first, while U+2192 comes straight here.
  if (const Font* found = search(font, sign, DEPTH)) return found->face();
  const FontRef usual = Font::default_font();
  if (const Font* found = usual ? search(*usual, sign, DEPTH) : nullptr) return found->face();
  const Font::Face* face = of_system();
  // With no match at all the font's own face is returned, so the caller gets a face in any case.
  return face ? *face : font.face();
}

void Font::set_fallbacks(std::vector<FontRef> fonts) { _fallbacks = std::move(fonts); }
bool Font::has_glyph(char32_t sign) const { return _face->has(sign); }
float Font::weight() const { return _face->weight; }
float Font::ascent(float size) const { return _face->ascent * size; }
float Font::descent(float size) const { return _face->descent * size; }
float Font::line_height(float size) const { return _face->line * size; }
float Font::width(std::string_view text, float size) const { return measure(text, size).x; }

Vec2 Font::measure(std::string_view text, float size, float wrap_width) const {
  TextStyle style;
  // An empty owner makes a pointer that counts and deletes nothing, so the layout can use this
  // font without owning it.
  style.font = FontRef(std::shared_ptr<void>(), const_cast<Font*>(this));  // lives as long as this call
  style.size = size;
  TextLayout::Options options;
  options.width = wrap_width;
  options.wrap = wrap_width > 0 ? Wrap::words_or_letters : Wrap::none;
  return TextLayout(text, style, options).size();
}

}  // namespace qm
