#include "app/features.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "protocol/client_packets.h"

TEST(Features, EveryAnswerHasAHookOrALineAmongTheUnfinished) {
  constexpr std::string_view MARK = ": no hook for ";
  std::set<std::string> listed;
  std::ifstream list("src/unfinished.txt");
  for (std::string line; std::getline(list, line);)
    if (const auto mark = line.find(MARK); mark != line.npos) listed.insert(line.substr(mark + MARK.size()));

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
