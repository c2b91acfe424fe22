// The life of a play, from the request to "SoundComplete". How loud it is: sound_manager_mix.cpp.
#include "sound/sound_manager.h"

#include <algorithm>
#include <climits>

#include "base/capabilities_helper.h"
#include "base/events/event_helper.h"
#include "base/maths/math_helper.h"
#include "base/time/time_helper.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "files/path_helper.h"
#include "resource/resource_factory.h"
#include "sound/ducking.h"
#include "sound/sound_resource.h"

namespace {

constexpr int FIRST_ACTIVE_ID = 128;
constexpr double DUCKING_DELAY_MS = 100;
constexpr double MOBILE_NEAR_RATE = 0.8;

const kv_SoundListInfoType* rowOf(int soundId) { return kv_DataFactory::SoundList().Get(std::uint32_t(soundId)); }

// Ambience and every other kind that is neither music nor voice counts as an effect.
int categoryOf(const kv_SoundListInfoType& row) {
  if (row.eCategory == SoundCategoryType::BGM) return kv_SoundManager::BGM;
  return row.eCategory == SoundCategoryType::Voice ? kv_SoundManager::VOICE : kv_SoundManager::SE;
}

double startVolumeOf(const kv_SoundListInfoType& row) {
  // A minimum of 0 or less means no spread: the row's volume is taken as it is.
  return row.volumeMin > 0 ? qd_MathHelper::RandomRangeNumber(row.volumeMin, row.volume) : row.volume;
}

bool isReady(const kv_Resource_Sound& resource) {
  return resource.Core() && resource.Core()->IsTag(kv_VitalType::READY);
}

// All other effects and the voices fall silent for it.
void duckForSummon(int activeId) {
  using Ducking = kv_SoundDuckingManager;
  if (!Ducking::INST) return;
  // Only the effects' ducker is told to spare the sound. If an earlier one named there is still
  // active, that one stays spared.
  Ducking::INST_SE->SetActiveId(activeId);
  // One second to fall, the whole volume taken away, seven seconds of hold and one to return.
  for (auto* ducker : {Ducking::INST_SE, Ducking::INST_VOICE}) ducker->SetDuckingInfo(1, 1, 7, 1);
}

}  // namespace

void kv_SoundManager::ChangeOption(int quality) {
  // Gives 8, 16 or 24 sounds for 0, 1 and 2; other values change nothing.
  if (quality >= 0 && quality <= 2) MAX_SOUND = 8 * (quality + 1);
}

kv_SoundManager::kv_SoundManager(Locator locator)
    : m_locator(std::move(locator)), m_nearRate(qd_CapabilitiesHelper::IsMobile() ? MOBILE_NEAR_RATE : 1) {
  INST = this;
  ChangeGlobalVolumeToDefault();
  SetListVolume();
}

kv_SoundManager::~kv_SoundManager() {
  if (INST == this) INST = nullptr;
}

void kv_SoundManager::Update(double elapsed) {
  m_music.Update(elapsed);
  // Catches sounds that were told to stop while their file loaded: Stop could only mark them then,
  // and is tried again with each update. It runs before the next line, so that they end as stopped
  // and not as played out. An id whose play has gone meanwhile is not found and does nothing.
  for (const int id : idsWhere([](const Play& play) { return play.shallStop; })) Stop(id);
  for (const int id : idsWhere([](const Play& play) { return play.isOver(); })) finish(id, false);
  for (const auto& [id, play] : m_plays)
    if (play.channel) UpdateWorldSound(*play.channel);
}

void kv_SoundManager::DestoryForce() {
  const bool wasEnabled = std::exchange(m_isEnabled, false);  // or a listener would start the next sound
  while (!m_plays.empty()) finish(m_plays.begin()->first, true);
  m_music.Clear();
  ClearCached();
  m_isEnabled = wasEnabled;
}

