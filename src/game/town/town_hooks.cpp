#include "game/town/town_hooks.h"

#include "engine/core_engine.h"
#include "game/quests/interaction_manager.h"
#include "game/town/entities/event_npcs.h"
#include "game/town/step_hometown.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/hometown_messages.h"
#include "rules/missions/mission_hooks.h"

namespace SOCKET_HOMETOWN {
namespace {

kv_HometownModel& town() { return kv_UserDB::HometownModel(); }

// What NPCs have to say may wait for the town.
void offerMore(int interactionUpdateType) { InteractionMgr::INST().UpdateInteraction(interactionUpdateType); }

void Recv_NPC_ADD_NOTIFY(const CPacket_NPC_ADD_NOTIFY& notice) { town().AddNpcData(notice.m_NPCData); }
void Recv_HOMETOWN_ADD_NPC_NOTIFY(const CPacket_HOMETOWN_ADD_NPC_NOTIFY& notice) {
  town().AddNpcData(notice.m_NPCData);
}
void Recv_HOMETOWN_DELETE_NPC_NOTIFY(const CPacket_HOMETOWN_DELETE_NPC_NOTIFY& notice) {
  town().RemoveNpcData(notice.m_NPCCID);
}
void Recv_BUILDING_LEVELUP_NOTIFY(const CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY& notice) {
  town().UpdateBuildingData(notice.m_BuildingData);
  offerMore(EInteractionUpdateType::BUILD_COMPLETE);
}

// A town that stands or is being built hears of it from the model.
void Recv_HOMETOWN_LEVELUP_NOTIFY(const CPacket_HOMETOWN_LEVELUP_NOTIFY& notice) {
  if (notice.m_nHometownLevel == town().Level()) return;
  town().UpdateHometownExp(notice.m_nHometownLevel, town().Exp());
  offerMore(EInteractionUpdateType::HOMETOWNRANK);
  if (!kv_EngineINST->FindFromClass<Step_Hometown>())
    Step_Hometown::ReserveOnEntered(Step_Hometown::FUNC_HomeTownLevelUp);
}

void goToMetropolis(int missionCid) {
  if (Step_Hometown* const home = Step_Hometown::running()) home->OnGotoMetroPolis(missionCid);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_NPC_ADD_NOTIFY, Recv_HOMETOWN_ADD_NPC_NOTIFY, Recv_HOMETOWN_DELETE_NPC_NOTIFY,
                    Recv_BUILDING_LEVELUP_NOTIFY, Recv_HOMETOWN_LEVELUP_NOTIFY);
  kv_MissionHooks::INST().goToMetropolis = goToMetropolis;
  kv_MissionHooks::INST().runningHomeTown = runningEventTown;
}

}  // namespace SOCKET_HOMETOWN
