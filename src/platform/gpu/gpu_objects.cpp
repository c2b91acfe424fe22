/*
 * Creates, fills and deletes the GL objects behind textures, buffers, fences and programs, and
 * keeps the context's record in m_state in step with what GL has bound. Constructors and most
 * methods ask isLive() first, so an object whose context is absent or idle does without GL.
 * dispose() runs destroy() while the context is live and then lets go of the context. Where memory
 * may run out, forgetGpuErrors() empties old errors first, so that the check afterwards speaks of
 * the new call alone. Code that binds a texture, framebuffer or vertex array has to record it too,
 * because write() skips a bind that the record shows as done.
 */
#include <GLES3/gl3.h>

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "platform/gpu/gpu_state.h"

namespace platform {

namespace {

struct Format {
  GLenum internal;
  int blockBytes;  // of 4 x 4 texels, for the compressed ones
};
// Indexed by the value of the enum, so the rows have to keep the order of TextureFormat. A
// blockBytes of 0 marks a format that is not compressed, which textureBytes() counts by the texel.
Format formatOf(TextureFormat format) {
  constexpr Format formats[] = {
      {GL_RGBA8, 0}, {GL_RGBA4, 0}, {GL_COMPRESSED_RGB8_ETC2, 8}, {GL_COMPRESSED_RGBA8_ETC2_EAC, 16}};
  return formats[int(format)];
}

// The status is not asked for here: a shader that failed makes the link fail, and linkProgram()
// collects the logs then.
GLuint compile(GLenum kind, const std::string& text) {
  const GLuint shader = glCreateShader(kind);
  const char* source = text.c_str();
  glShaderSource(shader, 1, &source, nullptr);
  glCompileShader(shader);
  return shader;
}

// Each log is cut to 1023 characters and its terminator. The shaders have to exist still, since
// their logs go with them.
std::string compilerMessage(GLuint program, std::initializer_list<GLuint> shaders) {
  char text[1024];
  std::string all;
  for (const GLuint shader : shaders) {
    glGetShaderInfoLog(shader, sizeof text, nullptr, text);
    all += text;
  }
  glGetProgramInfoLog(program, sizeof text, nullptr, text);
  return all + text;
}

}  // namespace

void forgetGpuErrors() {
  // glGetError hands out one flag at a time, so it takes several calls to empty them. The bound
  // ends the loop even where a context answers with an error each time.
  for (int i = 0; i < 8 && glGetError() != GL_NO_ERROR; ++i) {
  }
}

// Running out of memory at 4096 x 4096 reads "no texture of 4096 x 4096: GL error 1285". Reading
// the error also clears it.
void checkGpu(const char* what, int width, int height) {
  if (const GLenum error = glGetError())
    throw std::runtime_error(std::string(what) + ' ' + std::to_string(width) + " x " + std::to_string(height) +
                             ": GL error " + std::to_string(error));
}

GLuint linkProgram(const std::string& vertexText, const std::string& fragmentText) {
  const GLuint program = glCreateProgram();
  const GLuint vertex = compile(GL_VERTEX_SHADER, vertexText), fragment = compile(GL_FRAGMENT_SHADER, fragmentText);
  glAttachShader(program, vertex);
  glAttachShader(program, fragment);
  glLinkProgram(program);
  GLint linked = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &linked);
  // Taken before the shaders are deleted below. On success they are deleted as well: GL keeps an
  // attached shader until its program goes.
  const std::string message = linked ? "" : compilerMessage(program, {vertex, fragment});
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  if (linked) return program;
  glDeleteProgram(program);
  throw std::runtime_error("a program does not compile: " + message);
}

bool GpuObject::isLive() const { return m_context && !m_context->isIdle(); }

void GpuObject::dispose() {
  if (isLive()) destroy();
  // Cleared after destroy(), which still needs the context. From here on isLive() is false, so a
  // second call deletes nothing twice.
  m_context = nullptr;
  kv_IBase::dispose();
}

