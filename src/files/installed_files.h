#pragma once

#include <string>
#include <string_view>

#include "files/patch_records.h"
#include "platform/io_error.h"

// The patch files in the storage folder, and the history that tells how each of them is stored. The keys come from
// lists and packs whose readers have refused those that lead elsewhere.
namespace kv_InstalledFiles {

// Does to one file what the entry of a pack says. A deletion that fails is no error. A pack that was broken
// off is installed again, since the version is saved after its last entry.
bool Install(const kv_PackFileChunk& chunk, platform::IoError* error = nullptr);
bool Remove(std::string_view key, platform::IoError* error = nullptr);
void RemoveAllBut(const std::vector<kv_FileHistoryInfo>& files);  // what others may have left

// There is a history only of a patch that went through. Whoever doubts what is installed removes it: then all is
// compared with the server's lists.
kv_FileHistory LoadHistory();
bool SaveHistory(const kv_FileHistory& history, platform::IoError* error = nullptr);
bool RemoveHistory(platform::IoError* error = nullptr);

std::uint32_t SizeOf(const kv_FileHistoryInfo& file);  // on the disk; 0 also when it is missing
bool IsWhole(const kv_FileHistory& history);           // sound, and each file still has its size

// The data version that all installed files have reached; 0 before the first.
std::uint32_t LoadVersion();
bool SaveVersion(std::uint32_t version, platform::IoError* error = nullptr);

// The part of that version which a server's list bears out: up to the first file that is missing, has another size or
// came with another version. Another server may have stood in for this one, or somebody have tidied the folder.
std::uint32_t WholeVersion(const std::vector<kv_FileHistoryInfo>& listed);

}  // namespace kv_InstalledFiles
