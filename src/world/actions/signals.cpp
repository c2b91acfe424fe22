/*
 * Dispatches a signal by the kind stored in its body: one visitor acts it out on the host, the
 * other loads ahead the sounds and effects that it needs. Whether the host is the entity
 * registered in the running scene decides how sounds play and whether shaking and damage happen at
 * all; effects don't ask. Damage can take two steps: it reports its share, then may start a
 * missile, and reports once more if that doesn't start.
 */
#include "world/actions/signals.h"

#include "base/time/transitions.h"
#include "data/constants/const_vars.h"
#include "effect/effect_mgr.h"
#include "effect/signal_safety.h"
#include "engine/core_engine.h"
#include "model/action_records.h"
#include "sound/effect_players.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actors/actor_entity.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/effect_helper.h"
#include "world/entities/entity_factory.h"

namespace {

kv_MissileLaunch launchOf(const kv_Signal_Missile& missile, int actionKey) {
  const auto offset = [](const kv_Vector3D& v) {
    return kv_Vector3D{kv_FiniteOrZero(v.x), kv_FiniteOrZero(v.y), kv_FiniteOrZero(v.z)};
  };
  return {.z_scaling = kv_FiniteOrZero(missile.m_fScalingZ),
          .ld_offsetX = kv_FiniteOrZero(missile.m_ld_offsetX),
          .sourceOffset = offset(missile.m_vSourceOffset),
          .targetOffset = offset(missile.m_vTargetOffset),
          .init_veloc = kv_FiniteOrZero(missile.m_fVeloc),
          .force = kv_FiniteOrZero(missile.m_fForce),
          .dampping = kv_FiniteOrZero(missile.m_fDampping),
          .eff_ing = missile.m_doing_effect,
          .eff_shadow = missile.m_shadow_effect,
          .eff_end = missile.m_ending_effect,
          .ing_hue = kv_FiniteOrZero(missile.m_doing_hue),
          .shadow_hue = kv_FiniteOrZero(missile.m_shadow_hue),
          .end_hue = kv_FiniteOrZero(missile.m_ending_hue),
          .actionKey = actionKey};
}

// An entity draws only the two depths next to its model.
int drawnDepth(int depth) {
  return depth == DepthType::bottom ? DepthType::back : depth == DepthType::top ? DepthType::front : depth;
}

// Does each kind of signal.
struct Firing {
  std::uint32_t signalId;
  bool isTrigger;
  kv_FsmEntity& host;
  const SignalParam& param;

  // The pointer is compared as well as the ID looked up: a host whose ID is unregistered, or
  // belongs to another object, counts as outside the scene.
  bool isInScene() const { return kv_EntityFactory::GetInRunning(host.ID()) == &host; }

  void play(std::uint32_t sound) const {
    if (isInScene()) kv_PlayerWorldSe::Play(int(sound), false, host.CurPos());
    else kv_PlayerSe::Play(int(sound));
  }
  void operator()(const kv_Signal_PlaySound& signal) const { play(signal.sound); }
  void operator()(const kv_Signal_PlayVoice& signal) const { play(signal.sound); }

  void operator()(const kv_Signal_PlayEffect& signal) const {
    if (!kv_SignalSafety::INST) return;
    // Facing decides only the flip, which needs mirroring and a direction that shares a bit with
    // RIGHTDOWN or RIGHTUP. The alternative record below replaces the signal's own whenever
    // mirroring is set and one exists, whichever way the host faces.
    const bool isMirrored = signal.mirroring && (host.DIR() & (kv_eDIR::RIGHTDOWN | kv_eDIR::RIGHTUP));
    const kv_Signal_PlayEffect& shown = signal.mirroring && signal.mirrored ? *signal.mirrored : signal;
    const double hue = kv_FiniteOrZero(shown.hue);
    const kv_ColorMatrix color = kv_ColorMatrix::ofHue(hue);
    kv_SignalSafety::INST->PlayFromKeySafety(
        host.OwnerKey(), signalId, &host, shown.effect, drawnDepth(shown.depth),
        {.matrix = isMirrored ? &qd_Matrix3DHelper::FLIP_X : nullptr, .color = hue != 0 ? &color : nullptr});
  }

