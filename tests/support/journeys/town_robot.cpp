/*
 * Finds the way through the game's menus to a screen. open() looks the screen up in a table, which
 * names a navigation button or a HUD item as the last tap. A navigation button can be tapped only
 * while its bar is active, so tapNavi() and showBar() call each other, from the wanted button
 * outwards, until they meet an active bar or one without an entrance, for which goToRoot() clears
 * the way. Their taps end in settle(), because the next step reads the state that the tap has
 * changed.
 */
#include "support/journeys/town_robot.h"

#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "data/tables/client/menu_tables.h"
#include "data/text_l10n.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/step_switching_screen.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "support/robot/list_hand.h"

using namespace NaviNodeId;

namespace {

using Id = UIFileCID;

// The last tap on the way to a screen: a navigation button, which may differ in the metropolis, or a HUD item.
struct Way {
  UIFileCID screen;
  // NONE says that no button leads there in that place, and a hudItem of 0 that the way is by the
  // navigation.
  int node = NONE, nodeInCity = NONE, hudItem = 0;
};
// An entry with a single node has no way in the metropolis. FellowSwitching is the reverse: its
// button is known for the metropolis alone.
constexpr Way WAYS[] = {
    {Id::Worldmap, HOME_WORLD},
    {Id::Costume, HOME_HERO, CITY_HERO},
    {Id::DragonFarm, DRAGONS, CITY_DRAGONS},
    {Id::ClassChange, CLASS_CHANGE, CITY_CLASS_CHANGE},
    {Id::PlayerInfo, HERO_INFO, CITY_HERO_INFO},
    {Id::Formation, HOME_FELLOWS},
    {Id::Reinforce, REINFORCE},
    {Id::Combine, COMBINE},
    {Id::FellowInfo, FELLOW_INFO},
    {Id::Breakthrough, BREAKTHROUGH},
    {Id::FellowGrind, FELLOWS_GRINDING, CITY_GRINDING},
    {Id::FellowSwitching, NONE, PARTNER},
    {Id::InventoryNew, HOME_BAG, CITY_BAG},
    {Id::CouponBox, COUPON_BOX},
    {Id::BillingStore, HOME_LOTTERY, CITY_LOTTERY},
    {Id::StoreBuy, ITEM_STORE},
    {Id::StoreSell, STORE_SELL},
    {Id::StoreCraft, FORGE},
    {Id::StoreRepair, STORE_REPAIR},
    {Id::ItemUpgrade, ITEM_UPGRADE},
    {Id::FishingMain, FISHING_HUT},
    {Id::FishBook, FISH_BOOK},
    {Id::HometownDecoPlacement, DECORATE},
    {.screen = Id::OptionSetting, .hudItem = HudItemId::OPTIONS},
    {.screen = Id::FriendMain, .hudItem = HudItemId::FRIENDS},
    {.screen = Id::ChattingMain, .hudItem = HudItemId::CHAT},
    {.screen = Id::ChannelUI, .hudItem = HudItemId::CHANNEL},
    {.screen = Id::MultiMatch, .hudItem = HudItemId::MISSIONS},
    {.screen = Id::Postbox, .hudItem = HudItemId::MAIL},
    {.screen = Id::NetCafePop, .hudItem = HudItemId::NET_CAFE},
    {.screen = Id::GuildMenu, .hudItem = HudItemId::GUILD},
};

// The button that leads to a bar which hangs under none, by a button of that bar.
constexpr std::pair<int, int> ENTRANCES[] = {
    {WORLD_TO_HOME, HOME_WORLD}, {STORE_BUY, ITEM_STORE}, {STORE_CRAFT, FORGE}, {FISHING_TACKLE, FISHING_HUT}};

NaviNode* nodeOf(int key) { return NaviManager::INSTANCE().GetNode(key); }

// A bar below another node is entered by that node. The others are recognised by a button they
// hold: the bar with STORE_CRAFT in it is entered by FORGE. NONE means that no button leads to the
// bar, and showBar() then starts from the root.
int entranceOf(const NaviNode& bar) {
  if (bar.Parent()) return bar.Parent()->key();
  for (const auto& [inside, entrance] : ENTRANCES)
    if (bar.GetChildByCID(inside)) return entrance;
  return NONE;
}

// The screen is asked for when the finder runs, so a control can be named before its screen is
// there. The finder keeps copies of the path and the function, as it is used after this call has
// returned.
Target onScreen(std::string name, std::function<kv_CoreLayerUI*()> screen, const std::string& path, Where where) {
  const auto find = [screen, path](platform::Stage&) {
    kv_CoreLayerUI* const found = screen();
    return found ? Target::below(*found, path) : Target::Found{{}, "it has no screen"};
  };
  return {path + " of " + name, find, where};
}

// A key without a node counts as a node without a screen, so the finder reports it and nothing is
// dereferenced.
Target nodeControl(int key, const std::string& path, Where where) {
  const auto screen = [key] { return nodeOf(key) ? nodeOf(key)->screen() : nullptr; };
  return onScreen(fmt::format("the navigation's node {}", key), screen, path, where);
}

}  // namespace

Target TownRobot::naviButton(int node, const std::string& path, Where where) { return nodeControl(node, path, where); }

Target TownRobot::hudItem(int item, const std::string& path, Where where) {
  const auto screen = [item] {
    const HudItem* const found = HudManager::INSTANCE().GetHUDItem(item);
    return found ? found->HUDItemUI() : nullptr;
  };
  return onScreen(fmt::format("the HUD's item {}", item), screen, path, where);
}

// The result is NONE when no node of that type is active.
int TownRobot::activeNode(int type) {
  const NaviNode* const node = NaviManager::INSTANCE().GetActiveNode(type);
  return node ? node->key() : NONE;
}

