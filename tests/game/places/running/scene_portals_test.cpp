/*
 * Walks the player on and off portals, plays the server's answers by calling the place directly,
 * and checks the portal state and the journeys that follow. A journey starts with a step onto the
 * portal; the place then holds the target's sector and destination, and OnPortal_RecvPrepare
 * begins the trip. Hooks are the place's record of what it sent, as words in one string. The tests
 * end with portals that cannot play, are closed, or have no link.
 */
#include <sstream>

#include "data/tables/world/mission_tables.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "support/changed_row.h"
#include "support/stages/test_place.h"
#include "world/entities/portal.h"

namespace {

struct ScenePortals : InAPlace {
  void enterWood() { enterZone("wolf_wood"); }
  void enterCity(bool withStandIn = true) { enterZone("lanternport", withStandIn); }  // with a way back
  void enterZone(const char* key, bool withStandIn = true) {
    ASSERT_TRUE(fresh(withStandIn).CreateFromZoneEx(zone(key)));
    enter();
  }
  // Looks the portal up at each call, because a journey replaces it. There must be one, as the
  // result is used unchecked.
  kv_Portal& portal() const { return *PortalManager::GetMultiPortal(); }
  // A step on or off shows when the place next runs, so two frames pass before the next act.
  void stand(const kv_Vector3D& position) { place->Player()->ResetPos(position), robot.wait(2 * Robot::FRAME_MS); }

