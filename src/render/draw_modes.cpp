/*
 * Holds the blend modes as one table of names and factors, indexed by the numbers of kv_BlendMode.
 * The lookups read it from number to name, from name to number, and from number to factors.
 */
#include "render/draw_modes.h"

namespace {

using platform::BlendFactor;

// The factors are colour source, colour destination, alpha source, alpha destination. For Normal,
// alpha 0.5 over an opaque target gives 0.5 * 1 + 1 * 0.5 = 1; with SourceAlpha in third place it
// would be 0.75.
struct Mode {
  std::string_view name;
  platform::Blend factors;
};

constexpr platform::Blend both(BlendFactor source, BlendFactor destination) {
  return {source, destination, source, destination};
}
constexpr platform::Blend overwrite = both(BlendFactor::One, BlendFactor::Zero);

// Normal and AlphaAdditive take the source's alpha whole: multiplied by itself it would leave holes in what is read
// back. For the same reason shadows leave the alpha alone.
constexpr Mode modes[] = {
    {"NIL", overwrite},
    {"Normal",
     {BlendFactor::SourceAlpha, BlendFactor::OneMinusSourceAlpha, BlendFactor::One, BlendFactor::OneMinusSourceAlpha}},
    {"Multiply", both(BlendFactor::DestinationColor, BlendFactor::Zero)},
    {"AlphaAdditive", {BlendFactor::SourceAlpha, BlendFactor::One, BlendFactor::One, BlendFactor::One}},
    {"Screen", both(BlendFactor::One, BlendFactor::OneMinusSourceColor)},
    {"Additive", both(BlendFactor::One, BlendFactor::One)},
    {"MAX", overwrite},
    {"ONE_and_ZERO", overwrite},
    {"ZERO_and_ONE_MINUS_SOURCE_COLOR",
     {BlendFactor::Zero, BlendFactor::OneMinusSourceColor, BlendFactor::Zero, BlendFactor::One}},
};
// The table is indexed by mode, so its rows must keep the enum's order; this line checks the count
// alone.
static_assert(std::size(modes) == kv_BlendMode::ZERO_and_ONE_MINUS_SOURCE_COLOR + 1);

}  // namespace

std::string_view kv_BlendMode::toString(int mode) {
  return mode >= NIL && mode < MAX ? modes[mode].name : std::string_view();
}

std::uint32_t kv_BlendMode::toUint(std::string_view name) {
  for (std::uint32_t mode = 0; mode < std::size(modes); ++mode)
    if (modes[mode].name == name) return mode;
  return 0xFFFFFFFF;
}

platform::Blend kv_BlendMode::factors(int mode) {
  // A number outside the table overwrites the target instead of reading past the end.
  return mode >= NIL && mode < int(std::size(modes)) ? modes[mode].factors : overwrite;
}
