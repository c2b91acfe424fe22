/*
 * Makes a uniquely named folder among the temporary ones and removes it with all it holds in the
 * destructor. It can't be copied, as two owners would remove the same folder.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

// An empty folder of the program's own, gone with this object.
class FreshFolder {
 public:
  FreshFolder() : m_path((std::filesystem::temp_directory_path() / "client-XXXXXX").string()) {
    if (!mkdtemp(m_path.data())) throw std::filesystem::filesystem_error("no folder of our own", m_path, {});
  }
  ~FreshFolder() {
    // With an error code remove_all reports failure without throwing out of the destructor.
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
  }
  FreshFolder(const FreshFolder&) = delete;
  FreshFolder& operator=(const FreshFolder&) = delete;

  const std::string& path() const { return m_path; }

 private:
  std::string m_path;
};
