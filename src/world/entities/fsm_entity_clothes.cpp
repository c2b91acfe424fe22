/*
 * Dresses an entity by passing resource paths to the equip manager under the id of its own set.
 * The set is made by wardrobe() when first needed and given back by dropClothes(). An appearance
 * is just a row of files, each put on or taken off by the single-file methods. Inside wearOnly()
 * m_outfit is set, and TryToEquipFile() then collects paths instead of equipping them, so that the
 * whole outfit goes to the manager in one call.
 */
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "model/equip_manager.h"
#include "resource/resource_helper.h"
#include "world/entities/fsm_entity.h"

namespace {

// False when there is no such appearance.
bool forEachFile(int appearanceCid, auto&& use) {
  // Files that are not valid resources are skipped, and the answer is still true: it tells that
  // the row exists, not that a file was used.
  const auto* row = appearanceCid != 0 ? kv_DataFactory::ItemAppearanceInfo().Get(appearanceCid) : nullptr;
  if (!row) return false;
  for (const kv_ItemEquipResourceType& file : row->m_vecEquipResource)
    if (qd_ResourceHelper::IsValidResource(file.m_EquipResource)) use(file.m_EquipResource);
  return true;
}

// Also after an error.
struct Reset {
  std::vector<std::string>*& outfit;
  ~Reset() { outfit = nullptr; }
};

}  // namespace

std::uint32_t kv_FsmEntity::GetEquipID() const { return m_EquipArgs ? m_EquipArgs->GetEquipID() : 0; }

// An entity that has gone gets no new set, so the id is 0 if it has none.
std::uint32_t kv_FsmEntity::wardrobe() {
  if (!m_EquipArgs && !IsGone()) m_EquipArgs = kv_EquipManager::INST->CreateEquip();
  return GetEquipID();
}

void kv_FsmEntity::dropClothes() {
  if (m_EquipArgs && kv_EquipManager::INST) kv_EquipManager::INST->RemoveEquip(GetEquipID());
  m_EquipArgs = nullptr;
}

// The collecting must be over before Wear() is called. An empty outfit still reaches an existing
// set, but makes no new one.
void kv_FsmEntity::wearOnly(const std::function<void()>& putOn) {
  std::vector<std::string> outfit;
  {
    m_outfit = &outfit;
    const Reset atEnd{m_outfit};
    putOn();
  }
  if (m_EquipArgs || !outfit.empty())
    kv_EquipManager::INST->Wear(wardrobe(), outfit, {this, [this] { FUNC_LoadedEquipRes(*m_EquipArgs); }});
}

bool kv_FsmEntity::TryToEquipFile(std::string_view path, int) {
  if (m_outfit) {
    // A path put on again moves to the end: a, b, a leaves b, a.
    std::erase(*m_outfit, path);
    m_outfit->emplace_back(path);
    return true;
  }
  return kv_EquipManager::INST->TryToEquip(wardrobe(), path, {this, [this] { FUNC_LoadedEquipRes(*m_EquipArgs); }});
}

bool kv_FsmEntity::TryToUnEquipFile(std::string_view path) {
  return m_EquipArgs && kv_EquipManager::INST->TryToUnEquip(GetEquipID(), path);
}

bool kv_FsmEntity::TryToUnEquipAll() { return m_EquipArgs && kv_EquipManager::INST->TryToUnEquipAll(GetEquipID()); }

bool kv_FsmEntity::TryToEquipItemAppearance(int appearanceCid) {
  wardrobe();
  return forEachFile(appearanceCid, [this](const std::string& path) { TryToEquipFile(path); });
}

bool kv_FsmEntity::TryToUnEquipItemAppearance(int appearanceCid) {
  wardrobe();
  return forEachFile(appearanceCid, [this](const std::string& path) { TryToUnEquipFile(path); });
}
