#include "render/program3d.h"

#include "platform/trace.h"
#include "render/color_matrix.h"
#include "render/context3d_proxy.h"
#include "render/context3d_vars.h"

// Clip y is negated because row 0 of every target is its top.
#define VERTEX_HEAD                        \
  "#version 300 es\n"                      \
  "layout(location=0) in highp vec4 a0;\n" \
  "layout(location=1) in highp vec2 a1;\n" \
  "uniform highp vec4 vc[4];\n"            \
  "out highp vec2 v0;\n"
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
#define FRAGMENT_MAIN \
  "void main() {\n"   \
  "vec4 c = texture(s0, v0 /*{sample_options}*/);\n"
#define STRAIGHT "{fixed_pre_multiplied_alpha}"

namespace {

template <std::size_t First, std::size_t Count>
void setNumbers(platform::GpuContext& context, const kv_ColorMatrix& color) {
  const kv_ColorMatrix::Raw all = color.raw();
  std::array<float, Count> numbers;
  for (std::size_t i = 0; i < Count; ++i) numbers[i] = float(all[First + i]);
  context.setFragmentConstants(numbers);
}

void setAlpha(platform::GpuContext& context, const kv_ColorMatrix& color) {
  context.setFragmentConstants(std::array<float, 4>{float(color.MA()), 0, 0, 0});
}

constexpr std::string_view plainVertices = VERTEX_HEAD VERTEX_MAIN "}";

#define TINT_VERTEX_HEAD VERTEX_HEAD "layout(location=2) in highp vec4 a2;\nflat out highp vec4 v1;\n" VERTEX_MAIN
#define TINT_FRAGMENT_HEAD FRAGMENT_HEAD "flat in highp vec4 v1;\n" FRAGMENT_MAIN

constexpr kv_IProgram3D programs[kv_IProgram3D::COUNT] = {
    {plainVertices,
     FRAGMENT_HEAD FRAGMENT_MAIN STRAIGHT
     "oc = vec4(dot(c, fc[0]), dot(c, fc[1]), dot(c, fc[2]), dot(c, fc[3])) + fc[4]; }",
     setNumbers<0, 20>},
    {VERTEX_HEAD "layout(location=2) in highp vec4 a2;\n"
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
    {TINT_VERTEX_HEAD "v1 = a2; }", TINT_FRAGMENT_HEAD STRAIGHT "oc = c * v1; }", nullptr},
    {TINT_VERTEX_HEAD "v1 = vec4(a2.rgb * a2.a, a2.a); }", TINT_FRAGMENT_HEAD "oc = c * v1; }", nullptr},
};

}  // namespace

const kv_IProgram3D& kv_IProgram3D::of(int program) { return programs[program]; }

kv_Program3DProxy::kv_Program3DProxy(int handle, kv_Context3DProxy& contextProxy, const kv_IProgram3D& program)
    : kv_Buffer3DProxy(handle, kv_Buffer3DProxyType::ProgramProxy), m_contextProxy(contextProxy), m_program(program) {}

kv_Ref<platform::GpuProgram>& kv_Program3DProxy::compiled(std::uint32_t vars) {
  return m_compiled[kv_Context3DVars::GetPremultipliedAlpha(vars) == kv_Context3DVars::pre_multiplied_alpha];
}

kv_ShaderVariant& kv_Program3DProxy::DeviceProgram(std::uint32_t vars) {
  const auto [found, isNew] = m_dicVariants.try_emplace(vars);
  if (isNew)
    found->second = {vars | std::uint32_t(Handle()), &m_program, kv_Context3DVars::SamplerOf(vars), compiled(vars)};
  return found->second;
}

void kv_Program3DProxy::restoreContext3D() {
  platform::GpuContext* context = m_contextProxy.ActiveContext3D();
  if (!context) return;
  for (const std::uint32_t alpha : {kv_Context3DVars::pre_multiplied_none, kv_Context3DVars::pre_multiplied_alpha}) {
    const std::uint32_t vars = kv_Context3DVars::SetVar(kv_Context3DVars::DefaultVars, alpha);
    const auto [vertexText, fragmentText] = kv_Context3DVars::ConvVars(m_program, vars);
    try {
      compiled(vars) = kv_Make<platform::GpuProgram>(context, vertexText, fragmentText);
    } catch (const std::exception& error) {
      platform::trace(std::string("failed to create shader variant ") + error.what());
    }
  }
  for (auto& [vars, variant] : m_dicVariants) variant.deviceProgram = compiled(vars);
  m_built = true;
}

void kv_Program3DProxy::disposeContext3D() {
  m_built = false;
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
