#include <fontconfig/fontconfig.h>
#include <hb.h>

#include <map>
#include <memory>
#include <set>

#include "scene/font_face.h"

namespace qm {

namespace {

// The first call takes longer, because it reads the list of all fonts.
FcConfig* installed_fonts() {
  static const std::unique_ptr<FcConfig, void (*)(FcConfig*)> fonts(FcInitLoadConfigAndFonts(), FcConfigDestroy);
  return fonts.get();
}

Font::Face* ask_for_font(char32_t sign, float weight) {
  FcPattern* wanted = FcPatternCreate();
  FcCharSet* signs = FcCharSetCreate();
  FcCharSetAddChar(signs, sign);
  FcPatternAddCharSet(wanted, FC_CHARSET, signs);
  FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
  constexpr float REGULAR = 400;
  FcPatternAddDouble(wanted, FC_WEIGHT, FcWeightFromOpenTypeDouble(weight > 0 ? weight : REGULAR));
  FcPatternAddBool(wanted, FC_SCALABLE, true);
  FcPatternAddBool(wanted, FC_COLOR, false);
  FcConfigSubstitute(installed_fonts(), wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);

  Font::Face* face = nullptr;
  FcResult result;
  if (FcPattern* best = FcFontMatch(installed_fonts(), wanted, &result)) {
    FcChar8* file = nullptr;
    int place = 0;
    FcPatternGetInteger(best, FC_INDEX, 0, &place);
    constexpr int WITHOUT_STYLE = 0xFFFF;  // masks out a variable font's named style; `weight` replaces it
    if (FcPatternGetString(best, FC_FILE, 0, &file) == FcResultMatch)
      face = Font::Face::get(reinterpret_cast<const char*>(file), weight, 0, place & WITHOUT_STYLE);
    FcPatternDestroy(best);
  }
  FcCharSetDestroy(signs);
  FcPatternDestroy(wanted);
  return face && face->has(sign) ? face : nullptr;
}

}  // namespace

// The font found for one letter draws its whole script.
Font::Face* Font::Face::of_system(char32_t sign, float weight) {
  static std::map<std::pair<hb_script_t, float>, std::vector<Face*>> found;
  static std::set<std::pair<char32_t, float>> asked;
  std::vector<Face*>& faces = found[{hb_unicode_script(hb_unicode_funcs_get_default(), sign), weight}];
  for (Face* face : faces)
    if (face->has(sign)) return face;
  if (!asked.emplace(sign, weight).second) return nullptr;
  Face* face = ask_for_font(sign, weight);
  if (face) faces.push_back(face);
  return face;
}

}  // namespace qm
