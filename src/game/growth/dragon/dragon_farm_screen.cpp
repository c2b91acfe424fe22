/*
 * Runs the dragon farm, where fellows are fed to the dragon until its tier is full and the tier
 * can then be raised. Materials come back from the picker through SetConsumeFellow, which
 * refreshes the price, the forecast and the button. A confirmed feeding goes through feed, and its
 * answer comes from the hooks to OnRecvPromote, which opens the cut-in; the result popup ends the
 * round with EndPromote. Raising a tier goes through raiseTier and ends in a celebration. Both
 * requests share SOCKET_DRAGON_INFO::E_PROMOTO_STATE with the hooks, which tells them how to read
 * an answer.
 */
#include "game/growth/dragon/dragon_farm_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "effect/effect_mgr.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/dragon_tier_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/growth/dragon/dragon_farm_cut_screens.h"
#include "game/growth/slot_picker.h"
#include "game/scenes/popup_helper.h"
#include "player/buff_models.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "rules/dragon_growth.h"
#include "rules/fellow_growth.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"
#include "ui/lists/page_controller.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

// A level above the tier's highest counts as full, too.
bool isFull(const DragonGrowth& dragon) { return dragon.level >= dragonMaxLevel(dragon.tier); }

// Whether the player has so much of it: "{#1 3 #}/5".
std::string countText(int held, int needed) {
  const std::string count = std::to_string(held);
  // Only a shortage is marked: 3 held of 5 gives "{#13#}/5", while 5 of 5 gives "5/5".
  return (held < needed ? "{#1" + count + "#}" : count) + '/' + std::to_string(needed);
}

}  // namespace

DragonFarm_UI::DragonFarm_UI() : m_slots(V::DRAGONFARM_CONSUME_FELLOW_MAX) {}

void DragonFarm_UI::dispose() {
  // The marks exist only after InitializedCall, so a screen disposed before that has none.
  if (m_skillMarks) m_skillMarks->dispose();
  GrowthScreen::dispose();
}

void DragonFarm_UI::InitializedCall() {
  GrowthScreen::InitializedCall();
  // The pages must be added in the order of the enum Page, since showPage and showPanel compare
  // their index with PROMOTE.
  m_pages.add(*this, "btn_tab_promote", "group_dragonview_promote");
  m_pages.add(*this, "btn_tab_basicinfo", "group_basicinfo");
  m_pages.add(*this, "btn_tab_skillinfo", "group_skillinfo");
  m_pages.onTap = [this](int page) { showPage(page); };
  bind("list_consume_fellow", m_fellows);
  m_fellows->setItemRendererClass<DragonFarm_Consume_Fellow_Tile>();
  m_skillMarks = pageThroughSkills(FindCustomId_Safety<kv_ListControl>("list_skill"));
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
  onClick("btn_tierupconfirm", [this] { OnClickBtnTierUpConfirm(); });
  onClick("btn_dragonTierupDetailInfo", [] {
    if (kv_CoreLayerUI* const content =
            InfoPopup().open(V::DRAGON_TIERUP_DETAILINFO_POPUP, nullptr, kv_PopupManager::E_POPUP_STYLE03))
      SetDragonTierUpDetailInfo(content);
  });
  // The id is read at the click, not now: isCanPromoteTierUp changes it with the dragon's tier.
  onClick("icon_materialitem",
          [this] { ItemDetailViewHelper::Show(&FindCustomId_Safety("icon_materialitem"), m_nRequireItemCID); });
}

void DragonFarm_UI::ActivedCall() {
  GrowthScreen::ActivedCall();
  // A newly opened farm starts with empty slots, whatever was chosen before it closed.
  m_slots = MaterialSlots(V::DRAGONFARM_CONSUME_FELLOW_MAX);
  showPage(PROMOTE);
  redraw();
}

void DragonFarm_UI::redraw() {
  showBuffTitle(*this, kv_BuffModel::DRAGON_FARM, kv_ConstTIDs::DRAGONFARM_BUFF);
  // Comes first because it may turn a dragon of tier 0 into one of tier 1 and level 1, which the
  // steps below then read.
  CheckPromoteDragonTierAndDragonUp();
  UpdateDragonView();
  UpdateConsumeFellow();
  SetDragonFullStatInfo(this);
}

