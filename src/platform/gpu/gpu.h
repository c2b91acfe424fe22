#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "objects/call.h"
#include "objects/ref.h"
#include "platform/gpu/overlay.h"
#include "platform/loop.h"
#include "platform/pictures/bitmap.h"

// The graphics processor: OpenGL ES 3.0 behind objects that know when their context was lost.
//
// All drawing goes into framebuffers of our own whose row 0 is the top: back buffer, render targets, scissor, uploads
// and read-back agree, and the picture is flipped once, at present. For this, vertex programs negate clip y.
namespace platform {

class GpuContext;
class Window;

// Whatever is made on a context. After a loss its calls do nothing, and isLive() is false for good.
class GpuObject : public kv_IBase {
 public:
  void dispose() override;
  bool isLive() const;  // never on a blind context

 protected:
  explicit GpuObject(GpuContext* context) : m_context(context) {}
  virtual void destroy() = 0;  // called once, and only while the context lives; destructors call dispose()
  kv_Ref<GpuContext> m_context;
};

enum class TextureFormat : std::uint8_t {
  Rgba8,
  Rgba4,       // 4 bits a channel: large render targets
  Compressed,  // ETC2, without and with alpha
  CompressedAlpha,
};

// Of a whole texture, as it is uploaded.
std::size_t textureBytes(TextureFormat format, int width, int height);

class GpuTexture final : public GpuObject {
 public:
  // Holds nothing of use before the first upload. Throws when it cannot be had.
  GpuTexture(GpuContext* context, int width, int height, TextureFormat format);
  int width() const { return m_width; }
  int height() const { return m_height; }
  TextureFormat format() const { return m_format; }

  // The picture comes to the top-left corner; what it does not cover becomes 0.
  void upload(const Bitmap& bitmap);
  // A picture into a part, the rest stays. Throws when it does not fit, or when the texture is compressed.
  void upload(const Pixels& picture, int x, int y);
  // All of it in its own format: pixels as bytes R, G, B, A, or compressed blocks. Throws when the size is wrong.
  void upload(std::span<const std::uint8_t> bytes);
  // A copy, nothing after a loss. Compressed textures cannot be read.
  kv_Ref<Bitmap> read() const;

 private:
  friend class GpuContext;
  ~GpuTexture() override { dispose(); }
  void destroy() override;
  unsigned framebuffer() const;
  void write(const Area& area, std::span<const std::uint8_t> bytes);
  int m_width, m_height;
  TextureFormat m_format;
  unsigned m_name = 0;
  mutable unsigned m_framebuffer = 0;
};

struct VertexAttribute {
  enum Kind : std::uint8_t { Floats, Bytes, ColorBytes };  // of colours, 0 to 255 arrive as 0 to 1
  int location, count, offset;                             // offset in bytes
  Kind kind = Floats;
};

class GpuBuffer : public GpuObject {
 public:
  std::size_t size() const { return m_size; }
  void upload(std::span<const std::byte> bytes, std::size_t offset = 0);  // throws when it does not fit
  // The whole buffer to write into, never to read from, without waiting for draws that still use it: see GpuFence.
  // Null after a loss. What was mapped before a loss stays writable until "context created" has been delivered.
  void* map();
  void unmap();

 protected:
  friend class GpuContext;
  GpuBuffer(GpuContext* context, std::size_t size);
  void destroy() override;
  unsigned m_name = 0;
  std::size_t m_size;
  void* m_mapped = nullptr;
  std::unique_ptr<std::byte[]> m_unseen;  // what is mapped of a blind context's
};

class GpuIndexBuffer final : public GpuBuffer {  // unsigned 16-bit
 public:
  GpuIndexBuffer(GpuContext* context, int count);

 private:
  friend class GpuContext;
  static inline unsigned serials = 0;
  const unsigned m_serial = ++serials;  // names are used again, and a vertex array would keep the old buffer
  ~GpuIndexBuffer() override { dispose(); }
};

// A vertex buffer with the layout of its vertices.
class GpuVertexBuffer final : public GpuBuffer {
 public:
  GpuVertexBuffer(GpuContext* context, int count, int bytesPerVertex, std::span<const VertexAttribute> layout);

 private:
  friend class GpuContext;
  ~GpuVertexBuffer() override { dispose(); }
  void destroy() override;
  unsigned m_array = 0;
  unsigned m_indices = 0;  // serial of those that the vertex array is bound to
};

// Set after the draws that read a buffer, waited for before the buffer is written again.
class GpuFence final : public GpuObject {
 public:
  explicit GpuFence(GpuContext* context) : GpuObject(context) {}
  void set();
  void wait();

 private:
  ~GpuFence() override { dispose(); }
  void destroy() override;
  void* m_sync = nullptr;
};

// Texts in GLSL ES 3.00. The texture is `sampler2D s0`, several are `sampler2D s[n]`. Constants are `vec4 vc[n]` in the
// vertex text and `vec4 fc[n]` in the fragment text; either may be missing. Throws with the compiler's message.
class GpuProgram final : public GpuObject {
 public:
  GpuProgram(GpuContext* context, const std::string& vertexText, const std::string& fragmentText);

