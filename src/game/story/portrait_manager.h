#pragma once

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "base/events/pending_request.h"
#include "game/scenes/core_scene.h"
#include "game/story/story_scene_choice.h"
#include "objects/call.h"
#include "sound/bgm_scene.h"

class kv_CoreLayerUI;
class Portrait_UI;
class PortraitController;
struct kv_StorySceneInfoType;

struct EPortraitRenderType {
  enum : int { NONE, STORY_SCENE, INTERACTION, SHOP, MAX };
};

// The story layer: it plays the scenes of the story and the talks of NPCs over whatever runs below, and takes every tap
// while it does. There is one for the whole run, which outlives all places and is on the stack only while it shows
// something.
//   PortraitMgr::INST->PlayStoryScene(row, {this, [this](bool) { goOn(); }});
//
// Most scenes it chooses itself, whenever the player comes to another place (story_scene_choice.h). Every mission
// starts and ends through it: whoever raises ENTRANCE_MISSION or COMPLETE_MISSION goes on when the event's callback
// comes, which it does exactly once, with or without a scene.
class PortraitMgr final : public kv_CoreScene, public kv_IBGMScene {
 public:
  static inline PortraitMgr* INST = nullptr;

  PortraitMgr();
  void dispose() override;

  // --- Playing. What is shown leaves first. The callback comes once, with true, when this has left: behind the black
  // loading screen if that is asked for. With a window whose document is missing or damaged nothing can be shown. ---

  // Then, and without a row, it calls back at once, with false. `bSendingComplete`: the server hears of its end.
  void PlayStoryScene(const kv_StorySceneInfoType* storySceneinfo, kv_Call<bool> after_event = nullptr,
                      bool after_loadingBar = false, bool bSendingComplete = false);
  // Nothing happens for the one that was started last, unless setPrevInveractionCID() has named another since.
  // `onLastPage` goes on when all has been said, and ends the talk by TryToLeave(), which comes by itself without it.
  void PlayInteraction(int nInteractiveCID, kv_Call<bool> after_event = nullptr, bool after_loadingBar = false,
                       kv_Call<> onLastPage = nullptr);
  void PlayShopPortrait(int npcDialogCID);

  void TryToLeave();
  bool isLeaving() const { return bool(m_reservedLeaveEvent); }  // it waits for the loading screen
  void OffPortrait();                                            // shows nothing any more, but stays on the stack

  static bool isPlaying() { return INST && INST->m_iPortraitType != EPortraitRenderType::NONE; }
  int portraitType() const { return m_iPortraitType; }  // an EPortraitRenderType
  void setPortraitType(int type) { m_iPortraitType = type; }
  bool IsPlayInteraction() const { return m_iPortraitType == EPortraitRenderType::INTERACTION; }
  bool IsPlay() const { return m_bIsPlay; }  // a scene has played since a mission was last entered or completed
  bool IsBackground() const;                 // the current scene has one, and hides what lies below
  void setPrevInveractionCID(int cid) { m_prevInteractionCID = cid; }
  bool interactionEndClickSkip = false;  // the tap that ended a talk is no tap on the town

  // The scenes of missions that the player has cleared are passed over.
  bool SkipClearMissionStoryScene() const { return m_bIsSkipClearMissionStoryScene; }
  void setSkipClearMissionStoryScene(bool skip) { m_bIsSkipClearMissionStoryScene = skip; }

  // --- For the dialogue window and the scene player ---

  PortraitController& GetPortrait() const { return *m_portraitController; }
  void NextPage(int textCID);
  void SetTextSpeed(double textSpeed);
  void OnCompleteStoryScene();  // its last page is done
  void OnCompleteTalk();        // likewise

  enum : int { SHAKINGNONE = 1, SHAKINGCIRCLE, SHAKINGNORMAL };
  void ChangeShaking(int shakingIdx, int powerX, int powerY);
  int shakingType() const { return m_ishakingType; }
  kv_Point shakingPower() const { return m_shakingPower; }

