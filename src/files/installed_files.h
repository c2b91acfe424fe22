#pragma once

#include <string>
#include <string_view>

#include "files/patch_records.h"
#include "platform/io_error.h"

// The patch files in the storage folder, and the history that tells how each of them is stored. The keys come from
// lists and packs whose readers have refused those that lead elsewhere.
namespace kv_InstalledFiles {

// Does to one file what the entry of a pack says. That there is nothing to delete is no error.
bool Install(const kv_PackFileChunk& chunk, platform::IoError* error = nullptr);
bool Remove(std::string_view key, platform::IoError* error = nullptr);

kv_FileHistory LoadHistory();
bool SaveHistory(const kv_FileHistory& history, platform::IoError* error = nullptr);

}  // namespace kv_InstalledFiles
