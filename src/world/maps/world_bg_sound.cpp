/*
 * Starts, retries and stops a map's music and its two ambience loops. Both loops go through
 * keepLooping(), which stores the active id and marks a loop that was refused or ended on its own;
 * Update() tries the marked ones again. Stopping empties the loop before the sound is told, so the
 * end event no longer matches and brings nothing back.
 */
#include "world/maps/world_bg_sound.h"

#include "engine/core_engine.h"
#include "sound/bgm_player.h"
#include "sound/ducking.h"
#include "sound/effect_players.h"
#include "world/maps/world.h"
#include "world/maps/world_env.h"

namespace {

constexpr double RETRY_SECONDS = 2;

}  // namespace

kv_WorldBGSound::kv_WorldBGSound(const kv_World& world) : m_world(world) {}
kv_WorldBGSound::~kv_WorldBGSound() = default;

// A base ambience that is fading out has left its loop, so StopAtAll() does not reach it.
void kv_WorldBGSound::dispose() {
  StopAtAll();
  kv_PlayerSe::Stop(m_fadingBase);
  kv_IBase::dispose();
}

void kv_WorldBGSound::PlayAtAll(int) {
  if (IsGone()) return;
  const auto music = int(m_world.Environment()->file().music);
  m_hasMusic = music != 0;
  if (m_hasMusic) kv_PlayerBgm::INST().PlayOn(music);
  playAmbience();
  PlayBaseAmb();
}

void kv_WorldBGSound::playAmbience() {
  keepLooping(m_ambience, m_world.Environment()->file().ambience, &kv_SoundDuckingManager::SetAmbience);
}

void kv_WorldBGSound::PlayBaseAmb() {
  if (IsGone()) return;
  keepLooping(m_base, m_world.Environment()->file().baseAmbience, &kv_SoundDuckingManager::SetAmbienceBase);
}

// Names the loop to the ducker, too.
void kv_WorldBGSound::keepLooping(Loop& loop, std::uint32_t soundId, void (kv_SoundDuckingManager::*fillSlot)(int)) {
  kv_SoundManager* manager = kv_SoundManager::INST;
  if (!manager) return;
  const platform::SoundBatch batch;
  loop.isUnheard = false;
  if (soundId != 0 && !manager->IsActive(loop.activeId)) {
    loop.isUnheard = manager->IsOverSound();  // which refuses it
    loop.activeId = manager->PlaySound(int(soundId), true);
    // The callback keeps a reference to the loop, which must therefore be a member. A late end of
    // an older sound has another id and is ignored, and an end while the sound is still active is
    // just a lap.
    manager->CallAtEnd(loop.activeId, {this, [&loop](const kv_SoundManagerEvent& event) {
                                         const bool isLap = kv_SoundManager::INST->IsActive(event.activeID);
                                         if (event.activeID == loop.activeId)
                                           loop.isUnheard = !event.forceStop && !isLap;
                                       }});
  }
  if (kv_SoundDuckingManager::INST) (kv_SoundDuckingManager::INST->*fillSlot)(loop.activeId);
}

void kv_WorldBGSound::Update(double elapsed) {
  m_sinceTry += elapsed;
  if (m_sinceTry < RETRY_SECONDS) return;
  m_sinceTry = 0;
  if (m_ambience.isUnheard) playAmbience();
  if (m_base.isUnheard) PlayBaseAmb();
}

// Only one fading id is remembered, so an earlier fade is cut off first. With the loop emptied,
// PlayBaseAmb() does not take the fading sound for a running one.
void kv_WorldBGSound::StopBaseAmb(int fadeMs) {
  const int base = std::exchange(m_base, {}).activeId;
  if (base == -1) return;
  kv_PlayerSe::Stop(m_fadingBase);
  m_fadingBase = base;
  kv_PlayerSe::Stop(m_fadingBase, kv_Make<kv_SfxFade>(0, fadeMs));
}

void kv_WorldBGSound::StopAtAll() {
  if (std::exchange(m_hasMusic, false)) kv_PlayerBgm::INST().Pause();
  for (Loop* loop : {&m_ambience, &m_base}) kv_PlayerSe::Stop(std::exchange(*loop, {}).activeId);
}

// In an 800 by 600 view at the origin, the screen point (500, 200) becomes (100, -100), right of
// the middle and above it.
std::optional<kv_Point> kv_PlaceInView(const kv_Vector3D& point) {
  const kv_IMap* world = kv_RunningWorld();
  const auto screen = world ? world->ConvLogicToScreen(point) : std::nullopt;
  if (!screen) return std::nullopt;
  const kv_Rectangle view = kv_EngineINST->Running()->GetSceneViewPort();
  return kv_Point{screen->x - view.width / 2, screen->y - view.height / 2};
}
