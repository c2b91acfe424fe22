/*
 * Keeps the one HudManager, its items by row id and the set that is chosen. ActiveHUD() clears,
 * activates the items of the set's row, adds the net cafe's button in the towns and then raises
 * ACTIVE_HUD. m_ActivatedItem records what was activated here, also outside the set, and
 * ClearHUD() goes by it. After Restore() no set is chosen, so the caller has to choose one again.
 */
#include "game/menu/hud_manager.h"

#include "data/data_factory.h"
#include "data/tables/client/menu_tables.h"

namespace {

// The reference itself is never deleted, so the end of the program does not destroy the manager;
// reset() does.
kv_Ref<HudManager>& instance = *new kv_Ref<HudManager>;

}  // namespace

HudManager& HudManager::INSTANCE() {
  // The instance is stored before its items are loaded, so a call of INSTANCE() from within the
  // loading finds it.
  if (!instance) instance = kv_Make<HudManager>(), instance->loadItems();
  return *instance;
}

bool HudManager::exists() { return instance != nullptr; }

void HudManager::reset() {
  if (instance) instance->dispose();
  instance = nullptr;
}

void HudManager::dispose() {
  disposeItems();
  kv_EventDispatcher::dispose();
}

void HudManager::Restore() {
  if (!exists()) return void(INSTANCE());
  instance->ClearHUD();
  // A copy of the map, whose references keep the old items readable after disposeItems().
  const auto before = instance->m_HUDItemContainer;
  instance->disposeItems();
  instance->loadItems();
  for (const auto& [cid, item] : before)
    if (HudItem* const next = instance->GetHUDItem(cid)) {
      next->setNotiCount(item->NotiCount());
      next->setAlarm(item->Alarm());
    }
}

void HudManager::loadItems() {
  for (const kv_HUDItemInfoType& row : kv_DataFactory::HUDItemInfo()) {
    if (row.m_cidKey <= 0) continue;  // what the empty places of a set say
    const auto item = kv_Make<HudItem>(row);
    item->Init();
    m_HUDItemContainer[row.m_cidKey] = item;
  }
}

void HudManager::disposeItems() {
  m_ActivatedItem.clear();
  // The map is emptied before the items end, so GetHUDItem() cannot hand out one that is being
  // disposed.
  for (const auto& [cid, item] : std::exchange(m_HUDItemContainer, {})) item->dispose();
}

HudItem* HudManager::GetHUDItem(int cid) const {
  const auto found = m_HUDItemContainer.find(cid);
  return found == m_HUDItemContainer.end() ? nullptr : found->second.get();
}

const kv_HUDInfoType* HudManager::CurHUD() const { return kv_DataFactory::HUDInfo().Get(m_chosenSet); }

void HudManager::ActiveHUD(int cid) {
  // Has to come before the next line, since clearing sets m_chosenSet back to None.
  ClearHUD();
  m_chosenSet = cid;
  if (!CurHUD()) return;
  for (const kv_HUDItemType& entry : CurHUD()->m_vecHUDItemInfo) ActiveHUDItem(entry.m_cidHUDItem);
  showNetCafe();
  dispatchEventWith(kv_EventType_HUD::ACTIVE_HUD, cid);
}

void HudManager::showNetCafe() {
  const bool isOfTown = m_chosenSet == HUDCID::HomeTown_Stage || m_chosenSet == HUDCID::Metropolis_Stage;
  if (isOfTown && hasNetCafe()) ActiveHUDItem(HudItemId::NET_CAFE);
}

void HudManager::ClearHUD() {
  // Goes over a copy, because InactiveHUDItem() erases from the set.
  for (const int cid : std::set(m_ActivatedItem)) InactiveHUDItem(cid);
  m_ActivatedItem.clear();
  m_chosenSet = HUDCID::None;
  dispatchEventWith(kv_EventType_HUD::CLEAR_HUD);
}

void HudManager::ActiveHUDItem(int cid) {
  HudItem* const item = GetHUDItem(cid);
  if (!item) return;
  m_ActivatedItem.insert(cid);
  item->setIsActivated(true);
}

void HudManager::InactiveHUDItem(int cid) {
  HudItem* const item = GetHUDItem(cid);
  if (item && item->IsActivated() && m_ActivatedItem.erase(cid)) item->setIsActivated(false);
}

// An item has one refresh a flush, in the order of the first asking. So the marked ones are asked only last.
void HudManager::RestoreZOrder() {
  if (!CurHUD()) return;
  // With A marked and B and C not, the order of asking is B, C, A, which leaves A on top.
  for (const bool marked : {false, true})
    for (const kv_HUDItemType& entry : CurHUD()->m_vecHUDItemInfo) {
      const HudItem* const item = GetHUDItem(entry.m_cidHUDItem);
      if (item && (item->Alarm() || item->NotiCount() > 0) == marked) ActiveHUDItem(entry.m_cidHUDItem);
    }
}
