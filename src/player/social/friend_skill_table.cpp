/*
 * Converts a class type to the id of the skill that it lends, by way of the skill's name, and
 * tells whether an id is one of these skills.
 */
#include "player/social/friend_skill_table.h"

#include <algorithm>
#include <array>

#include "data/enums/character_types.h"
#include "data/records/content_id.h"

namespace FriendSkillTable {
namespace {

// The order has to follow ClassType, as the index is the class type minus Swordman. The assertion
// checks the count, not the order.
constexpr std::array KEYS = {Skill_Swordman,    Skill_Chinpira, Skill_Witch,  Skill_Asigal,
                             Skill_Fistwarrior, Skill_Singer,   Skill_Lancer, Skill_Shooter};
static_assert(KEYS.size() == ClassType::MAX - ClassType::Swordman);

}  // namespace

int ConvSkillCID(int classType) {
  if (classType < ClassType::Swordman || classType >= ClassType::MAX) return -1;
  return SkillCID::names().value(KEYS[std::size_t(classType - ClassType::Swordman)]);
}

bool IsFirendSkill(int skill) { return std::ranges::count(KEYS, SkillCID::names().name(skill)) > 0; }

}  // namespace FriendSkillTable
