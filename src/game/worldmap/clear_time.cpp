/*
 * Splits seconds into minutes and rest, without hours: 6000 gives 100:00.
 */
#include "game/worldmap/clear_time.h"

#include <fmt/format.h>

std::string clearTimeText(std::uint32_t seconds) { return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60); }
