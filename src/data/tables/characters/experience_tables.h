#pragma once

#include <array>

#include "data/record.h"
#include "data/records/table.h"

// The experience that levels need. It is never spent: a row holds the total with which its level is complete, and the
// next one begins. A character or class names its curve by a type from 1 on, which has the place type - 1 here.

struct kv_PCBaseExpInfoType {
  int m_cidKey = 0;
  int m_nPC_BaseLevel_Exp = 0;
};
int PCMaxLv(const kv_Table<kv_PCBaseExpInfoType>& levels);  // the highest; Count() is it too if none is missing

struct kv_PCClassExpInfoType {
  int m_cidKey = 0;
  std::array<int, 10> m_nPCClassExp_Type{};
};

struct kv_FellowBaseExpInfoType {
  int m_cidKey = 0;
  std::array<int, 10> m_nBaseExp_Type{};
};

struct kv_DragonFormExpInfoType {
  int m_cidKey = 0;
  int m_nDragon_Lv_Exp = 0;
  int m_nConsume_Brem = 0;  // what it costs to leave this level
};

namespace kv_DataFactory {

const kv_Table<kv_PCBaseExpInfoType>& PCBaseExp();
const kv_Table<kv_PCClassExpInfoType>& PCClassExp();
const kv_Table<kv_FellowBaseExpInfoType>& FellowBaseExp();
const kv_Table<kv_DragonFormExpInfoType>& DragonFormExpInfo();

}  // namespace kv_DataFactory
