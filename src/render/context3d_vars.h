#pragma once

#include <cstdint>
#include <string>

#include "platform/gpu/gpu.h"

class kv_IProgram3D;

// The sampler state word: every choice of how a texture is sampled, one bit of each field. Its low 8 bits are free; the
// key of a shader variant has its program's handle there.
namespace kv_Context3DVars {

enum : std::uint32_t {
  filter_nearest = 0x100,
  filter_linear = 0x200,
  atf_none = 0x1000,
  atf_compressed = 0x2000,
  atf_compressed_alpha = 0x4000,
  repeat_repeat = 0x10000,
  repeat_wrap = 0x20000,
  repeat_clamp = 0x40000,
  pre_multiplied_none = 0x100000,
  pre_multiplied_alpha = 0x200000,
  mipmap_mipnone = 0x1000000,
  mipmap_nomip = 0x2000000,
  mipmap_mipnearest = 0x4000000,
  mipmap_miplinear = 0x8000000,

  FILTER_MASK = 0xF00,
  COMPRESSED_MASK = 0xF000,
  REPEAT_MASK = 0xF0000,
  PRE_MULTIPLIED_MASK = 0xF00000,
  MIPMAP_MASK = 0xFF000000,
  PROGRAM_MASK = 0xFF,

  DefaultVars = mipmap_mipnone | pre_multiplied_none | repeat_clamp | atf_none | filter_linear,
};

// The word with the one field replaced that the value belongs to; a value of several fields or of none changes nothing.
std::uint32_t SetVar(std::uint32_t currentVars, std::uint32_t newVar);

// The word for a texture of this format: both fields at once.
constexpr std::uint32_t WithFormat(std::uint32_t currentVars, std::uint32_t formatVars) {
  return (currentVars & ~(COMPRESSED_MASK | PRE_MULTIPLIED_MASK)) | formatVars;
}

constexpr std::uint32_t GetFilter(std::uint32_t vars) { return vars & FILTER_MASK; }
constexpr std::uint32_t GetATFCompressed(std::uint32_t vars) { return vars & COMPRESSED_MASK; }
constexpr std::uint32_t GetRepeat(std::uint32_t vars) { return vars & REPEAT_MASK; }
constexpr std::uint32_t GetPremultipliedAlpha(std::uint32_t vars) { return vars & PRE_MULTIPLIED_MASK; }
constexpr std::uint32_t GetMipmap(std::uint32_t vars) { return vars & MIPMAP_MASK; }

// The program's texts with "{sample_options}" filled in, and what makes the texture's colour straight or premultiplied.
struct Texts {
  std::string vertex, fragment;
};
Texts ConvVars(const kv_IProgram3D& program, std::uint32_t vars);

// How the graphics processor samples under this word. Only the alpha form changes the program's text in effect, so
// variants that differ in the rest can share what was compiled.
platform::Sampler SamplerOf(std::uint32_t vars);

}  // namespace kv_Context3DVars
