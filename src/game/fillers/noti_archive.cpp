/*
 * Keeps the "new" marks in local storage as one boolean for each pair of type and key, so that
 * three states can be told apart: true for new, false for seen, and no entry for never marked.
 */
#include "game/fillers/noti_archive.h"

#include "files/local_storage.h"

namespace {

// The mark is written before the refresh runs, so a badge that reads it back there gets the new
// value.
void store(int type, int key, bool isNew, const kv_Call<>& refresh) {
  kv_LocalStorage::INST().Set(std::uint32_t(type), std::uint32_t(key), isNew);
  refresh();
}

}  // namespace

void qd_NotiArchive::MarkNewNoti(int type, int key, const kv_Call<>& refresh) { store(type, key, true, refresh); }

void qd_NotiArchive::UnMarkNewNoti(int type, int key, const kv_Call<>& refresh) { store(type, key, false, refresh); }

// A thing never marked gives false here, just like a seen one; HasNewNoti tells those two apart.
bool qd_NotiArchive::GetNewNoti(int type, int key) {
  return kv_LocalStorage::INST().GetBoolean(std::uint32_t(type), std::uint32_t(key)).value_or(false);
}

bool qd_NotiArchive::HasNewNoti(int type, int key) {
  return kv_LocalStorage::INST().Has(std::uint32_t(type), std::uint32_t(key));
}
