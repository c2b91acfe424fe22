#pragma once

#include <filesystem>
#include <string>

// The folder in which the build has forged sample/asset. A program that includes this is built after it.
inline std::string forgedSample() {
  const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
  return ((std::filesystem::exists(folder / "forged") ? folder : folder.parent_path()) / "forged").string();
}
