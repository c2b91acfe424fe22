/*
 * Runs an OpenGL ES context for a window and draws into a back buffer of its own. The context
 * keeps a record of what is bound and set, so that repeated settings cost no GL call; whatever
 * binds something past that record has to bring it up to date. Choosing a target only notes it and
 * sets the viewport, and the next clear or draw binds it. GpuLayer creates contexts in later turns
 * of the loop, and when one reports its loss, it makes the next, tells the client and then
 * disposes of the old one.
 */
#include "platform/gpu/gpu.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <SDL_opengles2.h>

#include <algorithm>
#include <stdexcept>

#include "platform/gpu/gpu_state.h"
#include "platform/gpu/gpu_switch.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "platform/window.h"

namespace platform {

namespace {

// Owns nothing: the constructor sets it, and dispose() clears it unless a newer context has taken
// its place.
GpuContext* currentContext = nullptr;

// The enumerator is the index, so the table must keep the order of BlendFactor: DestinationColor
// is 4 and gives GL_DST_COLOR.
GLenum factor(BlendFactor factor) {
  constexpr GLenum factors[] = {
      GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_DST_COLOR, GL_ONE_MINUS_SRC_COLOR};
  return factors[int(factor)];
}

// Leaves the framebuffer bound, so that what is attached next goes to it. The caller has to record
// the binding.
GLuint newFramebuffer() {
  GLuint name = 0;
  glGenFramebuffers(1, &name);
  glBindFramebuffer(GL_FRAMEBUFFER, name);
  return name;
}

}  // namespace

// --- The context ---

GpuContext* GpuContext::current() { return currentContext; }

GpuContext::GpuContext(kv_Ref<Window> window) : m_isBlind(BlindGpu::isOn()), m_state(std::make_unique<State>()) {
  auto* handle = static_cast<SDL_Window*>(window->handle());
  m_state->context = handle && !m_isBlind ? SDL_GL_CreateContext(handle) : nullptr;
  // Thrown before currentContext is touched, so a failed attempt leaves the older context in use.
  if (!m_state->context && !m_isBlind) throw std::runtime_error(std::string("no GPU context: ") + SDL_GetError());
  m_stage = {0, 0, window->width(), window->height()};
  m_state->window = std::move(window);
  // Marked directly and not through lose(), whose callback would have the layer create yet another
  // context.
  if (currentContext) currentContext->m_lost = true;
  currentContext = this;
  if (m_isBlind) return;
  m_state->resetStatus = reinterpret_cast<GLenum (*)()>(SDL_GL_GetProcAddress("glGetGraphicsResetStatus"));
  // Blending stays on for good. One and Zero simply replace the pixel, and they are also the
  // defaults of Blend.
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ZERO);
}

GpuContext::~GpuContext() { dispose(); }

// May run again from the destructor after an explicit call, so what it releases is set to null.
// The GL context goes before the window that it was made for.
void GpuContext::dispose() {
  m_lost = true;
  m_onLost = nullptr;
  m_askOverlay = nullptr;
  if (currentContext == this) currentContext = nullptr;
  if (m_state->context) SDL_GL_DeleteContext(std::exchange(m_state->context, nullptr));
  m_state->window = nullptr;
  kv_IBase::dispose();
}

// Reports once, however often it is called. GL objects are not released here; the layer disposes
// of this context when its successor has arrived.
void GpuContext::lose() {
  if (m_lost) return;
  m_lost = true;
  m_onLost();
}

bool GpuContext::isSoftware() const {
  if (isIdle()) return false;
  const auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  // The name is searched, not compared, since drivers add details such as versions to it.
  const std::string_view renderer = name ? name : "";
  return std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader"},
                             [&](const char* known) { return renderer.find(known) != renderer.npos; });
}

// GL ignores the name 0 when deleting, so this also works before the first back buffer and without
// multisampling.
void GpuContext::releaseBackBuffer() {
  const GLuint framebuffers[] = {m_state->framebuffer, m_state->resolvedFramebuffer};
  glDeleteFramebuffers(2, framebuffers);
  glDeleteRenderbuffers(1, &m_state->samples);
  glDeleteTextures(1, &m_state->picture);
  m_state->framebuffer = m_state->samples = m_state->resolvedFramebuffer = m_state->picture = 0;
  m_state->boundFramebuffer = 0;
}

