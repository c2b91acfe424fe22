#pragma once

#include "data/enums/screen_ids.h"
#include "game/growth/material_slots.h"
#include "ui/lists/item_renderer.h"

// What the slots' tiles and pickers ask of the screen that they belong to.
class MaterialReceiver {
 public:
  virtual void OpenConsumeFellow(int slot) = 0;                    // the picker
  virtual void SetConsumeFellow(const MaterialSlots& chosen) = 0;  // there

 protected:
  ~MaterialReceiver() = default;
};

class SlotData : public kv_IListCollectionData {
 public:
  const CFellowData* fellow() const;  // null in an empty slot, and once the player has it no more

  std::uint32_t uid = 0;
  int slot = 0;
};

// The base of the tiles that show one. "btn_info" tells all about its fellow.
class SlotTile : public kv_TileControl {
 protected:
  void InitializedCall() override;  // calls this class's
};

// A slot on such a screen.
class ConsumeFellowData final : public SlotData {
 public:
  bool is_can_input = false;  // a fellow can be put in
  bool is_sacrifice = false;  // it is of the same kind as the one that grows
};

// One row a slot. Only the first empty one can be filled, and only if somebody is left for it.
std::vector<kv_Ref<ConsumeFellowData>> materialRows(const MaterialSlots& slots, bool canTakeMore,
                                                    const CFellowData* sameKindAs = nullptr);

// Shows one. Its other two buttons open the picker.
class MaterialTile : public SlotTile {
 public:
  void setData(kv_ListItem item) override;

 protected:
  explicit MaterialTile(UIFileCID screen) : m_screen(screen) {}

 private:
  void InitializedCall() override;
  void openPicker();

  const UIFileCID m_screen;
};

template <int SCREEN>
class MaterialTileOf final : public MaterialTile {
 public:
  MaterialTileOf() : MaterialTile(SCREEN) {}
};
using Reinforce_Consume_Fellow_Tile = MaterialTileOf<UIFileCID::Reinforce>;
using Combine_Sacrifice_Fellow_Tile = MaterialTileOf<UIFileCID::Combine>;
using DragonFarm_Consume_Fellow_Tile = MaterialTileOf<UIFileCID::DragonFarm>;
