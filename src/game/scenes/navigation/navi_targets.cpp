// The targets but for the stores.
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/chat/chat_manager.h"
#include "game/fishing/fishing_confirm_screen.h"
#include "game/options/policy_tab.h"
#include "game/quests/npc_screen.h"
#include "game/scenes/hud/hud_manager.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/navigation/navi_manager.h"
#include "game/scenes/navigation/navi_node_ids.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/net_cafe_helper.h"
#include "game/social/net_cafe_popup.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "game/worldmap/worldmap_screen.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using namespace NaviNodeId;

namespace {

using Id = UIFileCID;

bool isOpen(UIFileCID screen) { return kv_UIMgr::INST->ckey_isActivated(screen); }

// Wakes the screen and hands it the building ahead of the move, so the information is there when
// it opens. Without a building the screen is still woken, but told nothing.
void tellBuilding(UIFileCID id, NaviHandler::Building building) {
  if (NPC_UI* const screen = kv_WakeScreen<NPC_UI>(id); screen && building) screen->SetInfo(building);
}

}  // namespace

// --- The character and the fellows ---

void NaviHandler::OnUI_PCInfo() { MoveUI(Id::PlayerInfo, IsMetropolis() ? CITY_HERO_INFO : HERO_INFO); }
// The metropolis has its own bar with its own node ids, so the place decides which one to
// highlight; the home town's id also serves everywhere else.
void NaviHandler::OnUI_PCClassChange() { MoveUI(Id::ClassChange, IsMetropolis() ? CITY_CLASS_CHANGE : CLASS_CHANGE); }
void NaviHandler::OnUI_Equip() { MoveUI(Id::Costume, IsMetropolis() ? CITY_EQUIPMENT : EQUIPMENT); }
void NaviHandler::OnUI_DragonPromoto() { MoveUI(Id::DragonFarm, IsMetropolis() ? CITY_DRAGONS : DRAGONS); }
void NaviHandler::OnUI_Inventory() { MoveUI(Id::InventoryNew, INVENTORY); }
void NaviHandler::OnUI_CouponBox() { MoveUI(Id::CouponBox, COUPON_BOX); }

void NaviHandler::OnUI_Formation() { MoveUI(Id::Formation, FORMATION); }
void NaviHandler::OnUI_FellowInfo() { MoveUI(Id::FellowInfo, FELLOW_INFO); }
void NaviHandler::OnUI_FellowSwitch() { MoveUI(Id::FellowSwitching, PARTNER); }
void NaviHandler::OnUI_Reinforce() { MoveUI(Id::Reinforce, REINFORCE); }
void NaviHandler::OnUI_Combine() { MoveUI(Id::Combine, COMBINE); }
void NaviHandler::OnUI_FellowElavation() { MoveUI(Id::Breakthrough, BREAKTHROUGH); }
void NaviHandler::OnUI_FellowGrind() { MoveUI(Id::FellowGrind, IsMetropolis() ? CITY_GRINDING : GRINDING); }
// Same screen as OnUI_FellowGrind(), but the menu's own node is highlighted, whatever the place.
void NaviHandler::OnUI_FellowGrindFromMenu() { MoveUI(Id::FellowGrind, FELLOWS_GRINDING); }

// --- Fishing ---

void NaviHandler::OnUI_FishingMain() { MoveUI(Id::FishingMain, FISHING_TACKLE); }
void NaviHandler::OnUI_FishBook() { MoveUI(Id::FishBook, FISH_BOOK); }
// The fish box is the inventory screen under another node; nothing here tells the screen which of
// the two was asked for.
void NaviHandler::OnUI_FishBox() { MoveUI(Id::InventoryNew, FISH_BOX); }

void NaviHandler::OnUI_FishingPausePopup() {
  // Goes round MoveUI(), so the fishing HUD, the highlighted node and the flags stay as they are
  // beneath the popup.
  kv_UIMgr::INST->ckey_active<FishingConfirm_UI>(Id::FishingConfirm, this,
                                                 [](FishingConfirm_UI& popup) { popup.SetFishingPauseInfo(); });
}

// --- Other players ---

void NaviHandler::OnUI_Friend() { MoveUI(Id::FriendMain, NONE, Mode::SIDE); }
// POPUP keeps the HUD set and closes nothing, yet the highlight still moves to the town's bar and
// m_IsOverlaped becomes true.
void NaviHandler::OnUI_DunnetMenu() { MoveUI(Id::DunnetMenu, IsMetropolis() ? CITY_BAR : HOME_BAR, Mode::POPUP); }
// Activated directly, so it opens even during an NPC's talk and changes no flag. It is still a
// feature screen, and the next full move in a town closes it.
void NaviHandler::OnUI_PostBox() { kv_UIMgr::INST->ckey_active(Id::Postbox); }
void NaviHandler::OnUI_GuildMenu() { MoveUI(Id::GuildMenu, GUILD_MENU); }

void NaviHandler::OnUI_GuildCreate(Building building) {
  // Has to come before MoveUI(), which opens the screen.
  tellBuilding(Id::GuildCreate, building);
  MoveUI(Id::GuildCreate, GUILD_CREATE);
}

