#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <string>
#include <vector>

#include "objects/call.h"
#include "platform/notifier.h"

// The one thread of the client. A turn delivers the window's notifications, runs expired timers in due order, what
// other threads have posted, and the frame when it is due; then it sleeps until there is something to do. An error that
// escapes any of them goes to the uncaught-error handler, and the loop goes on.
namespace platform {

class Timer {
 public:
  explicit Timer(double delayMs, int repeatCount = 0);  // 0: for ever
  ~Timer();
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;

  kv_Call<> onTimer;  // never called inside start(); a late timer is called once, not several times

  void start();
  void stop();
  void reset();  // stops, and counts from 0 again
  bool running() const { return m_due >= 0; }
  void setDelay(double ms);
  void setRepeatCount(int count) { m_repeatCount = count; }
  int count() const { return m_count; }

 private:
  friend struct Timers;
  std::int64_t delayMs() const;
  void start(std::int64_t due);

  double m_delay;
  int m_repeatCount;
  int m_count = 0;
  std::int64_t m_due = -1;
  std::uint64_t m_order = 0;
};

int run();                 // until exit() is called; gives its code
void turn(int maxWaitMs);  // one turn, for tests and tools
void exit(int code);
bool isExiting();

// From any thread: runs the job on the main thread in a later turn, in the order of posting.
void post(std::function<void()> job);

void setFrame(double perSecond, kv_Call<> handler);  // nullptr: no frames

// Runs a job as the loop does, errors and all. Notifications and answers from outside go through it.
void guarded(const std::function<void()>& job);
void setUncaughtHandler(kv_Call<std::exception_ptr> handler);

// The application's life.
inline const kv_EventType<> ACTIVATE{"activate"}, DEACTIVATE{"deactivate"}, EXITING{"exiting"}, SUSPEND{"suspend"};
inline const kv_EventType<std::vector<std::string>> INVOKE{"invoke"};  // launch arguments
Notifier& application();
void keepRunningInBackground(bool on);  // else there are neither frames nor timers while the application is inactive
void setActive(bool active);            // told by the window; a change raises its notification

// Where the window's notifications come from. There is at most one; without it the loop only sleeps.
struct WindowEvents {
  void (*deliver)();
  void (*wait)(int maxMs);
  void (*wake)();  // from any thread: ends a wait
};
void setWindowEvents(const WindowEvents* events);

}  // namespace platform
