#pragma once

#include "ui/lists/item_renderer.h"

class kv_Group;
class kv_Icon;
class kv_ImageMaterial;
class kv_ListControl;
class kv_TextLabel;

// A row in the bottom bar of an edit mode. The screens go by their list's selection, so a tap on the row itself raises
// no click: its release is taken like a press, and turns the mark over.
class kv_TilePlacement : public kv_TileControl {
 public:
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 protected:
  virtual void setSelected(bool on) { selected = on; }
};

// A level of a building (const kv_BuildingLevelInfoType*), and whether it can be put up now.
class kv_TileBuild final : public kv_TilePlacement {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override;
  void onRemoveSelect() override;

  bool IsPossibleBuild() const { return m_isPossible; }
  bool IsLockVisible() const;                            // who works there does not live in the town
  bool IsExistBuilding() const { return m_isExisting; }  // or none can be built at all

 private:
  void InitializedCall() override;
  void refresh();

  kv_Ref<kv_Icon> m_icon;
  kv_Ref<kv_Group> m_lock;
  kv_Ref<kv_ImageMaterial> m_frame;  // null when its document has none
  bool m_isPossible = true, m_isExisting = true;
};

// A decoration in the player's warehouse (kv_ItemBase).
class kv_TileDeco final : public kv_TilePlacement {
 public:
  void setData(kv_ListItem item) override;
  void onRemoveSelect() override { setSelected(false); }

 private:
  void InitializedCall() override;
  void setSelected(bool on) override;
  void show(int icon, std::string_view stack);
  void showPossible(bool isPossible);

  kv_Ref<kv_Icon> m_icon;
  kv_Ref<kv_TextLabel> m_stack;
};

// Makes the bar as wide as its rows, as long as there are few.
void kv_FitPlacementBar(kv_ListControl& list, kv_CoreControl& background, int rows);
