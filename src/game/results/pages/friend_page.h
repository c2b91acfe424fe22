#pragma once

#include "game/friends/friend_receivers.h"
#include "game/results/pages/result_pages.h"

class kv_ListControl;
struct COtherUserData;

// With whom the player has just played, to be asked for their friendship. After a single mission that is whoever lent a
// skill, whom the server describes; after a multiplayer one all others who are still there.
class MissionRewardResult_Friend final : public FriendResultPage, public ProfileReceiver {
 public:
  void RecvMissionRewardPoint(int missionCid, bool isSingleMission, int friendPoint) override;

  bool awaits(const std::string& userName) const override { return !m_awaited.empty() && m_awaited == userName; }
  void RecvOtherUserInfoResponse(const CPacket_OTHER_USER_INFO_RES& answer) override;

 private:
  void InitializedCall() override;
  void DeActivatingCall() override;
  void askForHelper();
  void listParty();
  void centreList();
  void add(const COtherUserData& user, std::uint32_t uid, bool isSingle);
  void sendRequest(const std::string& userName);

  kv_Ref<kv_ListControl> m_list_friends;
  int m_cidMission = 0;
  std::string m_awaited;  // the user whose data is on its way; empty: none
};
