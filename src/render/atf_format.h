#pragma once

#include <string>
#include <string_view>

#include "objects/ref.h"
#include "platform/gpu/gpu.h"

// A texture file that goes to the graphics processor as it is: a header, then its texels in one size, as bytes R, G, B,
// A or as ETC2 blocks. Their colours are straight.
class kv_AtfFormat final : public kv_IBase {
 public:
  explicit kv_AtfFormat(std::string bytes);  // throws when they are something else
  void dispose() override;

  static bool isAtfData(std::string_view bytes) { return bytes.starts_with("ATF"); }

  platform::TextureFormat format() const { return m_format; }
  int width() const { return m_width; }
  int height() const { return m_height; }
  int numTextures() const { return m_numTextures; }
  bool isCubeMap() const { return m_isCubeMap; }
  const std::string& data() const { return m_data; }
  std::string_view texels() const { return std::string_view(m_data).substr(m_headerSize); }

 private:
  platform::TextureFormat m_format;
  int m_width, m_height, m_numTextures;
  bool m_isCubeMap;
  std::size_t m_headerSize;
  std::string m_data;
};
