/*
 * Lowers sounds along a timed course and brings them back. The update of kv_SoundDuckingManager
 * drives everything: first the duckers of effects and voices, which scale the channels of their
 * category from a volume noted beforehand, then its own three slots, which move by small steps.
 * Both kinds take their timing from a kv_DuckingCourse and write straight to the channels. A slot
 * whose sound the effects' ducker holds is not written, so the order of these updates matters.
 */
#include "sound/ducking.h"

#include <algorithm>
#include <cmath>

#include "data/data_factory.h"
#include "sound/sound_manager.h"

namespace {

// A result that is not null also proves that the manager exists, so callers use INST after it
// without another test.
kv_SOUND_CHANNEL_INFO* channelOf(int activeId) {
  return kv_SoundManager::INST ? kv_SoundManager::INST->GetSoundChannelInfo(activeId) : nullptr;
}

}  // namespace

// --- The course ---

bool kv_DuckingCourse::Update(double elapsed) {
  m_time += elapsed;
  // The hold lasts through a time equal to its length, the other phases end on it. So an
  // attenuation of 0 seconds is over even with an `elapsed` of 0, while a hold of 0 seconds waits
  // until time really passes.
  if (m_phase == STATE_DURATION ? m_time <= phaseLength() : m_time < phaseLength()) return true;
  if (m_phase == STATE_RETURN) return false;
  m_phase = m_phase == STATE_ATTENUATION ? STATE_DURATION : STATE_RETURN;
  m_time = 0;
  return true;
}

double kv_DuckingCourse::phaseLength() const {
  if (m_phase == STATE_ATTENUATION) return m_info.m_fAttenuationTime;
  return m_phase == STATE_DURATION ? m_info.m_fDuration : m_info.m_fReturnTime;
}

double kv_DuckingCourse::depth() const {
  // Without a positive length there is nothing to divide by, and the depth is full, also in a
  // return of 0 seconds until the next update ends it.
  if (m_phase == STATE_DURATION || !(phaseLength() > 0)) return 1;
  const double done = std::clamp(m_time / phaseLength(), 0.0, 1.0);
  // A quarter of a second into a phase of one second gives 0.25 while falling and 0.75 while
  // returning.
  return m_phase == STATE_ATTENUATION ? done : 1 - done;
}

// --- A category ---

void kv_SoundCategoryDuckingManager::dispose() {
  Reset();
  kv_IBase::dispose();
}

void kv_SoundCategoryDuckingManager::Reset() {
  Init();
  m_course.reset();
  m_volumes.clear();
}

void kv_SoundCategoryDuckingManager::SetActiveId(int activeId) {
  if (!kv_SoundManager::INST || !kv_SoundManager::INST->IsActive(m_excluded)) m_excluded = activeId;
}

void kv_SoundCategoryDuckingManager::SetDuckingInfo(double attenuationTime, double volume, double duration,
                                                    double returnTime) {
  // Puts the held sounds back first, so the new course notes their volumes from before any
  // lowering.
  if (m_course) end();
  m_course.emplace(kv_SoundDuckingInfoType{.m_fAttenuationTime = attenuationTime,
                                           .m_fVolume = volume,
                                           .m_fDuration = duration,
                                           .m_fReturnTime = returnTime});
}

void kv_SoundCategoryDuckingManager::Update(double elapsed) {
  if (!m_course) return;
  if (m_course->Update(elapsed)) apply(m_course->depth());
  else end();
}

void kv_SoundCategoryDuckingManager::RecordAnew(int activeId) {
  const auto* channel = channelOf(activeId);
  if (!m_course || !channel || channel->category != m_category) return;
  // Replaces an older note, which apply would keep. The spared sound gets an entry too, and only
  // with one does apply write to it.
  m_volumes[activeId] = channel->RestVolume();
  apply(m_course->depth());
}

void kv_SoundCategoryDuckingManager::apply(double depth) {
  const kv_SoundManager* manager = kv_SoundManager::INST;
  if (!manager) return;
  const double factor = 1 - m_course->volume() * depth;
  manager->ForEachChannel(m_category, [&](int id, kv_SOUND_CHANNEL_INFO& channel) {
    if (manager->IsFading(id) || (id == m_excluded && !m_volumes.contains(id))) return;
    // Noted once and scaled from there: 0.8 at a factor of 0.5 stays at 0.4 with each update,
    // where scaling the current volume would go on to 0.2.
    const double before = m_volumes.try_emplace(id, channel.volume()).first->second;
    channel.setVolume(id == m_excluded ? before : before * factor);
  });
}

void kv_SoundCategoryDuckingManager::end() {
  // Depth 0 makes the factor 1, which writes the noted volumes back. It must come before the
  // reset, as apply reads the course.
  apply(0);
  m_course.reset();
  m_volumes.clear();
}

// --- Music and ambience ---

kv_SoundDuckingManager::kv_SoundDuckingManager()
    : m_effects(kv_Make<kv_SoundCategoryDuckingManager>(kv_SoundManager::SE)),
      m_voices(kv_Make<kv_SoundCategoryDuckingManager>(kv_SoundManager::VOICE)) {
  INST = this, INST_SE = m_effects.get(), INST_VOICE = m_voices.get();
}

kv_SoundDuckingManager::~kv_SoundDuckingManager() { forgetInstances(); }

