/*
 * Lets the player edit a text field: typed, pasted and composed text, keys and pointer presses all
 * end in a new selection, a new text or both. Player changes go through edit, which calls replace
 * and then dispatches CHANGE, while select moves the caret and drops any composition. Offsets are
 * bytes in text(), but the layout is made from shownText(), which holds the composition too, so
 * the two agree only while nothing is being composed. Each show first scrolls to the caret and
 * then paints from the bottom up.
 */
#include "platform/display/edit_field.h"

#include <pango/pango.h>

#include <algorithm>
#include <cmath>

#include "platform/clock.h"
#include "platform/display/display_painter.h"
#include "platform/input/clipboard.h"
#include "platform/text/text_layout.h"
#include "platform/text/utf8.h"

namespace platform {

namespace {

constexpr int BLINK_MS = 530;
constexpr double CARET_WIDTH = 2;
// ARGB; the alpha 0x66 is 102 / 255 = 0.4, so what lies under the selection stays visible.
constexpr std::uint32_t SELECTION = 0x663D8FE0;

// Without what is damaged.
std::u32string charactersOf(std::string_view text) {
  // GLib reports damaged or cut-off bytes as -1 or -2, which as unsigned numbers exceed 0x10FFFF
  // and so fail the test below.
  std::u32string characters;
  for (std::size_t at = 0; at < text.size(); at = utf8::next(text, at))
    if (const gunichar found = g_utf8_get_char_validated(&text[at], gssize(text.size() - at)); found <= 0x10FFFF)
      characters += char32_t(found);
  return characters;
}

// Characters above 0xFFFF take a surrogate pair in UTF-16.
int unitsOf(char32_t character) { return character > 0xFFFF ? 2 : 1; }

// The last match decides, so later parts of the pattern override earlier ones. With "A-Z^Q", Q is
// first allowed by the range and then forbidden after the "^". A pattern that begins with "^"
// starts from everything allowed.
bool allows(std::u32string_view pattern, char32_t character) {
  bool isAllowed = pattern.empty() || pattern[0] == '^', allowing = true;
  std::size_t at = 0;
  const auto take = [&] {
    if (pattern[at] == '\\' && at + 1 < pattern.size()) ++at;
    return pattern[at++];
  };
  while (at < pattern.size()) {
    if (pattern[at] == '^') {
      allowing = !allowing, ++at;
      continue;
    }
    const char32_t first = take();
    // A "-" that ends the pattern makes no range; the next round takes it as a plain character.
    const bool isRange = at + 1 < pattern.size() && pattern[at] == '-';
    const char32_t last = isRange ? (++at, take()) : first;
    if (character >= first && character <= last) isAllowed = allowing;
  }
  return isAllowed;
}

// The next place where a caret may stand: never between a letter and its accent, nor inside a joined emoji.
std::size_t step(const std::string& text, std::size_t from, bool forward, bool byWord) {
  // Pango needs valid UTF-8, so a damaged text is walked character by character, even when words
  // were asked for.
  if (!g_utf8_validate_len(text.data(), text.size(), nullptr))
    return forward ? utf8::next(text, from) : utf8::previous(text, from);
  // Pango fills one entry for each gap between characters, including both ends, hence the one
  // more.
  std::vector<PangoLogAttr> places(std::size_t(g_utf8_strlen(text.data(), gssize(text.size()))) + 1);
  pango_get_log_attrs(text.data(), int(text.size()), -1, pango_language_get_default(), places.data(),
                      int(places.size()));
  std::size_t before = 0, at = 0;
  for (const PangoLogAttr& place : places) {
    // Going back, the answer is the last stop seen before `from`. In "ab cd" the words start at 0
    // and 3, so from 5 the caret goes to 3.
    if (!forward && at >= from) return before;
    if (!byWord ? place.is_cursor_position : forward ? place.is_word_end : place.is_word_start) {
      if (at > from) return at;
      before = at;
    }
    at = utf8::next(text, at);
  }
  return text.size();
}

}  // namespace

// --- The selection ---

std::size_t EditField::caret() const { return utf8::floor(text(), m_caret); }
// The stored offsets are not adjusted when the program sets another text, so each read passes them
// through utf8::floor.
std::size_t EditField::selectionBegin() const { return utf8::floor(text(), std::min(m_anchor, m_caret)); }
std::size_t EditField::selectionEnd() const { return utf8::floor(text(), std::max(m_anchor, m_caret)); }
// An offset into shownText(): while composing, the caret stands behind the composition, which
// begins where the selection did.
std::size_t EditField::shownCaret() const { return isComposing() ? selectionBegin() + m_composition.size() : caret(); }

void EditField::select(std::size_t anchor, std::size_t caret) {
  m_anchor = utf8::floor(text(), anchor);
  m_caret = utf8::floor(text(), caret);
  // Restarts the blinking, so that the caret shows at once after a move.
  m_movedAt = nowMs();
  // The composition is dropped, not entered. The layout contained it and must be made anew.
  if (!std::exchange(m_composition, {}).empty()) forgetLayout();
}

Box EditField::caretBox() const {
  const std::size_t index = layout().lineOf(shownCaret());
  const Line row = line(int(index));
  const double x = leftOf(index) + layout().edgeOf(layout().lines()[index], shownCaret(), false);
  return {std::round(x), row.top, CARET_WIDTH, row.height};
}

std::size_t EditField::gapIn(std::size_t line, double px) const {
  return layout().gapNearest(layout().lines()[line], px - leftOf(line));
}

void EditField::point(double px, double py, bool selects) {
  if (isComposing()) return;
  // Presses above the text land in the first line and those below it in the last.
  std::size_t index = 0;
  while (int(index) + 1 < numLines() && py >= line(int(index) + 1).top) ++index;
  const std::size_t gap = gapIn(index, px);
  select(selects ? m_anchor : gap, gap);
}

std::size_t EditField::destination(EditKey key) const {
  const bool forward = key.kind == EditKey::Right || key.kind == EditKey::Delete;
  const std::size_t index = layout().lineOf(caret()), last = std::size_t(numLines() - 1);
  switch (key.kind) {
    case EditKey::Up:
      return index == 0 ? 0 : gapIn(index - 1, caretBox().x);
    case EditKey::Down:
      return index == last ? text().size() : gapIn(index + 1, caretBox().x);
    case EditKey::Home:
      return key.far ? 0 : layout().lines()[index].begin;
    case EditKey::End:
      return key.far || index == last ? text().size() : gapIn(index, INFINITY);
    default:
      // Without selects, an arrow key only collapses an existing selection to the side it points
      // to. Backspace and Delete ask for a destination only when nothing is selected.
      if (!key.selects && selectionBegin() != selectionEnd()) return forward ? selectionEnd() : selectionBegin();
      if (key.far && displayAsPassword()) return forward ? text().size() : 0;  // its words are secret, too
      return step(text(), caret(), forward, key.far);
  }
}

// --- The text ---

void EditField::replace(std::size_t begin, std::size_t end, std::string_view text) {
  // The begin must lie within the text, or std::string::replace throws. setText also drops the
  // style runs and the HTML source.
  setText(std::string(this->text()).replace(begin, end - begin, text));
  select(begin + text.size(), begin + text.size());
}

void EditField::edit(std::size_t begin, std::size_t end, std::string_view text) {
  // Backspace at the very start gets here with an empty range, and must not dispatch CHANGE.
  if (begin == end && text.empty()) return;
  replace(begin, end, text);
  dispatch(CHANGE);
}

std::string EditField::accepted(std::string_view entered) const {
  // The selection is about to be replaced, so it does not count against the limits. With maxChars
  // 5 and "ell" selected in "hello", 2 units are kept and "abcd" goes in as "abc".
  const std::string kept = text().substr(0, selectionBegin()) + text().substr(selectionEnd());
  int units = 0;
  for (const char32_t character : charactersOf(kept)) units += unitsOf(character);
  const std::u32string pattern = charactersOf(restrict);
  std::string result;
  char32_t previous = 0;
  for (char32_t character : charactersOf(entered.substr(0, TextLayout::MOST_BYTES))) {
    // The pair "\r\n" gives one line end: the "\r" has already become "\n", so this one is
    // skipped.
    if (std::exchange(previous, character) == '\r' && character == '\n') continue;
    if (character == '\r') character = '\n';
    if (!allows(pattern, character)) character = g_unichar_toupper(character);
    // Line ends depend on multiline alone; `restrict` does not apply to them.
    if (character == '\n' ? !multiline() : g_unichar_iscntrl(character) || !allows(pattern, character)) continue;
    char bytes[6];
    const auto size = std::size_t(g_unichar_to_utf8(character, bytes));
    units += unitsOf(character);
    // Stops instead of skipping, so that no later, shorter character slips in behind one that did
    // not fit.
    if ((maxChars > 0 && units > maxChars) || kept.size() + result.size() + size > TextLayout::MOST_BYTES) break;
    result.append(bytes, size);
  }
  return result;
}

void EditField::enter(std::string_view text) {
  // Ends the composition first, so that handlers and the steps below see the plain text and
  // selection.
  compose({});
  if (text.empty()) return;
  Entry entry{text};
  dispatch(TEXT_INPUT, &entry);
  if (entry.cancelled) return;
  // The selection is read after the dispatch, so a handler may have moved it. Handlers see the
  // text before it is filtered.
  if (const std::string taken = accepted(text); !taken.empty()) edit(selectionBegin(), selectionEnd(), taken);
}

void EditField::compose(std::string text) {
  if (text == m_composition) return;
  m_composition = std::move(text);
  m_movedAt = nowMs();
  forgetLayout();
}

// The copy is needed because enter clears m_composition while it still reads its argument.
void EditField::finish() { enter(std::string(m_composition)); }

void EditField::press(EditKey key) {
  if (isComposing()) return;  // the keys are the input method's
  const std::size_t begin = selectionBegin(), end = selectionEnd();
  switch (key.kind) {
    case EditKey::Enter:
      if (multiline()) enter("\n");
      return;
    case EditKey::SelectAll:
      return select(0, text().size());
    case EditKey::Paste:
      return enter(clipboardText());
    case EditKey::Copy:
    case EditKey::Cut:
      // A password never reaches the clipboard, and Cut does not remove it either.
      if (begin == end || displayAsPassword()) return;
      setClipboardText(text().substr(begin, end - begin));
      if (key.kind == EditKey::Cut) edit(begin, end, "");
      return;
    case EditKey::Backspace:
      return edit(begin == end ? destination(key) : begin, end, "");
    case EditKey::Delete:
      return edit(begin, begin == end ? destination(key) : end, "");
    default:
      const std::size_t to = destination(key);
      return select(key.selects ? m_anchor : to, to);
  }
}

// --- The picture ---

StyledText EditField::shownText() const {
  if (!isComposing()) return TextField::shownText();
  TextRun composed{selectionBegin(), shownCaret(), format()};
  composed.format.underline = true;
  return {text().substr(0, selectionBegin()) + m_composition + text().substr(selectionEnd()), {composed}};
}

void EditField::scrollToCaret() {
  const int row = int(layout().lineOf(shownCaret()));
  const auto firstShownWith = [&](int last) {
    double room = height() - 2 * GUTTER - line(last).height;
    while (last > 0 && (room -= line(last - 1).height) >= 0) --last;
    return last;
  };
  // Scrolls no further than the caret needs. The upper limit also pulls the view back when lines
  // were deleted, so that no room stays empty below the text.
  setScrollV(1 + std::clamp(scrollV() - 1, firstShownWith(row), std::min(row, firstShownWith(numLines() - 1))));

  // The caret's place already includes the present scroll, so these are corrections to it. In a
  // field 100 wide, a caret at 110 is 110 - 98 = 12 too far right.
  const double x = caretBox().x - box().x, beyond = x - (width() - GUTTER), before = x - GUTTER;
  setScrollH(std::min(scrollH() + std::max(beyond, 0.0) + std::min(before, 0.0), maxScrollH()));
}

void EditField::show(DisplayPainter& painter, const Transform2D& place) {
  scrollToCaret();
  showBackground(painter, place);
  const bool hasFocus = stage()->focus() == this, hasSelection = !isComposing() && selectionBegin() != selectionEnd();
  if (hasSelection && (hasFocus || alwaysShowSelection)) showSelection(painter, place);
  showText(painter, place);
  // Visible for the first 530 ms after a move, hidden for the next 530, and so on.
  if (hasFocus && !hasSelection && (nowMs() - m_movedAt) / BLINK_MS % 2 == 0)
    painter.fill(place, intersect(caretBox(), clip()), 0xFF000000 | format().color);
}

void EditField::showSelection(DisplayPainter& painter, const Transform2D& place) const {
  for (std::size_t index = layout().lineOf(selectionBegin()); index <= layout().lineOf(selectionEnd()); ++index) {
    if (int(index) + 1 < scrollV()) continue;
    const TextLayout::Line& glyphs = layout().lines()[index];
    const double from = layout().edgeOf(glyphs, selectionBegin(), false);
    const double to = layout().edgeOf(glyphs, selectionEnd(), false);
    const Line row = line(int(index));
    // In right-to-left text the end of the selection may lie left of its beginning.
    const Box marked{leftOf(index) + std::min(from, to), row.top, std::abs(to - from), row.height};
    painter.fill(place, intersect(marked, clip()), SELECTION);
  }
}

}  // namespace platform
