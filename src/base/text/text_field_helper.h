#pragma once

namespace platform {
class TextField;
}

namespace qd_TextFieldHelper {

void CopyFrom(platform::TextField& lhs, const platform::TextField& rhs);  // text and look, not size and font
inline void CopyTo(const platform::TextField& lhs, platform::TextField& rhs) { CopyFrom(rhs, lhs); }

// Cuts what is more than so many lines, or the only one where the field ends, and puts "…" in place of the last
// character that stays. Says whether there was anything to cut.
bool TruncateText(platform::TextField& textField, int nVisibleLine);

int GetVisibleLine(const platform::TextField& textField);  // lines that fit
int GetScrollV(const platform::TextField& textField);      // the first line to show, from 1, so that the last one shows

}  // namespace qd_TextFieldHelper
