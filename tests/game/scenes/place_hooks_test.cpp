/*
 * Sets hooks and checks that the mission helpers ask them. Hooks and server mode are shared, so
 * the destructor resets both for the tests that follow.
 */
#include "game/scenes/place_hooks.h"

#include "protocol/network_util.h"
#include "rules/sample_rules.h"

namespace {

using namespace kv_MissionHelper;

struct Places : SampleRules {
  ~Places() override { hooks = {}, kv_NetworkUtil::reset(); }

  PlaceHooks& hooks = PlaceHooks::INST();
};

TEST_F(Places, AreAskedThroughTheirHooks) {
  int journey = 0;
  hooks.goToMetropolis = [&](int cid) { journey = cid; };
  GoMetropolis();
  EXPECT_EQ(journey, id<MissionCID>("Metropolis"));

  kv_NetworkUtil::SwitchVirtualServer();
  EXPECT_FALSE(IsDoingSingleMission());
  hooks.isMissionBeingPlayed = [] { return true; };
  EXPECT_TRUE(IsDoingSingleMission());
  kv_NetworkUtil::SwitchRealServer();
  // The hook still says true, but it counts only on the virtual server.
  EXPECT_FALSE(IsDoingSingleMission());
}

}  // namespace
