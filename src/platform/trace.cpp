#include "platform/trace.h"

#include <cstdio>
#include <string>

void platform::trace(std::string_view line) {
  const std::string text = std::string(line) + '\n';
  std::fwrite(text.data(), 1, text.size(), stderr);
}
