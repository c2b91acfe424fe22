#pragma once

#include "data/record.h"

// What a run of a mission is reported by, and what it pays.

struct CMissionRewardData {
  int m_sBremRewardType = 0;  // 0 to 4: which pile of money is shown
  int m_nBrem = 0;
  int m_nBonusBrem = 0;
  int m_nExp = 0;
  int m_nBonusExp = 0;
  int m_nClassExp = 0;
  int m_nClassBonusExp = 0;
  int m_sTimeAttackRank = 0;
  int m_sFriendPoint = 0;
};

// One reward of a line.
struct CMissionRewardSlotData {
  int m_sRewardCategoryType = 0;  // MissionRewardCategoryType
  int m_cidReward = 0;            // an item, a coupon or a fellow, by the category
  int m_sValue = 0;               // the amount
  int m_sHighlightType = 0;
};

// A cleared mission, and which of its five collection rewards the player has had.
struct CMissionHistoryData {
  MissionCID m_ncid;
  bool m_bbTakeRewardGoods1 = false;
  bool m_bbTakeRewardGoods2 = false;
  bool m_bbTakeRewardGoods3 = false;
  bool m_bbTakeRewardGoods4 = false;
  bool m_bbTakeRewardGoods5 = false;
};

// The kills of one kind in one run.
struct CMissionMonsterData {
  MonsterCID m_MonsterCID;
  int m_sKillCount = 0;
  bool m_bBoss = false;
};
