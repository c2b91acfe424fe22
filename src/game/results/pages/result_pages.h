#pragma once

#include "game/results/pages/result_page.h"
#include "protocol/records/mission_records.h"

// The pages of a won mission as the overlay knows them. Each screen derives from its class here. The overlay goes on
// without those that are not there. It wakes all of them when it enters, fills them once the banner is over, and opens
// one after the other. They keep copies of what they are given.

using MissionRewardSlots = kv_List<CMissionRewardSlotData>;

class ExpResultPage : public PhasedResultPage {  // RewardResult_Exp
 public:
  virtual void BackupBeforeStat(std::uint32_t fellow0, std::uint32_t fellow1, std::uint32_t fellow2) = 0;  // 0: none
  virtual void RecvMissionExp(int exp, int bonusExp, int classExp, int classBonusExp) = 0;
  void ShowUI(bool show) { runPhases(show); }
  virtual void StopLvUpSound() = 0;
};

class MoneyResultPage : public PhasedResultPage {  // RewardResult_Money
 public:
  virtual void RecvMissionRewardMoney(int money, int bonusMoney, int rewardType) = 0;
  virtual void SetSpecialItemData(const MissionRewardSlots& base) = 0;
  void StartUIPhase(bool show) { runPhases(show); }
};

class FriendResultPage : public MissionResultPage {  // RewardResult_Friend_Single, RewardResult_Friend_Multi
 public:
  virtual void RecvMissionRewardPoint(int missionCid, bool isSingleMission, int friendPoint) = 0;
};

// Its button leads out of the mission, by Step_MissionResult_Success::OnExitMission.
class ItemResultPage : public MissionResultPage {  // RewardResult_Item
 public:
  virtual void RecvMissionRewardItem(int missionCid, int timeAttackGrade, int timeAttackSeconds,
                                     const MissionRewardSlots& base, const MissionRewardSlots& line2,
                                     const MissionRewardSlots& line3, bool testDrive = false) = 0;
  // The server's word on a line that was to be bought. The complete reward that it earned may be null.
  virtual void RecvUnlockReward(int errorCode, int slotGroup, const CMissionRewardSlotData* completeReward) = 0;
  virtual void CheckContinueMission(int memberCount) = 0;  // how many are still in the mission's room
  virtual void SetBlackScreen() = 0;
};
