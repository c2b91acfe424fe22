#pragma once

#include <vector>

#include "objects/ref.h"
#include "platform/loop.h"

// Something that brings its own music: the running scene, or a screen. It must be a kv_IBase as well.
class kv_IBGMScene {
 public:
  virtual void OnEnteringBgmScene() = 0;  // the music is its own now
  virtual void OnLeavingBgmScene() = 0;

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
  void Leave(kv_IBGMScene* scene, bool reserveChange = true);  // its lowest entry; nothing if it has none

 private:
  using Scene = kv_Weak<kv_IBGMScene>;

  kv_BGMSceneMgr();
  bool endHold();  // whether there was one
  void handBack();

  std::vector<Scene> m_BgmSceneStack;
  Scene m_pReservedLeavingScene;
  bool m_IsChangeReserved = false;
  platform::Timer m_ReserveWait{REVERVED_WAIT_TIME};
};