void kv_SoundDuckingManager::dispose() {
  Reset();
  m_effects->dispose();
  m_voices->dispose();
  forgetInstances();
  kv_IBase::dispose();
}

void kv_SoundDuckingManager::forgetInstances() const {
  // A manager that has been replaced leaves the pointers of its successor alone.
  if (INST == this) INST = nullptr, INST_SE = INST_VOICE = nullptr;
}

// The place may stay, and its music with it: after a loading screen that leads nowhere, say.
void kv_SoundDuckingManager::Reset() {
  for (DuckingParameter& slot : m_slots) slot = {slot.activeId};
  m_course.reset();
  m_effects->Reset();
  m_voices->Reset();
}

void kv_SoundDuckingManager::SetDuckingInfo(std::uint32_t cid) {
  // Comes before the volumes are read below, or a lowered one would be recorded as the start
  // volume.
  if (m_course) end();
  const auto* row = kv_DataFactory::SoundDuckingInfo().Get(int(cid));
  if (!row) return;
  m_course.emplace(*row);
  for (DuckingParameter& slot : m_slots) {
    const auto* channel = channelOf(slot.activeId);
    record(slot, channel ? channel->volume() : 0);
  }
}

void kv_SoundDuckingManager::Update(double elapsed) {
  updateCategories(elapsed);
  if (!m_course) return;
  // Taken before the course moves on, to tell a phase that goes on from one that has just ended.
  const auto phase = m_course->phase();
  if (!m_course->Update(elapsed)) return end();
  if (phase == kv_DuckingCourse::STATE_DURATION) return;
  const double direction = phase == kv_DuckingCourse::STATE_ATTENUATION ? -1 : 1;
  for (DuckingParameter& slot : m_slots) {
    // Only the end of the attenuation reaches the other branch. It sets the exact lowered volume,
    // whatever the steps have left over.
    if (m_course->phase() == phase) step(slot, direction * elapsed / m_course->phaseLength());
    else slot.accumulator = 0, set(slot, slot.startVolume - slot.duckingVolume);
  }
}

// Ambience is an effect as well, and the effects' ducker has it while both run. Either may have recorded a volume that
// the other had lowered, so it is worked out anew when that one lets go.
void kv_SoundDuckingManager::updateCategories(double elapsed) {
  std::array<bool, SLOTS> wasHeld{};
  // Asked before the update, since a ducker that ends forgets what it held.
  for (std::size_t i = 0; i < SLOTS; ++i) wasHeld[i] = m_effects->Holds(m_slots[i].activeId);
  m_effects->Update(elapsed);
  m_voices->Update(elapsed);
  for (std::size_t i = 0; i < SLOTS && !m_effects->IsDucking(); ++i)
    if (const auto* channel = wasHeld[i] ? channelOf(m_slots[i].activeId) : nullptr)
      kv_SoundManager::INST->ChangeLevelTo(m_slots[i].activeId, channel->level);
}

void kv_SoundDuckingManager::RecordAnew(int activeId) {
  m_effects->RecordAnew(activeId);
  m_voices->RecordAnew(activeId);
  const auto* channel = channelOf(activeId);
  if (!m_course || !channel) return;
  for (DuckingParameter& slot : m_slots) {
    if (slot.activeId != activeId) continue;
    record(slot, channel->RestVolume());
    set(slot, slot.startVolume - slot.duckingVolume * m_course->depth());
  }
}

void kv_SoundDuckingManager::fill(DuckingParameter& slot, int activeId) {
  if (slot.activeId == activeId) return;
  if (m_course) set(slot, slot.startVolume);  // the sound before may play on
  // Clears the old numbers and sets the id first, because RecordAnew finds the slot by its id.
  slot = {activeId};
  RecordAnew(activeId);
}

void kv_SoundDuckingManager::record(DuckingParameter& slot, double volume) const {
  slot.startVolume = slot.lastSet = volume;
  // What is to be taken away: a volume of 0.8 and a row's share of 0.25 give 0.6, which leaves
  // 0.2.
  slot.duckingVolume = volume - volume * m_course->volume();
  slot.accumulator = 0;
}

// The volume moves in whole hundredths.
void kv_SoundDuckingManager::step(DuckingParameter& slot, double share) const {
  // With 0.6 to take away in one second, an update of 0.016 s adds -0.0096, too little to move.
  // The next makes it -0.0192: the volume falls by 0.01 and -0.0092 is carried over.
  slot.accumulator += share * slot.duckingVolume;
  if (!(std::abs(slot.accumulator) > 0.01)) return;
  const double move = std::trunc(slot.accumulator * 100) / 100;
  slot.accumulator -= move;
  set(slot, slot.lastSet + move);
}

void kv_SoundDuckingManager::set(DuckingParameter& slot, double volume) const {
  // Kept even when the channel is not written, so that later steps go on from where the course
  // stands.
  slot.lastSet = volume;
  auto* channel = slot.startVolume > 0 ? channelOf(slot.activeId) : nullptr;
  if (channel && !kv_SoundManager::INST->IsFading(slot.activeId) && !m_effects->Holds(slot.activeId))
    channel->setVolume(volume);
}

void kv_SoundDuckingManager::end() {
  for (DuckingParameter& slot : m_slots) set(slot, slot.startVolume);
  m_course.reset();
}
