/*
 * Reads the marks of a label's text by taking them off the front of a view. read() and
 * eachCharacter() test in the same order: a disarmed mark, an opening, then a closing, which
 * counts only while a span is open. They must stay alike, or a text that appears bit by bit would
 * differ from the whole one.
 */
#include "ui/text/text_markup.h"

#include <fmt/format.h>

#include "platform/text/utf8.h"

namespace kv_TextMarkup {

namespace {

// Stands before a mark that is none. Unicode leaves this code to programs, so no text holds it by right.
constexpr std::string_view PLAIN = "\uFDD0";
// All are single ASCII bytes, so a search by bytes cannot hit the inside of a longer UTF-8
// character.
constexpr std::string_view MARKS = "{#}<>&";
constexpr std::size_t OPENING = 3;  // "{#1"

bool take(std::string_view& text, std::string_view start) {
  if (!text.starts_with(start)) return false;
  text.remove_prefix(start.size());
  return true;
}

char takeByte(std::string_view& text) {
  const char byte = text.front();
  text.remove_prefix(1);
  return byte;
}

// Leaves the mark itself for the caller. PLAIN before anything else is dropped, which may leave
// the text empty even though it was not before.
bool takePlainMark(std::string_view& text) {
  while (take(text, PLAIN))
    if (!text.empty() && MARKS.find(text.front()) != MARKS.npos) return true;
  return false;
}

bool opensSpan(std::string_view text) {
  // One digit only: "{#12" opens format 1 and shows "2".
  return text.size() > 2 && text.starts_with("{#") && text[2] >= '0' && text[2] <= '9';
}

}  // namespace

std::string plain(std::string_view foreign) {
  std::string safe;
  for (const char byte : foreign) {
    if (MARKS.find(byte) != MARKS.npos) safe += PLAIN;
    safe += byte;
    // Checked on the result after each byte, so pieces that join into PLAIN once another is
    // removed go too.
    if (safe.ends_with(PLAIN))
      safe.resize(safe.size() - PLAIN.size());  // it would disarm the mark that follows the text
  }
  return safe;
}

platform::StyledText read(std::string_view text, const platform::TextFormat& around,
                          std::span<const kv_TextFormat> formats) {
  platform::StyledText result;
  std::vector<std::size_t> open;
  std::size_t begin = 0;
  const auto endRun = [&] {
    // The innermost span decides: "{#1a{#2b#}c#}" gives runs for a, b and c in formats 1, 2 and 1,
    // if these exist. Empty runs are left out.
    if (!open.empty() && open.back() < formats.size() && begin < result.text.size()) {
      platform::TextRun& run = result.runs.emplace_back(platform::TextRun{begin, result.text.size(), around});
      formats[open.back()].CopyToFormat(run.format);
      run.format.align = around.align;
    }
    begin = result.text.size();
  };
  while (true) {
    const bool isPlain = takePlainMark(text);
    if (text.empty()) break;
    if (!isPlain && opensSpan(text)) {
      endRun();
      open.push_back(std::size_t(text[2] - '0'));
      text.remove_prefix(OPENING);
    } else if (!isPlain && !open.empty() && take(text, "#}")) {
      endRun();
      open.pop_back();
    } else {
      result.text += takeByte(text);
    }
  }
  endRun();
  return result;
}

namespace {

// Calls onCharacter(what follows it), and gives the marks that are left open.
template <class Visit>
std::string eachCharacter(std::string_view text, Visit onCharacter) {
  std::string open;
  while (true) {
    const bool isPlain = takePlainMark(text);
    if (text.empty()) return open;
    if (!isPlain && opensSpan(text)) {
      open += text.substr(0, OPENING);
      text.remove_prefix(OPENING);
    } else if (!isPlain && !open.empty() && take(text, "#}")) {
      // Each opening has three bytes, so this cuts off the innermost: "{#1{#2" becomes "{#1".
      open.resize(open.size() - OPENING);
    } else {
      text.remove_prefix(platform::utf8::next(text, 0));
      onCharacter(text);
    }
  }
}

}  // namespace

std::vector<std::size_t> characterEnds(std::string_view text) {
  std::vector<std::size_t> ends;
  // For "{#1Lv#}" this gives 4 and 5.
  eachCharacter(text, [&](std::string_view rest) { ends.push_back(text.size() - rest.size()); });
  return ends;
}

std::string openMarks(std::string_view text) {
  return eachCharacter(text, [](std::string_view) {});
}

std::string toHtml(std::string_view text) {
  std::string html;
  // A disarmed mark becomes its numeric entity, 60 for "<"; other bytes pass unchanged, so HTML
  // tags keep working.
  while (!text.empty())
    if (takePlainMark(text)) html += fmt::format("&#{};", int(takeByte(text)));
    else if (!text.empty()) html += takeByte(text);
  return html;
}

}  // namespace kv_TextMarkup
