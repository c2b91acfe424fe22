/*
 * Reads the include lines of the sources under src and objects to those that break the order of
 * the rooms listed in src/rooms.txt, lowest first. For each line, objections() asks one of two
 * judges, depending on whether the header stands in quotes or angle brackets; an empty answer
 * means allowed. The walk over the real tree and the table of made-up cases share that function.
 * Paths are relative, so the tests must run from the project's root.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <sstream>
#include <string>
#include <vector>

// The order of the rooms, kept by reading what every source file includes.

namespace {

using Rooms = std::vector<std::string>;

// Takes one room per whitespace-separated word. A room's position in the result is its height.
Rooms roomsFromTheGroundUp() {
  std::ifstream file("src/rooms.txt");
  return Rooms(std::istream_iterator<std::string>(file), {});
}

// The added slash keeps room "base" from claiming "basement/a.h". The result points into the given
// list, or to its end if no room fits.
Rooms::const_iterator roomOf(const Rooms& rooms, const std::string& path) {
  return std::ranges::find_if(rooms, [&](const std::string& room) { return path.starts_with(room + "/"); });
}

// The room itself must be in the list, which the caller ensures. The texts returned continue the
// words "<header> is".
std::string objectionToProject(const Rooms& rooms, const std::string& room, const std::string& header) {
  const auto own = std::ranges::find(rooms, room), theirs = roomOf(rooms, header);
  if (theirs == rooms.end()) return "no room of src/rooms.txt. Write the path from src/ on: \"" + room + "/...\"";
  // Comes before the test of height, since a room below rules would pass that one. The lookahead
  // still lets protocol/records/ through.
  if (room == "rules" && std::regex_search(header, std::regex("^(ui/|protocol/(?!records/))")))
    return "nothing for rules, which open no dialogs and send no requests. Move it to its feature in src/game";
  // Same room or lower. With base at 1 and ui at 2, base may not include ui, but ui may include
  // base.
  if (theirs <= own) return "";
  return "above " + room + ". Turn the arrow round: let " + room +
         " declare a small interface or take a function, and " + *theirs +
         " register itself there; or move what both need down";
}

std::string objectionToSystem(const std::string& room, const std::string& header, bool isSource) {
  if (header.find_first_of("./") == std::string::npos) return "";              // the standard library
  if (header == "emmintrin.h" || header.starts_with("sanitizer/")) return "";  // the compiler's
  // Only the source files of platform get through here; its headers go on to the checks for
  // everybody else.
  if (isSource && room == "platform") return "";
  if (header == "nlohmann/json_fwd.hpp") return "";  // only declares
  if (header == "fmt/core.h") return "";             // precompiled
  if (!std::regex_search(header, std::regex("^(pugixml|nlohmann/|fmt/)")))
    return "a header of the system. Only src/platform/*.cpp include those: use, or add, an interface of that room";
  // The two light headers let through above are fine in a header as well; the rest of these
  // libraries is not.
  return isSource ? ""
                  : "for source files only, so that headers stay cheap: declare a function here and define it there";
}

std::vector<std::string> objections(const Rooms& rooms, const std::string& path, std::istream& text) {
  static const std::regex include(R"re(^\s*#\s*include\s*([<"])([^>"]+)[>"].*)re");
  // Cuts off the leading "src/", which every path given here must have.
  const auto own = roomOf(rooms, path.substr(4));
  if (own == rooms.end()) return {path + " is in no room of src/rooms.txt"};
  const auto& room = *own;
  std::vector<std::string> found;
  std::string line;
  std::smatch match;
  for (int number = 1; std::getline(text, line); ++number) {
    // The plain search spares most lines the slow regex and loses none, as a match must contain
    // the word. Skipped lines still count towards the number.
    if (line.find("include") == line.npos || !std::regex_match(line, match, include)) continue;
    const auto header = match[2].str();
    const auto objection = match[1] == "<" ? objectionToSystem(room, header, !path.ends_with(".h"))
                                           : objectionToProject(rooms, room, header);
    if (!objection.empty()) found.push_back(path + ":" + std::to_string(number) + ": " + header + " is " + objection);
  }
  return found;
}

TEST(Rooms, NoIncludeReachesUp) {
  const auto rooms = roomsFromTheGroundUp();
  int files = 0;
  for (auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    // Forward slashes on every platform, as the room names are compared with them.
    const auto path = entry.path().generic_string();
    if (!path.ends_with(".h") && !path.ends_with(".cpp")) continue;
    std::ifstream text(path);
    for (auto& objection : objections(rooms, path, text)) ADD_FAILURE() << objection;
    ++files;
  }
  // Keeps a walk that finds no sources from passing.
  EXPECT_GT(files, 0);
}

// So each compiles by itself, and only headers without a source file are compiled alone (see CMakeLists.txt).
TEST(Rooms, ASourceFileIncludesItsOwnHeaderFirst) {
  for (auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    const auto header = std::filesystem::path(entry.path()).replace_extension(".h");
    if (entry.path().extension() != ".cpp" || !exists(header)) continue;
    std::ifstream text(entry.path());
    std::string line;
    while (std::getline(text, line) && !line.starts_with("#include")) {
    }
    // For src/base/a.cpp the line must be exactly #include "base/a.h", without a trailing comment.
    // A file with no include fails as well.
    EXPECT_EQ(line, "#include \"" + header.lexically_relative("src").generic_string() + '"') << entry.path();
  }
}

TEST(Rooms, WrongIncludesAreNamedWithTheirLine) {
  // A null objection means that the include is allowed; otherwise it is a part of the expected
  // text.
  const struct {
    const char *path, *include;
    const char* objection;
  } cases[] = {{"src/base/a.cpp", "\"platform/b.h\"", nullptr},
               {"src/base/a.cpp", "\"base/b.h\"", nullptr},
               {"src/base/a.cpp", "\"ui/b.h\"", "src/base/a.cpp:2: ui/b.h is above base"},
               {"src/base/a.cpp", "\"b.h\"", "b.h is no room"},
               {"src/rules/a.cpp", "\"protocol/records/b.h\"", nullptr},
               {"src/rules/a.cpp", "\"protocol/b.h\"", "protocol/b.h is nothing for rules"},
               {"src/rules/a.cpp", "\"ui/b.h\"", "ui/b.h is nothing for rules"},
               {"src/game/town/a.cpp", "\"game/chat/b.h\"", nullptr},
               {"src/game/chat/a.cpp", "\"game/town/b.h\"", "game/town/b.h is above game/chat"},
               {"src/game/new/a.cpp", "<vector>", "src/game/new/a.cpp is in no room"},
               {"src/base/a.h", "<vector>", nullptr},
               {"src/base/a.cpp", "<SDL2/SDL.h>", "header of the system"},
               {"src/base/a.cpp", "<unistd.h>", "header of the system"},
               {"src/platform/a.cpp", "<curl/curl.h>", nullptr},
               {"src/platform/a.h", "<curl/curl.h>", "header of the system"},
               {"src/base/a.cpp", "<pugixml.hpp>", nullptr},
               {"src/base/a.h", "<nlohmann/json.hpp>", "for source files only"}};
  for (auto& c : cases) {
    std::istringstream text("#pragma once\n#include " + std::string(c.include) + "  // why\n");
    const auto found =
        objections({"platform", "base", "ui", "protocol", "rules", "game/chat", "game/town"}, c.path, text);
    // Stops here on a wrong count, so that the search below never gets a null text.
    ASSERT_EQ(found.size(), c.objection ? 1u : 0u) << c.path << " " << c.include;
    for (auto& objection : found) EXPECT_NE(objection.find(c.objection), objection.npos) << objection;
  }
}

}  // namespace
