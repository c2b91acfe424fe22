#pragma once

#include "data/enums/game_words.h"
#include "data/record.h"

// What falls on the field during a mission and flies to whoever collects it.

struct kv_InstanceItemInfoType {
  InstanceItemCID m_cidKey;
};

// The field keeps some of the groups 6, 7 and 8 ready.
struct kv_InstanceItemGroupInfoType {
  InstanceItemGroupCID m_cidKey;
  std::string m_Appearance;    // the path of a model
  int m_nHealing_Percent = 0;  // of the collector's maximum hit points
};

struct kv_InstanceItemDropCategoryType {
  InstanceItemDropType m_eCategory;
  int m_nElevation = 60, m_nFan = 90;  // degrees: how steeply its drops rise, and over what angle they spread
};
struct kv_InstanceItemDropInfoType {
  InstanceItemDropCID m_cidKey;
  kv_List<kv_InstanceItemDropCategoryType, 8> m_vecDrop_Parabola;
};

namespace kv_DataFactory {

const kv_Table<kv_InstanceItemInfoType>& InstanceItemInfo();
const kv_Table<kv_InstanceItemGroupInfoType>& InstanceItemGroupInfo();
const kv_Table<kv_InstanceItemDropInfoType>& InstanceItemDropInfo();

}  // namespace kv_DataFactory
