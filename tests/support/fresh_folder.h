/*
 * Makes a folder with a unique name under the system's temporary directory, and deletes it with
 * all that the test has put there.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

// An empty folder of the test's own, gone with it.
class FreshFolder {
 public:
  FreshFolder() : m_path((std::filesystem::temp_directory_path() / "client-test-XXXXXX").string()) {
    // mkdtemp writes the real name over the X's in place, so path() is right from here on.
    if (!mkdtemp(m_path.data())) throw std::filesystem::filesystem_error("no folder for the test", m_path, {});
  }
  ~FreshFolder() {
    // A destructor must not throw, so a failed removal is passed over.
    std::error_code ignored;
    std::filesystem::remove_all(m_path, ignored);
  }
  // A copy would remove the folder while the other still uses it.
  FreshFolder(const FreshFolder&) = delete;
  FreshFolder& operator=(const FreshFolder&) = delete;

  const std::string& path() const { return m_path; }

 private:
  std::string m_path;
};