int TownRobot::hudSet() { return HudManager::INSTANCE().chosenSet(); }

void TownRobot::open(int screen, Where where) {
  arrive(where);
  const Way* const way = std::find_if(std::begin(WAYS), std::end(WAYS), [=](Way way) { return way.screen == screen; });
  if (way == std::end(WAYS)) fail("No way to that screen is known: add one in town_robot.cpp", where);
  // This comes after the check of the table, so a screen that the table lacks fails even when it
  // is open already.
  if (isOpen(screen)) return;
  if (way->hudItem == 0) {
    tapNavi(NaviHandler::INSTANCE().IsMetropolis() ? way->nodeInCity : way->node, where);
  } else {
    // The item is tapped from wherever the robot is, if it shows there. The way back to the root
    // is taken only when it doesn't.
    if (!sees(hudItem(way->hudItem, "btn_control", where))) goToRoot(where);
    tapHud(way->hudItem, where);
  }
  until([&] { return isOpen(screen); }, PATIENCE_MS, where);
}

void TownRobot::tapNavi(int node, Where where) {
  arrive(where);
  // The cast gives null both for a missing node and for one that is no button, so one check covers
  // both.
  const kv_Ref button = dynamic_cast<NaviButton*>(nodeOf(node));
  if (!button || !button->Parent()) fail(fmt::format("The navigation has no button {} here", node), where);
  const int bar = button->Parent()->key();
  showBar(bar, where);
  if (button->IsActivated()) return;  // the way to its bar has led to it

  // A button without a layout of its own is a row of its bar's list, and has to be reached there
  // by its caption before the tap. The caption's id is kept as text, and stoul throws if that
  // isn't a number.
  if (!button->hasOwnLayout()) {
    const auto caption = std::uint32_t(std::stoul(button->Data().m_ButtonInfo.m_ButtonTextID));
    ListHand(*this, nodeControl(bar, "list_child", where)).reach(kv_TextL10N::INST().Get(caption), "", where);
  }
  tap(naviButton(node, "btn_navi", where));
  settle(where);
}

void TownRobot::tapHud(int item, Where where) {
  arrive(where);
  tap(hudItem(item, "btn_control", where));
  settle(where);
}

// Presses back until the root shows, and from the world map goes on to the home town. Some screens
// are left by the HUD's back item instead of the key. At most five presses are made: if the root
// isn't there after the fifth, the robot fails rather than going round forever.
void TownRobot::goToRoot(Where where) {
  constexpr int MOST_PRESSES = 5;
  constexpr UIFileCID IGNORE_THE_KEY[] = {Id::FellowGrind, Id::GuildMenu, Id::FellowSwitching};
  const NaviHandler& navigation = NaviHandler::INSTANCE();
  const auto isAtBar = [&] {  // which a spot's missions hide on the world map
    return navigation.IsRoot() && !navigation.IsOverlaped() &&
           (!navigation.IsWorld() || nodeOf(WORLD_BAR)->IsActivated());
  };
  for (int presses = 0; !isAtBar(); ++presses) {
    if (presses == MOST_PRESSES) fail("Neither the back key nor its button leads to the root", where);
    if (std::ranges::any_of(IGNORE_THE_KEY, [this](int page) { return isOpen(page); })) tapHud(HudItemId::BACK, where);
    else back(where), settle(where);
  }
  // On the world map the loop ends only with WORLD_BAR active. The tap relies on this, since a bar
  // that didn't show would send showBar() looking for a way in again.
  if (navigation.IsWorld()) tapNavi(WORLD_TO_HOME, where);
}

// A manager that exists isn't enough, as the engine must hold it too. The first test also keeps a
// null manager from being asked about.
bool TownRobot::seesStory() { return PortraitMgr::INST && kv_EngineINST->IsExist(PortraitMgr::INST); }

// Call it only where a story is due, since it first waits for one to show. It returns when the
// story is gone.
void TownRobot::skipStory(Where where) {
  until(seesStory, PATIENCE_MS, where);
  tap({*PortraitMgr::INST->GetPortrait().GetPortraitUI(), "btn_skip", where});
  until([] { return !seesStory(); }, PATIENCE_MS, where);
}

// With this at the start of open(), tapNavi(), tapHud() and so on, a test can begin with any of
// them: without a client, the veteran signs in first.
void TownRobot::arrive(Where where) {
  if (!rig().client()) signIn("veteran", where);
}

// With an entrance, the bar opens by a tap on it, and tapNavi() first shows the bar which that
// entrance is in, so the taps run from the outermost bar inwards. Without one, the robot goes to
// the root, where BUILDINGS_BAR still needs its HUD item. Whichever way was taken, the bar must be
// active at the end, or the robot fails here and not at a later tap.
void TownRobot::showBar(int bar, Where where) {
  if (nodeOf(bar)->IsActivated()) return;
  if (const int entrance = entranceOf(*nodeOf(bar)); entrance != NONE) {
    tapNavi(entrance, where);
  } else {
    goToRoot(where);
    if (bar == BUILDINGS_BAR) tapHud(HudItemId::BUILDINGS, where);
  }
  if (!nodeOf(bar)->IsActivated()) fail(fmt::format("No taps lead to the navigation's bar {} from here", bar), where);
}

// The HUD's buttons act, and bars show, by late calls.
void TownRobot::settle(Where where) {
  // The two frames give a late call time to put up the switching screen. Without them the next
  // condition could hold before the switch has begun, and the robot would go on too early.
  wait(2 * FRAME_MS, where);
  until([this] { return !client().FindFromClass<Step_SwitchingScreen>(); }, PATIENCE_MS, where);
}
