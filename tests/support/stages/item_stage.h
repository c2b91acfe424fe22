/*
 * Opens test screens in the client and gives short ways to item rows and to the sharpness of items
 * the player holds.
 */
#pragma once

#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "support/changed_row.h"
#include "support/journeys/control_dump.h"
#include "support/journeys/online_robot.h"
#include "support/sample_items.h"
#include "ui/ui_mgr.h"

// The veteran's client, for screens of tests/layouts/items.layout.xml.
struct ItemStage : OnlineRobot {
  using OnlineRobot::OnlineRobot;
  // The name is the bare file name: "bag" opens media/ui/bin/test/bag.ui.xml.
  kv_CoreLayerUI& open(const std::string& name) {
    const auto screen =
        kv_UIMgr::INST->CreateUI_Immediately("media/ui/bin/test/" + name + ".ui.xml", nullptr, UILayerGroup::NORMAL);
    kv_UIMgr::INST->Active(screen->GetID());
    return *screen;
  }
};

inline const kv_ItemBaseInfoType* itemRow(std::string_view key) {
  return kv_DataFactory::ItemBaseInfo().Get(itemNamed(key));
}

// Looks among the carried items first and then among the worn ones. The uid must belong to an
// equipable item in one of the two.
inline void setSharpness(std::uint32_t uid, int sharpness) {
  kv_ItemBase* held = kv_UserDB::ItemModel().GetItem(uid);
  if (!held) held = kv_UserDB::EquipModel().GetEquipItem(uid, true);
  dynamic_cast<kv_EquipableItemBase&>(*held).setSharpness(sharpness);
}

constexpr std::uint32_t BRAM = 0x10000001;  // the uid of the veteran's first fellow
