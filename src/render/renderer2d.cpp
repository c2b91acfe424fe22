/*
 * Gathers quads into runs that each become one draw call. RenderUV writes a quad straight into the
 * mapped block when its state equals that of the last plain quad; otherwise renderOther works out
 * its paint and then joins the open run or opens another. Flush closes the last run, unmaps the
 * blocks and draws the runs in the order in which they were recorded. Runs refer to colours,
 * rectangles and batch records by index, so those lists may grow but not be reordered until clear
 * empties them together with the runs.
 */
#include "render/renderer2d.h"

#ifdef __SSE2__
#include <emmintrin.h>
#endif

#include <algorithm>
#include <bit>
#include <cstring>

#include "base/maths/numbers.h"
#include "platform/pictures/bitmap.h"
#include "render/batch_renderer.h"
#include "render/camera.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"
#include "render/shader_helper.h"
#include "render/texture_proxy.h"

// The size counts before the matrix is applied. uv0 belongs to the corner at the matrix origin,
// uv1 to the opposite one.
struct kv_Renderer2D::Quad {
  kv_Pair size, uv0, uv1;
};

namespace {

using Four [[gnu::vector_size(16)]] = float;
using Bits [[gnu::vector_size(16)]] = std::uint64_t;

// In a tint red is the lowest byte and alpha the highest.
constexpr std::uint32_t WHITE = 0xFFFFFFFF, ALPHA = 0xFF000000;
constexpr int BLANK_SIDE = 32, CIRCLE_SIDE = 256;
const kv_ColorMatrix SHAPE({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 0});

// Whether its quads may lie in one run with others, whatever their textures and colours.
constexpr bool isShared(int blend) { return blend == kv_BlendMode::Normal || blend == kv_BlendMode::AlphaAdditive; }

// The channels that a program leaves as they are, whatever the colour.
constexpr std::uint32_t untinted(int program) {
  // The mask is or-ed into a tint: 0x80402010 becomes 0x80FFFFFF under SIMPLE_ALPHA and WHITE
  // under SIMPLEST.
  return program == kv_Shader2DType::SIMPLEST ? WHITE : program == kv_Shader2DType::SIMPLE_ALPHA ? ~ALPHA : 0;
}

// The four factors as bytes. False when one of them is outside 0 to 1.
inline bool toBytes(kv_Pair redGreen, kv_Pair blueAlpha, std::uint32_t& tint) {
  // Added to 2^52, a number stands rounded in the lowest bits.
  const Bits rg = std::bit_cast<Bits>(redGreen * 255.0 + 0x1p52), ba = std::bit_cast<Bits>(blueAlpha * 255.0 + 0x1p52);
  // Lane 0 now holds red with blue 16 bits above it, lane 1 green with alpha. The exponent bits
  // lie higher and fall away when the lanes are cut to 32 bits.
  const Bits both = rg | ba << 16;
  const auto redBlue = std::uint32_t(both[0]), greenAlpha = std::uint32_t(both[1]);
  tint = redBlue | greenAlpha << 8;
  // A byte in range leaves the one above it empty. A factor of 1.2 gives 306, or 0x132, and its
  // bit 8 fails the test; a negative one borrows from 2^52 and sets the high bits.
  return ((redBlue | greenAlpha) & 0xFF00FF00) == 0;
}

// In the lower half of the result.
inline Four toFloats(kv_Pair numbers) {
#ifdef __SSE2__
  return _mm_cvtpd_ps(numbers);
#else
  return Four{float(numbers[0]), float(numbers[1])};
#endif
}

inline void writeQuad(kv_QuadVertex* to, const kv_Matrix3D& matrix, kv_Pair size, kv_Pair uv0, kv_Pair uv1,
                      std::uint64_t paint) {
  // The scaled axes are the quad's edges, so three additions give the other corners and no vertex
  // needs a matrix multiplication.
  const kv_Pair across = matrix.xAxis() * size[0], down = matrix.yAxis() * size[1];
  const kv_Pair leftTop = matrix.origin(), leftBottom = leftTop + down;
  const Four from = toFloats(uv0), until = toFloats(uv1);
  const auto write = [&](int corner, kv_Pair place, Four uv) {
    const Four numbers = __builtin_shufflevector(toFloats(place), uv, 0, 1, 4, 5);
    std::memcpy(&to[corner], &numbers, sizeof numbers);
    to[corner].paint = paint;
  };
  // The order is left bottom, left top, right top, right bottom. The index buffer of kv_QuadStream
  // is built on it, so both must change together.
  write(0, leftBottom, __builtin_shufflevector(from, until, 0, 5, 0, 0));
  write(1, leftTop, from);
  write(2, leftTop + across, __builtin_shufflevector(until, from, 0, 5, 0, 0));
  write(3, leftBottom + across, until);
}

kv_Ref<platform::Bitmap> disc(int side) {
  auto bitmap = kv_Make<platform::Bitmap>(side, side, true, 0);
  const double radius = side / 2.0;
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x) {
      // Coverage falls from 1 to 0 across one pixel at the rim. With a side of 256, a pixel centre
      // 127.5 from the middle gets alpha 255, one at 128 gets 127 and one at 128.5 gets 0.
      const double inside = radius - std::hypot(x + 0.5 - radius, y + 0.5 - radius) + 0.5;
      bitmap->setPixel(x, y, std::uint32_t(std::clamp(inside, 0.0, 1.0) * 255) << 24 | 0xFFFFFF);
    }
  return bitmap;
}

