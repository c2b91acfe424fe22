// The half of vs_SkillManager that knows an actor's skills, auras and cool-downs.

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/player_tables.h"
#include "rules/skills/skill_data_manager.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/actors/user.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/skill_helper.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/skills/skill_status_info.h"
#include "vserver/skills/state_effect_handle.h"

namespace {

constexpr std::size_t USUAL_MOST = 8;  // skills in use, and state effects: so many cost no allocation in a fight

// Compares addresses, not ids. This works because both sides refer to the row in the data table,
// and owner types do not count.
bool lists(const std::vector<vs_SkillOwnerInfo>& skills, const kv_SkillInfoType& skill) {
  return std::ranges::any_of(skills, [&](const auto& known) { return &known.GetSkillInfoType() == &skill; });
}

// Makes a use for a launch that passes through no cast. The caster's own position serves as all
// three places. It comes from the pool, and the caller has to give it back with toPool.
kv_Ref<vs_SkillStateSetInfo> useOnTheSpot(const vs_ActorEntity& caster, const kv_SkillInfoType& skill, int actionKey,
                                          std::uint32_t uidTarget) {
  auto use = vs_SkillStateSetInfo::fromPool();
  use->Initialize(actionKey, uidTarget, skill.m_cidKey, caster.CurPos(), caster.CurPos(), caster.CurPos(), false,
                  false);
  return use;
}

}  // namespace

vs_SkillManager::vs_SkillManager(vs_ActorEntity& owner) : m_owner(owner) {
  m_coolDowns.reserve(USUAL_MOST);
  m_listStateEffect.reserve(USUAL_MOST);
}

vs_SkillManager::~vs_SkillManager() = default;

void vs_SkillManager::dispose() {
  m_skills.clear();
  m_auras.clear();
  m_coolDowns.clear();
  m_mapPumpEffect_.clear();
  // Handles are disposed one by one before the list lets go of them, since clearing it would only
  // drop the references. The base is disposed last.
  for (const auto& handle : m_listStateEffect) handle->dispose();
  m_listStateEffect.clear();
  kv_IBase::dispose();
}

void vs_SkillManager::OnHeartBeat() {
  // Most beats should cost nothing for an actor without state effects and with the aura pump off.
  if (m_listStateEffect.empty() && !m_bPumpAura) return;
  // A tick may kill the owner and release this manager. The reference keeps it alive until both
  // steps are done.
  const kv_Ref<vs_SkillManager> held = this;
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  _OnStateEffectTick(now);
  pumpAuras(now);
}

// --- Activation ---

int vs_SkillManager::ActivateSkill(int classCid, int classLevel, int enableBits) {
  // Monsters bring their skills in their own row and ignore the class arguments. Users and fellows
  // get theirs through the class, provided their CID has a row. The answer is 0 even when nothing
  // was added.
  const int type = m_owner.EType(), cid = m_owner.CID();
  if (type == EntityType::MONSTER) {
    if (const auto* monster = kv_DataFactory::Monster().Get(cid))
      for (const auto& slot : monster->m_vecSkill_Info)
        _AddSkill(slot.m_cidActive_SkillID, vs_ESkillOwnerType::Self, enableBits);
  } else if ((type == EntityType::USER && kv_DataFactory::PC().Get(cid)) ||
             (type == EntityType::FELLOW && kv_DataFactory::Fellow().Get(cid))) {
    _AddClassSkill(classCid, classLevel, vs_ESkillOwnerType::Self, enableBits);
  }
  return 0;
}

void vs_SkillManager::_AddClassSkill(int classCid, int classLevel, int ownerType, int enableBits) {
  const auto* row = kv_DataFactory::Class().Get(classCid);
  if (!row) return;
  // A slot opens at its level: one for level 20 is skipped at class level 19 and taken at 20.
  // Multi-skills are left out here, as partner skills are below.
  if (IS_ACTIVE_SKILL(enableBits))
    for (const auto& slot : row->m_vecClass_Active_Skill_Info)
      if (!slot.m_Is_MultiSkill && slot.m_nActivation_Class_Level <= classLevel)
        _AddSkill(slot.m_cidSkill_ID, ownerType, enableBits);
  if (!IS_PASSIVE_SKILL(enableBits)) return;
  for (const auto& slot : row->m_vecClass_Passive_Skill_Info)
    if (!slot.m_Is_PartnerSkill && slot.m_nActivation_Class_Level <= classLevel)
      _AddSkill(slot.m_cidSkill_ID, ownerType, enableBits);
  // Items count for users only, and the cast depends on that. This part lies behind the passive
  // check, so a call for active skills alone does not look at the items.
  if (m_owner.EType() != EntityType::USER) return;
  const vs_Party& party = static_cast<vs_User&>(m_owner).party();
  for (const int skillCid : kv_ItemSkills(party.items, &party.login.m_UserBasicInfo))
    _AddSkill(skillCid, ownerType, enableBits);
}

