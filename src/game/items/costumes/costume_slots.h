#pragma once

#include "game/items/costumes/costume_part.h"

// The parts of the equipment screen that show the character and what it wears.

class UseCostume_CharacterInfo final : public CostumePart {
 public:
  explicit UseCostume_CharacterInfo(Costume_UI& screen) : CostumePart(screen, "group_char_info") {}
  void UpdatePlayerInfo();

 private:
  void fill() override { UpdatePlayerInfo(); }
};

// The weapon with its skill, and the accessories.
class UseCostume_EquipmentSlot final : public CostumePart {
 public:
  explicit UseCostume_EquipmentSlot(Costume_UI& screen) : CostumePart(screen, "group_equipment") {}

 private:
  void bindControls() override;
  void fill() override;
  void showWeapon();
  void showSkill(int skillCid);
  void showSkillIcon(bool isActive, bool isPassive);
};

// The clothes.
class UseCostume_CostumeSlot final : public CostumePart {
 public:
  explicit UseCostume_CostumeSlot(Costume_UI& screen) : CostumePart(screen, "group_costume") {}

 private:
  void bindControls() override;
  void fill() override;
  void showSetCostume();
};
