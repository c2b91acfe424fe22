#pragma once

#include <string>

// A short play of everything that happens over time, on a test clock: late calls, events, schedules, tweens, a pause,
// doubled speed and an error inside a call. Gives what happened, a line each with its time in milliseconds.
std::string playTimeline();
