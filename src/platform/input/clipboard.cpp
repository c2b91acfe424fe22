/*
 * Reads and writes the clipboard through SDL while its video part is running, and otherwise keeps
 * the text in a string of the program's own.
 */
#include "platform/input/clipboard.h"

#include <SDL.h>

namespace platform {

namespace {
std::string& withoutWindow = *new std::string;
}

std::string clipboardText() {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return withoutWindow;
  char* const text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void setClipboardText(const std::string& text) {
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
  else withoutWindow = text;
}

}  // namespace platform
