#pragma once

#include <fmt/format.h>

#include <sstream>

#include "forge/io.h"

// Calls back with the first word and the others of each line that is neither empty nor a remark ("# …"). False from it,
// and what it throws, is an error that names the line.
template <class Use>
void forEachLine(const std::string& source, Use use) {
  std::istringstream lines(readOrThrow(source));
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    std::istringstream words(line);
    std::string first;
    if (!(words >> first) || first[0] == '#') continue;
    try {
      if (!use(first, words)) throw std::runtime_error(line);
    } catch (const std::runtime_error& error) {
      throw std::runtime_error(fmt::format("{}:{}: {}", source, number, error.what()));
    }
  }
}