void GpuContext::configureBackBuffer(int width, int height, int antiAlias) {
  if (m_lost) return;
  m_width = width;
  m_height = height;
  if (m_isBlind) return;
  forgetGpuErrors();
  releaseBackBuffer();
  GLint most = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &most);
  // With 16 asked for and 4 possible, 4 are used; with 0, drawing goes straight into the picture's
  // texture. Otherwise it goes into the renderbuffer, and the texture receives the result when
  // resolved() copies it.
  const int samples = std::min(antiAlias, int(most));
  if (samples > 0) {
    m_state->framebuffer = newFramebuffer();
    glGenRenderbuffers(1, &m_state->samples);
    glBindRenderbuffer(GL_RENDERBUFFER, m_state->samples);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_state->samples);
  }
  // The framebuffer that gets the texture: the second one with multisampling, else the only one.
  GLuint& last = samples > 0 ? m_state->resolvedFramebuffer : m_state->framebuffer;
  last = m_state->boundFramebuffer = newFramebuffer();
  glGenTextures(1, &m_state->picture);
  // A unit of its own, so that the record of textures bound for drawing stays true.
  glActiveTexture(GL_TEXTURE0 + State::OWN_UNIT);
  glBindTexture(GL_TEXTURE_2D, m_state->picture);
  // Mesa copies rows as they are into a window whose bytes stand in the same order, else it computes each pixel.
  if (samples == 0 && isSoftware() && SDL_GL_ExtensionSupported("GL_EXT_texture_format_BGRA8888"))
    glTexImage2D(GL_TEXTURE_2D, 0, GL_BGRA_EXT, width, height, 0, GL_BGRA_EXT, GL_UNSIGNED_BYTE, nullptr);
  else glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
  // Unit 0 has to be active between calls, as setTexture() relies on it for place 0.
  glActiveTexture(GL_TEXTURE0);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_state->picture, 0);
  const bool complete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  // The old framebuffer may have been the target, and its name is gone; this also sets the
  // viewport to the new size.
  renderToBackBuffer();
  checkGpu("no back buffer of", width, height);
  if (!complete) throw std::runtime_error("no back buffer of this kind");
}

// Reading back or creating a back buffer can leave another framebuffer bound, so each clear and
// draw comes through here first.
void GpuContext::bindTarget() {
  if (m_state->boundFramebuffer == m_state->target) return;
  glBindFramebuffer(GL_FRAMEBUFFER, m_state->boundFramebuffer = m_state->target);
}

void GpuContext::renderTo(GpuTexture& target) {
  if (isIdle() || !target.isLive()) return;
  setTarget(target.framebuffer(), target.m_width, target.m_height);
}

void GpuContext::renderToBackBuffer() {
  if (isIdle()) return;
  setTarget(m_state->framebuffer, m_width, m_height);
}

// The viewport belongs to the context, not to a framebuffer, so it can be set before the target is
// bound.
void GpuContext::setTarget(unsigned framebuffer, int width, int height) {
  m_state->target = framebuffer;
  glViewport(0, 0, m_state->targetWidth = width, m_state->targetHeight = height);
}

void GpuContext::clear(double red, double green, double blue, double alpha) {
  if (isIdle()) return;
  bindTarget();
  // glClear() obeys the scissor, but the whole target is to be cleared. The record stays untouched
  // because the test is switched on again below.
  if (m_state->scissorOn) glDisable(GL_SCISSOR_TEST);
  glClearColor(float(red), float(green), float(blue), float(alpha));
  glClear(GL_COLOR_BUFFER_BIT);
  if (m_state->scissorOn) glEnable(GL_SCISSOR_TEST);
  m_state->flipped = false;
}

// The framebuffer to read the back buffer from.
unsigned GpuContext::resolved() {
  // Multisampled pixels cannot be read directly, so a blit merges them into the second framebuffer
  // first. It leaves different framebuffers bound for reading and drawing, so the caller has to
  // bind one for both and record it. The scissor must be off, since it would cut the copy.
  if (!m_state->resolvedFramebuffer) return m_state->framebuffer;
  glBindFramebuffer(GL_READ_FRAMEBUFFER, m_state->framebuffer);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_state->resolvedFramebuffer);
  glBlitFramebuffer(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  return m_state->resolvedFramebuffer;
}

void GpuContext::readBackBuffer(Bitmap& into) {
  if (isIdle()) return;
  if (into.width() != m_width || into.height() != m_height) throw std::invalid_argument("not the back buffer's size");
  const bool scissor = m_state->scissorOn;
  setNoScissor();
  glBindFramebuffer(GL_FRAMEBUFFER, m_state->boundFramebuffer = resolved());
  glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, into.bytes().data());
  // The area outlived setNoScissor() in the record; only the flag was cleared, so this call is not
  // taken for a repetition.
  if (scissor) setScissor(m_state->scissor);
}