GpuTexture::GpuTexture(GpuContext* context, int width, int height, TextureFormat format)
    : GpuObject(context), m_width(width), m_height(height), m_format(format) {
  if (!isLive()) return;
  forgetGpuErrors();
  glGenTextures(1, &m_name);
  glBindTexture(GL_TEXTURE_2D, m_name);
  context->m_state->textures[0] = m_name;
  // This fixes size and format for the texture's life; later uploads can replace only the
  // contents.
  glTexStorage2D(GL_TEXTURE_2D, 1, formatOf(format).internal, width, height);
  // When a constructor throws, the destructor of its own class does not run, so the name has to be
  // deleted here.
  try {
    checkGpu("no texture of", width, height);
  } catch (...) {
    destroy();
    throw;
  }
}

void GpuTexture::destroy() {
  if (m_framebuffer) {
    // Drawing has to move elsewhere before its framebuffer disappears. GL itself falls back to
    // framebuffer 0 when the bound one is deleted, and the record follows in the next line.
    if (m_context->m_state->target == m_framebuffer) m_context->renderToBackBuffer();
    if (m_context->m_state->boundFramebuffer == m_framebuffer) m_context->m_state->boundFramebuffer = 0;
    glDeleteFramebuffers(1, &m_framebuffer);
  }
  // GL unbinds a deleted texture and may give its name out again. A stale entry would make write()
  // take the new texture for bound and fill another one.
  std::ranges::replace(m_context->m_state->textures, m_name, 0u);
  glDeleteTextures(1, &m_name);
}

// Made at the first call and kept until destroy(). Only that first call binds it, so a caller that
// needs it bound does so itself, as read() does. The context has to be live.
unsigned GpuTexture::framebuffer() const {
  if (m_framebuffer) return m_framebuffer;
  glGenFramebuffers(1, &m_framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
  m_context->m_state->boundFramebuffer = m_framebuffer;
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_name, 0);
  return m_framebuffer;
}

// Compressed sizes round up to whole blocks: 5 x 5 texels at 8 bytes a block take 2 x 2 x 8 = 32
// bytes. All others count four bytes a texel, 100 here, even Rgba4, because write() gets 8 bits a
// channel and packs them itself.
std::size_t textureBytes(TextureFormat format, int width, int height) {
  const auto across = std::size_t(width), down = std::size_t(height);
  const int block = formatOf(format).blockBytes;
  return block ? (across + 3) / 4 * ((down + 3) / 4) * std::size_t(block) : across * down * 4;
}

void GpuTexture::upload(const Bitmap& bitmap) {
  if (!isLive()) return;
  const Pixels& pixels = bitmap.pixels();
  if (pixels.width == m_width && pixels.height == m_height) upload(pixels.bytes);
  else upload(fitted(pixels, 1, 1, m_width, m_height).bytes);
}

void GpuTexture::upload(std::span<const std::uint8_t> bytes) {
  if (!isLive()) return;
  // Bytes beyond the needed size are accepted and ignored.
  if (bytes.size() < textureBytes(m_format, m_width, m_height)) throw std::runtime_error("too few bytes for a texture");
  write({0, 0, m_width, m_height}, bytes);
}

void GpuTexture::upload(const Pixels& picture, int x, int y) {
  // Subtracting avoids a sum that could overflow: at x = 200 in a texture 256 wide, a picture may
  // be 56 wide at most. Compressed textures are refused by the same test.
  if (x < 0 || y < 0 || picture.width > m_width - x || picture.height > m_height - y ||
      m_format >= TextureFormat::Compressed)
    throw std::out_of_range("upload past the edge of a texture");
  write({x, y, picture.width, picture.height}, picture.bytes);
}

