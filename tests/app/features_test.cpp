#include "app/features.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "protocol/client_packets.h"

namespace {

// The word after the mark, of each line among the unfinished that has it.
std::set<std::string> unfinished(std::string_view mark) {
  std::set<std::string> names;
  std::ifstream list("src/unfinished.txt");
  for (std::string line; std::getline(list, line);)
    if (const auto at = line.find(mark); at != line.npos) {
      const std::string rest = line.substr(at + mark.size());
      names.insert(rest.substr(0, rest.find(' ')));
    }
  return names;
}

}  // namespace

TEST(Features, EveryScreenHasOneRowOrALineAmongTheUnfinished) {
  const std::set<int> neverWoken{0, 14, 25, 29, 36, 37, 47, 48, 55, 56};
  const std::set<std::string> listed = unfinished(": no row for screen ");
  const std::vector<ScreenDef> rows = gameScreens();
  UIFileCID::names().forEach([&](std::string_view name, int id) {
    const auto count = std::ranges::count(rows, UIFileCID(id), &ScreenDef::id);
    EXPECT_EQ(count + listed.contains(std::string(name)), neverWoken.contains(id) ? 0 : 1)
        << name << " has " << count << " rows";
  });
}

TEST(Features, EveryAnswerHasAHookOrALineAmongTheUnfinished) {
  std::set<std::string> listed = unfinished(": no hook for ");
  registerFeatures();
  for (const kv_MessageType& type : kv_MessageTypes()) {
    if (type.id.direction != kv_MessageId::ToClient) continue;
    const kv_PktHook* const hook = kv_DefClientPacket::INST().TableS2C().Processor(type.id.number);
    if (!hook) continue;
    const bool hasLine = listed.erase(std::string(type.name));
    EXPECT_NE(bool(*hook), hasLine) << type.name << (hasLine ? " has a hook: remove its line" : " has no hook");
  }
  for (const std::string& name : listed) ADD_FAILURE() << name << " is no answer";
}
