/*
 * Runs a page either in a window, until the loop ends, or unseen under a test clock, where it
 * plays the given keys and saves pictures.
 */
#include "gallery/scene_page.h"

#include <fmt/format.h>

#include "gallery/small_game.h"
#include "picture_file.h"
#include "platform/loop.h"

int showScene(kv_Ref<ScenePage> page) {
  SmallGame game({.isShown = true, .scene = page});
  page->open();
  game.stage().add<&ScenePage::key>(platform::KEY_DOWN, page.get());
  platform::setFrame(60, [&] { game.frame(); });
  const int code = platform::run();
  // The callback refers to the local game, so it must go before that is destroyed.
  platform::setFrame(60, nullptr);
  return code;
}

int saveScene(kv_Ref<ScenePage> page, const std::string& file, const std::string& keys) {
  // Made before the game, and so also outlives it.
  platform::TestClock clock;
  SmallGame game({.scene = page});
  page->open();
  game.settle();
  for (const char key : keys) page->key(key), game.settle();
  fmt::print("{} draw calls\n", game.drawingCalls());
  writePictureOrThrow(*game.picture(), file);
  page->savePictures(game, clock, file.ends_with(".png") ? file.substr(0, file.size() - 4) : file);
  return 0;
}
