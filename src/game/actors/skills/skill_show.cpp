/*
 * Plays what the table rows of a skill prescribe: effects on the caster, the marked range, shaking
 * or a cut-in on the screen, and effects and sounds on a target. The effects on the caster go
 * through the effect manager, and the ids of the repeating ones are gathered in the object until
 * end() stops them. The screen and target functions keep nothing and need no object. Missing rows
 * or a missing effect manager make a call do nothing, except that markRange() can do without the
 * presentation row.
 */
#include "game/actors/skills/skill_show.h"

#include <algorithm>
#include <numbers>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/skills/skill_use.h"
#include "game/actors/step_battle_effect.h"
#include "game/scenes/place.h"
#include "rules/skills/skill_checks.h"
#include "rules/skills/skill_kinds.h"
#include "sound/effect_players.h"
#include "world/effect_helper.h"

namespace {

// An actor draws only the two depths next to its model; 0 for a word that is none.
int drawnDepth(int depth) {
  if (depth == DepthType::bottom || depth == DepthType::back) return DepthType::back;
  return depth == DepthType::front || depth == DepthType::top ? DepthType::front : 0;
}

bool isOwnFriend(const Actor_CoreEntity& actor, int skillCid) {
  return actor.EType() == EntityType::USER && qd_SkillHelper::IsFriendSkill(skillCid);
}

void shake(Actor_CoreEntity& caster, const kv_VskillDisplayEffectType& shown) {
  // The axes are switched on one by one, but share the larger power: 3 and 0 shake along X with 3,
  // while 3 and 5 shake along both with 5.
  if (caster.Visible() && caster.IsInBound())
    qd_EffectHelper::PlayShaking(kv_RunningScene(), &caster, shown.m_fPower_X > 0, shown.m_fPower_Y > 0,
                                 std::max(shown.m_fPower_X, shown.m_fPower_Y), std::clamp(shown.m_fTime, 0.0, 10.0));
}

// Needs a running scene and an existing skill row, as it uses both untested; playOnScreen() checks
// them beforehand.
void cutIn(Actor_CoreEntity& caster, int skillCid, const kv_VskillDisplayEffectType& shown) {
  const bool isFriend = isOwnFriend(caster, skillCid);
  // Lets through the local player, and a user actor that casts a friend skill; for other casters
  // nothing darkens.
  if (!isFriend && kv_RunningScene()->Player() != &caster) return;
  // While one cut-in is on, a further one is dropped, not queued.
  if (kv_EngineINST->FindFromClass<Step_BattleEffect>()) return;
  const bool isAlone = GamePlace::here() == GamePlace::MISSION && !GamePlace::running()->IsInMulti();
  const bool isHers = caster.Stats().GetInt(kv_EStatsBasic::GENDER) == 2;

  Step_BattleEffect::Entities targets;
  if (kv_ActorEntity* const target = caster.GetLockOnTargetObject()) targets.push_back(target);
  const auto overlay = kv_Make<Step_BattleEffect>();
  // Seconds become milliseconds after the clamp: 2.5 gives 2500, 12 gives 10000 and a negative
  // time gives 0.
  overlay->PlayDarkness(&caster, targets, kv_ToInt(std::clamp(shown.m_fTime, 0.0, 10.0) * 1000),
                        shown.m_fDisplayDarkness_Value);
  overlay->PlayEffect(isHers ? shown.m_nFemale_CutInCID : shown.m_nMale_CutInCID, isFriend, caster.Name(),
                      kv_DataFactory::Skill().Get(skillCid)->m_Text_Info.m_nName_TID, isAlone);
  kv_EngineINST->Enter(overlay);
}

}  // namespace

void SkillShow::play(Actor_CoreEntity& caster, int skillCid, int phase) {
  const auto* const row = kv_DataFactory::VskillInfo().Get(skillCid);
  if (!row || !kv_EffectMgr::INST) return;
  for (const kv_VSkillVeff& shown : row->m_vecSkill_Veff) {
    const int depth = drawnDepth(shown.m_eDepthType);
    if (shown.m_eVeffType != phase || shown.m_nResourceKey <= 0 || depth == 0) continue;
    const int id = kv_EffectMgr::INST->PlayFromKey(&caster, shown.m_nResourceKey, depth, {.repeat = shown.m_Repeat});
    // Effects that play once are not remembered, so end() does not touch them.
    if (shown.m_Repeat) m_repeating.push_back(id);
  }
}

