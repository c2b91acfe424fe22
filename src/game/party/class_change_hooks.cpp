/*
 * Ties the packets of a class change to the player's data, the figure in the scene and the class
 * screen. A request that goes out is passed on to the open screen; an accepted answer updates the
 * model first, then the figure, then the screen, which starts its show from the new data.
 */
#include "game/party/class_change_hooks.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "engine/core_engine.h"
#include "game/party/class_change_helper.h"
#include "game/party/class_change_screen.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "ui/ui_mgr.h"
#include "world/actors/actor_entity.h"
#include "world/actors/status_helper.h"
#include "world/entities/entity_helper.h"

namespace SOCKET_CLASS_CHANGE {
namespace {

// The player's figure in the place where it stands, if it stands somewhere.
void dressPlayer(const CLoginUserData& user) {
  // No running scene, a player of another type or no look for this class and gender leaves the
  // figure as it is. The model data is already updated by then, so the change itself does not
  // depend on the figure.
  const kv_IRunningScene* const scene = kv_RunningScene();
  auto* const player = scene ? dynamic_cast<kv_ActorEntity*>(scene->Player()) : nullptr;
  const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(user.m_UserBasicInfo.m_nClass);
  const auto* const look = qd_EntityHelper::FindClassResourceInfo(row, user.m_UserBasicInfo.m_sGender);
  if (!player || !look) return;
  qd_StatusHelper::CopyStatsFrom_LoginUserData(user, player->Stats());
  // The old model's resources are given up before the new one is loaded into the same entity.
  player->dispose_resource();
  player->Load(look->m_ModelResource.m_Simple_BinFile);
  player->SetDefType(row->m_Class_Battle.m_eClass_Def_Type);
}

void Send_PC_CLASS_CHANGE_REQ(CPacket_PC_CLASS_CHANGE_REQ&) {
  if (auto* const screen = kv_OpenScreen<ClassChange_UI>(UIFileCID::ClassChange)) screen->OnSendChange();
}

void Recv_PC_CLASS_CHANGE_RES(const CPacket_PC_CLASS_CHANGE_RES& answer) {
  // Comes before the test for a refusal, since the wait is over in both cases.
  qd_LoadingBarHelper::EndSemiLoading();
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // Read before InitUserData replaces the class; the screen needs the old one for its cut-in.
  const int formerClass = kv_UserDB::UserStatusModel().ClassCID();
  UserClassChangeHelper::UpdateClassPrevInfoData();
  kv_UserDB::UserStatusModel().InitUserData(answer.m_LoginUserData);
  dressPlayer(answer.m_LoginUserData);
  if (auto* const screen = kv_OpenScreen<ClassChange_UI>(UIFileCID::ClassChange)) screen->OnRecvChange(formerClass);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_PC_CLASS_CHANGE_REQ);
  packets.onAnswers(Recv_PC_CLASS_CHANGE_RES);
}

}  // namespace SOCKET_CLASS_CHANGE
