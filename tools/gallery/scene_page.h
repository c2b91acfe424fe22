#pragma once

#include <string>

#include "gallery/small_scene.h"
#include "platform/bitmap.h"
#include "platform/clock.h"

class SmallGame;

// A page that is played: it runs on a real engine and hears the pointer.
class ScenePage : public SmallScene {
 public:
  virtual void open() = 0;
  virtual void key(int code) = 0;  // its virtual key code, which is the letter's or digit's own
  // Those that it has beside its own picture, as files whose names begin with the stem.
  virtual void savePictures(SmallGame&, platform::TestClock&, const std::string& /*stem*/) {}
};

int showScene(kv_Ref<ScenePage> page);
int saveScene(kv_Ref<ScenePage> page, const std::string& file, const std::string& keys);
