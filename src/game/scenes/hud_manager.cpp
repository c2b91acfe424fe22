/*
 * Creates HUD items on request and announces their updates as events on one shared manager.
 */
#include "game/scenes/hud_manager.h"

#include "data/data_factory.h"
#include "data/tables/client/menu_tables.h"

void HudItem::Update() { HudManager::INSTANCE().dispatchEventWith(HudManager::UPDATE_HUD_ITEM, m_id); }

HudManager& HudManager::INSTANCE() {
  static const auto& manager = *new kv_Ref(kv_Make<HudManager>());
  return *manager;
}

HudItem* HudManager::GetHUDItem(int cid) {
  // An existing item is returned unchanged, and map nodes stay put as others are added.
  return kv_DataFactory::HUDItemInfo().has(cid) ? &m_items.try_emplace(cid, cid).first->second : nullptr;
}
