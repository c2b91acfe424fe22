#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <string>
#include <vector>

#include "fresh_folder.h"
#include "gallery/document_show.h"
#include "gallery/scene_page.h"
#include "gallery/stage.h"
#include "game/fillers/item_icon.h"
#include "picture_file.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/input.h"
#include "platform/loop.h"
#include "ui/core/control_factory.h"

// Shows what the engine can do: in a window, or as a PNG file without a display.

namespace {

int usage() {
  fmt::print(stderr,
             "gallery [PAGE] [--png FILE [KEYS]]\n"
             "gallery screen NAME… [--png FILE [WIDTHxHEIGHT]]\n\n"
             "KEYS are pressed before the picture is taken. NAME is the file of a layout, as in popup/common_pop; "
             "several lie\none over the other.\n\nPages:\n");
  for (const PageRow& row : pages()) fmt::print(stderr, "  {:10} {}\n", row.name, row.shows);
  return 2;
}

int savePicture(const PageRow& row, const std::string& file, const std::string& keys) {
  if (row.openScene) return saveScene(row.openScene(), file, keys);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  Stage stage;
  const auto page = row.open();
  for (const char key : keys) page->key(key);
  const Proof proof = prove(stage, *page);
  writePictureOrThrow(*proof.picture, file);
  const auto word = [](bool isSame) { return isSame ? "the same picture" : "ANOTHER PICTURE"; };
  fmt::print("{}: {} draw calls, {} after a lost context, {} after a change of scene\n", row.name, proof.drawingCalls,
             word(proof.isSameAfterLoss), word(proof.isSameAfterChange));
  return proof.isSameAfterLoss && proof.isSameAfterChange ? 0 : 1;
}

// A page that loads something waits for it in turns of the loop. Neither keys nor frames may reach it meanwhile.
class Show : public kv_IBase {
 public:
  explicit Show(const PageRow& row) : m_page(row.open()) {}
  void down(int code) { m_keys.push_back(code); }
  void frame() {
    if (m_isBusy) return;
    const Busy busy{m_isBusy = true};
    for (const int code : std::exchange(m_keys, {})) m_page->key(code);
    m_stage.draw(*m_page, double(platform::nowMs()) / 1000);
    m_stage.present();
  }

 private:
  struct Busy {
    bool& flag;
    ~Busy() { flag = false; }
  };
  Stage m_stage;
  std::unique_ptr<Page> m_page;
  std::vector<int> m_keys;
  bool m_isBusy = false;
};

int showWindow(const PageRow& row) {
  if (row.openScene) return showScene(row.openScene());
  const auto show = kv_Make<Show>(row);
  const auto keyboard = kv_Make<platform::Stage>(Stage::WIDTH, Stage::HEIGHT);
  const platform::Input input(keyboard);
  keyboard->add<&Show::down>(platform::KEY_DOWN, show.get());
  platform::setFrame(60, [&] { show->frame(); });
  const int code = platform::run();
  platform::setFrame(60, nullptr);
  return code;
}

int showDocuments(const std::vector<std::string>& arguments) {
  const auto png = std::ranges::find(arguments, "--png");
  const std::vector<std::string> names(arguments.begin() + 1, png), rest(png, arguments.end());
  SmallGame::Options options{.isShown = rest.empty()};
  if (rest.size() == 1 || rest.size() > 3) return usage();
  if (rest.size() == 3 && std::sscanf(rest[2].c_str(), "%dx%d", &options.width, &options.height) != 2) return usage();
  if (names.empty()) return fmt::print("{}\n", fmt::join(DocumentShow::names(), "\n")), 0;

  kv_ControlFactory::Register<kv_ItemIcon>();
  DocumentShow show(names, options);
  if (rest.empty()) {
    platform::setFrame(60, [&] { show.game().frame(); });
    platform::run();
    platform::setFrame(60, nullptr);
  } else {
    writePictureOrThrow(*show.picture(), rest[1]);
  }
  for (const std::string& miss : show.misses()) fmt::print(stderr, "gallery: {}\n", miss);
  return show.misses().empty() ? 0 : 1;
}

int showPage(std::vector<std::string> arguments) {
  const PageRow* page = &pages()[0];
  if (!arguments.empty() && arguments[0] != "--png") {
    page = nullptr;
    for (const PageRow& row : pages())
      if (row.name == arguments[0]) page = &row;
    arguments.erase(arguments.begin());
  }
  const bool isPicture = arguments.size() >= 2 && arguments.size() <= 3 && arguments[0] == "--png";
  if (!page || (!arguments.empty() && !isPicture)) return usage();
  return isPicture ? savePicture(*page, arguments[1], arguments.size() == 3 ? arguments[2] : "") : showWindow(*page);
}

}  // namespace

int main(int argc, char** argv) {
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  try {
    const FreshFolder storage;  // what is tried here must not become the player's options
    platform::setStorageFolder(storage.path());
    return !arguments.empty() && arguments[0] == "screen" ? showDocuments(arguments) : showPage(arguments);
  } catch (const std::exception& error) {
    fmt::print(stderr, "gallery: {}\n", error.what());
    return 1;
  }
}
