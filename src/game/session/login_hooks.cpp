/*
 * Receives the packets of a login and passes what they carry on to the player's models, the
 * character-making screen and LoginLoad. registerHooks ties two functions to requests on their way
 * out, which clear old data, and the rest to what the server sends. The handlers that carry a part
 * of the load first ask refused about the error code, then fill their model, and report the part
 * with arrived last, so that a part counted as loaded is already in its model. The models in
 * kv_UserDB are the shared state; the functions here keep none of their own.
 */
#include "game/session/login_hooks.h"

#include "game/actors/entities/local_player.h"
#include "game/battle/prologue/character_making_screen.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/login/login_load.h"
#include "game/mail/login_bonus_screen.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"

namespace SOCKET_LOGIN {
namespace {

using LoginLoad::arrived;
using LoginLoad::refused;

// The server tells all of them anew, at any time before the load is complete.
void Send_VERSION_REQ(CPacket_VERSION_REQ&) {
  // Cleared with the request and not with an answer: a buff told early in the load would be wiped
  // by a clear that came later.
  kv_UserDB::setLoading(true);
  kv_UserDB::BuffModel().ClearAll();
  kv_UserDB::CouponBuffModel().ClearAll();
}

// Version and login codes go on unfiltered, without refused, so LoginLoad judges them itself. Both
// kinds of login end in the same onLogin.
void Recv_VERSION_RES(const CPacket_VERSION_RES& answer) { LoginLoad::onVersion(answer.m_sErrorCode); }
void Recv_LOGIN_RES(const CPacket_LOGIN_RES& answer) { LoginLoad::onLogin(answer.m_sErrorCode); }
void Recv_LOGIN_CHECK_RES(const CPacket_LOGIN_CHECK_RES& answer) { LoginLoad::onLogin(answer.m_sErrorCode); }

void Recv_USER_INFO_RES(const CPacket_USER_INFO_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  // A uid of 0 means that the account has no character yet. The status model is then left as it
  // was, and onUser is told false.
  const bool hasCharacter = answer.m_LoginUserData.m_UserBasicInfo.m_ActorBasicInfo.m_uid != 0;
  if (hasCharacter) {
    kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
    // Read before InitUserData overwrites it; afterwards there would be nothing to compare the new
    // class with.
    const int formerClass = user.ClassCID();
    user.InitUserData(answer.m_LoginUserData);
    if (user.ClassCID() != formerClass) dressLocalPlayer();  // the answer to a change was lost with the connection
    // Sent after the new data and the new look are in place, so that listeners which read the
    // model find the present values.
    user.DispatchEventWith(kv_EventType_UserStatus::INITSTATUS);
  }
  LoginLoad::onUser(hasCharacter);
}

// Null when the player has left before the answer came.
CharacterMaking_UI* makingScreen() {
  const auto* const scene = Step_CharacterMaking::running();
  return scene ? scene->CharacterMakingUI() : nullptr;
}

// The name check hands over the whole answer, the making below only its error code. Without a
// screen both answers are dropped.
void Recv_CHECK_CHARACTER_NAME_RES(const CPacket_CHECK_CHARACTER_NAME_RES& answer) {
  if (auto* const screen = makingScreen()) screen->OnRecvCheckName(answer);
}

void Recv_CHARACTER_MAKING_RES(const CPacket_CHARACTER_MAKING_RES& answer) {
  if (auto* const screen = makingScreen()) screen->OnRecvMaking(answer.m_sErrorCode);
}

// Fills its model but calls no arrived, so the load does not learn from here that this part has
// come.
void Recv_INFORMATION_INFO_RES(const CPacket_INFORMATION_INFO_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::InformationModel().RecvInitInformationGroup(answer);
}

void Recv_HOMETOWN_INFO_RES(const CPacket_HOMETOWN_INFO_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  // Cleared only after the refusal check, so a refused answer leaves the former town in the model.
  kv_UserDB::HometownModel().ClearAll();
  kv_UserDB::HometownModel().InitHometown(answer);
  arrived(ELOAD_STATE::HOMETOWN);
}

void Recv_FELLOW_INFO_RES(const CPacket_FELLOW_INFO_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  // The list may come in several packets. With remaining counts of 2, 1 and 0, each packet is
  // added to the storage, which is emptied only where beginsList says a new list starts; the first
  // two return below, and only the one with 0 asks for the partner and reports the part.
  if (LoginLoad::beginsList(ELOAD_STATE::FELLOW, answer.m_sRemainCount)) kv_UserDB::FellowModel().clearStorage();
  kv_UserDB::FellowModel().InitAllStorage(answer);
  if (answer.m_sRemainCount != 0) return;
  // The model takes a partner only now, and the load must not be complete without one.
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_SWITCH_PARTNER_INFO_REQ{});
  arrived(ELOAD_STATE::FELLOW);
}

// The load comes again after a reconnection, and notices only add to what is there.
void Send_ITEM_LIST_REQ(CPacket_ITEM_LIST_REQ&) {
  kv_UserDB::ItemModel().InitBeginItemList();
  kv_UserDB::EquipModel().ClearAll();
}

void Recv_ITEM_LIST_RES(const CPacket_ITEM_LIST_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  // Closes what InitBeginItemList opened when the request was sent, so the two belong together as
  // a pair.
  kv_UserDB::ItemModel().InitEndItemList(answer);
  arrived(ELOAD_STATE::ITEM);
}

void Recv_MISSION_HISTORY_RES(const CPacket_MISSION_HISTORY_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  kv_UserDB::MissionModel().RecvInitMissionHistory(answer);
  arrived(ELOAD_STATE::MISSION);
}

void Recv_PC_CLASS_PREV_RES(const CPacket_PC_PREV_CLASS_INFO_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  kv_UserDB::UserStatusModel().setFormerClasses(answer.m_PCPrevClassDataListVec);
  arrived(ELOAD_STATE::PREV_CLASS);
}

void Recv_LOADING_COMPLETE_RES(const CPacket_LOADING_COMPLETE_RES& answer) {
  LoginLoad::onComplete(answer.m_sErrorCode);
}

void Recv_DAILY_LOGIN_REWARD_NOTIFY(const CPacket_DAILY_LOGIN_REWARD_NOTIFY& bonus) {
  EtcHelper::LoginBonusSet(bonus.m_nPeriodStartTime, bonus.m_nDailyRewardIndex, bonus.m_nLoginRewardIndex,
                           bonus.m_nContinueLoginRewardIndex, bonus.m_nBonusRewardIndex);
  // Raised after the numbers are set, so that whoever sees the flag finds the bonus belonging to
  // it.
  EtcHelper::setRecvDailyFirst(true);
}

}  // namespace

// The handlers are local to this source, so this call is what makes them reachable. It has to come
// before the first packet of a login.
void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_VERSION_REQ, Send_ITEM_LIST_REQ);
  packets.onAnswers(Recv_VERSION_RES, Recv_LOGIN_RES, Recv_LOGIN_CHECK_RES, Recv_USER_INFO_RES,
                    Recv_CHECK_CHARACTER_NAME_RES, Recv_CHARACTER_MAKING_RES, Recv_INFORMATION_INFO_RES,
                    Recv_HOMETOWN_INFO_RES, Recv_FELLOW_INFO_RES, Recv_ITEM_LIST_RES, Recv_MISSION_HISTORY_RES,
                    Recv_PC_CLASS_PREV_RES, Recv_LOADING_COMPLETE_RES, Recv_DAILY_LOGIN_REWARD_NOTIFY);
}

}  // namespace SOCKET_LOGIN
