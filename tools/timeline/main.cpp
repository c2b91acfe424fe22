#include <cstdio>

#include "timeline/script.h"

// Prints what happens over time in the engine. See script.h.
int main() { std::fputs(playTimeline().c_str(), stdout); }
