#pragma once

#include "game/menu/navi_node_ids.h"
#include "objects/ref.h"

struct kv_Awakened;
struct kv_BuildingLevelInfoType;

// The one way by which a feature's screen opens and closes over the home town, the metropolis or the world map. It
// keeps screens, highlighted navigation node and HUD set in step. Open with the feature's target, close with the root:
//   NaviHandler::INSTANCE().OnUI_Inventory();
//   NaviHandler::INSTANCE().OnUI_Root();
// A target whose screen cannot be made still does all the rest. None opens its screen while an NPC is talking.
//
// Most targets are a row of the table in navi_targets.cpp, and open(NODE) leads there. To such a one a button of the
// menu needs nothing else.
class NaviHandler final : public kv_IBase {
 public:
  using Building = const kv_BuildingLevelInfoType*;  // the one whose store it is; null from a navigation button

  static NaviHandler& INSTANCE();
  static void reset();  // as at the start of the program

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
  // The target of that node or button, in that building if it is an NPC's screen. Nothing for one without a row.
  void open(int naviNodeCID, Building building = nullptr);
  void OnUI_Root(bool isWorldMapIsRoot = true);
  void OnInactiveAll();      // closes the place's feature screens
  void OnNaviNode(int key);  // highlights it without running its function; 0 highlights none
  void StopPlayer();

  // For the places, which show their own root.
  static void OnInactiveAll_UI(bool isWorldStage = false);  // closes the screens alone. True: not the world map
  static void showIcons(bool on);                           // those of the root, which would lie over a page
  static void crossFade(bool towardsScreens);               // from the world to the full-screen interface, or back

  // --- Targets: the character and the fellows ---

  void OnUI_PCInfo() { open(NaviNodeId::HERO_INFO); }
  void OnUI_PCClassChange() { open(NaviNodeId::CLASS_CHANGE); }
  void OnUI_Equip() { open(NaviNodeId::EQUIPMENT); }
  void OnUI_DragonPromoto() { open(NaviNodeId::DRAGONS); }
  void OnUI_Formation() { open(NaviNodeId::FORMATION); }
  void OnUI_FellowInfo() { open(NaviNodeId::FELLOW_INFO); }
  void OnUI_FellowSwitch() { open(NaviNodeId::PARTNER); }
  void OnUI_Reinforce() { open(NaviNodeId::REINFORCE); }
  void OnUI_Combine() { open(NaviNodeId::COMBINE); }
  void OnUI_FellowElavation() { open(NaviNodeId::BREAKTHROUGH); }
  void OnUI_Academy() { open(NaviNodeId::BREAKTHROUGH); }
  void OnUI_FellowGrind() { open(NaviNodeId::GRINDING); }
  void OnUI_FellowGrindFromMenu() { open(NaviNodeId::FELLOWS_GRINDING); }

  // --- Items and the NPCs' stores. A store greets the player when it is given a building. ---

  void OnUI_Inventory() { open(NaviNodeId::INVENTORY); }
  void OnUI_StoreBuy(Building building = nullptr) { open(NaviNodeId::STORE_BUY, building); }
  void OnUI_StoreSell(Building building = nullptr) { open(NaviNodeId::STORE_SELL, building); }
  void OnUI_StoreCraft(Building building = nullptr);
  void OnUI_StoreRepair(Building building = nullptr) { open(NaviNodeId::STORE_REPAIR, building); }
  void OnUI_StoreFellowPoint(Building building = nullptr) { open(NaviNodeId::FELLOW_POINT_BUY, building); }
  void OnUI_StoreFellowPointSell(Building building = nullptr) { open(NaviNodeId::FELLOW_POINT_SELL, building); }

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
  void OnUI_CouponBox() { open(NaviNodeId::COUPON_BOX); }
  void OnUI_CashWarnning();
  static void markPremiumStore();  // on the buttons that lead there: an event's offer, or one that is new
  // Before the player may spend on something in a town: orders are forgotten. False in the waiting room, over which
  // nothing opens.
  bool beginCharge();

  // --- Fishing ---

  void OnUI_FishingMain() { open(NaviNodeId::FISHING_TACKLE); }
  void OnUI_FishBook() { open(NaviNodeId::FISH_BOOK); }
  void OnUI_FishBox() { open(NaviNodeId::FISH_BOX); }
  void OnUI_FishCraft(Building building = nullptr) { open(NaviNodeId::FISHING_CRAFT, building); }
  void OnUI_FishRepare(Building building = nullptr) { open(NaviNodeId::FISHING_REPAIR, building); }
  void OnUI_FishingPausePopup();

  // --- Other players ---

  void OnUI_Friend();
  void OnUI_Chat();        // opens the message window, or closes it
  void OnUI_MultiMatch();  // opens the matching, or returns from it to the root
  void OnUI_PostBox();
  void OnUI_GuildMenu() { open(NaviNodeId::GUILD_MENU); }
  void OnUI_GuildCreate(Building building = nullptr) { open(NaviNodeId::GUILD_CREATE, building); }
  void OnUI_GuildDestroy(Building building = nullptr) { open(NaviNodeId::GUILD_DESTROY, building); }
  void OnUI_DunnetMenu();

  // --- Places ---

  void OnUI_WorldMap(int questCID = 0);  // centred on the quest's spot. From the metropolis it leads home first
  void forgetWorldMap() { m_IsNeedRedirectWorldMap = false; }  // the server lets nobody go home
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

  void MoveUI(int uiFileCID, int naviNodeCID, Mode mode = Mode::FULL);
  // The function runs before the screen opens, and not when it is open already.
  void MoveUI(int uiFileCID, int naviNodeCID, Mode mode, const kv_Awakened& funcReturn);
  void chooseHud(Mode mode);
  void requestHomeTown(bool forWorldMap);
  void openPremiumStore(int naviNodeCID, int category);

  bool m_IsRoot = false, m_IsOverlaped = false, m_IsWorld = false, m_IsWorldMission = false;
  bool m_IsNeedRedirectWorldMap = false;  // asked for in the metropolis: it opens at the home town's next root
};
