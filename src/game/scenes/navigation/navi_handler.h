#pragma once

#include "objects/ref.h"

class kv_IScene;
class Step_HomeTown_Building;
class Step_HomeTown_Deco;
struct kv_Awakened;
struct kv_BuildingLevelInfoType;

// The one way by which a feature's screen opens and closes over the home town, the metropolis or the world map. It
// keeps screens, highlighted navigation node and HUD set in step. Open with the feature's target, close with the root:
//   NaviHandler::INSTANCE().OnUI_Inventory();
//   NaviHandler::INSTANCE().OnUI_Root();
// A target whose screen cannot be made still does all the rest. None opens its screen while an NPC is talking.
class NaviHandler final : public kv_IBase {
 public:
  using Building = const kv_BuildingLevelInfoType*;  // the one whose store it is; null from a navigation button

  static NaviHandler& INSTANCE();
  static void reset();  // as at the start of the program
  NaviHandler();
  void dispose() override;

  // --- Where the player is ---

  bool IsRoot() const { return m_IsRoot; }            // no full-screen feature is open; the world map is none
  bool IsOverlaped() const { return m_IsOverlaped; }  // the last move opened something other than the world map
  bool IsWorld() const { return m_IsWorld; }          // the world map is the place
  bool IsHomeTown() const;
  bool IsMetropolis() const;

  // While a mission is being chosen, closing the home town's screens leaves the world map open.
  bool IsWorldMapMission() const { return m_IsWorldMission; }
  void setWorldMapMission(bool on) { m_IsWorldMission = on; }

  // --- Moving ---

  void OnNavigationFunc(int naviNodeCID);  // the towns' listener of the navigation's BUTTON_FUNC
  void OnUI_Root(bool isWorldMapIsRoot = true);
  void OnInactiveAll();              // closes the place's feature screens
  void OnNaviNode(int naviNodeCID);  // highlights it without running its function; 0 highlights none
  void StopPlayer();
  static void crossFade(bool towardsScreens);  // from the world to the full-screen interface, or back

  // --- Targets: the character and the fellows ---

  void OnUI_PCInfo();
  void OnUI_PCClassChange();
  void OnUI_Equip();
  void OnUI_DragonPromoto();
  void OnUI_Formation();
  void OnUI_FellowInfo();
  void OnUI_FellowSwitch();
  void OnUI_Reinforce();
  void OnUI_Combine();
  void OnUI_FellowElavation();
  void OnUI_Academy() { OnUI_FellowElavation(); }
  void OnUI_FellowGrind();
  void OnUI_FellowGrindFromMenu();

  // --- Items and the NPCs' stores. A store greets the player when it is given a building. ---

  void OnUI_Inventory();
  void OnUI_StoreBuy(Building building = nullptr);
  void OnUI_StoreSell(Building building = nullptr);
  void OnUI_StoreCraft(Building building = nullptr);
  void OnUI_StoreRepair(Building building = nullptr);
  void OnUI_StoreFellowPoint(Building building = nullptr);
  void OnUI_StoreFellowPointSell(Building building = nullptr);

  // Of the player's own buildings: nothing happens without that building.
  void OnUI_ItemStore();
  void OnUI_Forge();
  void OnUI_Repair();
  void OnUI_Alchemy();
  void OnUI_ItemUpgrade();

  // --- The premium store ---

  void OnUI_GachaStore();
  void OnUI_FreeStore();
  void OnUI_CouponStore();
  void OnUI_FellowPointStore();
  void OnUI_DragonStoneStore();  // also outside the towns
  void OnUI_CouponBox();
  void OnUI_CashWarnning();

  // --- Fishing ---

  void OnUI_FishingMain();
  void OnUI_FishBook();
  void OnUI_FishBox();
  void OnUI_FishCraft(Building building = nullptr);
  void OnUI_FishRepare(Building building = nullptr);
  void OnUI_FishingPausePopup();

  // --- Other players ---

  void OnUI_Friend();
  void OnUI_Chat();        // opens the message window, or closes it
  void OnUI_MultiMatch();  // opens the matching, or returns from it to the root
  void OnUI_PostBox();
  void OnUI_GuildMenu();
  void OnUI_GuildCreate(Building building = nullptr);
  void OnUI_GuildDestroy(Building building = nullptr);
  void OnUI_DunnetMenu();

  // --- Places ---

  void OnUI_WorldMap(int questCID = 0);  // centred on the quest's spot. From the metropolis it leads home first
  void OnUI_Map();
  void OnUI_Deco();
  void OnUI_Building();

  // --- The rest ---

  void OnUI_Achievement();  // only at the root or in the world
  void OnUI_LoginBonus();
  void OnUI_APCharge();
  void OnUI_MissionBrief();
  void OnUI_NetCafePointPopup();  // fills it, if it is awake, and does not open it
  void OnUI_Terms();

 private:
  enum class Mode {
    FULL,   // every feature screen closes first
    SIDE,   // nothing closes
    POPUP,  // and the HUD set stays
  };
  struct StoreTarget;

  ~NaviHandler() override;

  void MoveUI(int uiFileCID, int naviNodeCID, Mode mode = Mode::FULL);
  // The function runs before the screen opens, and not when it is open already.
  void MoveUI(int uiFileCID, int naviNodeCID, Mode mode, const kv_Awakened& funcReturn);
  void chooseHud(Mode mode);
  void OnUI_HomeTown();
  void OnUI_Metropolis();
  void OnInactiveAll_HomeTown();
  void OnInactiveAll_Metropolis();
  static void OnInactiveAll_UI(bool isWorldStage = false);  // which leaves the world map open
  static void requestHomeTown();

  void enterEditing(kv_Ref<kv_IScene> layer);
  void openStore(const StoreTarget& target, Building building);
  void openPremiumStore(int naviNodeCID, int storeType, int category);

  bool m_IsRoot = false, m_IsOverlaped = false, m_IsWorld = false, m_IsWorldMission = false;
  bool m_IsNeedRedirectWorldMap = false;  // asked for in the metropolis: it opens at the home town's next root
  const kv_Ref<Step_HomeTown_Building> m_StepBuilding;
  const kv_Ref<Step_HomeTown_Deco> m_StepDeco;
};
