/*
 * Builds the reward list of a mission that has a collection, each reward with whether the player
 * already has it. The mission's reward row gives the five rewards, the player's mission model
 * tells which are taken, and the closing reward is worked out from those five.
 */
#include "game/fillers/mission_collection.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"

std::vector<CollectedReward> collectionOf(const kv_MissionExInfoType& mission) {
  constexpr int WHOLE = 5;
  const auto* const rewards = kv_DataFactory::MissionRewardExInfo().Get(mission.m_cidMissionRewardCID);
  // An incomplete or overlong row gives an empty result, so a caller gets either six entries or
  // none.
  if (!rewards || rewards->m_vecCollectionReward.size() != WHOLE) return {};
  std::vector<CollectedReward> collection;
  // The size before each push serves as the reward's index: 0 for the first, 4 for the fifth.
  for (const kv_CollectionRewardSlotType& reward : rewards->m_vecCollectionReward)
    collection.push_back({reward.m_eReward_Category, reward.m_RewardCID,
                          kv_UserDB::MissionModel().HasTakenReward(mission.m_cidKey, int(collection.size()))});
  // The last reward is not looked up: four of five taken leaves it false.
  const bool hasAll = std::ranges::all_of(collection, &CollectedReward::hasIt);
  collection.push_back({rewards->m_CompleteReward.m_eReward_Category, rewards->m_CompleteReward.m_RewardCID, hasAll});
  return collection;
}
