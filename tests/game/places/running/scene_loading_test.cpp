/*
 * Builds places from zones and missions and checks what a load creates, what it refuses and what
 * is left when it is cut short. Table rows are changed in memory through ChangedRow to bring about
 * broken data, and map records are added to a world that is already loaded. The count of
 * completions on the place tells whether a load came to its end, so the tests wait a while before
 * they read it. Later tests enter the place and look at its entities, its sound and the colours it
 * hands on to scenes above it.
 */
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "engine/empty_scene.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/entities/portal_manager.h"
#include "render/render_stacks.h"
#include "sound/sound_manager.h"
#include "support/changed_row.h"
#include "support/stages/test_place.h"
#include "world/entities/actor_bit_mask.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

namespace {

using SceneLoading = InAPlace;

constexpr int POND = 131075;  // the sound of the map

// Sector 1 is asked for in each case, but it counts only together with a full point. With {500, 0}
// one coordinate is zero, so both the sector and the point fall back to the zone's own: sector 0
// at {350, 460}.
TEST_F(SceneLoading, StartsWhereTheZoneSaysUnlessBothCoordinatesAreGiven) {
  const struct {
    kv_Point given;
    int sector;
    kv_Vector3D start;
  } cases[] = {{{0, 0}, 0, {350, 460}}, {{500, 0}, 0, {350, 460}}, {{500, 400}, 1, {500, 400}}};
  for (const auto& [given, sector, start] : cases) {
    ASSERT_TRUE(fresh().CreateFromZoneEx(zone("wolf_wood"), 1, given));
    // A place can be built once. The second call must fail and leave the sector and the start of
    // the first as they were, which the next lines check.
    EXPECT_FALSE(place->CreateFromZoneEx(zone("brookhollow")));
    EXPECT_EQ(place->DoingSectorIndex(), sector);
    EXPECT_EQ(place->Player()->CurPos(), start);
    place->dispose();
  }
}

TEST_F(SceneLoading, BrokenRowsBuildNothing) {
  const int wood = zone("wolf_wood");
  // Refusing means three things: the call returns false, no entity was registered, and nothing
  // completes in the 100 ms afterwards either. The wait comes before the count is read, so a late
  // completion would be noticed.
  const auto refuses = [&](const std::function<bool(TestPlace&)>& create) {
    const bool isBuilt = create(fresh(false));
    EXPECT_EQ(place->EntityFactory()->TotalLength(), 0u);
    place->dispose();
    robot.wait(100);
    return !isBuilt && place->completions == 0;
  };
  const auto fromWood = [&](TestPlace& scene) { return scene.CreateFromZoneEx(wood); };
  EXPECT_TRUE(refuses([](TestPlace& scene) { return scene.CreateFromZoneEx(9999); }));
  EXPECT_TRUE(refuses([](TestPlace& scene) { return scene.CreateFromMission(9999); }));
  // The point {5, 5} is needed here. Without two coordinates that are not zero the sector would be
  // ignored, and the bad numbers would not be tried at all.
  for (const int sector : {-1, 4})
    EXPECT_TRUE(refuses([&](TestPlace& scene) { return scene.CreateFromZoneEx(wood, sector, {5, 5}); }));
  {
    const ChangedRow row(kv_DataFactory::ZoneEx().Get(wood));
    row->m_vecZoneSector.front().m_Resource = "media/props/well.bin";
    // The expected message ends with the zone and the sector index, which is 0 because the first
    // sector's resource was changed.
    robot.expect(Trouble::FATAL,
                 "failed to deserialize resource media/props/well.bin[ " + std::to_string(wood) + ",0 ]");
    EXPECT_TRUE(refuses(fromWood));
  }
  const ChangedRow row(kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID()));
  // A class can lack a model in two ways: its entries name none, or, as below, it has no entries.
  // The place must not be built in either case.
  for (auto& resource : row->m_vecClass_ResourceInfo) resource.m_ModelResource.m_Resource_BinFile = "None";
  EXPECT_TRUE(refuses(fromWood));
  row->m_vecClass_ResourceInfo.clear();
  EXPECT_TRUE(refuses(fromWood));
}

TEST_F(SceneLoading, ASceneThatIsDisposedOfWhileItLoadsCompletesNothing) {
  // The bar is started by hand, so that the check in the loop can tell whether an abandoned scene
  // wrongly ends a loading that is not its own.
  qd_LoadingBarHelper::StartLoading();
  for (const bool hasItsMap : {false, true}) {
    struct Doomed final : TestPlace {
      // Leaves from inside the loading itself, straight after the base has done its part. What
      // runs after this call finds a scene that has already been left.
      void FUNC_Loaded(bool teleport) override { TestPlace::FUNC_Loaded(teleport), kv_EngineINST->LeaveRunning(); }
    };
    place = kv_Make<Doomed>();
    ASSERT_TRUE(place->CreateFromZoneEx(zone("brookhollow")));
    robot.client().EnterRunning(place);
    // In the first round the scene is left right after it was entered, before its map is there. In
    // the second, FUNC_Loaded does the leaving.
    if (!hasItsMap) robot.client().LeaveRunning();
    robot.wait(1500);
    EXPECT_TRUE(place->IsGone());
    EXPECT_EQ(place->completions, 0);
    EXPECT_TRUE(qd_LoadingBarHelper::NowLoading());
  }
}