kv_Ref<kv_TextureProxy> textureOf(platform::GpuContext* context, const platform::Bitmap& bitmap) {
  auto texture =
      kv_Make<platform::GpuTexture>(context, bitmap.width(), bitmap.height(), platform::TextureFormat::Rgba8);
  texture->upload(bitmap);
  auto record = kv_Make<kv_TextureProxy>();
  record->Reset(texture, true, bitmap.width(), bitmap.height());
  return record;
}

}  // namespace

void kv_Renderer2D::Create(kv_Ref<kv_Context3DProxy> contextProxy, kv_Ref<kv_Camera> camera, int screenWidth,
                           int screenHeight) {
  m_contextProxy = std::move(contextProxy);
  m_camera = std::move(camera);
  m_screenWidth = screenWidth;
  m_screenHeight = screenHeight;
  m_camera->addEventListener<&kv_Renderer2D::updateGeometry>(kv_Camera::EVENT_FLUSH, this);
  m_contextProxy->addEventListener<&kv_Renderer2D::onContextDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED, this);
  m_contextProxy->addEventListener<&kv_Renderer2D::onContextRecreated>(kv_Context3DEvent::CONTEXT3D_RECREATED, this);
  updateGeometry();
  // The context may exist already, in which case no event would come to make the textures and the
  // stream.
  onContextRecreated();
}

void kv_Renderer2D::dispose() {
  if (m_camera) m_camera->removeEventListener<&kv_Renderer2D::updateGeometry>(kv_Camera::EVENT_FLUSH, this);
  if (m_contextProxy) {
    m_contextProxy->removeEventListener<&kv_Renderer2D::onContextDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED, this);
    m_contextProxy->removeEventListener<&kv_Renderer2D::onContextRecreated>(kv_Context3DEvent::CONTEXT3D_RECREATED,
                                                                            this);
  }
  onContextDisposed();
  m_camera = nullptr;
  m_contextProxy = nullptr;
  kv_IBase::dispose();
}

// The memory that quads are written to goes with the context.
void kv_Renderer2D::onContextDisposed() {
  // Runs and write pointers are dropped before the blocks that they point into.
  ClearScreen();
  m_stream.reset(nullptr);
  // The remembered variant was looked up for the old context. With 0 here, variantOf looks again
  // for any other vars.
  m_variantVars = 0;
  for (auto* record : {&m_blank, &m_circle, &m_nothing}) {
    if (*record) (*record)->dispose();
    *record = nullptr;
  }
}

void kv_Renderer2D::onContextRecreated() {
  // Clearing first lets this run from Create as well as on the event, with nothing left over from
  // an earlier context.
  onContextDisposed();
  platform::GpuContext* context = m_contextProxy->ActiveContext3D();
  if (!context) return;
  // The limit of textures in one run: in software each texture gets a run of its own.
  m_mostTextures = context->isSoftware() ? 1 : platform::GpuContext::TEXTURES;
  m_stream.reset(context);
  m_blank = textureOf(context, *kv_Make<platform::Bitmap>(BLANK_SIDE, BLANK_SIDE, true, WHITE));
  m_circle = textureOf(context, *disc(CIRCLE_SIDE));
  // One transparent pixel, bound in place of a texture that has died while its run still has
  // others to show.
  m_nothing = textureOf(context, *kv_Make<platform::Bitmap>(1, 1, true, 0));
}