void kv_SoundManager::dispose() {
  m_isEnabled = false;
  removeEventListenerAll();
  // Unlike DestoryForce, this ends the sounds without telling anyone: the listeners are gone, the
  // end calls are dropped here, and ClearSoundData raises nothing.
  for (auto& [id, play] : m_plays) play.onEnd.clear();
  m_music.Clear();
  for (const int id : idsWhere([](const Play& play) { return bool(play.fade); })) StopFade(id);
  while (!m_plays.empty()) ClearSoundData(m_plays.begin()->first);
  ClearCached();
  if (INST == this) INST = nullptr;
  kv_EventDispatcher::dispose();
}

// --- Files ---

bool kv_SoundManager::IsCache(std::string_view path) const {
  return m_cache.contains(qd_PathHelper::ConvPathFormat(path));
}

// An entry counts only while its resource has a core; otherwise the file is created anew and takes
// the entry's place. The path is tried as given first, which saves converting it. Null when the
// resource cannot be created.
kv_Resource_Sound* kv_SoundManager::Cache(std::string_view path) {
  // The rows name their files as the cache does.
  if (const auto known = m_cache.find(path); known != m_cache.end() && known->second->Core())
    return known->second.get();
  const std::string key = qd_PathHelper::ConvPathFormat(path);
  if (const auto known = m_cache.find(key); known != m_cache.end() && known->second->Core()) return known->second.get();
  const auto resource = kv_ResourceFactory::Create<kv_Resource_Sound>(key, kv_ResourceType::SOUND);
  if (resource) m_cache[key] = resource;
  return resource.get();
}

void kv_SoundManager::CacheFromKey(int soundId) {
  if (const auto* row = soundId != 0 ? rowOf(soundId) : nullptr) Cache(row->resource);
}

void kv_SoundManager::ClearCached() {
  // The cache is already empty while the resources are disposed, so nothing can find one of them
  // in it.
  for (const auto& [path, resource] : std::exchange(m_cache, {})) resource->dispose();
}

// --- The start ---

int kv_SoundManager::PlaySound(int soundId, bool repeat, const std::optional<kv_Vector3D>& position,
                               std::uint32_t attenuatorType, double startMs, double volume) {
  // The limit turns away music and ambience as well, though they do not count towards it.
  if (IsOverSound()) return -1;
  const auto* row = rowOf(soundId);
  auto* resource = row ? Cache(row->resource) : nullptr;
  // The tick test comes last because it notes the time of the start, which a sound without a row
  // or a file must not do. Repeating sounds skip it and leave no time behind.
  if (!resource || (!repeat && IsSkipShortTick(soundId, row->skipTick))) return -1;

  const platform::SoundBatch batch;
  const int activeId = PlayBase(*resource, *row,
                                {.cid = soundId,
                                 .category = categoryOf(*row),
                                 .linkedCID = row->linkedSoundID,
                                 .position = startMs,
                                 .volume = volume == -1 ? startVolumeOf(*row) : volume,
                                 .repeat = repeat,
                                 .worldpos = position,
                                 .attenuatorType = attenuatorType,
                                 .coefficient = row->attenuationCoefficient,
                                 .startRange = row->attenuationStartRange,
                                 .endRange = row->attenuationEndRange});
  if (soundId == kv_ConstVars::SUMMON_REAL_DRAGON_SND) duckForSummon(activeId);
  return activeId;
}

bool kv_SoundManager::IsOverSound() const {
  // Sounds that still load have no channel and do not count, nor do those that fade. With a limit
  // of 8, the ninth is refused while eight count.
  const auto counts = [](const auto& entry) {
    return entry.second.isLimited && entry.second.channel && !entry.second.isFading();
  };
  return std::ranges::count_if(m_plays, counts) >= MAX_SOUND;
}

bool kv_SoundManager::IsSkipShortTick(int soundId, int skipTick) {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  const auto [last, isFirst] = m_lastStarts.try_emplace(soundId, now);
  // A refused start does not move the noted time. With a `skipTick` of 50 and requests at 0, 40
  // and 60, the second is refused and the third plays, since it is measured from 0.
  if (!isFirst && now - last->second <= skipTick) return true;
  last->second = now;
  return false;
}

