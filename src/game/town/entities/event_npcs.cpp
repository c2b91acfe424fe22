#include "game/town/entities/event_npcs.h"

#include <algorithm>

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/entity_making.h"
#include "game/menu/navi_manager.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/place_hooks.h"
#include "game/town/entities/home_npc.h"
#include "game/town/step_hometown.h"
#include "objects/client_state.h"
#include "world/entities/entity_factory.h"

namespace {

std::uint32_t& _gameEventNpcCount = kv_ClientState<std::uint32_t>();  // places tried so far
auto& m_listPosIndex = kv_ClientState<std::vector<int>>();            // who stands on each; 0: nobody

// The number of a free place, or -1. Whoever comes upon its own place gets no second one.
int nextPlace(int npcCid) {
  m_listPosIndex.resize(kv_ConstantTable::INST().m_GameEventNPCPos.size());
  const std::size_t count = m_listPosIndex.size();
  for (std::size_t tries = 0; tries < count; ++tries) {
    const std::size_t place = _gameEventNpcCount++ % count;
    if (m_listPosIndex[place] == npcCid) return -1;
    if (m_listPosIndex[place] == 0) return int(place);
  }
  if (count > 0) ++_gameEventNpcCount;
  return -1;
}

class EventTown final : public kv_IEventTown {
 public:
  std::vector<Npc> eventNpcs() override {
    std::vector<Npc> npcs;
    for (const auto& npc : registry().Find_All(
             [](kv_CoreEntity& entity) { return dynamic_cast<GameEvent_Home_Npc*>(&entity) != nullptr; }))
      npcs.push_back({npc->ID(), npc->CID()});
    return npcs;
  }
  void freeEventPlaces() override { EntityHelper::Clear_GameEvent_HOME_NPC_POS(); }
  void removeEventNpc(const Npc& npc) override {
    EntityHelper::Delete_GameEvent_HOME_NPC_POS(npc.cid);
    kv_SafeDispose(registry().Remove(npc.id).get());
  }
  void makeEventNpc(int cid) override {
    const auto npc = EntityHelper::Create_GameEvent_HOME_NPC(0, cid);
    if (!npc) return;
    registry().Register(npc);
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*Step_Hometown::running(), npc.get());
  }
  void rebindInteractions() override { InteractionMgr::INST().BindInteraction(); }
  void markNpc(int cid, int icon) override {
    if (Home_Npc* const npc = Step_Hometown::Find_HomeNpcFromCID(cid)) npc->setInteractionIconIndex(icon);
  }

  void setEmergency(int node, bool isEmergency) override {
    if (NaviNode* const found = NaviManager::INSTANCE().GetNode(node)) found->setEmergency(isEmergency);
  }
  void clearAlarm(int node) override {
    if (NaviNode* const found = NaviManager::INSTANCE().GetNode(node)) found->setAlarm(false);
  }

 private:
  static kv_EntityFactory& registry() { return *Step_Hometown::running()->EntityFactory(); }
};

}  // namespace

namespace EntityHelper {

kv_Ref<GameEvent_Home_Npc> Create_GameEvent_HOME_NPC(std::uint32_t uid, int npcCid) {
  const kv_NPCInfoType* const row = kv_DataFactory::NPC().Get(npcCid);
  if (!row) return nullptr;
  const auto npc = ActorCreateHelper::withModel<GameEvent_Home_Npc>(
      row->m_NPC_Resource, {}, ActorCreateHelper::orFresh(uid, EntityType::NPC), npcCid);
  if (!npc) return nullptr;
  const int place = nextPlace(npcCid);
  if (place < 0) {
    npc->dispose();
    return nullptr;
  }
  m_listPosIndex[std::size_t(place)] = npcCid;
  npc->ResetPosFromPoint(kv_ConstantTable::INST().m_GameEventNPCPos[std::size_t(place)]);
  return npc;
}

void Delete_GameEvent_HOME_NPC_POS(int npcCid) {
  const auto place = std::ranges::find(m_listPosIndex, npcCid);
  if (place != m_listPosIndex.end()) *place = 0;
}

void Clear_GameEvent_HOME_NPC_POS() { std::ranges::fill(m_listPosIndex, 0); }

}  // namespace EntityHelper

kv_IEventTown* runningEventTown() {
  static EventTown& town = *new EventTown;
  const Step_Hometown* const running = Step_Hometown::running();
  return running && running->EntityFactory() ? &town : nullptr;
}
