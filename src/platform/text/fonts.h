#pragma once

#include <string>
#include <vector>

// A font's name is "_sans", "_serif", "_typewriter" or a family that the system knows, which " Bold" may follow. Any
// other name shows as the system's default. Characters that a font lacks come from one that has them, Japanese first.
namespace platform {

bool hasFont(const std::string& name);
std::vector<std::string> fontFamilies();  // of the system, sorted

}  // namespace platform
