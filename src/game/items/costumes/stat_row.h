#pragma once

#include <string_view>

class kv_CoreControl;

// A row of a comparison, which tells of one stat. Its layout has the value at place 2 among the row's children, the
// arrows up and down at 3 and 4, and at 5 a label for the change, aligned to the right. A row that is missing is
// skipped.
void showStatValue(const kv_CoreControl* row, std::string_view value);
// The sign of the change chooses arrow and colour, and 0 has neither. The arrow stands right before the text.
void showStatChange(const kv_CoreControl* row, double change, std::string_view text);
