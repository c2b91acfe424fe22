#pragma once

#include <vector>

#include "game/scenes/step_core_running.h"
#include "objects/call.h"

class Home_Npc;
class Home_Player;

// The player's own town, with its navigation and HUD.
class Step_Hometown : public Step_CoreRunning {
 public:
  // The one way into it, from anywhere, behind the loading screen. The call comes when the town has been entered or
  // could not be built, but not when one runs already.
  static void SwitchStepToHometown(kv_Call<> onComplete = nullptr);

  static Step_Hometown* running();  // null while another scene runs, or none

  // Work for when the player has arrived in the next town, or is led back to this one. No guide opens there while some
  // waits.
  static void ReserveOnEntered(kv_Call<> onEnter);
  static bool IsHasReserveOnEntered();

  static Home_Npc* Find_HomeNpcFromCID(int targetCID);  // in whatever scene runs

  Step_Hometown();
  void dispose() override;

  kv_CoreEntity* Player() const override;
  void StopPlayer();

  // True: the request waits behind the loading screen, and leaves also when the town has gone by then. On false nothing
  // is queued, and the player has been told why.
  bool OnStartMission(int missionCId);
  bool OnStartFishing(int fishingCId);
  bool OnGotoMetroPolis(int missionCId);
  static void PopupWarnningAPLack();

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 protected:
  ~Step_Hometown() override;

  bool CreatePlayer(const kv_Vector3D& position) override;
  void FUNC_Loaded(bool teleport) override;
  void OnLoadingComplete(bool teleport) override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  static void build(const kv_Call<>& onComplete);
  void RegistNotiChangeEvent() { SetNotiChangeEvent(true); }
  void RemoveNotiChangeEvent() { SetNotiChangeEvent(false); }
  void SetNotiChangeEvent(bool add);
  void OnChangeNoti();
  void aimCamera();
  void goBack();

  kv_Ref<Home_Player> m_player;
  bool m_isLoaded = false;
  bool m_bProcPicking = false;  // the present press is used up, and does not walk
};
