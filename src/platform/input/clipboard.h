#pragma once

#include <string>

// The system's clipboard. Before there is a window it is the program's own.
namespace platform {

std::string clipboardText();
void setClipboardText(const std::string& text);

}  // namespace platform
