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

constexpr int SHAPE_UNITS = 1 << 16;  // a size in the shaper's whole numbers
constexpr size_t WORDS_KEPT = 8192;   // of each face
constexpr const char* USUAL_FONT = "assets/fonts/Exo2-Variable.ttf";
constexpr float USUAL_WEIGHT = 500;
// What has signs that the usual font lacks, or stands in for it.
constexpr const char* LAST_RESORT[] = {"assets/fonts/Exo2-Medium.ttf",
                                       "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"};

FT_Library library() {
  static const FT_Library made = [] {
    FT_Library fresh = nullptr;
    FT_Init_FreeType(&fresh);
    return fresh;
  }();
  return made;
}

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
    values[i] = axis.def;
    if (axis.tag != WEIGHT_AXIS) continue;
    values[i] = std::clamp(static_cast<FT_Fixed>(weight * 65536), axis.minimum, axis.maximum);
    found = true;
  }
  FT_Done_MM_Var(library(), axes);
  return found && FT_Set_Var_Design_Coordinates(face, static_cast<FT_UInt>(values.size()), values.data()) == 0;
}

const std::string& file_content(const std::string& file) {
  static std::map<std::string, std::string> read;
  const auto known = read.find(file);
  return known != read.end() ? known->second : read.emplace(file, read_file(file)).first->second;
}

std::string font_file(const std::string& path) { return !path.empty() && path[0] == '/' ? path : data_path(path); }

FontRef& usual_font() {
  static FontRef font;
  static const bool registered = (on_reset([] { usual_font() = nullptr; }), true);
  (void)registered;
  return font;
}

}  // namespace

// Faces

Font::Face* Font::Face::get(const std::string& file, float weight, float embolden) {
  static auto& faces =
      *new std::map<std::tuple<std::string, float, float>, std::unique_ptr<Face>>;  // outlives all users
  const auto key = std::make_tuple(file, weight, embolden);
  if (const auto known = faces.find(key); known != faces.end()) return known->second.get();

  const std::string& content = file_content(file);
  FT_Face ft = nullptr;
  if (content.empty() || FT_New_Memory_Face(library(), reinterpret_cast<const FT_Byte*>(content.data()),
                                            static_cast<FT_Long>(content.size()), 0, &ft) != 0)
    return nullptr;
  std::unique_ptr<Face> face(new Face);
  face->file = file, face->weight = weight, face->embolden = embolden;
  face->number = static_cast<uint32_t>(faces.size());
  face->_ft = ft;
  const bool weighted = weight > 0 && set_weight(ft, weight);
  const float units = ft->units_per_EM > 0 ? ft->units_per_EM : 1000;
  face->ascent = ft->ascender / units, face->descent = -ft->descender / units, face->line = ft->height / units;

  hb_blob_t* blob =
      hb_blob_create(content.data(), static_cast<unsigned>(content.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* shaped = hb_face_create(blob, 0);
  face->_hb = hb_font_create(shaped);
  hb_font_set_scale(face->_hb, SHAPE_UNITS, SHAPE_UNITS);
  if (weighted) {
    const hb_variation_t axis{HB_TAG('w', 'g', 'h', 't'), weight};
    hb_font_set_variations(face->_hb, &axis, 1);
  }
  hb_face_destroy(shaped);
  hb_blob_destroy(blob);
  return faces.emplace(key, std::move(face)).first->second.get();
}

bool Font::Face::has(char32_t sign) const {
  const auto known = _has.find(sign);
  if (known != _has.end()) return known->second;
  return _has[sign] = FT_Get_Char_Index(_ft, sign) != 0;
}

const std::vector<Font::Face::Shaped>& Font::Face::shape(std::string_view word) const {
  std::string key(word);
  const auto known = _words.find(key);
  if (known != _words.end()) return known->second;
  if (_words.size() >= WORDS_KEPT) _words.clear();

  static hb_buffer_t* const buffer = hb_buffer_create();
  hb_buffer_reset(buffer);
  hb_buffer_add_utf8(buffer, word.data(), static_cast<int>(word.size()), 0, static_cast<int>(word.size()));
  hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
  hb_buffer_guess_segment_properties(buffer);
  hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
  hb_shape(_hb, buffer, nullptr, 0);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
  std::vector<Shaped> glyphs(count);
  for (unsigned i = 0; i < count; ++i)
    glyphs[i] = {infos[i].codepoint, infos[i].cluster, float(places[i].x_advance) / SHAPE_UNITS,
                 Vec2(float(places[i].x_offset), -float(places[i].y_offset)) / SHAPE_UNITS};
  return _words.emplace(std::move(key), std::move(glyphs)).first->second;
}

Font::Face::Picture Font::Face::picture(uint32_t glyph, float pixels, float outline, float shift) const {
  Picture result;
  if (pixels != _pixels) {
    _pixels = pixels;
    FT_Set_Char_Size(_ft, 0, static_cast<FT_F26Dot6>(std::lround(pixels * 64)), 72, 72);
  }
  if (FT_Load_Glyph(_ft, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return result;
  if (_ft->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return result;
  if (embolden != 0) {
    const FT_Pos strength = std::lround(embolden * pixels * 64);
    FT_Outline_Embolden(&_ft->glyph->outline, strength);
    FT_Outline_Translate(&_ft->glyph->outline, -strength / 2, -strength / 2);
  }
  FT_Outline_Translate(&_ft->glyph->outline, std::lround(shift * 64), 0);

  FT_Glyph drawn = nullptr;
  if (FT_Get_Glyph(_ft->glyph, &drawn) != 0) return result;
  if (outline > 0) {
    FT_Stroker_Set(stroker(), std::lround(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&drawn, stroker(), false, true);
  }
  if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
    const auto* bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn);
    result.left = bitmap->left, result.top = bitmap->top;
    result.width = static_cast<int>(bitmap->bitmap.width), result.height = static_cast<int>(bitmap->bitmap.rows);
    result.cover.resize(size_t(result.width) * result.height);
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
  font->_face = Face::get(from.file, weight > 0 ? weight : from.weight, from.embolden + embolden);
  font->_spacing = base->_spacing + spacing;
  font->_is_variation = true;
  return font;
}

FontRef Font::default_font() {
  FontRef& font = usual_font();
  if (!font) font = variation(load(USUAL_FONT), USUAL_WEIGHT);
  for (const char* path : LAST_RESORT)
    if (!font) font = load(path);
  return font;
}

namespace {

const Font* search(const Font& font, char32_t sign, int depth) {
  if (font.has_glyph(sign)) return &font;
  for (const FontRef& next : font.fallbacks())
    if (const Font* found = next && depth > 0 ? search(*next, sign, depth - 1) : nullptr) return found;
  return nullptr;
}

}  // namespace

const Font& font_with(const Font& font, char32_t sign) {
  constexpr int DEPTH = 3;  // fallbacks may name each other
  if (const Font* found = search(font, sign, DEPTH)) return *found;
  const FontRef usual = Font::default_font();
  if (const Font* found = usual ? search(*usual, sign, DEPTH) : nullptr) return *found;
  for (const char* path : LAST_RESORT) {
    const FontRef last = Font::load(path);
    if (last && last->has_glyph(sign)) return *last;
  }
  return font;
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
  style.font = FontRef(std::shared_ptr<void>(), const_cast<Font*>(this));  // lives as long as this call
  style.size = size;
  TextLayout::Options options;
  options.width = wrap_width;
  options.wrap = wrap_width > 0 ? Wrap::words_or_letters : Wrap::none;
  return TextLayout(text, style, options).size();
}

}  // namespace qm