void GpuTexture::write(const Area& area, std::span<const std::uint8_t> bytes) {
  if (!isLive()) return;
  const auto [x, y, width, height] = area;
  const std::size_t size = textureBytes(m_format, width, height);
  if (GLuint& bound = m_context->m_state->textures[0]; bound != m_name) glBindTexture(GL_TEXTURE_2D, bound = m_name);
  forgetGpuErrors();
  if (m_format >= TextureFormat::Compressed) {
    glCompressedTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, formatOf(m_format).internal, GLsizei(size),
                              bytes.data());
  } else if (m_format == TextureFormat::Rgba4) {
    // Rounds 8 bits to the nearest of 4: 8 becomes 0, 9 becomes 1, 128 becomes 8 and 255 becomes
    // 15.
    const auto bits = [&](std::size_t i) { return (bytes[i] * 15 + 127) / 255; };
    std::vector<std::uint16_t> packed(size / 4);
    // Red goes into the highest four bits and alpha into the lowest, so opaque red becomes 0xF00F.
    for (std::size_t i = 0; i < packed.size(); ++i)
      packed[i] = std::uint16_t(bits(4 * i) << 12 | bits(4 * i + 1) << 8 | bits(4 * i + 2) << 4 | bits(4 * i + 3));
    // Rows of two-byte texels need not end on a multiple of four: three texels are 6 bytes, which
    // GL would step over as 8. The usual 4 is put back for the other uploads.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 2);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, packed.data());
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  } else {
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
  }
  checkGpu("no upload of", width, height);
}

kv_Ref<Bitmap> GpuTexture::read() const {
  if (!isLive() || m_format >= TextureFormat::Compressed) return nullptr;
  auto bitmap = kv_Make<Bitmap>(m_width, m_height, true, 0);
  // The framebuffer stays bound after reading, which the record has to say.
  glBindFramebuffer(GL_FRAMEBUFFER, m_context->m_state->boundFramebuffer = framebuffer());
  glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap->bytes().data());
  return bitmap;
}

// Buffers are filled through a target of their own, which leaves the vertex arrays alone.
GpuBuffer::GpuBuffer(GpuContext* context, std::size_t size) : GpuObject(context), m_size(size) {
  if (!isLive()) return;
  forgetGpuErrors();
  glGenBuffers(1, &m_name);
  glBindBuffer(GL_COPY_WRITE_BUFFER, m_name);
  glBufferData(GL_COPY_WRITE_BUFFER, GLsizeiptr(size), nullptr, GL_DYNAMIC_DRAW);
  if (glGetError() == GL_NO_ERROR) return;
  // The destructor would not do it after a throw, as with the texture.
  glDeleteBuffers(1, &m_name);
  throw std::runtime_error("no buffer of " + std::to_string(size) + " bytes");
}

void GpuBuffer::destroy() { glDeleteBuffers(1, &m_name); }

void GpuBuffer::upload(std::span<const std::byte> bytes, std::size_t offset) {
  if (!isLive()) return;
  // The offset is tested first because the sizes are unsigned: 100 - 120 would wrap round to a
  // huge number and let the upload pass.
  if (offset > m_size || bytes.size() > m_size - offset) throw std::out_of_range("upload past the end of a buffer");
  glBindBuffer(GL_COPY_WRITE_BUFFER, m_name);
  glBufferSubData(GL_COPY_WRITE_BUFFER, GLintptr(offset), GLsizeiptr(bytes.size()), bytes.data());
}

void* GpuBuffer::map() {
  // A blind context has no driver to map anything, so callers write into plain memory that stays
  // with the buffer and is drawn by nobody.
  if (m_context && m_context->isBlind() && !m_context->isDisposed()) {
    if (!m_unseen) m_unseen = std::make_unique_for_overwrite<std::byte[]>(m_size);
    return m_unseen.get();
  }
  if (!isLive()) return nullptr;
  // GL refuses to map a buffer that is mapped already.
  if (m_mapped) return m_mapped;
  glBindBuffer(GL_COPY_WRITE_BUFFER, m_name);
  // GL neither waits for draws that still read the buffer nor keeps its old contents. The caller
  // has to leave alone what is in use, for which GpuFence can wait, and to write all that will be
  // drawn.
  return m_mapped = glMapBufferRange(GL_COPY_WRITE_BUFFER, 0, GLsizeiptr(m_size),
                                     GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | GL_MAP_UNSYNCHRONIZED_BIT);
}