void NaviHandler::OnUI_GuildDestroy(Building building) {
  tellBuilding(Id::GuildDestroy, building);
  MoveUI(Id::GuildDestroy, GUILD_DESTROY);
}

// Works as a switch: a second press while the matching is open goes to the root, which is the
// world map if that is the place.
void NaviHandler::OnUI_MultiMatch() {
  if (isOpen(Id::MultiMatch)) OnUI_Root();
  else MoveUI(Id::MultiMatch, NONE);
}

void NaviHandler::OnUI_Chat() {
  if (isOpen(Id::ChattingInput)) return;
  Chatting_Mgr& chat = Chatting_Mgr::INST();
  // Read before the current chat window is shut, because afterwards the answer could no longer be
  // told. With messages showing, the mode goes back to the default; without them, it becomes
  // SHOWMESSAGE. While the player is typing, the function has returned already.
  const bool showedMessages = isOpen(Id::ChattingMain);
  if (chat.isActive()) chat.DeActiveCurrentChattingUI();
  chat.setWindowMode(showedMessages ? Chatting_Mgr::CHAT_WINDOW_DEFAULT : Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
}

// --- Places ---

void NaviHandler::requestHomeTown() { kv_NetworkUtil::PhysicalSocket().Send(CPacket_GOTO_HOMETOWN_REQ{}); }

// Makes the world map the place. A map that is already open is kept when no quest is given;
// otherwise it is woken, with a cross-fade if the player comes from the town. Either way MoveUI()
// then brings flags and highlight in line, and the stage HUD is set at the end.
void NaviHandler::OnUI_WorldMap(int questCID) {
  if (IsMetropolis()) {
    // Only a note for later: the server has to move the player first, and OnUI_Root() opens the
    // map once the home town is reached.
    m_IsNeedRedirectWorldMap = true;
    return requestHomeTown();
  }

  if (questCID == 0 && isOpen(Id::Worldmap)) {
    // True spares the map itself, so only the features lying over it close.
    if (IsWorld()) OnInactiveAll_UI(true);
  } else {
    kv_WakeScreen<Worldmap_UI>(Id::Worldmap);
    // The fade depends on the old value of the flag, so it comes before the flag is set. The flag
    // in turn must be set before MoveUI(), whose HUD choice asks IsWorld().
    if (!IsWorld()) crossFade(true);
    m_IsWorld = true;
  }
  MoveUI(Id::Worldmap, WORLD_BAR);
  // Not before: to open it anew is to close it first, and then it forgets.
  if (auto* const world = kv_AwakeScreen<Worldmap_UI>(Id::Worldmap); world && questCID != 0)
    world->SetOpenFromQuestCID(questCID);

  NaviManager& nodes = NaviManager::INSTANCE();
  if (isOpen(Id::WorldmapMissionList)) nodes.ClearActiveNode(NaviNodeType::SideContainer);
  // MoveUI() has just picked the set for a full page. The map is a stage of its own, so its set
  // has to be activated afterwards.
  HudManager::INSTANCE().ActiveHUD(HUDCID::World_Stage);
  nodes.ClearActiveNode(NaviNodeType::Button);
}

void NaviHandler::OnUI_Map() { MoveUI(Id::Map, NONE, Mode::SIDE); }
// Enters the one step made in the constructor; enterEditing() first takes out an editing step
// still running at home.
void NaviHandler::OnUI_Deco() { enterEditing(m_StepDeco); }
void NaviHandler::OnUI_Building() { enterEditing(m_StepBuilding); }

// --- The rest ---

void NaviHandler::OnUI_Achievement() {
  if (!IsRoot() && !IsWorld()) return;
  StopPlayer();
  // POPUP leaves the HUD set and any open screen in place, while NONE removes every highlight.
  MoveUI(Id::Achievement, NONE, Mode::POPUP);
}

void NaviHandler::OnUI_LoginBonus() {
  // Closes the features itself and then moves with SIDE. Unlike a FULL move, this leaves the
  // root's icons visible and IsRoot() true, and in a town it picks the popup HUD set.
  OnInactiveAll();
  MoveUI(Id::LoginBonus, NONE, Mode::SIDE);
}

void NaviHandler::OnUI_APCharge() { EnergyGage_UI::PopupAPRecharge(); }
void NaviHandler::OnUI_MissionBrief() { MissionBrief_UI::ActiveMissionBrief(true); }

void NaviHandler::OnUI_NetCafePointPopup() {
  if (auto* const popup = kv_AwakeScreen<NetCafePopup>(Id::NetCafePop)) popup->SetInfo(NetCafeHelper::StartTime());
}

void NaviHandler::OnUI_Terms() {
  const std::string& address = ItemrendererPolicyTab::OptionETC_UseAgreeMentPageUrl;
  // Without an address no web page opens. With one, the localized agreement text is passed along.
  if (!address.empty())
    WebViewHelper::LoadUrlViewWebPage(address, nullptr, 0, kv_TextL10N::INST().Get(kv_ConstTIDs::USE_AGREEMENMT));
}
