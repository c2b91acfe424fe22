#pragma once

#include <stdexcept>
#include <string>

#include "platform/files.h"

inline std::string readOrThrow(const std::string& path) {
  platform::IoError error;
  auto bytes = platform::readFile(path, &error);
  if (!bytes) throw std::runtime_error(error.text);
  return std::move(*bytes);
}

inline void writeOrThrow(const std::string& path, std::string_view bytes) {
  platform::IoError error;
  if (!platform::writeFile(path, bytes, &error)) throw std::runtime_error(error.text);
}
