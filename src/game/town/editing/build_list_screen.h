#pragma once

#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"

class kv_ItemRenderer;
class kv_ListControl;
class kv_Slice9Panel;
class kv_TextLabel;
struct kv_BuildingLevelInfoType;

// The building mode's list of what can be put up in the home town. A tap tells about a level, and its button begins the
// placing; for one whose NPC is missing there is only a hint.
class Build_ListUI final : public kv_CoreLayerUI {
 public:
  void UpdateList();
  // The row of that building's first level in the list; null when there is none, or no such screen.
  static kv_ItemRenderer* GetBuildWith_BuildCID(std::string_view buildingKey);

 private:
  using Row = const kv_BuildingLevelInfoType*;

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override { UpdateList(); }
  void place();

  Row selectedRow() const;
  void onSelection();
  bool openDetails();
  void openPopup(const kv_BuildingLevelInfoType& level, bool canBuild);
  void closePopup();  // and selects nothing
  void build();
  void showHint(int textId);  // -1: none

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_CoreControl> m_listBackground;
  kv_Ref<kv_Slice9Panel> m_hintPanel;
  kv_Ref<kv_TextLabel> m_hint;
  std::vector<Row> m_rows;  // of the table
  kv_DialogCloser m_popup;
};
