#include <GLES3/gl3.h>
#include <SDL.h>

#include <algorithm>

#include "platform/gpu/gpu_state.h"
#include "platform/gpu/gpu_switch.h"
#include "platform/window.h"

// How the back buffer and the overlay reach the window.
namespace platform {

namespace {

// Draws the texture of its own unit upside down over the whole viewport. A blit would do the same, but drivers that
// compile at run time keep only the programs of the application from one run to the next.
constexpr const char* flipVertices =
    "#version 300 es\n"
    "out highp vec2 v0;\n"
    "void main() {\n"
    "v0 = vec2(gl_VertexID & 1, gl_VertexID >> 1);\n"
    "gl_Position = vec4(v0.x * 2.0 - 1.0, 1.0 - v0.y * 2.0, 0, 1);\n"
    "}";
// With less than highp the main processor would convert each texel to a short number and back.
constexpr const char* flipFragments =
    "#version 300 es\n"
    "uniform highp sampler2D s0;\n"
    "in highp vec2 v0;\n"
    "out highp vec4 oc;\n"
    "void main() { oc = texture(s0, v0); }";

// From the stage to the window's framebuffer, whose first row is the bottom.
Area inWindow(const Area& area, const Area& stage, const Window& window) {
  const int height = window.height();
  const Area picture = pictureIn(window.width(), height, stage.width, stage.height);
  const auto across = [&](int x) {
    return picture.x + int(std::int64_t(x) * picture.width / std::max(stage.width, 1));
  };
  const auto up = [&](int y) {
    return height - picture.y - int(std::int64_t(y) * picture.height / std::max(stage.height, 1));
  };
  const int left = across(area.x), bottom = up(area.y + area.height);
  return {left, bottom, across(area.x + area.width) - left, up(area.y) - bottom};
}

void drawFlipped(GLuint texture, int width, int height, const Area& to) {
  glBindTexture(GL_TEXTURE_2D, texture);
  for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
  for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, to.width != width || to.height != height ? GL_LINEAR : GL_NEAREST);
  glViewport(to.x, to.y, to.width, to.height);
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

}  // namespace

void GpuContext::useFlipProgram() {
  if (m_state->flip) return glUseProgram(m_state->flip);
  glUseProgram(m_state->flip = linkProgram(flipVertices, flipFragments));
  glUniform1i(glGetUniformLocation(m_state->flip, "s0"), State::OWN_UNIT);
}

void GpuContext::flip() {
  if (isIdle()) return;
  const Window& window = *m_state->window;
  const Area back = inWindow({m_stage.x, m_stage.y, m_width, m_height}, m_stage, window);
  setNoScissor();
  resolved();
  glBindFramebuffer(GL_FRAMEBUFFER, m_state->boundFramebuffer = 0);
  if (back != Area{0, 0, window.width(), window.height()}) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  useFlipProgram();
  glBindVertexArray(m_state->array = 0);
  glActiveTexture(GL_TEXTURE0 + State::OWN_UNIT);
  glDisable(GL_BLEND);
  if (m_state->picture) drawFlipped(m_state->picture, m_width, m_height, back);
  glEnable(GL_BLEND);
  drawOverlay();
  glActiveTexture(GL_TEXTURE0);
  glViewport(0, 0, m_state->targetWidth, m_state->targetHeight);
  glUseProgram(m_state->program ? m_state->program->m_name : 0);
  m_state->flipped = true;
}

void GpuContext::present() {
  if (m_lost) return;
  m_hasPresented = true;
  if (m_isBlind || !WindowDrawing::isOn()) return;
  if (!m_state->flipped) flip();
  SDL_GL_SwapWindow(static_cast<SDL_Window*>(m_state->window->handle()));
  m_state->flipped = false;
  if (m_state->resetStatus && m_state->resetStatus() != GL_NO_ERROR) lose();
}

kv_Ref<Bitmap> GpuContext::readWindow() {
  if (isIdle()) return nullptr;
  const int width = m_state->window->width(), height = m_state->window->height();
  const auto row = std::size_t(width) * 4;
  Pixels picture{width, height, false, std::vector<std::uint8_t>(row * std::size_t(height))};
  const std::span bytes(picture.bytes);
  glBindFramebuffer(GL_FRAMEBUFFER, m_state->boundFramebuffer = 0);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
  // The lowest row came first.
  for (std::size_t top = 0, bottom = bytes.size() - row; top < bottom; top += row, bottom -= row)
    std::ranges::swap_ranges(bytes.subspan(top, row), bytes.subspan(bottom, row));
  for (std::size_t alpha = 3; alpha < bytes.size(); alpha += 4) bytes[alpha] = 255;
  return kv_Make<Bitmap>(std::move(picture));
}

}  // namespace platform
