#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "platform/gpu/gpu.h"

// What colours a quad. Drawables choose it through the registry's SetProgramType.
struct kv_Shader2DType {
  enum : int {
    BASIC,          // the whole colour matrix
    EMBEDED_COLOR,  // the same, from the vertices
    SIMPLE_ALPHA,   // the alpha factor alone
    SIMPLEST,       // the texture as it is
    COLOR,          // the colour offsets, in the shape of the texture
    MAX
  };
  static constexpr std::array<int, MAX> DATA32PERVERTEX_TYPES{6, 26, 6, 6, 6};
};

// Files hold the numbers or the names.
struct kv_BlendMode {
  enum : int {
    NIL,
    Normal,
    Multiply,
    AlphaAdditive,
    Screen,
    Additive,
    MAX,
    ONE_and_ZERO,                    // overwrites
    ZERO_and_ONE_MINUS_SOURCE_COLOR  // darkens by the source: how shadows are laid over a scene
  };
  // Empty from MAX on, which no file writes.
  static std::string_view toString(int mode);
  // All nine names; 0xFFFFFFFF for any other.
  static std::uint32_t toUint(std::string_view name);
  static platform::Blend factors(int mode);
};
