#pragma once

#include <array>

#include "files/local_storage.h"
#include "platform/loop.h"
#include "ui/screens/layer_ui.h"

class kv_Tween;

// The volumes and switches of music, effects and voices, and two switches besides: whether the story of cleared
// missions plays again, and on phones whether notices may come. A choice is heard and stored at once; the server hears
// of the volumes a second after the last change, also when the screen has closed by then.
//
// A category keeps its slider where it is while it is switched off.
class SoundTab final : public kv_IBase {
 public:
  enum : int { BGM, SE, VOICE, CATEGORIES };

  explicit SoundTab(kv_CoreLayerUI& screen) : m_screen(screen) {}
  void dispose() override;  // tells the server at once what it does not know yet
  void bind();
  void refresh();  // from what is stored

  // The sliders, in points of the view.
  void press(kv_Point pointer);
  void drag(kv_Point pointer);
  void release();

 private:
  struct Category {
    kv_Ref<kv_CoreControl> handle, activeGauge, greyGauge;
    bool isOff = false, isDragged = false, isToReport = false;
    kv_Ref<kv_Tween> slide;
  };
  struct Switch {
    std::uint32_t slot;
    const char* button;
    bool isOff = false;
  };
  enum : int { STORY, PUSH };

  bool isOnSlider(const Category& category, kv_Point pointer) const;
  double volumeAt(double x) const;  // beyond 0 and 1 beside the track
  void slideTo(int category, double volume);
  void setVolume(int category, double volume);
  void showVolume(int category);
  void toggle(int category);
  void switchCategory(int category, bool isOff);
  void toggleSwitch(int which);
  void lightButton(std::string_view button, bool isOff);

  void PushOptionChange(int category);
  void _SendOptionChange();

  static inline std::array<double, CATEGORIES> m_listVolumeValue{};  // of the sliders

  kv_CoreLayerUI& m_screen;  // which owns this
  kv_Ref<kv_CoreControl> m_track;
  std::array<Category, CATEGORIES> m_categories;
  std::array<Switch, 2> m_switches{{{kv_StorageType::E_STORAGE_TYPE_STORY_STATE, "btn_story_off"},
                                    {kv_StorageType::E_STORAGE_TYPE_PUSH_STATE, "btn_push_off"}}};
  platform::Timer m_OptionTimer{1000, 1};
};