  void operator()(const kv_Signal_PlayShaking& signal) const {
    if (!isInScene()) return;
    // The length grows by 3/60 a count, so a shakingCount of 10 gives 0.5.
    qd_EffectHelper::PlayShaking(kv_RunningScene(), &host, signal.shaking_x, signal.shaking_y,
                                 kv_FiniteOrZero(signal.shakingPower), signal.shakingCount * 3.0 / 60);
  }

  void operator()(const kv_Signal_CameraWorking& signal) const {
    const kv_IRunningScene* scene = kv_RunningScene();
    if (!scene || scene->Player() != &host || !(kv_FiniteOrZero(signal.zoom) > 0)) return;
    qd_EffectHelper::TweenSceneScale(scene->SceneScale(), signal.zoom,
                                     kv_Transitions::getTransition(kv_Transitions::EASE_IN_OUT),
                                     kv_FiniteOrZero(signal.seconds), nullptr, true);
  }

  void operator()(const kv_Signal_DamageEvent& signal) const {
    // A trigger that the clock passes while the host awaits contacts does nothing here, since a
    // contact fires it with isContact set. If none is awaited, it goes on like any other damage
    // signal.
    if (!isInScene() || (isTrigger && !param.isContact && host.isAwaitingContacts())) return;
    const bool flies = signal.m_pSignal.has_value();
    // A contact must come with a targetActor, whose ID narrows the report to that one actor;
    // otherwise 0 is passed.
    const std::uint32_t onlyFor = param.isContact ? param.targetActor->ID() : 0;
    if (param.actionKey != 0)
      kv_BattleEventHelper::DoInvoke(&host, param.actionKey, param.ratio, kv_ActionPriority::DISPLAY, onlyFor, flies);
    // launch is tested before the action key, so a missile can fly even for action 0, which
    // reports nothing. When it doesn't start, the missile's report is made at once instead.
    if (flies && !launch(*signal.m_pSignal) && param.actionKey != 0)
      kv_BattleEventHelper::DoInvokeForMissile(&host, param.actionKey);
  }

  bool launch(const kv_Signal_Missile& missile) const {
    kv_EntityEffectPool* pool = kv_EntityEffectPool::INST;
    // Even an unguided missile, which is given the fixed targetPos, needs a target actor that
    // isn't gone; only a guided one is handed the actor itself.
    if (!pool || !param.targetActor || param.targetActor->IsGone()) return false;
    const kv_MissileLaunch launch = launchOf(missile, param.actionKey);
    return missile.m_bGuidedType ? pool->Fire_GuidedMissile(host, *param.targetActor, launch)
                                 : pool->Fire_Missile(host, param.targetPos, launch);
  }
};

// Loads what each kind will play.
struct Caching {
  static void sound(int id) {
    if (kv_SoundManager::INST) kv_SoundManager::INST->CacheFromKey(id);
  }
  static void effect(int key) {
    // Keys of 0 or less are skipped, so a missile may leave out any of its three effects.
    if (kv_EffectMgr::INST && key > 0) kv_EffectMgr::INST->RegistFromKey(key);
  }

  void operator()(const kv_Signal_PlaySound& signal) const { sound(int(signal.sound)); }
  void operator()(const kv_Signal_PlayVoice& signal) const { sound(int(signal.sound)); }
  void operator()(const kv_Signal_PlayEffect& signal) const { effect(signal.effect); }
  void operator()(const kv_Signal_CameraWorking&) const {}
  void operator()(const kv_Signal_PlayShaking&) const {
    // The record isn't consulted: all three sounds are loaded for any shaking signal.
    for (const int id :
         {kv_ConstVars::SHAKING_SND_SHORT, kv_ConstVars::SHAKING_SND_MID, kv_ConstVars::SHAKING_SND_LONG})
      sound(id);
  }
  void operator()(const kv_Signal_DamageEvent& signal) const {
    if (const auto& missile = signal.m_pSignal)
      for (const int key : {missile->m_doing_effect, missile->m_shadow_effect, missile->m_ending_effect}) effect(key);
  }
};

}  // namespace

void qd_SignalHelper::DoSignal(const kv_Signal& signal, kv_FsmEntity& host, const SignalParam& param) {
  std::visit(Firing{signal.ID, signal.Trigger, host, param}, signal.body);
}

void qd_SignalHelper::RegistCaching(const kv_Signal& signal) { std::visit(Caching(), signal.body); }
