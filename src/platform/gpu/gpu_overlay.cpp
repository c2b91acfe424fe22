/*
 * Draws the overlay's pieces, rectangles filled with a colour or a bitmap, over the picture in the
 * window. Each call of drawOverlay() asks for the pieces anew, deletes the textures that none of
 * them uses, and then binds and draws piece by piece, so later ones cover earlier ones. Textures
 * are kept in m_state by bitmap and filled again only when its revision changes. flip() has to
 * bind the window's framebuffer, activate OWN_UNIT and enable blending beforehand, and it restores
 * program and viewport afterwards.
 */
#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>

#include "platform/gpu/gpu_state.h"
#include "platform/window.h"

namespace platform {

namespace {

// u0: the corner and the sides, as shares of the stage. u1: how often the texture fits. u2: colour, premultiplied.
constexpr const char* vertices =
    "#version 300 es\n"
    "uniform highp vec4 u0;\n"
    "uniform highp vec2 u1;\n"
    "out highp vec2 v0;\n"
    "void main() {\n"
    "highp vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1), place = u0.xy + corner * u0.zw;\n"
    "v0 = corner * u1;\n"
    "gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0, 1);\n"
    "}";
// One product both tints and fades; with the white texel it leaves u2 itself.
constexpr const char* fragments =
    "#version 300 es\n"
    "uniform sampler2D s0;\n"
    "uniform mediump vec4 u2;\n"
    "in highp vec2 v0;\n"
    "out mediump vec4 oc;\n"
    "void main() { oc = texture(s0, v0) * u2; }";

// Fills whichever texture is bound. Its storage is made anew each time, so the bitmap may have
// another size than before.
void upload(const Bitmap* bitmap) {
  static const Pixels& white = *new Pixels{1, 1, true, {255, 255, 255, 255}};
  const Pixels& pixels = bitmap ? bitmap->pixels() : white;
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               pixels.bytes.data());
}

void bindTexture(std::vector<OverlayTexture>& textures, const kv_Ref<Bitmap>& bitmap) {
  const unsigned revision = bitmap ? bitmap->revision() : 0;
  auto texture = std::ranges::find(textures, bitmap, &OverlayTexture::bitmap);
  const bool isNew = texture == textures.end();
  if (isNew) texture = textures.insert(texture, {bitmap}), glGenTextures(1, &texture->name);
  glBindTexture(GL_TEXTURE_2D, texture->name);
  // The exchange stores the new revision in either case. isNew is needed because an entry starts
  // at revision 0, which is also what white has, and would pass for filled.
  if (std::exchange(texture->revision, revision) != revision || isNew) upload(bitmap.get());
}

void releaseUnused(std::vector<OverlayTexture>& textures, const Overlay& overlay) {
  std::erase_if(textures, [&](const OverlayTexture& texture) {
    if (std::ranges::find(overlay, texture.bitmap, &OverlayPiece::bitmap) != overlay.end()) return false;
    glDeleteTextures(1, &texture.name);
    return true;
  });
}

void draw(GLuint program, const OverlayPiece& piece, const Area& stage, bool isWindowScaled) {
  Box box = piece.box;
  // A mirrored piece has a negative side, which equals no bitmap's, so unless it repeats it is
  // smoothed and not rounded.
  const bool isOwnSize =
      !piece.bitmap || piece.isRepeated || (box.width == piece.bitmap->width() && box.height == piece.bitmap->height());
  if (isOwnSize) box.x = std::round(box.x), box.y = std::round(box.y);  // and stays sharp
  for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
    glTexParameteri(GL_TEXTURE_2D, wrap, piece.isRepeated ? GL_REPEAT : GL_CLAMP_TO_EDGE);
  for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, isOwnSize && !isWindowScaled ? GL_NEAREST : GL_LINEAR);
  // Premultiplies: 0xFF8000 at alpha 0.5 gives 0.5, about 0.25 and 0.
  const auto channel = [&](int shift) { return float((piece.rgb >> shift & 0xFF) / 255.0 * piece.alpha); };
  glUniform4f(glGetUniformLocation(program, "u0"), float(box.x / stage.width), float(box.y / stage.height),
              float(box.width / stage.width), float(box.height / stage.height));
  glUniform2f(glGetUniformLocation(program, "u1"), float(piece.timesAcross), float(piece.timesDown));
  glUniform4f(glGetUniformLocation(program, "u2"), channel(16), channel(8), channel(0), float(piece.alpha));
  glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

}  // namespace

// Into the window's framebuffer, with a texture unit of its own.
void GpuContext::drawOverlay() {
  Overlay overlay;
  m_askOverlay(overlay);
  // Comes before the return, so that an empty overlay frees its textures too.
  releaseUnused(m_state->overlayTextures, overlay);
  if (overlay.empty()) return;
  GLuint& program = m_state->overlayProgram;
  if (!program) program = linkProgram(vertices, fragments);
  glUseProgram(program);
  glUniform1i(glGetUniformLocation(program, "s0"), State::OWN_UNIT);
  const Area picture = pictureIn(m_state->window->width(), m_state->window->height(), m_stage.width, m_stage.height);
  // GL counts from the bottom: in a window 800 high, a picture 600 high at y = 50 starts at 150.
  glViewport(picture.x, m_state->window->height() - picture.y - picture.height, picture.width, picture.height);
  const Blend before = m_state->blend;
  // Colours are premultiplied already, hence One for the source.
  setBlend({BlendFactor::One, BlendFactor::OneMinusSourceAlpha, BlendFactor::One, BlendFactor::OneMinusSourceAlpha});
  for (const OverlayPiece& piece : overlay) {
    bindTexture(m_state->overlayTextures, piece.bitmap);
    draw(program, piece, m_stage, picture.width != m_stage.width || picture.height != m_stage.height);
  }
  setBlend(before);
}

}  // namespace platform
