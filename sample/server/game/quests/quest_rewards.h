#pragma once

#include "server/session.h"

struct kv_QuestInfoType;

// Takes the items that a quest has asked for, and gives what it promises.
void payQuest(Session& session, const kv_QuestInfoType& quest);
