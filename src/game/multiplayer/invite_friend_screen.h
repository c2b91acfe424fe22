#pragma once

#include <string>

#include "game/friends/friend_tiles.h"

class kv_ListControl;
struct kv_MissionExInfoType;

// The friends whom the leader of a wait room can invite: those who are online and may enter its mission. It hands the
// names of the chosen ones to the room, in the order in which they were chosen.
class InviteFriend_UI final : public kv_CoreLayerUI, public FriendChoice {
 public:
  InviteFriend_UI();

  static int CheckMissionEnteringLevel(const kv_MissionExInfoType& mission, int friendLevel);  // kv_S_OK or kv_E_FAIL

  std::vector<std::string> m_arrSelectFriendName;

 private:
  static constexpr std::size_t MAX_CHOSEN = 10;

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override;

  void InitFriendList();
  void ClearFriendArray();
  void OnListSelect();
  void enableInviting(bool isEnabled);
  void OnClickInvite();
  void OnClickCancel();

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_CoreControl> m_nobody;
};
