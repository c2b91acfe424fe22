#pragma once

// Letters and presents are dated in seconds of the wall clock, counted as if it showed UTC.
int wallClockSeconds();
