/*
 * Reads, parses and writes files so that a failure becomes a std::runtime_error with a message,
 * which lets callers use the result without a check.
 */
#pragma once

#include <fmt/format.h>

#include <pugixml.hpp>
#include <stdexcept>
#include <string>

#include "platform/files.h"

inline std::string readOrThrow(const std::string& path) {
  platform::IoError error;
  auto bytes = platform::readFile(path, &error);
  if (!bytes) throw std::runtime_error(error.text);
  return std::move(*bytes);
}

inline pugi::xml_document readXmlOrThrow(const std::string& path) {
  pugi::xml_document document;
  // load_string copies the text, so the temporary string may go after this line. It stops at the
  // first zero byte.
  if (const auto result = document.load_string(readOrThrow(path).c_str()); !result)
    throw std::runtime_error(fmt::format("{}: {} at {}", path, result.description(), result.offset));
  return document;
}

inline void writeOrThrow(const std::string& path, std::string_view bytes) {
  platform::IoError error;
  if (!platform::writeFile(path, bytes, &error)) throw std::runtime_error(error.text);
}

// Of packs or of files.
template <class List>
List readListOrThrow(const std::string& path) {
  List list = List::read(readOrThrow(path));
  if (!list.error.empty()) throw std::runtime_error(path + ": " + list.error);
  return list;
}
