#pragma once

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"

// What the rows of players, fellows, monsters and totems say of their fighting. Critical rates are in 1/10000, critical
// values too: 15000 makes a critical blow one and a half times as strong.

struct kv_LevelUpType {
  int m_nLevel_Up_HP = 0, m_nLevel_Up_MP = 0, m_nLevel_Up_MP_Gen = 0, m_nLevel_Up_Attack = 0, m_nLevel_Up_Defence = 0,
      m_nLevel_Up_Energy = 0, m_nLevel_Up_Cost_Limit = 0, m_nLevel_Up_LimitPoint = 0;
};

// The speeds are added to that of the model.
struct kv_BasicPhysicalType {
  SizeType m_eSize_Type;
  int m_nNormal_Move_Speed = 0, m_nCombat_Move_Speed = 0;
};

struct kv_BasicBattleType {
  AttackType m_eBasic_Atk_Type;
  DefenceType m_eBasic_Def_Type;
  ElementalType m_eBasic_Elemental_Type;
};
