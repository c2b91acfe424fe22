#pragma once

#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "data/record.h"

// Fishing: the waters, what swims there, and with what it is caught. A fish or lure and the item that it is in the bag
// have the same name, each in its own table.

struct kv_FishingPlaceDescType {
  int m_nName_TID = 0, m_nDesc_TID = 0;
};
struct kv_FishingCastingType {
  int m_nCasting_Distance_Reduce_Rate = 1;
  int m_nCasting_Bar_Basic_Size = 10;
};
// As those of missions.
struct kv_FishingPlaceOpenConditionType {
  FishingConditionType m_eOpen_Condition_TypeA;
  int m_nOpen_Condition_ValueA = 0;
  std::string m_Open_Condition_StrA;
  FishingConditionType m_eOpen_Condition_TypeB;
  int m_nOpen_Condition_ValueB = 0;
  std::string m_Open_Condition_StrB;
  FishingConditionType m_eEntering_Condition_Type;
  int m_nEntering_Condition_Value = 0;
  std::string m_Entering_Condition_Str;
};
struct kv_FishingPlaceInfoType {
  FishingPlaceCID m_cidKey;
  ZoneCID m_cidZone;
  int m_nLevel = 1;
  FishingPlaceType m_ePlaceType;
  kv_FishingPlaceDescType m_Desc;
  kv_FishingCastingType m_Casting;
  kv_FishingPlaceOpenConditionType m_Condition;
};

struct kv_FishType {
  FishCID m_cidFishCID;
  int m_nProp = 0;  // its share
};
// Each place has one.
struct kv_FishSpawnInfoType {
  FishSpawnCID m_cidKey;
  FishingPlaceCID m_cidFishingPlaceCID;
  int m_nDepth = 0;
  kv_List<kv_FishType, 6> m_vecFish;
  double m_Fish_Rare_Rate = 0;
  int m_nFish_Rare_Value = 0;
};

KV_ENUM(FishType, None, Small, Large, Flat, Long);
struct kv_FishDescType {
  int m_nName_TID = 0;
};
struct kv_FishSizeType {
  int m_nSize_Min = 0, m_nSize_Max = 0;  // mm
};
struct kv_FishLureType {
  ItemCID m_eLure_Prefer_CID;
};
struct kv_FishIconType {
  IconType m_eType;
  int m_nIndex = 0;
  std::string m_Instant_Image;
};
struct kv_FishInfoType {
  FishCID m_cidKey;
  FishingPlaceType m_ePlaceType;
  FishType m_eFishType;
  FishGradeType m_eFishGradeType;
  kv_FishDescType m_Desc;
  kv_FishSizeType m_Size;
  kv_FishLureType m_Lure;
  ItemCID m_RewardItem;
  kv_FishIconType m_Icon;
};

KV_ENUM(FishingLureType, None, TopWater, Minnow, Frog, Worm);
struct kv_FishingLureInfoType {
  FishingLureCID m_cidKey;
  FishingLureType m_eType;
  int m_nPrefer_Value = 0;
};

// Like those in experience_tables.h.
struct kv_PCFishingExpInfoType {
  int m_cidKey = 0;
  int m_nPC_FishingLevel_Exp = 0;
};

namespace kv_DataFactory {

const kv_Table<kv_FishingPlaceInfoType>& FishingPlaceInfo();
const kv_Table<kv_FishSpawnInfoType>& FishSpawnInfo();
const kv_Table<kv_FishInfoType>& FishInfo();
const kv_Table<kv_PCFishingExpInfoType>& PCFishingExpInfo();
const kv_Table<kv_FishingLureInfoType>& FishingLureInfo();

}  // namespace kv_DataFactory
