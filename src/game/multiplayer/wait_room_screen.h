#pragma once

#include <array>
#include <functional>
#include <vector>

#include "game/login/invitation.h"
#include "game/multiplayer/room_clock.h"
#include "game/multiplayer/room_members.h"
#include "game/multiplayer/wait_room_panel.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"

struct CEquipItemData;
struct kv_MissionExInfoType;

// Where a leader and up to three visitors gather for a mission: matched by the server, or invited by the leader. The
// server tells who comes, goes and leads; at the end of the countdown the room builds the mission for all who are in
// it.
//   kv_UIMgr::INST->ckey_active<Multi_WaitRoom_UI>(UIFileCID::MultiReady, this, [this](Multi_WaitRoom_UI& room) {
//     room.SetMissionInfo(mission, Multi_WaitRoom_UI::WAIT_MODE_AUTO, onAllPlatforms);
//   });
// It never closes itself: that is up to MultiMatch_UI or Multi_Invite, whichever has led here.
class Multi_WaitRoom_UI final : public kv_CoreLayerUI, public LeavableRoom {
 public:
  enum : int { ON_MODE_SELF, ON_MODE_INVITE };  // the player's own room, or that of an inviter
  enum : int { WAIT_MODE_AUTO, WAIT_MODE_FRIEND };
  enum : int { WAIT_READER_AUTO_VISIT, WAIT_READER_AUTO_CHIEF, WAIT_READER_INVITE_VISIT, WAIT_READER_INVITE_CHIEF };
  enum : int { SLOT_1, SLOT_2, SLOT_3, SLOTS = RoomMembers::VISITORS };
  enum : int { BTNMODE_AUTO, BTNMODE_READY, BTNMODE_INVITE };  // the last while the list of friends is open

  Multi_WaitRoom_UI();
  void dispose() override;

  // --- Opening. A visitor's room opens by itself, once the server has let the player in. ---

  void SetMissionInfo(const kv_MissionExInfoType& info, int waitMode = WAIT_MODE_AUTO, bool platform = true,
                      int onMode = ON_MODE_SELF);
  const kv_MissionExInfoType* GetMissionInfo() const { return m_missionInfo; }
  static void openAsGuest(const kv_MissionExInfoType& info);

  // For the server's answers. Runs it on the open room, or later on one that is just opening; false when there is none.
  static bool whenOpen(std::function<void(Multi_WaitRoom_UI&)> notice);
  bool isOpen() const;

  // --- The room on the server ---

  bool MissionCreate() const { return m_bMissionCreate; }  // there is one, and the player is in it
  void setMissionCreate(bool create) { m_bMissionCreate = create; }
  void SwitchMissionCreate(bool create, int userNumber);
  static int PlayerUserNumber() { return m_PlayerUserNumber; }
  bool m_bStart = false;  // the mission is loading
  void leaveServerRoom() override;

  void onCreateRefused();     // which may have been to invite more, and then ends nothing
  void ExceptionReadyOut();   // leaves after an error
  void ExceptionReadyOut1();  // the same, and tells the server in any case
  void ExceptionLeaderTimeOut();

  // --- Its users ---

  void SetOtherUserInfo(const CUserData& userinfo, int userNumber, const CEquipItemData* weaponItemData,
                        std::uint32_t hostUid);  // the player too
  void WaitOutUser(std::uint32_t userId);
  void SwapLeader(std::uint32_t hostUid);
  std::uint32_t leader() const { return m_members.leader(); }
  std::array<kv_Ref<MultiUser>, SLOTS> GetOtherUsers() const { return m_vecOtherUser; }  // null where there is none
  bool isHere(std::string_view name) const;                                              // one of those
  void ChangeAutoWait();
  void ChangeViewInviteState();  // the free places offer to invite, or wait for whoever comes

  // --- From the list of friends, which ends with one of them ---

  void InviteCancel() { m_eBtnMode = BTNMODE_AUTO; }
  void InviteWaiting(const std::vector<std::string>& friendNames);

  // --- The start (wait_room_start.cpp) ---

  void ImmediateMissionStart();  // the countdown, once
  bool IsStartMission() const { return m_clock.isLeaderWaiting(); }
  void SetSelectingPartner(std::uint32_t userUid) { m_clock.beginPicking(userUid); }
  void SetSelectingPartnerComplete(std::uint32_t userUid) { m_clock.endPicking(userUid); }
  void SetShowSelecting(std::uint32_t userUid, bool bShow);
  void UpdatePartnerIcon();

  void Update(double elapsed) override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  bool isFriendRoom() const { return m_WaitOnMode == WAIT_MODE_FRIEND; }
  void setRole(bool isLeader);
  void ButtonRePosition();
  void restoreHud() const;

  void placePlayer(bool isLeader);                     // who has just got that seat
  kv_Ref<MultiUser>* recordOf(std::uint32_t userUid);  // null for the player and for who is not here
  void showMembers();
  void showVisitors();
  void show(ReadyItem& panel, std::uint32_t userUid);  // 0: nobody
  void matchFreePanels();
  void endWithLeader();
  void endWithConnection();
  void leaveWhateverIsOpen();
  void hearKeptNotices();

  void OnClickExit();
  void OnClickChangeAuto();
  bool mayInvite() const;  // a visitor too, until the countdown
  void closeInviteList();
  void OnClickInviteFriend();

  void OnClickActionPlay();
  void OnClickSelectPartner();
  void sendReadyCheck();
  void DeactiveAllButton(bool isLeader);
  void UpdateSecView();
  void CheckLeaderTime();
  void DisplayRemainTimeToPartnerSeletingUser(int leftTime);
  static void ForceCloseFellowSelect();
  void Func_LoadMissionPlay();

  void keepChatOnTop(double elapsed);
  bool isOverChat() const;
  void armChatButton() { m_bAcitveChatButton = true, m_UpdateChatButtonTick = 0; }

  static inline int m_PlayerUserNumber = 0;  // outlives the screen

  const kv_MissionExInfoType* m_missionInfo = nullptr;
  int m_readyOnMode = ON_MODE_SELF, m_WaitOnMode = WAIT_MODE_AUTO;
  int m_nWaitReader = WAIT_READER_AUTO_VISIT, m_eBtnMode = BTNMODE_AUTO;
  bool m_bMissionCreate = false, m_isAdmitted = false;  // the second by the server's word
  bool m_awaitsReplies = false;                         // of those whom the player has invited

  RoomMembers m_members;
  RoomClock m_clock;
  ReadyItem m_item_Learder;
  std::array<ReadyItem, SLOTS> m_vec_Visit;
  std::array<kv_Ref<MultiUser>, SLOTS> m_vecOtherUser;  // each in the first place that was free

  kv_Ref<kv_BitmapButton> m_Btn_Exit, m_Btn_SelectPartner, m_Btn_ActionPlay, m_Btn_ActionNonActive, m_Btn_ChangeAuto;
  kv_Ref<kv_TextLabel> m_lb_AlarmTitle, m_lb_DoingDesc;
  int m_startPlace = 0, m_changePlace = 0;  // of the last two buttons

  kv_DialogCloser m_question;
  int m_lastTime = 0;  // that the partner picker shows

  double m_ElapsedCheckInterval = 0, m_UpdateChatButtonTick = 0;
  bool m_bAcitveChatButton = true;
};
