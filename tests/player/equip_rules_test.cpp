/*
 * Checks who may wear an item, first from bare numbers against made-up rows, then for actors
 * against a real sword in the player's warehouse. Both ways answer with a refusal code, where 0
 * means that the item fits. The tests log in first, because the check for the player and the list
 * of fitting items read the player's own data.
 */
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/items/equip_helper.h"
#include "support/sample_items.h"
#include "support/stages/plain_actor.h"
#include "support/stages/player_stage.h"

namespace {

using Row = kv_ItemBaseInfoType;
using Refusal = kv_EquipRefusal;

struct EquipRules : testing::Test, PlayerStage {
  const int swordsman = ClassCID::names().value("swordsman");
};

// The veteran is a swordsman of level 8 and class level 3, and male.
TEST_F(EquipRules, TheFirstRequirementThatFailsGivesTheCode) {
  ASSERT_TRUE(logIn());
  const int element = kv_DataFactory::Class().Get(swordsman)->m_Class_Battle.m_eClass_Elemental_Type;
  const struct {
    Row row;
    // Several rows break two requirements at once to fix the order of the checks: level 9 with
    // class 999 must give BASE_LEVEL, not CLASS.
    int code;
    // The player's own check is looser: a row refused above for class level, weapon type, race or
    // element alone still passes it.
    bool fitsPlayer;
    // The code for the class -1, which has no row. It fails even a row that requires the class -1,
    // and any weapon type or element asked for is refused too.
    int codeWithoutClassRow;
  } cases[] = {
      {{}, 0, true, 0},
      {{.m_nRequire_BaseLevel = 8, .m_nRequire_ClassLevel = 3}, 0, true, 0},
      {{.m_nRequire_BaseLevel = 9, .m_cidRequire_Class = 999}, Refusal::BASE_LEVEL, false, Refusal::BASE_LEVEL},
      {{.m_cidRequire_Class = 999, .m_nRequire_ClassLevel = 4}, Refusal::CLASS_LEVEL, false, Refusal::CLASS_LEVEL},
      {{.m_nRequire_ClassLevel = 4}, Refusal::CLASS_LEVEL, true, Refusal::CLASS_LEVEL},
      {{.m_cidRequire_Class = swordsman}, 0, true, Refusal::CLASS},
      {{.m_cidRequire_Class = -1, .m_eRequire_WeaponType = -1}, Refusal::CLASS, false, Refusal::CLASS},
      {{.m_eRequire_WeaponType = WeaponType::Sword}, 0, true, Refusal::WEAPON_TYPE},
      {{.m_eRequire_WeaponType = -1}, Refusal::WEAPON_TYPE, true, Refusal::WEAPON_TYPE},
      {{.m_eRequire_Gender = GenderType::Both}, 0, true, 0},
      {{.m_eRequire_Gender = GenderType::Female, .m_eRequire_Race = 2}, Refusal::GENDER, false, Refusal::GENDER},
      {{.m_eRequire_Race = 2, .m_eRequire_Elemental = -1}, Refusal::RACE, true, Refusal::RACE},
      {{.m_eRequire_Race = 1, .m_eRequire_Elemental = element}, 0, true, Refusal::ELEMENT},
      {{.m_eRequire_Elemental = element + 1}, Refusal::ELEMENT, true, Refusal::ELEMENT},
  };
  // Each case is copied, so the loop can change the availability of a row although the table is
  // const.
  for (int number = 0; auto [row, code, fitsPlayer, codeWithoutClassRow] : cases) {
    SCOPED_TRACE(number++);
    EXPECT_EQ(qd_EquipHelper::IsEquipableStat(8, swordsman, 3, GenderType::Male, 1, &row), code);
    EXPECT_EQ(qd_EquipHelper::IsEquipableStat(8, -1, 3, GenderType::Male, 1, &row), codeWithoutClassRow);
    for (const int availability : {0, 1, 2, 3}) {
      row.m_eRequire_AvailableType = availability;
      // Availability must equal Player exactly; no other value from 0 to 3 will do, however well
      // the rest fits.
      EXPECT_EQ(qd_EquipHelper::IsEquipableOnPC(&row), fitsPlayer && availability == ClassAvailableType::Player);
    }
  }
  const Row forBoth{.m_eRequire_Gender = GenderType::Both};
  // Both stands for two real genders, so None is still refused, and so is a missing row.
  EXPECT_FALSE(qd_EquipHelper::IsEquipableGender(&forBoth, GenderType::None));
  EXPECT_FALSE(qd_EquipHelper::IsEquipableGender(nullptr, GenderType::Male));
}

TEST_F(EquipRules, ATargetIsAskedForSlotAndKindButNoLevel) {
  ASSERT_TRUE(logIn());
  // Gives the code for the brook sword and checks on the way that the list of fitting items
  // agrees: it holds the sword, 103, exactly when the code is 0.
  const auto refusal = [&](int entityType, int classCid, int slot) {
    const auto actor = kv_Make<PlainActor>(1u, entityType);
    // Fresh stats in which only the class is set, so a level requirement would have nothing to go
    // by.
    actor->Stats() = kv_Parameter(kv_EStatsBasic::MAX);
    actor->Stats().Set(kv_EStatsBasic::CLASS_TYPE, classCid);
    kv_ItemList fitting;
    qd_EquipHelper::GetEquipableItemList(*actor, slot, fitting);
    const int code = qd_EquipHelper::IsEquipableTarget(*actor, slot, *kv_UserDB::ItemModel().GetItem(BROOK_SWORD));
    EXPECT_EQ(shown(fitting), code == 0 ? "103x1 " : "");
    return code;
  };
  EXPECT_EQ(refusal(EntityType::USER, swordsman, ItemEquipSlotType::Weapon), 0);
  // The slot is asked before availability: a monster gets SLOT here, not AVAILABILITY.
  EXPECT_EQ(refusal(EntityType::MONSTER, 0, ItemEquipSlotType::Accessory), Refusal::SLOT);
  EXPECT_EQ(refusal(EntityType::FELLOW, 0, ItemEquipSlotType::Weapon), Refusal::AVAILABILITY);
  EXPECT_EQ(refusal(EntityType::USER, ClassCID::names().value("witch"), 1), Refusal::CLASS);

  const Row forBoth{.m_eRequire_AvailableType = ClassAvailableType::Both};
  EXPECT_TRUE(qd_EquipHelper::isAvailableTo(forBoth, EntityType::FELLOW));
  // Both does not reach beyond players and fellows.
  EXPECT_FALSE(qd_EquipHelper::isAvailableTo(forBoth, EntityType::MONSTER));
}

}  // namespace
