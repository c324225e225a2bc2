#include <algorithm>
#include <map>
#include <memory>

#include "base/browser.h"
#include "base/text.h"
#include "scene/font_face.h"

namespace qm {

namespace {

constexpr float REGULAR_WEIGHT = 400;
constexpr std::string_view TO_THE_LEFT = "\u2067";  // tells the browser to draw right to left
constexpr char32_t EMOJI = 0x1F000, EMOJI_END = 0x20000;

// No page may read the system's fonts, but the browser draws with them. It draws whole words, since the letters of many
// scripts join: each glyph is the word up to one of its characters.
class BrowserFace : public Font::Face {
 public:
  explicit BrowserFace(float asked) { weight = asked; }

  Picture picture(uint32_t glyph, float pixels, float outline, float shift) const override {
    Picture result;
    int place[4];
    uint8_t* cover = qm_word_draw(_texts[glyph].c_str(), _css_weight(), pixels, outline, shift, place);
    result.left = place[0], result.top = place[1], result.width = place[2], result.height = place[3];
    result.cover.assign(cover, cover + size_t(result.width) * result.height);
    std::free(cover);
    return result;
  }

 protected:
  bool _finds(char32_t sign) const override { return sign < EMOJI || sign >= EMOJI_END; }  // emoji are in color

  std::vector<Shaped> _shape(std::string_view word, bool leftward) const override {
    std::vector<Shaped> glyphs;
    float before = 0;
    for (size_t at = 0; at < word.size();) {
      const size_t start = at;
      next_point(word, at);
      std::string text(leftward ? TO_THE_LEFT : "");
      text += word.substr(0, at);
      const auto width = static_cast<float>(qm_word_width(text.c_str(), _css_weight()));
      const auto [known, is_new] = _numbers.try_emplace(text, static_cast<uint32_t>(_texts.size()));
      if (is_new) _texts.push_back(text);
      glyphs.push_back(
          {known->second, static_cast<uint32_t>(start), width - before, {leftward ? 0 : -before, 0}, start > 0});
      before = width;
    }
    if (leftward) std::reverse(glyphs.begin(), glyphs.end());
    return glyphs;
  }

 private:
  int _css_weight() const { return static_cast<int>(weight > 0 ? weight : REGULAR_WEIGHT); }

  mutable std::vector<std::string> _texts;  // of each glyph
  mutable std::map<std::string, uint32_t> _numbers;
};

}  // namespace

Font::Face* Font::Face::of_system(char32_t sign, float weight) {
  static std::map<float, std::unique_ptr<BrowserFace>> faces;
  std::unique_ptr<BrowserFace>& face = faces[weight];
  if (!face) face = std::make_unique<BrowserFace>(weight);
  return face->has(sign) ? face.get() : nullptr;
}

}  // namespace qm
