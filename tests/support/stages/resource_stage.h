#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "render/camera.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "resource/resource_factory.h"
#include "support/stages/offscreen.h"

// Resources of some kinds from files in a folder of the test's own, and a small screen to draw them on.
class ResourceStage {
 public:
  static constexpr int SCREEN = 64, SPOT = 8;

  explicit ResourceStage(const std::map<std::uint32_t, kv_ResourceKind>& types) {
    kv_DOMAIN::SetFolders(folder.path() + "/", "");
    kv_ResourceKinds kinds{};
    for (const auto& [type, kind] : types) kinds[type] = kind;
    kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);
    renderer->Create(screen.proxy, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}),
                     SCREEN, SCREEN);
  }
  ~ResourceStage() {
    kv_ResourceFactory::disposeAll();
    renderer->dispose();
  }

  std::string path(const std::string& key) const { return folder.path() + "/" + key; }
  void write(const std::string& key, std::string_view bytes) const {
    platform::writeFile(path(key), bytes);
    kv_DOMAIN::Refresh();
  }

  // Whether everything asked for so far has ended.
  static bool loaded() {
    bool isDone = false;
    kv_ResourceFactory::ReserveEvent([&] { isDone = true; });
    return turnsUntil([&] { return isDone; });
  }

  // What stands on the screen: a letter for the colour in the middle of each spot of 8 pixels, a "/" between the rows,
  // without the black at their ends. "rg/by"
  template <class Draw>
  std::string drawn(Draw draw) {
    kv_MatrixStack::Clear();
    draw();
    screen.context().clear(0, 0, 0);
    renderer->Flush();
    return spots(screen.picture());
  }
  static std::string spots(const kv_Ref<platform::Bitmap>& picture) {
    std::string text;
    for (int y = SPOT / 2; y < SCREEN; y += SPOT) {
      std::string row;
      for (int x = SPOT / 2; x < SCREEN; x += SPOT) row += letter(picture->pixel(x, y));
      text += row.substr(0, row.find_last_not_of(' ') + 1) + '/';
    }
    return text.substr(0, text.find_last_not_of('/') + 1);
  }

  FreshFolder folder;
  Offscreen screen{SCREEN, SCREEN};
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();

 private:
  static char letter(std::uint32_t colour) {
    const std::pair<std::uint32_t, char> letters[] = {
        {0xFF000000, ' '}, {0xFFFF0000, 'r'}, {0xFF00FF00, 'g'}, {0xFF0000FF, 'b'}, {0xFFFFFF00, 'y'}};
    for (const auto& [known, name] : letters)
      if (known == colour) return name;
    return '?';
  }
};
