/*
 * Connects the HUD's items to the player's data and to the navigation. HudManager's events arrive
 * with an item id, roleOf finds its row in ROLES, and the row says how to fill the item, when to
 * offer it and what its button does. Between listen and leave the handler follows these events;
 * while the money item is active it also follows the user's status. An id without a row is
 * ignored.
 */
#include "game/places/hud_handler.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/zone_tables.h"
#include "game/chat/channel_screen.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/places/step_core_running.h"
#include "game/scenes/panel.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

using qd_UIDataSettingHelper::GetNumberStringByComma;
using qd_UIDataSettingHelper::Panel;

NaviHandler& navigation() { return NaviHandler::INSTANCE(); }

// --- What they show ---

void fillMoney(kv_CoreLayerUI& item) {
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  Panel(&item).foreignText("label_name", status.UserName());
  Panel(&item).text("label_lv", std::to_string(status.Level()));
  Panel(&item).text("label_brem", GetNumberStringByComma(status.Brem()));
  Panel(&item).text("label_cash", GetNumberStringByComma(status.Cash()));
}

// Its text is the energy gauge's to set. Until that has spoken, it shows what the login has told.
void fillEnergy(kv_CoreLayerUI& item) {
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  // The label may be missing from the item, and text already there is left alone, so a refill
  // cannot overwrite the gauge with older numbers.
  if (auto* const label = item.FindCustomId<kv_TextLabel>("label_energy"); label && label->text().empty())
    label->setText(GetNumberStringByComma(status.Energy()) + "/" + GetNumberStringByComma(status.MaxEnergy()));
}

void fillChannel(kv_CoreLayerUI& item) {
  const int channel = Channel_UI::CurrentChannel();
  // A channel of 0 or less means none, and shows as a dash.
  Panel(&item).text("label_channel", channel > 0 ? std::to_string(channel) : "-");
}

bool isInMetropolis() { return navigation().IsMetropolis(); }
bool isInGuild() { return kv_UserDB::GuildModel().isMember(); }
// Membership wins over a pending invitation, so the guild item and the invitation item are not
// offered at the same time.
bool isInvited() { return kv_UserDB::GuildModel().InviteNotify() && !isInGuild(); }

// --- What their buttons do ---

template <void (NaviHandler::*Target)()>
void goTo() {
  (navigation().*Target)();
}

// Turns a screen id into a plain function without arguments, the form that a row of ROLES can
// hold.
template <int Screen>
void activate() {
  kv_UIMgr::INST->ckey_active(Screen);
}

void toggleBuildings() {
  NaviManager& menu = NaviManager::INSTANCE();
  // A missing node counts as a closed bar, so the tap then asks for it to be opened.
  const NaviNode* const bar = menu.GetNode(NaviNodeId::BUILDINGS_BAR);
  if (bar && bar->IsActivated()) menu.InactiveNode(NaviNodeId::BUILDINGS_BAR);
  else menu.ActiveNode(NaviNodeId::BUILDINGS_BAR);
}

void pausePlay() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // Without a running place, or without a row for its zone, the zone is null and the mission brief
  // opens, as it does in zones that are not for fishing.
  const auto* const zone = place ? kv_DataFactory::ZoneEx().Get(place->DoingZoneCID()) : nullptr;
  if (zone && zone->m_eType == ZoneType::Fishing) navigation().OnUI_FishingPausePopup();
  else navigation().OnUI_MissionBrief();
}

void goBack() { navigation().OnUI_Root(); }

void showNetCafe() {
  activate<UIFileCID::NetCafePop>();
  navigation().OnUI_NetCafePointPopup();
}

// Counts and alarms are set by the features that they belong to.
struct Role {
  int item;
  // Required in a row: OnFuncHUDItem calls it without a test, unlike the two below.
  void (*button)();
  // Null for items with nothing to fill in, such as the buttons that just open a screen.
  void (*fill)(kv_CoreLayerUI&) = nullptr;
  bool (*isOffered)() = nullptr;  // else it is neither seen nor tapped, though it is part of the set
};
// To give an item a button, add a row here; the order does not matter, as rows are found by id.
// The entries are plain function pointers, which keeps the table constexpr.
constexpr Role ROLES[] = {
    {HudItemId::OPTIONS, activate<UIFileCID::OptionSetting>},
    {HudItemId::MONEY, goTo<&NaviHandler::OnUI_CashWarnning>, fillMoney},
    {HudItemId::BUILDINGS, toggleBuildings},
    {HudItemId::BUILD, goTo<&NaviHandler::OnUI_Building>},
    {HudItemId::PAUSE, pausePlay},
    {HudItemId::ENERGY, goTo<&NaviHandler::OnUI_APCharge>, fillEnergy},
    {HudItemId::FRIENDS, goTo<&NaviHandler::OnUI_Friend>},
    {HudItemId::CHAT, goTo<&NaviHandler::OnUI_Chat>},
    {HudItemId::BACK, goBack},
    {HudItemId::CHANNEL, Channel_UI::open, fillChannel, isInMetropolis},
    {HudItemId::MISSIONS, goTo<&NaviHandler::OnUI_MultiMatch>},
    {HudItemId::MAIL, goTo<&NaviHandler::OnUI_PostBox>},
    {HudItemId::NET_CAFE, showNetCafe},
    {HudItemId::GUILD, goTo<&NaviHandler::OnUI_GuildMenu>, nullptr, isInGuild},
    {HudItemId::GUILD_INVITATION, activate<UIFileCID::GuildInviteNotify>, nullptr, isInvited},
};

