#pragma once

#include <string_view>

// A dialog that shows the forbidden word for which a name or a text was refused.
void warnOfWord(std::string_view word);
