#pragma once

#include <cstdint>
#include <string>

std::string clearTimeText(std::uint32_t seconds);  // "01:15"; minutes from 100 on are written in full
