#pragma once

#include "data/record.h"

// The player's progress in quests, talks and achievements.

struct CQuestData {
  QuestCID m_QuestCID;
  int m_sStatus = 0;  // QuestStatusType
};

// One objective of a quest.
struct CQuestActionData {
  QuestCID m_QuestCID;
  int m_sIndex = 0;  // the m_nPurpose_Index of the quest's row
  int m_sCount = 0;  // the total
};

// An interaction that the player has finished.
struct CNPCInteractionData {
  NpcInterractionCID m_InteractionCID;
};

struct CAchievementData {
  AchievementCID m_AchievementCID;
  int m_nActionCount = 0;
  int m_nStartTime = 0;
  int m_nAchieveTime = 0;  // 0 while it is in progress
};
