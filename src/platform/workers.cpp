/*
 * Runs posted work on a few threads that share one queue, started at the first post and joined
 * when the program exits.
 */
#include "platform/workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "platform/real_work.h"

namespace platform {

namespace {

class Workers {
 public:
  Workers() {
    // Leaves a core to the main thread: 4 cores give 3 workers, 16 give 7, and an unknown count,
    // reported as 0, gives 1.
    const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 8u) - 1;
    for (unsigned i = 0; i < count; ++i) m_threads.emplace_back([this] { work(); });
  }

  void add(std::function<void()> work) {
    {
      const std::lock_guard lock(m_mutex);
      m_waiting.push_back(std::move(work));
    }
    m_changed.notify_one();
  }

  // Waits for what is being worked on; the rest never begins.
  void end() {
    {
      const std::lock_guard lock(m_mutex);
      m_ending = true;
    }
    m_changed.notify_all();
    for (auto& thread : m_threads) thread.join();
  }

 private:
  void work() {
    std::unique_lock lock(m_mutex);
    while (true) {
      m_changed.wait(lock, [this] { return m_ending || !m_waiting.empty(); });
      if (m_ending) return;
      auto next = std::move(m_waiting.front());
      m_waiting.pop_front();
      // Work runs unlocked, so others can go on and it may post more itself. What it captured is
      // also destroyed before the lock is taken again.
      lock.unlock();
      next();
      next = nullptr;
      lock.lock();
    }
  }

  std::mutex m_mutex;
  std::condition_variable m_changed;
  std::deque<std::function<void()>> m_waiting;
  bool m_ending = false;
  std::vector<std::thread> m_threads;
};

}  // namespace

void postToWorker(std::function<void()> work) {
  // Never deleted; the static object below joins the threads at exit.
  static Workers& workers = *new Workers;
  static const struct AtExit {
    ~AtExit() { workers.end(); }
  } atExit;
  workers.add([work = std::move(work), counted = RealWork(RealWork::WORKER)] { work(); });
}

}  // namespace platform
