/*
 * Enters zones and missions and checks the small map, the large map, the title and the corner glow
 * against one shared guide target. Entering a map fills the list of map objects, from which the
 * tests take a target; setting or dropping it raises events and changes what the views show. The
 * views follow over the next frames, so the robot waits before anything on the screen is read. A
 * target has to be set before the player can be placed relative to it.
 */
#include <cmath>

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "game/actors/entities/portal_manager.h"
#include "game/places/minimap/map_guide_indicator.h"
#include "game/places/minimap/minimap_helper.h"
#include "platform/pictures/bitmap.h"
#include "support/journeys/living_layers.h"
#include "support/player_events.h"
#include "support/stages/test_place.h"
#include "ui/ui_mgr.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

namespace {

namespace Mini = qd_MiniMapHelper;
using Id = UIFileCID;
using Event = kv_EventType_MiniMap;

struct MapViews : InAPlace {
  // Only these three events are recorded. Taking them empties the record, so every check sees just
  // what happened since the last one.
  MapViews() { events.hear(Event::UPDATE_MINIMAP_DATA, Event::SET_GUIDE_TARGET, Event::UNSET_GUIDE_TARGET); }

  void enterZone(const char* key) {
    ASSERT_TRUE(fresh().CreateFromZoneEx(zone(key)));
    enter();
  }
  void enterMission(const char* key) {
    ASSERT_TRUE(fresh().CreateFromMission(mission(key)));
    enter();
  }
  // Puts the player on the portal and lets two frames pass, then hands the place its own portal
  // indices as if the server had answered, and waits for the next load to complete.
  void teleport() {
    PortalManager::SetEnableAll(true);
    place->Player()->ResetPos(PortalManager::GetMultiPortal()->CurPos());
    robot.wait(2 * Robot::FRAME_MS);
    place->OnPortal_RecvPrepare(place->PortalSectorIndex(), place->PortalDestIndex());
    awaitLoad(place->completions + 1);
  }
  // The guide target is used without a check, so one must be set first.
  void stand(double dx, double dy) {  // from the guide target
    place->Player()->ResetPosFromPoint({Mini::GuideTarget()->m_PosX + dx, Mini::GuideTarget()->m_PosY + dy});
  }
  kv_CoreControl& firstIcon() { return *robot.control({Id::Map, "group_map"}).Children().at(1); }  // after the button
  kv_Point placeOf(Id screen, const char* id) { return robot.control({screen, id}).localpos(); }

