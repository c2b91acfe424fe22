#pragma once

#include <cstdint>
#include <map>
#include <string>

// Writes a file of texts by their ids. The client reads all files that a list names; it names every one in the folder.
void writeTextBody(const std::string& folder, const std::string& name,
                   const std::map<std::uint32_t, std::string>& texts);
