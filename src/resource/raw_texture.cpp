/*
 * Reads a width, a height and packed bits from a file, and looks up single pixels in them.
 */
#include "resource/raw_texture.h"

#include "base/bytes.h"
#include "files/content.h"

void kv_Resource_CoreRawTexture::dispose() {
  m_width = m_height = 0;
  m_raws = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreRawTexture::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  kv_ByteReader in(*content.bytes);
  m_width = in.u32();
  m_height = in.u32();
  m_raws = in.bytes(in.left());
  OnDecorded(in.ok() ? 0 : -1);
  return true;
}

int kv_Resource_RawTexture::GetPixel(std::uint32_t x, std::uint32_t y) const {
  if (x >= Width() || y >= Height()) return 0;
  // Rows follow each other without padding, lowest bit first: at width 10, pixel (3, 2) is bit 23,
  // the highest of byte 2.
  const std::uint64_t bit = x + std::uint64_t(y) * Width();
  const std::string& bits = Core()->Raws();
  // Pixels beyond the end of a short mask count as 0.
  return bit / 8 < bits.size() ? std::uint8_t(bits[bit / 8]) >> bit % 8 & 1 : 0;
}
