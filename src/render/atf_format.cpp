/*
 * Reads the header in the constructor and refuses data too short for one texture of the size it
 * names; the getters then only hand out what was found.
 */
#include "render/atf_format.h"

#include <cstdint>
#include <stdexcept>

namespace {

platform::TextureFormat formatOf(int code) {
  switch (code) {
    case 0:
    case 1:
      return platform::TextureFormat::Rgba8;
    case 2:
    case 3:
    case 12:
      return platform::TextureFormat::Compressed;
    case 4:
    case 5:
    case 13:
      return platform::TextureFormat::CompressedAlpha;
    default:
      throw std::runtime_error("Invalid ATF format");
  }
}

}  // namespace

kv_AtfFormat::kv_AtfFormat(std::string bytes) : m_data(std::move(bytes)) {
  constexpr int MOST_DOUBLINGS = 14;  // no graphics processor has larger textures
  // Gives 0 past the end, so the header can be looked at before its length is checked.
  const auto at = [this](std::size_t i) { return i < m_data.size() ? int(std::uint8_t(m_data[i])) : 0; };
  const bool newer = at(6) == 255;
  // 255 in byte 6 marks the longer header: its format byte is at 12 and its texels begin at 16,
  // else at 6 and 10.
  const std::size_t format = newer ? 12 : 6;
  m_headerSize = format + 4;
  if (!isAtfData(m_data) || m_data.size() < m_headerSize) throw std::runtime_error("Invalid ATF data");
  if (at(format + 1) > MOST_DOUBLINGS || at(format + 2) > MOST_DOUBLINGS)
    throw std::runtime_error("Invalid ATF format");

  m_format = formatOf(at(format) & 0x7F);
  m_isCubeMap = at(format) & 0x80;
  m_width = 1 << at(format + 1);
  m_height = 1 << at(format + 2);
  m_numTextures = at(format + 3);
  if (newer && at(5)) m_numTextures = at(5) & 1 ? 1 : at(5) >> 1;
  if (texels().size() < platform::textureBytes(m_format, m_width, m_height))
    throw std::runtime_error("Invalid ATF data");
}

void kv_AtfFormat::dispose() {
  m_data = {};
  // texels() cuts this much off the data and would throw on the emptied text.
  m_headerSize = 0;
  kv_IBase::dispose();
}
