/*
 * Keeps what players are to each other and answers requests about friends, friend codes and
 * profiles. Each account has its own list of friendships, so a change between two players is
 * written on both sides, which relate takes care of. Where a request can be refused, the code is
 * worked out before anything changes. Records are marked as deleted rather than removed, so that a
 * client can be told that a friendship is over. Players without an account can be asked too, but
 * then only the asking side is stored.
 */
#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/enums/screen_types.h"
#include "data/tables/items/reward_tables.h"
#include "protocol/messages/friend_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/people/players.h"
#include "server/game/people/words.h"
#include "server/game/refusals.h"

namespace {

using Status = FriendStatusType;

bool isAsking(int status) { return status == Status::Receive_Request || status == Status::Receive_Request_New; }

// Only records that satisfy counts are counted, so deleted friendships take up no room. The limit
// itself is full already: with most at 3, two matches leave room and three do not.
bool isFull(const Account& account, bool (*counts)(int status), int most) {
  return std::ranges::count_if(account.m_Contacts.m_vecFriend, counts, &Friendship::m_nStatus) >= most;
}
bool hasAllFriends(const Account& account) {
  return isFull(account, isFriend, kv_ConstantTable::INST().m_nFriend_Count_Max);
}

// All, also those who are friends no more: the client only ever adds to its list.
void tellFriends(Session& session) {
  kv_List<CFriendData> list;
  for (const Friendship& known : session.account().m_Contacts.m_vecFriend)
    if (const auto profile = findProfile(session.server(), known.m_strName)) {
      list.push_back(recordOf<CFriendData>(*profile));
      list.back().m_usFriendStatus = std::uint32_t(known.m_nStatus);
      // A date in the past gives 0 instead of a negative wait: with m_nLendsFrom at 500, the date
      // 460 gives 40 and the date 520 gives 0.
      list.back().m_nSkillRemainTime = std::max(known.m_nLendsFrom - session.server().settings().date(), 0);
    }
  session.sendInParts(list, [](auto part, int) {
    return CPacket_FRIEND_INFO_RES{.m_bIsUpdate = true, .m_FreindListVec = std::move(part)};
  });
}

// Reuses the record for this name if there is one, so asking again after a deletion revives the
// old record instead of adding a second.
void keep(Account& account, const std::string& player, int status) {
  Friendship* const known = kv_FirstWith(account.m_Contacts.m_vecFriend, &Friendship::m_strName, player);
  (known ? *known : account.m_Contacts.m_vecFriend.emplace_back(Friendship{player})).m_nStatus = status;
}

// What the two are to each other from now on. The other one learns of it at once, or at the next login.
void relate(Session& session, const std::string& player, int status, int othersStatus) {
  keep(session.account(), player, status);
  Account* const other = accountOf(session.server(), player);
  if (!other) return;
  keep(*other, nameOf(session.account()), othersStatus);
  // sessionOf takes m_strName of the account, not the player's name. The caller's own client gets
  // no list here, only the answer of its handler.
  if (Session* const online = session.server().sessionOf(other->m_strName)) tellFriends(*online);
}

void listFriends(Session& session, const CPacket_FRIEND_INFO_REQ&) { tellFriends(session); }

// Turns new requests and new friendships into seen ones. isAsking and isFriend accept both forms,
// so this changes nothing about who is whose friend.
void takeNotice(Session& session, const CPacket_FRIEND_NOTICE_REQ&) {
  for (Friendship& known : session.account().m_Contacts.m_vecFriend) {
    if (known.m_nStatus == Status::Receive_Request_New) known.m_nStatus = Status::Receive_Request;
    if (known.m_nStatus == Status::Accept_Request_New) known.m_nStatus = Status::Accept_Request;
  }
  session.send(CPacket_FRIEND_NOTICE_RES{});
}

// --- Becoming friends ---

int checkRoomForFriends(Session& session, const std::string& player) {
  if (hasAllFriends(session.account())) return FRIENDS_FULL;
  const Account* const other = accountOf(session.server(), player);
  return other && hasAllFriends(*other) ? OTHERS_FRIENDS_FULL : 0;
}

// Names are settled before states, and states before the limits. A deleted friendship matches none
// of the states, so the two may ask again.
int checkContact(Session& session, const std::string& player) {
  const Account& account = session.account();
  if (player == nameOf(account)) return CONTACT_ONESELF;
  if (!findProfile(session.server(), player)) return NO_SUCH_FRIEND;
  const int status = friendStatusOf(account, player);
  if (isFriend(status)) return FRIEND_ALREADY;
  if (isAsking(status)) return HAS_ASKED_YOU;
  if (status == Status::Request) return ASKED_BEFORE;
  if (const int code = checkRoomForFriends(session, player)) return code;
  const Account* const other = accountOf(session.server(), player);
  const bool isBusy = other && isFull(*other, isAsking, kv_ConstantTable::INST().m_nFriend_Contact_Max);
  return isBusy ? CONTACTS_FULL : 0;
}

void askForFriendship(Session& session, const CPacket_FRIEND_CONTACT_REQ& request) {
  const int code = checkContact(session, request.m_wstrUserName);
  if (code == 0) relate(session, request.m_wstrUserName, Status::Request, Status::Receive_Request_New);
  session.send(CPacket_FRIEND_CONTACT_RES{code, request.m_wstrUserName});
}

// There must be a waiting request. Room is needed only to accept; a full list does not stop a
// player from declining.
int checkAnswer(Session& session, const CPacket_FRIEND_CONTACT_CONFIRM_REQ& request) {
  if (!isAsking(friendStatusOf(session.account(), request.m_wstrUserName))) return NO_SUCH_FRIEND;
  return request.m_bbAccept ? checkRoomForFriends(session, request.m_wstrUserName) : 0;
}

void answerContact(Session& session, const CPacket_FRIEND_CONTACT_CONFIRM_REQ& request) {
  const int code = checkAnswer(session, request);
  // Both sides get the same status, so a refusal deletes the request for the asker as well.
  const int status = request.m_bbAccept ? Status::Accept_Request_New : Status::Deleted;
  if (code == 0) relate(session, request.m_wstrUserName, status, status);
  session.send(CPacket_FRIEND_CONTACT_CONFIRM_RES{code, request.m_bbAccept, request.m_wstrUserName});
}

void endFriendship(Session& session, const CPacket_FRIEND_REMOVE_REQ& request) {
  const int code = isFriend(friendStatusOf(session.account(), request.m_wstrUserName)) ? 0 : NO_SUCH_FRIEND;
  if (code == 0) relate(session, request.m_wstrUserName, Status::Deleted, Status::Deleted);
  session.send(CPacket_FRIEND_REMOVE_RES{code, request.m_wstrUserName});
}

// --- Friend codes ---

// Twelve capitals and digits that follow from the name.
std::string friendCode(std::string_view player) {
  // The 64-bit FNV-1a hash, whose multiplication wraps around as unsigned numbers do. Codes are
  // worked out anew when needed, so a change to this arithmetic would change the codes players
  // have already passed on.
  std::uint64_t hash = 0xcbf29ce484222325;
  // Without the cast, a char above 127 could be negative and spread its sign over the upper bits.
  for (const char c : player) hash = (hash ^ std::uint8_t(c)) * 0x100000001b3;
  std::string code;
  // The lowest digit comes first, and a hash that runs out is filled up with 0: 37 would give 1,
  // then 1, then ten zeros.
  for (; code.size() < 12; hash /= 36) code += "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[hash % 36];
  return code;
}

Account* ownerOf(GameServer& server, std::string_view code) {
  for (Account& account : server.world().m_vecAccount)
    if (account.uid() != 0 && friendCode(nameOf(account)) == code) return &account;
  return nullptr;
}

void tellCode(Session& session, const CPacket_MY_FRIEND_CODE_INFO_REQ&) {
  const Account& account = session.account();
  session.send(CPacket_MY_FRIEND_CODE_INFO_RES{0, account.m_Contacts.m_nCodeCount, friendCode(nameOf(account))});
}

void searchCode(Session& session, const CPacket_FRIEND_CODE_SEARCH_REQ& request) {
  const Account* const owner = ownerOf(session.server(), request.m_wstrFriendCode);
  if (!owner) return session.send(CPacket_FRIEND_CODE_SEARCH_RES{NO_SUCH_FRIEND});
  if (owner == &session.account()) return session.send(CPacket_FRIEND_CODE_SEARCH_RES{OWN_FRIEND_CODE});
  // The owner comes from the accounts, where findProfile looks first, so there is a profile to
  // dereference.
  session.send(CPacket_FRIEND_CODE_SEARCH_RES{0, *findProfile(session.server(), nameOf(*owner))});
}

// Shared by validateCode, which only reports, and registerCode, which acts on it, so both judge
// alike. An account can register one code.
int checkCode(const Account& account, const Account* owner) {
  if (!owner) return NO_SUCH_CODE;
  if (owner == &account) return OWN_FRIEND_CODE;
  return account.m_Contacts.m_bHasRegisteredCode ? CODE_REGISTERED : 0;
}

void validateCode(Session& session, const CPacket_FRIEND_CODE_VALIDATION_REQ& request) {
  const Account* const owner = ownerOf(session.server(), request.m_wstrFriendCode);
  session.send(CPacket_FRIEND_CODE_VALIDATION_RES{checkCode(session.account(), owner)});
}

void registerCode(Session& session, const CPacket_REGISTER_FRIEND_CODE_REQ& request) {
  Account* const owner = ownerOf(session.server(), request.m_wstrFriendCode);
  if (const int code = checkCode(session.account(), owner)) return session.send(CPacket_REGISTER_FRIEND_CODE_RES{code});
  session.account().m_Contacts.m_bHasRegisteredCode = true;
  // The flag belongs to the player who enters the code, the count to the one whose code it is. The
  // count goes up before atCodeRegistered is called with that owner.
  ++owner->m_Contacts.m_nCodeCount;
  session.server().atCodeRegistered(*owner);
  if (const auto* const welcome = kv_DataFactory::FriendCodeRewardInfo().Get(1))
    for (const kv_RewardItemType& reward : welcome->m_vecRewardItem)
      givePresent(session, reward.m_eReward_Type, reward.m_Reward_CID, reward.m_nReward_Count);
  session.send(CPacket_REGISTER_FRIEND_CODE_RES{});
}

// --- Profiles ---

// Six is the least that the client keeps without asking again.
void listStrangers(Session& session, const CPacket_OTHER_USER_INFO_LIST_REQ&) {
  session.send(CPacket_OTHER_USER_INFO_LIST_RES{0, strangers()});
}

void showProfile(Session& session, const CPacket_OTHER_USER_INFO_REQ& request) {
  const auto profile = findProfile(session.server(), request.m_wstrOtherUserName);
  if (!profile) return session.send(CPacket_OTHER_USER_INFO_RES{NO_SUCH_USER});
  session.send(CPacket_OTHER_USER_INFO_RES{0, isFriend(friendStatusOf(session.account(), request.m_wstrOtherUserName)),
                                           *profile});
}

void setComment(Session& session, const CPacket_USER_COMMENT_UPDATE_REQ& request) {
  std::string& comment = session.account().m_User.m_UserBasicInfo.m_wstrComment;
  // A comment that is too long leaves the old one in place. As comment is a reference, the answer
  // carries whatever is stored afterwards.
  const int code = fits(request.m_wstrComment, kv_ConstVars::USERINFO_NUM_MAXCHARACTER) ? 0 : TEXT_TOO_LONG;
  if (code == 0) comment = request.m_wstrComment;
  session.send(CPacket_USER_COMMENT_UPDATE_RES{code, comment});
}

}  // namespace

void serveFriends(GameServer& server) {
  server.on(listFriends, takeNotice, askForFriendship, answerContact, endFriendship);
  server.on(tellCode, searchCode, validateCode, registerCode, listStrangers, showProfile, setComment);
}
