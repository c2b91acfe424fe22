#pragma once

#include "game/town/editing/step_hometown_build_base.h"
#include "ui/popups/dialog_closer.h"

// The layer over the home town in which decorations are placed and moved. They are named by the items in which the
// player carries them.
class Step_HomeTown_Deco final : public Step_HometownBuildBase {
 public:
  enum : int { STATE_TOINVEN_ADORN = STATE_EDIT + 1, STATE_DELETE_ADORN };  // never entered: neither awaits an answer

  Step_HomeTown_Deco();

  // --- A new one ---

  void CreateTempAdornEntity(int itemCID);
  void OkCreateAdorn(const kv_Vector3D& begun);  // where its preview is, not where that has begun
  void CancelCreateAdorn();

  // --- One that stands ---

  void OkEditAdorn();          // it moves to its preview
  void ToInvenDeco();          // back into the warehouse
  void DelAdorn(int itemCID);  // asks first
  void OkDelAdorn();
  void CancelEditAdorn() { endEditing(); }
  void CancelToInvenAdorn() { endEditing(); }
  void CancelDelAdorn() { endEditing(); }

  void OnLeaving() override;

 private:
  void UpdateUI() override;
  void ProcessPickingEntity(Home_CoreEntity& target) override;
  void command(int what);

  kv_DialogCloser m_deleteDialog;
};
