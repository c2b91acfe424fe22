/*
 * Runs jobs in forked processes, in two passes: those marked isLast start once the others have
 * ended well. A job that leavesNames runs in this process instead, so what it leaves in memory is
 * passed on to children forked later.
 */
#include "forge/side_by_side.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <system_error>
#include <thread>

namespace {

bool runsWell(const ForgeJob& job) {
  try {
    return job.run(), true;
  } catch (const std::exception& error) {
    fmt::print(stderr, "forge: {}\n", error.what());
    return false;
  }
}

void start(const ForgeJob& job) {
  const pid_t child = fork();
  if (child < 0) throw std::system_error(errno, std::generic_category(), "no process for a source");
  // _exit leaves out the exit handlers and output buffers that the child has copied from its
  // parent.
  if (child == 0) _exit(runsWell(job) ? 0 : 1);
}

bool oneEndsWell() {
  int status = 0;
  if (wait(&status) < 0) return false;
  if (WIFSIGNALED(status)) fmt::print(stderr, "forge: a source was not finished: {}\n", strsignal(WTERMSIG(status)));
  return status == 0;
}

}  // namespace

bool runSideBySide(std::span<const ForgeJob> jobs) {
  for (const bool isLast : {false, true}) {
    bool isWell = true;
    unsigned running = 0;
    for (const ForgeJob& job : jobs) {
      if (job.isLast != isLast) continue;
      // With 8 hardware threads up to nine children run at once; if the number is unknown, 0, it
      // is one.
      if (running > std::thread::hardware_concurrency()) isWell &= oneEndsWell(), --running;
      if (job.leavesNames) isWell &= runsWell(job);
      else start(job), ++running;
    }
    // Waits for the rest even after a failure, so no child outlives its pass.
    for (; running > 0; --running) isWell &= oneEndsWell();
    if (!isWell) return false;
  }
  return true;
}

// Waits until the lock is free. Forked children share it, so it lasts until their copies of the
// descriptor are closed too.
FolderLock::FolderLock(const std::string& folder) : m_folder(open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
  if (flock(m_folder, LOCK_EX) != 0) throw std::system_error(errno, std::generic_category(), folder);
}

FolderLock::~FolderLock() { close(m_folder); }
