#pragma once

#include "model/equip_args.h"
#include "objects/call.h"

// Dresses characters. Each has a set of equipment with an id of its own; the files put on it are applied in the order
// in which they were asked for.
//   m_equip = kv_EquipManager::INST->CreateEquip();
//   kv_EquipManager::INST->TryToEquip(m_equip->GetEquipID(), "media/equip/hat.equip.xml", {this, [this] { Show(); }});
class kv_EquipManager final : public kv_IBase {
 public:
  static inline kv_EquipManager* INST = nullptr;

  explicit kv_EquipManager(const std::string& dataPath = "");  // reads the table of parts from there
  void dispose() override;

  int GetPartsSlotIndex(std::string_view id) const { return m_slots->Index(id); }  // -1 for an unknown part
  int GetPartsSlotLength() const { return m_slots->Length(); }
  std::vector<std::string> GetPartsSlotList() const;
  std::string GetPartsSlotAt(int index) const;                  // empty outside the table
  std::string GetEquipSlotByPartId(std::string_view id) const;  // "None" for none
  // The equip slots of these parts, each once, and the parts of these equip slots in the order of the table.
  std::vector<std::string> GetEquipListByPartList(const std::vector<std::string>& parts) const;
  std::vector<std::string> GetPartListByEquipList(const std::vector<std::string>& equipSlots) const;

  kv_Ref<kv_EquipArgs> CreateEquip();
  kv_EquipArgs* GetEquipArgs(std::uint32_t id) const;  // null for an id that nobody has
  bool RemoveEquip(std::uint32_t id);                  // the id and the set serve the next character

  // False when there is no such set or file. The call comes once the file is on, also when it could not be loaded or
  // was taken off meanwhile; it does not come after RemoveEquip(), nor for "None", which is no equipment.
  bool TryToEquip(std::uint32_t id, std::string_view path, kv_Call<> loaded);
  bool TryToUnEquip(std::uint32_t id, std::string_view path);  // what was put on last under this path
  bool TryToUnEquipAll(std::uint32_t id);                      // false when nothing was ever put on
  void RefreshAll(std::uint32_t id);
  // Puts these files on in place of all that is worn, which shows until they have loaded. The call comes then, and not
  // when nothing changes.
  void Wear(std::uint32_t id, const std::vector<std::string>& paths, kv_Call<> loaded);

  void DestoryForce();  // undresses all: the files go with the scene

 private:
  struct Wardrobe;
  Wardrobe* find(std::uint32_t id) const;

  std::shared_ptr<const kv_PartsSlots> m_slots;
  std::map<std::uint32_t, kv_Ref<Wardrobe>> m_wardrobes;
  std::vector<kv_Ref<kv_EquipArgs>> m_freeArgs;  // the last one given back is taken first, and so with the ids
  std::vector<std::uint32_t> m_freeIds;
  std::uint32_t m_lastId = 0;
};
