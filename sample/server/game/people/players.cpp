/*
 * Finds players by name and describes them. Lookups search the world's accounts and, for profiles,
 * then a fixed table of players who have no account, so callers get a Profile of the same shape
 * from either. A null or empty result means that the name is unknown or, for sessions, perhaps
 * just that the player is offline; callers have to check.
 */
#include "server/game/people/players.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_types.h"
#include "data/tables/items/item_tables.h"

namespace {

// The comment stands last and has a default, so that a row may leave it out.
struct Absent {
  const char *name, *classKey, *weapon;
  int gender, level, classLevel, daysAway;  // 0: online
  const char* comment = "";
};
// The first six lend their skills; the others are to be found among friends and in guilds.
constexpr std::size_t LENDERS = 6;
constexpr Absent ABSENT[] = {
    {"Hazel", "witch", "hazel_staff", GenderType::Female, 9, 3, 0},
    {"Corin", "swordsman", "brook_sword", GenderType::Male, 12, 4, 0},
    {"Tansy", "ruffian", "barn_beam", GenderType::Female, 6, 2, 0},
    {"Aldous", "pikewoman", "boat_hook", GenderType::Male, 15, 5, 0},
    {"Linnet", "minstrel", "sea_harp", GenderType::Female, 4, 1, 0},
    {"Wilfred", "archer", "ash_bow", GenderType::Male, 20, 5, 0},
    {"Osric", "swordsman", "notched_sword", GenderType::Male, 14, 4, 0, "Looking for a good whetstone."},
    {"Maren", "witch", "reed_staff", GenderType::Female, 11, 3, 3, "At the pond, as always."},
    {"Edda", "minstrel", "willow_harp", GenderType::Female, 7, 2, 70},
    {"Piers", "archer", "ash_bow", GenderType::Male, 18, 5, 800, "Gone to see the sea."},
    {"Fenn", "ruffian", "barn_beam", GenderType::Male, 5, 2, 1, "New here. Say hello!"},
};

// The login date is counted back from now: for 3 days away it lies 3 * 86400 + 3600 = 262800
// seconds before.
Profile profileOf(const Absent& who, int now) {
  constexpr int HOUR = 60 * 60, DAY = 24 * HOUR;
  const ClassCID kind = ClassCID::names().value(who.classKey);
  const int own = PCCID::names().value("pc_" + std::string(who.classKey));  // not every class is a player's
  return {{.m_nClass = kind,
           .m_sClassLevel = who.classLevel,
           .m_sLevel = who.level,
           .m_sGender = who.gender,
           .m_PCCID = PCCID(own > 0 ? own : PCCID::names().value("pc_witch")),
           .m_wstrOtherUserName = who.name,
           .m_wstrComment = who.comment,
           .m_bIsOnline = who.daysAway == 0,
           .m_nEquipWeaponItemCID = ItemCID::names().value(who.weapon),
           .m_sDragonLv = who.classLevel,
           .m_sDragonTier = 1},
          now - who.daysAway * DAY - HOUR};  // or two clocks that differ by a second count different days
}

// The first piece that meets the conditions wins. Gear without a row in the item table is skipped,
// and without a match the result is a default ItemCID.
ItemCID weaponOf(const Account& account) {
  for (const CItemWData& gear : account.m_vecGear)
    if (const auto* const row = kv_DataFactory::ItemBaseInfo().Get(gear.m_cid);
        row && gear.m_nstack == 0 && row->m_eLink_EquipSlot == ItemEquipSlotType::Weapon)
      return gear.m_cid;
  return {};
}

Profile profileOf(const Account& account, bool isOnline) {
  const CUserData& user = account.m_User.m_UserBasicInfo;
  return {{.m_nClass = user.m_nClass,
           .m_sClassLevel = user.m_sClassLevel,
           .m_sLevel = user.m_sLevel,
           .m_sGender = user.m_sGender,
           .m_PCCID = PCCID(user.m_ActorBasicInfo.m_cid),
           .m_wstrOtherUserName = user.m_wstrUserName,
           .m_wstrComment = user.m_wstrComment,
           .m_bIsOnline = isOnline,
           .m_nEquipWeaponItemCID = weaponOf(account),
           .m_sDragonLv = user.m_sDragonLv,
           .m_sDragonTier = user.m_sDragonTier},
          account.m_nLoginDate};
}

}  // namespace

// A reference into the account, which must not outlive it. This is the name that players use for
// each other; m_strName of the account is a separate one, which sessionOf expects.
const std::string& nameOf(const Account& account) { return account.m_User.m_UserBasicInfo.m_wstrUserName; }

// Accounts with a uid of 0 are passed over, and the comparison minds case.
Account* accountOf(GameServer& server, std::string_view player) {
  for (Account& account : server.world().m_vecAccount)
    if (account.uid() != 0 && nameOf(account) == player) return &account;
  return nullptr;
}

Session* sessionOfPlayer(GameServer& server, std::string_view player) {
  const Account* const account = accountOf(server, player);
  return account ? server.sessionOf(account->m_strName) : nullptr;
}

// None when there is no record of the other player; a friendship that has ended still has one and
// gives the status stored there.
int friendStatusOf(const Account& account, std::string_view player) {
  const Friendship* const known = kv_FirstWith(account.m_Contacts.m_vecFriend, &Friendship::m_strName, player);
  return known ? known->m_nStatus : int(FriendStatusType::None);
}

bool isFriend(int status) {
  return status == FriendStatusType::Accept_Request || status == FriendStatusType::Accept_Request_New;
}

std::optional<Profile> findProfile(GameServer& server, std::string_view player) {
  if (const Account* const account = accountOf(server, player))
    return profileOf(*account, server.sessionOf(account->m_strName) != nullptr);
  // Accounts come first, so a player with the name of someone in the table hides that entry.
  for (const Absent& who : ABSENT)
    if (who.name == player) return profileOf(who, server.settings().date());
  return std::nullopt;
}

kv_List<COtherUserData> strangers() {
  kv_List<COtherUserData> list;
  // The list keeps just the COtherUserData part of each profile, without the login date, so 0 will
  // do as the time.
  for (const Absent& who : std::span(ABSENT).first(LENDERS)) list.push_back(profileOf(who, 0));
  return list;
}
