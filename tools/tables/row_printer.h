#pragma once

#include <string>
#include <string_view>

// Everything that the tables say about a row, in words, and then alike about the rows that it names. The row is asked
// by the kind of its id or by its table, and by its name or number: ("SkillCID", "fireball"), ("PCBaseExpInfo", "5").
// Throws std::runtime_error when there is none.
std::string showRow(std::string_view kindOrTable, std::string_view key);
