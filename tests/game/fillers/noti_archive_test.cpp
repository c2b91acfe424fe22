/*
 * Writes notice marks to local storage and checks that new, seen and never stay apart by type and
 * key, also after the storage is reset.
 */
#include "game/fillers/noti_archive.h"

#include "files/local_storage.h"
#include "support/stages/player_stage.h"

namespace {

using namespace qd_NotiArchive;

constexpr int BUILDING = kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW,
              RECIPE = kv_StorageType::E_STORAGE_TYPE_CRAFT_RECIPE_NEW;

// A stored key that is no longer new counts as seen, and so does the bare 1.0 written for key 7.
std::string stateOf(int type, int key) {
  return GetNewNoti(type, key) ? "new" : HasNewNoti(type, key) ? "seen" : "never";
}

TEST(NotiArchive, KeepsThreeStatesByTypeAndKeyAcrossARestart) {
  PlayerStage stage;
  std::string refreshed;
  // The callback reads the state back, so the mark must be stored before it runs.
  MarkNewNoti(BUILDING, 5, [&] { refreshed += stateOf(BUILDING, 5); });
  MarkNewNoti(BUILDING, 6);
  UnMarkNewNoti(BUILDING, 6, [&] { refreshed += stateOf(BUILDING, 6); });
  kv_LocalStorage::INST().Set(BUILDING, 7, 1.0);
  EXPECT_EQ(refreshed, "newseen");

  kv_LocalStorage::reset();
  EXPECT_EQ(stateOf(BUILDING, 5), "new");
  EXPECT_EQ(stateOf(BUILDING, 6), "seen");
  EXPECT_EQ(stateOf(BUILDING, 7), "seen");
  EXPECT_EQ(stateOf(RECIPE, 5), "never");
}

}  // namespace
