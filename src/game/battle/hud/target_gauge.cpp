/*
 * Shows the locked target's name, level, hit points, state effects and immunities, and keeps them
 * current through events. AttachTarget lets go of the former target, listens to the new one and
 * then fills everything in. The target's own events drive hit points, visibility and the end of
 * the display, while state effects are reported through kv_UserDB. A hit moves the front bar at
 * once, and a tween draws the trailing bar after it. The target is held weakly, so handlers lock
 * it before use.
 */
#include "game/battle/hud/target_gauge.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/skill_words.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/skills/skill_manager.h"
#include "game/scenes/icon_defs.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using V = kv_ConstVars;
using Event = kv_EventType_NetEntity;

namespace {

// Used by fitPlate: the width given to one unit of the name's length, and the spare room added to
// the plate.
constexpr int LETTER_WIDTH = 20, PLATE_MARGIN = 20;
// Also the order in which these icons appear.
constexpr int RESTRICTIONS[] = {ImmuneRestrictionType::Move, ImmuneRestrictionType::Skill,
                                ImmuneRestrictionType::NormalAttack};

// Null for an actor that is no monster, and for a monster without a table row.
const kv_MonsterExInfoType* monsterRow(const kv_ActorEntity& actor) {
  return actor.EType() == EntityType::MONSTER ? kv_DataFactory::Monster().Get(actor.CID()) : nullptr;
}

const kv_ImmuneType* immunitiesOf(const kv_ActorEntity& actor) {
  // Monsters are looked up by CID, all others by the class in their stats. Either may have no row,
  // and the result is then null.
  if (actor.EType() == EntityType::MONSTER) {
    const auto* const row = monsterRow(actor);
    return row ? &row->m_Immune_Info : nullptr;
  }
  const auto* const row = kv_DataFactory::Class().Get(actor.Stats().GetInt(kv_EStatsBasic::CLASS_TYPE));
  return row ? &row->m_Immune_Info : nullptr;
}

std::string levelText(const kv_ActorEntity& actor) {
  const auto* const row = monsterRow(actor);
  const bool hasText = row && row->m_eGrade == MonsterGradeType::Boss && row->m_OnlyDisplayLv != "None";
  return hasText ? row->m_OnlyDisplayLv : std::to_string(actor.Stats().GetInt(kv_EStatsBasic::LEVEL));
}

}  // namespace

TargetingGuage_UI::TargetingGuage_UI() { belongToPlace(); }

void TargetingGuage_UI::dispose() {
  // The tween and the target's listeners both refer to this gauge, so they are taken off before
  // the base class disposes of it.
  stopTween();
  letGo();
  m_stateEffectList.clear();
  kv_CoreLayerUI::dispose();
}

void TargetingGuage_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("img_left_gauge", m_bar.left), bind("img_right_gauge", m_bar.right);
  bind("img_left_effect", m_trail.left), bind("img_right_effect", m_trail.right);
  bind("label_hp", m_hp), bind("label_lv", m_level), bind("label_name", m_name), bind("label_lv_tag", m_levelTag);
  bind("icon_element", m_element), bind("elemental_bg", m_elementBack);
  bind("label_main_group", m_plate), bind("name_group", m_plateBack), bind("name_label_group", m_plateText);
  m_states.find(*this, "group_buff0", V::TARGETGAUGE_NUM_MAX_STATE, V::TARGETGAUGE_INDEX_BUFFICON,
                V::TARGETGAUGE_INDEX_LABEL);
  m_immunities.find(*this, "group_immune0", V::TARGETGAUGE_NUM_MAX_IMMUNE, V::TARGETGAUGE_INDEX_IMMUNEICON);
}

// --- The target ---

void TargetingGuage_UI::AttachTarget(kv_ActorEntity* target) {
  if (!target || target->IsGone() || !target->IsAlive()) return;
  // Must come before listen(), which overwrites m_target; the former target could then no longer
  // be found to remove its listeners.
  letGo();
  listen(*target);
  kv_UIMgr::INST->ckey_active(UIFileCID::MissionTargetingGuage);
  SetVisible_NoAnim(true);
  // Without animation, or the trailing bar would slide over from the previous target's rate.
  SetHpGauge(target->Stats().GetInt(kv_EStatsBasic::HP), target->Stats().GetInt(kv_EStatsBasic::MAXHP), false);
  RefreshStateEffect(*target);
  RefreshImmune(*target);
  showName(*target);
}

void TargetingGuage_UI::RemoveTarget(kv_ActorEntity* target) {
  if (target) onFallen();
}

