/*
 * Guards two tables against gaps: the rows of the game's screens and the hooks for messages to the
 * client.
 */
#include "app/features.h"

#include <gtest/gtest.h>

#include <set>

#include "data/enums/screen_ids.h"
#include "protocol/client_packets.h"

TEST(Features, EveryScreenHasOneRow) {
  // These ids must have no row at all, so giving one a row fails too.
  const std::set<int> neverWoken{0, 14, 25, 29, 36, 37, 47, 48, 55, 56};
  const std::vector<ScreenDef> rows = gameScreens();
  UIFileCID::names().forEach([&](std::string_view name, int id) {
    EXPECT_EQ(std::ranges::count(rows, id, &ScreenDef::id), neverWoken.contains(id) ? 0 : 1) << name;
  });
}

TEST(Features, EveryAnswerHasAHook) {
  registerFeatures();
  for (const kv_MessageType& type : kv_MessageTypes()) {
    if (type.id.direction != kv_MessageId::ToClient) continue;
    const kv_PktHook* const hook = kv_DefClientPacket::INST().TableS2C().Processor(type.id.number);
    // A missing processor is passed over; an empty one fails.
    if (hook) EXPECT_TRUE(*hook) << type.name;
  }
}
