/*
 * Decides which scene has the music, with a stack of weak references, the present owner and one
 * timer. A change calls take before give, so the old scene is told to leave before the new one
 * enters. A scene that leaves with a reserve is held until the timer fires or another change ends
 * the hold.
 */
#include "sound/bgm_scene.h"

#include <algorithm>

kv_BGMSceneMgr& kv_BGMSceneMgr::INST() {
  static kv_BGMSceneMgr& instance = *new kv_BGMSceneMgr;
  return instance;
}

kv_BGMSceneMgr::kv_BGMSceneMgr() {
  m_ReserveWait.onTimer = [this] { endHold(), give(); };
}

void kv_BGMSceneMgr::dispose() {
  m_BgmSceneStack.clear();
  m_pReservedLeavingScene = m_owner = {};
  m_ReserveWait.reset();
}

void kv_BGMSceneMgr::Enter(kv_IBGMScene* scene) {
  if (!scene) return;
  m_BgmSceneStack.push_back(scene);
  // A scene still held is told now, and the timer stops; otherwise it would hear of its leaving
  // after the new one has begun.
  endHold();
  take(m_owner);
  give();
}

void kv_BGMSceneMgr::EnterBelow(kv_IBGMScene* scene) {
  m_BgmSceneStack.insert(m_BgmSceneStack.begin(), scene);
  if (!m_owner.lock()) give();
}

void kv_BGMSceneMgr::Leave(kv_IBGMScene* scene, bool reserveChange) {
  const auto found = std::ranges::find_if(
      m_BgmSceneStack, [base = kv_BaseOf(scene)](const Scene& entry) { return entry.refersTo(base); });
  if (found == m_BgmSceneStack.end()) return;
  // Copied, because erase ends the life of the entry.
  const Scene leaving = *found;
  m_BgmSceneStack.erase(found);
  if (!reserveChange) return take(leaving), give();
  endHold();
  m_pReservedLeavingScene = leaving;
  m_ReserveWait.start();
}

void kv_BGMSceneMgr::AskAgain() {
  take(m_owner);
  m_ReserveWait.start();
}

void kv_BGMSceneMgr::endHold() {
  m_ReserveWait.reset();
  take(std::exchange(m_pReservedLeavingScene, {}));
}

// One that leaves hears of it even if it has lost the music before.
void kv_BGMSceneMgr::take(Scene from) {
  const auto scene = from.lock();
  if (!scene) return;
  // Cleared before the call, so a scene that calls back from it is no longer the owner.
  if (m_owner.refersTo(kv_BaseOf(scene.get()))) m_owner = {};
  scene->OnLeavingBgmScene();
}

// To the top. Passes over those that were disposed without leaving.
void kv_BGMSceneMgr::give() {
  for (; !m_BgmSceneStack.empty(); m_BgmSceneStack.pop_back()) {
    m_owner = m_BgmSceneStack.back();
    if (const auto top = m_owner.lock()) return top->OnEnteringBgmScene();
  }
}
