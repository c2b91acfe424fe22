#pragma once

namespace platform {

char32_t toLower(char32_t letter);  // of any script; a character without a small form stays

}  // namespace platform
