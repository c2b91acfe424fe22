/*
 * Keeps the friend list, the proposed strangers and the lender of a skill. Server answers replace
 * or merge the lists, and names serve as keys throughout. Lookups differ: findFriend takes the
 * first record of a name even if it is deleted, while liveNamed skips deleted ones. The lender is
 * a copy that moves from m_chosen to m_active, so later changes to the lists don't reach it.
 */
#include "player/social/friend_model.h"

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_types.h"
#include "data/tables/characters/class_tables.h"
#include "player/social/friend_skill_table.h"
#include "protocol/messages/friend_messages.h"

using Event = kv_EventType_Friend;

namespace {

bool has(const CFriendData& record, int status) { return record.m_usFriendStatus == std::uint32_t(status); }
bool isLive(const CFriendData& record) { return !has(record, FriendStatusType::Deleted); }

auto liveNamed(std::string_view name) {
  // The predicate holds only a view, so the name has to outlive it.
  return [name](const CFriendData& record) { return isLive(record) && record.m_wstrUserName == name; };
}

// Of a friend or a random user.
template <class Profile>
FriendSkillUserData lender(const std::string& name, const Profile& profile) {
  // Both profile types call these fields alike, but not the field of the name, so the name is
  // passed separately.
  const auto* row = kv_DataFactory::Class().Get(profile.m_nClass);
  return {.username = name,
          .gender = profile.m_sGender,
          .skillcid = row ? FriendSkillTable::ConvSkillCID(row->m_Class_Info.m_eClass) : -1,
          .pccid = profile.m_PCCID,
          .classcid = profile.m_nClass,
          .classlv = profile.m_sClassLevel,
          .baselv = profile.m_sLevel,
          .weaponcid = profile.m_nEquipWeaponItemCID,
          .dragonlv = profile.m_sDragonLv,
          .dragontier = profile.m_sDragonTier};
}

}  // namespace

// The remaining seconds in a record count from the moment it is made here, so the clock is read at
// once.
FriendDataEx::FriendDataEx(const CFriendData& record) : CFriendData(record) { ResetSkillUsedTime(m_nSkillRemainTime); }

void FriendDataEx::ResetSkillUsedTime(int remainingSeconds) {
  m_nSkillRemainTime = remainingSeconds;
  // The clock gives milliseconds, and the fraction is dropped. With 30 seconds left at tick
  // 1000500, the record holds 1000 and GetFriendSkillReusedTime() answers 1030.
  m_TimeSecRecord = qd_TimeHelper::GetRealTickCount() / 1000;
}

bool FriendDataEx::isFriend() const {
  return has(*this, FriendStatusType::Accept_Request_New) || has(*this, FriendStatusType::Accept_Request);
}

void kv_FriendModel::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_FriendModel::ClearAll() {
  m_chosen.reset();
  m_friends.clear();
  m_randomUsers.clear();
}

void kv_FriendModel::InitFriendList(const CPacket_FRIEND_INFO_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  // Kept as the clock gives it, not divided by 1000 as the friends' times are.
  m_refreshTick = qd_TimeHelper::GetRealTickCount();
  if (!answer.m_bIsUpdate) m_friends.clear();
  for (const CFriendData& record : answer.m_FreindListVec) {
    // A whole list is taken as it comes, deleted records included; changes go through merge.
    if (answer.m_bIsUpdate) merge(record);
    else m_friends.emplace_back(record);
  }
  InitFlagOn();
  DispatchEventWith(Event::UPDATE_FRIEND_LIST);
}

void kv_FriendModel::merge(const CFriendData& record) {
  // The new record replaces the old one entirely, its time too. A deletion therefore stays as a
  // record with that status, and a friend who returns takes the same place again. A deletion of an
  // unknown name adds nothing.
  if (FriendDataEx* held = findFriend(record.m_wstrUserName)) *held = FriendDataEx(record);
  else if (isLive(record)) m_friends.emplace_back(record);
}

FriendDataEx* kv_FriendModel::findFriend(std::string_view name) {
  return kv_FirstWith(m_friends, &CFriendData::m_wstrUserName, name);
}

void kv_FriendModel::AcceptContact(std::string_view name) {
  // An old deleted record of the same name is passed over, so it can't come back to life here.
  const auto first = std::ranges::find_if(m_friends, liveNamed(name));
  if (first == m_friends.end()) return;
  first->m_usFriendStatus = FriendStatusType::Accept_Request_New;
  DispatchEventWith(Event::UPDATE_FRIEND_LIST);
}

