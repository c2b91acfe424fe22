/*
 * Carries a text format to the platform's format, and to and from a binary record and an XML
 * element. Optional fields tell unset from false or zero: for the platform, unset leaves the
 * present value standing. Two tables of members drive both stored forms, so an entry added to one
 * is written and read everywhere. What is stored is the alias that was asked for, not the font it
 * led to.
 */
#include "ui/text/text_format.h"

#include <algorithm>
#include <cctype>
#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "files/xml_names.h"

namespace {

// The names are the XML attributes. The binary form has no names, so the order of both tables is
// its layout, and moving an entry would misread existing data.
constexpr std::pair<const char*, std::optional<bool> kv_TextFormat::*> FLAGS[] = {
    {"bold", &kv_TextFormat::bold}, {"italic", &kv_TextFormat::italic}, {"underline", &kv_TextFormat::underline}};
constexpr std::pair<const char*, std::optional<double> kv_TextFormat::*> LENGTHS[] = {
    {"leftmargin", &kv_TextFormat::leftMargin},
    {"rightmargin", &kv_TextFormat::rightMargin},
    {"indent", &kv_TextFormat::indent},
    {"leading", &kv_TextFormat::leading},
    {"letterspacing", &kv_TextFormat::letterSpacing}};

}  // namespace

std::string_view kv_TextAlignType::named(std::string_view name) {
  // Only the given name is lowered, so "Center" finds CENTER as long as the constants are in lower
  // case. The cast matters because tolower() is undefined for negative characters. An unknown name
  // gives an empty view.
  for (const std::string_view known : {NONE, TOP, MIDDLE, BOTTOM, LEFT, CENTER, RIGHT})
    if (std::ranges::equal(name, known, {}, [](unsigned char c) { return std::tolower(c); })) return known;
  return {};
}

void kv_TextFormat::setFontAlias(std::string_view alias) {
  // Kept even if GetFont() falls back to the default, so that saving writes the alias that was
  // asked for.
  m_alias = alias;
  m_font = kv_FontMgr::INST().GetFont(m_alias);
}

void kv_TextFormat::CopyFrom(const kv_TextFormat& source) {
  *this = source;
  // Looked up again, since the source may have got its font while ForceUsingDefaultFont was
  // different.
  m_font = kv_FontMgr::INST().GetFont(m_alias);
}

void kv_TextFormat::CopyToFormat(platform::TextFormat& native) const {
  using enum platform::TextFormat::Align;
  const std::string_view side = kv_TextAlignType::named(align);
  // The right side is complete before it is assigned, so value_or() still sees the old native
  // values. The colour loses its top byte, 0xFFFFFFFF becoming 0xFFFFFF, and any side but centre
  // and right comes out as left.
  native = {.font = font(),
            .size = double(size),
            .color = color & 0xFFFFFF,
            .bold = bold.value_or(native.bold),
            .italic = italic.value_or(native.italic),
            .underline = underline.value_or(native.underline),
            .align = side == kv_TextAlignType::CENTER  ? Center
                     : side == kv_TextAlignType::RIGHT ? Right
                                                       : Left,
            .leftMargin = leftMargin.value_or(native.leftMargin),
            .rightMargin = rightMargin.value_or(native.rightMargin),
            .indent = indent.value_or(native.indent),
            .leading = leading.value_or(native.leading),
            .letterSpacing = letterSpacing.value_or(native.letterSpacing)};
}

namespace qd_UITextFormatHeler {

kv_ByteWriter& SerailizeBinary(kv_ByteWriter& out, const kv_TextFormat& format) {
  out.text(format.askedAlias());
  out.i32(format.size);
  out.u32(format.color);
  out.text(format.align);
  for (const auto& [name, flag] : FLAGS) out.flag((format.*flag).value_or(false));
  // Lengths go out as whole numbers, and an unset one as 0.
  for (const auto& [name, length] : LENGTHS) out.i32(kv_ToInt((format.*length).value_or(0)));
  return out;
}

// Reads in the very order of SerailizeBinary(). Every optional field is set afterwards, even one
// that was unset when written, and so overrides the native value in CopyToFormat().
void DeserializeBinary(kv_ByteReader& in, kv_TextFormat& format) {
  format.setFontAlias(in.text());
  format.size = in.i32();
  format.color = in.u32();
  format.align = in.text();
  for (const auto& [name, flag] : FLAGS) format.*flag = in.flag();
  for (const auto& [name, length] : LENGTHS) format.*length = in.i32();
}

bool SerializeXML(pugi::xml_node element, const kv_TextFormat& format) {
  element.set_name("textformat");
  element.append_attribute("fontalias") = format.askedAlias().c_str();
  element.append_attribute("size") = format.size;
  element.append_attribute("color") = format.color;
  element.append_attribute("align") = format.align.c_str();
  // Comparing the optional with true skips both unset and false, so neither leaves an attribute.
  for (const auto& [name, flag] : FLAGS)
    if (format.*flag == true) element.append_attribute(name) = true;
  for (const auto& [name, length] : LENGTHS)
    if (const double value = (format.*length).value_or(0); value != 0)
      element.append_attribute(name) = kv_NumberText(value).c_str();
  return true;
}

void DeserializeXML(const pugi::xml_node& element, kv_TextFormat& format) {
  format.setFontAlias(element.attribute("fontalias").value());
  format.size = kv_XmlInt(element, "size");
  format.color = std::uint32_t(kv_XmlInt(element, "color"));
  format.align = element.attribute("align").value();
  // The presence of the attribute is what counts, as SerializeXML() writes it only for true.
  // Without one the format keeps the flag it came with, and the same holds for the lengths.
  for (const auto& [name, flag] : FLAGS)
    if (element.attribute(name)) format.*flag = true;
  for (const auto& [name, length] : LENGTHS)
    if (element.attribute(name)) format.*length = kv_XmlInt(element, name);
}

}  // namespace qd_UITextFormatHeler
