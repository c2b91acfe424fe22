/*
 * Shows the prizes of a draw one by one and then all together. presentNext finds the next prize
 * that can be shown, playCutScene runs its three effects, openGoods shows its popup, and
 * confirmGoods moves on to the next, until openSummary lists them and leave returns to the store.
 * m_CurGoodsOrder is the place in the reward list that these steps share, and m_cutScene is a
 * number that outdates the calls of stopped effects. The reward and candidate lists must be filled
 * before the screen is activated, since the show begins there.
 */
#include "game/shop/billing_gacha_screen.h"

#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "effect/effect_mgr.h"
#include "engine/render_helper.h"
#include "game/fillers/buffs/coupon_popups.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/mail/gift_box_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/party/cut_in.h"
#include "game/shop/billing_store_screen.h"
#include "game/shop/cash_item_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/render_stacks.h"
#include "render/scissor.h"
#include "resource/resource_factory.h"
#include "rules/lottery.h"
#include "sound/effect_players.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/image_loadable.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"
#include "world/actors/act_helper.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;
using V = kv_ConstVars;

namespace {

constexpr int DRAW_SOUND = 196698;
constexpr RarityStars STARS{.width = 31, .step = 30, .middle = 76};

// --- The cut-scenes: three effects one after the other, by the worth of the prize ---

constexpr std::size_t STEPS = 3;
using CutScene = std::array<int, STEPS>;

// Coupons and items carry their effect class in their own row; other prizes go by grade. Grades 0
// to 2 give A, 3 gives B, 4 gives C, 5 and 6 give D. A grade outside the table gives 0.
int effectClassOf(const MissionReward& thing) {
  if (thing.coupon) return thing.coupon->m_eGachaEffect;
  if (thing.item) return thing.item->m_eGachaEffect;
  constexpr int BY_RARITY[] = {GachaEffectType::Effect_A, GachaEffectType::Effect_A, GachaEffectType::Effect_A,
                               GachaEffectType::Effect_B, GachaEffectType::Effect_C, GachaEffectType::Effect_D,
                               GachaEffectType::Effect_D};
  return thing.grade >= 0 && thing.grade < int(std::size(BY_RARITY)) ? BY_RARITY[thing.grade] : 0;
}

// Pastes the set's name into three constants: FREE_A becomes the keys ending in FREE_A_01,
// FREE_A_02 and FREE_A_03.
#define CUT_SCENE(SET)                                                                \
  {                                                                                   \
    V::BILLINGGACHA_EFF_CUTSCENE_##SET##_01, V::BILLINGGACHA_EFF_CUTSCENE_##SET##_02, \
        V::BILLINGGACHA_EFF_CUTSCENE_##SET##_03                                       \
  }

CutScene cutSceneOf(const MissionReward& thing, bool isFree) {
  const CutScene free[] = {CUT_SCENE(FREE_A), CUT_SCENE(FREE_B), CUT_SCENE(FREE_C), CUT_SCENE(FREE_D)};
  const CutScene paid[] = {CUT_SCENE(PAY_A), CUT_SCENE(PAY_B), CUT_SCENE(PAY_C), CUT_SCENE(PAY_D)};
  const int effectClass = effectClassOf(thing);
  const bool isKnown = effectClass >= GachaEffectType::Effect_A && effectClass <= GachaEffectType::Effect_D;
  // The rows must stand in the order A to D, since the distance from Effect_A is the index: C
  // takes the third. An unknown class takes the first, so there is always something to play.
  return (isFree ? free : paid)[isKnown ? effectClass - GachaEffectType::Effect_A : 0];
}

#undef CUT_SCENE

// --- The show in the popup of a prize ---

void repeatOn(kv_CoreControl* owner, int effectKey, double x = 0, double y = 0) {
  if (!owner) return;
  const kv_Matrix3D place = kv_Matrix3D::translation(x, y);
  // Repeats until its owner is stopped, which confirmGoods does for the controls used here.
  kv_EffectMgr::INST->PlayFromKey(owner, effectKey, DepthType::back, {.matrix = &place, .repeat = true});
}

void playOnStar(kv_CoreControl& group, const kv_CoreControl& star, int effectKey) {
  // The middle is reckoned in the group's coordinates and with the star's scale: a star at x 30,
  // 31 wide and at scale 1, gets its effect at 45.5. The group owns the effect, since the star
  // itself is still hidden when it starts.
  const kv_Matrix3D middle = kv_Matrix3D::translation(star.local_x() + star.width() * star.scale_x() / 2,
                                                      star.local_y() + star.height() * star.scale_y() / 2);
  kv_EffectMgr::INST->PlayFromKey(&group, effectKey, DepthType::front, {.matrix = &middle});
}

// The stars come one by one, each with its effect.
void showStars(kv_CoreControl& group, int rarity) {
  constexpr double APART = 0.75, UNTIL_SEEN = 0.5;  // seconds
  // Lays out the stars for this rarity first; the loop then passes over those it left invisible,
  // so they take up no time.
  STARS.show(group, rarity);
  const int effect = STARS.kind(rarity) == 0 ? V::BILLINGGACHA_EFF_FELLOWSTAR_01 : V::BILLINGGACHA_EFF_FELLOWSTAR_02;
  double seconds = 0;
  for (const auto& star : group.Children()) {
    if (!star->visible()) continue;
    star->setVisible(false);
    const auto play = [&group, star = star.get(), effect] { playOnStar(group, *star, effect); };
    const auto show = [star = star.get()] { star->setVisible(true); };
    // The effect leads and the star follows half a second later. The first star has its effect at
    // 0 and is seen at 0.5, the second at 0.75 and 1.25, the third at 1.5 and 2.
    kv_EventScheduleMgr::INST->RegistDuration(seconds, {star.get(), play});
    kv_EventScheduleMgr::INST->RegistDuration(seconds + UNTIL_SEEN, {star.get(), show});
    seconds += APART;
  }
}

void celebrate(const Panel& panel, const MissionReward& thing) {
  playInMiddle(panel.find("panel_bg"), V::BILLINGGACHA_EFF_CUTSCENE_04, DepthType::back, true);
  if (thing.fellow) {
    const int sounds[] = {V::BILLINGGACHA_SND_FELLOWRARIRY_01, V::BILLINGGACHA_SND_FELLOWRARIRY_02,
                          V::BILLINGGACHA_SND_FELLOWRARIRY_03};
    constexpr int JOINS = 33;  // a situation of its act
    // Two grades share a sound: 1 and 2 take the first, 3 and 4 the second, 5 and 6 the third. The
    // clamp keeps grades beyond these inside the array.
    kv_PlayerSe::Play(sounds[std::clamp((thing.grade - 1) / 2, 0, 2)]);
    repeatOn(panel.find("entity_fellow"), V::BILLINGGACHA_EFF_FELLOW);
    qd_ActHelper::PlayVoiceBySituation(thing.fellow->m_cidActCID, JOINS);
    if (auto* const stars = panel.find("group_grade")) showStars(*stars, thing.grade);
  }
  const int grades[] = {V::BILLINGGACHA_EFF_ITEMGRADE_01, V::BILLINGGACHA_EFF_ITEMGRADE_02,
                        V::BILLINGGACHA_EFF_ITEMGRADE_03, V::BILLINGGACHA_EFF_ITEMGRADE_04};
  // Item effects exist for grades 1 to 4 only; an item of another grade gets none. The effect is
  // placed at half the icon's width and its full height, so at 32, 64 for an icon of 64 by 64.
  auto* const icon = panel.find("icon_item");
  if (icon && thing.item && thing.grade >= 1 && thing.grade <= int(std::size(grades)))
    repeatOn(icon, grades[thing.grade - 1], icon->width() / 2.0, icon->height());
}

// Each change of place lets go of them.
void preloadEffects() {
  for (const int key :
       {V::BILLINGGACHA_EFF_CUTSCENE_01, V::BILLINGGACHA_EFF_CUTSCENE_02, V::BILLINGGACHA_EFF_CUTSCENE_03,
        V::BILLINGGACHA_EFF_FELLOWRARITY_01, V::BILLINGGACHA_EFF_FELLOWRARITY_02, V::BILLINGGACHA_EFF_FELLOWRARITY_03,
        V::BILLINGGACHA_EFF_FELLOW, V::BILLINGGACHA_EFF_FELLOWSTAR_01, V::BILLINGGACHA_EFF_FELLOWSTAR_02,
        V::BILLINGGACHA_EFF_ITEMGRADE_01, V::BILLINGGACHA_EFF_ITEMGRADE_02, V::BILLINGGACHA_EFF_ITEMGRADE_03,
        V::BILLINGGACHA_EFF_ITEMGRADE_04})
    kv_EffectMgr::INST->RegistFromKey(key);
}

void restoreMenu(bool isForFellowPoints) {
  // Puts back what ActivedCall cleared. The HUD depends on the place, the menu node on whether the
  // draw was paid with fellow points.
  const NaviHandler& places = NaviHandler::INSTANCE();
  if (places.IsHomeTown()) HudManager::INSTANCE().ActiveHUD(HUDCID::HomeTown_Content);
  if (places.IsMetropolis()) HudManager::INSTANCE().ActiveHUD(HUDCID::Metropolis_Content);
  const int node = isForFellowPoints ? NaviNodeId::FELLOW_POINT_LOTTERY : NaviNodeId::LOTTERY;
  NaviManager::INSTANCE().ActiveNode(node, false);
}

}  // namespace

