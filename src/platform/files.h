#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/io_error.h"

// Files and folders. A path begins with "app:/", the folder of the application, which is only read, or with
// "app-storage:/", the one that it may write to; any other is a path of the system. "/" parts the folders. Content is
// asked for in lower case whatever its name on the disk, so reading ignores the case of letters outside the storage.
// All of this may be called on any thread.
namespace platform {

bool fileExists(const std::string& path);  // a file or a folder
std::optional<std::uint64_t> fileSize(const std::string& path);
std::optional<std::string> readFile(const std::string& path, IoError* error = nullptr);

// These make the folders that are missing. A file is replaced whole or not at all, whatever happens meanwhile. What
// a killed program left half written goes when a later one first writes to that folder.
bool writeFile(const std::string& path, std::string_view bytes, IoError* error = nullptr);
bool appendFile(const std::string& path, std::string_view bytes, IoError* error = nullptr);  // all in one write
bool copyFile(const std::string& from, const std::string& to, IoError* error = nullptr);

// For thousands of files at a time: 20,000 that are there already take 1 s instead of 25, since a file that takes the
// place of another is saved to the disk at once. So the old one is removed first, though not before the new one is
// written; a program that is killed between the two leaves neither.
bool writeOneOfMany(const std::string& path, std::string_view bytes, IoError* error = nullptr);

bool isStorageFull(const IoError& error);  // of a write: the disk, or the user's quota

bool removeFile(const std::string& path, IoError* error = nullptr);  // true also when there is none

// Waits until everything that was written to the disk of this path would survive a loss of power.
bool flushWrites(const std::string& path, IoError* error = nullptr);

// Changes whenever one of these functions has added a file or removed one, so that a list of a folder is known to be
// old.
unsigned folderChanges();

struct FolderEntry {
  std::string name;
  bool folder;
};
std::vector<FolderEntry> listFolder(const std::string& path);  // by name; empty when there is none

std::uint64_t freeSpace(const std::string& path);  // bytes left on the disk that holds the path

std::string nativePath(std::string_view path);

// Set before other threads run. They start as the program's own folder and the user's folder for this application.
void setAppFolder(std::string path);
void setStorageFolder(std::string path);

}  // namespace platform