void TargetingGuage_UI::listen(kv_ActorEntity& target) {
  m_target = &target;
  target.addEventListener<&TargetingGuage_UI::onHp>(Event::UPDATE_DAMAGE_HP, this);
  target.addEventListener<&TargetingGuage_UI::onFallen>(Event::DIE_ENTITY, this);
  target.addEventListener<&TargetingGuage_UI::onFallen>(Event::REMOVE_ENTITY, this);
  target.addEventListener<&TargetingGuage_UI::onView>(Event::CHANGE_IN_VIEWPORT, this);
  using State = kv_EventType_StateEffectMonitor;
  // These report effects on any actor, so onStateEffect compares the target's id.
  kv_UserDB::AddEventListener<&TargetingGuage_UI::onStateEffect>(State::SKILL_STATE_EFFECT_BEGIN, this);
  kv_UserDB::AddEventListener<&TargetingGuage_UI::onStateEffect>(State::SKILL_STATE_EFFECT_END, this);
}

void TargetingGuage_UI::letGo() {
  // m_target is emptied first, so a nested call finds no target and returns.
  const auto target = std::exchange(m_target, {}).lock();
  if (!target) return;  // what is being disposed calls nobody any more
  target->removeEventListener<&TargetingGuage_UI::onHp>(Event::UPDATE_DAMAGE_HP, this);
  target->removeEventListener<&TargetingGuage_UI::onFallen>(Event::DIE_ENTITY, this);
  target->removeEventListener<&TargetingGuage_UI::onFallen>(Event::REMOVE_ENTITY, this);
  target->removeEventListener<&TargetingGuage_UI::onView>(Event::CHANGE_IN_VIEWPORT, this);
}

void TargetingGuage_UI::onHp() {
  if (const auto target = m_target.lock())
    SetHpGauge(target->Stats().GetInt(kv_EStatsBasic::HP), target->Stats().GetInt(kv_EStatsBasic::MAXHP), true);
}

// Possibly from inside its dispose().
void TargetingGuage_UI::onFallen() {
  letGo();
  stopTween();
  if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_deActive(UIFileCID::MissionTargetingGuage);
}

void TargetingGuage_UI::onStateEffect(std::uint32_t, std::uint32_t targetId, int) {
  // Beginning and end are treated alike: the whole row is built again from the effects the target
  // has now.
  if (const auto target = m_target.lock(); target && target->ID() == targetId) RefreshStateEffect(*target);
}

// The listeners stay on while the target is out of view, so the values are current when it
// returns.
void TargetingGuage_UI::onView(bool isInView) { setVisible(isInView); }

// --- What it shows ---

void TargetingGuage_UI::showName(kv_ActorEntity& target) {
  m_level->setText(levelText(target));
  m_name->setText(kv_TextMarkup::plain(target.Name()));
  m_element->index = kv_ElementalIconDef::ConvToIcon(target.Stats().GetInt(kv_EStatsBasic::BASIC_ELEMENTAL));
  fitPlate(int(qd_StringHelper::unitLength(target.Name())));
}

void TargetingGuage_UI::fitPlate(int letters) {
  // With an empty name the plate keeps its former width.
  if (letters == 0) return;
  m_name->setWidth(LETTER_WIDTH * letters);
  // A name of 5 units is 100 wide; with 40 for the element, 30 for the tag and 50 for the level,
  // the plate becomes 40 + 30 + 50 + 100 + 20 = 240.
  const int width = m_elementBack->width() + m_levelTag->width() + m_level->width() + m_name->width() + PLATE_MARGIN;
  m_plateBack->setWidth(width);
  m_plateText->setWidth(width);
  m_plate->ValidateNow();
}

// Sets text and front bar at once and decides how the trailing bar follows. Attached at 1000/1000
// and hit down to 600, the rate is 0.6: the front bar jumps there and the trail slides from 1 to
// 0.6.
void TargetingGuage_UI::SetHpGauge(int hp, int maxHp, bool animates) {
  // A negative value leaves text and bars as they are.
  if (hp < 0) return;
  m_hp->setText(std::to_string(hp) + "/" + std::to_string(maxHp));
  // A maximum of zero gives an empty bar instead of a division by zero.
  const double rate = maxHp > 0 ? double(hp) / maxHp : 0;
  m_bar.show(rate);
  if (!animates) {
    // A tween still running would overwrite the rate set next.
    stopTween();
    setHp_effect_rate(rate);
    m_fHpRate = rate;
  } else if (rate < m_fHpRate) {
    ActivateHpChanging(rate);
  } else {
    m_trail.show(rate);
  }
}

