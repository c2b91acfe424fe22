/*
 * Runs a mission on the virtual server in small steps and passes each packet it sends to the
 * rules, the view and the fighters, in that order. step() is the unit that run(), runUntil() and
 * playOut() repeat. listen() empties the server's queue into m_heard, which the query methods read
 * after listening once more.
 */
#include "support/fights/battle_stage.h"

#include <gtest/gtest.h>

#include "base/bytes.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/points.h"

namespace {

constexpr int BRIEF_MS = 320;

}  // namespace

BattleStage::~BattleStage() {
  // The mission ends before the reports are taken, so errors logged while it ends still fail the
  // test.
  server().DestoryMission();
  EXPECT_EQ(reports.take(), "");
}

void BattleStage::begin(std::string_view mission, vs_Party first, std::vector<vs_Party> others) {
  m_fighters.clear();
  view = {};
  if (!create(mission, std::move(first))) throw std::runtime_error("cannot create " + std::string(mission));
  for (vs_Party& other : others)
    if (!server().addUser(std::move(other))) throw std::runtime_error("cannot add a user");
  // The users must be in the view before the first packet is checked, or notices that name them
  // would be breaches.
  for (const auto& user : server().users()) view.addUser(user->ID(), vs_PointOf(user->CurPos()));
  view.sector = server().MissionStage()->ZoneExInfo()->m_nStart_SectorIndex;
  server().Loaded_Event();
  run(BRIEF_MS);
  server().MissionTimerStart();
  server().Start();
  step();
}

void BattleStage::beginArena(vs_Party first, const kv_CollisionGrid& grid, kv_Point start) {
  rules.countsHitPoints = false;
  makeArena(grid, start);
  begin(ARENA, std::move(first));
  forget();
}

kv_NetPacket BattleStage::carry(kv_MessageView packet) const {
  // The round trip loses whatever Write() or Read() leaves out, so the rules and fighters then see
  // what a remote client would.
  if (!passesBytes) return kv_NetPacket(packet);
  kv_ByteWriter wire;
  packet.Write(wire);
  kv_NetPacket copy(packet.type());
  EXPECT_TRUE(copy.ref().Read(wire.bytes)) << packet.type().name;
  return copy;
}

void BattleStage::send(kv_MessageView request, std::uint32_t sender) {
  rules.sent(request);
  server().Socket().SendC2S(carry(request).view(), sender);
}

Fighter& BattleStage::addFighter(std::uint32_t user) {
  const auto users = server().users();
  const auto played = std::ranges::find_if(users, [&](const auto& one) { return one->ID() == user; });
  if (played == users.end()) throw std::logic_error("there is no such user");
  // A deque keeps the references that were handed out valid when more fighters are added.
  Fighter& fighter = m_fighters.emplace_back((*played)->party(), *server().MissionStage()->ZoneExInfo(), view,
                                             [this, user](kv_MessageView request) { send(request, user); });
  fighter.takesPortals = m_fighters.size() == 1;
  return fighter;
}

void BattleStage::listen() {
  while (const auto queued = server().Socket().ReadS2C()) {
    const kv_MessageView packet =
        m_heard.emplace_back(carry(queued->view()), queued->user, qd_TimeHelper::GetTickCount()).packet.view();
    rules.check(packet);
    view.hear(packet);
    for (Fighter& fighter : m_fighters)
      if (queued->user == vs_Socket::ALL_USERS || queued->user == fighter.uid()) fighter.hear(packet);
  }
}

// The first listen() lets fighters react to direct calls made since the last step; the second
// brings the view up to date for checkServer().
void BattleStage::step(int ms) {
  listen();
  for (Fighter& fighter : m_fighters) fighter.act();
  frame(ms);
  listen();
  rules.checkServer();
}

void BattleStage::run(int ms) {
  // 40 ms become steps of 16, 16 and 8.
  for (; ms > 0; ms -= STEP_MS) step(std::min(ms, STEP_MS));
}

bool BattleStage::runUntil(const std::function<bool()>& isSo, int limitMs) {
  for (; limitMs > 0 && !isSo(); limitMs -= STEP_MS) step();
  // Asked once more, so that a condition met by the last step counts.
  return isSo();
}

int BattleStage::playOut(int limitMs) {
  // After a timeout the state is still Start or lower.
  runUntil([&] { return view.state > MissionStateType::Start; }, limitMs);
  return view.state;
}

const std::vector<BattleStage::Heard>& BattleStage::all() {
  listen();
  return m_heard;
}

std::string BattleStage::ids() {
  std::string text;
  for (const Heard& one : all()) text += (text.empty() ? "" : " ") + std::to_string(one.packet.GetID());
  return text;
}

std::string BattleStage::bytes() {
  kv_ByteWriter out;
  for (const Heard& one : all()) {
    out.i32(int(one.tick));
    out.i32(one.packet.GetID());
    one.packet.view().Write(out);
  }
  return out.bytes;
}

// Without listening first, packets still queued would turn up in the next all().
void BattleStage::forget() {
  listen();
  m_heard.clear();
}
