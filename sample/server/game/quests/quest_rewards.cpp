/*
 * Settles a completed quest: the items it asked for are taken, its rewards are given one after
 * another, and growTown is called at the end. give chooses by the reward type; residents are
 * handled here, while goods, buildings and the town's level go to functions of other headers. A
 * reward's target is text, which is turned into an id of the kind that the reward type calls for.
 */
#include "server/game/quests/quest_rewards.h"

#include "base/lists/lookup.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/hometown_messages.h"
#include "server/game/belongings.h"
#include "server/game/fellows/growth.h"
#include "server/game/hometown.h"
#include "server/game_server.h"

namespace {

void handOver(Session& session, const kv_PurposeType& purpose) {
  const ItemCID kind = ItemCID::names().value(purpose.m_Purpose_Target);
  const auto* const stack = kv_FirstWith(session.account().m_vecStack, &CItemSData::m_cid, kind);
  // Limits the amount to what the stack holds, so 2 go when 5 are asked for and 2 are there.
  if (stack) takeItem(session, stack->m_uid, std::min(purpose.m_nPurpose_Number, stack->m_nstack));
}

// --- The town ---

void moveIn(Session& session, NPCCID npc) {
  auto& residents = session.account().m_vecResident;
  // An NPC who already lives there gets no second record and no notice.
  if (kv_FirstWith(residents, &CHometownNPCData::m_NPCCID, npc)) return;
  residents.push_back({session.server().world().newUID(), npc});
  session.send(CPacket_HOMETOWN_ADD_NPC_NOTIFY{residents.back()});
}

void moveOut(Session& session, NPCCID npc) {
  std::erase_if(session.account().m_vecResident, [&](const auto& resident) { return resident.m_NPCCID == npc; });
  // The notice is sent even if no record was removed.
  session.send(CPacket_HOMETOWN_DELETE_NPC_NOTIFY{npc});
}

void give(Session& session, const kv_RewardType& reward) {
  const std::string& target = reward.m_Reward_Target;
  switch (const int number = reward.m_nReward_Number; reward.m_eReward_Type) {
    case QuestRewardType::Item:
      return giveReward(session, MissionRewardCategoryType::Item, ItemCID::names().value(target), number);
    case QuestRewardType::Brem:
      return giveMoney(session, UpdateStatusType::Brem, number);
    case QuestRewardType::Exp:
      return giveExperience(session, number);
    case QuestRewardType::AddNPC:
      return moveIn(session, NPCCID::names().value(target));
    case QuestRewardType::LeaveNPC:
      return moveOut(session, NPCCID::names().value(target));
    case QuestRewardType::Building_Upgrade:
      return putUp(session, BuildingLevelCID::names().value(target));
    case QuestRewardType::Hometown_LevelUp:
      return raiseTown(session, number);
    case QuestRewardType::None:
      return;
    default:
      // A type of reward new to the tables needs its own case above, or paying the quest ends
      // here.
      throw std::logic_error("no quest of the sample pays this");
  }
}

}  // namespace

void payQuest(Session& session, const kv_QuestInfoType& quest) {
  for (const kv_PurposeType& purpose : quest.m_vecPurpose)
    if (purpose.m_ePurpose_Action == QuestActionType::Get_Item) handOver(session, purpose);
  for (const kv_RewardType& reward : quest.m_vecReward) give(session, reward);
  growTown(session);
}