  static constexpr kv_Vector3D ELSEWHERE{700, 380};
};

TEST_F(ScenePortals, StepsAndAnswersInAnyOrder) {
  enterWood();
  // Closing needs the step in the middle: without it the portals would be open again before the
  // place had a chance to notice.
  const std::map<std::string, std::function<void()>> acts{
      {"on", [&] { stand(portal().CurPos()); }},
      {"off", [&] { stand(ELSEWHERE); }},
      {"ackOn", [&] { place->OnPortal_RecvStepOn(); }},
      {"ackOff", [&] { place->OnPortal_RecvStepOff(); }},
      {"close", [&] { PortalManager::SetEnableAll(false), robot.step(), PortalManager::SetEnableAll(true); }},
  };
  // An "off" before the answer is sent as plain "off", one after ackOn as "off!". So "on ackOn
  // off" leaves "on off! " and state 2. Repeating the same step sends nothing, and in the states
  // 5, 6, 9 and 0 neither step sends or changes anything.
  const struct {
    const char *script, *hooks;
    int state;
  } cases[] = {
      {"on on", "on ", 1},
      {"on off off", "on off ", 2},
      {"on off on", "on off on ", 1},
      {"on ackOn on", "on ", 3},
      {"on ackOn off", "on off! ", 2},
      {"on ackOn off ackOff off", "on off! ", 4},
      {"on ackOn off ackOff on", "on off! on ", 1},
      {"on ackOn close", "on off! ", 2},
      {"=5 on off", "", 5},
      {"on =6 on off", "on ", 6},
      {"on =9 on off", "on ", 9},
      {"on =0 on off on", "on ", 0},
  };
  for (const auto& [script, hooks, state] : cases) {
    // The order matters: walking away may itself add a word and change the state, so both are
    // cleared after it.
    stand(ELSEWHERE), place->ClearPortalData(), place->hooks.clear();
    std::istringstream words(script);
    for (std::string word; words >> word;) {
      // The digit after the sign is the state to set, so a script can name states 0 to 9.
      if (word[0] == '=') place->ChangePortalState(word[1] - '0');
      else acts.at(word)();
    }
    EXPECT_EQ(place->hooks, hooks) << script;
    EXPECT_EQ(place->PortalState(), state) << script;
  }
}

TEST_F(ScenePortals, ThereAndBackKeepsOnlyPlayerAndAnchor) {
  enterCity(false);
  // Kept from before the journey, so that it can be checked that the very same two objects are
  // still there after it.
  const kv_Ref<kv_CoreEntity> player = place->Player(), anchor = place->ScreenTargetEntity();
  const std::uint32_t count = place->EntityFactory()->TotalLength();
  const std::pair<int, kv_Vector3D> legs[] = {{1, {1024, 385}}, {0, {1024, 670}}};
  for (const auto& [sector, arrival] : legs) {
    const auto before = place->EntityFactory()->Find_All([](kv_CoreEntity&) { return true; });
    stand(portal().CurPos());
    // Answers with the target the place itself holds, as a server that agrees would.
    place->OnPortal_RecvPrepare(place->PortalSectorIndex(), place->PortalDestIndex());
    EXPECT_TRUE(robot.client().IsLock_Input());
    robot.wait(400);
    EXPECT_FALSE(qd_LoadingBarHelper::NowLoading());  // the portal still plays
    robot.picture("leaving");
    const auto start = qd_TimeHelper::GetRealTickCount();
    awaitLoad(place->completions + 1);
    EXPECT_LT(qd_TimeHelper::GetRealTickCount() - start, 4000);

    EXPECT_EQ(place->DoingSectorIndex(), sector);
    EXPECT_EQ(player->CurPos(), arrival);
    // Everything from the sector left behind must be both gone and out of the registry. The player
    // and the anchor must be neither.
    for (const auto& entity : before) {
      const bool stays = entity == player || entity == anchor;
      EXPECT_EQ(entity->IsGone(), !stays);
      EXPECT_EQ(place->EntityFactory()->IsExist(entity->ID()), stays);
    }
    EXPECT_EQ(place->EntityFactory()->GetOverlap(), player.get());
  }
  robot.picture("back");
  // After the way there and back the number is that of the start, so neither leg left anything
  // behind or added anything twice.
  EXPECT_EQ(place->EntityFactory()->TotalLength(), count);
}

TEST_F(ScenePortals, LoadsAlsoWhenThePortalCannotPlay) {
  const std::function<void(kv_Portal&)> mishaps[] = {
      [](kv_Portal& portal) { portal.dispose(); },
      [](kv_Portal& portal) { portal.setEnabled(false); },
      [](kv_Portal& portal) { portal.Load("media/props/well.bin"); },
  };
  enterCity();
  for (const auto& mishap : mishaps) {
    stand(portal().CurPos());
    // Read anew each time, since the trips follow one another in the same place and the target
    // changes with the sector.
    const int target = place->PortalSectorIndex();
    place->OnPortal_RecvPrepare(target, 0);
    // Comes after the trip has begun, when the portal is about to play. The load must not wait for
    // an end that will not come.
    mishap(portal());
    awaitLoad(place->completions + 1);
    EXPECT_EQ(place->DoingSectorIndex(), target);
  }
}

TEST_F(ScenePortals, AMissionHasEachPortalOnceAndClosedUntilItsSectorIsClear) {
  ASSERT_TRUE(fresh().CreateFromMission(mission("forest_01")));
  enter();
  const auto portals = all(EntityType::PORTAL);
  ASSERT_EQ(portals.size(), 1u);
  EXPECT_FALSE(PortalManager::IsEnable(portals[0]->ID()) || portals[0]->Visible());
  stand(portals[0]->CurPos());
  EXPECT_EQ(place->hooks, "");
  // The player already stands on the portal. Opening it has to count as a step onto it, without
  // any further move.
  PortalManager::SetEnableAll(true);
  robot.step();
  EXPECT_EQ(place->hooks, "on ");
}

TEST_F(ScenePortals, ALinkThatIsMissingOrLeadsNowhereHarmsNothing) {
  const ChangedRow row(kv_DataFactory::ZoneEx().Get(zone("wolf_wood")));
  // The links go before the zone is entered, so the portal exists but has no target, which shows
  // as sector -1.
  row->m_vecZoneSector.front().m_vecPortalLinker.clear();
  enterWood();
  stand(portal().CurPos());
  EXPECT_EQ(place->PortalSectorIndex(), -1);

  // Sector 7 cannot be loaded. The place has to fall back to a state in which portals work,
  // without a teleport.
  place->OnPortal_RecvPrepare(7, 0);
  robot.until([&] { return place->PortalState() == TestPlace::PORTAL_SEND_ACTIVATE; });
  EXPECT_FALSE(place->hasTeleported);
  // Both the bar and the input lock must be gone first. What follows shows that the place can
  // still be tapped, drawn and left.
  robot.until([&] { return !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input(); });
  robot.tapAt({500, 300});
  robot.rig().draw();
  robot.client().LeaveRunning();
  EXPECT_TRUE(place->standIn->IsGone());  // although it was in no registry
}

}  // namespace
