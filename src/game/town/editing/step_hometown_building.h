#pragma once

#include "game/town/editing/step_hometown_build_base.h"
#include "ui/popups/dialog_closer.h"

struct kv_BuildingInfoType;

// The layer over the home town in which buildings are put up, moved and removed.
class Step_HomeTown_Building final : public Step_HometownBuildBase {
 public:
  Step_HomeTown_Building();

  // --- A new one. It ends up where its row says, wherever the preview stood. ---

  void CreateTempBuildingEntity(int buildingLevelCID);
  void OkCreateBuilding();  // nothing happens where it cannot stand
  void CancelCreateBuilding();

  // --- One that stands ---

  void OkEditBuilding();  // it moves to its preview
  void CancelEditBuilding();
  void DelBuilding(int buildingLevelCID);  // asks first
  void OKRapidBuild();
  void OKStopBuild();
  void OKDelBuild();
  void CancelRapidBuild() { endEditing(); }
  void CancelStopBuild() { endEditing(); }
  void CancelDelBuild() { endEditing(); }

  void OnLeaving() override;

 private:
  void ProcessPickingEntity(Home_CoreEntity& target) override;
  void askRapidBuild();
  void askStopBuild();
  void closeDialogs();

  kv_DialogCloser m_rapidDialog, m_stopDialog, m_deleteDialog;
};
