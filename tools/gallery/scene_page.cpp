#include "gallery/scene_page.h"

#include <fmt/format.h>

#include "base/bitmap_helper.h"
#include "gallery/small_game.h"
#include "platform/loop.h"

int showScene(kv_Ref<ScenePage> page) {
  SmallGame game({.isShown = true, .scene = page});
  page->open();
  game.stage().add<&ScenePage::key>(platform::KEY_DOWN, page.get());
  platform::setFrame(60, [&] { game.frame(); });
  const int code = platform::run();
  platform::setFrame(60, nullptr);
  return code;
}

int saveScene(kv_Ref<ScenePage> page, const std::string& file, const std::string& keys) {
  SmallGame game({.scene = page});
  const auto settle = [&] { game.waitForAll(), game.frame(), game.waitForAll(), game.frame(); };
  page->open();
  settle();
  for (const char key : keys) page->key(key), settle();
  fmt::print("{} draw calls\n", game.drawingCalls());
  if (!qd_BitmapHelper::SaveToFile(*game.picture(), file)) throw std::runtime_error("cannot write " + file);
  return 0;
}
