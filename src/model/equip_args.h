#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "model/equip.h"

// The parts that characters are cut into, numbered in the order of the table "partsslottable". Equipment is worn in
// equip slots, each of which covers some parts.
class kv_PartsSlots {
 public:
  static kv_PartsSlots read(const kv_Content& content);

  int Length() const { return int(m_slots.size()); }
  int Index(std::string_view id) const;  // -1 for a part that is not in the table; the later one of two alike
  const std::string& At(int index) const { return m_slots[std::size_t(index)].id; }
  const std::string& EquipSlot(int index) const { return m_slots[std::size_t(index)].equipSlot; }  // "None" for none

 private:
  struct Slot {
    std::string id, equipSlot;
  };
  void add(std::string_view id, std::string_view equipSlot);
  std::vector<Slot> m_slots;
  std::map<std::string, int, std::less<>> m_indices;
};

// How one character is dressed: what draws each of its parts, which of them change places in the drawing order. Parts
// are named by their numbers. What is put on later takes over: it hides whatever else its equip slots cover, and shows
// again what it brings itself.
class kv_EquipArgs final : public kv_IBase, public kv_IRenderableArgs {
 public:
  static constexpr int MAX_SWAP_DEPTH = 5;
  struct Swap {
    int host, target;
  };

  explicit kv_EquipArgs(std::shared_ptr<const kv_PartsSlots> slots);
  void Clear();

  // One entry a part. Without a set nothing is drawn for it; without a colour the set is drawn as it is.
  std::vector<kv_Ref<kv_Resource_MaterialSet>> mMatsetList;
  std::vector<std::optional<kv_ColorMatrix>> mColorList;
  const std::vector<Swap>& GetSwapDepthMap() const { return m_swaps; }

  std::uint32_t GetEquipID() const { return m_id; }
  void setEquipID(std::uint32_t id) { m_id = id; }

  // Putting on is hiding first, then adding. Equipment that is not ready changes nothing.
  void AttatchHideParts(const kv_Resource_Equip& equip);
  void AttatchParts(const kv_Resource_Equip& equip);

 private:
  void hide(int slot);
  void addSwap(int host, int target);

  std::shared_ptr<const kv_PartsSlots> m_slots;
  std::vector<bool> m_hidden;
  std::vector<Swap> m_swaps;
  std::uint32_t m_id = 0;
};
