#pragma once

#include <string>

#include "files/pack_factory.h"

// How packs and files are called on the patch server. Those for phones may stand beside those for PCs.
inline std::string publishedName(const kv_PackHistoryInfo& pack) {
  return std::string(pack.szKey).append(kv_PackFactory::getCategoryPackExt()) + "._pk";
}
inline std::string publishedName(const kv_FileHistoryInfo& file) {
  return std::string(file.key).append(kv_PackFactory::getCategoryFileExt(file.category)) + "._gz";
}
