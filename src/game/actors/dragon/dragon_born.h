#pragma once

#include "game/actors/dragon/transformer.h"
#include "resource/resource.h"

class Actor_CoreEntity;
class kv_IconRenderable;
struct kv_DragonFormInfoType;

// The dragon form of a user. Transform() begins some seconds of casting, and the model changes in the middle of them.
// Then the time runs, until it is over or the dragon has fallen. What concerns the screen, the skill buttons, the
// colour of the map and the guides happens for the local player alone, so all users share the steps.
class kv_Transformer_DragonBorn : public kv_IBase, public kv_ITransformer {
 public:
  static bool IsDragonPossible(int missionCid);

  explicit kv_Transformer_DragonBorn(Actor_CoreEntity& owner);
  void dispose() override;        // leaves a form that goes on to the registry
  void RegistCaching() override;  // before the first Transform()

  const kv_DragonFormInfoType* DragonInfo() const { return m_pDragonInfo; }  // null before it was ever set
  void SetProperties(const kv_TransformerProperties& properties) override;   // a form has its row to the end

  void Transform(kv_Call<> castingEnded = nullptr) override;
  void Update(double elapsed) override;
  void EndTransform() override;
  void OnMissionEnd() override;  // and there will be no other
  bool IsTransformed() const override;
  bool hasOtherModel() const override { return m_hasDragonModel; }
  bool hasOwnSkills() const override { return IsTransformed() && m_modelChange == NOTHING; }
  double secondsLeft() const override { return m_bStartDecrease ? m_TransformDuration : 0; }

  void OnMovedByPortal() override {}
  void OnPotalLoadingComplete();  // of the local player
  void UpdateSnapShot();          // tells its icon

 protected:
  ~kv_Transformer_DragonBorn() override;

  bool isOwnerThere() const;
  Actor_CoreEntity& owner() const { return *m_pOwner; }
  bool isUnderWay() const { return m_castingEnd != NOTHING || m_bStartDecrease; }
  void goOnFrom(int dragonCid, int seconds);  // as a dragon, at once
  void setActivated(bool activated);

 private:
  static constexpr int NOTHING = -1;  // no late call, no effect

  bool isLocalPlayer() const;

  // The casting, step by step.
  void playCastingEffects() const;
  void showOnScreen();
  void PlayCutInEffect();
  void OnTranformCastingEnd();
  void OnTransformEffectEnd();
  void cancelSteps();

  void ChangeModel();
  void onDragonLoaded();
  void ChangeModelBack();
  static void darkenMap(bool slowly);
  static void brightenMap();
  void showModeEffect();
  void stopScreenEffects();
  void playEndEffect() const;
  void CreateDragonSkillGroup();
  void showButtons() const;

  Actor_CoreEntity* m_pOwner;
  const kv_DragonFormInfoType* m_pDragonInfo = nullptr;
  kv_Ref<kv_IconRenderable> m_DragonSnapShot;
  kv_Ref<kv_Resource_Inst> m_PreloadedTransformModel, m_PreloadedTransformEquip, m_PreloadedOriginModel;
  int m_ModeEffectId = NOTHING, m_GenderEffectId = NOTHING;
  int m_modelChange = NOTHING, m_castingEnd = NOTHING;  // the late calls
  double m_TransformDuration = 0;                       // seconds
  bool m_bStartDecrease = false, m_bMissionDoing = true, m_hasDragonModel = false;
  kv_Call<> m_OnCompleteTranformEffect;
};

// That of the other users, whose actors are made anew behind each portal.
class kv_Transformer_DragonBorn_User final : public kv_Transformer_DragonBorn {
 public:
  using kv_Transformer_DragonBorn::kv_Transformer_DragonBorn;
  void OnMovedByPortal() override;
};
