#pragma once

#include "objects/call.h"

// What the player has not looked at yet, by a kv_StorageType and the thing's id, across runs. A thing is never marked,
// new or seen; callers usually count the first two as new. The function refreshes badges, once the mark is stored.
namespace qd_NotiArchive {

void MarkNewNoti(int type, int key, const kv_Call<>& refresh = nullptr);
void UnMarkNewNoti(int type, int key, const kv_Call<>& refresh = nullptr);

bool GetNewNoti(int type, int key);  // marked as new
bool HasNewNoti(int type, int key);  // marked, as new or as seen

}  // namespace qd_NotiArchive
