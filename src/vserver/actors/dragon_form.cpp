// A user spends its limit points: five seconds of casting, in which it is invincible and takes no orders, then the
// dragon for as long as the points were worth, or until it falls.

#include "base/time/time_helper.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/item_tables.h"
#include "vserver/actors/status_kinds.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/virtual_server.h"

namespace {

// With a full gauge of 3000 points, checkDragonStart asks for at least 1000.
constexpr int GAUGE_STEPS = 3;

// Null for anything that does not go into the weapon slot, so the callers fall back on the class.
const kv_ItemEquipmentEffectInfoType* weaponEffectsOf(int itemCid) {
  const kv_ItemBaseInfoType* const item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  if (!item || item->m_eLink_EquipSlot != ItemEquipSlotType::Weapon) return nullptr;
  return kv_DataFactory::ItemEquipmentEffectInfo().Get(itemCid);
}

// May be null, so callers test it first.
vs_MissionStage* stage() { return vs_VirtualServer::INST().MissionStage(); }

}  // namespace

// --- Which form it has ---

int vs_User::GetCharElementalType(int classCid, int weaponCid) {
  if (const auto* weapon = weaponEffectsOf(weaponCid); weapon && weapon->m_eElemental_Type != ElementalType::None)
    return weapon->m_eElemental_Type;
  const kv_ClassInfoType* const classInfo = kv_DataFactory::Class().Get(classCid);
  return classInfo ? int(classInfo->m_Class_Battle.m_eClass_Elemental_Type) : 0;
}

// Asks in three steps: the weapon's dragon element, then its ordinary element, then that of the
// class.
int vs_User::GetCharDragonElementalType(int classCid, int weaponCid) {
  if (const auto* weapon = weaponEffectsOf(weaponCid); weapon && weapon->m_eDP_Elemental_Type != ElementalType::None)
    return weapon->m_eDP_Elemental_Type;
  return GetCharElementalType(classCid, weaponCid);
}

int vs_User::GetPlayerDragonElementalType() const {
  return GetCharDragonElementalType(m_party.login.m_UserBasicInfo.m_nClass, m_party.weaponCid());
}

int vs_User::GetDragonCid() const {
  const int element = GetPlayerDragonElementalType(), tier = Stats().GetInt(kv_EStatsUser::DRAGON_TIER);
  // An element or a tier of 0 is replaced before the search. A result of 0 means that there is no
  // form.
  return D_FormSearchingTable::INST().Get(element != 0 ? element : ElementalType::Zero, tier != 0 ? tier : 1);
}

const kv_DragonFormInfoType* vs_User::DragonInfo() const {
  return kv_DataFactory::DragonFormInfo().Get(GetDragonCid());
}

bool vs_User::isDragon() const { return userStatus().IsDragonMode(); }

// --- The cast ---

int vs_User::checkDragonStart() const {
  if (!IsAlive() || IsInState(StateType::DIE)) return vs_Result::DRAGON_NOT_ALIVE;
  if (isDragon() || m_isTransforming) return vs_Result::DRAGON_ALREADY;
  if (IsInState(StateType::SKILL)) return vs_Result::DRAGON_CASTING_SKILL;
  // The test for a maximum of 0 also protects the division in ChangeClassDragonStart, which must
  // therefore run this check first.
  if (maxLimitPoints() <= 0 || limitPoints() < maxLimitPoints() / GAUGE_STEPS) return vs_Result::DRAGON_TOO_FEW_POINTS;
  return GetDragonCid() == 0 ? vs_Result::DRAGON_NO_FORM : 0;
}

int vs_User::ChangeClassDragonStart() {
  if (const int refusal = checkDragonStart()) return refusal;
  // Reckoned now, because the points are gone once the cast ends. If the constant is 60 seconds,
  // half a gauge gives 30000 ms.
  const double formMs = kv_ConstantTable::INST().m_DragonForm_MaxTime * 1000.0 * limitPoints() / maxLimitPoints();
  const std::uint32_t lockOn = GetLockOnTarget();
  FSM()->TryChangeForce(StateType::IDLE);
  SetLockOnTarget(0);
  m_isTransforming = true;
  // Taken back in becomeDragon, which knows from m_isTransforming that it is owed.
  IncrementInvicible();
  changeFormAfter(DRAGON_FORM_UNDYING_TIME * 1000, [this, formMs, lockOn] { finishDragonCast(formMs, lockOn); });
  qdvs_NetworkHelper::BroadCastDragonForm(this, GetDragonCid(), kv_ToInt(formMs));
  if (stage()) stage()->SkillConnect_Pause(this);
  return 0;
}