void kv_Renderer2D::updateGeometry() {
  m_matVP = m_camera->ViewMatrix();
  // Moves the origin from the middle of the screen to its left top and turns y downwards. With an
  // identity view and 800 by 600 pixels, the point 0, 0 goes to -400, 300 before the projection.
  m_matVP.appendTranslation(-m_screenWidth / 2.0, -m_screenHeight / 2.0);
  m_matVP.appendScale(1, -1);
  m_matVP.append(qd_ShaderHelper::Matrix3DOrthoLH(m_screenWidth, m_screenHeight, 0, 2000));
}

// Quads of blocks already left are in m_fullQuads, those of the current one follow from the write
// pointer at four vertices each. Batches of RenderSegment do not move that pointer and are not
// counted.
int kv_Renderer2D::RenderCount() const { return m_fullQuads + int(m_next - m_blockBegin) / 4 - m_tilingQuads; }

void kv_Renderer2D::ClearScreen() {
  // Without a rectangle in force clear empties the whole list, whereas after a Flush the current
  // one lives on.
  m_scissor = -1;
  m_exactAlpha = false;
  clear();
}

void kv_Renderer2D::clear() {
  m_isOpen = false;
  m_fast = m_last = {};
  // Equal pointers count as a full block, so the next quad has to ask makeRoom for memory.
  m_next = m_blockEnd = m_blockBegin = nullptr;
  m_fullQuads = m_tilingQuads = m_changes = 0;
  m_runs.clear();
  m_colors.clear();
  m_palette.clear();
  m_records.clear();
  // The rectangle in force moves to the front and the rest are dropped. Number 3 becomes number 0
  // in a list of one; with -1 the list ends up empty.
  if (m_scissor >= 0) m_scissors[0] = m_scissors[std::size_t(m_scissor)], m_scissor = 0;
  m_scissors.resize(std::size_t(m_scissor + 1));
  m_stream.endFrame();
}

void kv_Renderer2D::setScissorRectangle(const kv_Rectangle* area) {
  const auto isSame = [&](int i) { return i < 0 ? !area : area && m_scissors[std::size_t(i)] == *area; };
  if (isSame(m_scissor)) return;
  // States compare rectangles by number. If A is drawn with, B is set but unused and A comes back,
  // taking A's old number lets the open run go on.
  if (m_isOpen && isSame(m_open.scissor)) {
    m_scissor = m_open.scissor;
  } else if (area) {
    m_scissor = int(m_scissors.size());
    // Appended and not overwritten, because earlier runs still refer to their own numbers.
    m_scissors.push_back(*area);
  } else {
    m_scissor = -1;
  }
}

// Thousands of quads a frame pass here: a comparison with the last one, four vertices, nothing else.
bool kv_Renderer2D::RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) {
  if (!texture) return false;
  const kv_Context3DManager* registry = kv_Context3DManager::INST;
  const kv_ColorMatrix& color = kv_ColorStack::Shown();
  std::uint32_t tint;
  // m_fast is empty unless the last quad was plain and its run is still open, so a match means
  // that m_look and m_white still hold. Empty windows, colours beyond a tint and an alpha byte of
  // 0 go the long way, where they are refused, given constants or culled.
  const bool joins = m_next != m_blockEnd && texture->base() == m_fast.texture &&
                     registry->CurrentVars() == m_fast.vars && registry->CurrentProgramType() == m_fast.program &&
                     kv_BlendStack::Current() == m_fast.blend && m_scissor == m_fast.scissor && u1 > u0 && v1 > v0 &&
                     color.isTint() && toBytes(color.redGreen(), color.blueAlpha(), tint) && tint > ~ALPHA;
  if (!joins) return renderWindow(texture, u0, v0, u1, v1);

  tint |= m_white;
  // A new tint costs no draw call here but counts as a change, and Flush reports the changes as
  // m_drawingCall.
  m_changes += tint != m_lastPaint.tint;
  m_lastPaint.tint = tint;
  const kv_Pair uv0{u0, v0}, uv1{u1, v1};
  writeQuad(m_next, kv_MatrixStack::Current(), m_textureSize * (uv1 - uv0), uv0, uv1, tint | m_look);
  m_next += 4;
  return true;
}

