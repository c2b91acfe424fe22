/*
 * Turns the server's messages about the player's town into changes of the hometown model. The
 * handlers do not touch the scene for residents, buildings and adornments: a standing town follows
 * the model by itself, and without one the records wait for the next. Uids are the delicate part,
 * since some buildings get theirs here and must yield when the server uses the same one.
 * registerHooks ties the handlers to their packets and offers a few actions to the code of other
 * places.
 */
#include "game/town/town_hooks.h"

#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/place_hooks.h"
#include "game/scenes/popup_helper.h"
#include "game/town/entities/home_npc.h"
#include "game/town/step_hometown.h"
#include "game/town/way_home.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/hometown_messages.h"

namespace SOCKET_HOMETOWN {
namespace {

using PopupHelper::refused;

kv_HometownModel& town() { return kv_UserDB::HometownModel(); }

// What NPCs have to say may wait for the town.
void offerMore(int interactionUpdateType) { InteractionMgr::INST().UpdateInteraction(interactionUpdateType); }

// Who moves in may be told by both notices.
void takeIn(const CHometownNPCData& npc) {
  // Removing first makes a second notice replace the resident instead of doubling it.
  town().RemoveNpcData(npc.m_NPCCID);
  town().AddNpcData(npc);
}
void Recv_NPC_ADD_NOTIFY(const CPacket_NPC_ADD_NOTIFY& notice) { takeIn(notice.m_NPCData); }
void Recv_HOMETOWN_ADD_NPC_NOTIFY(const CPacket_HOMETOWN_ADD_NPC_NOTIFY& notice) { takeIn(notice.m_NPCData); }
void Recv_HOMETOWN_DELETE_NPC_NOTIFY(const CPacket_HOMETOWN_DELETE_NPC_NOTIFY& notice) {
  town().RemoveNpcData(notice.m_NPCCID);
}

// --- What the player builds and places ---

// The notice of a new building has no uid. One that was given this uid here makes way for what the server calls so.
void makeWay(std::uint32_t uid) {
  const auto* const building = town().GetBuildingDataByUID(uid);
  if (!building) return;
  // Copied before the removal, because the pointer leads into the model's own records. If building
  // A was given 7 here and the server now calls B by 7, A moves on to a new uid and B can take 7.
  const CHometownBuildingData moved{town().nextBuildingUid(), building->m_BuildingLevelCID};
  town().RemoveBuildingDataUID(uid);
  town().AddBuildingData(moved);
}

// Each building has one place, whatever the uid of the one that stands there.
void putUp(CHometownBuildingData building) {
  if (!kv_HometownModel::standsHere(building)) return;
  // Has to come after standsHere(), since the table row is used without a test for null.
  const int kind = kv_DataFactory::BuildingLevelInfoData().Get(building.m_BuildingLevelCID)->m_cidBuildingCID;
  const auto* const standing = town().GetBuildingDataByBuildCid(kind);
  // A notice without uid for a kind that stands under 5 takes over 5. If the server names 9
  // instead, the one under 5 is removed, whatever building holds 9 moves to a new uid, and the new
  // one is added as 9.
  if (building.m_PropUID == 0) building.m_PropUID = standing ? standing->m_PropUID : town().nextBuildingUid();
  if (standing) town().RemoveBuildingDataUID(standing->m_PropUID);
  makeWay(building.m_PropUID);
  town().AddBuildingData(building);
  offerMore(EInteractionUpdateType::BUILD_COMPLETE);
}

// Only a refusal matters here; what was built or removed comes with the notices below.
void Recv_HOMETOWN_COMMAND_RES(const CPacket_HOMETOWN_COMMAND_RES& answer) { refused(answer.m_sErrorCode); }
void Recv_HOMETOWN_ADD_BUILDING_NOTIFY(const CPacket_HOMETOWN_ADD_BUILDING_NOTIFY& notice) {
  // The 0 stands for the missing uid and lets putUp() choose one.
  putUp({0, notice.m_BuildingLevelCID});
}
void Recv_HOMETOWN_DELETE_BUILDING_NOTIFY(const CPacket_HOMETOWN_DELETE_BUILDING_NOTIFY& notice) {
  town().RemoveBuildingDataUID(notice.m_BuildingUID);
}
void Recv_BUILDING_LEVELUP_NOTIFY(const CPacket_HOMETOWN_BUILDING_LEVELUP_NOTIFY& notice) {
  putUp(notice.m_BuildingData);
}

void Recv_HOMETOWN_ADORNMENT_SET_RES(const CPacket_HOMETOWN_ADORNMENT_SET_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  town().RemoveAdornDataUID(answer.m_AdornmentData.m_PropUID);  // told twice, it still stands once
  // Adornments and buildings share their uids, so a building that was numbered here must yield to
  // an adornment as well.
  makeWay(answer.m_AdornmentData.m_PropUID);
  town().AddAdornData(answer.m_AdornmentData);
}
void Recv_HOMETOWN_ADORNMENT_MOVE_RES(const CPacket_HOMETOWN_ADORNMENT_MOVE_RES& answer) {
  // The model changes only after the server has agreed, so a refusal leaves nothing to take back.
  if (!refused(answer.m_sErrorCode)) town().MoveAdornDataUID(answer.m_AdornmentUID, answer.m_vPos);
}
void Recv_HOMETOWN_ADORNMENT_WITHDRAW_RES(const CPacket_HOMETOWN_ADORNMENT_WITHDRAW_RES& answer) {
  if (!refused(answer.m_sErrorCode)) town().RemoveAdornDataUID(answer.m_AdornmentUID);
}
void Recv_HOMETOWN_ADORNMENT_DELETE_RES(const CPacket_HOMETOWN_ADORNMENT_DELETE_RES& answer) {
  if (!refused(answer.m_sErrorCode)) town().RemoveAdornDataUID(answer.m_AdornmentUID);
}

// --- Its level ---

// A town that stands or is being built hears of it from the model.
void Recv_HOMETOWN_LEVELUP_NOTIFY(const CPacket_HOMETOWN_LEVELUP_NOTIFY& notice) {
  // A repeated notice of the same level stops here and does not set off the interactions or the
  // level-up display again.
  if (notice.m_nHometownLevel == town().Level()) return;
  town().UpdateHometownExp(notice.m_nHometownLevel, town().Exp());
  offerMore(EInteractionUpdateType::HOMETOWNRANK);
  // Also finds a town that is not loaded yet. Only when there is none is the display kept for the
  // next one entered.
  if (!kv_EngineINST->FindFromClass<Step_Hometown>())
    Step_Hometown::ReserveOnEntered(Step_Hometown::FUNC_HomeTownLevelUp);
}

void markNpc(int npcCid, int icon) {
  // An NPC that is not in the running scene is passed over, and its icon is not kept.
  if (Home_Npc* const npc = Step_Hometown::Find_HomeNpcFromCID(npcCid)) npc->setInteractionIconIndex(icon);
}

void goToMetropolis(int missionCid) {
  if (Step_Hometown* const home = Step_Hometown::running()) home->OnGotoMetroPolis(missionCid);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  // The handlers are listed without ids: the packet type each one takes says what it answers.
  packets.onAnswers(Recv_NPC_ADD_NOTIFY, Recv_HOMETOWN_ADD_NPC_NOTIFY, Recv_HOMETOWN_DELETE_NPC_NOTIFY,
                    Recv_BUILDING_LEVELUP_NOTIFY, Recv_HOMETOWN_LEVELUP_NOTIFY);
  packets.onAnswers(Recv_HOMETOWN_COMMAND_RES, Recv_HOMETOWN_ADD_BUILDING_NOTIFY, Recv_HOMETOWN_DELETE_BUILDING_NOTIFY,
                    Recv_HOMETOWN_ADORNMENT_SET_RES, Recv_HOMETOWN_ADORNMENT_MOVE_RES,
                    Recv_HOMETOWN_ADORNMENT_WITHDRAW_RES, Recv_HOMETOWN_ADORNMENT_DELETE_RES);
  // These are assigned, not added, so each hook holds one function and a later assignment replaces
  // it.
  PlaceHooks::INST().goToMetropolis = goToMetropolis;
  PlaceHooks::INST().onNoWayOut = leaveSilence;
  PlaceHooks::INST().markNpc = markNpc;
}

}  // namespace SOCKET_HOMETOWN
