/*
 * Fills and refreshes the status panel of a row: portrait, hit points, state effect marks, user
 * number and name. InitCharStaus loads the layout, binds the controls and draws everything once;
 * the same drawing methods then serve later refreshes. Texts about dying or reviving go through
 * showLater, which keeps a single pending call. When the field passes to a partner, followTurn
 * drops the listeners and runs InitSkillButtonMulti again on the panel already loaded.
 */
#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/tables/combat/state_effect_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/players/net_player.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/skills/skill_records.h"
#include "game/battle/hud/skill_button.h"
#include "game/battle/hud/skill_button_group.h"
#include "game/places/step_core_running.h"
#include "resource/icon_factory.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

// The status panel of a row of skill buttons.

namespace {

// Keeps the bar's share above zero, so 0 of 200 hit points is drawn at 1e-8.
constexpr double EMPTY_BAR = 1e-8;
constexpr int REVIVAL_EFFECT = 6106;
// showLater takes this as a request for the hit points, so no real text id passed there may be 0.
constexpr int HIT_POINTS = 0;  // in place of a text's id

}  // namespace

void SkillButtonGroup::InitializedCall() {
  inputenable = false;
  SetBackKey(std::nullopt);
}

void SkillButtonGroup::InitCharStaus(const kv_Content& status) {
  const auto owner = m_pOwner.lock();
  if (!owner) return;
  // Empty content skips the loading and keeps the controls already in the row; followTurn relies
  // on this.
  if (status) Deserialize(status, 0, "reserved://hud_charstatus");
  inputenable = false;

  bindOptional("label_hp", m_hpLabel);
  bindOptional("char_snapshot", m_portrait);
  // Label and portrait are both required: without either, the marks and the first drawing are
  // skipped too. The bar may be absent.
  if (!m_hpLabel || !m_portrait) return;
  m_hpLabel->SetInputEnable(false);
  m_portrait->SetInputEnable(false);
  bindOptional("img_hp", m_hpBar);
  m_stateMarks.find(*this, "group_buff0", kv_ConstVars::SKLBTNGROUP_MAX_BUFF, kv_ConstVars::SKLBTNGROUP_INDEX_BUFFICON,
                    kv_ConstVars::SKLBTNGROUP_INDEX_LABEL);

  const auto show = [this](std::string_view id, bool visible) {
    if (kv_CoreControl* const control = FindCustomId(id)) control->SetVisible_NoAnim(visible);
  };
  // Hidden first, because InitMultiAbout shows it again among several users.
  show("group_char_num", false);
  if (isMultiMode()) InitMultiAbout();
  show("img_player_bg", dynamic_cast<Net_Player*>(owner.get()) != nullptr);
  showPortrait(*owner);
  OnUpdateStatusHP();
  RefreshStateEffect();
}

void SkillButtonGroup::showPortrait(Actor_CoreEntity& owner) {
  // Users bring their own snapshot and fellows get the icon of their CID; for other actors the
  // portrait is left as it is.
  if (const auto* const user = dynamic_cast<Net_User*>(&owner)) onUpdateSnapshot(user->Snapshot());
  else if (owner.EType() == EntityType::FELLOW)
    onUpdateSnapshot(kv_IconFactory::GetIconAtlas(IconType::FELLOW, owner.CID()).get());
}

void SkillButtonGroup::onUpdateSnapshot(kv_Ref<kv_IRenderableObject> face) {
  if (m_portrait && !IsGone()) m_portrait->setExternal_object(face.get());
}

// --- Hit points ---

void SkillButtonGroup::OnUpdateStatusHP() {
  if (const auto owner = m_pOwner.lock()) showHitPoints(*owner, m_hpLabel.get(), m_hpBar.get());
}

void SkillButtonGroup::showHitPoints(const Actor_CoreEntity& actor, kv_TextLabel* label, kv_ImageMaterial* bar) {
  const int hp = actor.Stats().GetInt(kv_EStatsBasic::HP), most = actor.Stats().GetInt(kv_EStatsBasic::MAXHP);
  if (label) label->setText(std::to_string(hp) + "/" + std::to_string(most));
  // 50 of 200 draws a quarter of the bar. Hit points above the maximum give a full bar while the
  // text keeps the real figure, and a maximum of 0 is caught before the division.
  if (bar) bar->SetUVOffsetRate(0, 0, most > 0 ? std::clamp(double(hp) / most, EMPTY_BAR, 1.0) : EMPTY_BAR, 1);
}

// --- State effects ---

void SkillButtonGroup::RefreshStateEffect() {
  const Actor_CoreEntity* const owner = Owner();
  if (!owner) return;
  owner->SkillManager().GetStateEffectList(m_states, kv_ConstVars::SKLBTNGROUP_MAX_BUFF);
  // Ascending by beginning, so the marks run from the oldest effect to the newest.
  std::ranges::sort(m_states, {}, &kv_StateEffectHandle::beginning);
  m_stateMarks.clear();
  for (const kv_StateEffectHandle* const state : m_states)
    m_stateMarks.add(*state, state->GetEffect().GetStateEffectGroup().m_Stack_Available);
}

