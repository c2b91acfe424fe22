// How loud a play is and where it is heard: categories, distance and fades.
#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "base/time/tween.h"
#include "files/local_storage.h"
#include "resource/resource_factory.h"
#include "sound/ducking.h"
#include "sound/sound_manager.h"

namespace {

struct Slots {
  std::uint32_t volume, isOn;
};
// Indexed by category, so the rows must keep the order BGM, SE, VOICE; callers check the category
// before they look here.
constexpr Slots SLOTS[] = {
    {kv_StorageType::E_STORAGE_TYPE_SOUND_BGM, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_BGM},
    {kv_StorageType::E_STORAGE_TYPE_SOUND_SE, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_SE},
    {kv_StorageType::E_STORAGE_TYPE_SOUND_VOICE, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_VOICE}};

// Undoes level times category volume: a volume of 0.3 in a category at 0.5 is a level of 0.6. A
// silent category gives 0 instead of a division by zero.
double levelOf(double volume, double categoryVolume) { return categoryVolume > 0 ? volume / categoryVolume : 0; }

// Between start and end the attenuator gets a nearness that falls from 1 to 0: with 100 and 300, a
// distance of 150 gives 1 - 50 / 200 = 0.75. Past the first two tests end is greater than start,
// so the divisor is positive.
double gainAt(const kv_SOUND_CHANNEL_INFO& channel, double distance, double start) {
  const double end = channel.attenuationEndRange;
  // Written as a negation so that a distance that is not a number is silent too.
  if (!(distance < end)) return 0;
  if (distance <= start) return 1;
  return channel.attenuator->ConvertValue(1 - (distance - start) / (end - start), channel.attenuationCoefficient);
}

// Only the sideways distance counts: dx of -100 in a range of 400 gives a nearness of 0.75, and
// the sign of dx picks the side.
double panAt(const kv_SOUND_CHANNEL_INFO& channel, double dx) {
  if (channel.attenuationEndRange == 0) return 0;
  const double nearness = 1 - std::abs(dx / channel.attenuationEndRange);
  const double aside = 1 - channel.attenuator->ConvertValue(nearness, channel.attenuationCoefficient);
  return dx < 0 ? -aside : aside;
}

}  // namespace

// --- Categories ---

double kv_SoundManager::StoredVolume(int category) {
  if (!isCategory(category)) return 0;
  const double stored = kv_LocalStorage::INST().GetNumber(SLOTS[category].volume).value_or(1);
  // A missing entry has become 1 above; NaN needs its own test because clamp would let it through.
  return std::isnan(stored) ? 1 : std::clamp(stored, 0.0, 1.0);
}

void kv_SoundManager::SetListVolume() {
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  for (const int index : {BGM, SE, VOICE}) {
    Category& category = m_categories[std::size_t(index)];
    category.isOn = storage.GetBoolean(SLOTS[index].isOn).value_or(true);
    category.volume = category.isOn ? StoredVolume(index) : 0;
    // What was read is written back, so an entry that was missing is stored with its default from
    // here on.
    storage.Set(SLOTS[index].isOn, 0, category.isOn);
    storage.Set(SLOTS[index].volume, 0, category.volume);
  }
}

double kv_SoundManager::GetCategoryVolume(int category) const {
  return isCategory(category) ? m_categories[std::size_t(category)].volume : 0;
}

void kv_SoundManager::ChangeCategoryVolume(int category, double volume) {
  if (!isCategory(category)) return;
  const platform::SoundBatch batch;
  // Stored before anything else, because settle below reads it again through UpdateWorldSound.
  m_categories[std::size_t(category)].volume = volume;
  for (const auto& [id, play] : m_plays)
    if (play.channel && play.start.category == category) play.player->SetVolumeAllChannel(category, volume);
  ForEachChannel(category, [this](int id, auto&) { settle(id); });
}

void kv_SoundManager::ChangeGlobalVolumeTo(double volume) {
  m_globalVolume = volume;
  platform::setSoundVolume(volume);
}

// --- One sound ---

// Its level or its category's volume is another now: distance and duckers write over it anew.
void kv_SoundManager::settle(int activeId) {
  auto* channel = GetSoundChannelInfo(activeId);
  if (!channel) return;
  const platform::SoundBatch batch;
  // A sound without a place in the world keeps this volume, since UpdateWorldSound returns early
  // for it. Ducking comes last because it has to start from the volume that distance has left.
  channel->setVolume(channel->RestVolume());
  UpdateWorldSound(*channel);
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->RecordAnew(activeId);
}