  void Recv_StorySceneComplete() { m_completion.end(); }  // for the answer's hook

  // --- Music and sounds, in ms ---

  void PlayInteraction_BGM(int bgmCid, double fadeInTime);
  void StopInteraction_BGM(double fadeOutTime, bool isPlayBefore = true);
  void PlayBeforeSceneBGM(int cid);
  // One stand-by sound plays at a time, and holds its page.
  void PlayInteraction_Sound(int cid, bool isStandBy = false);
  void StopStandBySound();
  void StopAllSeSound();
  int LastSceneBgmCid() const { return m_LastSceneBgmCid; }  // what played when the last scene began
  int standByActiveId() const { return m_StandByActiveId; }
  bool bCompleteStandBySound() const { return _bCompleteStanbySound; }
  void OnEnteringBgmScene() override;
  void OnLeavingBgmScene() override;

  // --- As a layer ---

  int EPriority() const override { return kv_EScenePriority::HIGH; }
  bool IsSkipNextRendering() const override;
  bool OnEntering() override;
  void OnLeaving() override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 private:
  ~PortraitMgr() override;
  struct MissionEvent {
    StorySceneOpenPlaceType place;
    int mission;
    kv_Call<bool> end, begin;
  };
  struct Menu {  // what the story has put away
    int hud = 0;
    std::vector<int> nodes;
    std::vector<int> icons;
  };

  Portrait_UI& window() const;
  bool hasWindow() const;
  std::array<kv_CoreLayerUI*, 2> screens() const;
  void enter(int portraitType, kv_Call<bool> after_event, bool after_loadingBar);
  void endShown();
  void leave();
  void Init();
  void _deActiveHometownUI();
  void restoreMenu();

  void listen();
  template <auto Type>  // a StorySceneOpenPlaceType
  void onPlace() {
    m_place.type = Type;
    openIfFree();
  }
  void onEntranceMission(int mission, const kv_Call<bool>& end, const kv_Call<bool>& begin);
  void onCompleteMission(int mission, const kv_Call<>& end);
  void onScreenActivated(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onScreenDeactivated(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void openIfFree();
  bool isBusy() const { return m_curStorySceneInfocid != 0 || isLeaving(); }
  void changeMission(MissionEvent event);
  void playWaitingEvents();
  void StorySceneOpen(const MissionEvent& event, bool after_loadingBar);
  bool isSkipped(const kv_StorySceneInfoType& scene) const;

  void StopWorldBgm();
  void takeMusic();
  void ON_COMPLETE_STANDBY(int activeId);
  void ON_COMPLETE_SE(int activeId);

  kv_Ref<PortraitController> m_portraitController;
  int m_iPortraitType = EPortraitRenderType::NONE;
  int m_curStorySceneInfocid = 0, m_prevInteractionCID = 0;
  bool m_backGround = false, m_bIsPlay = false;
  kv_PendingRequest m_completion;  // of the last scene: the next one waits for the answer
  bool _bSendingComplete = true;
  kv_Call<bool> _after_function;
  kv_Call<> m_onLastPage;
  bool _after_loadingBar = false;
  kv_Ref<kv_IBase> m_reservedLeaveEvent;  // owns the call that waits, which does nothing without it
  std::optional<Menu> m_menu;

  StoryPlace m_place;
  std::vector<MissionEvent> m_waitingEvents;  // until the scene is over
  bool m_bIsSkipClearMissionStoryScene = false;
  int m_replayedMission = 0;  // that was entered last, if it had been cleared before

  int m_ishakingType = SHAKINGNONE;
  kv_Point m_shakingPower;

  bool m_isBgmScene = false, m_bPlayingBgm = false;
  int m_pageBgmCid = 0;  // what a page has asked for
  int m_LastSceneBgmCid = 0, m_StandByActiveId = -1;
  bool _bCompleteStanbySound = false;
  std::set<int> m_PlayingSeSoundTable;  // active ids
};
