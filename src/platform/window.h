#pragma once

#include <string>

#include "objects/ref.h"
#include "platform/pictures/bitmap.h"

namespace platform {

// The program's window, or without a display (SDL_VIDEODRIVER=offscreen) a surface that nobody sees. The player may
// resize it.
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

// Where the stage's picture lies in a window of this size: as large as fits, in the middle.
Area pictureIn(int windowWidth, int windowHeight, int stageWidth, int stageHeight);

enum class Cursor { Arrow, Crosshair, Hand, Move, Busy, Text };
void showCursor(Cursor shape);  // one of the system's; nothing where that has none

}  // namespace platform
