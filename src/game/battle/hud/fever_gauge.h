#pragma once

#include <array>

#include "game/actors/hud_receivers.h"
#include "ui/screens/layer_ui.h"

class InstantEntityManager;
class kv_ImageMaterial;
class Net_User;

// The player's limit points, in three steps. From the first full one on a tap makes a dragon of the player; meanwhile
// the gauge drains. Among several users the same button summons the great dragon, once all three runes are lit.
class BattleFeverGauge final : public kv_CoreLayerUI, public FeverGaugeReceiver {
 public:
  static constexpr int STEPS = 3;

  int Lp() const { return m_Lp; }  // as shown
  int Step() const { return m_Step; }
  void UpdateLp(double newLp);

  void SetEnable(bool enable) override;
  void InitInstantMgr(InstantEntityManager* items, kv_IMap* world) override;

  bool Recv_DRAGON_FORM_NOTIFY(const CPacket_DRAGON_FORM_NOTIFY& notice) override;
  void SetDuration(double seconds) override;
  void StartDecrease() override;

  void ViewRealDragonRune(bool view) override;
  void SetInitRuneNumber(int a, int b, int c) override;
  void SetRuneOn(int rune, int cell, int startEffect, int idleEffect) override;
  void UnViewRuneReady() override;

  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  void RegistCaching() override;

 protected:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;

 private:
  struct Rune {
    kv_Ref<kv_ImageMaterial> image;
    int idleEffect = 0;
    bool isFull = false;
  };

  void showElement(const Net_User& owner);
  void OnUpdateLp();
  void OnChangeGaugeStep(int step);
  void UpdateGaugeUI(double newLp);
  void showTimeLeft(const Net_User& dragon);
  void watchSkills();

  bool isAvailable() const;
  void ActivateTransformBtn();
  void DeactivateTranformBtn();
  void StartAvailableEffect();
  void StopAvailableEffect() { stop(m_AvailableEffId); }

  void _OnStartTrasform();
  void reserveTap(bool isReserved);
  void requestSummon();
  void onRuneLit(Rune& rune, int idleEffect);
  bool areRunesFull() const;
  void armSummon();
  void resetSummon();

  // On the middle of the control. Gives the effect's id, or 0.
  static int play(kv_CoreControl& on, int effectKey, bool repeats = false, kv_Call<> ended = nullptr);
  static void stop(int& effectId);

  kv_Weak<Net_User> m_pOwner;
  kv_Weak<InstantEntityManager> m_pInstantEntityMgr;
  kv_Weak<kv_IMap> m_pWorld;

  int m_Lp = 0, m_MaxLp = 0, m_Step = 0;
  int m_TempTime = 1;                  // points that a second of the form takes
  bool m_bTransformActivated = false;  // it shows the time that is left of it
  double m_TimeForPacketWaitTime = 0;  // seconds in which the button stays locked after the notice
  bool m_bTranformReserved = false;    // a tap waits for the end of a skill

  std::array<Rune, STEPS> m_runes;
  bool m_nStateRealDragon = false;  // the button summons
  // Running effects, or 0.
  int m_OnAvailableEffId = 0, m_AvailableEffId = 0, m_nEffSummonReadyId = 0, m_summonEffId = 0, m_gainEffId = 0;

  std::array<kv_Ref<kv_ImageMaterial>, STEPS> m_vStepImgList;
  kv_Ref<kv_CoreControl> m_GrpEffTargetBtn, m_GrpEffTargetGage, m_grpDragonRune;
  kv_Point m_buttonPlace;
};
