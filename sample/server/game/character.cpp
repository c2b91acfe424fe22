/*
 * Answers requests about the player's own character, its classes and the guides it has seen, and
 * sends the buffs when loading is complete. A class change goes through isOpen, rememberClass and
 * takeUp, which work directly on the account. The present class lives in m_UserBasicInfo and
 * m_nClassExp, while m_vecFormerClass keeps one entry per class with the level and experience to
 * come back to. The entry of the present class may lag behind until rememberClass runs, so that
 * must happen before takeUp overwrites the live fields.
 */
#include <algorithm>

#include "base/lists/lookup.h"
#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/client/guide_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/shop_messages.h"
#include "rules/stats/base_stats.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/items/equipment.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

// Sets current and maximum hit points from the base stats for the cid, level, class and class
// level, so these four must be in place before the call. Without base stats for them both values
// stay as they were.
void restoreHitPoints(CUserData& user) {
  using namespace qd_CharStatsHelper;
  CActorBasicData& actor = user.m_ActorBasicInfo;
  if (const auto base = GetPlayerBaseStat(actor.m_cid, user.m_sLevel, user.m_nClass, user.m_sClassLevel))
    actor.m_nHp = actor.m_nMaxHp = kv_ToInt((*base)[E_STAT_TYPE_HP]);
}

void tellUser(Session& session, const CPacket_USER_INFO_REQ&) {
  restoreHitPoints(session.account().m_User.m_UserBasicInfo);
  session.send(CPacket_USER_INFO_RES{.m_LoginUserData = session.account().m_User});
}

// --- Classes ---

// The present class gets its place in the history, or its new level there.
void rememberClass(Account& account) {
  const CUserData& user = account.m_User.m_UserBasicInfo;
  const CClassData present{user.m_nClass, user.m_sClassLevel, account.m_User.m_StatusInfo.m_nClassExp};
  CClassData* const known = kv_FirstWith(account.m_vecFormerClass, &CClassData::m_ClassCID, present.m_ClassCID);
  if (known) *known = present;
  else account.m_vecFormerClass.push_back(present);
}

// 0 when the player never had it.
int levelIn(const Account& account, int classCid) {
  const CUserData& user = account.m_User.m_UserBasicInfo;
  // The present class is answered from the live data, because its entry in the history may be
  // older or not there yet.
  if (user.m_nClass == classCid) return user.m_sClassLevel;
  const CClassData* const known = kv_FirstWith(account.m_vecFormerClass, &CClassData::m_ClassCID, classCid);
  return known ? known->m_sClassLevel : 0;
}

bool isOpen(const Account& account, const kv_PCClassChangeInfoType& class_) {
  if (account.m_User.m_UserBasicInfo.m_sLevel < class_.m_nActive_BaseLevel) return false;
  // A required class counts from level 1 even when the table says 0: max(1, 0) is 1, and a class
  // the player never had gives 0 and fails.
  if (class_.m_cidActive_ClassType != 0 &&
      levelIn(account, class_.m_cidActive_ClassType) < std::max<int>(1, class_.m_nActive_ClassLevel))
    return false;
  // Each qualification in the list has to hold. An empty list passes, and so does a type other
  // than Mission or Quest.
  return std::ranges::all_of(class_.m_vecActive_Qualification, [&](const auto& needed) {
    using Type = PCClassActiveQualificationType;
    const Type type = needed.m_eActiveQualification_Type;
    return (type != Type::Mission || hasClearedMission(account, needed.m_ActiveQualification_Value)) &&
           (type != Type::Quest || hasCompletedQuest(account, needed.m_ActiveQualification_Value));
  });
}

// It goes on where the player left it. What is worn stays on, even what the new class cannot use.
void takeUp(Account& account, const kv_PCClassChangeInfoType& class_) {
  CUserData& user = account.m_User.m_UserBasicInfo;
  const CClassData* const known = kv_FirstWith(account.m_vecFormerClass, &CClassData::m_ClassCID, class_.m_cidKey);
  user.m_ActorBasicInfo.m_cid = class_.m_cidChange_PCCID;
  user.m_nClass = class_.m_cidKey;
  user.m_sClassLevel = known ? known->m_sClassLevel : 1;
  account.m_User.m_StatusInfo.m_nClassExp = known ? known->m_nClassExp : 0;
  restoreHitPoints(user);
}

void changeClass(Session& session, const CPacket_PC_CLASS_CHANGE_REQ& request) {
  Account& account = session.account();
  const auto* const class_ = kv_DataFactory::PCClassChangeInfo().Get(request.m_ClassCID);
  if (!class_ || class_->m_cidKey == account.m_User.m_UserBasicInfo.m_nClass || !isOpen(account, *class_))
    return session.send(CPacket_PC_CLASS_CHANGE_RES{CLASS_CLOSED});
  // Asked before takeUp, because afterwards the class is the present one and levelIn would no
  // longer give 0.
  const bool isNew = levelIn(account, class_->m_cidKey) == 0;
  rememberClass(account);
  takeUp(account, *class_);
  // Comes after takeUp, so plainestWeapon sees the account with its new class. Coming back to a
  // former class brings no second weapon.
  if (isNew) giveReward(session, MissionRewardCategoryType::Item, plainestWeapon(account), 1);
  session.send(CPacket_PC_CLASS_CHANGE_RES{.m_LoginUserData = account.m_User});
}

void listClasses(Session& session, const CPacket_PC_PREV_CLASS_INFO_REQ&) {
  // The present class is written to the history first, so the list holds it at its current level.
  rememberClass(session.account());
  session.send(CPacket_PC_PREV_CLASS_INFO_RES{.m_PCPrevClassDataListVec = session.account().m_vecFormerClass});
}

// --- Guides and buffs ---

void listSeenGuides(Session& session, const CPacket_INFORMATION_INFO_REQ&) {
  session.send(CPacket_INFORMATION_INFO_RES{.m_InfoDataVec = session.account().m_vecSeenGuide});
}

void completeGuide(Session& session, const CPacket_INFORMATION_COMPLETE_REQ& request) {
  auto& seen = session.account().m_vecSeenGuide;
  if (kv_DataFactory::InformationGroup().has(request.m_GroupCID) &&
      std::ranges::find(seen, request.m_GroupCID, &CInformationData::m_GroupCID) == seen.end())
    seen.push_back({.m_GroupCID = request.m_GroupCID});
  // Answered also for a group that is unknown or already seen. The list stays as it was then, so a
  // repeated request adds no second entry.
  session.send(CPacket_INFORMATION_COMPLETE_RES{.m_GroupCID = request.m_GroupCID});
}

void tellBuffs(Session& session) { session.send(CPacket_UPDATE_BUFF_NOTIFY{session.account().m_vecBuff}); }

}  // namespace

void serveCharacter(GameServer& server) {
  server.on(tellUser, listClasses, changeClass, listSeenGuides, completeGuide);
  server.atLoadComplete.push_back(tellBuffs);
}
