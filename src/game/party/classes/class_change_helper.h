#pragma once

#include <string>

struct kv_PCClassChangeInfoType;

// When the player may take another class, and the notices of it. What classes the player has had is in the status
// model.
namespace UserClassChangeHelper {

// Opens one dialog for all classes that have opened since the last time. It marks them on the device, whatever the
// player answers.
void CheckNewPcClassChange_NoticePopup();
void OpenNewClassNoticePopup();  // that the story has to go on first

// --- The three tests of a class. They differ, and each is false without a row. ---

// Of the notice: by the player's level, the present class and its level, missions and quests.
bool isCanUserClassChange(const kv_PCClassChangeInfoType* row);
// Of the class screen: a class of former times does as well, the player's level does not count, and only the first
// mission or quest does. A quest is left to the server.
bool IsCompleteActive(const kv_PCClassChangeInfoType* row);
// What the change itself takes, items too.
bool isCanClassJobChange(const kv_PCClassChangeInfoType* row);

// --- Parts of the second ---

bool isMissionCleared(const std::string& missionName);
bool IsCompleteActiveClassLevel(const kv_PCClassChangeInfoType& row);

// Puts the present class into the history, with its level and experience. To be called while the player still has it.
void UpdateClassPrevInfoData();

}  // namespace UserClassChangeHelper