void TargetingGuage_UI::setHp_effect_rate(double rate) {
  // The tween reads this back through hp_effect_rate() as its starting point, so it must match
  // what the trail shows.
  m_fHpEffectRate = rate;
  m_trail.show(rate);
}

void TargetingGuage_UI::ActivateHpChanging(double rate) {
  // Read before stopTween() clears the pointer. A hit during a running slide gets the quick,
  // easing tween, which starts where the trail stands: stopped at 0.8 on its way to 0.6, it goes
  // on from 0.8 to the new rate.
  const bool replaces = m_tweenHpChanging != nullptr;
  stopTween();
  m_tweenHpChanging = replaces ? kv_Tween::fromPool(V::TARGETGAUGE_TIME_HPCHANGE_QUICK, kv_Transitions::EASE_OUT)
                               : kv_Tween::fromPool(V::TARGETGAUGE_TIME_HPCHANGE_NORMAL);
  m_tweenHpChanging->animate<&TargetingGuage_UI::hp_effect_rate, &TargetingGuage_UI::setHp_effect_rate>(this, rate);
  // Cleared at the end, so the next hit counts as a fresh one and gets the normal duration.
  m_tweenHpChanging->onComplete = {this, [this] { m_tweenHpChanging = nullptr; }};
  kv_Juggler::INST->add(m_tweenHpChanging);
}

void TargetingGuage_UI::stopTween() {
  if (m_tweenHpChanging && kv_Juggler::INST) kv_Juggler::INST->remove(m_tweenHpChanging.get());
  m_tweenHpChanging = nullptr;
}

// Both halves together read as one bar that fills from the left. The right one keeps its rounded end.
void TargetingGuage_UI::Bar::show(double rate) const {
  // Each half covers 0.5 of the rate. At 0.3 the left one is filled to 0.3 / 0.5 = 0.6 and the
  // right one is hidden. At 0.8 the left one is full and the right one starts at 1 - 0.3 / 0.5 =
  // 0.4 of its texture, which keeps its end in sight.
  left->SetUVOffsetRate(0, 0, std::min(0.5, rate) / 0.5, 1);
  right->SetVisible_NoAnim(rate > 0.5);
  if (rate > 0.5) right->SetUVOffsetRate(1 - (rate - 0.5) / 0.5, 0, 1, 1);
}

void TargetingGuage_UI::RefreshStateEffect(kv_ActorEntity& target) {
  m_stateEffectList.clear();
  // Other kinds of target have no skill manager to ask, so their row ends up empty.
  if (const auto* const actor = dynamic_cast<Actor_CoreEntity*>(&target))
    actor->SkillManager().GetStateEffectList(m_stateEffectList, V::TARGETGAUGE_NUM_MAX_STATE);
  // Latest beginning first.
  std::ranges::sort(m_stateEffectList, std::greater(), &kv_StateEffectHandle::beginning);

  m_states.clear();
  for (const kv_StateEffectHandle* const handle : m_stateEffectList) m_states.add(*handle, true);
  // The list is only a scratch buffer of bare pointers; emptied here, it cannot outlast the
  // handles it points to.
  m_stateEffectList.clear();
}

void TargetingGuage_UI::RefreshImmune(const kv_ActorEntity& target) {
  m_immunities.clear();
  const kv_ImmuneType* const immune = immunitiesOf(target);
  if (!immune) return;
  // Restrictions come first, then the element, then single effects, so if room runs short the
  // later ones are at risk.
  for (const int kind : RESTRICTIONS) {
    const int icon = kv_RestrictionIconDef::ConvToIconCompare(immune->m_eImmune_Restriction_Type, kind);
    if (icon != V::ELEMENTAL_ICON_NONE) m_immunities.add(icon, kv_RestrictionIconDef::ICON_TYPE);
  }
  const int element = kv_ElementalIconDef::ConvToIcon(immune->m_eImmune_Element_Type);
  if (element != V::ELEMENTAL_ICON_NONE) m_immunities.add(element, kv_ElementalIconDef::ICON_TYPE);
  for (const kv_ImmuneEffectType& effect : immune->m_vecImmune_Effect_Type) {
    const auto* const row = kv_DataFactory::VstateEffectGroupInfo().Get(effect.m_cidEffect_CID);
    // An effect CID of 0 marks an unused entry and is passed over, as is one without a table row.
    if (effect.m_cidEffect_CID != 0 && row) m_immunities.add(row->m_nIcon, kv_RestrictionIconDef::ICON_TYPE);
  }
}