 private:
  friend class GpuContext;
  ~GpuProgram() override { dispose(); }
  void destroy() override;
  unsigned m_name = 0;
  int m_vertexConstants = -1, m_fragmentConstants = -1;
  std::array<float, 16> m_lastVertexConstants{};
};

struct Sampler {
  enum Mipmap : std::uint8_t { None, Nearest, Linear };
  bool linear = true;
  bool repeat = false;
  Mipmap mipmap = None;
  bool operator==(const Sampler&) const = default;
};

enum class BlendFactor : std::uint8_t {
  Zero,
  One,
  SourceAlpha,
  OneMinusSourceAlpha,
  DestinationColor,
  OneMinusSourceColor,
};

struct Blend {
  BlendFactor source = BlendFactor::One, destination = BlendFactor::Zero;
  BlendFactor alphaSource = BlendFactor::One, alphaDestination = BlendFactor::Zero;
  bool operator==(const Blend&) const = default;
};

// One context from its creation to its loss; the next one is another object, and there is only one at a time. Nothing
// tests depth or stencil, so there are no such buffers. State that is set to what it was costs a comparison.
class GpuContext final : public kv_IBase {
 public:
  static constexpr int TEXTURES = 8;  // that a program can sample

  explicit GpuContext(kv_Ref<Window> window);  // throws when there is none to be had
  void dispose() override;
  static GpuContext* current();

  bool isDisposed() const { return m_lost; }
  bool isBlind() const { return m_isBlind; }  // see gpu_switch.h
  bool isIdle() const { return m_lost || m_isBlind; }
  // Loses it as a phone would that gave the memory to another program. The layer brings a new context in a later turn
  // of the loop.
  void lose();
  bool isSoftware() const;  // the processor draws: every sample costs its time

  // Throws when the size cannot be had. May be called again.
  void configureBackBuffer(int width, int height, int antiAlias);
  int backBufferWidth() const { return m_width; }
  int backBufferHeight() const { return m_height; }
  // The whole target, whatever the scissor.
  void clear(double red = 0, double green = 0, double blue = 0, double alpha = 1);
  void flip();     // back buffer and overlay into the window's framebuffer, which stays bound until the next drawing
  void present();  // flips unless that was done last, and shows the window's picture
  void readBackBuffer(Bitmap& into);  // of the back buffer's size
  kv_Ref<Bitmap> readWindow();        // after a flip; a window that nobody sees also keeps what was presented

  // Textures keep what was drawn into them; there is no clear when the target changes.
  void renderTo(GpuTexture& target);
  void renderToBackBuffer();

  void setBlend(const Blend& blend);
  void setScissor(const Area& area);  // in pixels of the target
  void setNoScissor();
  void setProgram(GpuProgram* program);
  void setVertexConstants(std::span<const float> numbers);    // of the current program, four numbers a register
  void setFragmentConstants(std::span<const float> numbers);  // likewise
  void setTexture(GpuTexture* texture, const Sampler& sampler, int place = 0);
  void drawTriangles(GpuVertexBuffer& vertices, GpuIndexBuffer& indices, int firstIndex, int triangles);

 private:
  friend class GpuLayer;
  friend class GpuBuffer;
  friend class GpuTexture;
  friend class GpuVertexBuffer;
  friend class GpuProgram;
  struct State;
  ~GpuContext() override;
  void bindTarget();
  void setTarget(unsigned framebuffer, int width, int height);
  void releaseBackBuffer();
  unsigned resolved();
  void useFlipProgram();
  void drawOverlay();

  const bool m_isBlind;
  bool m_lost = false, m_hasPresented = false;
  int m_width = 0, m_height = 0;
  Area m_stage;  // its size, and where in it the back buffer stands
  std::unique_ptr<State> m_state;
  kv_Call<> m_onLost;
  kv_Call<Overlay&> m_askOverlay;
};

// Where the window's picture comes from. It asks for a context and tells when one has arrived, the first time and after
// every loss, always in a later turn of the loop.
class GpuLayer final : public kv_IBase {
 public:
  explicit GpuLayer(kv_Ref<Window> window);
  void dispose() override;
  void requestContext(kv_Call<> created);
  // Nothing when the machine has none: the notification comes all the same. After a loss it is tried again until there
  // is one.
  kv_Ref<GpuContext> context() const { return m_context; }
  // On the stage, which is as large as the window was at first and lies in it as pictureIn() says.
  void moveTo(int x, int y);

  kv_Call<Overlay&> askOverlay;  // at every flip
  // Shows the overlay if nobody has presented in this frame, on a context of its own while nobody has asked for one.
  void endFrame();

 private:
  void createLater();
  void create();
  Timer m_again{500, 1};
  kv_Ref<Window> m_window;
  kv_Call<> m_created;
  kv_Ref<GpuContext> m_context;
  Area m_stage;
  bool m_isAsked = false, m_isComing = false;  // a context
  bool m_isOverlayShown = false;
};

}  // namespace platform
