#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/text/text_format.h"
#include "ui/text/font_mgr.h"

class kv_ByteReader;
class kv_ByteWriter;
namespace pugi {
class xml_node;
}

// The names of alignments, which may be written in any case.
namespace kv_TextAlignType {

inline constexpr std::string_view NONE = "none", TOP = "top", MIDDLE = "middle", BOTTOM = "bottom";
inline constexpr std::string_view LEFT = "left", CENTER = "center", RIGHT = "right";

std::string_view named(std::string_view name);  // the constant, or empty for what is no such name

}  // namespace kv_TextAlignType

// How the characters of a label look. What is not set stays as the text around it has it.
class kv_TextFormat {
 public:
  int size = 12;
  std::uint32_t color = 0;  // RGB
  std::string align{kv_TextAlignType::LEFT};
  std::optional<bool> bold, italic, underline;
  std::optional<double> leftMargin, rightMargin, indent, leading, letterSpacing;

  const std::string& fontAlias() const { return m_font->fontByName(); }
  void setFontAlias(std::string_view alias);
  const std::string& askedAlias() const { return m_alias; }  // what documents keep, whichever font it gave
  const std::string& font() const { return m_font->familyName(); }
  bool isEmbed() const { return m_font->embedFont(); }

  void CopyFrom(const kv_TextFormat& source);  // unlike an assignment, it looks the font up again
  void CopyToFormat(platform::TextFormat& native) const;
  bool operator==(const kv_TextFormat&) const = default;

 private:
  std::string m_alias = "basicfont";
  kv_Ref<kv_Font> m_font = kv_FontMgr::INST().GetFont(m_alias);
};

namespace qd_TextFormatHelper {
inline void CopyFrom(platform::TextFormat& destination, const platform::TextFormat& source) { destination = source; }
}  // namespace qd_TextFormatHelper

// A format in UI documents. The binary form has no unset fields: they come back as false and 0.
namespace qd_UITextFormatHeler {

kv_ByteWriter& SerailizeBinary(kv_ByteWriter& out, const kv_TextFormat& format);
void DeserializeBinary(kv_ByteReader& in, kv_TextFormat& format);
bool SerializeXML(pugi::xml_node element, const kv_TextFormat& format);  // and names it "textformat"
void DeserializeXML(const pugi::xml_node& element, kv_TextFormat& format);

}  // namespace qd_UITextFormatHeler
