#pragma once

#include "game/battle/hud/skill_button_group.h"

// The rows that take the place of the player's own for a while.

// The partner fellow's, while it has the field. Its skills are the class's multi skills.
class SkillButtonGroup_PartnerSkill final : public SkillButtonGroup {
 protected:
  void hearOwner(kv_EventDispatcher& actor) override;
  std::vector<ButtonSkill> SortActiveSkillInfo(const kv_ClassInfoType& itsClass) const override;
  int friendButtonX() const override { return 300; }

 private:
  void OnSwitchToPlayer();
  void onUpdateStatusHPTarget() { RefreshSkillAll(); }
};

// That of the player's dragon form. All its buttons show the form's element.
class DragonSkillBtnGroup final : public SkillButtonGroup {
 public:
  void Init(Actor_CoreEntity* player, int dragonCid, const SkillDocuments& sources);
  void setVisible(bool visible) override;  // it may have missed hits
};
