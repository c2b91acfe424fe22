/*
 * Keeps a bit mask in a shared core and reads it through instances; an instance without a core has
 * sizes of 0, so each pixel then lies outside.
 */
#pragma once

#include <cstdint>

#include "resource/resource.h"

// The hit mask of a picture, a bit a pixel: whether it is not fully transparent.
class kv_Resource_CoreRawTexture final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  std::uint32_t Width() const { return m_width; }
  std::uint32_t Height() const { return m_height; }
  const std::string& Raws() const { return m_raws; }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  std::uint32_t m_width = 0, m_height = 0;
  // All that follows the two sizes in the file, which may be less than they call for.
  std::string m_raws;
};

class kv_Resource_RawTexture final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  // The cast is unchecked: the core must be of this kind.
  kv_Resource_CoreRawTexture* Core() const { return static_cast<kv_Resource_CoreRawTexture*>(core()); }
  std::uint32_t Width() const { return Core() ? Core()->Width() : 0; }
  std::uint32_t Height() const { return Core() ? Core()->Height() : 0; }
  int GetPixel(std::uint32_t x, std::uint32_t y) const;  // 1 or 0; 0 outside
};
