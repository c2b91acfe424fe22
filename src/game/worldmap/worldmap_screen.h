#pragma once

#include "ui/screens/layer_ui.h"

class UI_WorldmapSpot;

// The map of the world, on which the player chooses where to go: spots in a painted valley that can be dragged and
// zoomed. A tap on a spot brings its mission list (mission_list_screen.h), a pick there the start popup
// (mission_start_screen.h), and its start comes back here, to the confirmation and the way out of the town.
class Worldmap_UI : public kv_CoreLayerUI {
 public:
  // --- The view. A scale of 0 or less keeps the present one. ---

  void SetWorldMapPos(int /*x*/, int /*y*/, double /*scale*/) {}
  void SetWorldMapPos_Move(int x, int y, int dx, int dy, double scale) { SetWorldMapPos(x + dx, y + dy, scale); }
  void SetCameraEvent(kv_Point /*target*/, double /*zoom*/) {}  // glides there
  void SetZoomFullBegin() {}                                    // closes the mission list and shows the whole valley

  // --- The spots ---

  UI_WorldmapSpot* SelectedSpot() const { return nullptr; }
  void ReloadSpot() {}
  void CloseSpot(int /*spotCid*/) {}  // it disappears, and is removed
  void ToNextSpot() {}                // as a tap on the next one that is open
  kv_CoreControl* InformationUISearcher(std::string_view /*spotName*/) const { return nullptr; }  // its button

  void SetOpenFromQuestCID(int questCID) { m_openingQuest = questCID; }  // only remembered until it closes
  int openingQuest() const { return m_openingQuest; }
  bool GetNewMissionNew() const { return false; }  // a mission has opened that the player has not seen

  // --- The way to a mission ---

  // Opens the start popup for it. It waits for no answer of the list but the end of its animation.
  void SelectMission(int /*missionCid*/, std::uint32_t /*gameEventId*/, bool /*skipAnimation*/) {}
  void CloseMissionUI(bool /*activatesMenu*/ = true) {}
  // Asks whether to spend the energy, and with this party. The start follows a moment after the yes.
  void PopupConsumeAPInfo(int /*missionCid*/, const kv_Call<int>& /*start*/) {}

  // --- The way to fishing: each leads back to the same spot ---

  void MoveToFishingEquip() {}
  void MoveToFishingRepare() {}
  void MoveToFishingBook() {}

 private:
  int m_openingQuest = 0;
};
