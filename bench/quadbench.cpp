// The client's renderer among those that quadbench compares. Its folder is given to CMake: -DQUADBENCH=FOLDER
#include "quadbench.h"

#include <span>

#include "platform/loop.h"
#include "platform/window.h"
#include "render/camera.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"

// Also serves as the title of the window in qb_open.
const char qb_program[] = "client";

namespace {
// Set by qb_open and used without a check by qb_draw and qb_present, so qb_open has to run first.
platform::GpuContext* context;
kv_IRenderer* renderer;
kv_TextureProxy* textures[QB_PAGES];

// The program ends without a tear-down, so what it makes stays.
template <class T>
T* keep(const kv_Ref<T>& made) {
  // The reference on the heap is never deleted, so the object outlives the function that made it,
  // and the plain pointer stays valid until the program ends.
  return (new kv_Ref<T>(made))->get();
}
}  // namespace

void qb_open(int width, int height, const uint32_t* const pages[QB_PAGES]) {
  const auto layer = kv_Make<platform::GpuLayer>(kv_Make<platform::Window>(qb_program, width, height));
  const kv_Ref<kv_Context3DProxy> proxy = keep(kv_Make<kv_Context3DProxy>(layer, width, height));
  while (!proxy->isValid()) platform::turn(5);
  // Can only be asked for after the loop above, which turns the main loop until the proxy has a
  // valid context.
  context = proxy->ActiveContext3D();
  keep(kv_Make<kv_Context3DManager>(proxy));
  auto* renderer2d = keep(kv_Make<kv_Renderer2D>());
  renderer2d->Create(proxy, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}), width,
                     height);
  renderer = renderer2d;
  for (int i = 0; i < QB_PAGES; ++i) {
    const auto texture =
        kv_Make<platform::GpuTexture>(context, QB_PAGE_SIZE, QB_PAGE_SIZE, platform::TextureFormat::Rgba8);
    // Each pixel is one 32-bit word whose bytes are taken in the order of memory as red, green,
    // blue and alpha, hence 4 bytes for each pixel.
    texture->upload({reinterpret_cast<const std::uint8_t*>(pages[i]), QB_PAGE_SIZE * QB_PAGE_SIZE * 4});
    textures[i] = keep(kv_Make<kv_TextureProxy>());
    textures[i]->Reset(texture, false, QB_PAGE_SIZE, QB_PAGE_SIZE);
  }
}

// Each quad as a drawable does it: its own place and colour on the stacks, drawn, and off again.
void qb_draw(const qb_quad* quads, int count) {
  // The source's edges are in texels and the colours run from 0 to 255; these factors bring both
  // to the range from 0 to 1 that the calls below are given.
  constexpr double CELL = 64, TEXEL = 1.0 / int(QB_PAGE_SIZE), BYTE = 1 / 255.0;
  context->clear();
  for (const qb_quad& quad : std::span(quads, size_t(count))) {
    const auto& m = quad.matrix;
    const auto& [left, top, right, bottom] = quad.source;
    const auto& [red, green, blue, alpha] = quad.colour;
    // Scales a cell of 64 by 64 and puts its centre at m[4], m[5]. With m = {128, 0, 0, 32, 300,
    // 200} the axes become (2, 0) and (0, 0.5) and the origin (300 - 64, 200 - 16) = (236, 184),
    // so the cell's middle (32, 32) lands on (236 + 64, 184 + 16) = (300, 200).
    const kv_Matrix3D place(kv_Pair{m[0] / CELL, m[1] / CELL}, kv_Pair{m[2] / CELL, m[3] / CELL},
                            kv_Pair{m[4] - (m[0] + m[2]) / 2, m[5] - (m[1] + m[3]) / 2});
    // Lives for one pass of the loop: its end takes place and colour off the stacks, so that no
    // quad inherits those of the one before.
    const kv_Pushed pushed(place, kv_ColorMatrix::tint(red * BYTE, green * BYTE, blue * BYTE, alpha * BYTE));
    renderer->RenderUV(textures[quad.page], left * TEXEL, top * TEXEL, right * TEXEL, bottom * TEXEL);
  }
  // Has to precede the flip, or quads that the renderer still holds back would miss this frame.
  renderer->Flush();
  context->flip();
}

void qb_present(void) { context->present(); }
