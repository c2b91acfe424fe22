/*
 * Checks the registry that keeps one cached packet and one processor per message, in a table for
 * each direction. Requests and answers are run through the processor found by their id, which
 * calls the hook set with onSend or onAnswer. The registry is a singleton, so the fixture disposes
 * of it after each test to keep hooks and changed packets from reaching the next.
 */
#include "protocol/client_packets.h"

#include <gtest/gtest.h>

#include "protocol/message_type.h"
#include "protocol/messages/energy_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/messages/system_messages.h"

namespace {

class ClientPackets : public testing::Test {
 protected:
  ~ClientPackets() override { packets.dispose(); }

  bool send(kv_MessageRef request, std::uint32_t count = 1) {
    // The id must be registered, as the processor is used without a check. The result says whether
    // the request may go out.
    return (*packets.TableC2S().Processor(request.GetID()))(request, count);
  }
  bool receive(kv_MessageRef answer) { return (*packets.TableS2C().Processor(answer.GetID()))(answer, 1); }

  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
};

TEST_F(ClientPackets, HoldEveryMessageButTheVirtualServersAnswerToGivingUp) {
  std::size_t held = 0;
  // Starts below zero to show that ids outside the table are answered with null.
  for (int id = -2; id <= vs_S2C::MAX; ++id)
    for (kv_CorePktTable* table : {&packets.TableC2S(), &packets.TableS2C()}) {
      held += table->Cached(id) != nullptr;
      EXPECT_EQ(table->Processor(id) != nullptr, table->Cached(id) != nullptr) << id;
    }
  EXPECT_EQ(held, kv_MessageTypes().size() - 1);
  EXPECT_THROW(packets.Cached<CPacket_VS_MISSION_RETIRE_RES>(), std::logic_error);
}

TEST_F(ClientPackets, ANumberOfTheOtherDirectionIsAnotherMessage) {
  static_assert(CPacket_ENERGY_INFO_REQ::ID.number == CPacket_ENERGY_INFO_RES::ID.number);
  EXPECT_THROW(packets.TableC2S().Cached<CPacket_ENERGY_INFO_RES>(), std::logic_error);
  EXPECT_THROW(packets.TableC2S().Regist<CPacket_ENERGY_INFO_RES>(), std::logic_error);
  // The untyped lookup finds the request with that number, and as() gives null because the type
  // asked for belongs to the other direction.
  EXPECT_EQ(packets.TableC2S().Cached(11)->as<CPacket_ENERGY_INFO_RES>(), nullptr);
  EXPECT_EQ(packets.TableS2C().Cached(11)->as<CPacket_ENERGY_INFO_RES>(), &packets.Cached<CPacket_ENERGY_INFO_RES>());
}

TEST_F(ClientPackets, ThreeRequestsStartWithMoreThanZeros) {
  EXPECT_TRUE(packets.Cached<CPacket_FRIEND_CONTACT_CONFIRM_REQ>().m_bbAccept);
  EXPECT_TRUE(packets.Cached<CPacket_INVITE_GUEST_CONFIRM_RES>().m_bAccept);
  EXPECT_EQ(packets.Cached<CPacket_RECOVER_ENERGY_REQ>().m_sCostType, 1);
}

// Changes the request it is given, and refuses it once the count is above 2.
bool stampFirstTwo(CPacket_HEARTBEAT_REQ& request, std::uint32_t count) {
  request.m_dwTick += count;
  return count <= 2;
}

TEST_F(ClientPackets, ASendHookMayChangeAndStopItsRequest) {
  auto& cached = packets.Cached<CPacket_HEARTBEAT_REQ>();
  cached.m_dwTick = 10;
  // Without a hook a request passes unchanged, even with count 3.
  EXPECT_TRUE(send(cached, 3));

  packets.onSend(stampFirstTwo);
  EXPECT_TRUE(send(cached, 2));
  // The hook stamps this temporary, not the cached packet, which stays at 10 + 2 = 12.
  EXPECT_FALSE(send(CPacket_HEARTBEAT_REQ{}, 3));
  EXPECT_EQ(packets.Cached<CPacket_HEARTBEAT_REQ>().m_dwTick, 12u);
}

int dateHeard = 0;
void hearDate(const CPacket_CURRENT_DATE_RES& answer) { dateHeard = answer.m_ncurretDate; }

TEST_F(ClientPackets, AnAnswerHookMayReplaceItself) {
  std::string heard;
  // The word is too long for a string's inner buffer. Reading it after the replacement shows that
  // the running hook stays alive until it returns.
  packets.onAnswer<CPacket_CURRENT_DATE_RES>([&, word = std::string(40, 'x')](const auto&) {
    packets.onAnswer(hearDate);
    heard = word;
  });
  EXPECT_TRUE(receive(CPacket_CURRENT_DATE_RES{1}));
  EXPECT_TRUE(receive(CPacket_CURRENT_DATE_RES{2}));
  EXPECT_EQ(heard.size(), 40u);
  EXPECT_EQ(dateHeard, 2);
}

// Does without the fixture, whose reference would go on naming the old registry.
TEST(ClientPacketsLife, AfterDisposeThereIsANewRegistry) {
  kv_DefClientPacket::INST().onSend(stampFirstTwo);
  const kv_Ref<kv_CorePktTable> old = &kv_DefClientPacket::INST().TableC2S();
  kv_DefClientPacket::INST().dispose();
  // The table outlives the registry through this reference, but its processors are gone.
  EXPECT_EQ(old->Processor(21), nullptr);
  EXPECT_FALSE(*kv_DefClientPacket::INST().TableC2S().Processor(21));
}

}  // namespace
