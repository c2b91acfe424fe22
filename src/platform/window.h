#pragma once

#include <string>

#include "objects/ref.h"

namespace platform {

// The program's window, or without a display (SDL_VIDEODRIVER=offscreen) a surface that nobody sees.
class Window final : public kv_IBase {
 public:
  Window(const std::string& title, int width, int height);  // throws when there is neither
  void dispose() override;

  int width() const;  // of the drawing surface, in pixels
  int height() const;
  void* handle() const { return m_handle; }  // for this room

 private:
  ~Window() override;
  void close();
  void* m_handle = nullptr;
};

enum class Cursor { Arrow, Crosshair, Hand, Move, Busy, Text };
void showCursor(Cursor shape);  // one of the system's; nothing where that has none

}  // namespace platform
