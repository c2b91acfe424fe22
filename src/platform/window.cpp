#include "platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

#include "platform/gpu/gpu.h"
#include "platform/gpu/gpu_switch.h"
#include "platform/input/input.h"
#include "platform/loop.h"
#include "platform/system/facts.h"

namespace platform {

namespace {

void deliver() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    Input::receive(event);
    switch (event.type) {
      case SDL_QUIT:
        exit(0);
        break;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) setActive(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) setActive(false);
        break;
      case SDL_RENDER_DEVICE_RESET:  // phones take the context away while the program is in the background
        if (GpuContext::current()) GpuContext::current()->lose();
        break;
    }
  }
  Input::received();
}

void wait(int maxMs) { SDL_WaitEventTimeout(nullptr, maxMs); }

void wake() {
  SDL_Event event{};
  event.type = SDL_USEREVENT;
  SDL_PushEvent(&event);
}

[[noreturn]] void failWithoutDisplay() { throw std::runtime_error(std::string("no display: ") + SDL_GetError()); }

// Once, and never ended: that would unload the drivers, which is slow and loses what they still hold.
void startVideo() {
  if (SDL_WasInit(SDL_INIT_VIDEO)) return;
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");  // else the driver is started through GLX first, for nothing
  SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the press that brings the window to the front counts
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) failWithoutDisplay();  // it forgets the attributes set before
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  // SDL would go on without one, and nobody would see the client.
  if (!SDL_getenv("SDL_VIDEODRIVER") && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen")
    throw std::runtime_error(
        "no display: neither DISPLAY nor WAYLAND_DISPLAY leads to one (SDL_VIDEODRIVER=offscreen goes without)");
}

// A surface that nobody sees has none, so tests keep the standard one.
void noteDotsPerInch(SDL_Window* window) {
  float dots = 0;
  if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dots, nullptr, nullptr) != 0 || !(dots > 0)) return;
  Facts known = facts();
  known.dotsPerInch = dots;
  setFacts(std::move(known));
}

constexpr WindowEvents events{deliver, wait, wake};

}  // namespace

Window::Window(const std::string& title, int width, int height) {
  startVideo();
  const bool isBlind = BlindGpu::isOn();
  if (!isBlind && SDL_GL_LoadLibrary(nullptr) != 0) failWithoutDisplay();
  m_handle = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                              SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE | (isBlind ? 0 : SDL_WINDOW_OPENGL));
  if (!m_handle) throw std::runtime_error(std::string("no window: ") + SDL_GetError());
  noteDotsPerInch(static_cast<SDL_Window*>(m_handle));
  setWindowEvents(&events);
}

Window::~Window() { close(); }

void Window::dispose() {
  close();
  kv_IBase::dispose();
}

void Window::close() {
  if (!m_handle) return;
  if (GpuContext::current()) GpuContext::current()->dispose();
  setWindowEvents(nullptr);
  SDL_DestroyWindow(static_cast<SDL_Window*>(std::exchange(m_handle, nullptr)));
}

int Window::width() const {
  int width = 0;
  if (m_handle) SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(m_handle), &width, nullptr);
  return width;
}

int Window::height() const {
  int height = 0;
  if (m_handle) SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(m_handle), nullptr, &height);
  return height;
}

Area pictureIn(int windowWidth, int windowHeight, int stageWidth, int stageHeight) {
  if (stageWidth <= 0 || stageHeight <= 0) return {};
  const double scale = std::min(double(windowWidth) / stageWidth, double(windowHeight) / stageHeight);
  const int width = int(std::lround(stageWidth * scale)), height = int(std::lround(stageHeight * scale));
  return {(windowWidth - width) / 2, (windowHeight - height) / 2, width, height};
}

void showCursor(Cursor shape) {
  static constexpr std::array ids{SDL_SYSTEM_CURSOR_ARROW,   SDL_SYSTEM_CURSOR_CROSSHAIR, SDL_SYSTEM_CURSOR_HAND,
                                  SDL_SYSTEM_CURSOR_SIZEALL, SDL_SYSTEM_CURSOR_WAITARROW, SDL_SYSTEM_CURSOR_IBEAM};
  static std::array<SDL_Cursor*, ids.size()> made{};  // kept, like the video that they belong to
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  SDL_Cursor*& cursor = made[std::size_t(shape)];
  if (!cursor) cursor = SDL_CreateSystemCursor(ids[std::size_t(shape)]);
  if (cursor) SDL_SetCursor(cursor);
}

}  // namespace platform
