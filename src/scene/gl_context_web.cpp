#include "scene/gl_context.h"

namespace qm {
bool use_hidden_gl_context() { return false; }  // a page draws what it shows

bool links_beside() { return true; }

}  // namespace qm
