#pragma once

#include <cstdlib>
#include <filesystem>

#include "forged_sample.h"
#include "support/child_process.h"

// The real program, in its own process. A test that uses it depends on the client in tests/CMakeLists.txt.
class ClientProcess : public ChildProcess {
 public:
  ClientProcess(const std::string& appFolder, const std::string& storage, std::vector<std::string> arguments = {})
      : ChildProcess(command(appFolder, storage, std::move(arguments))) {}

 private:
  static std::vector<std::string> command(const std::string& appFolder, const std::string& storage,
                                          std::vector<std::string> arguments) {
    setenv("CLIENT_APP_FOLDER", appFolder.c_str(), 1);
    setenv("CLIENT_STORAGE_FOLDER", storage.c_str(), 1);
    arguments.insert(arguments.begin(), std::filesystem::path(forgedSample()).parent_path() / "client");
    return arguments;
  }
};