int kv_SoundManager::PlayBase(kv_Resource_Sound& resource, const kv_SoundListInfoType& row,
                              kv_SoundPlayer::Start start) {
  if (!m_isEnabled) return -1;
  // The remainder keeps ids from 128 to INT_MAX - 1, so they neither overflow nor meet the -1 that
  // stands for no sound. After that many plays they start over.
  const int activeId = FIRST_ACTIVE_ID + int(++m_playCount % (INT_MAX - FIRST_ACTIVE_ID));
  Play& play = m_plays[activeId];
  play.start = start;
  play.resource = &resource;
  play.isLimited = row.eCategory != SoundCategoryType::Ambient && row.eCategory != SoundCategoryType::BGM;
  // The caller gets the id in both cases. While the file loads, stops, pauses and end calls are
  // kept in the play under that id. The reserved call looks the play up again, as it may have been
  // removed by then.
  if (isReady(resource)) PlayLoaded(activeId);
  else kv_ResourceFactory::ReserveEvent({this, [this, activeId] { PlayLoaded(activeId); }});
  return activeId;
}

// What does not get a channel here is ended by the next update.
void kv_SoundManager::PlayLoaded(int activeId) {
  Play* play = find(activeId);
  if (!play) return;
  play->isWaiting = false;
  const Category& category = m_categories[std::size_t(play->start.category)];
  // Music gets its channel even while its category is off; other sounds do not start then.
  if (!isReady(*play->resource) || (!category.isOn && play->start.category != BGM)) return;

  const platform::SoundBatch batch;  // it is heard only once category, distance and ducking are worked out
  // A stop that came while the file loaded: the sound starts silent, and the next update ends it.
  if (play->shallStop) play->start.volume = 0;
  play->player = play->resource->Core()->SoundCore();
  const std::uint32_t channelId =
      play->player->Play(play->start, {this, [this, activeId](auto&) { onChannelComplete(activeId); }});
  // A failed start gives 0, which no channel has as its id, so this finds null.
  play->channel = play->player->GetChannerInfo(channelId);
  if (!play->channel) return;
  // The channel has started at the volume of the request alone; this brings in the category's
  // share.
  play->player->SetVolume(channelId, category.factor());
  // Carries out a pause that was asked for during loading, when there was no channel to stop.
  if (play->shallPause) play->player->Pause(channelId);
  settle(activeId);

  // Copies the row's number, since the play may be gone when the delay is over. The ducking
  // manager is looked up only then, for the same reason.
  const auto duck = [row = std::uint32_t(play->start.linkedCID)] {
    if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->SetDuckingInfo(row);
  };
  if (play->start.linkedCID > 0 && !play->shallStop) qd_EventHelper::DispatchEvent(DUCKING_DELAY_MS, {this, duck});
  // No time passes, but the category duckers write to their channels again, so a sound that starts
  // during a ducking is lowered from its beginning.
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Update(0);
}

void kv_SoundManager::Pause(int activeId) {
  Play* play = find(activeId);
  if (!play) return;
  // Remembered for a sound that still loads; PlayLoaded acts on it.
  play->shallPause = true;
  if (play->channel) play->player->Pause(play->channel->id);
}

void kv_SoundManager::Resume(int activeId) {
  Play* play = find(activeId);
  if (!play) return;
  play->shallPause = false;
  if (play->channel) play->player->Resume(play->channel->id);
}

// --- The end ---

void kv_SoundManager::CallAtEnd(int activeId, kv_SoundEnd call) {
  // For an unknown id the call is dropped and does not run.
  if (Play* play = find(activeId)) play->onEnd.push_back(std::move(call));
}

bool kv_SoundManager::Stop(int activeId) {
  Play* play = find(activeId);
  if (!play) return false;
  play->shallStop = true;
  // The mark above stays although this gives false, and Update finishes the stop once the file is
  // ready.
  if (play->isWaiting && !isReady(*play->resource)) return false;
  finish(activeId, true);
  return true;
}

