#pragma once

#include <memory>

#include "objects/ref.h"
#include "ui/animation/ui_sound_info.h"

class kv_CoreControl;
class kv_UIRecord;

// The sounds of one control, which plays them as it is activated, shown, pressed and so on. One that cannot be played
// stays silent.
//   const auto sounds = kv_Make<kv_UISoundPlayer>(this);
//   sounds->AddSoundInfo({.Name = "music", .Key = 35, .PlayType = kv_eUISoundPlayType::AS_BGM});
//   setSoundContainer(sounds);
//
// A delayed sound comes whatever has become of its control. A delayed loop or music needs the control to be active
// still, since nobody would stop it, and for the same reason a loop ends with its record.
class kv_UISoundPlayer final : public kv_IBase {
 public:
  explicit kv_UISoundPlayer(kv_CoreControl* owner);
  void dispose() override;

  void AddSoundInfo(kv_UISoundInfo info);  // it takes the place of one of the same name
  void RemoveSoundInfo(std::string_view name);
  kv_UISoundInfo* Get(std::string_view name) const;  // null when there is none
  std::vector<kv_UISoundInfo*> GetByTrigger(int trigger) const;
  bool HasBgm(int trigger) const;

  void PlayTriggered(int trigger);
  void Play(std::string_view name);
  // Music is paused, unless another control's has been played since.
  void Stop(std::string_view name);
  void StopAll();
  void StopAllRepeat();  // loops and music

  // The attribute "sound" of the control's element; in the bytes, what follows the flag.
  void describe(kv_UIRecord& record);

 private:
  using Sound = std::shared_ptr<kv_UISoundInfo>;  // shared with its delayed plays

  void play(const Sound& sound);
  bool mayLoop(const kv_UISoundInfo& sound) const;
  void onAnimationOver();

  kv_Weak<kv_CoreControl> m_owner;
  bool m_hasOwner;
  std::vector<Sound> m_sounds;  // in the order in which their names first came
};
