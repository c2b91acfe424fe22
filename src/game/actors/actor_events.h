#pragma once

#include <cstdint>

#include "objects/listeners.h"

class kv_IRenderableObject;

// What an actor of the client raises on itself: by a late call, unless it says otherwise.
struct kv_EventType_NetEntity {
  using Face = kv_EventType<kv_Ref<kv_IRenderableObject>>;  // may be none

  // With the reason (a StatusReason): 0 while blows land and where there is none, 2 on death.
  static inline const kv_EventType<int> UPDATE_DAMAGE_HP{"updatedmghp"};
  static inline const kv_EventType<int> UPDATE_STATUS{"updatestatus"};  // the UpdateStatusType
  static inline const kv_EventType<> UPDATE_STATUS_EX{"updatestatusex"};
  static inline const kv_EventType<int> UPDATE_LP{"updatelp"};                      // the new limit points
  static inline const kv_EventType<> UPDATE_DAMAGE_HP_TARGET{"updatedmghptarget"};  // a blow of its own has landed

  static inline const kv_EventType<std::uint32_t> DIE_ENTITY{"dieentity"};  // its id
  static inline const kv_EventType<> DIE_ANI_END{"dieAniEnd"};
  static inline const kv_EventType<> REMOVE_ENTITY{"disposeentity"};  // at once, from inside its dispose()
  static inline const kv_EventType<> REVIVE_ENTITY{"revive_entity"};

  static inline const kv_EventType<> BEGIN_BATTLE{"beginbattle"};
  static inline const kv_EventType<> END_BATTLE{"endbattle"};
  static inline const kv_EventType<bool> CHANGE_IN_VIEWPORT{"changeinviewport"};  // true: it is inside

  static inline const Face UPDATE_SNAPSHOT{"updatesnapshot"};
  static inline const Face UPDATE_SNAPSHOT_DRAGON{"updatesnapshot_dragon"};
  static inline const Face FELLOW_SWITCH_TO_PLAYER{"fellowSwitch_to_player"};
  static inline const Face FELLOW_SWITCH_TO_PARTNER{"fellowSwitch_to_partner"};

  static inline const kv_EventType<> TRANSFORMER_DRAGON_TRANSFORM{"transformer_dragon_transform"};
  static inline const kv_EventType<> TRANSFORMER_DRAGON_TRANSFORM_END{"transformer_dragon_transform_end"};
};

// What becomes of an actor's skills, for their buttons. With the SkillCID, where there is a number.
struct kv_EventType_SkillMonitor {
  // On the actor.
  static inline const kv_EventType<int> SKILL_BEGIN{"skillbegin"};
  static inline const kv_EventType<int> SKILL_CASTING_START{"skillcastingstart"};
  static inline const kv_EventType<int> SKILL_LAUNCHED{"skilllaunched"};
  static inline const kv_EventType<int> SKILL_CANCEL{"skillcancel"};
  static inline const kv_EventType<int> SKILL_ERROR{"skillerror"};
  static inline const kv_EventType<int> SKILL_END{"skillend"};
  static inline const kv_EventType<int, bool> SKILL_COOLTIME_BEGIN{"skillcooltimebegin"};  // and the force flag
  static inline const kv_EventType<int> SKILL_COOLTIME_END{"skillcooltimeend"};
  static inline const kv_EventType<> SKILL_STATUS_RESET{"skillstatusreset"};

  // On the player's data, with the uid of the friend's actor first.
  static inline const kv_EventType<std::uint32_t, int> SKILL_LAUNCHED_FRIEND{"skilllaunchedfriend"};
  static inline const kv_EventType<std::uint32_t, int> SKILL_END_FRIEND{"skillendfriend"};
};