BillingGacha_UI::BillingGacha_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { skipAll(); }}));
}

void BillingGacha_UI::InitializedCall() {
  SetFullScreen(true);
  SetUseItemDetailView();
  modeless = false;
  bind("img_bg", m_picture);
  bind("btn_skip", m_skip);
  onClick("btn_skip", [this] { skipAll(); });
}

void BillingGacha_UI::ActivedCall() {
  constexpr int MARGIN = 20;
  kv_CoreLayerUI::ActivedCall();
  HudManager::INSTANCE().ClearHUD();
  NaviManager::INSTANCE().ClearActiveNodeAll();
  preloadEffects();
  m_picture->setImage(isFreeDraw() ? V::BILLINGGACHA_RES_BG_FREE : V::BILLINGGACHA_RES_BG_PAY);
  // The button keeps 20 inside the right edge of the picture or of the screen, whichever comes
  // first. On a screen 1000 wide with a button of 100, a picture of 800 ends at 900 and puts it at
  // 780; a picture of 1400 would end at 1200, so the screen's 1000 counts and gives 880.
  m_skip->setLocal_x(std::min(width(), (width() + m_picture->width()) / 2) - m_skip->width() - MARGIN);
  m_CurGoodsOrder = 0;
  presentNext();
}

bool BillingGacha_UI::isFreeDraw() const {
  // Read from the store screen beneath. Without an awake one the draw counts as paid.
  const auto* const store = kv_AwakeScreen<BillingStore_UI>(UIFileCID::BillingStore);
  return store && (store->GetIsFellowPoint() || store->GetCurStoreType() == BillingStore_UI::E_STORE_TYPE_FREE);
}

