#pragma once

namespace platform {

// Lives while something is under way that takes real time, until its result has been posted to the loop. A test whose
// clock stands still waits for it, so that a slow machine brings no time-out. On any thread.
class RealWork {
 public:
  enum Kind { WORKER, NETWORK };  // a worker's job; a web request or a connection being made

  explicit RealWork(Kind kind);
  RealWork(const RealWork& other) : RealWork(other.m_kind) {}
  RealWork& operator=(const RealWork&) = delete;
  ~RealWork();

  // Also while a posted job waits for its turn. On the main thread.
  static bool isUnderWay(bool withNetwork = true);

 private:
  Kind m_kind;
};

}  // namespace platform
