/*
 * Checks that a fishing place counts as new until the player enters it, and that both answers
 * survive a reset of kv_LocalStorage, so they have to come from what was saved.
 */
#include "game/worldmap/fishing_places.h"

#include "files/local_storage.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "rules/sample_rules.h"

namespace {

using namespace kv_FishingHelper;

struct FishingPlaces : SampleRules {
  FishingPlaces() { kv_LocalStorage::reset(), platform::setStorageFolder(storage.path()); }
  ~FishingPlaces() override { kv_LocalStorage::reset(); }

  FreshFolder storage;
  const int pond = id<FishingPlaceCID>("mill_pond");
};

TEST_F(FishingPlaces, AreNewUntilThePlayerEntersThem) {
  // Zero and negative ids name no place, so neither counts as new.
  EXPECT_FALSE(IsNewFishingPlace(0) || IsNewFishingPlace(-1));
  EXPECT_TRUE(IsNewFishingPlace(pond));
  kv_LocalStorage::reset();
  EXPECT_TRUE(IsNewFishingPlace(pond));
  EnteringFishingPlace(pond);
  kv_LocalStorage::reset();
  EXPECT_FALSE(IsNewFishingPlace(pond));
}

}  // namespace
