// Where the buttons of the menu lead, and the targets that have steps of their own but for the stores.
#include <fmt/format.h>

#include <array>

#include "base/misses.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "data/text_l10n.h"
#include "game/menu/hud_manager.h"
#include "game/menu/menu_screen.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/npc_screen.h"
#include "game/scenes/place.h"
#include "game/scenes/place_hooks.h"
#include "game/scenes/web/policy_tab.h"
#include "game/scenes/web/web_view_helper.h"
#include "platform/trace.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using namespace NaviNodeId;

namespace {

using Id = UIFileCID;

// --- A row for each screen that a button opens ---

struct Target {
  int node;  // its own button, which is lit while the screen is open
  UIFileCID screen;
  // A row may name fewer than four. The spare entries are then 0.
  std::array<int, 4> buttons{};  // others that lead there
  // In the metropolis this button is lit instead of node. A row that gives no other falls back to
  // node, so INVENTORY is lit in both places, while EQUIPMENT gives way to CITY_EQUIPMENT.
  int nodeInCity = node;
  std::string_view logged{};    // of a store
  std::string_view building{};  // the one whose store it is when nobody names another

  // True for the row's own button, its city button and the others in the list. The spare entries
  // count too, so a button numbered 0 would match a row that leaves some of them unused.
  bool isOf(int button) const {
    return button == node || button == nodeInCity || std::ranges::find(buttons, button) != buttons.end();
  }
};

// open() takes the first row that claims the button, so a button named in two rows leads to the
// earlier one. A screen may stand in several rows, because the search goes by button: FellowGrind
// opens from GRINDING and FELLOWS_GRINDING, and each lights its own.
constexpr Target TARGETS[] = {
    {EQUIPMENT, Id::Costume, {HOME_HERO, CITY_HERO, WORLD_HERO, FISHING_EQUIPMENT}, CITY_EQUIPMENT},
    {DRAGONS, Id::DragonFarm, {}, CITY_DRAGONS},
    {CLASS_CHANGE, Id::ClassChange, {}, CITY_CLASS_CHANGE},
    {HERO_INFO, Id::PlayerInfo, {}, CITY_HERO_INFO},

    {FORMATION, Id::Formation, {HOME_FELLOWS, WORLD_FELLOWS}},
    {REINFORCE, Id::Reinforce},
    {COMBINE, Id::Combine},
    {FELLOW_INFO, Id::FellowInfo},
    {BREAKTHROUGH, Id::Breakthrough, {ACADEMY}},
    {PARTNER, Id::FellowSwitching},
    {GRINDING, Id::FellowGrind, {}, CITY_GRINDING},
    {FELLOWS_GRINDING, Id::FellowGrind},

    {INVENTORY, Id::InventoryNew, {HOME_BAG, CITY_BAG, WORLD_BAG}},
    {COUPON_BOX, Id::CouponBox},
    {FISHING_TACKLE, Id::FishingMain, {HERO_FISHING, FISHING_HUT}},
    {FISH_BOOK, Id::FishBook},
    {FISH_BOX, Id::InventoryNew},

    {GUILD_MENU, Id::GuildMenu, {HOME_GUILD, CITY_GUILD, WORLD_GUILD}},
    {GUILD_CREATE, Id::GuildCreate},
    {GUILD_DESTROY, Id::GuildDestroy},

    {.node = STORE_BUY, .screen = Id::StoreBuy, .logged = "OnUI_StoreBuy"},
    {.node = STORE_SELL, .screen = Id::StoreSell, .logged = "OnUI_StoreSell"},
    {.node = STORE_CRAFT, .screen = Id::StoreCraft, .logged = "OnUI_StoreCraft"},
    {.node = STORE_REPAIR, .screen = Id::StoreRepair, .logged = "OnUI_StoreRepair"},
    {.node = FELLOW_POINT_BUY, .screen = Id::StoreFellowPoint, .logged = "OnUI_StoreFellowPoint"},
    {.node = FELLOW_POINT_SELL, .screen = Id::StoreSell, .logged = "OnUI_StoreFellowPointSell"},
    {.node = FISHING_CRAFT,
     .screen = Id::StoreCraft,
     .logged = "OnUI_FishCraft",
     .building = "HTown_Fishing_Trade_Lv1"},
    {.node = FISHING_REPAIR,
     .screen = Id::StoreRepair,
     .logged = "OnUI_FishRepare",
     .building = "HTown_Fishing_Trade_Lv1"},
};

// ---

bool isOpen(UIFileCID screen) { return kv_UIMgr::INST->ckey_isActivated(screen); }

// Nothing happens when no MenuScreen comes back for the id. The subject is 0 for screens that need
// none.
void tell(UIFileCID id, int subject = 0) {
  if (auto* const screen = kv_WakeScreen<MenuScreen>(id)) screen->onMenu(subject);
}

// A button without a target may still open a bar.
void reportIfDead(int button) {
  // A button that the manager doesn't know is not reported either, since there is no node to ask
  // for children.
  const NaviNode* const node = NaviManager::INSTANCE().GetNode(button);
  if (node && node->GetChildCount() == 0)
    kv_Misses::report(kv_MissKind::CONTROL, fmt::format("the target of the navigation's button {}", button));
}

// Of a button that leads to another place. It takes no tap while it is lit, and whom the server refuses may ask again.
void putOut(int key) {
  // The key goes out first by number. The node itself is fetched after that and may be missing.
  NaviManager::INSTANCE().InactiveNode(key);
  if (NaviNode* const node = NaviManager::INSTANCE().GetNode(key)) node->setEmergency(false);
}

}  // namespace

