/*
 * Fills a modal panel with the time attack of one mission and leaves closing it to the item page.
 */
#include "game/results/time_attack_explanation.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/results/pages/item_page.h"
#include "ui/ui_mgr.h"

void MissionTimeAttackExplan::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  m_timeAttack.bind(*this);
  // The page is looked up at the click, so nothing happens if it is gone by then.
  onClick("btn_confirm", [] {
    if (auto* const page = kv_AwakeScreen<MissionRewardResult_Item>(UIFileCID::RewardResult_Item))
      page->DeActiveExplan();
  });
}

void MissionTimeAttackExplan::SetMissionReward(int missionCid) {
  // Cleared first, so a missing mission or reward row leaves the panel empty.
  m_timeAttack.clear();
  const auto* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  const auto* const rewards =
      mission ? kv_DataFactory::MissionRewardExInfo().Get(mission->m_cidMissionRewardCID) : nullptr;
  if (rewards) m_timeAttack.show(*mission, *rewards);
}
