#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "base/maths/geometry.h"
#include "render/color_palette.h"
#include "render/quad_stream.h"
#include "render/renderable.h"
#include "render/rendering_buffer.h"

class kv_Camera;
class kv_Context3DManager;
class kv_Context3DProxy;

// Draws textured quads in pixels of its target, x to the right and y down from the top-left corner; later ones cover
// earlier ones. Nothing is drawn at once: Flush draws the frame in few calls, each a run of quads.
//
// Under the blend modes Normal and AlphaAdditive, which are nearly all there is, a run holds whatever comes: up to
// eight textures, and any colours. Each quad has its tint, and the numbers of its texture and its colour, in its
// vertices. Other quads need a run for each texture; so does a colour that mixes alpha with other channels, which goes
// to the program as constants. Where the main processor draws, a choice for each pixel would cost more than a draw
// call: there every run has one texture.
class kv_Renderer2D final : public kv_IBase, public kv_IRenderer {
 public:
  // The context and the registry of GPU objects must be there.
  void Create(kv_Ref<kv_Context3DProxy> contextProxy, kv_Ref<kv_Camera> camera, int screenWidth, int screenHeight);
  void dispose() override;

  int ScreenWidth() const override { return m_screenWidth; }
  int ScreenHeight() const override { return m_screenHeight; }
  // Of the last flush: how often texture, colour or another state changed from one quad to the next. The graphics
  // processor gets far fewer calls.
  int DrawingCall() const { return m_drawingCall; }
  int RenderCount() const;  // quads taken by RenderUV since the last ClearScreen

  // Quads in a colour of no alpha are left out.
  bool AlphaCulling() const { return m_alphaCulling; }
  void setAlphaCulling(bool on) { m_alphaCulling = on; }
  // Until ClearScreen, for a picture that is read back with its alpha: else AlphaAdditive quads add none.
  void setExactAlpha() { m_exactAlpha = true; }

  void ClearScreen() override;  // forgets the quads; the picture stays
  void setScissorRectangle(const kv_Rectangle* area) override;
  const kv_Rectangle* ScissorRectangle() const override {
    return m_scissor < 0 ? nullptr : &m_scissors[std::size_t(m_scissor)];
  }

  // One quad that shows this window of the texture, as large as the window is in texels. False when there is no
  // texture or the window is empty.
  bool RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) override;
  // Repeats the texture over this size, if the sampler state repeats.
  bool RenderTiling(kv_TextureProxy* texture, int targetWidth, int targetHeight) override;
  void RenderSegment(kv_BatchRenderer* batch) override;
  void RenderCustom(const kv_RenderingBuffer&) override {}

  void FillRect(int x, int y, int width, int height, std::uint32_t argb, bool usingMatrixStack = false) override;
  void FillRectEx(int x, int y, int width, int height) override;  // in the current colour
  void RenderCircle(unsigned radius, std::uint32_t argb) override;

  // False when there was nothing to draw, or when textures are still coming back after a lost context.
  bool Flush() override;

 private:
  // What the quads of a run share, as far as drawables set it.
  struct State {
    platform::GpuTexture* texture = nullptr;
    std::uint32_t vars = 0;  // the sampler state word, which is never 0
    int program = 0, blend = 0, scissor = 0;
    bool operator==(const State&) const = default;
  };
  struct Run {
    std::array<kv_Ref<platform::GpuTexture>, platform::GpuContext::TEXTURES> textures;
    int textureCount = 0;
    platform::GpuVertexBuffer* vertices;
    const kv_ShaderVariant* variant;
    platform::Blend blend;
    int scissor, color;    // places in their lists; -1: none
    int palettePage = -1;  // -1: all its quads only tint
    int first, count;      // quads
    int record = -1;       // this one instead, which brings buffers of its own
  };
  struct Quad;
  struct Paint {
    std::uint32_t tint = 0xFFFFFFFF;
    int color = 0;  // its place in the palette; 0: none
    bool needsConstants = false;
    bool operator==(const Paint&) const = default;
  };

  // What RenderUV has no time for.
  [[gnu::noinline]] bool renderWindow(kv_TextureProxy* texture, double u0, double v0, double u1, double v1);
  bool renderOther(kv_TextureProxy* texture, const Quad& quad);
  Paint paintOf(const kv_ColorMatrix& color, const State& state);
  bool join(const State& state, const Paint& paint);
  bool share(const State& state, const Paint& paint);
  void openRun(const State& state, const Paint& paint);
  const kv_ShaderVariant* variantOf(int program, std::uint32_t vars);
  void closeRun();
  bool makeRoom();
  void clear();
  void draw(platform::GpuContext& context, const Run& run);
  void setVertexConstants(platform::GpuContext& context, int palettePage);
  std::optional<platform::Area> scissorArea(int scissor) const;

  void onContextDisposed();
  void onContextRecreated();
  void updateGeometry();

  // First what every quad looks at.
  State m_fast;               // the last quad's, while others may join it without a closer look
  std::uint32_t m_white = 0;  // channels that its program doesn't tint
  Paint m_lastPaint;
  int m_changes = 0;         // of state or colour
  std::uint64_t m_look = 0;  // of its vertices, beside the tint
  kv_Pair m_textureSize{};
  kv_QuadVertex *m_next = nullptr, *m_blockEnd = nullptr;

  State m_open, m_last;  // of the open run's first quad, and of the last one
  kv_QuadVertex* m_blockBegin = nullptr;
  int m_fullQuads = 0, m_tilingQuads = 0;
  bool m_isOpen = false;

  kv_QuadStream m_stream;
  std::vector<Run> m_runs;
  std::vector<kv_ColorMatrix> m_colors;  // that go to programs as constants
  kv_ColorPalette m_palette;
  std::vector<kv_RenderingBuffer> m_records;
  std::vector<kv_Rectangle> m_scissors;
  int m_scissor = -1;
  const kv_ShaderVariant *m_variant = nullptr, *m_boundVariant = nullptr;
  int m_variantProgram = 0;
  std::uint32_t m_variantVars = 0;

  kv_Ref<kv_Context3DProxy> m_contextProxy;
  kv_Ref<kv_Camera> m_camera;
  int m_screenWidth = 0, m_screenHeight = 0;
  int m_mostTextures = 1;  // that a run may hold
  kv_Matrix3D m_matVP;
  kv_Ref<kv_TextureProxy> m_blank, m_circle, m_nothing;
  bool m_alphaCulling = true, m_exactAlpha = false;
  int m_drawingCall = 0;
};
