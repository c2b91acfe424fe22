/*
 * Turns a small set of HTML tags into plain text with runs of format. readHtml walks from tag to
 * tag: the text before a tag goes through appendUnescaped, the tag through readTag and then apply,
 * which alters a copy of the format in force. The stack of open tags keeps a whole format for each
 * level, so closing a tag brings back the one around it. Runs come out in order and without
 * overlap, as the searches in text_layout.cpp need.
 */
#include "platform/text/text_html.h"

#include <pango/pango.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <utility>

namespace platform {

namespace {

// The ";" is sought only this many bytes behind a "&", so a text full of "&" doesn't take time
// with the square of its length.
constexpr std::size_t LONGEST_ENTITY = 10, DEEPEST = 64;
constexpr std::size_t MOST_FONTS = 16;  // of different faces and sizes in one text: each takes milliseconds to find

// The character that an entity like "lt" or "#33" stands for; empty for what is none.
std::string entity(const std::string& name) {
  constexpr std::pair<std::string_view, std::string_view> known[] = {{"lt", "<"},    {"gt", ">"},   {"amp", "&"},
                                                                     {"quot", "\""}, {"apos", "'"}, {"nbsp", "\u00A0"}};
  for (const auto& [word, character] : known)
    if (word == name) return std::string(character);
  if (!name.starts_with('#')) return "";
  const bool hexadecimal = name.starts_with("#x");
  const auto code = gunichar(std::strtoul(name.c_str() + (hexadecimal ? 2 : 1), nullptr, hexadecimal ? 16 : 10));
  char character[6];
  // Zero also covers a "#" without digits, for which strtoul returns 0. The check refuses
  // surrogates and codes beyond U+10FFFF.
  if (code == 0 || !g_unichar_validate(code)) return "";
  return {character, std::size_t(g_unichar_to_utf8(code, character))};
}

// Goes over the input once and never reads its own output, so "&amp;lt;" gives "&lt;" and not "<".
void appendUnescaped(std::string& to, std::string_view text) {
  for (std::size_t at = 0; at < text.size(); ++at) {
    const std::size_t length = text[at] == '&' ? text.substr(at + 1, LONGEST_ENTITY).find(';') : text.npos;
    const std::string character = length == text.npos ? "" : entity(std::string(text.substr(at + 1, length)));
    if (character.empty()) to += text[at];
    else to += character, at += length + 1;
  }
}

std::string lowered(std::string_view text) {
  std::string result(text);
  std::ranges::transform(result, result.begin(), [](char c) { return char(g_ascii_tolower(c)); });
  return result;
}

struct Tag {
  std::string name;  // in lower case, "/b" at an end
  std::map<std::string, std::string> attributes;
};

Tag readTag(std::string_view text) {
  // Searching from 1 keeps the slash of "/b" in the name, while "br/" gives "br".
  std::size_t at = std::min(text.find_first_of(" /", 1), text.size());
  Tag tag{lowered(text.substr(0, at))};
  for (std::size_t sign; (sign = text.find('=', at)) != text.npos;) {
    const std::size_t name = text.find_first_not_of(' ', at), quote = text.find_first_of("\"'", sign);
    if (quote == text.npos) break;
    const std::size_t end = std::min(text.find(text[quote], quote + 1), text.size());
    tag.attributes[lowered(text.substr(name, sign - name))] = text.substr(quote + 1, end - quote - 1);
    at = std::min(end + 1, text.size());
  }
  return tag;
}

// False for a tag that says nothing of the format.
bool apply(Tag& tag, TextFormat& format, std::set<std::pair<std::string, double>>& fonts) {
  if (tag.name == "b") return format.bold = true;
  if (tag.name == "i") return format.italic = true;
  if (tag.name == "u") return format.underline = true;
  if (tag.name != "font") return false;
  if (PangoColor color; pango_color_parse(&color, tag.attributes["color"].c_str()))
    format.color = std::uint32_t(color.red >> 8 << 16 | color.green >> 8 << 8 | color.blue >> 8);
  const std::string& face = tag.attributes["face"];
  const long size = std::strtol(tag.attributes["size"].c_str(), nullptr, 10);
  const std::pair font(face.empty() ? format.font : face, size > 0 ? double(size) : format.size);
  // Once the set is full, a new font leaves face and size as they were. Fonts already in it still
  // work, and so does the tag's colour.
  if (fonts.size() < MOST_FONTS) fonts.insert(font);
  if (fonts.contains(font)) std::tie(format.font, format.size) = font;
  return true;
}

}  // namespace

StyledText readHtml(std::string_view html, const TextFormat& around) {
  StyledText result;
  std::vector<std::pair<std::string, TextFormat>> open;
  std::set<std::pair<std::string, double>> fonts;
  while (!html.empty()) {
    const std::size_t begin = html.find('<'), end = html.find('>', begin), start = result.text.size();
    appendUnescaped(result.text, html.substr(0, end == html.npos ? end : begin));
    // Text outside all tags gets no run; TextLayout shows it in its own format.
    if (!open.empty() && result.text.size() > start)
      result.runs.push_back({start, result.text.size(), open.back().second});
    if (end == html.npos) break;
    Tag tag = readTag(html.substr(begin + 1, end - begin - 1));
    html.remove_prefix(end + 1);

    TextFormat format = open.empty() ? around : open.back().second;
    // A "/p" that ends the input adds nothing, so "<p>a</p>" stays one line. The added line end
    // lies in no run, as start is taken anew in the next round.
    if (tag.name == "br" || (tag.name == "/p" && !html.empty())) result.text += '\n';
    else if (!open.empty() && tag.name == '/' + open.back().first) open.pop_back();
    else if (open.size() < DEEPEST && apply(tag, format, fonts)) open.emplace_back(tag.name, std::move(format));
  }
  return result;
}

}  // namespace platform
