/*
 * Plays the sequence that counts up the money and the bonus, brings in a treasure box and may open
 * a popup for a special reward. The Recv and Set methods just store data, and RunPhase() draws it
 * as the phases advance. Each phase does its one-time work when a step begins and hands over to
 * the next when a step ends. Setting m_bSkip cuts the sequence short through skip(), which shows
 * the final amounts and the button.
 */
#include "game/results/pages/money_page.h"

#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/fillers/figures/dummy_entity.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/results/pages/special_reward.h"
#include "ui/controls/entity_renderer.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"
#include "world/states/core_fsm_mgr.h"

using V = kv_ConstVars;

namespace {

constexpr double BOX_SECONDS = 1.5, POPUP_SECONDS = 0.3, BUTTON_SECONDS = 0.5;

// May return null, which the methods that show or animate the models check for.
kv_Ref<UI_DummyEntity> makeThing(const std::string& path) {
  const auto thing = kv_MakeEntity<UI_DummyEntity>(0, 0, 0, 0, 0, 0, "");
  if (thing) thing->Load(path);
  return thing;
}

// A model for which IsInBoth() already holds is left alone, so repeated calls do not restart its
// animation.
void change(UI_DummyEntity* model, int state) {
  if (model && !model->FSM()->IsInBoth(state)) model->FSM()->TryChangeState(state);
}

void showIn(kv_UIEntityRenderer& renderer, bool show) {
  renderer.setVisible(show);
  renderer.SetUpdateState(show ? kv_UIEntityRenderer::E_STATE_PLAYING : kv_UIEntityRenderer::E_STATE_STOP);
}

// Large sums count longer, with a floor of half a second: 1000 gives 0.5 seconds, as 0.2 is too
// little, and 10000 gives 2.
double countingSeconds(int money) { return std::max(money * 0.0002, 0.5); }

}  // namespace

void MissionRewardResult_Money::InitializedCall() {
  MoneyResultPage::InitializedCall();
  bind("entity_money", m_merMoney);
  bind("entity_treasurebox0", m_TreasureBoxRenderer);
  // File numbers start at 1, so the model at index 0 comes from the file numbered 1.
  for (int i = 0; i < MONEY_MODEL_MAX; ++i)
    m_lstMoney[std::size_t(i)] =
        makeThing(fmt::format("{}{}.bin.xml", V::MISSIONREWARDRESULTMONEY_MONEY_BUNDLE, i + 1));
  m_TreasureBoxModel = makeThing(V::MISSIONREWARDRESULTMONEY_GACHA_BOX);
  m_merMoney->SetTargetEntity(false, m_lstMoney.front());
  m_TreasureBoxRenderer->SetTargetEntity(false, m_TreasureBoxModel);
  m_specialItemUI = kv_UIMgr::INST->CreateUI_Immediately<SpecialReward>(SpecialReward::PATH, UILayerGroup::TOP);
  // Needs the renderers bound above, which it uses without a test.
  InitUI();
  for (const int effect : {V::MISSIONRWDRESULTMONEY_EFF_TITLE, V::MISSIONRWDRESULTMONEY_EFF_GACHA_APPEAR,
                           V::MISSIONRWDRESULTMONEY_EFF_GACHA_STAND})
    kv_EffectMgr::INST->RegistFromKey(effect);
}

void MissionRewardResult_Money::dispose() {
  ItemDetailViewHelper::Hide();
  // Each member is emptied before its model is disposed of, so code that runs meanwhile finds null
  // and not a dying model.
  for (auto& model : m_lstMoney)
    if (const auto gone = std::exchange(model, nullptr)) gone->dispose();
  if (const auto gone = std::exchange(m_TreasureBoxModel, nullptr)) gone->dispose();
  kv_DestroyOwned(m_specialItemUI);
  MoneyResultPage::dispose();
}

// Nothing is drawn here. The counting time is worked out when PHASE_INTRO ends, so the amounts
// must be in by then.
void MissionRewardResult_Money::RecvMissionRewardMoney(int money, int bonusMoney, int rewardType) {
  m_nMoney = money, m_nBonusMoney = bonusMoney, m_nMoneyEffect = rewardType;
}

void MissionRewardResult_Money::SetSpecialItemData(const MissionRewardSlots& base) {
  if (m_specialItemUI && !m_specialItemUI->IsGone()) m_specialItemUI->SetSpecialItem(base);
}

// --- The sequence ---