void kv_FriendModel::RejectContact(std::string_view name) {
  // The search runs from the back: of two live records with this name, the later one goes.
  const auto last = std::find_if(m_friends.rbegin(), m_friends.rend(), liveNamed(name));
  if (last == m_friends.rend()) return;
  // Dereferencing the reverse iterator gives the found element itself, while its base() would be
  // one place further.
  kv_EraseFound(m_friends, &*last);
  DispatchEventWith(Event::UPDATE_FRIEND_LIST);
}

void kv_FriendModel::RemoveFriend(std::string_view name) {
  if (kv_EraseFound(m_friends, findFriend(name))) DispatchEventWith(Event::UPDATE_FRIEND_LIST);
}

void kv_FriendModel::RemoveNewMarkAll() {
  for (FriendDataEx& record : m_friends) {
    if (has(record, FriendStatusType::Receive_Request_New)) record.m_usFriendStatus = FriendStatusType::Receive_Request;
    if (has(record, FriendStatusType::Accept_Request_New)) record.m_usFriendStatus = FriendStatusType::Accept_Request;
  }
  DispatchEventWith(Event::UPDATE_FRIEND_LIST);
}

void kv_FriendModel::ForEach(const std::function<bool(const FriendDataEx&)>& visit) const {
  // This is stricter than IsExist: a live record with the status None or without a PCCID exists,
  // yet isn't visited.
  for (const FriendDataEx& record : std::vector(m_friends))
    if (isLive(record) && !has(record, FriendStatusType::None) && record.m_PCCID != 0 && !visit(record)) return;
}

bool kv_FriendModel::IsExist(std::string_view name) const { return std::ranges::any_of(m_friends, liveNamed(name)); }

bool kv_FriendModel::IsAcceptExist(std::string_view name) const {
  // No check for deleted records is needed, since isFriend() accepts just the two accepted
  // statuses.
  return std::ranges::any_of(
      m_friends, [&](const FriendDataEx& record) { return record.m_wstrUserName == name && record.isFriend(); });
}

int kv_FriendModel::GetStatusCount(int status) const {
  // Asking for Deleted always gives 0.
  return int(
      std::ranges::count_if(m_friends, [&](const auto& record) { return isLive(record) && has(record, status); }));
}

void kv_FriendModel::RecvUpdateRandomUserList(const CPacket_OTHER_USER_INFO_LIST_RES& answer) {
  m_randomUsers = answer.m_OtherUserDataListVec;
  DispatchEventWith(Event::UPDATE_RANDOM_USER);
}

void kv_FriendModel::ForEach_RandomUser(const std::function<bool(const COtherUserData&)>& visit) const {
  for (const COtherUserData& user : std::vector(m_randomUsers))
    if (!visit(user)) return;
}

bool kv_FriendModel::IsExist_RandomUser(std::string_view name) const { return findRandomUser(name) != nullptr; }

const COtherUserData* kv_FriendModel::findRandomUser(std::string_view name) const {
  return kv_FirstWith(m_randomUsers, &COtherUserData::m_wstrOtherUserName, name);
}

void kv_FriendModel::SetFriendSkillUser(std::string name) {
  changed();
  // This drops the active lender as well as the chosen one, so an empty name leaves neither.
  RemoveActivateFriendSkillData();
  if (name.empty()) return;
  // Friends go first: a name in both lists is taken as a friend, and the random users stay as they
  // are.
  if (const FriendDataEx* record = findFriend(name)) {
    m_chosen = lender(name, *record);
  } else if (const COtherUserData* user = findRandomUser(name)) {
    m_chosen = lender(name, *user);
    m_chosen->useflag = false;
    // The pointer leads into this list, so the profile has to be copied before the erasure.
    kv_EraseFound(m_randomUsers, user);
  }
}

void kv_FriendModel::SetFriendSkillActivated() {
  // With a maximum of 1, the first call already makes CanUseActiveFriendSkill() answer false.
  if (m_active) ++m_active->activecount;
}

void kv_FriendModel::SetFriendSkillUsed(int remainingSeconds) {
  changed();
  if (!m_active) return;
  // With several records of one name, the last takes the new wait. The active lender itself stays
  // set.
  const auto last =
      std::ranges::find(m_friends.rbegin(), m_friends.rend(), m_active->username, &CFriendData::m_wstrUserName);
  if (last != m_friends.rend()) last->ResetSkillUsedTime(remainingSeconds);
  // SetFriendSkillUser already took a random user out, but a list received since then may have
  // brought them back.
  kv_EraseFound(m_randomUsers, findRandomUser(m_active->username));
}
