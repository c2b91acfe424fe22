#pragma once

#include <string_view>
#include <vector>

#include "game/scenes/core_scene.h"
#include "objects/call.h"

class kv_CoreEntity;

// A cut-in over the running battle: it darkens the field, draws the caster and its targets again above the darkness, and
// plays effects and voices. While it is on the stack no screen is drawn and no input reaches the layers below.
//   const auto cutIn = kv_Make<Step_BattleEffect>();
//   cutIn->PlayDarkness(owner, {}, 4000, 0.8);
//   kv_EngineINST->Enter(cutIn);
// It is used once: it disposes of itself after it has left, also when somebody else takes it off the stack. Then its
// callbacks do not come any more.
class Step_BattleEffect final : public kv_CoreScene {
 public:
  using Entities = std::vector<kv_CoreEntity*>;
  enum State { IDLE, FADE_IN, DURATION, FADE_OUT };

  // Loads the voices of cut-ins in advance; with a caster those of friends too, which fit its gender.
  static void RegistCaching(kv_CoreEntity* caster);
  using kv_CoreScene::RegistCaching;

  // Darkens for that long in real time, and then leaves by itself. `onDuration` is called once it is dark.
  void PlayDarkness(kv_CoreEntity* caster, const Entities& targets, int durationMs, double darkness,
                    kv_Call<> onComplete = nullptr, bool renderActor = true, kv_Call<> onDuration = nullptr);
  // One fade, in real seconds. With a callback the overlay stays until its user plays on or leaves it; without one it
  // leaves after a FADE_OUT.
  void PlayFading(kv_CoreEntity* caster, const Entities& targets, double seconds, double darkness,
                  kv_Call<> onComplete = nullptr, bool renderActor = true, int fadeTag = FADE_IN);

  // On top of a darkness or a fade. An effect of key 0 does nothing at all, and calls nobody back.
  void PlayEffect(int effectKey, bool hasVoiceText, std::string_view title, int voiceTextTid, bool pauseGame);
  void PlayEffect_impl(int effectKey, kv_Call<> ended = nullptr);  // in the centre
  void PlayFriendSkillVoice();

  void ForceLeave();  // fades back and leaves
};
