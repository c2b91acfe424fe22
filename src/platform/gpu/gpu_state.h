#pragma once

#include <string>

#include "platform/gpu/gpu.h"

// What the graphics processor's objects and their context share behind gpu.h.
namespace platform {

struct OverlayTexture {
  kv_Ref<Bitmap> bitmap;  // null: white
  unsigned revision = 0, name = 0;
};

// What the context was last told, so that it is told only what changes.
struct GpuContext::State {
  kv_Ref<Window> window;
  void* context = nullptr;
  unsigned (*resetStatus)() = nullptr;

  // The back buffer; with anti-aliasing its samples are resolved into a second one before anybody reads it.
  unsigned framebuffer = 0, samples = 0, resolvedFramebuffer = 0, picture = 0;
  static constexpr int OWN_UNIT = TEXTURES;  // of these programs
  unsigned flip = 0, overlayProgram = 0;
  std::vector<OverlayTexture> overlayTextures;

  unsigned target = 0, boundFramebuffer = 0;
  int targetWidth = 0, targetHeight = 0;
  bool flipped = false;

  GpuProgram* program = nullptr;
  unsigned textures[TEXTURES] = {}, boundSamplers[TEXTURES] = {};  // the first unit is the active one
  unsigned array = 0;
  unsigned samplers[2][2][3] = {};
  Blend blend;
  bool scissorOn = false;
  Area scissor;
};

void forgetGpuErrors();
void checkGpu(const char* what, int width, int height);  // after a call that may run out of memory: throws when it did
unsigned linkProgram(const std::string& vertexText, const std::string& fragmentText);  // throws the compiler's message

}  // namespace platform
