#pragma once

#include <map>

#include "game/menu/menu_screen.h"
#include "game/worldmap/worldmap_view.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"

class SpotButton;
class UI_WorldmapSpot;
class kv_Resource_Texture;

// The map of the world, on which the player chooses where to go: spots in a painted valley that can be dragged and
// zoomed. A tap on a spot brings its mission list (mission_list_screen.h), a pick there the start popup
// (mission_start_screen.h), and its start comes back here, to the confirmation and the way out of the town.
//
// Its source is worldmap_screen.cpp (life and picture), worldmap_input.cpp, worldmap_spots.cpp, worldmap_missions.cpp
// (from a tapped spot to a confirmed mission) and worldmap_starts.cpp (the way out).
class Worldmap_UI final : public kv_CoreLayerUI, public MenuScreen {
 public:
  Worldmap_UI();
  void dispose() override;

  // --- The view. A scale of 0 or less keeps the present one. ---

  void SetWorldMapPos(int x, int y, double scale) { m_view.SetWorldMapPos(x, y, scale); }
  void SetWorldMapPos_Move(int x, int y, int dx, int dy, double scale) { SetWorldMapPos(x + dx, y + dy, scale); }
  void SetCameraEvent(kv_Point target, double zoom) { m_view.SetCameraEvent(target, zoom); }  // glides there
  void SetZoomFullBegin();  // closes the mission list and shows the whole valley
  const WorldmapView& view() const { return m_view; }

  // --- The spots ---

  UI_WorldmapSpot* SelectedSpot() const;         // the last one that was tapped since the map opened
  UI_WorldmapSpot* findSpot(int spotCid) const;  // null for one without a row
  void ReloadSpot();
  void CloseSpot(int spotCid);                                                      // it disappears, and is removed
  void ToNextSpot();                                                                // as a tap on the next open one
  kv_CoreControl* InformationUISearcher(std::string_view spotName) const override;  // its button

  void onMenu(int questCID) override { SetOpenFromQuestCID(questCID); }
  void SetOpenFromQuestCID(int questCID);              // once it is open: it looks at where the quest leads
  int openingQuest() const { return m_openingQuest; }  // forgotten when it closes
  static bool GetNewMissionNew();                      // a mission or a water has opened that the player has not seen
  static void refreshAlarm();                          // which the menu's button shows, also while no map is awake

  // --- The way to a mission ---

  void SelectMission(int missionCid, std::uint32_t gameEventId, bool skipAnimation);  // opens the start popup for it
  void CloseMissionUI(bool activatesMenu = true);
  // Asks whether to spend the energy, and with this party. The start follows a moment after the yes.
  void PopupConsumeAPInfo(int missionCid, kv_Call<int> start);

  // --- The way to fishing: each leads back to the same spot ---

  void MoveToFishingEquip();
  void MoveToFishingRepare();
  void MoveToFishingBook();

  // --- As a screen ---

  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseMove(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseWheeling(kv_Point point, kv_Mouse& mouse) override;
  int OnPinchZoom(kv_Touch& touch) override;

 protected:
  ~Worldmap_UI() override;
  void InitializedCall() override;
  void ActivatingCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void redraw() override { _RefreshSpots(); }

 private:
  struct Spot {
    kv_Ref<UI_WorldmapSpot> model;
    kv_Ref<SpotButton> button;
  };

  bool isActive() const;
  void letGo();  // of whatever drags or moves the map
  void CreateTile(int worldmapUICID);

  // --- Spots ---

  void CreateSpots();
  void CreateSpot(int spotCid);
  void RemoveSpot(int spotCid);
  void RemoveSpotAll();
  void onSpotClicked(int spotCid);
  void placeButtons();

  void _RefreshSpots();
  void FilterSpot(UI_WorldmapSpot& spot);
  void UpdateQuestSpot();

  // --- Input ---

  UI_WorldmapSpot* OnMouseInteractSpot(kv_Point point);
  void zoomBy(double step);

  // --- From a spot to a confirmed mission ---

  void ActiveMissionUI(UI_WorldmapSpot& spot);
  void deselectSpot();
  void onCompleteForceMoving();
  void ShowSpotInfo(UI_WorldmapSpot& spot);
  void OnSelectedMission(int missionCid, std::uint32_t gameEventId, bool skipAnimation);
  void OnSelectedFishing(int placeCid, std::uint32_t gameEventId, bool skipAnimation);
  void onConfirmed(int missionCid, const kv_Call<int>& start);

  // A choice that a trip to another screen interrupts.
  void takeTrip(int naviNodeCid, int missionCid = 0);
  void restoreKept();

  // --- Out of the town ---

  void OnStartMission(int missionCid);
  void enterMission(int missionCid);
  void passEntrance(int missionCid);
  void startMission(int missionCid);
  void OnStartFishing();
  void leaveTown(const std::function<bool()>& ask, bool activatesMenu);

  WorldmapView m_view;
  std::vector<kv_Ref<kv_Resource_Texture>> m_TileResList;  // null for a tile without a picture

  std::map<int, Spot> m_spots;                        // by content id: all that were made
  std::vector<kv_Ref<UI_WorldmapSpot>> m_vSpotModel;  // those that have loaded, in that order
  bool m_openedEvents = false;                        // the opening of their spot has played
  kv_Weak<UI_WorldmapSpot> m_SelectedSpot;

  bool m_bDragStart = false;              // the pointer went down on it
  kv_Point m_ptMouseCur;                  // as last used by the drag
  bool m_bReservedActiveMission = false;  // a mission list waits for the camera

  int m_openingQuest = 0;
  kv_Weak<UI_WorldmapSpot> _selectedSpot;
  int _selectedMissionCid = 0;
  kv_DialogCloser m_confirmation;
};