// The pictures are as large as their constants say, and point to the right.
void SkillShow::markRange(Actor_CoreEntity& caster, const SkillUse& use) {
  using Var = kv_ConstVars;
  const auto* const skill = kv_DataFactory::Skill().Get(use.skillCid);
  const auto* const row = kv_DataFactory::VskillInfo().Get(use.skillCid);
  if (!skill || !kv_EffectMgr::INST) return;
  // The picture is played on the caster, so the aim is taken relative to it.
  const kv_Vector3D way = kv_Vector3D{use.guidePos.x, use.guidePos.y} - caster.OrgPos();
  const double reach = skill->m_nAffect_Distance;
  // Stays 0 for other shapes, and then nothing is drawn unless the row names a picture of its own.
  int key = 0;
  kv_Matrix3D matrix;
  if (skill->m_eAffect_Range == SkillAffectRangeType::Circle) {
    key = Var::VSKILL_EFF_CASTING_CIRCLE;
    // The constant is the radius the picture has at scale 1: were it 200, a reach of 300 would
    // give 1.5.
    matrix.appendScale(reach / Var::VSKILL_CIRCLE_RADIUS, reach / Var::VSKILL_CIRCLE_RADIUS);
    // Appended after the scale, so that the offset to the aim is not scaled with the picture.
    if (skill->m_eAffect_Center != SkillAffectCenterType::Caster) matrix.appendTranslation(way.x, way.y);
  } else if (skill->m_eAffect_Range == SkillAffectRangeType::Beam) {
    key = Var::VSKILL_EFF_CASTING_BEAM;
    // The reach stretches the beam along X only; its height has its own column and factor.
    matrix.appendScale(reach / Var::VSKILL_BEAM_WIDTH, double(skill->m_nAffect_Beam_Height) / Var::VSKILL_BEAM_HEIGHT);
  } else if (skill->m_eAffect_Range == SkillAffectRangeType::Cone) {
    constexpr int BETWEEN_BOTH = 65;
    // There are just two cone pictures, so the angle is drawn roughly: 65 still takes the narrow
    // one, 66 the wide one. Each is scaled by its own range.
    const bool isWide = skill->m_nAffect_Cone_Angle > BETWEEN_BOTH;
    key = isWide ? Var::VSKILL_EFF_CASTING_CONE85 : Var::VSKILL_EFF_CASTING_CONE45;
    const double size = reach / (isWide ? Var::VSKILL_CONE85_RANGE : Var::VSKILL_CONE45_RANGE);
    matrix.appendScale(size, size);
  }
  // In degrees: an aim of (0, 10) from the caster turns the picture by 90. An aim on the caster
  // itself has no direction, so the picture stays unturned.
  if (qd_SkillHelper::IsLineSkill(*skill) && way.length() > 0)
    matrix.appendRotation(std::atan2(way.y, way.x) * 180 / std::numbers::pi, qd_Vector3DHelper::Z_AXIS);
  // Replaces only the picture; the matrix is still the one worked out for the shape above.
  if (row && row->m_nRangeEffect > 0) key = row->m_nRangeEffect;
  if (key > 0)
    m_repeating.push_back(
        kv_EffectMgr::INST->PlayFromKey(&caster, key, DepthType::back, {.matrix = &matrix, .repeat = true}));
}

void SkillShow::end() {
  // The list is emptied before the first stop, so no id is stopped twice, and a further call finds
  // nothing to do.
  const auto ended = std::exchange(m_repeating, {});
  if (kv_EffectMgr::INST)
    for (const int id : ended) kv_EffectMgr::INST->Stop(id);
}

void SkillShow::playOnScreen(Actor_CoreEntity& caster, int skillCid, int moment) {
  const auto* const row = kv_DataFactory::VskillInfo().Get(skillCid);
  // The skill row and the scene are tested here for shake() and cutIn(), which rely on them.
  if (!row || !kv_DataFactory::Skill().Get(skillCid) || !kv_RunningScene()) return;
  for (const kv_VskillDisplayEffectType& shown : row->m_vecVdisplayEffect) {
    if (shown.m_eDisplayEffectTimeType != moment) continue;
    if (shown.m_eDisplayEffectType == SkillDisplayEffectType::Shake) shake(caster, shown);
    if (shown.m_eDisplayEffectType == SkillDisplayEffectType::Darkness) cutIn(caster, skillCid, shown);
  }
}

void SkillShow::playOnTarget(kv_ActorEntity& target, int skillCid, bool isCondition) {
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  if (!skill || !target.Visible() || !kv_EffectMgr::INST) return;
  // Generic, so that it takes both lists of slots below, whatever their container types.
  const auto play = [&](const auto& slots) {
    for (const kv_SkillEffectListType& slot : slots) {
      const auto* const effect = kv_DataFactory::SkillEffect().Get(slot.m_cidSkillEffectCID);
      const auto* const row = effect ? kv_DataFactory::VskillEffectGroupInfo().Get(effect->m_cidGroup) : nullptr;
      // Each slot leads to an effect and that to the row of its group; if either is missing, only
      // this slot is skipped.
      if (!row) continue;
      for (const kv_VSkillEffectVeff& shown : row->m_vecSkillEffectVeff) {
        if (shown.m_nResourceKey > 0) kv_EffectMgr::INST->PlayFromKey(&target, shown.m_nResourceKey, DepthType::front);
        if (shown.m_nSoundKey > 0) kv_PlayerWorldSe::Play(shown.m_nSoundKey, false, target.CurPos());
      }
    }
  };
  play(skill->m_vecSkillEffect);
  // The effects of the condition come on top of the usual ones, not in their place.
  if (isCondition) play(skill->m_ConditionEffect.m_vecConditionSkillEffect);
}
