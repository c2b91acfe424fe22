/*
 * Ties the four growth requests and their answers to the player's data and to the growth pages. A
 * send hook passes the request to its page if that is open. An answer hook asks PopupHelper
 * whether the server refused, and hands the answer to the open page in either case. Reinforcing
 * and combining change the data first and tell the page last, while breaking through does it the
 * other way round. Grinding does not touch FellowModel here but goes through LeavingFellows, which
 * needs the request as well as the answer. None of it runs until registerGrowthHooks has been
 * called.
 */
#include "game/growth/fellow_growth_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "game/growth/combine/combine_screen.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/reinforce/reinforce_screen.h"
#include "game/party/leaving_fellow.h"
#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "ui/ui_mgr.h"

namespace SOCKET_FELLOW {
namespace {

// --- Reinforcing ---

void Send_FELLOW_CLASS_LEVEL_UP(CPacket_FELLOW_CLASS_LEVEL_UP_REQ& request) {
  if (auto* const screen = kv_OpenScreen<Reinforce_UI>(UIFileCID::Reinforce)) screen->OnSendReinforce(request);
}

void Recv_FELLOW_CLASS_LEVEL_UP(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) {
    // The model takes the answer first, so the steps after it, and the page at the end, find the
    // fellow already grown.
    kv_UserDB::FellowModel().ReinforceFellow(answer);
    forgetFellows(answer.m_RemovedFellowVec);
    kv_SwitchingFellowStatStorage::INST().onFellowGrown(answer.m_FellowUID);
  }
  // Outside the check on purpose: a refused answer must reach the page too, or its wait would not
  // end.
  if (auto* const screen = kv_OpenScreen<Reinforce_UI>(UIFileCID::Reinforce)) screen->OnRecvReinforce(answer);
}

// --- Combining ---

void Send_FELLOW_BASE_LEVEL_UP(CPacket_FELLOW_BASE_LEVEL_UP_REQ& request) {
  if (auto* const screen = kv_OpenScreen<Combine_UI>(UIFileCID::Combine)) screen->OnSendCombine(request);
}

void Recv_FELLOW_BASE_LEVEL_UP(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) {
    kv_UserDB::FellowModel().CombineFellow(answer);
    forgetFellows(answer.m_RemovedFellowVec);
    // Named by the uid of the fellow that grew, not by those used up, which the line before has
    // dealt with.
    kv_SwitchingFellowStatStorage::INST().onFellowGrown(answer.m_FellowUID);
  }
  if (auto* const screen = kv_OpenScreen<Combine_UI>(UIFileCID::Combine)) screen->OnRecvCombine(answer);
}

// --- Breaking through ---

void Send_FELLOW_CLASS_UPGRADE(CPacket_FELLOW_CLASS_UPGRADE_REQ& request) {
  auto* const screen = kv_OpenScreen<Breakthrough_UI>(UIFileCID::Breakthrough);
  if (screen) screen->OnSendBreakthrough(request);
}

void Recv_FELLOW_CLASS_UPGRADE(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer) {
  // Kept in a variable because the page is told between the check and the change of data.
  const bool isRefused = PopupHelper::refused(answer.m_sErrorCode);
  auto* const screen = kv_OpenScreen<Breakthrough_UI>(UIFileCID::Breakthrough);
  // At this point FellowModel still holds the fellow as it was before the upgrade, so the page
  // can't read the new state from there while it handles the answer.
  if (screen) screen->OnRecvBreakthrough(answer);
  if (isRefused) return;
  kv_UserDB::FellowModel().ClassUpgradeFellow(answer);
  kv_SwitchingFellowStatStorage::INST().onFellowGrown(answer.m_FellowUID);
}

// --- Grinding ---

LeavingFellows& ground = *new LeavingFellows;

void Send_FELLOW_GRIND_REQ(CPacket_FELLOW_GRIND_REQ& request) {
  // Notes who is about to leave. The answer hook passes on no uids, only whether the request was
  // refused, so this has to come first.
  ground.onSend(request.m_FellowUIDVec);
  if (auto* const screen = kv_OpenScreen<FellowGrind_UI>(UIFileCID::FellowGrind)) screen->OnSendGrind(request);
}

void Recv_FELLOW_GRIND_RES(const CPacket_FELLOW_GRIND_RES& answer) {
  // Runs before the page is told, so that the page starts over after the leaving has been settled.
  ground.onAnswer(PopupHelper::refused(answer.m_sErrorCode));
  if (auto* const screen = kv_OpenScreen<FellowGrind_UI>(UIFileCID::FellowGrind)) screen->OnRecvGrind(answer);
}

}  // namespace

void registerGrowthHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_FELLOW_CLASS_LEVEL_UP, Send_FELLOW_BASE_LEVEL_UP, Send_FELLOW_CLASS_UPGRADE,
                  Send_FELLOW_GRIND_REQ);
  packets.onAnswers(Recv_FELLOW_CLASS_LEVEL_UP, Recv_FELLOW_BASE_LEVEL_UP, Recv_FELLOW_CLASS_UPGRADE,
                    Recv_FELLOW_GRIND_RES);
}

}  // namespace SOCKET_FELLOW
