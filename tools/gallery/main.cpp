/*
 * Runs a command-line tool with two commands: one shows documents in a window or writes them to a
 * picture file, the other saves sheets of effects until there are no more. Both work on a fresh
 * storage folder that is set before a game is made. The exit code is 2 for wrong arguments, and 1
 * for an exception or for misses in a document.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <exception>
#include <string>
#include <vector>

#include "fresh_folder.h"
#include "gallery/document_show.h"
#include "gallery/effect_sheet.h"
#include "game/fillers/items/item_icon.h"
#include "picture_file.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "ui/core/control_factory.h"

// Shows the sample's content: in a window, or as a PNG file without a display.

namespace {

int usage() {
  fmt::print(stderr,
             "gallery screen                                        the names of all layouts\n"
             "gallery screen NAME… [--png FILE [WIDTHxHEIGHT]]      a layout, as in popup/common_pop, or several, one "
             "over the other\n"
             "gallery effects STEM                                  all effects over their time, as STEM_1.png, …\n");
  return 2;
}

int showDocuments(const std::vector<std::string>& arguments) {
  const auto png = std::ranges::find(arguments, "--png");
  // Without --png, `png` is the end: all that follows the command is a name, and `rest` is empty.
  // "screen a b --png f.png 800x600" gives the names a and b, and a rest of three.
  const std::vector<std::string> names(arguments.begin() + 1, png), rest(png, arguments.end());
  SmallGame::Options options{.isShown = rest.empty()};
  // None means a window, two a file, three a file and its size.
  if (rest.size() == 1 || rest.size() > 3) return usage();
  if (rest.size() == 3 && std::sscanf(rest[2].c_str(), "%dx%d", &options.width, &options.height) != 2) return usage();
  if (names.empty()) return fmt::print("{}\n", fmt::join(DocumentShow::names(), "\n")), 0;

  kv_ControlFactory::Register<kv_ItemIcon>();
  DocumentShow show(names, options);
  if (rest.empty()) {
    platform::setFrame(60, [&] { show.game().frame(); });
    platform::run();
    // The callback refers to `show`, so it is taken back before `show` is destroyed.
    platform::setFrame(60, nullptr);
  } else {
    writePictureOrThrow(*show.picture(), rest[1]);
  }
  for (const std::string& miss : show.misses()) fmt::print(stderr, "gallery: {}\n", miss);
  // Misses give 1 even though the picture has been written.
  return show.misses().empty() ? 0 : 1;
}

int saveEffects(const std::string& stem) {
  SmallGame game;
  // A null sheet ends the loop. Pages count from 0, the files from 1.
  for (int page = 0; const auto sheet = effectSheet(game, page); ++page)
    writePictureOrThrow(*sheet, fmt::format("{}_{}.png", stem, page + 1));
  return 0;
}

}  // namespace

int main(int argc, char** argv) {
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  try {
    const FreshFolder storage;  // what is tried here must not become the player's options
    platform::setStorageFolder(storage.path());
    if (!arguments.empty() && arguments[0] == "screen") return showDocuments(arguments);
    if (arguments.size() == 2 && arguments[0] == "effects") return saveEffects(arguments[1]);
    return usage();
  } catch (const std::exception& error) {
    fmt::print(stderr, "gallery: {}\n", error.what());
    return 1;
  }
}