  PlayerEvents events;
};

TEST_F(MapViews, TheGuideTargetGoesWithItsMap) {
  enterMission("forest_01");
  EXPECT_EQ(events.take(), "updateminimapdata ");
  const auto* const portal = Mini::GetMiniMapObjectData().at(0);
  EXPECT_EQ(Mini::GetMiniMapObjectData().size(), 1U);  // once, though its difficulty has the number of the common layer
  // Setting the same target a second time must raise no second event.
  for (const auto* target : {portal, portal}) Mini::setGuideTarget(target);
  EXPECT_EQ(events.take(), "setguidetarget ");

  kv_UIMgr::INST->ckey_active(Id::MiniMap), kv_UIMgr::INST->ckey_active(Id::Map);
  robot.wait(500);
  EXPECT_TRUE(robot.control({Id::MiniMap, "img_guide"}).visible());
  teleport();
  EXPECT_EQ(events.take(), "unsetguidetarget updateminimapdata ");
  EXPECT_FALSE(Mini::GuideTarget());
  EXPECT_FALSE(robot.control({Id::MiniMap, "img_guide"}).visible());
  const auto exit = kv_MapEntityInfo::make(EntityType::PORTAL, 0);  // this map has none
  Mini::setGuideTarget(exit.get());
  // The target set just before must not survive the place: disposing of it drops the target and
  // the map objects, and the data can no longer be initialised without a place.
  robot.client().LeaveRunning();
  place->dispose();
  EXPECT_FALSE(Mini::GuideTarget() || Mini::IsInitializedMiniMapData() || Mini::InitMiniMapData());
  EXPECT_TRUE(Mini::GetMiniMapObjectData().empty());
  robot.wait(100);  // both views are still open
  EXPECT_EQ(events.take(), "setguidetarget unsetguidetarget ");
}

TEST_F(MapViews, TheArrowsAngle) {
  enterMission("forest_01");
  // With no target there is no direction, which is told as NaN and not as 0, since 0 is a real
  // angle.
  EXPECT_TRUE(std::isnan(Mini::GuideTargetDirection()));
  Mini::setGuideTarget(Mini::GetMiniMapObjectData().at(0));
  // The offsets are the player's, seen from the target. The angles equal 90 minus atan2(dy, dx) in
  // degrees, so they run from -90 up to, but not including, 270: for (-90, -90) that is 90 -
  // (-135) = 225, not -135.
  const struct {
    double dx, dy, angle;
  } cases[] = {{0, 90, 0}, {0, -90, 180}, {-90, 0, -90}, {90, 0, 90}, {90, 90, 45}, {90, -90, 135}, {-90, -90, 225}};
  for (const auto& [dx, dy, angle] : cases) {
    stand(dx, dy);
    EXPECT_DOUBLE_EQ(Mini::GuideTargetDirection(), angle) << dx << ',' << dy;
  }

  kv_UIMgr::INST->ckey_active(Id::MiniMap);
  robot.wait(200);
  const kv_Matrix3D before = robot.control({Id::MiniMap, "img_guide"}).LocalMatrix();
  // On the very spot of the target no direction exists, so the arrow has to keep the way it last
  // pointed.
  stand(0, 0);
  robot.wait(100);
  EXPECT_EQ(robot.control({Id::MiniMap, "img_guide"}).LocalMatrix(), before);
}

TEST_F(MapViews, TheSmallMapFollowsThePlayerWithinItsPicture) {
  enterZone("brookhollow");
  kv_UIMgr::INST->ckey_active(Id::MiniMap);
  const auto shownAt = [&](double x, double y) {
    place->Player()->ResetPosFromPoint({x, y});
    robot.wait(100);
    return placeOf(Id::MiniMap, "img_map");
  };
  const kv_CoreControl &window = robot.control({Id::MiniMap, "group_wrapper"}),
                       &picture = robot.control({Id::MiniMap, "img_map"});
  // The picture is larger than its window, so both limits are negative: they are the furthest it
  // may be shifted left and up before an edge would show.
  const double left = window.width() - picture.width(), up = window.height() - picture.height();
  // The world's y grows upwards and the screen's downwards. At (0, 2048) the player is in the top
  // left corner and the picture is not shifted; at (2048, 0), the bottom right, it is shifted all
  // the way.
  EXPECT_EQ(shownAt(0, 2048), (kv_Point{0, 0}));
  EXPECT_EQ(shownAt(2048, 0), (kv_Point{left, up}));
  const kv_Point middle = shownAt(1024, 1024);
  EXPECT_TRUE(middle.x > left && middle.x < 0 && middle.y > up && middle.y < 0);
  // The icons lie in a group of their own, which has to move together with the picture to stay on
  // their places.
  EXPECT_EQ(placeOf(Id::MiniMap, "group_map"), middle);
  Mini::setGuideTarget(Mini::GetMiniMapObjectData().at(0));
  robot.wait(500);
  robot.picture("towards the cottage");
}

TEST_F(MapViews, ATapOnTheMapShowsTheWay) {
  enterZone("brookhollow");
  kv_UIMgr::INST->ckey_active(Id::MiniMap);
  robot.wait(300);
  robot.tap(Id::MiniMap, "btn_map");
  robot.until([&] { return robot.isOpen(Id::Map); });
  const auto* const cottage = Mini::GetMiniMapObjectData().at(0);
  // The second tap on the same icon must keep the target, not switch it off.
  for (int taps = 0; taps < 2; ++taps) {
    robot.tap({firstIcon(), "btn_icon"});
    robot.wait(100);
    EXPECT_EQ(Mini::GuideTarget(), cottage);
  }
  robot.picture("chosen");
  robot.tap(Id::Map, "btn_unset_guide");
  robot.wait(100);
  robot.picture("forgotten");
  // Discards the events of choosing and unsetting, so that the check below sees only the second
  // unset, which has nothing to drop and must stay silent.
  events.take();
  robot.tap(Id::Map, "btn_unset_guide");
  robot.wait(100);
  EXPECT_EQ(events.take(), "");
  EXPECT_FALSE(Mini::GuideTarget());
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::Map); });
}

