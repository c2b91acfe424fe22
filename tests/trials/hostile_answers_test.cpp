#include <climits>

#include "base/maths/geometry.h"
#include "base/misses.h"
#include "data/records/record_type.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/online_robot.h"
#include "support/sample_items.h"
#include "trials/trial.h"
#include "ui/ui_mgr.h"

namespace {

// Fills messages with what no sound server sends, mixed with ids that exist, so that the hooks get past their first
// checks.
class Mischief {
 public:
  Mischief(Trial& trial, int player) : m_trial(trial) { m_numbers.insert(m_numbers.end(), 2, player); }

  void fill(kv_Members members, void* record) {
    for (const kv_Member& member : members) {
      if (member.kind == kv_Member::Record) fill(*member.record, member.in(record));
      else if (member.kind == kv_Member::List) fillList(member.list, member.in(record));
      else if (member.kind == kv_Member::Flag) member.as<bool>(record) = below(2);
      else if (member.kind == kv_Member::Text) member.as<std::string>(record) = TEXTS[below(std::size(TEXTS))];
      else if (member.kind == kv_Member::Point) member.as<kv_Point>(record) = {double(number()), double(number())};
      else if (member.kind == kv_Member::Real) member.as<double>(record) = number();
      else if (member.name == "ErrorCode" && below(4) != 0) member.setNumber(record, 0);
      else if (member.isShort)
        member.setNumber(record, member.kind == kv_Member::Uint ? number() & 0xFFFF : shortNumber());
      else member.setNumber(record, number());
    }
  }

 private:
  static constexpr const char* TEXTS[] = {"", "ann", "/", "{0}{9", "<b>&\n", "None"};

  std::size_t below(std::size_t limit) { return m_trial.dice() % limit; }
  int number() { return m_numbers[below(m_numbers.size())]; }
  int shortNumber() { return std::clamp(number(), SHRT_MIN, SHRT_MAX); }
  void fillList(const kv_ListType& type, void* list) {
    const std::size_t count = below(4);
    type.make(list, count);
    for (std::size_t i = 0; i < count; ++i) fill(*type.record, type.at(list, i));
  }

  Trial& m_trial;
  std::vector<int> m_numbers{0,           0,         1, 1, 2, 3, 4, 12, -1, 9999, INT_MAX, INT_MIN, NOTCHED_SWORD,
                             BROOK_SWORD, 0x10000001};
};

}  // namespace

// The sanitizers watch, and the robot fails on any report but those of rows that are missing.
TEST(HostileAnswers, NoHookThrowsOrReachesAnAssertion) {
  Trial trial;
  OnlineRobot robot({.width = 320, .height = 200});
  robot.expect(Trouble::FATAL, "has no row");
  robot.expect(Trouble::LABEL, "");
  kv_Misses::report(kv_MissKind::LABEL, "whatever");  // whether any of their texts is too long is chance
  const CPacket_USER_INFO_RES user{.m_LoginUserData = robot.account().m_User};
  Mischief mischief(trial, int(robot.account().uid()));
  kv_NetworkUtil::PhysicalSocket().Close();
  const auto deliver = [](kv_NetPacket packet) {
    const kv_PktHook* const hook = kv_DefClientPacket::INST().TableS2C().Processor(packet.GetID());
    if (hook) (*hook)(packet.ref(), 1);
  };
  for (int round = 0; round < trial.times(60); ++round) {
    for (const kv_MessageType& type : kv_MessageTypes()) {
      if (type.id.direction != kv_MessageId::ToClient) continue;
      // Its popup ends the application, and none would open after it.
      if (type.id.number == CPacket_DISCONNECT_NOTIFY::ID.number) continue;
      kv_NetPacket packet(type);
      mischief.fill(*type.members, packet.ref().body());
      EXPECT_NO_THROW(deliver(packet)) << type.name << " in round " << round;
      deliver(kv_NetPacket(user));  // the player is itself again
    }
    robot.step();
    kv_UIMgr::INST->DestoryForce();
  }
}
