#pragma once

#include "data/records/content_id.h"
#include "files/local_storage.h"

// A robot marks all classes as seen when it starts. This brings the home town's notice of them, if it is called between
// startAtLogin() and signIn().
inline void forgetSeenClasses() {
  ClassCID::names().forEach([](std::string_view, int cid) {
    kv_LocalStorage::INST().Free(kv_StorageType::E_STORAGE_TYPE_CLASS_CHANGE_NEW, std::uint32_t(cid));
  });
}
