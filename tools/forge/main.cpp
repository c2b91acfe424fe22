/*
 * Turns the command line into one of the tool's jobs and its outcome into an exit code: 0 when the
 * work is done, 1 when it fails, 2 when the arguments fit no command. Folders are made absolute
 * before they are handed on, and a std::exception from a job ends as one line on stderr.
 */
#include <fmt/format.h>

#include <exception>
#include <filesystem>

#include "forge/format.h"
#include "forge/publishing/install.h"
#include "forge/publishing/publish.h"
#include "forge/side_by_side.h"
#include "platform/files.h"

// Makes sample and test content in the game's own formats from small, readable sources.
int usage() {
  fmt::print(stderr,
             "forge build SOURCE TARGET      make everything that the source folder describes\n"
             "forge build SOURCE TARGET MORE the same, with the layouts of a further folder\n"
             "forge publish CONTENT SERVER   publish what is new in a folder of content since the last time\n"
             "forge install SERVER STORAGE   install a folder of patch lists and packs\n"
             "forge open CONTENT STORAGE     open every file in every pack mode\n"
             "\nSources by the end of their names; any other file is copied:\n");
  for (const Format& format : formats()) fmt::print(stderr, "  {:14} {}\n", format.source, format.makes);
  return 2;
}

int main(int argc, char** argv) {
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  const std::string command = arguments.empty() ? "" : arguments[0];
  // Does not check the index, so the number of arguments has to be tested before it is called.
  const auto argument = [&](std::size_t i) { return std::filesystem::absolute(arguments[i]).string(); };
  try {
    if (command == "build" && (arguments.size() == 3 || arguments.size() == 4))
      return runSideBySide(copyAndPlan(argument(1), argument(2), arguments.size() == 4 ? argument(3) : "")) ? 0 : 1;
    if (arguments.size() != 3) return usage();
    if (command == "publish") return publishContent(argument(1), argument(2)), 0;
    // Has to come before both commands below, which are given only their first folder; publish has
    // returned by now.
    platform::setStorageFolder(argument(2));
    if (command == "install") return installPatches(argument(1)), 0;
    if (command == "open") return printContent(argument(1)), 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "forge: {}\n", error.what());
    return 1;
  }
  return usage();
}
