#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "sound/attenuator.h"
#include "sound/command_queue.h"
#include "sound/sound_channel.h"

class kv_Resource_Sound;
class kv_Tween;
struct kv_SoundListInfoType;

struct kv_SoundManagerEvent : kv_SoundChannelInfoEvent {
  // Raised at once when a sound ends or is stopped, which is forgotten by then, and after each lap of a loop.
  static inline const kv_EventType<kv_SoundManagerEvent> SOUND_COMPLETE{"SoundComplete"};
  static inline const kv_EventType<kv_SoundManagerEvent> LINKED_SOUND_START{"LinkedSoundStart"};  // never raised

  int activeID = 0;
  bool forceStop = false;  // it was stopped
};
using kv_SoundEnd = kv_Call<const kv_SoundManagerEvent&>;

// Plays every music, effect and voice by its id in the sound list. Each play gets an active id, or -1 when it is
// refused. An id that was given out always ends with "SoundComplete", also when its category is switched off or its
// file is damaged; one that is unknown or over does nothing anywhere, so callers never check. Game code plays through
// effect_players.h and bgm_player.h, and comes here for volumes and to load ahead.
class kv_SoundManager final : public kv_EventDispatcher {
 public:
  enum : int { BGM, SE, VOICE };  // the categories
  // A map point's place in pixels from the middle of the view; nothing without a world.
  using Locator = std::function<std::optional<kv_Point>(const kv_Vector3D&)>;

  static inline kv_SoundManager* INST = nullptr;
  // With so many effects and voices playing, every request is refused.
  static constexpr int DEFAULT_MAX_SOUND = 24;
  static inline int MAX_SOUND = DEFAULT_MAX_SOUND;
  static void ChangeOption(int quality);  // 0, 1 or 2: 8, 16 or 24

  explicit kv_SoundManager(Locator locator = nullptr);
  void Update(double elapsed);
  void DestoryForce();      // stops everything and lets go of the files
  void dispose() override;  // alike, but raises nothing

  // Files are loaded once and kept.
  bool IsCache(std::string_view path) const;
  kv_Resource_Sound* Cache(std::string_view path);  // null when there is no such file
  void CacheFromKey(int soundId);
  void ClearCached();

  // Refused at the limit, without a row or a file, and too soon after the same sound. A volume of -1 is the row's.
  int PlaySound(int soundId, bool repeat = false, const std::optional<kv_Vector3D>& position = std::nullopt,
                std::uint32_t attenuatorType = kv_eAttenuatorType::TYPE_LOG, double startMs = 0, double volume = -1);
  void CallAtEnd(int activeId, kv_SoundEnd call);  // once, with the id's next "SoundComplete"
  bool Stop(int activeId);                         // false while its file loads: it stops after that, unheard
  bool StopAll();                                  // those that have started
  void Pause(int activeId);
  void Resume(int activeId);
  void setEnable(bool enable) { m_isEnabled = enable; }

  // By the game clock. False, and no call, for a sound that fades already or is over. A fade whose sound ends first
  // calls nobody. What the sound has been faded to stays when its category's volume moves.
  bool SetFade(int activeId, double volume, double seconds = 4, std::string_view transition = "linear",
               kv_Call<> onComplete = nullptr);
  void StopFade(int activeId);   // where it stands, with its call
  void ClearFade(int activeId);  // without

  bool IsOverSound() const;  // whether the limit is reached
  bool IsActive(int activeId) const { return m_plays.contains(activeId); }
  bool IsWaitForReady(int activeId) const;
  bool IsFading(int activeId) const;
  kv_SOUND_CHANNEL_INFO* GetSoundChannelInfo(int activeId) const;  // null before it has started
  double GetVolume(int activeId) const;                            // -1 without a channel
  int GetActiveIdBySoundCID(int soundId) const;                    // one that plays and does not fade, or -1
  std::optional<std::vector<int>> GetActiveIdListByCategory(int category) const;  // loading ones too
  void ForEachChannel(int category, auto&& use) const {  // use(activeId, channel), which starts and stops nothing
    for (const auto& [id, play] : m_plays)
      if (play.channel && play.start.category == category) use(id, *play.channel);
  }

