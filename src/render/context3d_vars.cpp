/*
 * Turns the sampler state word into what a program and the graphics processor need. SetVar changes
 * one field of the word, ConvVars fills the places in a program's texts from it, and SamplerOf
 * translates it into filter, repeat and mipmap settings. Nothing is kept between calls.
 */
#include "render/context3d_vars.h"

#include <array>

#include "render/program3d.h"

namespace kv_Context3DVars {

namespace {

// From the premultiplied colour back to the straight one.
constexpr std::string_view STRAIGHTEN = "c.rgb = c.a > 0.0 ? c.rgb / c.a : vec3(0.0);\n";
constexpr std::string_view MULTIPLY = "c.rgb *= c.a;\n";

std::string_view toString(std::uint32_t value) {
  switch (value) {
    case filter_nearest:
      return "nearest";
    case filter_linear:
      return "linear";
    case repeat_repeat:
      return "repeat";
    case repeat_wrap:
      return "wrap";
    case repeat_clamp:
      return "clamp";
    case mipmap_mipnone:
      return "mipnone";
    case mipmap_nomip:
      return "nomip";
    case mipmap_mipnearest:
      return "mipnearest";
    case mipmap_miplinear:
      return "miplinear";
    case atf_compressed:
      return "compressed";
    case atf_compressed_alpha:
      return "compressedalpha";
    case pre_multiplied_alpha:
      return STRAIGHTEN;
    default:
      return "";
  }
}

void replaceAll(std::string& text, std::string_view placeholder, std::string_view with) {
  for (auto at = text.find(placeholder); at != text.npos; at = text.find(placeholder, at + with.size()))
    text.replace(at, placeholder.size(), with);
}

}  // namespace

std::uint32_t SetVar(std::uint32_t currentVars, std::uint32_t newVar) {
  // The first mask that covers all bits of newVar names the field: repeat_clamp, 0x40000, clears
  // 0xF0000 and sets its own bit. Zero fits the first mask and gives the word back unchanged.
  for (const std::uint32_t mask : {FILTER_MASK, REPEAT_MASK, MIPMAP_MASK, COMPRESSED_MASK, PRE_MULTIPLIED_MASK})
    if ((newVar & mask) == newVar) return newVar ? (currentVars & ~mask) | newVar : currentVars;
  return currentVars;
}

Texts ConvVars(const kv_IProgram3D& program, std::uint32_t vars) {
  std::string options;
  // DefaultVars gives "clamp,linear,mipnone": atf_none has no word, and a comma goes only between
  // words that are not empty.
  for (const std::uint32_t field : {GetRepeat(vars), GetFilter(vars), GetMipmap(vars), GetATFCompressed(vars)}) {
    const std::string_view word = toString(field);
    if (!options.empty() && !word.empty()) options += ',';
    options += word;
  }
  Texts texts{std::string(program.StrVS()), std::string(program.StrFS())};
  replaceAll(texts.fragment, "{sample_options}", options);
  // A premultiplied texture is divided by its alpha where the text wants straight colour; any
  // other is multiplied where it wants premultiplied. The opposite place is emptied.
  const std::uint32_t alpha = GetPremultipliedAlpha(vars);
  replaceAll(texts.fragment, "{fixed_pre_multiplied_alpha}", toString(alpha));
  replaceAll(texts.fragment, "{multiplied_by_alpha}", alpha == pre_multiplied_alpha ? "" : MULTIPLY);
  return texts;
}

platform::Sampler SamplerOf(std::uint32_t vars) {
  using platform::Sampler;
  const std::uint32_t mipmap = GetMipmap(vars);
  // Linear and repeat are the fallback, so repeat_wrap counts as repeat too.
  return {.linear = GetFilter(vars) != filter_nearest,
          .repeat = GetRepeat(vars) != repeat_clamp,
          .mipmap = mipmap == mipmap_miplinear    ? Sampler::Linear
                    : mipmap == mipmap_mipnearest ? Sampler::Nearest
                                                  : Sampler::None};
}

}  // namespace kv_Context3DVars
