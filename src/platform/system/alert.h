#pragma once

#include <string>

namespace platform {

// Shows a text with one button above everything and waits for it. Without a display the text goes to standard error.
void alert(const std::string& text, const std::string& button);

}  // namespace platform
