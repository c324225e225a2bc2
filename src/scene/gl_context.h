// A place to draw without a window or a display server, for hidden stages and tests.
#pragma once

namespace qm {

// Makes it, once for the whole run, and makes it current. False where the system has none.
bool use_hidden_gl_context();

// A web page's browser links programs beside the main thread; asking for one too early would wait for it.
bool links_beside();
bool has_linked(unsigned program);  // where that can be told; else true

// Grows when the context that made all GL objects has gone, and they with it.
inline int gl_contexts_gone = 0;

}  // namespace qm
