/*
 * Lists which answer, and for some requests which notice, ends the wait of each request that has a
 * lock. Each lock<>() call reads the message numbers from its types and registers them with the
 * locker, where they get a lock of their own: a move that waits does not hold back an attack. The
 * filter at the end can tell the player's own move and attack notices from those of others.
 */
#include "protocol/sockets/request_locks.h"

#include "engine/core_engine.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/sockets/send_locker.h"
#include "world/entities/core_entity.h"

namespace {

// The pack takes no notice or one. With none, the locker's default NO_NOTICE stands; a second
// would land in the place of the filter and not compile.
template <class Request, class Answer, class... Notice>
void lock(kv_NetSendLocker& locker) {
  locker.Regist_LockRS(Request::ID.number, Answer::ID.number, Notice::ID.number...);
}

}  // namespace

// A request, answer or notice can belong to one lock only. The result of the registration is not
// looked at, so a line that reuses one would change nothing.
void kv_RegisterRequestLocks(kv_NetSendLocker& locker) {
  lock<CPacket_LOADING_COMPLETE_REQ, CPacket_LOADING_COMPLETE_RES>(locker);
  lock<CPacket_MOVE_REQ, CPacket_MOVE_RES, CPacket_MOVE_NOTIFY>(locker);
  lock<CPacket_ATTACK_BEGIN_REQ, CPacket_ATTACK_BEGIN_RES, CPacket_ATTACK_BEGIN_NOTIFY>(locker);
  lock<CPacket_SKILL_BEGIN_REQ, CPacket_SKILL_BEGIN_RES, CPacket_SKILL_BEGIN_NOTIFY>(locker);
  lock<CPacket_FINISH_MISSION_SINGLE_REQ, CPacket_FINISH_MISSION_SINGLE_RES>(locker);
  lock<CPacket_FINISH_MISSION_V3_REQ, CPacket_FINISH_MISSION_V3_RES>(locker);
  lock<CPacket_START_QUEST_REQ, CPacket_START_QUEST_RES>(locker);
  lock<CPacket_ADD_FELLOW_FORMATION_REQ, CPacket_ADD_FELLOW_FORMATION_RES>(locker);
  lock<CPacket_REMOVE_FELLOW_FORMATION_REQ, CPacket_REMOVE_FELLOW_FORMATION_RES>(locker);
  lock<CPacket_DRAGON_FORM_REQ, CPacket_DRAGON_FORM_RES, CPacket_DRAGON_FORM_NOTIFY>(locker);
  lock<CPacket_FRIEND_INFO_REQ, CPacket_FRIEND_INFO_RES>(locker);
  lock<CPacket_FRIEND_CONTACT_REQ, CPacket_FRIEND_CONTACT_RES>(locker);
  lock<CPacket_FRIEND_CONTACT_CONFIRM_REQ, CPacket_FRIEND_CONTACT_CONFIRM_RES>(locker);
  lock<CPacket_FRIEND_REMOVE_REQ, CPacket_FRIEND_REMOVE_RES>(locker);
  lock<CPacket_FRIEND_CODE_SEARCH_REQ, CPacket_FRIEND_CODE_SEARCH_RES>(locker);
  lock<CPacket_OTHER_USER_INFO_REQ, CPacket_OTHER_USER_INFO_RES>(locker);
  lock<CPacket_USER_COMMENT_UPDATE_REQ, CPacket_USER_COMMENT_UPDATE_RES>(locker);
  lock<CPacket_GOTO_METROPOLIS_REQ, CPacket_GOTO_METROPOLIS_RES>(locker);
  lock<CPacket_GOTO_HOMETOWN_REQ, CPacket_GOTO_HOMETOWN_RES>(locker);
  lock<CPacket_PRESENT_ACCEPT_REQ, CPacket_PRESENT_ACCEPT_RES>(locker);
  lock<CPacket_DRAGON_TIER_UPGRADE_REQ, CPacket_DRAGON_TIER_UPGRADE_RES>(locker);
  // These two cost crystals, and more each time.
  lock<CPacket_UPGRADE_ITEM_SLOT_REQ, CPacket_UPGRADE_ITEM_SLOT_RES>(locker);
  lock<CPacket_UPGRADE_FELLOW_SLOT_REQ, CPacket_UPGRADE_FELLOW_SLOT_RES>(locker);
}

bool kv_IsAboutPlayer(int, kv_MessageView message) {
  const auto* const move = message.as<CPacket_MOVE_NOTIFY>();
  const auto* const attack = message.as<CPacket_ATTACK_BEGIN_NOTIFY>();
  // Messages of other kinds pass, so the filter would not keep an answer such as CPacket_MOVE_RES
  // from ending its wait.
  if (!move && !attack) return true;
  const kv_CoreEntity* const player = kv_RunningScene() ? kv_RunningScene()->Player() : nullptr;
  // Without a scene or a player there is nobody to match, so the notice counts as another's.
  return player && player->ID() == (move ? move->m_UserUID : attack->m_UserUID);
}