// --- What it shows ---

void DragonFarm_UI::showPage(int page) {
  m_pages.show(page);
  SetEnableUI(&FindCustomId_Safety("group_dragonview_info"), page != PROMOTE);
  // The panels depend on the shown page, so this has to follow m_pages.show.
  CheckPromoteDragonTierAndDragonUp();
}

// Picks one of three states. Below the tier's highest level the dragon can be fed; at that level
// it can rise if its tier is below DRAGONFARM_DRAGON_MAX_TIER, and otherwise it is finished. With
// a highest tier of 5, a full dragon of tier 4 gets DRAGON_TIER_UP and one of tier 5 gets
// DRAGON_TIER_MAX.
void DragonFarm_UI::CheckPromoteDragonTierAndDragonUp() {
  // A player whose dragon has never been fed.
  if (kv_UserDB::UserStatusModel().DragonTier() == 0)
    kv_UserDB::UserStatusModel().UpdateDragonLevelUp({.m_sTier = 1, .m_sLevel = 1});
  const DragonGrowth dragon = playerDragon();
  if (!isFull(dragon)) showPanel(DRAGON_LEVEL_UP);
  else showPanel(dragon.tier < V::DRAGONFARM_DRAGON_MAX_TIER ? DRAGON_TIER_UP : DRAGON_TIER_MAX);
}

// Switches between the groups for feeding and for a full tier. The two promote groups also need
// the PROMOTE page, while the others follow the state alone. For a full tier it goes on to fill in
// the stats, the message, the button and the shine on the banner.
void DragonFarm_UI::showPanel(int state) {
  const Panel panel = this;
  const bool isPromoting = m_pages.shown() == PROMOTE, isFed = state == DRAGON_LEVEL_UP,
             canRise = state == DRAGON_TIER_UP;
  panel.enable("group_promote", isPromoting && isFed);
  panel.enable("group_promotetierup", isPromoting && !isFed);
  panel.enable("group_origindragonstat", isFed);
  panel.enable("group_tierupstat", !isFed);
  panel.enable("group_tierupmaterial", canRise);
  panel.enable("btn_dragonTierupDetailInfo", canRise);
  panel.enable("tierup_font", canRise);
  panel.show("label_tierup_guide_centermessage", state == DRAGON_TIER_MAX);
  // The shine belongs to a dragon that can rise, so it ends in both other states.
  if (kv_EffectMgr::INST && !canRise) kv_EffectMgr::INST->Stop(m_shineEffect);
  if (isFed) return;
  SetDragonTierUpGroupInfo(this, state);
  SetDragonTierUpStatGroupVisible(this);
  if (state == DRAGON_TIER_MAX) SetDragonTierUpCenterLabelPostion(this, true);
  // The call also fills in the material and the price, so it is needed for more than its result.
  // At the last tier it is skipped, as there is nothing left to pay for.
  const bool isPayable = canRise && isCanPromoteTierUp();
  FindCustomId_Safety("btn_tierupconfirm").SetEnable(isPayable);
  panel.text("label_tierup_guide_titlemessage",
             localText(isPayable ? V::DRAGON_TIERUP_CAN_MESSAGE : V::DRAGON_TIERUP_CANT_MESSAGE));
  // This runs at every redraw and page change, and the effect repeats by itself. Without the check
  // for a living one, they would pile up on the banner.
  if (canRise && kv_EffectMgr::INST && !kv_EffectMgr::INST->IsExist(m_shineEffect)) {
    constexpr int SHINE = 6131;
    kv_CoreControl& banner = FindCustomId_Safety("tierup_font");
    // The place is relative to the banner: at 200 by 80 the effect sits at 90, 60.
    const kv_Matrix3D below = kv_Matrix3D::translation(banner.width() * 0.45, banner.height() * 0.75, 1);
    m_shineEffect =
        kv_EffectMgr::INST->PlayFromKey(&banner, SHINE, DepthType::back, {.matrix = &below, .repeat = true});
  }
}

