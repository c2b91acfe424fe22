#pragma once

#include <optional>

#include "app/launcher/story_scenes.h"
#include "base/maths/geometry.h"
#include "platform/display/display.h"

// The slideshow behind the launcher's gauges: one scene for as long as it lives, each picture fading into the next.
// Until the player has once started the game it is the first scene, later any. Pictures that cannot be loaded are
// passed over.
class kv_StoryScript final : public platform::DisplayContainer {
 public:
  explicit kv_StoryScript(const kv_Rectangle& viewport);
  void dispose() override;

  // Goes on when the step's time is up, its picture has come and no fade runs; fades run by themselves.
  void Run();
  void ForceStop();  // for good, but for a fade that has begun

 private:
  struct Fade {
    std::int64_t startMs;
    int outSeconds, inSeconds;  // the new picture never ends before the old one
  };

  void request(bool withFade);
  void onPicture(const kv_Ref<platform::Bitmap>& picture, bool withFade);
  void onAddedToStage();
  void stepFade();
  void endFade();

  const kv_Rectangle m_viewport;
  _storyMgr m_story;
  kv_Ref<platform::BitmapView> m_back = kv_Make<platform::BitmapView>(), m_front = kv_Make<platform::BitmapView>();
  std::optional<Fade> m_fade;
  bool m_isAwaiting = false;  // a picture
};
