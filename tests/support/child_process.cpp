/*
 * Starts a program, asks without blocking whether it has ended, and kills it if it outlives its
 * object.
 */
#include "support/child_process.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <stdexcept>

ChildProcess::ChildProcess(std::vector<std::string> command) {
  std::vector<char*> words;
  for (std::string& word : command) words.push_back(word.data());
  // The list of arguments has to end with a null pointer.
  words.push_back(nullptr);
  if (posix_spawn(&m_id, words[0], nullptr, nullptr, words.data(), environ) != 0)
    throw std::runtime_error(command[0] + " cannot be started");
}

ChildProcess::~ChildProcess() {
  if (hasEnded()) return;
  kill(m_id, SIGKILL);
  // Collects the killed child, which would otherwise remain as a zombie.
  waitpid(m_id, nullptr, 0);
}

// A child can be waited for only once, so its end is remembered.
bool ChildProcess::hasEnded() { return m_hasEnded = m_hasEnded || waitpid(m_id, &m_status, WNOHANG) == m_id; }

bool ChildProcess::hasSucceeded() { return hasEnded() && WIFEXITED(m_status) && WEXITSTATUS(m_status) == 0; }
