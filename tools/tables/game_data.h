#pragma once

#include <string>
#include <vector>

// Starts the constants, the texts and all tables as the client does, from a folder with its content and a storage
// folder with installed patches, which may be empty. False when a table is missing; the others are there.
bool loadGameData(const std::string& content, const std::string& storage = "");

// All that the client wrote into its log meanwhile.
const std::vector<std::string>& loadingLog();
