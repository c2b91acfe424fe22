/*
 * Holds the shader texts of the quad programs and builds them for the graphics processor. The
 * macros put the texts together into one table, where a row also names the function that sends the
 * colour matrix if the program reads it from constants. kv_Program3DProxy compiles its row twice,
 * for straight and for premultiplied textures, and points the variant of each sampler state word
 * to one of the two. disposeContext3D empties these references and restoreContext3D fills them
 * again.
 */
#include "render/program3d.h"

#include "platform/trace.h"
#include "render/color_palette.h"
#include "render/context3d_proxy.h"
#include "render/context3d_vars.h"

// Clip y is negated because row 0 of every target is its top.
#define VERTEX_HEAD(constants)             \
  "#version 300 es\n"                      \
  "layout(location=0) in highp vec4 a0;\n" \
  "layout(location=1) in highp vec2 a1;\n" \
  "uniform highp vec4 vc[" constants       \
  "];\n"                                   \
  "out highp vec2 v0;\n"
// vc[0] to vc[3] are the rows of the matrix, one dot product for each coordinate. main stays open,
// so a text that uses this must close it.
#define VERTEX_MAIN                                                                        \
  "void main() {\n"                                                                        \
  "gl_Position = vec4(dot(vc[0], a0), -dot(vc[1], a0), dot(vc[2], a0), dot(vc[3], a0));\n" \
  "v0 = a1;\n"
#define FRAGMENT_HEAD        \
  "#version 300 es\n"        \
  "precision highp float;\n" \
  "uniform sampler2D s0;\n"  \
  "uniform vec4 fc[5];\n"    \
  "in vec2 v0;\n"            \
  "out vec4 oc;\n"
// The options land in a GLSL comment and have no effect there, so the sampler must be set apart
// from the text.
#define FRAGMENT_MAIN \
  "void main() {\n"   \
  "vec4 c = texture(s0, v0 /*{sample_options}*/);\n"
#define STRAIGHT "{fixed_pre_multiplied_alpha}"

