#pragma once

#include <span>
#include <string_view>

#include "data/record.h"

struct Account;
struct CPacket_FINISH_MISSION_SINGLE_REQ;
struct kv_OpenQualificationType;

// What conditions in tables ask for, by its name there.

bool hasClearedMission(const Account& account, std::string_view mission);
bool hasCompletedQuest(const Account& account, std::string_view quest);
bool hasCompletedQuest(const Account& account, QuestCID quest);

// What opens a quest or an achievement: all of them.
bool qualifies(const Account& account, std::span<const kv_OpenQualificationType> conditions);

// One condition of a mission or fishing place, by its MissionConditionType.
bool meets(const Account& account, int condition, std::string_view name, int level);

int killsIn(const CPacket_FINISH_MISSION_SINGLE_REQ& report, MonsterCID kind = 0);  // 0: of every kind
