// An OpenGL context without a window or a display server, for hidden stages and tests.
#pragma once

namespace qm {

// Makes the context current; the first call creates it. False where the system has none.
bool use_hidden_gl_context();

// For tests: until it is false again, no program is linked and no picture read, as in a web page.
inline bool all_is_late = false;

// Whether programs are linked beside the main thread, as browsers do: asking for a result too early would block.
bool links_beside();
bool has_linked(unsigned program);  // true also where the system can't tell

// Grows when the GL context was lost, and all its objects with it.
inline int gl_contexts_gone = 0;

}  // namespace qm
