#pragma once

#include <string>
#include <string_view>

// The binary form of what the client reads most, which it takes in a third of the time: screens, figures, effects. Of
// any other file, and of one that cannot be read, nothing.
std::string binaryForm(std::string_view key, const std::string& xml);