// Nothing of it shows outside its picture, and the view round that is black.
void BillingGacha_UI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone() || !visible()) return;
  qd_RenderHelper::RenderDimmedScreen(renderer, 0xFF000000);
  // The matrix is pushed only while the clip is set up, because the picture's rectangle is in this
  // screen's coordinates. The clip itself lasts until the function returns and so covers the
  // drawing below.
  kv_MatrixStack::Push(LocalMatrix());
  const kv_PushedScissor clip(renderer, {double(m_picture->local_x()), double(m_picture->local_y()),
                                         double(m_picture->width()), double(m_picture->height())});
  kv_MatrixStack::Pop();
  if (!clip.isEmpty()) kv_CoreLayerUI::Render(renderer, args);
}

// --- One after the other ---

MissionReward BillingGacha_UI::currentThing() const {
  // Past the end it gives an empty prize, which tests as false. skipOne relies on this once all
  // prizes are done.
  if (m_CurGoodsOrder >= m_VecRewardGoodsList.size()) return {};
  const CCashItemData& won = m_VecRewardGoodsList[m_CurGoodsOrder];
  return thingOfPrize(won.m_stype, won.m_cid);
}

// Passes over prizes that thingOfPrize cannot resolve, as they have nothing to show. If none is
// left, the summary comes next.
void BillingGacha_UI::presentNext() {
  while (m_CurGoodsOrder < m_VecRewardGoodsList.size() && !currentThing()) ++m_CurGoodsOrder;
  if (m_CurGoodsOrder >= m_VecRewardGoodsList.size()) return openSummary();
  stopCutScene();
  showSkipButton(true);
  m_GachaSndActiveId = kv_PlayerSe::Play(DRAW_SOUND);
  playCutScene(0);
}