void kv_SoundManager::UpdateWorldSound(kv_SOUND_CHANNEL_INFO& channel) const {
  // A sound that fails a test here, or has no place below, keeps the volume and pan it has.
  if (!channel.worldpos || !(channel.attenuationCoefficient > 0) || !m_locator) return;
  const auto place = m_locator(*channel.worldpos);
  if (!place) return;
  const double dx = place->x, dy = place->y + channel.worldpos->z;  // the height counts twice
  // The start range is scaled and cut to whole pixels: 101 at a rate of 0.5 gives 50.
  channel.distanceGain =
      gainAt(channel, std::sqrt(dx * dx + dy * dy), std::trunc(channel.attenuationStartRange * m_nearRate));
  channel.categoryVolume = m_categories[std::size_t(channel.category)].factor();
  // The clamp comes before the category's share: a level of 1.2 at gain 0.5 in a category at 0.5
  // is 0.6, then 0.3. A category that is switched off has a factor of 0.
  channel.setVolume(std::clamp(channel.level * channel.distanceGain, 0.0, 1.0) * channel.categoryVolume);
  channel.setPan(panAt(channel, dx) * channel.categoryVolume);
}

double kv_SoundManager::GetVolume(int activeId) const {
  const auto* channel = GetSoundChannelInfo(activeId);
  return channel ? channel->volume() : -1;
}

// Before the channel exists the level goes into the start data, and settle then finds nothing to
// do.
void kv_SoundManager::ChangeLevelTo(int activeId, double level) {
  Play* play = find(activeId);
  if (!play) return;
  (play->channel ? play->channel->level : play->start.volume) = level;
  settle(activeId);
}

void kv_SoundManager::ChangeVolume(int activeId, double delta) {
  // Without a channel GetVolume gives -1, but that sum is dropped, as ChangeVolumeTo finds no
  // channel either.
  ChangeVolumeTo(activeId, GetVolume(activeId) + delta);
}

void kv_SoundManager::ChangeVolumeTo(int activeId, double volume) {
  // The level stays as it was, so for a sound placed in the world the next UpdateWorldSound writes
  // over this volume.
  if (auto* channel = GetSoundChannelInfo(activeId)) channel->setVolume(volume);
}

void kv_SoundManager::ChangePanTo(int activeId, double pan) {
  if (auto* channel = GetSoundChannelInfo(activeId)) channel->setPan(pan);
}

void kv_SoundManager::ChangeAttenuatorType(int activeId, std::uint32_t type) {
  if (auto* channel = GetSoundChannelInfo(activeId)) channel->attenuator = &kv_AttenuatorFactory::Create(type);
}

void kv_SoundManager::ChangeAttenuationDistTo(int activeId, int distance) {
  // Nothing is computed anew here; UpdateWorldSound uses the new range the next time it runs.
  if (auto* channel = GetSoundChannelInfo(activeId)) channel->attenuationEndRange = distance;
}

// --- Fades ---

bool kv_SoundManager::Play::isFading() const { return fade && !fade->IsGone(); }  // the juggler may have been cleared

bool kv_SoundManager::IsFading(int activeId) const {
  const Play* play = find(activeId);
  return play && play->isFading();
}

// The tween moves the level, so that the category's volume may change meanwhile.
bool kv_SoundManager::SetFade(int activeId, double volume, double seconds, std::string_view transition,
                              kv_Call<> onComplete) {
  Play* play = find(activeId);
  if (!play || play->isFading() || play->isOver() || !kv_Juggler::INST) return false;
  if (play->isWaiting) {  // its start was reserved before this
    // True means here that the fade is reserved. The reserved call makes all the checks again, so
    // a sound that is over by then gets no fade, and it runs linearly whatever transition was
    // asked for.
    kv_ResourceFactory::ReserveEvent(
        {this, [=, this] { SetFade(activeId, volume, seconds, kv_Transitions::LINEAR, onComplete); }});
    return true;
  }
  kv_SOUND_CHANNEL_INFO* channel = play->channel.get();
  // Brought up to date first, because both read and the target level below divide by it.
  channel->categoryVolume = GetCategoryVolume(channel->category);
  const auto read = [channel](double& level) { level = levelOf(channel->volume(), channel->categoryVolume); };
  const auto write = [channel](double level) {
    channel->level = level;
    channel->setVolume(level * channel->categoryVolume);
  };
  play->onFaded = std::move(onComplete);
  play->fade = kv_Tween::fromPool(seconds, transition);
  // The target is turned into a level as well: 0.2 in a category at 0.5 becomes 0.4, and write
  // multiplies it back to 0.2.
  play->fade->animate({channel, read}, {channel, write}, levelOf(volume, channel->categoryVolume));
  // Holds the id and not the play, which may have been erased by then; StopFade looks it up again.
  play->fade->onComplete = {this, [this, activeId] { StopFade(activeId); }};
  kv_Juggler::INST->add(play->fade);
  return true;
}

// The call runs after endFade has emptied the play's fade and callback, so it may begin a new fade
// on the same id.
void kv_SoundManager::StopFade(int activeId) { qd_EventHelper::Run(endFade(activeId)); }

void kv_SoundManager::ClearFade(int activeId) { endFade(activeId); }

kv_Call<> kv_SoundManager::endFade(int activeId) {
  Play* play = find(activeId);
  // Tests the pointer and not isFading, so that a tween that the juggler has dropped is cleaned up
  // as well.
  if (!play || !play->fade) return nullptr;
  kv_Tween::toPool(std::exchange(play->fade, nullptr));
  // Settles at the level the tween has reached, which brings distance and ducking back in.
  settle(activeId);
  return std::exchange(play->onFaded, nullptr);
}