namespace {

template <std::size_t First, std::size_t Count>
void setNumbers(platform::GpuContext& context, const kv_ColorMatrix& color) {
  // The template arguments pick a part of the raw matrix: <0, 20> sends four rows and the offsets
  // as fc[0] to fc[4], <16, 4> the offsets alone, which the shader then reads from fc[0].
  const kv_ColorMatrix::Raw all = color.raw();
  std::array<float, Count> numbers;
  for (std::size_t i = 0; i < Count; ++i) numbers[i] = float(all[First + i]);
  context.setFragmentConstants(numbers);
}

void setAlpha(platform::GpuContext& context, const kv_ColorMatrix& color) {
  context.setFragmentConstants(std::array<float, 4>{float(color.MA()), 0, 0, 0});
}

constexpr std::string_view plainVertices = VERTEX_HEAD("4") VERTEX_MAIN "}";

// a2: the tint. a3: the number of the texture and that of the colour, and whether the target's alpha changes.
#define SHARED_VERTEX_HEAD(constants)      \
  VERTEX_HEAD(constants)                   \
  "layout(location=2) in highp vec4 a2;\n" \
  "layout(location=3) in highp vec4 a3;\n" \
  "flat out highp vec4 v1;\n"              \
  "flat out highp int v2;\n"
// The tint becomes premultiplied: (1, 0.5, 0, 0.5) with a3.z = 1 gives (0.5, 0.25, 0, 0.5). With
// a3.z = 0 the colour stays and the last number is 0.
#define SHARED_VERTEX_MAIN VERTEX_MAIN "v1 = vec4(a2.rgb * a2.a, a2.a * a3.z);\nv2 = int(a3.x);\n"
// "{texel}" stands right behind the version line, which GLSL wants first, and before v0, whose
// float type needs the precision that the inserted text sets.
#define SHARED_FRAGMENT_HEAD \
  "#version 300 es\n"        \
  "{texel}"                  \
  "in vec2 v0;\n"            \
  "flat in vec4 v1;\n"       \
  "flat in highp int v2;\n"  \
  "out vec4 oc;\n"
#define SHARED_FRAGMENT_MAIN  \
  "void main() {\n"           \
  "vec4 c = texel(v2, v0);\n" \
  "{multiplied_by_alpha}"

constexpr std::string_view TEXEL = "{texel}";

// Graphics processors must branch to one of several textures.
constexpr std::string_view branchingTexel =
    "precision highp float;\n"
    "uniform sampler2D s[8];\n"
    "vec4 texel(int i, vec2 at) {\n"
    "if (i < 4) {\n"
    "if (i < 2) { if (i < 1) return texture(s[0], at); return texture(s[1], at); }\n"
    "if (i < 3) return texture(s[2], at); return texture(s[3], at);\n"
    "}\n"
    "if (i < 6) { if (i < 5) return texture(s[4], at); return texture(s[5], at); }\n"
    "if (i < 7) return texture(s[6], at); return texture(s[7], at);\n"
    "}\n";
// Where the main processor draws, it would run all the branches. There each run has one texture, and highp spares
// converting its texels to short numbers and back.
constexpr std::string_view onlyTexel =
    "precision highp float;\n"
    "uniform highp sampler2D s0;\n"
    "vec4 texel(int i, vec2 at) { return texture(s0, at); }\n";

// ConvVars leaves "{texel}" in place, because it depends on the context and not on the word. Texts
// with a sampler of their own pass unchanged.
kv_Ref<platform::GpuProgram> compile(platform::GpuContext& context, kv_Context3DVars::Texts texts) {
  if (const auto place = texts.fragment.find(TEXEL); place != texts.fragment.npos)
    texts.fragment.replace(place, TEXEL.size(), context.isSoftware() ? onlyTexel : branchingTexel);
  return kv_Make<platform::GpuProgram>(&context, texts.vertex, texts.fragment);
}

// The array s[8] has one sampler for each texture, and vc[100] holds 4 matrix rows and 32 palette
// colours of 3 vectors: 4 + 32 * 3 = 100.
static_assert(platform::GpuContext::TEXTURES == 8 && kv_ColorPalette::PAGE == 32, "the programs' texts say so");

// The order is that of kv_Shader2DType, then TINT, SHARED_TINT and SHARED_COLOR. A row with
// nullptr reads nothing from fc. COLOR has no STRAIGHT, since it uses the texture's alpha alone.
// SHARED_COLOR clamps to c.a, as a premultiplied colour may not exceed its alpha.
constexpr kv_IProgram3D programs[kv_IProgram3D::COUNT] = {
    {plainVertices,
     FRAGMENT_HEAD FRAGMENT_MAIN STRAIGHT
     "oc = vec4(dot(c, fc[0]), dot(c, fc[1]), dot(c, fc[2]), dot(c, fc[3])) + fc[4]; }",
     setNumbers<0, 20>},
    {VERTEX_HEAD("4") "layout(location=2) in highp vec4 a2;\n"
                      "layout(location=3) in highp vec4 a3;\n"
                      "layout(location=4) in highp vec4 a4;\n"
                      "layout(location=5) in highp vec4 a5;\n"
                      "layout(location=6) in highp vec4 a6;\n"
                      "flat out highp vec4 v1, v2, v3, v4, v5;\n" VERTEX_MAIN
                      "v1 = a2; v2 = a3; v3 = a4; v4 = a5; v5 = a6; }",
     FRAGMENT_HEAD "flat in highp vec4 v1, v2, v3, v4, v5;\n" FRAGMENT_MAIN STRAIGHT
                   "oc = vec4(dot(c, v1), dot(c, v2), dot(c, v3), dot(c, v4)) + v5; }",
     nullptr},
    {plainVertices, FRAGMENT_HEAD FRAGMENT_MAIN STRAIGHT "oc = vec4(c.rgb, c.a * fc[0].x); }", setAlpha},
    {plainVertices, FRAGMENT_HEAD FRAGMENT_MAIN STRAIGHT "oc = c; }", nullptr},
    {plainVertices, FRAGMENT_HEAD FRAGMENT_MAIN "oc = vec4(fc[0].xyz, c.a); }", setNumbers<16, 4>},
    {VERTEX_HEAD("4") "layout(location=2) in highp vec4 a2;\nflat out highp vec4 v1;\n" VERTEX_MAIN "v1 = a2; }",
     FRAGMENT_HEAD "flat in highp vec4 v1;\n" FRAGMENT_MAIN STRAIGHT "oc = c * v1; }", nullptr},
    {SHARED_VERTEX_HEAD("4") SHARED_VERTEX_MAIN "}", SHARED_FRAGMENT_HEAD SHARED_FRAGMENT_MAIN "oc = c * v1; }",
     nullptr},
    {SHARED_VERTEX_HEAD("100") "flat out highp vec4 v3, v4, v5;\n" SHARED_VERTEX_MAIN "int i = 4 + int(a3.y) * 3;\n"
                               "v3 = vc[i]; v4 = vc[i + 1]; v5 = vc[i + 2]; }",
     SHARED_FRAGMENT_HEAD "flat in vec4 v3, v4, v5;\n" SHARED_FRAGMENT_MAIN
                          "oc = vec4(clamp(vec3(dot(c, v3), dot(c, v4), dot(c, v5)), 0.0, c.a), c.a) * v1; }",
     nullptr},
};

}  // namespace