void GpuContext::setBlend(const Blend& blend) {
  if (isIdle() || m_state->blend == blend) return;
  m_state->blend = blend;
  glBlendFuncSeparate(factor(blend.source), factor(blend.destination), factor(blend.alphaSource),
                      factor(blend.alphaDestination));
}

void GpuContext::setScissor(const Area& area) {
  if (isIdle() || (m_state->scissorOn && m_state->scissor == area)) return;
  if (!m_state->scissorOn) glEnable(GL_SCISSOR_TEST);
  m_state->scissorOn = true;
  m_state->scissor = area;
  // GL refuses negative sizes. As 0 they let nothing through, which is what an empty area means.
  glScissor(area.x, area.y, std::max(area.width, 0), std::max(area.height, 0));
}

void GpuContext::setNoScissor() {
  if (isIdle() || !m_state->scissorOn) return;
  m_state->scissorOn = false;
  glDisable(GL_SCISSOR_TEST);
}

void GpuContext::setProgram(GpuProgram* program) {
  // A program that is no longer live counts as none, so its name is not used.
  if (program && !program->isLive()) program = nullptr;
  if (isIdle() || m_state->program == program) return;
  m_state->program = program;
  glUseProgram(program ? program->m_name : 0);
}

void GpuContext::setVertexConstants(std::span<const float> numbers) {
  GpuProgram* program = isIdle() ? nullptr : m_state->program;
  if (!program || program->m_vertexConstants < 0) return;
  // Kept with the program because GL stores uniforms there: they survive a change to another
  // program and back.
  auto& last = program->m_lastVertexConstants;
  if (numbers.size() == last.size()) {
    if (std::ranges::equal(numbers, last)) return;
    std::ranges::copy(numbers, last.begin());
  }
  // GL counts registers of four numbers, so 16 numbers are 4 registers.
  glUniform4fv(program->m_vertexConstants, GLsizei(numbers.size() / 4), numbers.data());
}

void GpuContext::setFragmentConstants(std::span<const float> numbers) {
  GpuProgram* program = isIdle() ? nullptr : m_state->program;
  if (!program || program->m_fragmentConstants < 0) return;
  glUniform4fv(program->m_fragmentConstants, GLsizei(numbers.size() / 4), numbers.data());
}

void GpuContext::setTexture(GpuTexture* texture, const Sampler& sampler, int place) {
  if (isIdle()) return;
  const GLuint name = texture && texture->isLive() ? texture->m_name : 0;
  // `bound` refers to the record itself, so the assignment in the bind call updates it.
  if (GLuint& bound = m_state->textures[place]; bound != name) {
    if (place > 0) glActiveTexture(GLenum(GL_TEXTURE0 + place));
    glBindTexture(GL_TEXTURE_2D, bound = name);
    if (place > 0) glActiveTexture(GL_TEXTURE0);
  }

  // One sampler object for each combination, made at first use. It overrides the settings of the
  // texture, so the same texture can be drawn smoothly in one call and with hard pixels in the
  // next.
  GLuint& wanted = m_state->samplers[sampler.linear][sampler.repeat][sampler.mipmap];
  // The first test matters: a sampler that is not made yet is 0, which could equal a place that
  // has none bound, and it would never be created.
  if (wanted && wanted == m_state->boundSamplers[place]) return;
  if (!wanted) {
    // The first index is the filter within a level, the second the choice of levels: linear with
    // Mipmap::Nearest gives GL_LINEAR_MIPMAP_NEAREST. Magnifying knows no levels.
    constexpr GLint smaller[2][3] = {{GL_NEAREST, GL_NEAREST_MIPMAP_NEAREST, GL_NEAREST_MIPMAP_LINEAR},
                                     {GL_LINEAR, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR}};
    const GLint wrap = sampler.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glGenSamplers(1, &wanted);
    glSamplerParameteri(wanted, GL_TEXTURE_WRAP_S, wrap);
    glSamplerParameteri(wanted, GL_TEXTURE_WRAP_T, wrap);
    glSamplerParameteri(wanted, GL_TEXTURE_MIN_FILTER, smaller[sampler.linear][sampler.mipmap]);
    glSamplerParameteri(wanted, GL_TEXTURE_MAG_FILTER, sampler.linear ? GL_LINEAR : GL_NEAREST);
  }
  glBindSampler(GLuint(place), m_state->boundSamplers[place] = wanted);
}

