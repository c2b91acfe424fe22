#pragma once

#include "data/enums/screen_types.h"
#include "data/record.h"

// The heads-up display and the tree of the menu. Code knows some of the HUD's items and of the menu's nodes by their
// numbers.

KV_ENUM(NaviContainerSortType, Order, ActiveFirst);

struct kv_HUDItemInfoType {
  HUDItemCID m_cidKey;
  std::string m_Layout;
  UILayerGroup m_eLayoutGroup;
};

struct kv_HUDItemType {
  HUDItemCID m_cidHUDItem;
};
struct kv_HUDInfoType {
  HUDCID m_cidKey;
  kv_List<kv_HUDItemType, 20> m_vecHUDItemInfo;
};

// Texts are ids in digits or, where they are not only digits, the words themselves.
struct kv_NaviButtonInfoType {
  int m_ButtonOrder = 0;
  std::string m_ButtonSpecificLayout;  // empty: a tile in the list of its container
  std::string m_ButtonTextID, m_ButtonTextPath;
  IconType m_eButtonIconType;
  int m_nButtonIconIndex = 0;
  NaviButtonLockType m_eButtonLockType;
  std::string m_ButtonLockParam;  // a level, or the key of a mission or of a building's level
  std::string m_ButtonLockText;
};
struct kv_NaviContainerInfoType {
  std::string m_ContainerLayout;
  UILayerGroup m_eContainerLayoutGroup;
  NaviContainerSortType m_eContainerSortType;
};
struct kv_NaviPopupInfoType {
  std::string m_PopupTitle, m_PopupDesc;
};
struct kv_NaviInfoType {
  NaviNodeCID m_cidKey;
  NaviNodeType m_eNodeType;
  NaviNodeCID m_cidNodeParent;
  kv_NaviButtonInfoType m_ButtonInfo;
  kv_NaviContainerInfoType m_ContainerInfo;
  kv_NaviPopupInfoType m_PopupInfo;
};

namespace kv_DataFactory {

const kv_Table<kv_HUDItemInfoType>& HUDItemInfo();
const kv_Table<kv_HUDInfoType>& HUDInfo();
const kv_Table<kv_NaviInfoType>& NaviInfo();

}  // namespace kv_DataFactory