// Shows the dragon as it is, next to the level it would reach with the present slots. It has to
// run again whenever the slots or the dragon change.
void DragonFarm_UI::UpdateDragonView() {
  const int addExp = CalculateExpectDragonEXP(m_slots.fellows()), level = playerDragon().level;
  const Panel dragon(this, "dragon_");
  SetDragonInfo(dragon);
  SetDragonInfoEx(this);
  SetDragonExpInfo(dragon, addExp);
  SetPromoteComparisonInfo(dragon, level, CheckDragonLevel(playerDragon(), addExp));
  SetDragonSkillInfo(this);
}

void DragonFarm_UI::UpdateExpect() {
  const int addExp = CalculateExpectDragonEXP(m_slots.fellows());
  SetDragonExpInfo(this, addExp);
  SetPromoteExpectInfo(this, addExp);
  const Panel panel = this;
  // The gain and the hint to choose somebody take turns, so exactly one of them is enabled.
  panel.enable("group_exp_add_info", !m_slots.isEmpty());
  panel.enable("label_exp_add_guide", m_slots.isEmpty());
}

void DragonFarm_UI::UpdateConsumeFellow() {
  const DragonGrowth dragon = playerDragon();
  // Passed to canTakeMore to say which fellows matter for a free slot: here those that have
  // reached their base level limit, the opposite of the condition for a combine target.
  const auto isGrownUp = [](const CFellowData& fellow) { return !isBelowBaseLevelLimit(fellow); };
  m_fellows->DataProvider().Set(materialRows(m_slots, !isFull(dragon) && m_slots.canTakeMore(isGrownUp)));

  // From the beginning of the level, whatever the dragon has gathered in it.
  const std::int64_t fedTotal =
      std::int64_t(dragonLevelTotal(dragon.level - 1)) + CalculateExpectDragonEXP(m_slots.fellows());
  const auto cost = isFull(dragon) ? std::nullopt : feedingCost(CalculateDragonLevel(dragon.tier, fedTotal));
  showMoneyNeeded(*this, cost.value_or(0), !m_slots.isEmpty());
  FindCustomId_Safety("btn_confirm").SetEnable(IsCanPromote());
  UpdateExpect();
}

// --- Feeding ---

void DragonFarm_UI::OpenConsumeFellow(int slot) {
  // The choice comes back through SetConsumeFellow.
  openSlotPicker(UIFileCID::DragonFarm_Consume, {.slots = m_slots, .current = slot});
}

void DragonFarm_UI::SetConsumeFellow(const MaterialSlots& chosen) {
  m_slots = chosen;
  UpdateConsumeFellow();
  UpdateDragonView();
}

bool DragonFarm_UI::IsCanPromote() const {
  const DragonGrowth dragon = playerDragon();
  const auto cost = feedingCost(dragon.level);
  // The cost is tested before it is read, because a level may have no price.
  return !isFull(dragon) && !m_slots.isEmpty() && cost && kv_UserDB::UserStatusModel().Brem() >= *cost;
}

void DragonFarm_UI::OnClickBtnConfirm() {
  if (IsCanPromote())
    confirmUsingUp(m_slots, kv_ConstTIDs::DRAGONCOMBINE_MESSAGE, kv_ConstTIDs::DRAGONFARM_CONSUME_WARNING_01,
                   {this, [this] { feed(); }});
}

void DragonFarm_UI::feed() {
  // The question may have stood open for a while, so the conditions are asked again before
  // anything is sent.
  if (!IsActivated() || !IsCanPromote()) return;
  // Noted before sending: when the answer reaches this screen, the status model already holds the
  // new values, and the cut-in needs the old ones to show the gain.
  m_OrgExp = int(playerDragon().total()), m_OrgLevel = playerDragon().level;
  m_isExpectBigSuccess = isBigSuccessExpected(feedingSuccessRatio(m_slots.fellows()));
  // Set before the request goes out, so that its answer is taken for a feeding and not for a tier
  // rise.
  SOCKET_DRAGON_INFO::E_PROMOTO_STATE = SOCKET_DRAGON_INFO::LEVEL_UP;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_DRAGON_LEVEL_UP_REQ{m_slots.request()});
}

