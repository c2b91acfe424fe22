#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "model/equip.h"

// The parts that characters are cut into, numbered in the order of the table "partsslottable". Equipment is worn in
// equip slots, each of which covers some parts.
class kv_PartsSlots {
 public:
  static constexpr std::string_view NO_EQUIP_SLOT = "None";
  static kv_PartsSlots read(const kv_Content& content);

  int Length() const { return int(m_slots.size()); }
  int Index(std::string_view id) const;  // -1 for a part that is not in the table; the later one of two alike
  const std::string& At(int index) const { return m_slots[std::size_t(index)].id; }
  const std::string& EquipSlot(int index) const { return m_slots[std::size_t(index)].equipSlot; }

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

  // By the ids of parts. Only a part that is drawn changes places, and none does so twice: false for any other.
  bool AddSwapPartsSlotDepth(std::string_view host, std::string_view target);
  bool RemoveSwapDepthOfPartsSlot(std::string_view host);
  bool IsSwapPArtsSlot(std::string_view host) const { return findSwap(host) != m_swaps.end(); }
  std::string GetSwappedTargePartstSlot(std::string_view host) const;  // empty when it is no host
  int GetSwapLength() const { return int(m_swaps.size()); }

  // Takes back one hiding. After the last the part can be dressed again; nothing comes back by itself.
  void RemoveHiddenParts(std::string_view id);

 private:
  void hide(int slot);
  std::vector<Swap>::const_iterator findSwap(std::string_view host) const;

  std::shared_ptr<const kv_PartsSlots> m_slots;
  std::vector<int> m_hidden;  // how often each part was hidden
  std::vector<Swap> m_swaps;
  std::uint32_t m_id = 0;
};
