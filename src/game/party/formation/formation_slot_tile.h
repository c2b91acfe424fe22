#pragma once

#include "ui/lists/marked_tile.h"

struct CFellowData;

// A place of the party.
class FormationSlot final : public kv_IListCollectionData {
 public:
  FormationSlot(int slot, std::uint32_t fellowUID, bool isCanAdd)
      : slot(slot), fellowUID(fellowUID), isCanAdd(isCanAdd) {}

  const CFellowData* fellow() const;  // null in an empty place, and once the player has it no more

  const int slot;  // from 1 on
  const std::uint32_t fellowUID;
  const bool isCanAdd;  // one of the player's fellows has no place yet
};

// Shows one. Only the selected place has the buttons that change it.
class Formation_Slot_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void mark(bool isSelected) override;
  void showDetails();
};