const Role* roleOf(int item) {
  const Role* const role = std::ranges::find(ROLES, item, &Role::item);
  return role == std::end(ROLES) ? nullptr : role;
}

// A row without a condition is offered at all times.
bool isOffered(const Role& role) { return !role.isOffered || role.isOffered(); }

void fill(int cid) {
  const Role* const role = roleOf(cid);
  const HudItem* const item = HudManager::INSTANCE().GetHUDItem(cid);
  // An item that the HUD does not hold at present has no screen, and then there is nothing to
  // fill.
  kv_CoreLayerUI* const screen = item ? item->HUDItemUI() : nullptr;
  if (!role || !screen) return;
  // Items without a condition are left as they are here, so a visibility set elsewhere is not
  // overwritten.
  if (role->isOffered) screen->SetVisible_NoAnim(isOffered(*role)), screen->SetEnable(isOffered(*role));
  if (role->fill) role->fill(*screen);
}

}  // namespace

HudHandler& HudHandler::INSTANCE() {
  // Made at the first call and not destroyed at exit: the reference on the heap is never deleted,
  // so no static destructor can take the handler away while something still refers to it.
  static const auto& handler = *new kv_Ref(kv_Make<HudHandler>());
  return *handler;
}

void HudHandler::listen() {
  HudManager& hud = HudManager::INSTANCE();
  hud.addEventListener<&HudHandler::OnActiveHUDItem>(kv_EventType_HUD::ACTIVE_HUD_ITEM, this);
  hud.addEventListener<&HudHandler::OnInactiveHUDItem>(kv_EventType_HUD::INACTIVE_HUD_ITEM, this);
  hud.addEventListener<&HudHandler::OnUpdateHUDItem>(kv_EventType_HUD::UPDATE_HUD_ITEM, this);
  hud.addEventListener<&HudHandler::OnFuncHUDItem>(kv_EventType_HUD::BUTTON_FUNC, this);
}

void HudHandler::leave() {
  HudManager& hud = HudManager::INSTANCE();
  // The other three listeners are not removed here. If ClearHUD reports the money item as
  // inactive, that has to reach OnInactiveHUDItem, which ends the following of the user's status.
  hud.removeEventListener<&HudHandler::OnFuncHUDItem>(kv_EventType_HUD::BUTTON_FUNC, this);  // a tap may be under way
  hud.ClearHUD();
  ItemDetailViewHelper::DestroyAll();
}

void HudHandler::OnActiveHUDItem(int cid) {
  // The money item shows name, level and both balances, which change while it stands, so it
  // listens for as long as it is active.
  if (cid == HudItemId::MONEY) followStatus(true);
  fill(cid);
}

void HudHandler::OnInactiveHUDItem(int cid) {
  if (cid == HudItemId::MONEY) followStatus(false);
}

// The end of an invitation is told only to the guild's item.
void HudHandler::OnUpdateHUDItem(int cid) {
  // An event for either guild item refills both. When the player joins a guild, for instance,
  // isInGuild turns true and isInvited false, so one item appears as the other goes.
  if (cid != HudItemId::GUILD && cid != HudItemId::GUILD_INVITATION) return fill(cid);
  fill(HudItemId::GUILD);
  fill(HudItemId::GUILD_INVITATION);
}

void HudHandler::OnFuncHUDItem(int cid) {
  const Role* const role = roleOf(cid);
  // Asked again at the tap, because the condition may have changed since the item was last filled.
  if (!role || !isOffered(*role)) return;
  // The player is stopped before the button acts, so the figure does not walk on behind what
  // opens.
  NaviHandler::INSTANCE().StopPlayer();
  role->button();
}

void HudHandler::followStatus(bool on) {
  // Adding and removing go through the same list of events below, so the two cannot drift apart
  // when an event is added.
  const auto follow = [&](const auto& event) {
    if (on) kv_UserDB::AddEventListener<&HudHandler::onStatus>(event, this);
    else kv_UserDB::RemoveEventListener<&HudHandler::onStatus>(event, this);
  };
  follow(kv_EventType_UserStatus::INITSTATUS);
  follow(kv_EventType_UserStatus::STATUS_PSERVER);
  follow(kv_EventType_UserStatus::LEVEL_UP);
}

void HudHandler::onStatus() { fill(HudItemId::MONEY); }