void DragonFarm_UI::OnRecvPromote(const CPacket_DRAGON_LEVEL_UP_RES& answer) {
  // Without a wait under way there is no feeding to show, and the noted values would be stale.
  if (!endWait()) return;
  const DragonFeeding fed{.exp = m_OrgExp,
                          .level = m_OrgLevel,
                          .isExpectBigSuccess = m_isExpectBigSuccess,
                          .isBigSuccess = answer.m_bbBonusExp};
  kv_UIMgr::INST->ckey_active<DragonFarm_Cut_UI>(UIFileCID::DragonFarm_Cut, this,
                                                 [fed](DragonFarm_Cut_UI& cut) { cut.StartCut(fed); });
  // The feeding may have filled the tier, in which case the panels change to the tier rise.
  CheckPromoteDragonTierAndDragonUp();
}

void DragonFarm_UI::EndPromote() {
  // The fellows in the slots have been used up and must not be offered again.
  m_slots = MaterialSlots(V::DRAGONFARM_CONSUME_FELLOW_MAX);
  UpdateDragonView();
  UpdateConsumeFellow();
}

// --- The next tier ---

bool DragonFarm_UI::isCanPromoteTierUp() {
  // A tier without a cost cannot be raised; the material and price then stay as they were.
  const auto cost = dragonTierUpCost(playerDragon().tier);
  if (!cost) return false;
  // The panel has room for one material and shows the first, so a cost must list at least one. The
  // decision at the end is left to isPayable, which looks up what is held through the same
  // function.
  const auto& [itemCid, needed] = cost->items.at(0);
  const auto held = [](int cid) { return kv_UserDB::ItemModel().GetItemStackCount(cid); };
  const Panel panel = this;
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  // Set to 0 for an unknown item, so that the icon's click does not refer to the material of a
  // former tier.
  m_nRequireItemCID = item ? itemCid : 0;
  if (item) panel.icon("icon_materialitem", item->m_eIconType, item->m_nIconIndex);
  panel.enable("icon_materialitem", item);
  panel.text("label_requireItemCount", item ? countText(held(itemCid), needed) : "");
  // The tag tells whether the money is enough: a price of 5000 becomes "{#05000#}" when it is, and
  // "{#15000#}" when it is not.
  const bool isRich = kv_UserDB::UserStatusModel().Brem() >= cost->brem;
  panel.text("label_dragontierup_requirebrem", (isRich ? "{#0" : "{#1") + std::to_string(cost->brem) + "#}");
  return cost->isPayable(kv_UserDB::UserStatusModel().Brem(), held);
}

void DragonFarm_UI::OnClickBtnTierUpConfirm() {
  // While an earlier request is still locked, a second click does not even open the question.
  const bool isUnderWay = kv_NetSendLocker::INST().IsLock<CPacket_DRAGON_TIER_UPGRADE_REQ>();
  if (!isUnderWay && isCanPromoteTierUp())
    PopupHelper::confirm(localText(kv_ConstTIDs::DRAGONTIERUP_MESSAGE), {this, [this] { raiseTier(); }});
}

void DragonFarm_UI::raiseTier() {
  if (!IsActivated() || !isFull(playerDragon()) || !isCanPromoteTierUp()) return;
  // The state changes only if the request was sent. Otherwise the answer to a later feeding would
  // be read as a tier rise.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_DRAGON_TIER_UPGRADE_REQ{}))
    SOCKET_DRAGON_INFO::E_PROMOTO_STATE = SOCKET_DRAGON_INFO::TIER_UP;
}

void DragonFarm_UI::RecvSucessTierUp() {
  // The celebration is left out when the player has already moved away from the farm.
  if (IsActivated()) kv_UIMgr::INST->ckey_active(UIFileCID::DragonTierUpSucessEffect);
}
