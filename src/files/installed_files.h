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
void RemoveAllBut(const std::vector<kv_FileHistoryInfo>& listed, std::uint32_t version);  // but those up to it

kv_FileHistory LoadHistory();
bool SaveHistory(const kv_FileHistory& history, platform::IoError* error = nullptr);
bool IsWhole(const kv_FileHistory& history);  // sound, and each file is as large as it says

// The data version that all installed files have reached; 0 before the first.
std::uint32_t LoadVersion();
bool SaveVersion(std::uint32_t version, platform::IoError* error = nullptr);

// Saves that version with a history of the listed files as the disk has them now: a server may list what it never
// sends.
bool SaveReached(std::uint32_t version, kv_FileHistory listed, platform::IoError* error = nullptr);

// The part of that version which a server's list bears out: up to the first file that is lost, or came by another list.
// `newest` is the list's version.
std::uint32_t WholeVersion(const std::vector<kv_FileHistoryInfo>& listed, std::uint32_t newest);
void DoubtVersion();  // so that the next start compares all with the server's list

}  // namespace kv_InstalledFiles
