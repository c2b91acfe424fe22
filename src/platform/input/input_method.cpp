/*
 * Compares each wish with the last one and tells SDL only what has changed: text input on or off,
 * the caret's place, a composition given up.
 */
#include "platform/input/input_method.h"

#include <SDL.h>

namespace platform {

void InputMethod::follow(const std::optional<Wish>& wish) {
  if (!wish) {
    if (SDL_IsTextInputActive()) SDL_StopTextInput();  // else it would take the game's keys
    *this = {};
    return;
  }
  if (!m_isOn || wish->caret != m_last.caret) {
    const SDL_Rect caret{wish->caret.x, wish->caret.y, wish->caret.width, wish->caret.height};
    SDL_SetTextInputRect(&caret);
  }
  if (m_last.isComposing && !wish->isComposing) SDL_ClearComposition();
  if (!std::exchange(m_isOn, true)) SDL_StartTextInput();
  m_last = *wish;
}

bool InputMethod::hasKeyboardClosed() {
  if (!m_isOn || !SDL_HasScreenKeyboardSupport()) return false;
  const bool isShown = SDL_IsScreenKeyboardShown(SDL_GL_GetCurrentWindow());
  // Only the step from shown to hidden counts, so one closing is reported once.
  return std::exchange(m_wasKeyboardShown, isShown) && !isShown;
}

}  // namespace platform