bool kv_Renderer2D::renderWindow(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) {
  const kv_Pair size{double(texture->width()), double(texture->height())}, uv0{u0, v0}, uv1{u1, v1};
  // A window from 0.25 to 0.75 across and 0 to 1 down a texture of 256 by 64 gives a quad of 128
  // by 64.
  return renderOther(texture, {size * (uv1 - uv0), uv0, uv1});
}

bool kv_Renderer2D::RenderTiling(kv_TextureProxy* texture, int targetWidth, int targetHeight) {
  if (!texture || !texture->base()) return false;
  const kv_Pair size{double(targetWidth), double(targetHeight)};
  const int before = RenderCount();
  // uv1 is the number of repeats: a target of 100 by 50 with a texture of 32 by 32 gives 3.125 and
  // 1.5625.
  const bool taken =
      renderOther(texture, {size, kv_Pair{}, size / kv_Pair{double(texture->width()), double(texture->height())}});
  // Taken as a difference, since a culled quad reports success without being written.
  m_tilingQuads += RenderCount() - before;
  return taken;
}

bool kv_Renderer2D::renderOther(kv_TextureProxy* texture, const Quad& quad) {
  kv_Context3DManager* registry = kv_Context3DManager::INST;
  const kv_ColorMatrix& color = kv_ColorStack::Shown();
  if (!registry || !texture->base()) return false;
  // An invisible quad counts as drawn; false is for what could not be.
  if (m_alphaCulling && color.getAlpha() <= 0) return true;
  // Written as a negation so that a size that is not a number fails too. Room is made before the
  // run is looked at, because a new block closes the open run.
  if (!(quad.size[0] > 0 && quad.size[1] > 0) || !makeRoom()) return false;

  // Must come before the state reads CurrentVars.
  registry->SetTextureFormat(*texture);
  const State state{texture->base(), registry->CurrentVars(), registry->CurrentProgramType(), kv_BlendStack::Current(),
                    m_scissor};
  const Paint paint = paintOf(color, state);
  if (state != m_last || (paint != m_lastPaint && state.program != kv_Shader2DType::EMBEDED_COLOR)) ++m_changes;
  m_last = state, m_lastPaint = paint;
  if (!join(state, paint)) openRun(state, paint);
  const bool isPlain = paint.color == 0 && !paint.needsConstants && state.program != kv_Shader2DType::EMBEDED_COLOR;
  // A quad that needs more than a tint leaves m_fast empty, so that the next one comes here again
  // and has its paint worked out anew.
  m_fast = isPlain ? state : State{};
  m_white = untinted(state.program);
  m_textureSize = kv_Pair{double(texture->width()), double(texture->height())};
  writeQuad(m_next, kv_MatrixStack::Current(), quad.size, quad.uv0, quad.uv1, paint.tint | m_look);
  m_next += 4;
  return true;
}

// Tries the cheapest form first: a tint in the vertices, then a tint with a palette colour, which
// needs a shared blend, and last a full matrix in program constants, which keeps the quad out of
// runs of any other colour.
kv_Renderer2D::Paint kv_Renderer2D::paintOf(const kv_ColorMatrix& color, const State& state) {
  Paint paint;
  const auto fades = [&] { return toBytes(kv_Pair{1, 1}, kv_Pair{1, color.getAlpha()}, paint.tint); };
  if (state.program == kv_Shader2DType::SIMPLEST) return paint;
  if (state.program == kv_Shader2DType::SIMPLE_ALPHA) {
    if (fades()) return paint;
  } else if (state.program == kv_Shader2DType::COLOR) {
    if (isShared(state.blend) && toBytes(kv_Pair{color.OR(), color.OG()}, kv_Pair{color.OB(), 1}, paint.tint))
      return paint.color = m_palette.find(SHAPE), paint;
  } else {
    if (color.isTint() && toBytes(color.redGreen(), color.blueAlpha(), paint.tint)) return paint;
    if (isShared(state.blend) && fades() && (paint.color = m_palette.find(color)) >= 0) return paint;
  }
  // Comparing with the last entry is enough for neighbours of equal colour to get one number, and
  // join goes by that number.
  if (m_colors.empty() || m_colors.back() != color) m_colors.push_back(color);
  // Starts afresh, because the attempts above may have left a partial tint or a failed palette
  // number in paint.
  return {WHITE, int(m_colors.size()) - 1, true};
}