void GpuContext::drawTriangles(GpuVertexBuffer& vertices, GpuIndexBuffer& indices, int firstIndex, int triangles) {
  if (isIdle() || !vertices.isLive() || !indices.isLive()) return;
  // While WindowDrawing is off, only draws to the back buffer are dropped; those into textures
  // still happen, as their content may be used later.
  if (!WindowDrawing::isOn() && m_state->target == m_state->framebuffer) return;
  bindTarget();
  if (m_state->array != vertices.m_array) glBindVertexArray(m_state->array = vertices.m_array);
  // The index buffer is part of the vertex array's state, so it is remembered for each vertex
  // buffer and must be bound after its array.
  if (vertices.m_indices != indices.m_serial) glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.m_name);
  vertices.m_indices = indices.m_serial;
  // GL wants the start in bytes, and an index has two: firstIndex 6 starts at byte 12, and 2
  // triangles take 6 indices.
  glDrawElements(GL_TRIANGLES, triangles * 3, GL_UNSIGNED_SHORT,
                 reinterpret_cast<const void*>(std::intptr_t(firstIndex) * 2));
  m_state->flipped = false;
}

// --- The layer ---

GpuLayer::GpuLayer(kv_Ref<Window> window)
    : m_window(std::move(window)), m_stage{0, 0, m_window->width(), m_window->height()} {
  m_again.onTimer = {this, [this] { create(); }};
}

void GpuLayer::dispose() {
  m_again.stop();
  if (m_context) m_context->dispose();
  m_context = nullptr;
  m_created = nullptr;
  kv_IBase::dispose();
}

void GpuLayer::requestContext(kv_Call<> created) {
  // True only for a first request after endFrame() has already asked for a context. A client that
  // asks again gets a new one.
  const bool isOverlays = !std::exchange(m_created, std::move(created)) && m_isAsked;
  if (!isOverlays) return createLater();
  // The context that the overlay has asked for serves. One that is still on its way tells by itself.
  if (m_isComing) return;
  // Tells only if nothing has changed by then; a context that is coming or has replaced this one
  // is announced by create().
  const kv_Call<> later{this, [this, had = m_context] {
                          if (!m_isComing && m_context == had) m_created();
                        }};
  post([later] { later(); });
}

void GpuLayer::endFrame() {
  // If the client has presented in this frame, the overlay was shown with it. The flag is cleared
  // for the next frame.
  if (m_context && std::exchange(m_context->m_hasPresented, false)) return;
  Overlay overlay;
  askOverlay(overlay);
  // An overlay that has just become empty still needs one more picture, or the old one would stay
  // in the window.
  if (overlay.empty() && !m_isOverlayShown) return;
  if (!m_isAsked) createLater();
  auto* const window = static_cast<SDL_Window*>(m_window->handle());
  // Phones end a program that draws in the background.
  if (!m_context || m_context->isDisposed() || SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED) return;
  m_context->present();
  // This picture was not the client's. A flag left set would make the next endFrame() return
  // early.
  m_context->m_hasPresented = false;
}

void GpuLayer::moveTo(int x, int y) {
  m_stage.x = x;
  m_stage.y = y;
  if (m_context) m_context->m_stage = m_stage;
}

void GpuLayer::createLater() {
  // Set before the call is posted, so that further frames do not ask again while the context is on
  // its way.
  m_isAsked = m_isComing = true;
  const kv_Call<> later{this, [this] { create(); }};
  post([later] { later(); });
}

void GpuLayer::create() {
  kv_Ref<GpuContext> arrived;
  try {
    arrived = kv_Make<GpuContext>(m_window);
    arrived->m_onLost = {this, [this] { createLater(); }};
    // Noted at every flip, whoever caused it, so endFrame() knows whether the window still shows
    // an overlay.
    arrived->m_askOverlay = {this, [this](Overlay& overlay) {
                               askOverlay(overlay);
                               m_isOverlayShown = !overlay.empty();
                             }};
  } catch (const std::exception& error) {
    trace(error.what());
    // Only with an earlier context is it tried again, and m_isComing stays true meanwhile. A first
    // attempt that fails goes on with null, so the client still hears of it.
    if (m_context) {  // the driver may still be starting again
      m_again.reset();
      m_again.start();
      return;
    }
  }
  m_isComing = false;
  // The new context is in place before the client is told, so context() already gives it. The old
  // one goes last, since memory mapped from it must stay writable until the client has been told.
  const kv_Ref<GpuContext> old = std::exchange(m_context, arrived);
  if (m_context) m_context->m_stage = m_stage;
  m_created();
  if (old) old->dispose();
}

}  // namespace platform
