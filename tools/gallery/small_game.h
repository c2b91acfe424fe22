#pragma once

#include "gallery/small_scene.h"
#include "platform/input/input.h"
#include "platform/pictures/bitmap.h"

class kv_CoreEngine;

// A real engine in a window, with the sample's tables and files and a SmallScene running: for pages, tests and
// benchmarks. There is one at a time. Under a platform::TestClock a frame takes the time by which that was advanced.
//   SmallGame game;
//   game.scene().openSector("brookhollow");
//   game.scene().addHero({900, 700});
//   game.waitForAll();
//   game.frame();
class SmallGame {
 public:
  struct Options {
    int width = 1136, height = 640;  // of the window
    bool isShown = false;            // else it needs no display
    std::string folder;              // of files that go before the sample's
    kv_Ref<SmallScene> scene;        // one that does more than the plain one
    kv_Point scale{1, 1};            // the pixels of a unit of the design screen
  };

  SmallGame() : SmallGame(Options()) {}
  explicit SmallGame(Options options);  // throws when there is no way to draw
  ~SmallGame();
  SmallGame(const SmallGame&) = delete;
  SmallGame& operator=(const SmallGame&) = delete;

  SmallScene& scene() const { return *m_scene; }
  kv_CoreEngine& engine() const;
  platform::Stage& stage() const { return *m_stage; }  // hears the window's input
  platform::Input& input() { return m_input; }         // for scripts

  void waitForAll();  // until all has loaded, also what is asked for meanwhile; throws after half a minute
  void frame();       // late calls, input, update, drawing, late calls
  void update();      // the same without the drawing
  void settle() { waitForAll(), frame(), waitForAll(), frame(); }  // until a map stands with all that it places

  // Draws the scene as it stands, without an update, over an earlier picture if that is given.
  kv_Ref<platform::Bitmap> picture(kv_Ref<platform::Bitmap> earlier = nullptr);
  int drawingCalls() const;  // of the last drawing
  void loseContext();        // and waits until everything is back

 private:
  class Engine;
  void run(std::uint32_t slices);

  kv_Ref<platform::Stage> m_stage;
  platform::Input m_input{m_stage};
  kv_Ref<Engine> m_engine;
  kv_Ref<SmallScene> m_scene;
};