int vs_SkillManager::ActivateDragonSkill(int dragonCid, int auraStep, int enableBits) {
  const auto* form = kv_DataFactory::DragonFormInfo().Get(dragonCid);
  // An unknown form is an error whatever the bits say. A known one without the passive bit is a
  // success that adds nothing, as only passive skills and auras are taken from it.
  if (!form) return vs_Result::DRAGON_NO_FORM;
  if (!IS_PASSIVE_SKILL(enableBits)) return 0;
  for (const auto& slot : form->m_vecDragonPassiveSkillListInfo)
    _AddSkill(slot.m_cidPassive_Skill_ID, vs_ESkillOwnerType::Dragon, enableBits);
  // The step is an index into the auras of the form. With three of them, 0 to 2 choose one, and -1
  // or 3 means no aura.
  if (const auto& auras = form->m_vecDragonAuraListInfo; auraStep >= 0 && auraStep < std::ssize(auras))
    _AddSkill(auras[std::size_t(auraStep)].m_cidTransform_AuraEffectCID, vs_ESkillOwnerType::Dragon, enableBits);
  return 0;
}

void vs_SkillManager::_AddSkill(int skillCid, int ownerType, int enableBits) {
  const auto* skill = skillCid > 0 ? kv_DataFactory::Skill().Get(skillCid) : nullptr;
  if (!skill) return;
  // A passive skill is launched at once and does not enter m_skills. An active one is only noted,
  // and a second mention of it is dropped, so the first owner type stays.
  if (qd_SkillHelper::IsPassiveSkill(*skill)) _ActivatePassiveSkill({ownerType, *skill}, enableBits);
  else if (IS_ACTIVE_SKILL(enableBits) && !lists(m_skills, *skill)) m_skills.emplace_back(ownerType, *skill);
}

void vs_SkillManager::_ActivatePassiveSkill(const vs_SkillOwnerInfo& skill, int enableBits) {
  const kv_SkillInfoType& row = skill.GetSkillInfoType();
  // The bits and the kind of the skill must agree. A known aura is not launched again here, while
  // a self passive is launched at each call.
  const bool isSelf = IS_SELF_PASSIVE_SKILL(enableBits) && qd_SkillHelper::IsSelfPassiveSkill(row);
  const bool isNewAura =
      IS_AURA_PASSIVE_SKILL(enableBits) && qd_SkillHelper::IsAuraPassiveSkill(row) && !lists(m_auras, row);
  if (!isSelf && !isNewAura) return;
  const int key = m_owner.GenMainKey();
  // Any result other than 0 counts as a refusal here, and clients get a cancel with the same key.
  // An aura enters the list only after its first launch has worked, so the pump does not repeat a
  // refused one.
  if (const int refusal = launchOnOwner(skill, key))
    qdvs_NetworkHelper::BroadCastSkillCancel(row.m_cidKey, m_owner.ID(), refusal, key);
  else if (isNewAura) m_auras.push_back(skill);
}

void vs_SkillManager::InactivatePassiveSkill(int ownerType) {
  // Taking the auras off the list first means that the pump no longer renews them. The self
  // passives go next, and the clients hear of it last, under the same key.
  std::erase_if(m_auras, [&](const vs_SkillOwnerInfo& aura) { return aura.GetOwnerType() == ownerType; });
  const int key = m_owner.GenMainKey();
  removeSelfPassives(ownerType, key);
  qdvs_NetworkHelper::BroadCastSkillInactivate(m_owner, 0, key);
}

// --- Launches without the skill state ---

int vs_SkillManager::launchOnOwner(const vs_SkillOwnerInfo& skill, int actionKey) {
  auto use = useOnTheSpot(m_owner, skill.GetSkillInfoType(), actionKey, 0);
  // The use from useOnTheSpot carries no owner type of this skill yet, so it has to be set before
  // the launch.
  use->m_eOwnerType = skill.GetOwnerType();
  const int result = qdvs_SkillHelper::SkillLaunch(skill.GetSkillInfoType(), m_owner, *use, true);
  // The use is moved away here and must not be touched afterwards, hence the result in a local.
  vs_SkillStateSetInfo::toPool(std::move(use));
  return result;
}

void vs_SkillManager::EnableAuraPump(bool isOn) {
  // Only the change from off to on restarts the clock, so the first pulse comes a full period
  // later. Switching on what is already on does not delay the next pulse.
  if (std::exchange(m_bPumpAura, isOn) != isOn && isOn) m_uAuraPrevTick = qd_TimeHelper::GetTickCount();
}

