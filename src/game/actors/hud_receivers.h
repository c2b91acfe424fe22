#pragma once

#include <string_view>

#include "objects/ref.h"

class Actor_CoreEntity;
class InstantEntityManager;
class kv_ActorEntity;
class kv_FsmEntity;
class kv_IEntity;
class kv_IMap;
struct CPacket_DRAGON_FORM_NOTIFY;
struct FriendSkillUserData;

// What the battle tells the screens of its HUD, which derive from these. It goes on without them.
//   if (auto* const skills = kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill)) …

class TargetGaugeReceiver {  // MissionTargetingGuage
 public:
  // Both ignore null.
  virtual void AttachTarget(kv_ActorEntity* target) = 0;
  virtual void RemoveTarget(kv_ActorEntity* target) = 0;

 protected:
  ~TargetGaugeReceiver() = default;
};

// The rows of skill buttons. The player's is at the bottom; partner, dragon and fellow switch share its place. Calls
// for a row that there is not do nothing.
class SkillLayerReceiver {  // Skill
 public:
  // The player or a fellow. One that has a row already keeps it. The friend's skill is for the player alone.
  virtual void CreateSkillButtonGroup(Actor_CoreEntity* target, const FriendSkillUserData* friendSkill,
                                      bool isPlayer = false) = 0;
  virtual void CreateSkillButtonGroup_MultiUser(Actor_CoreEntity* target) = 0;
  virtual void CreateSkillButtonGroup_Partner(Actor_CoreEntity* target) = 0;
  virtual void CreateSkillButtonGroup_Dragon(Actor_CoreEntity* player, int dragonCid) = 0;
  virtual void CreateFellowSwitchingBtnGrp(Actor_CoreEntity* target) = 0;

  virtual void SetVisibleSkillBtnGroup_Party(const kv_IEntity* owner, bool visible) = 0;
  virtual void SetVisibleSkillBtnGroup_Partner(bool visible) = 0;
  virtual void SetVisibleSkillBtnGroup_Dragon(bool visible) = 0;
  virtual bool IsDragonButtonSkillGroup() const = 0;

  // At a portal.
  virtual void RemoveSkillButtonPartyGroupAll() = 0;
  virtual void RemoveSkillBtnExtraGroupAll() = 0;

  // --- Among several users ---
  virtual void SetPartnerNumber(int userNum) = 0;
  virtual void SetPeopleNumber(const kv_IEntity* owner, int userNum) = 0;
  virtual void PlayDieViewBar(const kv_IEntity* owner, bool isDead) = 0;         // false: it lives again
  virtual void DieLabelState(const kv_IEntity* owner, bool isBeingRevived) = 0;  // false: that has failed

 protected:
  ~SkillLayerReceiver() = default;
};

// The limit points, and the button that makes a dragon of the player. It follows the player's points by itself.
class FeverGaugeReceiver {  // MissionLPBar
 public:
  virtual void SetEnable(bool enable) = 0;  // false while the partner has the field

  // Collected items are drawn over the HUD. Both may be null; tell it again after each portal.
  virtual void InitInstantMgr(InstantEntityManager* items, kv_IMap* world) = 0;

  // --- Around one transformation, in this order ---
  virtual bool Recv_DRAGON_FORM_NOTIFY(const CPacket_DRAGON_FORM_NOTIFY& notice) = 0;
  virtual void SetDuration(double seconds) = 0;
  virtual void StartDecrease() = 0;

  // --- Around one summoning of a dragon by several users. Runes count from 0. ---
  virtual void ViewRealDragonRune(bool view) = 0;
  virtual void SetInitRuneNumber(int a, int b, int c) = 0;  // cells of the empty runes
  virtual void SetRuneOn(int rune, int cell, int startEffect, int idleEffect) = 0;
  virtual void UnViewRuneReady() = 0;

 protected:
  ~FeverGaugeReceiver() = default;
};

// What a fallen player sees of itself, among several users.
class ReviveReceiver {  // Revive
 public:
  virtual void SetCharNumber(int number) = 0;                                  // shown as "2P"
  virtual void SetUserRender(bool own, const kv_Ref<kv_FsmEntity>& user) = 0;  // a dummy

 protected:
  ~ReviveReceiver() = default;
};

// The count of a chain of skills, and what it brings.
class SkillChainReceiver {  // SkillConnect
 public:
  // Each count starts the time anew, and goes on after a pause.
  virtual void SetConnectCnt(int count, int buffStep = 0) = 0;  // below 1: nothing
  virtual void SetBufValue(std::string_view text) = 0;          // slides in
  virtual void OnMsgPause() = 0;
  virtual void OnMsgResume() = 0;
  virtual void OnMsgSkillConnectEnd() = 0;

 protected:
  ~SkillChainReceiver() = default;
};
