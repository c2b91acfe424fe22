/*
 * Shows a player other people and answers requests for friendship. Profiles come from two sources
 * in the same form: the fixed STRANGERS, who have no account, and the accounts of the world. The
 * list holds only the strangers, while findProfile looks up a name in both, for a single profile
 * as well as for a request of friendship.
 */
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/items/item_tables.h"
#include "protocol/messages/friend_messages.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

// The classKey must be a name that ClassCID knows, because profileOf turns it into the id.
struct Stranger {
  const char *name, *classKey;
  int gender, level, classLevel;
};
constexpr Stranger STRANGERS[] = {
    {"Hazel", "witch", GenderType::Female, 9, 3},     {"Corin", "swordsman", GenderType::Male, 12, 4},
    {"Tansy", "ruffian", GenderType::Female, 6, 2},   {"Aldous", "pikewoman", GenderType::Male, 15, 5},
    {"Linnet", "minstrel", GenderType::Female, 4, 1}, {"Wilfred", "archer", GenderType::Male, 20, 5},
};

COtherUserData profileOf(const Stranger& who) {
  const ClassCID kind = ClassCID::names().value(who.classKey);
  // What a row lacks is derived: the character's id takes the number of the class, and the
  // dragon's level is the class level. Strangers are always shown as online.
  return {.m_nClass = kind,
          .m_sClassLevel = who.classLevel,
          .m_sLevel = who.level,
          .m_sGender = who.gender,
          .m_PCCID = PCCID(int(kind)),
          .m_wstrOtherUserName = who.name,
          .m_bIsOnline = true,
          .m_sDragonLv = who.classLevel,
          .m_sDragonTier = 1};
}

ItemCID weaponOf(const Account& account) {
  // Gear without a row is passed over, since the row is tested before its slot is read. If no
  // piece is a weapon, an empty id is returned.
  for (const CItemWData& gear : account.m_vecGear)
    if (const auto* const row = kv_DataFactory::ItemBaseInfo().Get(gear.m_cid);
        row && gear.m_nstack == 0 && row->m_eLink_EquipSlot == ItemEquipSlotType::Weapon)
      return gear.m_cid;
  return {};
}

COtherUserData profileOf(const Account& account, bool isOnline) {
  const CUserData& user = account.m_User.m_UserBasicInfo;
  return {.m_nClass = user.m_nClass,
          .m_sClassLevel = user.m_sClassLevel,
          .m_sLevel = user.m_sLevel,
          .m_sGender = user.m_sGender,
          .m_PCCID = PCCID(user.m_ActorBasicInfo.m_cid),
          .m_wstrOtherUserName = user.m_wstrUserName,
          .m_wstrComment = user.m_wstrComment,
          .m_bIsOnline = isOnline,
          .m_nEquipWeaponItemCID = weaponOf(account),
          .m_sDragonLv = user.m_sDragonLv,
          .m_sDragonTier = user.m_sDragonTier};
}

std::optional<COtherUserData> findProfile(GameServer& server, const std::string& name) {
  // Strangers come first, so their names win over the same name of a player. Names must match
  // exactly.
  for (const Stranger& who : STRANGERS)
    if (who.name == name) return profileOf(who);
  // Accounts with uid 0 are left out. One that is found counts as online if it has a session at
  // this moment.
  for (const Account& account : server.world().m_vecAccount)
    if (account.uid() != 0 && account.m_User.m_UserBasicInfo.m_wstrUserName == name)
      return profileOf(account, server.sessionOf(account.m_strName) != nullptr);
  return std::nullopt;
}

// Six is the least that the client keeps without asking again.
void listStrangers(Session& session, const CPacket_OTHER_USER_INFO_LIST_REQ&) {
  CPacket_OTHER_USER_INFO_LIST_RES answer;
  // The length of the answer is that of STRANGERS, so taking a row out there brings it below the
  // six.
  for (const Stranger& who : STRANGERS) answer.m_OtherUserDataListVec.push_back(profileOf(who));
  session.send(answer);
}

void showProfile(Session& session, const CPacket_OTHER_USER_INFO_REQ& request) {
  const auto profile = findProfile(session.server(), request.m_wstrOtherUserName);
  if (!profile) return session.send(CPacket_OTHER_USER_INFO_RES{NO_SUCH_USER});
  session.send(CPacket_OTHER_USER_INFO_RES{.m_OtherUserData = *profile});
}

// Nobody keeps the request yet, so it is never accepted.
void askForFriendship(Session& session, const CPacket_FRIEND_CONTACT_REQ& request) {
  const std::string& name = request.m_wstrUserName;
  // The player's own name is refused with the same code as an unknown one. The strangers count as
  // known.
  const bool isKnown = name != session.account().m_User.m_UserBasicInfo.m_wstrUserName &&
                       findProfile(session.server(), name).has_value();
  session.send(CPacket_FRIEND_CONTACT_RES{isKnown ? 0 : NO_SUCH_USER, name});
}

}  // namespace

void serveFriends(GameServer& server) { server.on(listStrangers, showProfile, askForFriendship); }