void vs_SkillManager::pumpAuras(std::int64_t now) {
  if (!m_bPumpAura || now - m_uAuraPrevTick < SKILL_AURA_DURATION_MS) return;
  // Counts from this beat, not from when the pulse was due, so missed pulses are not made up for.
  // Were the period 1000 ms and the beat came after 1300, the next pulse would be due 1000 ms
  // after this beat.
  m_uAuraPrevTick = now;
  // The index and the copy of the entry matter: a growing vector would leave an iterator or
  // reference dangling. The size is read again each round.
  for (std::size_t i = 0; i < m_auras.size(); ++i)  // a pulse may change the list
    launchOnOwner(vs_SkillOwnerInfo(m_auras[i]), m_owner.GenMainKey());
}

int vs_SkillManager::LaunchSkill(int skillCid, bool isPump) {
  const auto* skill = kv_DataFactory::Skill().Get(skillCid);
  // Passive skills go through launchOnOwner, so they are refused here along with unknown skills
  // and actors that are gone.
  if (!skill || qd_SkillHelper::IsPassiveSkill(*skill) || IsGone() || m_owner.IsGone()) return -1;
  const int key = m_owner.GenMainKey();
  // A skill that locks on a target gets the owner itself, others get 0 for no target.
  const std::uint32_t uid = m_owner.ID(), uidTarget = qd_SkillHelper::IsLockOnTargetSkill(*skill) ? uid : 0;
  // A pump runs without a begin notice. The cool time is worked out for that notice, and this
  // method starts no cool-down itself.
  if (!isPump)
    qdvs_NetworkHelper::BroadCastSkillBegin(m_owner, skillCid, CalcSkillCoolTime(skill->m_nCoolDown_Time), uid,
                                            uidTarget, m_owner.CurPos(), key, false, {});
  auto use = useOnTheSpot(m_owner, *skill, key, uidTarget);
  const int result = qdvs_SkillHelper::SkillLaunch(*skill, m_owner, *use, isPump);
  vs_SkillStateSetInfo::toPool(std::move(use));
  // Only negative results are failures here. The cancel carries the key of the begin, so that
  // clients can match the two, and it is also sent for a pump.
  if (result < 0) qdvs_NetworkHelper::BroadCastSkillCancel(skillCid, uid, result, key);
  return result;
}

// --- Cool-downs ---

int vs_SkillManager::CalcSkillCoolTime(int base) const {
  // Asked before the stats, so that no modifier can give a cool-down to a skill that has none.
  if (base <= 0) return 0;
  const double time = vs_Staged(m_owner.Stats(), kv_EStatsBasic::SKILL_COOLTIME_A_CONSTANT, base);
  // Modifiers can push the time below 0 or beyond an int. The clamp comes before the conversion,
  // so -200 becomes 0 and 3000000000 becomes INT_MAX.
  return kv_ToInt(std::clamp(time, 0.0, double(INT_MAX)));
}

// Finds the entry of a skill or adds an empty one, so each skill has one at most. The reference
// points into a vector: use it at once, because the next new entry may move it.
vs_CoolDownTimeInfo& vs_SkillManager::coolDownOf(int skillCid) {
  if (CoolDown* const known = kv_FirstWith(m_coolDowns, &CoolDown::skillCid, skillCid)) return known->time;
  return m_coolDowns.emplace_back(CoolDown{skillCid, {}}).time;
}

bool vs_SkillManager::UpdateCoolDownTime(int skillCid, std::int64_t startTick, std::int64_t length) {
  // Replaces a cool-down that is still running. The caller gives the start, which need not be now.
  coolDownOf(skillCid) = {startTick, length};
  return true;
}

void vs_SkillManager::RegisterCoolDown(int skillCid, std::int64_t length) {
  coolDownOf(skillCid).ResetCooldownTime(length);
}

bool vs_SkillManager::IsEnableUseSkill(int skillCid) const {
  // Looks without adding, unlike coolDownOf, and a skill without an entry is ready. Whether the
  // actor has the skill at all is not asked.
  const CoolDown* const known = kv_FirstWith(m_coolDowns, &CoolDown::skillCid, skillCid);
  return !known || known->time.IsEnableUse(qd_TimeHelper::GetTickCount());
}

void vs_SkillManager::GetSkillStatusData(std::int64_t now, vs_SkillStatusInfo& status) const {
  status.m_uidUser = m_owner.ID();
  status.m_nPhysicsRestrictionRemainTime = m_PhysicalRestrriction.GetRemainTime(now);
  // Cool-downs that have run out are not filtered, so the list has an entry for each skill ever
  // registered since the last dispose. Both lists are appended to, so the caller should pass an
  // empty status.
  for (const auto& [skillCid, time] : m_coolDowns)
    status.m_vecSkillCoolTime.push_back({skillCid, time.GetRemainTime(now)});
  for (const auto& handle : m_listStateEffect) {
    // The reference is good until the next emplace_back, so the fields are changed right away. The
    // caster is blanked, and the duration becomes the full one from the data, whatever time has
    // passed.
    CStateEffectInfo& info = status.m_vecStateEffect.emplace_back(handle->describe(now));
    info.m_CasterUID = 0;
    info.m_nDuration = int(handle->data().GetDuration());
  }
}