// program must be from 0 to COUNT - 1, as it indexes the table directly.
const kv_IProgram3D& kv_IProgram3D::of(int program) { return programs[program]; }

kv_Program3DProxy::kv_Program3DProxy(int handle, kv_Context3DProxy& contextProxy, const kv_IProgram3D& program)
    : kv_Buffer3DProxy(handle, kv_Buffer3DProxyType::ProgramProxy), m_contextProxy(contextProxy), m_program(program) {}

kv_Ref<platform::GpuProgram>& kv_Program3DProxy::compiled(std::uint32_t vars) {
  // Slot 1 is for premultiplied textures, slot 0 for the rest.
  return m_compiled[kv_Context3DVars::GetPremultipliedAlpha(vars) == kv_Context3DVars::pre_multiplied_alpha];
}

kv_ShaderVariant& kv_Program3DProxy::DeviceProgram(std::uint32_t vars) {
  const auto [found, isNew] = m_dicVariants.try_emplace(vars);
  // The key needs a handle below 256 and a word whose low 8 bits are clear: DefaultVars,
  // 0x1141200, with handle 5 gives 0x1141205. A std::map does not move its entries, so the
  // returned reference holds until _disposeBuffer.
  if (isNew)
    found->second = {vars | std::uint32_t(Handle()), &m_program, kv_Context3DVars::SamplerOf(vars), compiled(vars)};
  return found->second;
}

void kv_Program3DProxy::restoreContext3D() {
  platform::GpuContext* context = m_contextProxy.ActiveContext3D();
  if (!context) return;
  for (const std::uint32_t alpha : {kv_Context3DVars::pre_multiplied_none, kv_Context3DVars::pre_multiplied_alpha}) {
    const std::uint32_t vars = kv_Context3DVars::SetVar(kv_Context3DVars::DefaultVars, alpha);
    try {
      compiled(vars) = compile(*context, kv_Context3DVars::ConvVars(m_program, vars));
    } catch (const std::exception& error) {
      // The loop goes on to the other form, and m_built becomes true all the same.
      platform::trace(std::string("failed to create shader variant ") + error.what());
    }
  }
  // Variants made earlier get the new programs, while their keys and addresses stay the same.
  for (auto& [vars, variant] : m_dicVariants) variant.deviceProgram = compiled(vars);
  m_built = true;
}

void kv_Program3DProxy::disposeContext3D() {
  m_built = false;
  // The entries stay in the map and lose just their program, so references to them outlive the
  // loss.
  for (auto& [vars, variant] : m_dicVariants) variant.deviceProgram = nullptr;
  for (auto& program : m_compiled) {
    if (program) program->dispose();
    program = nullptr;
  }
}

void kv_Program3DProxy::_disposeBuffer() {
  disposeContext3D();
  m_dicVariants.clear();
}
