/*
 * Copies text and look from one field to another, shortens a text to the lines wanted, and works
 * out from the line heights how many fit and where to scroll.
 */
#include "base/text/text_field_helper.h"

#include "platform/display/text_field.h"
#include "platform/text/utf8.h"

namespace qd_TextFieldHelper {

using platform::TextField;

namespace {
constexpr double MARGIN = 2 * TextField::GUTTER;  // what a field keeps free, both sides together

// Only in the line itself is there a character to be found: it may be much lower than its field.
std::size_t endOfOnlyLine(const TextField& textField) {
  const TextField::Line line = textField.line(0);
  // Asks at the right edge, halfway down the line. No character there means that the line ends
  // earlier, and its whole length counts.
  const int at = textField.charAt(textField.width() - MARGIN, line.top + line.height / 2);
  return at < 0 ? line.length : std::size_t(at);
}
}  // namespace

void CopyFrom(TextField& lhs, const TextField& rhs) {
  if (rhs.htmlText().empty()) lhs.setText(rhs.text());
  else lhs.setHtmlText(rhs.htmlText());
  lhs.background = rhs.background;
  lhs.backgroundColor = rhs.backgroundColor;
  lhs.setWordWrap(rhs.wordWrap());
  lhs.setMultiline(rhs.multiline());
  lhs.mouseEnabled = rhs.mouseEnabled;
  lhs.setAutoSize(rhs.autoSize());
}

bool TruncateText(TextField& textField, int nVisibleLine) {
  const bool onlyLineTooLong = nVisibleLine == 1 && textField.maxScrollH() > 0;
  if (nVisibleLine < 1 || (!onlyLineTooLong && textField.numLines() <= nVisibleLine)) return false;
  const TextField::Line last = textField.line(nVisibleLine - 1);
  const std::size_t cut = onlyLineTooLong ? endOfOnlyLine(textField) : last.offset + last.length;
  textField.replaceTail(platform::utf8::previous(textField.text(), cut), "…");
  return true;
}

int GetVisibleLine(const TextField& textField) {
  // Line heights are taken off this until one no longer fits: with 50 free and lines of 20, two
  // fit.
  double available = textField.height() - MARGIN;
  int lines = 0;
  while (lines < textField.numLines() && (available -= textField.line(lines).height) >= 0) ++lines;
  return lines;
}

int GetScrollV(const TextField& textField) { return 1 + textField.numLines() - GetVisibleLine(textField); }

}  // namespace qd_TextFieldHelper
