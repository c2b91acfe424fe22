#pragma once

#include <vector>

#include "base/time/time_locker.h"
#include "game/results/mission_end_layer.h"
#include "protocol/messages/mission_messages.h"
#include "sound/bgm_scene.h"

// The end of a won mission, over its scene: the party cheers, a banner tells it, and the pages of pages/result_pages.h
// show what it paid. Then the player goes home, or is asked for another run.
//   const auto results = kv_Make<Step_MissionResult_Success>(mission, grade, seconds);
//   kv_EngineINST->Enter(results);
//   results->RecvMissionReward(answer);
class Step_MissionResult_Success final : public MissionEndLayer, public kv_IBGMScene {
 public:
  static Step_MissionResult_Success* onStack();  // null when there is none

  // Leaves the mission: to the town, to another run or to the metropolis. Once, whoever asks for it and how often.
  static void OnExitMission(std::uint32_t missionCid, bool testDrive = false);

  // The grade is the number of stars.
  Step_MissionResult_Success(int missionCid, int timeAtkGrade, std::uint32_t timeAtkSeconds);

  void RecvMissionReward(const CPacket_FINISH_MISSION_SINGLE_RES& answer);
  void RecvMissionReward(const CPacket_FINISH_MISSION_V3_RES& answer);

  // Somebody's vote on another run before its screen is open: others may have their results before the player.
  static void BeforeDataSet(std::uint32_t userId, bool accept, bool cancel);
  // From the item page. After a single mission, and while there is no such vote, it leaves.
  void Show_Multi_ContinueMission(bool testDrive = false);

  // --- As a layer ---

  int EPriority() const override { return kv_EScenePriority::HIGH; }
  bool wantsAnswer() const override { return !m_bMoveDef; }
  bool OnEntering() override;
  void RegistCaching() override;
  void OnLeaving() override;
  void OnEnteringBgmScene() override;
  void OnLeavingBgmScene() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 private:
  void InUpdate(double elapsed) override;
  void after(double seconds, void (Step_MissionResult_Success::*step)());  // in game time

  // --- The banner ---

  void celebrate();
  void Play_WinAni();
  void Play_WinnerLog();
  bool acceptsTap() const;
  void endBanner();

  // --- The pages ---

  void RecvMissionRewardCommon();
  void Show_RewardExpWnd();
  void Show_RewardMoney();
  void Show_RewardFriend();
  void Show_RewardItem();
  bool hasHelpers() const;
  int friendPage() const;
  void exit() { OnExitMission(std::uint32_t(m_missionCID)); }

  const int m_missionCID, m_timeAtkGrade;
  const std::uint32_t m_timeAtkRecord;
  bool m_bIsSingle = true;
  CPacket_FINISH_MISSION_SINGLE_RES m_pkt;  // a copy, also of a multiplayer mission's

  bool m_bSuccesView = false;  // the banner's time runs
  bool m_bMoveDef = false;     // it is over, and the pages take input
  std::int64_t m_secViewStart = 0;
  bool m_isBannerOpen = false;
  kv_TimeLocker m_bannerLock;  // a tap that is still meant for the battle does not end it
};