// --- Among several users ---

void SkillButtonGroup::InitSkillButtonMulti(Actor_CoreEntity* owner, const kv_Content& status) {
  m_isMultiUser = true;
  setOwner(owner);
  // With a class type of 0 the row has its owner, but hears nothing and builds no panel.
  if (!owner || owner->Stats().GetInt(kv_EStatsBasic::CLASS_TYPE) == 0) return;
  hearSkills(*owner);
  hearOwner(*owner);
  hearStateEffects();
  if (!runningMission()) return;
  hearTargetsEnd(isMultiMode());
  InitCharStaus(status);
}

void SkillButtonGroup::InitMultiAbout() {
  bindOptional("char_name_box", m_nameBox);
  bindOptional("label_char_number", m_numberLabel);
  bindOptional("label_name", m_nameLabel);
  if (m_nameBox) m_nameBox->SetVisible_NoAnim(false);
  if (kv_CoreControl* const number = FindCustomId("group_char_num")) number->SetVisible_NoAnim(true);
}

void SkillButtonGroup::SetUserNumber(int number) {
  const std::string digits = std::to_string(number);
  // The number goes in twice, so 3 gives "{#33P#}".
  if (m_numberLabel) m_numberLabel->setText("{#" + digits + digits + "P#}");
}

std::string SkillButtonGroup::GetUserNumber() const { return m_numberLabel ? m_numberLabel->text() : "1"; }

void SkillButtonGroup::copyUserNumber(const SkillButtonGroup& other) {
  if (m_numberLabel && other.m_numberLabel) m_numberLabel->setText(other.m_numberLabel->text());
}

void SkillButtonGroup::ViewOtherName(std::string_view name) {
  if (m_nameBox) m_nameBox->SetVisible_NoAnim(true);
  std::string line(name);
  // Takes out at most one of each, so "abc\r\n" becomes "abc".
  for (const char lineBreak : {'\r', '\n'})
    if (const std::size_t at = line.find(lineBreak); at != std::string::npos) line.erase(at, 1);
  if (m_nameLabel) m_nameLabel->setText(kv_TextMarkup::plain(line));
}

void SkillButtonGroup::DieMultiView(bool isDead) {
  showLater(1000, isDead ? kv_ConstTIDs::SKILLBUTTONGROUP_CANT_FIGHT : HIT_POINTS);
}

void SkillButtonGroup::DieLabelState(bool isBeingRevived) {
  showLater(500, isBeingRevived ? kv_ConstTIDs::SKILLBUTTONGROUP_REVIVE : kv_ConstTIDs::SKILLBUTTONGROUP_CANT_FIGHT);
}

// In place of what was still to be shown.
void SkillButtonGroup::showLater(int delayMs, int textId) {
  const auto show = [this, textId] {
    if (textId == HIT_POINTS) return OnUpdateStatusHP(), RefreshSkillAll();
    if (m_hpLabel) m_hpLabel->setTextTID(textId);
  };
  // The new call is scheduled and stored before the earlier one is cancelled, so only the latest
  // request shows. After DieMultiView(true) at 0 ms and DieLabelState(true) at 200 ms, the first
  // text is dropped and the revival text comes at 700 ms.
  qd_EventHelper::CancelEvent(std::exchange(m_lateStatus, qd_EventHelper::DispatchEvent(delayMs, {this, show})));
}

void SkillButtonGroup::SnapShotByRevive() {
  if (m_portrait && kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(m_portrait.get(), REVIVAL_EFFECT, DepthType::front);
}

// --- The hand-over between a user and its partner ---

void SkillButtonGroup::onSwitchToPartner(kv_Ref<kv_IRenderableObject> face) {
  if (IsGone() || !m_portrait || !m_pOwner.lock()) return;
  onUpdateSnapshot(face);
  ClearSkillButtonCoolTime();
}

// The row of another user is that of whoever has the field.
void SkillButtonGroup::followTurn() {
  const auto owner = m_pOwner.lock();
  const auto* const user = dynamic_cast<Net_User*>(owner.get());
  // Goes on only when the owner has lost the turn and its partner holds it; while neither does,
  // the row stays as it is.
  Net_User* const partner = user && !user->IsMyTurn() ? user->GetPartnerAsNetUser() : nullptr;
  if (!partner || !partner->IsMyTurn()) return;
  // The listeners belong to the old actor, so they must go before the owner changes; otherwise
  // both actors would drive this row.
  Reset();
  InitSkillButtonMulti(partner, {});
}

void SkillButtonGroup::onDamagedTarget() {
  if (m_portrait && !IsGone()) RefreshSkillAll();
}
