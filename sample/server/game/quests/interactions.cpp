/*
 * Keeps the list of talks that a player has finished and carries out what the table attaches to
 * each. A talk is accepted once; its follow-up is an item or the status of a quest, and other
 * types bring nothing further.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/quests/quests.h"
#include "server/game/refusals.h"

// Talks with the people of the home town. The client chooses them, and tells of those that play only once.

namespace {

void listInteractions(Session& session, const CPacket_NPC_INTERACTION_INFO_REQ&) {
  session.send(CPacket_NPC_INTERACTION_INFO_RES{.m_InteractionDataVec = session.account().m_vecInteraction});
}

void completeInteraction(Session& session, const CPacket_ADD_NPC_INTERACTION_REQ& request) {
  const NpcInterractionCID interaction = request.m_InteractionCID;
  auto& done = session.account().m_vecInteraction;
  const auto* const row = kv_DataFactory::NpcInterractiveInfo().Get(interaction);
  // Refuses a talk that the table does not have or that is already on the list, so its item is
  // given once.
  if (!row || kv_FirstWith(done, &CNPCInteractionData::m_InteractionCID, interaction))
    return session.send(CPacket_ADD_NPC_INTERACTION_RES{TALK_OVER, interaction});
  done.push_back({interaction});
  const kv_InteractionNextActionType& next = row->m_NextAction;
  if (next.m_eType == InteractionNextActionType::Reward_Item)
    giveReward(session, MissionRewardCategoryType::Item, ItemCID::names().value(next.m_Target), next.m_nNumber);
  session.send(CPacket_ADD_NPC_INTERACTION_RES{0, interaction});
  // Sent after the answer, unlike the item, which is given before it.
  if (next.m_eType == InteractionNextActionType::Quest) tellQuest(session, QuestCID::names().value(next.m_Target));
}

}  // namespace

void serveInteractions(GameServer& server) { server.on(listInteractions, completeInteraction); }
