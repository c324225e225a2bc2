/*
 * Passes text to and from SDL's clipboard; the program's own copy is read back only while SDL's
 * video part is not running.
 */
#include "scene/clipboard.h"

#include <SDL2/SDL.h>

namespace qm {

namespace {

std::string& own_text() {
  static std::string text;
  return text;
}
bool has_display() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

}  // namespace

void copy_to_clipboard(const std::string& text) {
  own_text() = text;
  if (has_display()) SDL_SetClipboardText(text.c_str());
}

std::string clipboard_text() {
  if (!has_display()) return own_text();
  char* text = SDL_GetClipboardText();
  const std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

}  // namespace qm
