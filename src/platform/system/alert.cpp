/*
 * Draws a message and a button into one bitmap, shows it in a window of its own and handles events
 * until one of them is an answer. It blocks its caller meanwhile, and the events it takes from
 * SDL's queue reach nobody else.
 */
#include "platform/system/alert.h"

#include <SDL.h>

#include "platform/display/text_field.h"
#include "platform/trace.h"

namespace platform {

namespace {

constexpr Area WINDOW{0, 0, 640, 220}, BUTTON{240, 150, 160, 44};

// The text is centred by its height: 50 high in an area from 20 to 130, it starts at 50.
void drawText(Bitmap& picture, const std::string& text, const Area& area) {
  const auto field = kv_Make<TextField>();
  field->setFormat({.size = 18, .color = 0xFFFFFF});
  field->setMultiline(true);
  field->setWordWrap(true);
  field->setAutoSize(true);
  field->setText(text);
  field->setSize(area.width, area.height);
  picture.draw(*field->draw(), {.tx = double(area.x), .ty = area.y + (area.height - field->height()) / 2});
}

kv_Ref<Bitmap> drawAlert(const std::string& text, const std::string& button) {
  auto picture = kv_Make<Bitmap>(WINDOW.width, WINDOW.height, true, 0xFF202428);
  picture->fillRect(BUTTON, 0xFF3A6EA5);
  drawText(*picture, text, {30, 20, WINDOW.width - 60, 110});
  // The label starts 20 to the left of the button's middle, at 300, whatever its length.
  drawText(*picture, button, {BUTTON.x + BUTTON.width / 2 - 20, BUTTON.y, BUTTON.width / 2, BUTTON.height});
  return picture;
}

void show(SDL_Window* window, Bitmap& picture) {
  SDL_Surface* shown = SDL_GetWindowSurface(window);
  // This surface borrows the bitmap's memory, so freeing it leaves the pixels alone. The window's
  // surface belongs to the window and is not freed.
  SDL_Surface* source = SDL_CreateRGBSurfaceWithFormatFrom(picture.bytes().data(), WINDOW.width, WINDOW.height, 32,
                                                           WINDOW.width * 4, SDL_PIXELFORMAT_RGBA32);
  SDL_BlitSurface(source, nullptr, shown, nullptr);
  SDL_FreeSurface(source);
  SDL_UpdateWindowSurface(window);
}

bool isAnswer(const SDL_Event& event) {
  if (event.type == SDL_QUIT) return true;
  if (event.type == SDL_WINDOWEVENT) return event.window.event == SDL_WINDOWEVENT_CLOSE;
  if (event.type == SDL_KEYDOWN) return event.key.keysym.sym == SDLK_RETURN || event.key.keysym.sym == SDLK_ESCAPE;
  // Other events get here as well, but their coordinates count for nothing unless a mouse button
  // was released.
  const SDL_Point at{event.button.x, event.button.y};
  const SDL_Rect button{BUTTON.x, BUTTON.y, BUTTON.width, BUTTON.height};
  return event.type == SDL_MOUSEBUTTONUP && SDL_PointInRect(&at, &button);
}

}  // namespace

void alert(const std::string& text, const std::string& button) {
  // Comes first, so that the text is written even when no window can be shown.
  trace(text);
  const char* driver = SDL_GetCurrentVideoDriver();
  if (!driver || std::string_view(driver) == "offscreen") return;
  SDL_Window* window = SDL_CreateWindow("", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, WINDOW.width, WINDOW.height,
                                        SDL_WINDOW_ALWAYS_ON_TOP);
  if (!window) return;
  const auto picture = drawAlert(text, button);
  SDL_Event event{};
  // Painted again after each event that is no answer, so a window that was covered is restored. A
  // failed wait ends the loop too.
  do show(window, *picture);
  while (SDL_WaitEvent(&event) && !isAnswer(event));
  SDL_DestroyWindow(window);
}

}  // namespace platform
