#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

// A program in a process of its own, which is killed when this goes.
class ChildProcess {
 public:
  explicit ChildProcess(std::vector<std::string> command);
  ~ChildProcess();
  ChildProcess(const ChildProcess&) = delete;
  ChildProcess& operator=(const ChildProcess&) = delete;

  pid_t id() const { return m_id; }
  bool hasEnded();
  bool hasSucceeded();  // it has ended, and by itself, without an error

 private:
  pid_t m_id = 0;
  bool m_hasEnded = false;
  int m_status = 0;
};
