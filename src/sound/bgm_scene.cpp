#include "sound/bgm_scene.h"

#include <algorithm>

namespace {

void tellLeaving(const kv_Weak<kv_IBGMScene>& scene) {
  if (const auto living = scene.lock()) living->OnLeavingBgmScene();
}

}  // namespace

kv_BGMSceneMgr& kv_BGMSceneMgr::INST() {
  static kv_BGMSceneMgr& instance = *new kv_BGMSceneMgr;
  return instance;
}

kv_BGMSceneMgr::kv_BGMSceneMgr() {
  m_ReserveWait.onTimer = [this] {
    endHold();
    handBack();
  };
}

void kv_BGMSceneMgr::dispose() {
  m_BgmSceneStack.clear();
  m_pReservedLeavingScene = {};
  endHold();
}

void kv_BGMSceneMgr::Enter(kv_IBGMScene* scene) {
  if (!scene) return;
  const Scene entering = scene;
  if (!endHold() && !m_BgmSceneStack.empty()) tellLeaving(m_BgmSceneStack.back());
  m_BgmSceneStack.push_back(entering);
  if (const auto living = entering.lock()) living->OnEnteringBgmScene();
}

void kv_BGMSceneMgr::Leave(kv_IBGMScene* scene, bool reserveChange) {
  const auto found = std::ranges::find_if(
      m_BgmSceneStack, [base = kv_BaseOf(scene)](const Scene& entry) { return entry.refersTo(base); });
  if (found == m_BgmSceneStack.end()) return;
  const Scene leaving = *found;
  m_BgmSceneStack.erase(found);
  if (!reserveChange) return tellLeaving(leaving), handBack();
  endHold();
  m_pReservedLeavingScene = leaving;
  m_IsChangeReserved = true;
  m_ReserveWait.start();
}

bool kv_BGMSceneMgr::endHold() {
  m_ReserveWait.reset();
  if (!std::exchange(m_IsChangeReserved, false)) return false;
  tellLeaving(std::exchange(m_pReservedLeavingScene, {}));
  return true;
}

// Passes over those that were disposed without leaving.
void kv_BGMSceneMgr::handBack() {
  for (; !m_BgmSceneStack.empty(); m_BgmSceneStack.pop_back())
    if (const auto top = m_BgmSceneStack.back().lock()) return top->OnEnteringBgmScene();
}
