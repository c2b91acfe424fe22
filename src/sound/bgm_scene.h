#pragma once

#include <vector>

#include "objects/ref.h"
#include "platform/loop.h"

// Something that brings its own music: the running scene, a screen, the story, a victory. It must be a kv_IBase too.
class kv_IBGMScene {
 public:
  virtual void OnEnteringBgmScene() = 0;  // the music is its own now
  virtual void OnLeavingBgmScene() = 0;   // it pauses what it plays, unless it has lost the music before

 protected:
  ~kv_IBGMScene() = default;
};

// The stack of those who want the music; the top has it. When one leaves, the one below gets it back only 150 ms later,
// so that it is not heard between two screens. Scenes are only observed: one that was disposed is told nothing.
class kv_BGMSceneMgr {
 public:
  static constexpr int REVERVED_WAIT_TIME = 150;  // ms of real time

  static kv_BGMSceneMgr& INST();
  void dispose();  // forgets every scene without telling it

  void Enter(kv_IBGMScene* scene);
  void EnterBelow(kv_IBGMScene* scene);  // a place, for what has been opened while it loaded lies over it
  void Leave(kv_IBGMScene* scene, bool reserveChange = true);  // its lowest entry; nothing if it has none
  void AskAgain();  // the top, whose requests may have been lost while a phone was put aside

 private:
  using Scene = kv_Weak<kv_IBGMScene>;

  kv_BGMSceneMgr();
  void endHold();
  void take(Scene from);
  void give();

  std::vector<Scene> m_BgmSceneStack;
  Scene m_owner, m_pReservedLeavingScene;
  platform::Timer m_ReserveWait{REVERVED_WAIT_TIME};
};
