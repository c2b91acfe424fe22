/*
 * Keeps a table of up to eight players in memory that the processes share, each with its process
 * id and its own count of milliseconds. A player must get its place from add() before its time can
 * pass. mayPass() then refuses whoever is more than 40 ms ahead of another, until that one catches
 * up or the process that started it finds that it has ended and frees its place.
 */
#include "support/journeys/shared_time.h"

#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <stdexcept>
#include <string>

namespace {

constexpr const char* MEMORY = "SHARED_TIME";  // its file descriptor
constexpr int LONGEST_LEAD_MS = 40;

}  // namespace

struct SharedTime::Times {
  struct Player {
    std::atomic<pid_t> process;  // 0: nobody
    std::atomic<std::int64_t> ms;
  };
  Player* find(pid_t process) {
    Player* const found = std::ranges::find(players, process, [](const Player& one) { return one.process.load(); });
    return found == std::end(players) ? nullptr : found;
  }
  Player players[8];
};

SharedTime& SharedTime::INST() {
  static SharedTime time;
  return time;
}

SharedTime::SharedTime()
    : m_isInherited(std::getenv(MEMORY)), m_times([this]() -> Times& {
        // Without the close-on-exec flag the descriptor stays open in a started program, under the
        // number that the environment tells.
        const int file = m_isInherited ? std::atoi(std::getenv(MEMORY)) : memfd_create(MEMORY, 0);
        // The new memory is all zeros, so each place begins as free.
        if (!m_isInherited && ftruncate(file, sizeof(Times)) != 0) throw std::runtime_error("no memory to share");
        void* const memory = mmap(nullptr, sizeof(Times), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        if (memory == MAP_FAILED) throw std::runtime_error("the shared time cannot be read");
        setenv(MEMORY, std::to_string(file).c_str(), 1);
        return *static_cast<Times*>(memory);
      }()) {
  if (m_isInherited) prctl(PR_SET_PDEATHSIG, SIGKILL);  // else it would wait for a dead process
  else m_times.players[0].process = getpid();
}

void SharedTime::add(pid_t started) {
  Times::Player* const place = m_times.find(0);
  if (!place) throw std::logic_error("too many processes play this test");
  // The time goes in before the process id. In the other order a player could see the place taken
  // with an old time, and be held up by it.
  place->ms = m_times.find(getpid())->ms.load();
  place->process = started;
}

bool SharedTime::mayPass(int ms) {
  Times::Player* const own = m_times.find(getpid());
  if (!own) return false;  // whoever has started it is about to add it
  for (Times::Player& other : m_times.players) {
    // With an own time of 1000, another at 960 holds nobody up, but one at 959 does.
    if (other.process == 0 || other.ms + LONGEST_LEAD_MS >= own->ms) continue;
    if (!hasEnded(other.process)) return false;
    other.process = 0;
  }
  own->ms += ms;
  return true;
}

// Only those whom this process has started; the others hear of it by the place that becomes free.
bool SharedTime::hasEnded(pid_t process) const {
  // WNOWAIT leaves the exit status for a later wait. An error counts as an end too, as when the
  // status has been collected already.
  siginfo_t end{};
  return !m_isInherited && (waitid(P_PID, id_t(process), &end, WEXITED | WNOHANG | WNOWAIT) != 0 || end.si_pid != 0);
}
