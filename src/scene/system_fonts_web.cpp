#include "scene/font_face.h"

namespace qm {

Font::Face* Font::Face::of_system(char32_t, float) { return nullptr; }  // a page cannot read them

}  // namespace qm
