#pragma once

#include <string_view>
#include <vector>

#include "game/actors/entities/screen_entity.h"
#include "game/scenes/core_scene.h"
#include "objects/call.h"

class kv_CoreLayerUI;
class kv_Tween;

// A cut-in over the running battle: it darkens the field, draws the caster and its targets again above the darkness,
// and plays effects and voices. While it is on the stack no screen is drawn and no input reaches the layers below.
//   const auto cutIn = kv_Make<Step_BattleEffect>();
//   cutIn->PlayDarkness(owner, {}, 4000, 0.8);
//   kv_EngineINST->Enter(cutIn);
// It is used once: it disposes of itself after it has left, also when somebody else takes it off the stack. Then its
// callbacks do not come any more.
class Step_BattleEffect final : public kv_CoreScene {
 public:
  using Entities = std::vector<kv_CoreEntity*>;
  enum State { IDLE, FADE_IN, DURATION, FADE_OUT };

  static void LeaveAll();  // when the place is left

  Step_BattleEffect();
  void dispose() override;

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

  kv_Ref<kv_CoreEntity> Caster() const { return m_caster.lock(); }
  int state() const { return m_state; }
  int darknessAlpha() const;  // of the present frame, 0 to 255

  // --- As a layer ---

  int EPriority() const override { return kv_EScenePriority::HIGH + 1; }
  bool IsSkipNextRendering() const override { return false; }
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  bool OnEntering() override;
  void OnLeaving() override;

 private:
  using Observed = std::vector<kv_Weak<kv_CoreEntity>>;

  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void renderSpotlight(kv_IRenderer& renderer) const;
  bool isLit(const kv_CoreEntity& entity) const;

  void spotlight(kv_CoreEntity* caster, const Entities& targets);
  void fadeTo(double position, double seconds, void (Step_BattleEffect::*done)());  // in place of a fade that runs
  void onDarknessFaded();
  void onFaded();
  void letGo();  // of the clock, the interface and the entities

  void speak(const std::string& title, int voiceTextTid);
  void endCutIn();
  void resumeGame();

  int m_state = IDLE;
  bool m_leavesByItself = false;  // a darkness, not a caller's fades
  std::int64_t m_startTick = 0;   // ms on the real clock
  int m_durationMs = 0;
  double m_darkness = 0;
  double m_fading = 0;  // 1: not dark at all, 0: dark. The curve overshoots.
  const kv_Ref<kv_Tween> m_tween;
  kv_Call<> m_onComplete, m_onDuration;

  kv_Weak<kv_CoreEntity> m_caster;
  Observed m_targets;
  Observed m_lowered;  // those whose depth it has changed, once each
  bool m_rendersActors = true;

  const kv_Ref<UI_ScreenEntity> m_cutIn, m_centre;  // they carry effects
  kv_Weak<kv_CoreLayerUI> m_voiceText;              // while it is shown
  bool m_isOnStack = false, m_pausesGame = false;
};
