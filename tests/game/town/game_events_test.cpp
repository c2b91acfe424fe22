/*
 * Checks how announced game events become visitors, menu marks and a banner, without a real town.
 * The refresh functions reach the game through hooks, which the tests point at a recording town or
 * at a lambda, so the order of calls can be compared as one line of text.
 */
#include "game/town/game_events.h"

#include <fmt/format.h>

#include "data/enums/screen_types.h"
#include "game/scenes/place_hooks.h"
#include "rules/event_rules.h"

namespace {

using namespace GameEventHelper;

struct TownEvents : EventRules {
  // The hooks are one shared instance, and they point at locals of a test, so they must be emptied
  // before the next one.
  ~TownEvents() override { hooks = {}; }

  PlaceHooks& hooks = PlaceHooks::INST();
};

struct Town final : kv_IEventTown {
  std::vector<Npc> eventNpcs() override { return npcs; }
  void freeEventPlaces() override { log += "free "; }
  void removeEventNpc(const Npc& npc) override {
    std::erase_if(npcs, [&](const Npc& other) { return other.id == npc.id; });
    log += fmt::format("-{} ", npc.cid);
  }
  void makeEventNpc(int cid) override { npcs.push_back({++lastId, cid}), log += fmt::format("+{} ", cid); }
  void rebindInteractions() override { log += "bind"; }
  void markNpc(int, int) override {}
  void setEmergency(int node, bool isEmergency) override { log += isEmergency ? fmt::format(" !{}", node) : ""; }
  void clearAlarm(int node) override { log += fmt::format(" quiet{}", node); }

  std::vector<Npc> npcs;
  std::uint32_t lastId = 0;
  std::string log;
};

TEST_F(TownEvents, ThreeEventNpcsStandAndTheFourthWaits) {
  Town town;
  const auto refresh = [&] { return Refresh_GameEventNpc(), std::exchange(town.log, ""); };
  announce(
      {event(NPC, 11), event(NPC, 12), event(NPC, 11), event(MULTI, moon, 600, true), event(NPC, 13), event(NPC, 14)});
  EXPECT_EQ(refresh(), "");
  hooks.runningHomeTown = [&] { return &town; };
  // Visitor 11 is announced twice but made once, and 14 finds the three places taken.
  EXPECT_EQ(refresh(), "free +11 +12 +13 bind !114 !113");
  EXPECT_EQ(refresh(), "bind !114 !113");
  announce({event(NPC, 12), event(NPC, 13), event(NPC, 14), event(SINGLE, moon, 600, true)});
  // With 11 no longer announced its place falls to 14, while 12 and 13 stay without being made
  // anew.
  EXPECT_EQ(refresh(), "-11 +14 bind !6 !115 quiet6");
}

TEST_F(TownEvents, TheHallShowsTheBannerOfMissionsForSeveral) {
  std::string shown;
  hooks.showMatchingBanner = [&](std::string_view url) { shown += std::string(url) + ' '; };
  // Without a banner for several players the hook is still called, with "None".
  Refresh_MultiBanner();
  CPacket_GAME_BANNER_NOTIFY banners;
  banners.m_GameBannerDataListVec.push_back({GameBannerType::SINGLE_MISSION, 1, "alone.png"});
  banners.m_GameBannerDataListVec.push_back({GameBannerType::MULTI_MISSION, 2, "together.png"});
  kv_UserDB::GameEventModel().UpdateGameBanner(banners);
  Refresh_MultiBanner();
  EXPECT_EQ(shown, "None together.png ");
}

}  // namespace