bool kv_SoundManager::StopAll() {
  bool hasStopped = false;
  // Sounds that still load have no channel yet and are left to start.
  for (const int id : idsWhere([](const Play& play) { return bool(play.channel); })) hasStopped = Stop(id);
  return hasStopped;
}

void kv_SoundManager::onChannelComplete(int activeId) {
  Play* play = find(activeId);
  if (!play) return;
  if (!play->start.repeat) return finish(activeId, false);
  // Every lap raises the event, but the end calls are taken out with the first and do not run
  // again.
  raiseComplete(std::exchange(play->onEnd, {}), {{int(play->channel->id)}, activeId, false});
}

void kv_SoundManager::finish(int activeId, bool forceStop) {
  Play* play = find(activeId);
  if (!play) return;
  // Built while the play exists, since clearing it below frees the channel whose id is needed
  // here.
  const kv_SoundManagerEvent event{{play->channel ? int(play->channel->id) : 0}, activeId, forceStop};
  const auto calls = std::exchange(play->onEnd, {});
  // Comes before anyone is told, so listeners find the sound gone and may start another. A second
  // finish for the same id then does nothing.
  ClearSoundData(activeId);
  raiseComplete(calls, event);
}

void kv_SoundManager::ClearSoundData(int activeId) {
  // The id must exist, as an empty node has nothing to read; finish looks it up first, and dispose
  // takes it from the map. The play leaves the map before its fade is disposed, so calls made from
  // there no longer find it.
  const auto taken = m_plays.extract(activeId);
  const Play& play = taken.mapped();
  if (play.fade) play.fade->dispose();
  // Needed for a sound that has ended by itself too, since its player keeps the channel until this
  // call.
  if (play.channel) play.player->Stop(play.channel->id);
}

void kv_SoundManager::raiseComplete(const std::vector<kv_SoundEnd>& calls, const kv_SoundManagerEvent& event) {
  // Listeners hear of the end before the calls given for this one sound.
  dispatchEventNow(kv_SoundManagerEvent::SOUND_COMPLETE, event);
  for (const kv_SoundEnd& call : calls) qd_EventHelper::Run<const kv_SoundManagerEvent&>(call, event);
}

// --- Queries ---

kv_SoundManager::Play* kv_SoundManager::find(int activeId) {
  const auto found = m_plays.find(activeId);
  return found == m_plays.end() ? nullptr : &found->second;
}

const kv_SoundManager::Play* kv_SoundManager::find(int activeId) const {
  return const_cast<kv_SoundManager*>(this)->find(activeId);
}

// A copy, since listeners start and stop sounds while it is walked.
kv_SoundManager::Ids kv_SoundManager::idsWhere(bool (*matches)(const Play&)) const {
  Ids ids;
  for (const auto& [id, play] : m_plays)
    if (matches(play)) ids.push_back(id);
  return ids;
}

bool kv_SoundManager::IsWaitForReady(int activeId) const {
  const Play* play = find(activeId);
  return play && play->isWaiting;
}

kv_SOUND_CHANNEL_INFO* kv_SoundManager::GetSoundChannelInfo(int activeId) const {
  const Play* play = find(activeId);
  // A play that is over gives null even if it still has its channel, so nobody adjusts a sound
  // that waits to be cleared.
  return play && !play->isOver() ? play->channel.get() : nullptr;
}

int kv_SoundManager::GetActiveIdBySoundCID(int soundId) const {
  // With several plays of the sound, the first in the map that does not fade is given.
  for (const auto& [id, play] : m_plays)
    if (play.channel && play.channel->cid == soundId && !play.isFading()) return id;
  return -1;
}

std::optional<std::vector<int>> kv_SoundManager::GetActiveIdListByCategory(int category) const {
  // An unknown category gives no list at all, a known one without sounds an empty list. Sounds
  // that still load are listed too, because the category is read from the request.
  if (!isCategory(category)) return std::nullopt;
  std::vector<int> ids;
  for (const auto& [id, play] : m_plays)
    if (play.start.category == category) ids.push_back(id);
  return ids;
}
