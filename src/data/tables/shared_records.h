#pragma once

#include "data/enums/screen_types.h"
#include "data/record.h"

// Records that stand inside the rows of many tables.

struct kv_SimpleTextInfoType {
  int m_nName_TID = 0, m_nDescription_TID = 0, m_nSummary_TID = 0;
};

struct kv_IconInfoType {
  IconType m_eIconType;
  int m_nIconIndex = 0;

  static constexpr const char* FILE_NAMES[] = {"Type", "Index"};
};

// What a class or an NPC wears when nothing else is put on.
struct kv_ClassEquipResourceType {
  std::string m_Resource_BodyEquip;
  ItemAppearanceCID m_cidItemAppearance_Weapon, m_cidItemAppearance_Option1, m_cidItemAppearance_Option2;
};

// The model files of a character or a thing. The light one is for places with many of them.
struct kv_ModelResourceType {
  std::string m_Resource_BinFile, m_Simple_BinFile;
  std::string m_ColorMatrix;  // 20 numbers; "" and "None" change nothing
  bool m_Display_Shadow = true;
};
