#pragma once

#include "objects/call.h"

// The late calls: they wait for their due time on the real clock and run earliest first, at each flush. The frame
// flushes at its start and end, a timer between frames. One flush runs calls for about 50 ms and leaves the rest to a
// timer.
namespace qd_EventHelper {

int DispatchEvent(double delayMs, kv_Call<> call);  // gives a handle, -1 for an empty call
bool CancelEvent(int handle);                       // whether such a call was waiting
void ForceFlush();

bool isPause();
void setPause(bool pause);  // while it holds nothing runs; its end flushes

// Runs a call now. An error in it is reported and goes no further; says whether there was none.
void ReportCaught();
template <class... Args>
bool Run(const kv_Call<Args...>& call, std::type_identity_t<Args>... args) {
  try {
    call(std::forward<Args>(args)...);
    return true;
  } catch (...) {
    ReportCaught();
    return false;
  }
}

void reset();  // drops everything that waits

}  // namespace qd_EventHelper
