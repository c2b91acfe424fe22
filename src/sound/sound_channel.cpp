/*
 * Plays sounds on the channels of the platform. A kv_SoundPlayer starts each playing as a
 * kv_SOUND_CHANNEL_INFO and keeps it by id, even after it has ended, until Stop takes it out and
 * disposes it. Pausing stops the platform's channel, and resuming starts a new one from the stored
 * position.
 */
#include "sound/sound_channel.h"

#include "base/maths/numbers.h"
#include "sound/attenuator.h"

// Only forgets the channel and does not silence it, so whoever wants silence calls Stop first, as
// the player does.
void kv_SOUND_CHANNEL_INFO::dispose() {
  m_sound = nullptr;
  m_channel = nullptr;
  m_onComplete = nullptr;
  m_isPlaying = false;
  id = 0, cid = 0, loop = 1;
  worldpos.reset();
  attenuator = nullptr;
  attenuationCoefficient = 1;
  attenuationStartRange = attenuationEndRange = 0;
  kv_IBase::dispose();
}

platform::SoundChannel* kv_SOUND_CHANNEL_INFO::Play(kv_Ref<platform::Sound> sound, int startTime, int loops,
                                                    Transform transform, Completion onComplete) {
  if (!sound) return nullptr;
  Stop();
  m_sound = std::move(sound);
  m_onComplete = std::move(onComplete);
  loop = loops;
  start(startTime, transform);
  return m_channel.get();
}

void kv_SOUND_CHANNEL_INFO::start(int startTime, Transform transform) {
  const auto complete = [this] {
    m_isPlaying = m_channel->isPlaying();
    // Reads `id` when the sound completes, since the player assigns it only after Play has
    // returned.
    m_onComplete({int(id)});
  };
  m_channel = platform::SoundChannel::play(
      m_sound,
      {.startMs = double(startTime), .loop = loop == ENDLESS, .volume = transform.volume, .pan = transform.pan},
      {this, complete});
  m_isPlaying = HasChannel();
}

void kv_SOUND_CHANNEL_INFO::Stop() {
  // The flag falls first, so a second call does nothing. The channel itself is kept, because
  // Resume reads volume and pan from it.
  if (std::exchange(m_isPlaying, false)) m_channel->stop();
}

void kv_SOUND_CHANNEL_INFO::Pause() {
  // Read before the stop, and only while playing, so pausing twice keeps the first position.
  if (m_isPlaying) pos = int(m_channel->positionMs());
  Stop();
}

void kv_SOUND_CHANNEL_INFO::Resume() {
  // The old channel still gives volume and pan here; start then replaces it.
  if (!m_isPlaying && m_channel) start(pos, {volume(), pan()});
}

void kv_SOUND_CHANNEL_INFO::setVolume(double volume) {
  if (m_channel) m_channel->setVolume(volume);
}

void kv_SOUND_CHANNEL_INFO::setPan(double pan) {
  if (m_channel) m_channel->setPan(pan);
}

double kv_SOUND_CHANNEL_INFO::position() const {
  if (!m_channel) return -1;
  return m_isPlaying ? m_channel->positionMs() : pos;
}

// --- The player ---

void kv_SoundPlayer::dispose() {
  while (!m_channels.empty()) Stop(m_channels.begin()->first);
  if (m_sound) m_sound->dispose();
  m_sound = nullptr;
  kv_IBase::dispose();
}

std::uint32_t kv_SoundPlayer::Play(const Start& start, kv_SOUND_CHANNEL_INFO::Completion onComplete) {
  // Shared by all players. The first id is 1, which leaves 0 to mean that nothing started.
  static std::uint32_t lastId = 0;
  const auto channel = kv_Make<kv_SOUND_CHANNEL_INFO>();
  const int loops = start.repeat ? kv_SOUND_CHANNEL_INFO::ENDLESS : 1;
  if (!channel->Play(m_sound, kv_ToInt(start.position), loops, {start.volume}, std::move(onComplete))) return 0;
  channel->id = ++lastId;
  channel->cid = start.cid;
  channel->category = start.category;
  channel->linkedCID = std::uint32_t(start.linkedCID);
  channel->defvolume = channel->level = start.volume;
  channel->worldpos = start.worldpos;
  channel->attenuator = &kv_AttenuatorFactory::Create(start.attenuatorType);
  channel->attenuationCoefficient = start.coefficient;
  channel->attenuationStartRange = start.startRange;
  channel->attenuationEndRange = start.endRange;
  m_channels.emplace(channel->id, channel);
  return channel->id;
}

void kv_SoundPlayer::Stop(std::uint32_t channelID) {
  // An unknown id gives an empty node. Otherwise the node keeps the channel alive until it is
  // stopped and disposed.
  const auto taken = m_channels.extract(channelID);
  if (!taken) return;
  taken.mapped()->Stop();
  taken.mapped()->dispose();
}

void kv_SoundPlayer::Pause(std::uint32_t channelID) {
  if (auto* channel = GetChannerInfo(channelID)) channel->Pause();
}

void kv_SoundPlayer::Resume(std::uint32_t channelID) {
  if (auto* channel = GetChannerInfo(channelID)) channel->Resume();
}

kv_SOUND_CHANNEL_INFO* kv_SoundPlayer::GetChannerInfo(std::uint32_t channelID) const {
  const auto found = m_channels.find(channelID);
  return found == m_channels.end() ? nullptr : found->second.get();
}

void kv_SoundPlayer::SetVolume(std::uint32_t channelID, double volume) {
  auto* channel = GetChannerInfo(channelID);
  if (!channel) return;
  channel->categoryVolume = volume;
  // Writes over what a ducker or a fade has set: a level of 0.8, a distance gain of 0.5 and a
  // category volume of 0.5 give 0.2.
  channel->setVolume(channel->RestVolume());
}

void kv_SoundPlayer::SetVolumeAllChannel(int category, double volume) {
  for (const auto& [id, channel] : m_channels)
    if (channel->category == category) SetVolume(id, volume);
}
