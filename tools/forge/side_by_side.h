#pragma once

#include "forge/format.h"

// Runs each job in a process of its own, since the client's code is written for one thread. For a program that has
// started no thread yet. False when a job failed, which has said why.
bool runSideBySide(std::span<const ForgeJob> jobs);

// While it lives, no other process has one for the folder.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;

 private:
  int m_folder;
};
