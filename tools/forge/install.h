#pragma once

#include <set>
#include <string>

// Installs what a folder of patch lists and packs holds newer than the storage folder has, as the launcher does from
// the server: everything is read and checked before the first file is touched. Throws with a message.
void installPatches(const std::string& server);

// Prints how these keys and each file of the storage folder and the content folder open, in each of the four modes.
void printContent(const std::string& contentFolder, std::set<std::string> keys = {});
