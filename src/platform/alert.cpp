/*
 * Traces the text, then shows it in an SDL error box whose single button answers both Return and
 * Escape; the call blocks until the box is closed.
 */
#include "platform/alert.h"

#include <SDL.h>

#include "platform/trace.h"

namespace platform {

void alert(const std::string& text, const std::string& button) {
  trace(text);
  const SDL_MessageBoxButtonData buttons[] = {
      {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT | SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, button.c_str()}};
  const SDL_MessageBoxData box{SDL_MESSAGEBOX_ERROR, SDL_GL_GetCurrentWindow(), "", text.c_str(), 1, buttons, nullptr};
  int pressed = 0;
  SDL_ShowMessageBox(&box, &pressed);
}

}  // namespace platform