bool kv_Renderer2D::makeRoom() {
  if (m_next != m_blockEnd) return true;
  // A run draws from one block, and its length is computed from m_next, so it must close before
  // the pointers move.
  closeRun();
  kv_QuadVertex* block = m_stream.nextBlock();
  // The pointers stay at the end of the full block, so the next quad tries again and RenderCount
  // stays right.
  if (!block) return false;
  m_fullQuads += int(m_next - m_blockBegin) / 4;
  m_next = m_blockBegin = block;
  m_blockEnd = block + 4 * kv_QuadStream::BLOCK_QUADS;
  return true;
}

bool kv_Renderer2D::join(const State& state, const Paint& paint) {
  if (!m_isOpen || state.vars != m_open.vars || state.scissor != m_open.scissor) return false;
  const Run& run = m_runs.back();
  // Constants hold for a whole draw call, so such a run takes quads of the same colour number and
  // the very same state.
  if (paint.needsConstants || run.color >= 0)
    return paint.needsConstants && paint.color == run.color && state == m_open;
  if (isShared(state.blend) && isShared(m_open.blend)) return share(state, paint);
  // The program need not match: without constants its effect is already in the tint. Each quad
  // brings its own tint, so colours may differ as well.
  return state.texture == m_open.texture && state.blend == m_open.blend;
}

// Gives the quad's texture and colour their numbers in the open run. False when there is no room for them.
bool kv_Renderer2D::share(const State& state, const Paint& paint) {
  Run& run = m_runs.back();
  // With a PAGE of 16, colour 35 would be entry 3 of page 2. Colour 0 is at home in any run and
  // leaves its page alone.
  const int page = paint.color > 0 ? paint.color / kv_ColorPalette::PAGE : run.palettePage;
  // A run can take on a page later but not change it. With exact alpha the blend factors tell the
  // two modes apart, so they cannot mix.
  if ((page != run.palettePage && run.palettePage >= 0) || (m_exactAlpha && state.blend != m_open.blend)) return false;
  const auto begin = run.textures.begin(), end = begin + run.textureCount;
  const auto place = std::find(begin, end, state.texture);
  // The search ended behind the last allowed slot. All refusals come before the first write, so
  // the run is unchanged when this returns false.
  if (place == run.textures.begin() + m_mostTextures) return false;
  if (place == end) *place = state.texture, ++run.textureCount;
  run.palettePage = page;

  const bool covers = state.blend == kv_BlendMode::Normal || m_exactAlpha;
  // Texture number, palette entry and cover flag take a byte each. Texture 2 with entry 3 that
  // covers gives 0x010302, which goes above the 32 bits of the tint.
  const int look = int(place - begin) | paint.color % kv_ColorPalette::PAGE << 8 | covers << 16;
  m_look = std::uint64_t(look) << 32;
  return true;
}

void kv_Renderer2D::openRun(const State& state, const Paint& paint) {
  closeRun();
  Run& run = m_runs.emplace_back();
  run.vertices = m_stream.block();
  run.blend = kv_BlendMode::factors(state.blend);
  run.scissor = state.scissor;
  run.color = paint.needsConstants ? paint.color : -1;
  // The quad that opens the run is not written yet, so m_next stands at its place.
  run.first = int(m_next - m_blockBegin) / 4;
  m_isOpen = true;
  m_open = state;
  if (!paint.needsConstants && isShared(state.blend)) {
    // Cannot be refused, as the run has neither textures nor a page yet. m_open must be set
    // before, because share compares blends with it.
    share(state, paint);
    run.blend.source = platform::BlendFactor::One;  // the program has multiplied by alpha
    // One factor now serves both shared modes, and the cover flag of each quad tells the program
    // which is meant.
    if (!m_exactAlpha) run.blend.destination = run.blend.alphaDestination = platform::BlendFactor::OneMinusSourceAlpha;
  } else {
    run.textures[0] = state.texture, run.textureCount = 1;
    m_look = 0;
  }
}