TEST_F(MapViews, NothingOfTheViewsOutlivesThem) {
  enterMission("forest_01");
  // Clears the screens already there before the layers are counted, since the first round destroys
  // them all too and would otherwise end below the count.
  kv_UIMgr::INST->DestoryForce();  // as a change of place does
  const int before = livingLayers();
  for (int visits = 0; visits < 2; ++visits) {
    for (const Id view : {Id::MiniMap, Id::Map}) kv_UIMgr::INST->ckey_active(view);
    robot.wait(100);
    Mini::setGuideTarget(Mini::GetMiniMapObjectData().at(0));
    // Rebuilding the data while both views are open makes them replace their icons; the replaced
    // ones must be freed too.
    ASSERT_TRUE(Mini::InitMiniMapData());  // all is made anew
    // The first round destroys all screens at once, the second puts the two views away one by one.
    // Both ways must return to the same count.
    if (visits == 0) kv_UIMgr::INST->DestoryForce();
    else kv_UIMgr::INST->ckey_force_sleep(Id::MiniMap), kv_UIMgr::INST->ckey_force_sleep(Id::Map);
    EXPECT_EQ(livingLayers(), before);
  }
}

TEST_F(MapViews, ThePicturesOfOddSectorsFitTheirIcons) {
  enterMission("forest_01");  // twice as wide as high
  kv_UIMgr::INST->ckey_active(Id::MiniMap), kv_UIMgr::INST->ckey_active(Id::Map);
  robot.wait(500);
  robot.picture("a wide map");
  EXPECT_EQ(robot.control({Id::Map, "img_map"}).width(), 2 * robot.control({Id::Map, "img_map"}).height());
}

TEST_F(MapViews, TheTitleComesAndGoesByItself) {
  const auto open = [&] { return kv_UIMgr::INST->ckey_active(Id::MapTitle) && robot.isOpen(Id::MapTitle); };
  open();
  robot.wait(100);
  EXPECT_FALSE(robot.isOpen(Id::MapTitle));  // there is no sector
  enterZone("brookhollow");
  open();
  robot.wait(3000);
  // Restarts the title's time 3000 ms after it opened. It is still open at 5000 ms, which is 2000
  // ms into the new run, and closed 2500 ms later. Since 4500 ms are enough for a run to end,
  // without the restart it would have been gone at 5000 ms.
  ASSERT_TRUE(Mini::InitMiniMapData());  // it begins anew
  robot.wait(2000);
  EXPECT_TRUE(robot.isOpen(Id::MapTitle));
  robot.wait(2500);
  EXPECT_FALSE(robot.isOpen(Id::MapTitle));
}

TEST_F(MapViews, AFarTargetGlowsInTheCornerTowardsIt) {
  // This refers to the shared constant itself, so the old value is kept and put back at the end of
  // the test.
  std::string& path = kv_ConstVars::MAPGUIDE_EFF_RIGHTTOP;
  const std::string before = std::exchange(path, "");
  enterMission("forest_01");
  Mini::setGuideTarget(Mini::GetMiniMapObjectData().at(0));
  const auto indicator = kv_Make<MapGuideIndicator>();
  // Counted after the indicator is made and before the player is moved, so that playsAt() reports
  // only the effects added by the guide.
  const int others = kv_EffectMgr::INST->Length();
  const auto playsAt = [&](double dx, double dy) {
    stand(dx, dy);
    robot.wait(500);
    return kv_EffectMgr::INST->Length() - others;
  };
  EXPECT_EQ(playsAt(400, -100), 1);
  robot.picture("the way");
  // A small move that stays in the same corner must keep the one effect and not add another.
  EXPECT_EQ(playsAt(420, -90), 1);
  // At (200, -100) the player is about 224 units from the target and the glow stops; at (400,
  // -100), about 412 units, it plays.
  EXPECT_EQ(playsAt(200, -100), 0);   // near
  EXPECT_EQ(playsAt(-400, -100), 0);  // this corner has none
  EXPECT_EQ(playsAt(400, -100), 1);
  EXPECT_TRUE(Mini::GuideTarget());
  // The target is still set here, so it is the disposal that must end the effect.
  indicator->dispose();
  robot.wait(100);
  EXPECT_EQ(kv_EffectMgr::INST->Length(), others);
  path = before;
}

}  // namespace
