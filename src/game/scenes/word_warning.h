#pragma once

#include <string>
#include <string_view>

// What a person reads when a text has a forbidden word.
std::string refusalOf(std::string_view word);

void warnOfWord(std::string_view word);  // in a dialog, after a name was refused for it