// An effect that cannot be played ends at once.
void BillingGacha_UI::playCutScene(std::size_t step) {
  if (step == STEPS) return openGoods();
  const int key = cutSceneOf(currentThing(), isFreeDraw())[step];
  // Remembers which show it belongs to. If the effect began in show 4 and a skip has made it 5,
  // its end no longer starts the next step; otherwise a second chain would run beside the popup.
  const auto goOn = [this, step, scene = m_cutScene] {
    if (scene == m_cutScene) playCutScene(step + 1);
  };
  const kv_Matrix3D middle = qd_UIHelper::middleOf(*this);
  // The keys of the free and paid sets are not among those of preloadEffects, so each is
  // registered just before it plays.
  kv_EffectMgr::INST->RegistFromKey(key);
  kv_EffectMgr::INST->PlayFromKey(this, key, DepthType::front, {.matrix = &middle, .leaving = {this, goOn}});
}

void BillingGacha_UI::stopCutScene() {
  // Counted up before the effects are stopped, since the stop may itself run their leaving call,
  // which must already be outdated.
  ++m_cutScene;
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(this);
}

void BillingGacha_UI::skipAll() {
  if (m_goods.isOpen() || m_summary.isOpen()) return;
  // A single prize still gets its popup. With several, the place is moved past the end, so the
  // remaining popups are left out and only the summary comes.
  if (m_VecRewardGoodsList.size() <= 1) return skipOne();
  kv_PlayerSe::Stop(m_GachaSndActiveId);
  stopCutScene();
  m_CurGoodsOrder = m_VecRewardGoodsList.size();
  openSummary();
}

void BillingGacha_UI::skipOne() {
  // Without a current prize there is nothing to open, as after skipAll has moved past the end. The
  // cut-scene is stopped in openGoods.
  if (m_goods.isOpen() || !currentThing()) return;
  kv_PlayerSe::Stop(m_GachaSndActiveId);
  openGoods();
}

void BillingGacha_UI::showSkipButton(bool on) {
  SetEnableUI(m_skip.get(), on);
  m_skip->SetEnable(on);
}

int BillingGacha_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  // The controls get the press first. Elsewhere than on the visible skip button, it cuts short the
  // current prize alone.
  const int answer = kv_CoreLayerUI::OnMouseDown(point, mouse);
  if (!m_skip->visible() || !m_skip->CheckIsPicked(GlobalToLocal(point), true)) skipOne();
  return answer;
}

// --- The popup of a prize ---

void BillingGacha_UI::openGoods() {
  // Ends the cut-scene before the popup comes, so that a late effect cannot open it a second time.
  stopCutScene();
  showSkipButton(false);
  m_goods = CashItemHelper::openPopup(V::BILLINGGACHA_RES_GOODSINFO, {this, [this] { confirmGoods(); }},
                                      {this, [this] { openDetails(); }});
  const auto window = m_goods.dialog();
  // Without a window nobody could confirm, so the show moves on by itself.
  if (!window) return confirmGoods();
  fillGoods(window->content());
  celebrate(&window->content(), currentThing());
}

void BillingGacha_UI::confirmGoods() {
  // Stops the repeating effects and those of the stars while their controls can still be found.
  // There is no window when openGoods came here directly.
  if (const auto window = m_goods.dialog())
    for (const char* const owner : {"entity_fellow", "group_grade", "icon_item", "panel_bg"})
      kv_EffectMgr::INST->StopOwner(&window->content().FindCustomId_Safety(owner));
  ++m_CurGoodsOrder;
  presentNext();
}

void BillingGacha_UI::fillGoods(kv_CoreLayerUI& content) const {
  const MissionReward thing = currentThing();
  const Panel panel = &content;
  panel.enable("group_fellow", thing.fellow);
  panel.enable("group_item", !thing.fellow);
  if (thing.fellow) return fillFellow(content, *thing.fellow);
  panel.text("label_item_name", localText(thing.nameTid()));
  panel.text("label_item_count", localText(TID::BILLINGGACHA_MULTIPLY) + ' ' +
                                     std::to_string(m_VecRewardGoodsList[m_CurGoodsOrder].m_nstack));
  auto& icon = content.FindCustomId_Safety<kv_ItemIcon>("icon_item");
  // Set before the coupon's picture, which then replaces category and index; the other way round
  // the item would overwrite the coupon's icon.
  icon.Set_ItemType(thing.item, 0);
  if (!thing.coupon) return;
  icon.setCategory(kv_IconCategoryName(IconType::ETC_64));
  icon.setIndex(V::COMMON_ICON_COUPON);
}

