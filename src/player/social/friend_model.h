#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/profile_records.h"

struct CPacket_FRIEND_INFO_RES;
struct CPacket_OTHER_USER_INFO_LIST_RES;

// Both deferred.
struct kv_EventType_Friend {
  static inline const kv_EventType<> UPDATE_FRIEND_LIST{"updatefriendlist"}, UPDATE_RANDOM_USER{"updateranduser"};
};

// A friend, with the moment from which the wait for their skill counts. Times are whole seconds of the real clock.
struct FriendDataEx : CFriendData {
  explicit FriendDataEx(const CFriendData& record);
  std::int64_t GetFriendSkillReusedTime() const { return m_TimeSecRecord + m_nSkillRemainTime; }
  void ResetSkillUsedTime(int remainingSeconds);
  bool isFriend() const;  // and no mere request

  std::int64_t m_TimeSecRecord = 0;
};

// The player who lends a skill for one mission.
struct FriendSkillUserData {
  std::string username;
  int gender = 0;
  SkillCID skillcid;  // -1 when the class is unknown
  PCCID pccid;
  ClassCID classcid;
  int classlv = 0, baselv = 0;
  ItemCID weaponcid;
  int dragonlv = 0, dragontier = 0;
  int activecount = 0;          // uses in this mission
  std::optional<bool> useflag;  // false for a random user; a friend has none
};

// The player's friends and contact requests, the strangers whom the server proposes, and who of them lends a skill for
// the next mission. All go by their exact names. A record with the status Deleted is kept, but not counted or visited.
class kv_FriendModel final : public kv_DataModelBase {
 public:
  static constexpr std::size_t CAPACITY_RANDOM_USER = 5;
  static constexpr int MAX_FRIENDSKILL_ACTIVATE = 1;

  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override;  // the active skill and the time of the last list stay

  void InitFriendList(const CPacket_FRIEND_INFO_RES& answer);  // a whole list or changes; nothing on an error
  void AcceptContact(std::string_view name);
  void RejectContact(std::string_view name);
  void RemoveFriend(std::string_view name);
  void RemoveNewMarkAll();

  // Both walks go over a copy, so the visitor may change the model, until it answers false.
  void ForEach(const std::function<bool(const FriendDataEx&)>& visit) const;
  bool IsExist(std::string_view name) const;
  bool IsAcceptExist(std::string_view name) const;
  int GetStatusCount(int status) const;                                // a FriendStatusType
  std::int64_t GetBeforeRefreshTick() const { return m_refreshTick; }  // the real clock at the last list

  void RecvUpdateRandomUserList(const CPacket_OTHER_USER_INFO_LIST_RES& answer);  // whatever its code
  void ForEach_RandomUser(const std::function<bool(const COtherUserData&)>& visit) const;
  bool IsExist_RandomUser(std::string_view name) const;
  bool IsCapaRandomUser() const { return m_randomUsers.size() > CAPACITY_RANDOM_USER; }

  // A lender is chosen, becomes active when the mission starts, is used, and is removed with the results.
  void SetFriendSkillUser(std::string name);  // empty: nobody. A random user leaves that list.
  void SetActivateFriendSkillData() { m_active = std::exchange(m_chosen, std::nullopt); }
  const FriendSkillUserData* GetActiveFriendSkillData() const { return m_active ? &*m_active : nullptr; }
  bool CanUseActiveFriendSkill() const { return m_active && m_active->activecount < MAX_FRIENDSKILL_ACTIVATE; }
  void SetFriendSkillActivated();
  void SetFriendSkillUsed(int remainingSeconds);  // starts the lender's wait
  void RemoveActivateFriendSkillData() { m_chosen = m_active = std::nullopt; }

 private:
  void merge(const CFriendData& record);
  FriendDataEx* findFriend(std::string_view name);  // the first, whatever its status
  const COtherUserData* findRandomUser(std::string_view name) const;

  std::vector<FriendDataEx> m_friends;
  std::vector<COtherUserData> m_randomUsers;
  std::int64_t m_refreshTick = 0;
  std::optional<FriendSkillUserData> m_chosen, m_active;
};