// Mostly that of the run before.
const kv_ShaderVariant* kv_Renderer2D::variantOf(int program, std::uint32_t vars) {
  if (program != m_variantProgram || vars != m_variantVars)
    m_variant = &kv_Context3DManager::INST->Programs()[std::size_t(program)]->DeviceProgram(vars);
  m_variantProgram = program;
  m_variantVars = vars;
  return m_variant;
}

void kv_Renderer2D::closeRun() {
  // Emptied even when no run is open, or RenderUV would write on into a run whose length is
  // already fixed.
  m_fast = {};
  if (!std::exchange(m_isOpen, false)) return;
  Run& run = m_runs.back();
  run.count = int(m_next - m_blockBegin) / 4 - run.first;
  // Chosen at the end because any later quad may have brought the run its palette page. Runs with
  // constants keep their own program, except that BASIC stands in for EMBEDED_COLOR.
  int program = kv_IProgram3D::TINT;
  if (run.color >= 0)
    program = m_open.program == kv_Shader2DType::EMBEDED_COLOR ? kv_Shader2DType::BASIC : m_open.program;
  else if (isShared(m_open.blend))
    program = run.palettePage < 0 ? kv_IProgram3D::SHARED_TINT : kv_IProgram3D::SHARED_COLOR;
  run.variant = variantOf(program, m_open.vars);
}

bool kv_Renderer2D::Flush() {
  closeRun();
  kv_Context3DManager* registry = kv_Context3DManager::INST;
  // What was recorded is dropped, not kept for a later Flush.
  if (!registry || registry->IsRecoveringBuffer()) {
    ClearScreen();
    return false;
  }
  m_drawingCall = m_changes;
  platform::GpuContext* context = m_contextProxy ? m_contextProxy->ActiveContext3D() : nullptr;
  const bool any = context && !m_runs.empty();
  if (any) {
    m_stream.endWriting();
    // Other code may have set a program since the last frame, so the first run must set its own.
    m_boundVariant = nullptr;
    for (const Run& run : m_runs) draw(*context, run);
  }
  clear();
  return any;
}

void kv_Renderer2D::draw(platform::GpuContext& context, const Run& run) {
  if (run.record >= 0) {
    // The batch sets its own program and constants, so the next run cannot rely on what was bound.
    m_boundVariant = nullptr;
    return m_records[std::size_t(run.record)].Render(context);
  }
  const kv_ShaderVariant& variant = *run.variant;
  // A run with one dead texture has nothing to show. With several, the dead one is replaced below,
  // which keeps the numbers in the vertices valid.
  if (!variant.deviceProgram || (run.textureCount == 1 && !run.textures[0]->isLive())) return;
  // Runs without a palette share the same vertex constants and can skip this when the variant
  // repeats; a palette page may differ from run to run.
  if (m_boundVariant != &variant || run.palettePage >= 0) {
    context.setProgram(variant.deviceProgram.get());
    setVertexConstants(context, run.palettePage);
    m_boundVariant = &variant;
  }
  if (run.color >= 0) variant.program->setColorConstants(context, m_colors[std::size_t(run.color)]);
  if (const auto area = scissorArea(run.scissor)) context.setScissor(*area);
  else context.setNoScissor();
  context.setBlend(run.blend);
  for (int i = 0; i < run.textureCount; ++i) {
    platform::GpuTexture* const texture = run.textures[std::size_t(i)].get();
    context.setTexture(texture->isLive() ? texture : m_nothing->base(), variant.sampler, i);
  }
  // Six indices and two triangles a quad: a run of 3 quads from quad 10 starts at index 60 and
  // draws 6 triangles.
  context.drawTriangles(*run.vertices, *m_stream.indices(), run.first * 6, run.count * 2);
}

void kv_Renderer2D::setVertexConstants(platform::GpuContext& context, int palettePage) {
  const auto place = kv_VertexConstants(m_matVP);
  if (palettePage < 0) return context.setVertexConstants(place);
  // The colours of the page follow the matrix directly, and what is sent ends where they end.
  std::array<float, place.size() + kv_ColorPalette::PAGE_NUMBERS> constants;
  const auto colors = std::ranges::copy(place, constants.begin()).out;
  context.setVertexConstants({constants.begin(), std::ranges::copy(m_palette.page(palettePage), colors).out});
}

