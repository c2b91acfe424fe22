#pragma once

#include <string_view>

// The skill that a player of each class lends to others.
namespace FriendSkillTable {

inline constexpr std::string_view Skill_Swordman = "friend_skl_highguard01", Skill_Chinpira = "friend_skl_novice01",
                                  Skill_Witch = "friend_skl_mage01", Skill_Asigal = "friend_skl_slayer01",
                                  Skill_Fistwarrior = "friend_skl_rogue01", Skill_Singer = "friend_skl_wizardry01",
                                  Skill_Lancer = "friend_skl_lancer01", Skill_Shooter = "friend_skl_musketeer01";

int ConvSkillCID(int classType);  // -1 for no ClassType, and for a skill that the table lacks
bool IsFirendSkill(int skill);

}  // namespace FriendSkillTable