TEST_F(SceneLoading, AMapPlacesItsThingsAndTakesThemAlong) {
  ASSERT_TRUE(fresh().CreateFromZoneEx(zone("brookhollow")));
  enter();
  for (const int type : {EntityType::BUILDINGLEVEL_PROP, EntityType::EFFECT, EntityType::SOUND})
    ASSERT_EQ(all(type).size(), 1u) << type;
  const auto record =
      kv_MapEntityInfo::make(EntityType::BUILDINGLEVEL_PROP, BuildingLevelCID::names().value("cottage_1"));
  // The flip turns the sign of the horizontal scale and leaves the vertical one: 0.75 becomes
  // {-0.75, 0.75}.
  record->m_Scale = 0.75, record->m_hFlip = 1;
  const auto mirrored = ActorCreateHelper::CreateLocalBuilding(*record);
  ASSERT_TRUE(mirrored);
  EXPECT_EQ(mirrored->LocalScale(), (kv_Point{-0.75, 0.75}));
  mirrored->dispose();

  kv_SoundManager& sounds = *kv_SoundManager::INST;
  // The map's sound is stopped behind the place's back. The place has to start it again by itself,
  // and has to silence it when it is left.
  sounds.Stop(sounds.GetActiveIdBySoundCID(POND));
  robot.until([&] { return sounds.GetActiveIdBySoundCID(POND) != -1; });
  robot.client().LeaveRunning();
  EXPECT_EQ(sounds.GetActiveIdBySoundCID(POND), -1);
}

TEST_F(SceneLoading, WhatHasNoRowOrNoModelIsPassedOverAndPortalsKeepTheirNumbers) {
  ASSERT_TRUE(fresh().CreateFromZoneEx(zone("wolf_wood")));
  const int path = PortalCID::names().value("path"), broken = PortalCID::names().value("road_home");
  const ChangedRow portalRow(kv_DataFactory::Portal().Get(broken));
  portalRow->m_Portal_Resource = "none";

  constexpr std::uint32_t LAYER = 6;
  // The layer is handed out as const, so the cast is what lets the test add records. They go into
  // the loaded world of this place, which has not been entered, and the helper is called on it by
  // hand below.
  auto& records = const_cast<kv_MapEntityLayer*>(place->loadedWorld()->EntityLayer().Get(LAYER))->m_list;
  // A portal's number is its place among the portal records, whether or not it could be built. The
  // broken one in the middle uses up 1, so the second path must get 2.
  for (const int cid : {path, broken, path}) records.push_back(kv_MapEntityInfo::make(EntityType::PORTAL, cid));
  // No table has a row 987654, so one record of each of these types has to be skipped without
  // stopping those after it.
  for (const int type : {EntityType::NPC, EntityType::PROP, EntityType::SPAWN, EntityType::PORTAL, EntityType::EFFECT,
                         EntityType::BUILDINGLEVEL_PROP, EntityType::SOUND, EntityType::DESTINATION})
    records.push_back(kv_MapEntityInfo::make(type, 987654));
  records.push_back(
      kv_MapEntityInfo::make(EntityType::BUILDINGLEVEL_PROP, BuildingLevelCID::names().value("cottage_1")));
  const ChangedRow propRow(kv_DataFactory::Prop().Get(PropCID::names().value("cottage")));
  propRow->m_Prop_Resource = "";

  using ActorCreateHelper::CreateLocalActorsOnLayer;
  EXPECT_TRUE(CreateLocalActorsOnLayer(place->loadedWorld(), 14, kv_ActorBitMask::All, true).empty());
  const auto made = CreateLocalActorsOnLayer(place->loadedWorld(), LAYER, kv_ActorBitMask::All, true);
  // Just the two intact portals come out of the twelve records added above.
  ASSERT_EQ(made.size(), 2u);
  EXPECT_EQ(dynamic_cast<kv_Portal&>(*made[1]).Index(), 2);
  EXPECT_EQ(PortalManager::GetMultiPortal(), nullptr);
  for (const auto& entity : made) entity->dispose();
  place->dispose();
}

struct Above final : kv_EmptyScene {
  // Notes the light at the moment this scene is drawn. It is 1 without a tint and 0.5 under the
  // one used below.
  void Render(kv_IRenderer&, const kv_IRenderableArgs*) override { light = kv_ColorStack::Current().MR(); }
  // One step above HIGH puts this scene over the place, so it is drawn after the place and sees
  // what that left on the colour stack.
  int EPriority() const override { return kv_EScenePriority::HIGH + 1; }
  double light = 0;
};

TEST_F(SceneLoading, WhatDarkensThePlaceDarkensAllThatLiesAboveIt) {
  ASSERT_TRUE(fresh().CreateFromZoneEx(zone("wolf_wood")));
  enter();
  const auto above = kv_Make<Above>();
  kv_EngineINST->Enter(above);
  robot.wait(100);
  EXPECT_EQ(above->light, 1);
  // The tint is joined to the current colours and not taken off again here, which is why it
  // reaches the scene drawn later.
  const auto darken = [](kv_IRenderer&, kv_EffectArgs&) {
    kv_ColorStack::Current().concat(kv_ColorMatrix::tint(0.5, 0.5, 0.5, 1));
  };
  const int effect = kv_EffectMgr::INST->PlayProgramable(place.get(), DepthType::back, true, nullptr, darken, 60000);
  robot.wait(100);
  EXPECT_EQ(above->light, 0.5);
  kv_EffectMgr::INST->Stop(effect);
  robot.wait(100);
  EXPECT_EQ(above->light, 1);
  kv_EngineINST->Leave(above.get());
}

}  // namespace