void GpuBuffer::unmap() {
  // The pointer is forgotten even when the context is no longer live. Memory from a blind context
  // is not in m_mapped, so nothing happens for it.
  if (!std::exchange(m_mapped, nullptr) || !isLive()) return;
  glBindBuffer(GL_COPY_WRITE_BUFFER, m_name);
  glUnmapBuffer(GL_COPY_WRITE_BUFFER);
}

GpuIndexBuffer::GpuIndexBuffer(GpuContext* context, int count) : GpuBuffer(context, std::size_t(count) * 2) {}

GpuVertexBuffer::GpuVertexBuffer(GpuContext* context, int count, int bytesPerVertex,
                                 std::span<const VertexAttribute> layout)
    : GpuBuffer(context, std::size_t(count) * std::size_t(bytesPerVertex)) {
  if (!isLive()) return;
  glGenVertexArrays(1, &m_array);
  glBindVertexArray(m_array);
  context->m_state->array = m_array;
  // glVertexAttribPointer stores the buffer bound at this moment in the vertex array, so this has
  // to come before the loop.
  glBindBuffer(GL_ARRAY_BUFFER, m_name);
  for (const VertexAttribute& attribute : layout) {
    glEnableVertexAttribArray(GLuint(attribute.location));
    // ColorBytes are normalised, so 255 reaches the shader as 1.0; other bytes arrive as 255.0.
    // The offset counts bytes from the start of a vertex.
    glVertexAttribPointer(GLuint(attribute.location), attribute.count,
                          attribute.kind == VertexAttribute::Floats ? GL_FLOAT : GL_UNSIGNED_BYTE,
                          attribute.kind == VertexAttribute::ColorBytes, bytesPerVertex,
                          reinterpret_cast<const void*>(std::intptr_t(attribute.offset)));
  }
}

void GpuVertexBuffer::destroy() {
  if (m_context->m_state->array == m_array) m_context->m_state->array = 0;
  glDeleteVertexArrays(1, &m_array);
  GpuBuffer::destroy();
}

void GpuFence::set() {
  if (!isLive()) return;
  // One fence at a time: setting it again drops the earlier one, and wait() then waits for the
  // newer commands.
  destroy();
  m_sync = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

void GpuFence::wait() {
  constexpr GLuint64 SECOND = 1'000'000'000;
  if (!m_sync || !isLive()) return;
  // Waits in steps of a second until the fence is reached or the wait fails. Without the flush the
  // fence might still sit in the queue of commands, and the loop would not end.
  while (glClientWaitSync(GLsync(m_sync), GL_SYNC_FLUSH_COMMANDS_BIT, SECOND) == GL_TIMEOUT_EXPIRED) {
  }
  destroy();
}

void GpuFence::destroy() { glDeleteSync(GLsync(std::exchange(m_sync, nullptr))); }

GpuProgram::GpuProgram(GpuContext* context, const std::string& vertexText, const std::string& fragmentText)
    : GpuObject(context) {
  if (!isLive()) return;
  m_name = linkProgram(vertexText, fragmentText);
  m_vertexConstants = glGetUniformLocation(m_name, "vc");
  m_fragmentConstants = glGetUniformLocation(m_name, "fc");
  // An array of samplers: element i reads unit i. The location is -1 for a program without it.
  if (const GLint several = glGetUniformLocation(m_name, "s"); several >= 0) {
    GLint units[GpuContext::TEXTURES];
    std::iota(std::begin(units), std::end(units), 0);
    // glUniform calls act on the program in use, so this one is put in use briefly and the
    // recorded one is restored.
    glUseProgram(m_name);
    glUniform1iv(several, GpuContext::TEXTURES, units);
    const GpuProgram* const current = context->m_state->program;
    glUseProgram(current ? current->m_name : 0);
  }
}

void GpuProgram::destroy() {
  // Otherwise the record would keep a pointer to an object that is gone.
  if (m_context->m_state->program == this) m_context->setProgram(nullptr);
  glDeleteProgram(m_name);
}

}  // namespace platform
