#pragma once

#include <functional>
#include <ranges>
#include <vector>

#include "data/actor_records.h"
#include "objects/ref.h"

class MultiUser;
class Net_User;
class SkillLayerReceiver;
class Step_MissionPlay;
struct CPartnerData;

// Another user of a multi mission. It outlives the user's actor, for the results.
struct MultiUserInfo {
  std::uint32_t m_infoUID = 0;
  int m_infoUserNumber = 0;
  CUserData UserData;
  int WeaponItemCID = 0;  // 0 for none
};

// Who plays a mission: the player, and in a multi mission the other users in the order they were added. Each has a
// number, skill buttons, and perhaps a partner. The server tells of them in any order, and anew behind each portal: its
// notices change what is known here and in UserTables, from which actors, rows and buttons follow.
class MissionParty {
 public:
  explicit MissionParty(Step_MissionPlay& scene) : m_scene(scene) {}
  void dispose() { m_multiInfo.clear(); }

  // --- Before the scene is entered ---

  void SetPlayerUserNumber(int number) { m_userNumber = number; }
  void SetUserPlayerInfo(int number) { m_userNumber = number; }
  void SetOtherUserNumber(const MultiUser& user);
  void SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid);

  // --- The users. Those who have left stay among them. ---

  int GetPlayerUserNumber() const { return m_userNumber; }  // shown as "2P"
  int GetOtherUserInfoCount() const { return int(m_multiInfo.size()); }
  std::uint32_t GetOtherID(int index) const { return m_multiInfo.at(std::size_t(index)).m_infoUID; }
  int GetOtherUserNumber(int index) const { return m_multiInfo.at(std::size_t(index)).m_infoUserNumber; }
  const CUserData& GetOtherData(int index) const { return m_multiInfo.at(std::size_t(index)).UserData; }
  int GetOtherWaepon(int index) const { return m_multiInfo.at(std::size_t(index)).WeaponItemCID; }
  void ForEach_OtherUserInfo(
      const std::function<bool(const CUserData&, int weaponItemCid)>& visit) const;  // till false
  auto presentUsers() const {  // the others, without those who have left
    return m_multiInfo | std::views::filter([this](const auto& user) { return !IsDisconnectUser(user.m_infoUID); });
  }
  bool IsDisconnectUser(std::uint32_t id) const;
  void PushDisconnectID(std::uint32_t id) { m_disconnectUserID.push_back(id); }
  void removeUser(std::uint32_t id);      // has left the mission
  void announceLeaver(std::uint32_t id);  // and the buff that it brings the others

  // On another run, from before the player is asked.
  struct Vote {
    std::uint32_t userId;
    bool accepts, leaves;
  };
  std::vector<Vote> earlyVotes;

  // --- Who is on the map ---

  void SetOtherUserInfo(Net_User& user);             // it has come
  void SetUserHeadUpNumber();                        // over everybody's head, and in their rows
  void setPartner(const CPartnerData& partner);      // whom a user brings, the player too
  void setTurn(std::uint32_t memberId, bool isIts);  // of a user or a partner
  void CreatePlayerPartnerFellow();
  void CreateMultiUserPartnerFellow(Net_User& user);

  // --- Skill buttons ---

  void openSkillButtons();  // the player's, with the screen
  void leaveSector();       // all others go
  void CreateFellowSwitchButton();
  void SetVisibleSkillGroup(const Net_User* actor, bool visible, bool isPartner);

 private:
  void join(Net_User& user, const kv_Ref<Net_User>& partner);
  void addPlayersRow(SkillLayerReceiver& skills);

  Step_MissionPlay& m_scene;
  int m_userNumber = 0;
  std::vector<MultiUserInfo> m_multiInfo;
  std::vector<std::uint32_t> m_disconnectUserID;
  int m_DisconnectedUserCount = 0;  // those that were announced
};
