#pragma once

#include <cstdint>
#include <map>
#include <optional>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "platform/sound.h"

class kv_IAttenuator;

struct kv_SoundChannelInfoEvent {
  static constexpr const char *SOUND_COMPLETE = "SoundComplete", *FADE_COMPLETE = "FadeComplete";
  int channelID = 0;
};

// One playing of a sound, which can be paused. Its volume has many writers: it rests at its level times its category's
// volume; distance, duckers and fades write over that, in this order.
class kv_SOUND_CHANNEL_INFO final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  using Completion = kv_Call<const kv_SoundChannelInfoEvent&>;  // at the end, and after each lap of a loop
  struct Transform {
    double volume = 1, pan = 0;
  };
  static constexpr int ENDLESS = 0;

  void dispose() override;  // what plays goes on

  // Plays once, or ENDLESS. Null without a sound, or when the device has no channel free.
  platform::SoundChannel* Play(kv_Ref<platform::Sound> sound, int startTime, int loops, Transform transform,
                               Completion onComplete);
  void Stop();
  void Pause();
  void Resume();  // from `pos`; it may find no channel, and has none then
  bool HasChannel() const { return bool(m_channel); }

  // Without a channel they read 0, 0 and -1, and what is set is lost.
  double volume() const { return m_channel ? m_channel->volume() : 0; }
  void setVolume(double volume);
  double pan() const { return m_channel ? m_channel->pan() : 0; }
  void setPan(double pan);
  double position() const;  // ms

  double RestVolume() const { return level * distanceGain * categoryVolume; }  // while nothing ducks or fades it

  std::uint32_t id = 0;
  int cid = 0;       // the sound
  int category = 0;  // the manager's
  int pos = 0;       // ms, where it was last paused
  int loop = 1;
  std::uint32_t linkedCID = 0;  // of the ducking that it starts

  double defvolume = NAN;  // what it was started with
  double level = 1;        // that at first; fades move it
  double categoryVolume = 1, distanceGain = 1;

  std::optional<kv_Vector3D> worldpos;
  const kv_IAttenuator* attenuator = nullptr;
  double attenuationCoefficient = 1;
  int attenuationStartRange = 0, attenuationEndRange = 0;  // pixels of the view

 private:
  void start(int startTime, Transform transform);

  kv_Ref<platform::Sound> m_sound;
  kv_Ref<platform::SoundChannel> m_channel;
  Completion m_onComplete;
  bool m_isPlaying = false;
};

// Plays the sound of one file: all its channels belong to the file's one player. Their ids are unique among all
// players; an unknown one does nothing.
class kv_SoundPlayer final : public kv_IBase {
 public:
  struct Start {
    int cid = 0, category = 0, linkedCID = 0;
    double position = 0, volume = 1;
    bool repeat = false;
    std::optional<kv_Vector3D> worldpos;
    std::uint32_t attenuatorType = 0;
    double coefficient = 1;
    int startRange = 0, endRange = 0;
  };

  kv_SoundPlayer(int key, kv_Ref<platform::Sound> sound) : m_key(key), m_sound(std::move(sound)) {}
  void dispose() override;  // its channels fall silent and are disposed

  int Key() const { return m_key; }
  const kv_Ref<platform::Sound>& Sound() const { return m_sound; }

  std::uint32_t Play(const Start& start, kv_SOUND_CHANNEL_INFO::Completion onComplete);  // 0: it could not start
  void Stop(std::uint32_t channelID);  // also gives back a channel that has ended
  void Pause(std::uint32_t channelID);
  void Resume(std::uint32_t channelID);
  kv_SOUND_CHANNEL_INFO* GetChannerInfo(std::uint32_t channelID) const;

  // The volume of the channel's category.
  void SetVolume(std::uint32_t channelID, double volume);
  void SetVolumeAllChannel(int category, double volume);

 private:
  const int m_key;
  kv_Ref<platform::Sound> m_sound;
  using Channel = std::pair<const std::uint32_t, kv_Ref<kv_SOUND_CHANNEL_INFO>>;
  std::map<std::uint32_t, kv_Ref<kv_SOUND_CHANNEL_INFO>, std::less<>, kv_Blocks::Allocator<Channel>> m_channels;
};
