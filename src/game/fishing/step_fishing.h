#pragma once

#include "base/events/pending_request.h"
#include "game/fishing/fishing_play_screens.h"
#include "game/fishing/fishing_rules.h"
#include "game/places/step_core_running.h"

class Home_Player;
class kv_MessageRef;
struct CPacket_FISHING_CASTING_RES;
struct CPacket_FISHING_CATCH_FISH_RES;
struct kv_FishingPlaceInfoType;

// The place where the player fishes, and does not walk. The rules decide; this shows them and speaks with the server.
class Step_Fishing final : public Step_CoreRunning {
 public:
  // The one way into it, behind the loading screen. A place that cannot be built leads home.
  static void SwitchStepToFishing(int placeCid);
  static Step_Fishing* running();  // null while another scene runs, or none

  explicit Step_Fishing(const kv_FishingPlaceInfoType& place);
  void dispose() override;

  void OnRecvCasting(const CPacket_FISHING_CASTING_RES& answer);
  void OnRecvCatchFish(const CPacket_FISHING_CATCH_FISH_RES& answer);

  const FishingRules& rules() const { return m_rules; }
  kv_CoreEntity* Player() const override;
  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;

 private:
  using Hint = FishingPlay_UI::Hint;
  using Phase = FishingRules::Phase;

  ~Step_Fishing() override;
  static void build(int placeCid);
  bool CreatePlayer(const kv_Vector3D& position) override;
  void OnLoadingComplete(bool teleport) override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  void onPress();
  void onRelease();
  void onCancel();
  void enterPhase(Phase phase);
  void startAgain(Hint hint);
  void ask(kv_MessageRef question);
  void sendCast();
  void sendEnd();
  void pose(std::uint32_t state);  // a FISHING_… of kv_FsmType
  Hint hint() const;
  void aimCamera();

  const int m_depth;  // of the water
  FishingRules m_rules;
  Phase m_shown = Phase::Ready;
  Hint m_word = Hint::Ready;  // what the last cast has come to
  kv_PendingRequest m_question{[this] { startAgain(Hint::Ready); }};
  kv_Ref<Home_Player> m_player;
  kv_Ref<FishingPlay_UI> m_play;
  kv_Ref<FishingResult_UI> m_result;
};
