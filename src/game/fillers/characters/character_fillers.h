#pragma once

#include "game/scenes/panel.h"

struct CFellowData;
struct CGuildMember;
struct kv_ClassInfoType;

// Write who somebody is into a panel: name, levels, icons, and of the player and a fellow also the model and the
// stats. What belongs to a row that is missing stays as it is, and null changes nothing.
namespace qd_UIDataSettingHelper {

void SetPlayerInfo(const Panel& panel);
// Model and experience are those of the player's own fellow with its uid; for others see CreateFellowEntity.
void SetFellowInfo(const Panel& panel, const CFellowData* fellow);
void SetFellowInfoEx(const Panel& panel, const CFellowData* fellow);      // its rarity as "img_grade_big_text"
void SetClassInfo(const Panel& panel, const kv_ClassInfoType* itsClass);  // with the player's level in it
// One who has the player's name is shown as the player is now.
void SetGuildMemberInfo(const Panel& panel, const CGuildMember& member);

// What stands beside another player's name. Nothing for a class without a row.
struct Looks {
  int classIcon = 0, elementIcon = 0, dragonIcon = 0, skillIcon = 0;  // of CLASS, ELEMENTAL, ELEMENTAL_DRAGON and SKILL
  std::string skillName;                                              // of the one that they lend to friends
};
Looks looksOf(int classCid, int gender, int weaponCid);
std::string greetingOf(std::string comment);  // for a label: what a player says of themselves, or a hello

// --- Pieces, for fillers that show a character in their own way ---

inline std::string shortLevelText(int level) { return "Lv" + std::to_string(level); }
const std::string& rangeText(const kv_ClassInfoType& itsClass);    // melee or ranged
int classIconIndex(const kv_ClassInfoType* itsClass, int gender);  // 0 without a look for that gender
void showPlayerModel(const Panel& panel);                          // "entity_model"
// One without a uid is a form that another could take, and shown by what its record says.
void showFellowModel(const Panel& panel, const CFellowData* fellow);
void showReinforcement(const Panel& panel, int count);    // "label_class_level" and "label_simple_class_level"
void showFellowElement(const Panel& panel, int element);  // "icon_element", with its background if the layout says so

}  // namespace qd_UIDataSettingHelper
