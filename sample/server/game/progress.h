#pragma once

#include <string_view>

struct Account;

// What conditions in tables ask for, by its name there.

bool hasClearedMission(const Account& account, std::string_view mission);
bool hasCompletedQuest(const Account& account, std::string_view quest);
