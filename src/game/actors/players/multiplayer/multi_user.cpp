/*
 * Builds and tears down the actor of a wait room member: a user that also keeps its level, class
 * level, uid and weapon in open fields for others to read.
 */
#include "game/actors/players/multiplayer/multi_user.h"

#include "game/actors/skills/skill_manager.h"

MultiUser::MultiUser(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName,
                     std::optional<CEquipItemData> weapon)
    : Net_User(id, cid, classCid, level, classLv, gender, std::move(userName)),
      m_level(std::uint32_t(level)),
      m_classLv(std::uint32_t(classLv)),
      m_uid(id),
      m_cEquipItem(weapon) {}

bool MultiUser::Create() {
  if (!Net_User::Create()) return false;
  // Comes after the base call, which activates the class skills and fails without table rows.
  SkillManager().SkillSlot().ActivateFellowSwitchingSkill();
  return true;
}

void MultiUser::dispose() {
  m_cUser.reset();
  m_cEquipItem.reset();
  Net_User::dispose();
}