// Buttons with steps of their own have a case, and the rest fall through to open() and its table.
// The player is stopped first, whichever button it was. STORE_CRAFT has both a case and a row: the
// case wins here, and the row serves a direct call of open() with that button.
void NaviHandler::OnNavigationFunc(int button) {
  StopPlayer();
  // clang-format off
  switch (button) {
    // The comma runs the request first and puts the button out after it. Both yield void, so the
    // pair can stand behind one return.
    case HOME_WORLD:                       return OnUI_WorldMap(), putOut(button);
    case CITY_TO_HOME:                     return requestHomeTown(false), putOut(button);
    case HOME_TO_CITY: case WORLD_TO_CITY: return kv_MissionHelper::GoMetropolis(), putOut(button);
    case WORLD_TO_HOME:                    return OnUI_Root(false);

    case DECORATE:     return OnUI_Deco();
    case ITEM_UPGRADE: return OnUI_ItemUpgrade();
    case FORGE:        return OnUI_Forge();
    case ITEM_STORE:   return OnUI_ItemStore();
    case ALCHEMY:      return OnUI_Alchemy();
    case STORE_CRAFT:  return OnUI_StoreCraft();

    case HOME_LOTTERY: case CITY_LOTTERY: case WORLD_LOTTERY: case LOTTERY: return OnUI_GachaStore();
    case COUPON_STORE:                                                      return OnUI_CouponStore();
    case STONE_STORE:                                                       return OnUI_DragonStoneStore();
    case FELLOW_POINT_LOTTERY:                                              return OnUI_FellowPointStore();

    default: return open(button);
  }
  // clang-format on
}

// Finds the button's row, settles whose store it is, and hands MoveUI the screen with a callback
// that passes the building on. A building given by the caller wins over the row's. FISHING_CRAFT
// without one gets the level named HTown_Fishing_Trade_Lv1, while STORE_BUY without one stays at
// null.
void NaviHandler::open(int button, Building building) {
  const auto* const target = std::ranges::find_if(TARGETS, [=](const Target& row) { return row.isOf(button); });
  // The check for the end must come before any use of target, which points past the table when no
  // row matches.
  if (button == NONE || target == std::end(TARGETS)) return reportIfDead(button);
  if (!target->logged.empty()) platform::trace("Navi > " + std::string(target->logged));
  if (!building && !target->building.empty())
    building = kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value(target->building));
  // The building is captured by value, as the callback may run after open() has returned. The cast
  // lets one callback serve all rows: screens that no NPC keeps are left alone. Without a building
  // SetInfo is not called, because a null one would wipe the visit that the NPC screens share.
  const auto enter = [building](int, kv_CoreLayerUI* screen) {
    if (auto* const npc = dynamic_cast<NPC_UI*>(screen); npc && building) npc->SetInfo(building);
  };
  // The node given here is the one to light, so it depends on where the player is and not on which
  // of the row's buttons was tapped.
  MoveUI(target->screen, IsMetropolis() ? target->nodeInCity : target->node, Mode::FULL, {this, enter});
}

void NaviHandler::OnInactiveAll_UI(bool isWorldStage) {
  kv_UIMgr& screens = *kv_UIMgr::INST;
  // On the world stage closeWindows gets the mission list if that is open, else the map. Elsewhere
  // it gets null. The two icons are closed by their ids in either case.
  const Id lowest = isOpen(Id::WorldmapMissionList) ? Id::WorldmapMissionList : Id::Worldmap;
  screens.closeWindows(isWorldStage ? screens.ckey_find(lowest) : nullptr);
  for (const Id icon : {Id::MiniMap, Id::QuestIcon}) screens.ckey_deActive(icon);
}

