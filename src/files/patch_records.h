#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"

// What the patch server publishes and what is installed: the list of packs, the list of files, the packs themselves and
// the history of installed files. Everything from the server is little-endian, the history is big-endian.

struct kv_EPatchMode {
  enum : int { None, Add, Edit, Delete };
  static std::string_view toString(int value);
};

struct kv_EPatchFileType {
  enum : int { NONE, MEDIA, IMAGE, ATF, XML, XMLBIN, CSV, CSVBIN, PNG2UnCompressedATF };
  static std::string_view toString(int value);
};

struct kv_EPatchCategory {
  enum : int { COMMON, PC, AND, IOS };
  static std::string_view toString(int value);
  static int fromString(std::string_view name);  // PC for any other text
};

struct kv_ECompressType {
  enum : int { STORED, DEFLATED };  // any other value means stored as well
};

// A file of the list of files, or an installed one.
struct kv_FileHistoryInfo {
  std::string key;
  std::uint32_t version = 0;  // in which the file was last added, changed or deleted
  int patchMode = kv_EPatchMode::None;
  int category = kv_EPatchCategory::COMMON;
  std::uint16_t compressType = kv_ECompressType::STORED;
  std::uint16_t fileType = kv_EPatchFileType::NONE;
  std::uint32_t compressedSize = 0;  // as it is downloaded and stored

  std::string mismatch(std::size_t size) const;  // why a download of this size is not that file; empty when it may be
  bool operator==(const kv_FileHistoryInfo&) const = default;
};

struct kv_PackHistoryInfo {
  std::string szKey;
  std::string szCheckSumPack;  // kept, though nobody can tell how it is reckoned
  int ePatchCategory = kv_EPatchCategory::PC;
  std::int32_t dwBeginVersion = 0, dwEndVersion = 0;
  std::int32_t dwTotalCount = 0;
  std::int32_t dwPackSize = 0;

  bool operator==(const kv_PackHistoryInfo&) const = default;
};

// The readers below give nothing but a message in `error` for damaged bytes and for keys that lead out of their folder.
// One bad entry refuses the whole file, so that nothing of it is installed or deleted.

struct kv_PackList {
  std::int32_t version = 0;
  std::vector<kv_PackHistoryInfo> packs;
  std::string error;

  static kv_PackList read(std::string_view deflated);
  std::string write() const;
};

struct kv_FileList {
  std::uint32_t version = 0;
  std::vector<kv_FileHistoryInfo> files;
  std::string error;

  static kv_FileList read(std::string_view deflated);
  std::string write() const;
};

struct kv_FileHistory {
  std::vector<kv_FileHistoryInfo> files;
  std::string error;

  static kv_FileHistory read(std::string_view deflated);
  std::string write() const;
};

struct kv_PackFileHeader {
  std::int32_t dwBeginVersion = 0, dwEndVersion = 0;
  std::int32_t dwTotalCount = 0;
};

struct kv_PackFileChunk {
  std::string_view m_Key;
  int m_ePatchMode = kv_EPatchMode::None;
  int m_ePatchCategory = kv_EPatchCategory::COMMON;
  int m_eCompressType = kv_ECompressType::STORED;
  int m_eFileType = kv_EPatchFileType::NONE;
  std::string_view content;  // exactly as it is to be stored; a Delete entry has none
};

// The entries are views into the bytes that were read.
struct kv_PackFile {
  kv_PackFileHeader header;
  std::vector<kv_PackFileChunk> chunks;
  std::string error;

  static kv_PackFile read(std::string_view bytes);
  std::string write() const;

  // Why the pack is not the one that the list speaks of: damaged, cut short, or another. Empty when it is.
  std::string mismatch(const kv_PackHistoryInfo& listed, std::size_t size) const;
};