void MissionRewardResult_Money::RunPhase(const PhaseStep& step) {
  // Does nothing until the step ends, so each case can call it on every step.
  const auto next = [&](Phase phase, double seconds) {
    if (step.ends) m_PhaseMgr.SET_PHASE(phase, seconds);
  };
  // Relies on the order of the Phase values. On a step that ends, the normal change goes ahead and
  // the skip takes effect in the next phase. A skip set during the intro waits for the money
  // phase.
  if (m_bSkip && !step.ends && step.phase >= PHASE_SHOW_MONEY && step.phase < PHASE_SHOW_CONFIRM_BTN)
    return skip(step.phase);
  switch (step.phase) {
    case PHASE_INIT:
      InitUI();
      return next(PHASE_INTRO, 0);
    case PHASE_INTRO:
      playTitle(V::MISSIONRWDRESULTMONEY_EFF_TITLE);
      return next(PHASE_SHOW_MONEY, countingSeconds(m_nMoney));
    case PHASE_SHOW_MONEY:
      if (step.begins) ShowMoneyEffect(m_nMoneyEffect);
      // With 2000 and a rate of 0.5 this shows +1000. The bonus of 0 keeps the bonus labels hidden
      // until the next phase.
      ShowRewardMoney(true, int(m_nMoney * step.rate), 0);
      return next(PHASE_SHOW_BONUSMONEY, countingSeconds(m_nMoney));
    case PHASE_SHOW_BONUSMONEY:
      ShowRewardMoney(true, m_nMoney, int(m_nBonusMoney * step.rate));
      return next(PHASE_SHOW_TREASUREBOX_APPEAR, BOX_SECONDS);
    case PHASE_SHOW_TREASUREBOX_APPEAR:
      if (step.begins) ShowTreasureBox(true);
      return next(PHASE_SHOW_TREASUREBOX_OPEN, BOX_SECONDS);
    case PHASE_SHOW_TREASUREBOX_OPEN:
      if (step.begins) showWaitingBox();
      // Asked on every step, but the answer counts on the last one, so a reward set while the box
      // stands there is still shown.
      return hasSpecialReward() ? next(PHASE_SHOW_SPECIALITEM, POPUP_SECONDS)
                                : next(PHASE_SHOW_CONFIRM_BTN, BUTTON_SECONDS);
    case PHASE_SHOW_SPECIALITEM:
      if (step.begins) showSpecialReward();
      return next(PHASE_SHOW_CONFIRM_BTN, BUTTON_SECONDS);
    case PHASE_SHOW_CONFIRM_BTN:
      if (step.begins) ShowConfirmBtn(true);
      return next(PHASE_FINISH, 0);
    default:
      return;
  }
}

// The stages that were not reached are left out. A box that is there settles.
void MissionRewardResult_Money::skip(int phase) {
  ShowRewardMoney(true, m_nMoney, m_nBonusMoney);
  ShowMoneyEffect(m_nMoneyEffect, true);
  // In the appearing phase itself the box is left to finish its entrance.
  if (phase > PHASE_SHOW_TREASUREBOX_APPEAR) change(m_TreasureBoxModel.get(), kv_FsmType::IDLE);
  ShowConfirmBtn(true);
  // RunPhase() does nothing in this phase, so the sequence ends here, and a popup that was not
  // reached stays closed.
  m_PhaseMgr.SET_PHASE(PHASE_FINISH, 0);
}

// --- What it shows ---

void MissionRewardResult_Money::InitUI() {
  // Otherwise a skip from an earlier run would cut the next one short.
  m_bSkip = false;
  ShowRewardMoney(false, 0, 0);
  // An index of -1 matches no model, so all are hidden and the renderer stops.
  ShowMoneyEffect(-1);
  ShowTreasureBox(false);
  ShowConfirmBtn(false);
}

void MissionRewardResult_Money::ShowRewardMoney(bool show, int money, int bonus) {
  Set_UIControlVisible("reward_money_wnd", show);
  // The format always writes the sign, so 1500 reads "+1500" and 0 reads "+0".
  Set_UILabelText("txt_reward_money_value", fmt::format("{:+}", money));
  Set_UILabelText("txt_reward_money_bonus_value", fmt::format("{:+}", bonus));
  for (const char* const id : {"txt_bonus", "txt_reward_money_bonus_value"}) Set_UIControlVisible(id, bonus != 0);
}

void MissionRewardResult_Money::ShowMoneyEffect(int index, bool idle) {
  showIn(*m_merMoney, index >= 0 && index < MONEY_MODEL_MAX);
  for (int i = 0; i < MONEY_MODEL_MAX; ++i) {
    const auto& model = m_lstMoney[std::size_t(i)];
    if (!model) continue;
    model->setVisible(i == index);
    if (i != index) continue;
    // All money models share one renderer, so it has to be pointed at the chosen one.
    m_merMoney->SetTargetEntity(false, model);
    if (idle) change(model.get(), kv_FsmType::IDLE);
    else model->FSM()->TryChangeState(kv_FsmType::APPEAR);
  }
}

// Once hidden it stands at the beginning of its entrance.
void MissionRewardResult_Money::ShowTreasureBox(bool show) {
  // Ends the repeating effect that showWaitingBox() may have left on this renderer.
  kv_EffectMgr::INST->StopOwner(m_TreasureBoxRenderer.get());
  if (m_TreasureBoxModel) m_TreasureBoxModel->setVisible(show);
  showIn(*m_TreasureBoxRenderer, show);
  change(m_TreasureBoxModel.get(), kv_FsmType::APPEAR);
  if (show)
    kv_EffectMgr::INST->PlayFromKey(m_TreasureBoxRenderer.get(), V::MISSIONRWDRESULTMONEY_EFF_GACHA_APPEAR,
                                    DepthType::front);
}

void MissionRewardResult_Money::showWaitingBox() {
  kv_EffectMgr::INST->StopOwner(m_TreasureBoxRenderer.get());
  kv_EffectMgr::INST->PlayFromKey(m_TreasureBoxRenderer.get(), V::MISSIONRWDRESULTMONEY_EFF_GACHA_STAND,
                                  DepthType::front, {.repeat = true});
}

// The pointer is tested first, as the popup may never have been made or may be gone. One that is
// already open does not count, so it is not opened twice.
bool MissionRewardResult_Money::hasSpecialReward() const {
  return m_specialItemUI && !m_specialItemUI->IsGone() && m_specialItemUI->m_bIsSpecialReward &&
         !m_specialItemUI->IsActivated();
}

// Uses the popup without a test, because RunPhase() moves to this phase only after
// hasSpecialReward() has said yes.
void MissionRewardResult_Money::showSpecialReward() { kv_UIMgr::INST->Active(m_specialItemUI->GetID()); }