// --- Other players ---

void NaviHandler::OnUI_Friend() { MoveUI(Id::FriendMain, NONE, Mode::SIDE); }
void NaviHandler::OnUI_DunnetMenu() { MoveUI(Id::DunnetMenu, IsMetropolis() ? CITY_BAR : HOME_BAR, Mode::POPUP); }
void NaviHandler::OnUI_PostBox() { kv_UIMgr::INST->ckey_active(Id::Postbox); }
void NaviHandler::OnUI_Chat() { tell(Id::ChattingMain); }

void NaviHandler::OnUI_MultiMatch() {
  // A second call while the screen is open leads back to the root instead of opening it again.
  if (isOpen(Id::MultiMatch)) OnUI_Root();
  else MoveUI(Id::MultiMatch, NONE);
}

// --- Places ---

void NaviHandler::requestHomeTown(bool forWorldMap) {
  // Set before the request goes out, so that it is in place when the answer comes. Each request
  // overwrites it: CITY_TO_HOME passes false and so cancels an earlier wish for the world map.
  m_IsNeedRedirectWorldMap = forWorldMap;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_GOTO_HOMETOWN_REQ{});
}

// The metropolis has no direct way to the map: the player asks for the home town first, and the
// flag set there remembers the map. Otherwise the map is opened or kept, then the quest is told,
// and the HUD and the lit buttons follow.
void NaviHandler::OnUI_WorldMap(int questCID) {
  if (IsMetropolis()) return requestHomeTown(true);

  // A map that is already open is kept when no quest is given, and on the world stage the windows
  // are cleared. With a quest it is awakened again even if it is open.
  if (questCID == 0 && isOpen(Id::Worldmap)) {
    if (IsWorld()) OnInactiveAll_UI(true);
  } else {
    kv_UIMgr::INST->ckey_force_awake_immediately(Id::Worldmap);
    // Asked before m_IsWorld is set, so the fade comes only on entering the world and not when a
    // quest reopens the map there.
    if (!IsWorld()) crossFade(true);
    m_IsWorld = true;
  }
  MoveUI(Id::Worldmap, WORLD_BAR);
  // Not before: to open it anew is to close it first, and then it forgets.
  if (questCID != 0) tell(Id::Worldmap, questCID);

  NaviManager& nodes = NaviManager::INSTANCE();
  if (isOpen(Id::WorldmapMissionList)) nodes.ClearActiveNode(NaviNodeType::SideContainer);
  HudManager::INSTANCE().ActiveHUD(HUDCID::World_Stage);
  nodes.ClearActiveNode(NaviNodeType::Button);
}

void NaviHandler::OnUI_Map() { MoveUI(Id::Map, NONE, Mode::SIDE); }

void NaviHandler::OnUI_Deco() {
  // Without a running place the button does nothing.
  if (GamePlace* const place = GamePlace::running()) place->editDecorations();
}

void NaviHandler::OnUI_Building() {
  if (GamePlace* const place = GamePlace::running()) place->editBuildings();
}

// --- The rest ---

void NaviHandler::OnUI_Achievement() {
  // Refused before StopPlayer(), so a player who gets no screen is not halted.
  if (!IsRoot() && !IsWorld()) return;
  StopPlayer();
  MoveUI(Id::Achievement, NONE, Mode::POPUP);
}

void NaviHandler::OnUI_LoginBonus() {
  OnInactiveAll();
  MoveUI(Id::LoginBonus, NONE, Mode::SIDE);
}

void NaviHandler::OnUI_APCharge() { tell(Id::EnergyGauge); }
void NaviHandler::OnUI_MissionBrief() { tell(Id::MissionBrief); }

void NaviHandler::OnUI_FishingPausePopup() {
  // The popup is told through a callback that receives it, so onMenu has a screen to work on
  // whenever that runs.
  kv_UIMgr::INST->ckey_active<MenuScreen>(Id::FishingConfirm, this, [](MenuScreen& popup) { popup.onMenu(0); });
}

void NaviHandler::OnUI_NetCafePointPopup() {
  if (auto* const popup = kv_AwakeScreen<MenuScreen>(Id::NetCafePop)) popup->onMenu(0);
}

// While the policy tab's address is empty nothing opens, which spares the player a blank page.
void NaviHandler::OnUI_Terms() {
  const std::string& address = ItemrendererPolicyTab::OptionETC_UseAgreeMentPageUrl;
  if (!address.empty())
    WebViewHelper::LoadUrlViewWebPage(address, nullptr, 0, kv_TextL10N::INST().Get(kv_ConstTIDs::USE_AGREEMENMT));
}
