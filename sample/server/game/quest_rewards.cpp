/*
 * Settles a finished quest with the player's account. payQuest first takes the items that the
 * purposes asked for and then walks the rewards, which give sends on by their type. Items, money
 * and experience go to helpers from other headers, while residents, buildings and the level of the
 * town are changed here. Those changes are made in the account first and then told to the client.
 */
#include "server/game/quest_rewards.h"

#include "base/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/hometown_messages.h"
#include "server/game/belongings.h"
#include "server/game/growth.h"
#include "server/game_server.h"

namespace {

void handOver(Session& session, const kv_PurposeType& purpose) {
  const ItemCID kind = ItemCID::names().value(purpose.m_Purpose_Target);
  const auto* const stack = kv_FirstWith(session.account().m_vecStack, &CItemSData::m_cid, kind);
  // The smaller of the two numbers is taken: with 5 asked for and 3 in the stack, 3 go.
  if (stack) takeItem(session, stack->m_uid, std::min(purpose.m_nPurpose_Number, stack->m_nstack));
}

// --- The town ---

void moveIn(Session& session, NPCCID npc) {
  auto& residents = session.account().m_vecResident;
  if (kv_FirstWith(residents, &CHometownNPCData::m_NPCCID, npc)) return;
  residents.push_back({session.server().world().newUID(), npc});
  session.send(CPacket_HOMETOWN_ADD_NPC_NOTIFY{residents.back()});
}

void moveOut(Session& session, NPCCID npc) {
  std::erase_if(session.account().m_vecResident, [&](const auto& resident) { return resident.m_NPCCID == npc; });
  session.send(CPacket_HOMETOWN_DELETE_NPC_NOTIFY{npc});
}

// A building that is not there yet is put up.
void build(Session& session, BuildingLevelCID level) {
  // Maps a level to its building, so that two levels of the same building compare equal.
  const auto buildingOf = [](BuildingLevelCID id) {
    const auto* const row = kv_DataFactory::BuildingLevelInfoData().Get(id);
    return row ? row->m_cidBuildingCID : BuildingCID();
  };
  auto& buildings = session.account().m_vecBuilding;
  const auto isIt = [&](const auto& building) { return buildingOf(building.m_BuildingLevelCID) == buildingOf(level); };
  auto building = std::ranges::find_if(buildings, isIt);
  // insert may move the list, so the iterator is taken anew from its result; the level is filled
  // in below for new and old alike.
  if (building == buildings.end())
    building = buildings.insert(building, CHometownBuildingData{session.server().world().newUID()});
  building->m_BuildingLevelCID = level;
  session.send(CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY{*building});
}

void raiseTown(Session& session, int level) {
  int& present = session.account().m_Town.m_sLevel;
  // The level does not go down here: in a town at 3 a reward of 2 or 3 does nothing, and 4 is
  // taken over and told.
  if (level <= present) return;
  present = level;
  session.send(CPacket_HOMETOWN_LEVELUP_NOTIFY{level});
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
      return build(session, BuildingLevelCID::names().value(target));
    case QuestRewardType::Hometown_LevelUp:
      return raiseTown(session, number);
    case QuestRewardType::None:
      return;
    default:
      throw std::logic_error("no quest of the sample pays this");
  }
}

}  // namespace

void payQuest(Session& session, const kv_QuestInfoType& quest) {
  // Taking comes before giving, so that a reward of the same kind of item is not counted among
  // those handed over.
  for (const kv_PurposeType& purpose : quest.m_vecPurpose)
    if (purpose.m_ePurpose_Action == QuestActionType::Get_Item) handOver(session, purpose);
  for (const kv_RewardType& reward : quest.m_vecReward) give(session, reward);
}
