#include <cstdio>

#include "timeline/script.h"

// Prints what happens over time in the engine. See script.h.
int main() {
  std::fputs("Milliseconds, and what happened. One late call fails on purpose: its error is in the log.\n", stderr);
  std::fputs(playTimeline().c_str(), stdout);
}