  void ChangeLevelTo(int activeId, double level);  // for good, and before the category's volume
  void ChangeVolume(int activeId, double delta);
  void ChangeVolumeTo(int activeId, double volume);
  void ChangePanTo(int activeId, double pan);
  void ChangeAttenuatorType(int activeId, std::uint32_t type);
  void ChangeAttenuationDistTo(int activeId, int distance);

  double GetCategoryVolume(int category) const;
  void ChangeCategoryVolume(int category, double volume);  // heard at once, and not stored
  void SetListVolume();  // reads volumes and switches from the local storage, for what starts from now on
  static double StoredVolume(int category);
  double GetGlobalVolume() const { return m_globalVolume; }
  void ChangeGlobalVolumeTo(double volume);
  void ChangeGlobalVolumeToDefault() { ChangeGlobalVolumeTo(1); }

  // For developers' consoles. They are remembered; nothing is logged by them.
  void SetPrintCategory(std::uint32_t mask) { m_printMask = mask; }
  void AddPrintCategory(int category) { m_printMask |= printBits(category); }
  void RemovePrintCategory(int category) { m_printMask &= ~printBits(category); }
  void SetCallBackSoundLog(kv_Call<std::string_view> log) { m_log = std::move(log); }
  void SwitchDebugLog() {}
  void PrintSoundLog(std::string_view) {}
  bool hitsound = false;

 private:
  struct Play {
    kv_SoundPlayer::Start start;
    kv_Ref<kv_Resource_Sound> resource;
    kv_Ref<kv_SoundPlayer> player;
    kv_Ref<kv_SOUND_CHANNEL_INFO> channel;  // once it has started
    kv_Ref<kv_Tween> fade;
    kv_Call<> onFaded;
    std::vector<kv_SoundEnd> onEnd;
    bool isLimited = false;  // it counts towards the limit
    bool isWaiting = true;   // for its file
    bool shallStop = false, shallPause = false;

    bool isOver() const { return !isWaiting && !(channel && channel->HasChannel()); }  // or never began
    bool isFading() const;
  };
  struct Category {
    double volume = 1;
    bool isOn = true;
    double factor() const { return isOn ? volume : 0; }
  };

  ~kv_SoundManager() override;
  static bool isCategory(int category) { return category >= BGM && category <= VOICE; }
  static std::uint32_t printBits(int category) {
    return category >= 1 && category <= 8 ? 15u << (category - 1) * 4 : 0;
  }
  Play* find(int activeId);
  const Play* find(int activeId) const;
  using Ids = std::vector<int, kv_Blocks::Allocator<int>>;
  Ids idsWhere(bool (*matches)(const Play&)) const;

  bool IsSkipShortTick(int soundId, int skipTick);
  int PlayBase(kv_Resource_Sound& resource, const kv_SoundListInfoType& row, kv_SoundPlayer::Start start);
  void PlayLoaded(int activeId);
  void onChannelComplete(int activeId);
  void finish(int activeId, bool forceStop);
  void ClearSoundData(int activeId);
  void raiseComplete(const std::vector<kv_SoundEnd>& calls, const kv_SoundManagerEvent& event);

  void UpdateWorldSound(kv_SOUND_CHANNEL_INFO& channel) const;
  void settle(int activeId);
  kv_Call<> endFade(int activeId);

  Locator m_locator;
  std::map<std::string, kv_Ref<kv_Resource_Sound>, std::less<>> m_cache;
  std::map<int, Play, std::less<>, kv_Blocks::Allocator<std::pair<const int, Play>>> m_plays;
  std::map<int, std::int64_t> m_lastStarts;  // by sound id, on the real clock
  kv_SndCmdRunner m_music{kv_ESndCmdQueueChannel::CMD_CHANNEL_BGM};
  std::array<Category, 3> m_categories;
  double m_globalVolume = 1;
  double m_nearRate;  // of the start ranges
  std::uint32_t m_playCount = 0;
  bool m_isEnabled = true;
  std::uint32_t m_printMask = 0x0FFFFFFF;
  kv_Call<std::string_view> m_log;
};
