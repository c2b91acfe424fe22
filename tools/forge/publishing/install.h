#pragma once

#include <set>
#include <string>

// Installs what a folder of patch lists and packs holds newer than the storage folder has, as the launcher does from
// the server: everything is read and checked before the first file is touched. Throws with a message.
void installPatches(const std::string& server);

// Prints how these keys open in each of the four modes; without any, how every file of the two folders does.
void printContent(const std::string& contentFolder, std::set<std::string> keys = {});
