#pragma once

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

#include "forged_sample.h"

// The real program, in its own process. It is killed when this goes. A test that uses it depends on the client in
// tests/CMakeLists.txt.
class ClientProcess {
 public:
  ClientProcess(const std::string& appFolder, const std::string& storage, std::vector<std::string> arguments = {}) {
    setenv("CLIENT_APP_FOLDER", appFolder.c_str(), 1);
    setenv("CLIENT_STORAGE_FOLDER", storage.c_str(), 1);
    arguments.insert(arguments.begin(), std::filesystem::path(forgedSample()).parent_path() / "client");
    std::vector<char*> command;
    for (std::string& argument : arguments) command.push_back(argument.data());
    command.push_back(nullptr);
    if (posix_spawn(&m_id, command[0], nullptr, nullptr, command.data(), environ) != 0)
      throw std::runtime_error("no client");
  }
  ~ClientProcess() { kill(m_id, SIGKILL), waitpid(m_id, nullptr, 0); }
  ClientProcess(const ClientProcess&) = delete;
  ClientProcess& operator=(const ClientProcess&) = delete;

  pid_t id() const { return m_id; }

 private:
  pid_t m_id = 0;
};