// The order matters: ChangeClassDragon picks the aura by the limit points, so emptying them first
// would always give step -1. The lock-on that the cast had cleared comes back at the end.
void vs_User::finishDragonCast(double formMs, std::uint32_t lockOn) {
  ChangeClassDragon(true);
  SetLp(0, vs_Reason::NONE, 0, 0);
  changeFormAfter(formMs, [this] { ChangeClassDragon(false); });
  SetLockOnTarget(lockOn);
}

// There is one slot only: a new change replaces the one that waits.
void vs_User::changeFormAfter(double ms, kv_Call<> change) {
  m_formChange = std::move(change);
  m_formChangeTick = qd_TimeHelper::GetTickCount() + std::int64_t(ms);
}

void vs_User::Loop(double elapsed) {
  vs_PartyMember::Loop(elapsed);
  if (!IsGone()) resumeAttack();
  // A dragon that has died does not wait for its time to run out.
  const bool isDue = qd_TimeHelper::GetTickCount() >= m_formChangeTick || (isDragon() && !IsAlive());
  // The slot is emptied before the call, not after it, because finishDragonCast fills it again
  // with the way back.
  if (m_formChange && !IsGone() && isDue) std::exchange(m_formChange, nullptr)();
}

// --- There and back ---

int vs_User::ChangeClassDragon(bool isOn) {
  if (IsGone()) return vs_Result::DRAGON_NOT_ALIVE;
  if (isOn) return becomeDragon();
  becomeItself();
  return 0;
}

int vs_User::becomeDragon() {
  // Done before the form is looked up, so a missing form does not leave the user invincible. The
  // exchange makes sure that it is taken off once, and only after a cast.
  if (std::exchange(m_isTransforming, false)) DecrementInvicible();
  const int dragonCid = GetDragonCid();
  if (dragonCid == 0) return vs_Result::DRAGON_NO_FORM;
  LoadDragon();
  userStatus().SetDragonTransform(true, dragonCid);
  tellChangedForm();
  SkillManager().ActivateDragonSkill(
      dragonCid, auraStep(),
      vs_SkillManager::SKILL_ACTIVE | vs_SkillManager::SKILL_PASSIVE_SELF | vs_SkillManager::SKILL_PASSIVE_AURA);
  if (stage()) stage()->SkillConnect_Resume(this, false);
  return 0;
}

// Undoes becomeDragon: model and status first, then the notices, and last whatever skill is
// running and the dragon's passive skills.
void vs_User::becomeItself() {
  LoadUser();
  userStatus().SetDragonTransform(false, -1);
  tellChangedForm();
  CancelSkill();
  SkillManager().InactivatePassiveSkill(vs_ESkillOwnerType::Dragon);
}

// With a step size of 1000 and a maximum of 3000, 3000 points give 2, 2000 give 1, 1000 give 0 and
// fewer give -1. A full gauge is asked for first, so it gives 2 whatever the step size.
int vs_User::auraStep() const {
  const double stepSize = kv_ConstantTable::INST().m_DragonForm_StepSize;
  if (limitPoints() >= maxLimitPoints()) return 2;
  if (limitPoints() >= 2 * stepSize) return 1;
  return limitPoints() >= stepSize ? 0 : -1;
}

// To be called after SetDragonTransform, so that the speed and the stats sent are those that hold
// after the change.
void vs_User::tellChangedForm() {
  UpdateMoveSpeed();
  for (const int type : {UpdateStatusType::MAXHP, UpdateStatusType::MoveSpeed, UpdateStatusType::AttackRunTime})
    SendUpdateStatus(type, vs_Reason::REFILL, 0);
}

bool vs_User::LoadUser() {
  const std::string_view path = modelPath(m_party.login.m_UserBasicInfo.m_sGender);
  return !path.empty() && Load(path, kv_EModelTimeCategory::E_NORMAL);
}

// False without a form or a model file. becomeDragon ignores the answer, so the change goes on
// without the model.
bool vs_User::LoadDragon() {
  const kv_DragonFormInfoType* const form = DragonInfo();
  return form && !form->m_Resource_BinFile.empty() && Load(form->m_Resource_BinFile, kv_EModelTimeCategory::E_DRAGON);
}