// The buttons wait for the model, whether it comes or fails.
void BillingGacha_UI::fillFellow(kv_CoreLayerUI& content, const kv_FellowNPCInfoType& row) {
  // The prize is shown as a fresh fellow at level 1, built from its table row alone, so the figure
  // does not depend on what the player owns.
  const CFellowData fellow{
      .m_FellowCID = row.m_cidKey, .m_ClassCID = row.m_cidFellow_Basic_Class, .m_sLevel = 1, .m_sClassLevel = 1};
  content.Set_UILabelText_Key("label_fellow_name", std::uint32_t(row.m_Text_Info.m_nName_TID));
  auto& figure = content.FindCustomId_Safety<kv_UIEntityRenderer>("entity_fellow");
  figure.SetTargetEntity(true, qd_UIEntityFactory::CreateFellowEntity(&fellow, nullptr, nullptr, true));
  figure.SetUpdateState(kv_UIEntityRenderer::E_STATE_PLAYING);
  kv_ResourceFactory::ReserveEvent({&content, [hold = kv_InputHold(content)]() mutable { hold.release(); }});
  qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(&content, kv_DataFactory::Class().Get(fellow.m_ClassCID), false);
}

void BillingGacha_UI::openDetails() {
  const MissionReward thing = currentThing();
  // Coupons come first because their details need only the cid. The others need a uid: with 0 the
  // player is told that there are none.
  if (thing.coupon) {
    CouponInfoPopupHelper::OpenPopup(thing.cid);
    return;
  }
  const std::uint32_t uid = m_VecRewardGoodsList[m_CurGoodsOrder].m_uid;
  if (uid == 0) return tellNoDetails();
  if (thing.fellow) ItemDetailViewHelper::ShowFellowInfo(thing.cid);
  else ItemDetailViewHelper::ShowAt({width() / 2.0, height() / 2.0}, thing.cid, uid);
}

// --- The end ---

void BillingGacha_UI::openSummary() {
  // Keeps a second call from replacing the open summary and its confirmation.
  if (m_summary.isOpen()) return;
  showSkipButton(false);
  const std::vector<GachaGoodsData> rows = wonRows();
  // A single prize has already had its popup and needs no summary. When several were won but none
  // gives a row, the screen leaves without one too.
  if (m_VecRewardGoodsList.size() > 1 && !rows.empty())
    m_summary = CashItemHelper::PopupReward(rows, {this, [this] { leave(); }});
  // Without a prize it comes here while it opens, when it cannot close yet.
  if (!m_summary.isOpen()) qd_EventHelper::DispatchEvent(0, {this, [this] { leave(); }});
}

std::vector<GachaGoodsData> BillingGacha_UI::wonRows() const {
  const int gender = kv_UserDB::UserStatusModel().Gender();
  // Summed over all candidates for this gender, so that each row's chance is reckoned against the
  // same total.
  const std::int64_t total = CalculateGachaTotalGoodsRatio(m_VecCandidateGoodsList, gender);
  std::vector<GachaGoodsData> rows;
  for (const CCashItemData& won : m_VecRewardGoodsList) {
    const auto isIt = [&](const auto& prize) {
      return prize.m_eGoodsType == won.m_stype && prizeCid(prize) == won.m_cid;
    };
    const auto prize = std::ranges::find_if(m_VecCandidateGoodsList, isIt);
    // A prize that is no candidate, or not valid for this gender, gets no row. The row points into
    // m_VecCandidateGoodsList, so that list must not change while the rows are in use.
    if (prize != m_VecCandidateGoodsList.end() && CheckValidGachaGoods(*prize, gender))
      rows.push_back({won, &*prize, prizeChance(*prize, total)});
  }
  return rows;
}

// What the mailbox had to say has waited, and the store's offers and prices may have changed.
void BillingGacha_UI::leave() {
  close();
  // Taken out before it is called, so that it runs once and the place is free again for the next
  // draw.
  std::exchange(GiftBoxHelper::FncRecvOpenPresentErrorPopup, nullptr)();
  auto* const store = kv_OpenScreen<BillingStore_UI>(UIFileCID::BillingStore);
  // The store tells which menu node to restore, so without an open one neither the menu nor the
  // lotteries are touched.
  if (!store) return;
  restoreMenu(store->GetIsFellowPoint());
  store->RequestLotteries();
}
