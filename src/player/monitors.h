#pragma once

#include <cstdint>

#include "player/model_base.h"

// Models without data, where code that is far apart meets:
//   kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DIE_ACTOR, uid, cid);
// The events of screens and buttons are in ui/screens/state_monitor.h.

// By a late call, with the caster's uid, the target's uid and the StateEffectCID.
struct kv_EventType_StateEffectMonitor {
  using Type = kv_EventType<std::uint32_t, std::uint32_t, int>;
  static inline const Type SKILL_PERIODIC_EFFECT{"stateeffect"};
  static inline const Type SKILL_STATE_EFFECT_BEGIN{"stateeffectbegin"};
  static inline const Type SKILL_STATE_EFFECT_END{"stateeffectend"};
};

struct kv_EventType_ActorMonitor {
  // With the actor's uid and content id, from inside its dispose() or its dying: a listener must not dispose it.
  static inline const kv_EventType<std::uint32_t, int> REMOVE_ACTOR{"removeactor"};
  static inline const kv_EventType<std::uint32_t, int> DIE_ACTOR{"dieactor"};
  static inline const kv_EventType<std::uint32_t> DISCONNECTED_USER_ACTOR{"disconnected_user_actor"};  // the user's uid
  static inline const kv_EventType<std::uint32_t> START_COMBAT{"startcombat"};  // the uid of the player's new target
  static inline const kv_EventType<> END_COMBAT{"endcombat"};
};

// By a late call.
struct kv_EventType_Metropolis {
  static inline const kv_EventType<> BEGIN_METROPOLIS{"beginmetropolis"};  // its map has loaded; not after a teleport
  static inline const kv_EventType<> END_METROPOLIS{"endmetropolis"};
};

// Of the fishing place, by a late call. The others are raised by its own screens.
struct kv_EventType_Fishing {
  static inline const kv_EventType<> ENTER_FISHING{"fishing_enter"}, EXIT_FISHING{"fishing_exit"};
  static inline const kv_EventType<> CONTROL_DOWN{"fishing_control_down"}, CONTROL_UP{"fishing_control_up"},
      CONTROL_CANCEL{"fishing_control_cancel"};
  static inline const kv_EventType<> EFFECT_START{"fishing_effect_start"}, EFFECT_END{"fishing_effect_end"};
};

class kv_StateEffectMonitor final : public kv_ReadyModel {
 public:
  using kv_ReadyModel::kv_ReadyModel;
  void changed() override {}

  void OnStateEffectBegin(std::uint32_t uidCaster, std::uint32_t uidTarget, int cidStateEffect) {
    DispatchEventWith(Event::SKILL_STATE_EFFECT_BEGIN, uidCaster, uidTarget, cidStateEffect);
  }
  void OnStateEffectEnd(std::uint32_t uidCaster, std::uint32_t uidTarget, int cidStateEffect) {
    DispatchEventWith(Event::SKILL_STATE_EFFECT_END, uidCaster, uidTarget, cidStateEffect);
  }
  void OnPeriodicEffect(std::uint32_t uidCaster, std::uint32_t uidTarget, int cidStateEffect) {
    DispatchEventWith(Event::SKILL_PERIODIC_EFFECT, uidCaster, uidTarget, cidStateEffect);
  }

 private:
  using Event = kv_EventType_StateEffectMonitor;
};

class kv_ActorEntityMonitor final : public kv_ReadyModel {
 public:
  using kv_ReadyModel::kv_ReadyModel;
  void changed() override {}
};
