/*
 * Shows one reward as an icon over a repeating glow, and fades itself out on a click or the back
 * key. SetSpecialItem only fills the icon and the flag; opening the popup is a separate step. The
 * glow starts on activation and stops on deactivation, if the layout has a group for it.
 */
#include "game/results/pages/special_reward.h"

#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_reward.h"

void SpecialReward::dispose() {
  // A running fade refers to this popup in its callback, so it is stopped before the base is
  // disposed.
  if (const auto tween = std::exchange(m_tweenClose, nullptr)) tween->dispose();
  kv_CoreLayerUI::dispose();
}

void SpecialReward::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("itemicon_special_rwd", m_itemicon_special_rwd);
  bindOptional("eff_empty_grp", m_grpEff);
  SetEventFormHandler(kv_EventType_UIEvent::CLICK, {this, [this] { fadeOut(); }});
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { fadeOut(); }}));
}

void SpecialReward::SetSpecialItem(const MissionRewardSlots& base) {
  constexpr std::size_t PLACE = 5;
  // Clearing first means that a short list or an unknown reward leaves no icon from an earlier
  // mission.
  ClearSpecialReward();
  if (base.size() <= PLACE) return;
  const MissionReward reward = MissionReward::find(base[PLACE].m_sRewardCategoryType, base[PLACE].m_cidReward);
  if (!reward) return;
  m_bIsSpecialReward = true;
  m_itemicon_special_rwd->setCategory(reward.iconCategory());
  m_itemicon_special_rwd->setIndex(reward.iconIndex);
}

void SpecialReward::ClearSpecialReward() {
  m_bIsSpecialReward = false;
  m_itemicon_special_rwd->Set_ItemType(nullptr, 0);
}

void SpecialReward::ActivatingCall() {
  constexpr double SLOWEST = 0;  // the manager raises it to its floor
  const kv_Matrix3D middle = kv_Matrix3D::translation(10, 10);
  if (m_grpEff)
    kv_EffectMgr::INST->PlayFromKey(m_grpEff.get(), kv_ConstVars::STORECRAFTRESULT_EFFECT_ID, DepthType::front,
                                    {.matrix = &middle, .repeat = true, .timeScale = SLOWEST});
}

void SpecialReward::DeActivedCall() {
  if (m_grpEff && kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(m_grpEff.get());
  kv_CoreLayerUI::DeActivedCall();
}

void SpecialReward::fadeOut() {
  // The tween doubles as the sign that a fade is under way, so further taps do not restart it.
  if (m_tweenClose) return;
  m_tweenClose = kv_Make<kv_Tween>(0.5);
  m_tweenClose->animate<&SpecialReward::alpha, &SpecialReward::setAlpha>(this, 0);
  m_tweenClose->onComplete = {this, [this] {
                                m_tweenClose = nullptr;
                                close();
                                // Without this the popup would still be transparent when it is
                                // opened again.
                                setAlpha(1);
                              }};
  kv_Juggler::INST->add(m_tweenClose);
}
