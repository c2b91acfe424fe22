/*
 * Follows the data tables from a class to its skills, from these to their skill and state effects,
 * and on to what they summon. On the way, effect and sound keys go to their managers, while
 * summoned actors and those of a map layer end in keep(). Making a monster can lead back into this
 * walk, and the set of monsters already met keeps it from going round for ever. DestoryForce()
 * empties that set together with the actors, so a later walk makes them anew.
 */
#include "game/actors/entities/actor_cash_manager.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/net_monster.h"
#include "game/actors/totem_entity.h"
#include "rules/skills/skill_kinds.h"
#include "sound/sound_manager.h"
#include "world/entities/uid_range.h"
#include "world/maps/world.h"

namespace {

void cacheEffect(int key) {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->RegistFromKey(key);
}

void cacheSound(int id) {
  if (kv_SoundManager::INST) kv_SoundManager::INST->CacheFromKey(id);
}

// The look hangs on the group of the effect, not on the effect itself. If either row is missing,
// nothing is cached.
void cacheStateEffect(int stateEffectCid) {
  const kv_StateEffectInfoType* const effect = kv_DataFactory::StateEffect().Get(stateEffectCid);
  const auto* const look = effect ? kv_DataFactory::VstateEffectGroupInfo().Get(effect->m_cidGroup) : nullptr;
  if (!look) return;
  for (const kv_VStateEffectVeff& part : look->m_vecStateEffect_Veff) cacheEffect(part.m_nResourceKey);
}

}  // namespace

// The newest manager is the one that INST names.
ActorCashManager::ActorCashManager() { INST = this; }
ActorCashManager::~ActorCashManager() = default;

void ActorCashManager::dispose() {
  DestoryForce();
  // A newer manager may have taken the place meanwhile, and it must stay.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void ActorCashManager::DestoryForce() {
  // Without this a monster that was let go of would count as known and never be made again.
  m_summonedMonsters.clear();
  // The list is taken out of the member first, so an actor that reaches back here while it is
  // disposed of cannot disturb the loop.
  for (const auto& actor : std::exchange(m_actors, {})) actor->dispose();
}

void ActorCashManager::keep(kv_Ref<kv_CoreEntity> actor) {
  if (actor) m_actors.push_back(std::move(actor));
}

void ActorCashManager::RegistFromLayer(std::uint32_t eDifficulty, std::uint32_t actorBitMask) {
  const auto* const map = kv_RunningScene() ? dynamic_cast<const kv_World*>(kv_RunningScene()->World()) : nullptr;
  for (auto& actor : ActorCreateHelper::CreateLocalActorsOnLayer(map, eDifficulty, actorBitMask, true))
    keep(std::move(actor));
}

void ActorCashManager::RegistCaching_Class(int classCID, int genderType) {
  const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(classCID);
  if (!row) return;
  for (const kv_ClassActiveSkillListType& skill : row->m_vecClass_Active_Skill_Info) {
    const kv_VskillInfoType* const look = kv_DataFactory::VskillInfo().Get(skill.m_cidSkill_ID);
    // A skill without a look is skipped whole, its skill effects and summons included.
    if (!look) continue;
    for (const kv_VSkillVeff& part : look->m_vecSkill_Veff) cacheEffect(part.m_nResourceKey);
    for (const kv_VskillDisplayEffectType& show : look->m_vecVdisplayEffect)
      if (show.m_eDisplayEffectType == SkillDisplayEffectType::Darkness)
        cacheEffect(genderType == GenderType::Female ? show.m_nFemale_CutInCID : show.m_nMale_CutInCID);
    RegistCaching_Skill(skill.m_cidSkill_ID);
  }
}

// Caches what the skill causes. The look of the skill itself is cached by RegistCaching_Class()
// alone.
void ActorCashManager::RegistCaching_Skill(int skillCID) {
  const kv_SkillInfoType* const row = kv_DataFactory::Skill().Get(skillCID);
  if (!row) return;
  const auto cacheAll = [this](const auto& skillEffects, const auto& stateEffects) {
    for (const kv_SkillEffectListType& entry : skillEffects) cacheSkillEffect(entry.m_cidSkillEffectCID);
    for (const kv_StateEffectListType& entry : stateEffects) cacheStateEffect(entry.m_cidStateEffectCID);
  };
  cacheAll(row->m_vecSkillEffect, row->m_vecStateEffect);
  const kv_ConditionEffectType& further = row->m_ConditionEffect;
  // The conditional effects are a second pair of lists and are treated like the first.
  if (qd_SkillHelper::IsExistConditionEffect(*row))
    cacheAll(further.m_vecConditionSkillEffect, further.m_vecConditionStateEffect);
}

void ActorCashManager::cacheSkillEffect(int skillEffectCid) {
  const kv_SkillEffectInfoType* const effect = kv_DataFactory::SkillEffect().Get(skillEffectCid);
  const auto* const look = effect ? kv_DataFactory::VskillEffectGroupInfo().Get(effect->m_cidGroup) : nullptr;
  // Without a look the summons are not reached either.
  if (!look) return;
  for (const kv_VSkillEffectVeff& part : look->m_vecSkillEffectVeff)
    cacheEffect(part.m_nResourceKey), cacheSound(part.m_nSoundKey);
  RegistCaching_Summon(effect->m_cidKey);
}

void ActorCashManager::RegistCaching_Summon(int skillEffectCID) {
  const kv_SkillEffectInfoType* const effect = kv_DataFactory::SkillEffect().Get(skillEffectCID);
  const auto* const group = effect ? kv_DataFactory::SkillEffectGroup().Get(effect->m_cidGroup) : nullptr;
  if (!group) return;
  // Types and values are parallel lists in two tables, matched by index. The shorter one sets the
  // end: three types with two values give the indexes 0 and 1.
  const std::size_t count = std::min(group->m_vecParam_Type.size(), effect->m_vecParam_Value.size());
  for (std::size_t index = 0; index < count; ++index) {
    const std::string& name = effect->m_vecParam_Value[index].m_Param_Value;
    const SkillFunctionType kind = group->m_vecParam_Type[index].m_eParam_Type;
    // The value is a name, which the table of names turns into the cid. There is no test for
    // repeats here, so two skills with the same totem keep two of them.
    if (kind == SkillFunctionType::TOTEM) {
      keep(ActorCreateHelper::CreateTotem(kv_UID_RANGE::NewNextEmptyUID(EntityType::TOTEM),
                                          TotemInfoCID::names().value(name)));
    } else if (kind == SkillFunctionType::MONSTER) {
      // It is known before it is made, since it may summon its own kind.
      const int monster = MonsterCID::names().value(name);
      // insert() reports true the first time alone, so a further skill with the same monster adds
      // none.
      if (m_summonedMonsters.insert(monster).second)
        keep(ActorCreateHelper::CreateMonster(kv_UID_RANGE::NewNextEmptyUID(EntityType::MONSTER), monster, 1,
                                              AllianceType::None, 0));
    }
  }
}
