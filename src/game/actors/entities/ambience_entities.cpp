/*
 * Runs the two ambient things a map can hold, a looping effect and a looping sound. Both start
 * when they enter a registry and end when they leave it, by a flag that the later updates consult.
 * The effect owns its player and draws it, while the sound holds just the id of a playback and
 * asks for a new one once that id is no longer active.
 */
#include "game/actors/entities/ambience_entities.h"

#include "data/enums/character_types.h"
#include "data/tables/combat/hit_tables.h"
#include "sound/effect_players.h"

namespace {

constexpr kv_Rectangle EFFECT_BOUNDS{-256, -128, 512, 512};  // an effect's file does not tell its size
constexpr double SOUND_RETRY_SECONDS = 2;

std::string effectFile(int key) {
  const kv_EffectMetaType* const row = kv_VcommonEffectTable::INST().Find(key);
  return row ? row->m_Resource : "None";
}

}  // namespace

kv_MapEnvironmentEffect::kv_MapEnvironmentEffect(std::uint32_t id, int effectKey)
    : kv_CoreEntity(id, effectKey, EntityType::EFFECT, AllianceType::None), m_effect(effectFile(effectKey)) {
  setLocalBounds(EFFECT_BOUNDS);
  m_effect.load();
}

void kv_MapEnvironmentEffect::dispose() {
  m_effect.unload();
  kv_CoreEntity::dispose();
}

void kv_MapEnvironmentEffect::OnEnteringCall() {
  m_effect.load();
  m_effect.rewind(true);
  m_isPlaying = true;
}

void kv_MapEnvironmentEffect::InUpdate(double elapsed) {
  if (m_isPlaying) m_effect.update(elapsed);
}

void kv_MapEnvironmentEffect::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (m_isPlaying) m_effect.render(renderer, GetArgs(DepthType::back));
}

kv_SoundEntity::kv_SoundEntity(std::uint32_t id, int soundId)
    : kv_CoreEntity(id, soundId, EntityType::SOUND, AllianceType::None) {
  setVisible(false);
  setVisibleShadow(false);
}

void kv_SoundEntity::dispose() {
  OnLeavingCall();
  kv_CoreEntity::dispose();
}

void kv_SoundEntity::OnEnteringCall() {
  m_isWanted = true;
  play();
}

void kv_SoundEntity::OnLeavingCall() {
  m_isWanted = false;
  // The id becomes -1 as it is handed over, so dispose() after leaving does not stop the same
  // playback twice.
  kv_PlayerWorldSe::Stop(std::exchange(m_activeId, -1));
}

void kv_SoundEntity::InUpdate(double elapsed) {
  m_sinceTry += elapsed;
  if (m_isWanted && m_sinceTry >= SOUND_RETRY_SECONDS) play();
}

void kv_SoundEntity::play() {
  // Restarted even when the sound is refused, so the next try waits the full two seconds instead
  // of coming with the next frame.
  m_sinceTry = 0;
  if (kv_SoundManager::INST && !kv_SoundManager::INST->IsActive(m_activeId))
    m_activeId = kv_PlayerWorldSe::Play(CID(), true, CurPos());
}
