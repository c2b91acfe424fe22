#pragma once

#include <climits>
#include <map>
#include <vector>

#include "objects/ref.h"
#include "rules/skills/restriction.h"
#include "vserver/skills/physical_restriction.h"
#include "vserver/skills/skill_owner.h"

class vs_ActorEntity;
class vs_IEffectActivator;
class vs_StateEffect;
class vs_StateEffectHandle;
struct CStateEffectInfo;
struct vs_SkillStatusInfo;

// An actor's skill book with its cool-downs and auras (skill_book.cpp), and the state effects that lie on it, one of
// each group (state_effect_list.cpp). Every change goes out as a notice; dispose() ends nothing and sends nothing.
class vs_SkillManager final : public kv_IBase {
 public:
  enum : int { SKILL_ACTIVE = 1, SKILL_PASSIVE_SELF = 2, SKILL_PASSIVE_AURA = 4 };  // the bits that enable
  static constexpr bool IS_ACTIVE_SKILL(int bits) { return bits & SKILL_ACTIVE; }
  static constexpr bool IS_SELF_PASSIVE_SKILL(int bits) { return bits & SKILL_PASSIVE_SELF; }
  static constexpr bool IS_AURA_PASSIVE_SKILL(int bits) { return bits & SKILL_PASSIVE_AURA; }
  static constexpr bool IS_PASSIVE_SKILL(int bits) { return bits & (SKILL_PASSIVE_SELF | SKILL_PASSIVE_AURA); }

  static constexpr int SKILL_AURA_DURATION_SEC = 3, SKILL_AURA_DURATION_MS = 3000;
  static constexpr int NO_CATEGORY = INT_MIN;

  explicit vs_SkillManager(vs_ActorEntity& owner);
  void dispose() override;
  void OnHeartBeat();  // at each step of the owner

  // --- Skills. Passive ones are launched as they are activated, so the owner must be registered by then. ---

  int ActivateSkill(int classCid, int classLevel, int enableBits);  // a monster needs no class. Always 0.
  int ActivateDragonSkill(int dragonCid, int auraStep, int enableBits);
  void InactivatePassiveSkill(int ownerType);  // what its auras have left on actors runs out by itself
  void EnableAuraPump(bool isOn = true);
  // At once, without state or cool-down, on the owner itself if it needs a target. Negative when it is refused.
  int LaunchSkill(int skillCid, bool isPump = true);

  const kv_SkillInfoType* GetPreemptiveDash() const { return nullptr; }  // only the client's actors have one
  bool IsPreemptiveDash(int /*skillCid*/) const { return false; }
  bool hasCalledFriend() const { return m_hasCalledFriend; }
  void noteFriendCalled() { m_hasCalledFriend = true; }

  // The first of a group stays, and is not owned.
  void AddPumpEffect(int groupCid, vs_IEffectActivator* effect) { m_mapPumpEffect_.emplace(groupCid, effect); }
  void RemovePumpEffect(int groupCid) { m_mapPumpEffect_.erase(groupCid); }

  // --- Cool-downs, in ms of the game clock ---

  int CalcSkillCoolTime(int base) const;
  bool UpdateCoolDownTime(int skillCid, std::int64_t startTick, std::int64_t length);  // always true
  void RegisterCoolDown(int skillCid, std::int64_t length);                            // leaves its start
  bool IsEnableUseSkill(int skillCid) const;
  void GetSkillStatusData(std::int64_t now, vs_SkillStatusInfo& status) const;  // appends, also the state effects

  // --- State effects. The clears spare the categories Passive and Aura. ---

  void AddStateEffect(vs_StateEffect* effect, std::uint32_t uidCaster);  // or merges it into that of its group
  void ClearStateEffect_A(std::uint32_t uidCaster, int actionKey);
  void ClearStateEffect_B(std::uint32_t uidCaster, int actionKey, int category1, int category2 = NO_CATEGORY,
                          int category3 = NO_CATEGORY, int category4 = NO_CATEGORY);

  unsigned GetStateEffectStack(int groupCid) const;  // 0 without one
  bool IsExistStateEffect(int effectCid) const;
  bool IsExistStateEffectGroup(int groupCid) const { return handleOf(groupCid) != nullptr; }
  bool IsInStateEffectGroup(int groupCid) const { return IsExistStateEffectGroup(groupCid); }
  void GetStateEffect_Sending(std::vector<CStateEffectInfo>& out) const;  // appends

  // For effects that have changed the owner's modifier slots: recomputes its stats and tells the clients.
  void onModifiersChanged(std::uint32_t changedBits, int reason, int actionKey);

  kv_Restriction& Restriction() { return m_Restriction; }
  vs_PhysicalRestriction& PhysicalRestriction() { return m_PhysicalRestrriction; }

 private:
  using Handles = std::vector<kv_Ref<vs_StateEffectHandle>, kv_Blocks::Allocator<kv_Ref<vs_StateEffectHandle>>>;
  struct CoolDown {
    int skillCid;
    vs_CoolDownTimeInfo time;
  };
  struct ModifierChange {
    std::uint32_t bits = 0;
    int reason = 0, actionKey = 0;
    bool isDue = false;
  };

  ~vs_SkillManager() override;

  void _AddClassSkill(int classCid, int classLevel, int ownerType, int enableBits);
  void _AddSkill(int skillCid, int ownerType, int enableBits);
  void _ActivatePassiveSkill(const vs_SkillOwnerInfo& skill, int enableBits);
  int launchOnOwner(const vs_SkillOwnerInfo& skill, int actionKey);
  void pumpAuras(std::int64_t now);
  vs_CoolDownTimeInfo& coolDownOf(int skillCid);

  vs_StateEffectHandle* handleOf(int groupCid) const;
  vs_ActorEntity* casterOf(const vs_StateEffectHandle& handle) const;
  kv_Ref<vs_StateEffectHandle> attach(vs_StateEffect& effect, std::uint32_t uidCaster);
  bool merge(vs_StateEffectHandle& handle, vs_StateEffect& effect, std::uint32_t uidCaster);
  void _OnStateEffectTick(std::int64_t now);
  void _OnInstantEffect(vs_StateEffectHandle& handle, std::int64_t now);
  void clearStateEffects(std::uint32_t uidCaster, int actionKey, auto takesCategory);
  void removeSelfPassives(int ownerType, int actionKey);
  void _DeleteStateEffectList(Handles batch, bool isFlush, std::int64_t now);
  void asOneStatChange(auto change);
  void settleStats();

  vs_ActorEntity& m_owner;
  // Short lists, in the order of their coming.
  std::vector<vs_SkillOwnerInfo> m_skills, m_auras;
  std::vector<CoolDown> m_coolDowns;
  std::map<int, vs_IEffectActivator*> m_mapPumpEffect_;
  std::int64_t m_uAuraPrevTick = 0;
  bool m_bPumpAura = false, m_hasCalledFriend = false;

  Handles m_listStateEffect;
  kv_Restriction m_Restriction;
  vs_PhysicalRestriction m_PhysicalRestrriction;
  ModifierChange m_modifierChange;
  bool m_holdsStatChanges = false;
};