// In whole pixels of the target.
std::optional<platform::Area> kv_Renderer2D::scissorArea(int scissor) const {
  if (scissor < 0) return std::nullopt;
  const kv_Rectangle target{0, 0, double(m_screenWidth), double(m_screenHeight)};
  const kv_Rectangle visible = m_scissors[std::size_t(scissor)].intersection(target);
  const int left = int(kv_Round(visible.left())), top = int(kv_Round(visible.top()));
  // Edges are rounded, not the width, so that neighbouring areas meet without a gap. From 10.4 to
  // 20.6 gives 10 to 21, a width of 11.
  return platform::Area{left, top, int(kv_Round(visible.right())) - left, int(kv_Round(visible.bottom())) - top};
}

void kv_Renderer2D::RenderSegment(kv_BatchRenderer* batch) {
  const kv_Context3DManager* registry = kv_Context3DManager::INST;
  const kv_ColorMatrix& color = kv_ColorStack::Shown();
  if (!batch || !registry || registry->CurrentProgramType() != kv_Shader2DType::BASIC) return;
  if (m_alphaCulling && color.getAlpha() <= 0) return;
  for (const kv_BatchRenderer::Buffer& buffer : batch->listBuffer()) {
    if (buffer.quads.iRendering() == 0) continue;
    if (!buffer.texture || !buffer.texture->base()) {
      platform::trace("RenderSegment is null");
      continue;
    }
    // Keeps the drawing order: quads before the batch stay in their run, those after it open
    // another.
    closeRun();
    kv_RenderingBuffer& record = m_records.emplace_back();
    const std::uint32_t vars = kv_Context3DVars::WithFormat(registry->CurrentVars(), buffer.texture->formatVars());
    record.m_Program3D = &registry->CurrentProgram()->DeviceProgram(vars);
    record.m_Texture = buffer.texture;
    record.m_VB = buffer.quads.VB();
    record.m_IB = buffer.quads.IB();
    record.m_numTrianglesIB = buffer.quads.iRendering() * 2;
    record.m_blend = kv_BlendStack::Current();
    // Combined now, for the stacks will have moved on by the time of Flush.
    record.m_MVP.combine(kv_MatrixStack::Current(), m_matVP);
    record.m_ColorMatrix_FC0 = color;
    record.m_pScissorRectangle = scissorArea(m_scissor);
    // Stored as a number because m_records may move in memory as it grows.
    m_runs.emplace_back().record = int(m_records.size()) - 1;
    // With m_last empty, the next quad counts as a change even if it looks like the one before the
    // batch.
    ++m_changes, m_last = {};
  }
}

void kv_Renderer2D::FillRect(int x, int y, int width, int height, std::uint32_t argb, bool usingMatrixStack) {
  // Without the stack these are screen coordinates, so a rectangle that begins beyond the right or
  // lower edge cannot be seen.
  if (!usingMatrixStack && (x >= m_screenWidth || y >= m_screenHeight)) return;
  const kv_Pushed pushed;
  if (!usingMatrixStack) kv_MatrixStack::Current().identity();
  kv_ColorStack::Current().concatToColor(argb);
  FillRectEx(x, y, width, height);
}

void kv_Renderer2D::FillRectEx(int x, int y, int width, int height) {
  if (width <= 0 || height <= 0) return;
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependTranslation(x, y);
  // Prepended after the translation, so that x and y are not scaled. A width of 100 gives 3.125,
  // which makes 100 of the texture's 32 pixels again.
  kv_MatrixStack::Current().prependScale(double(width) / BLANK_SIDE, double(height) / BLANK_SIDE);
  RenderUV(m_blank.get(), 0, 0, 1, 1);
}

void kv_Renderer2D::RenderCircle(unsigned radius, std::uint32_t argb) {
  const kv_Pushed pushed;
  // Puts the middle of the disc on the current origin. A radius of 64 then scales the 256 pixels
  // by 0.5 to a width of 128.
  kv_MatrixStack::Current().prependTranslation(-double(radius), -double(radius));
  kv_MatrixStack::Current().prependScale(radius * 2.0 / CIRCLE_SIDE, radius * 2.0 / CIRCLE_SIDE);
  kv_ColorStack::Current().concatToColor(argb);
  RenderUV(m_circle.get(), 0, 0, 1, 1);
}
