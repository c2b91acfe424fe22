/*
 * Calls the entity helpers directly, without a scene, and compares their results with values
 * worked out by hand. Body is a bare entity whose place, class id and alliance are chosen by the
 * test and whose stats can be read back. Tests that need table rows call loadTables first, which
 * waits until the sample data is in. Further tests cover type masks, the empty slots of stats, and
 * the conversion of bitmap cells.
 */
#include "world/entities/entity_helper.h"

#include <gtest/gtest.h>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "files/domain.h"
#include "forged_sample.h"
#include "model/material.h"
#include "platform/clock.h"
#include "resource/bitmap.h"
#include "support/turns.h"
#include "world/entities/actor_bit_mask.h"
#include "world/entities/core_entity.h"
#include "world/entities/stats.h"
#include "world/maps/map_entity_info.h"

namespace {

using namespace qd_EntityHelper;

struct Body : kv_CoreEntity {
  explicit Body(const kv_Vector3D& at, int cid = 0, int alliance = 0) : kv_CoreEntity(1, cid, 0, alliance) {
    ResetPos(at);
  }
  kv_Parameter& Stats() override { return stats; }
  kv_Parameter stats{kv_EStatsSpawner::MAX};
};

// ASSERT_TRUE leaves just the function it stands in, which must return void for that; the calling
// test goes on.
void loadTables() {
  kv_DOMAIN::SetFolders(forgedSample(), "");
  bool isLoaded = false;
  kv_DataFactory::Initialize([&](int) { isLoaded = true; });
  ASSERT_TRUE(turnsUntil([&] { return isLoaded; }));
}

TEST(EntityHelper, Distances) {
  const auto a = kv_Make<Body>(kv_Vector3D{}), b = kv_Make<Body>(kv_Vector3D{3, 4, 12});
  // The first measure ignores height, sqrt(9 + 16) = 5, while the squared one includes it: 9 + 16
  // + 144 = 169.
  EXPECT_EQ(Dist_WithEntity(*a, *b), 5);
  EXPECT_EQ(DistSQ_WithEntity(*a, *b), 169);
  // This check follows neither distance: 11 fails although the flat one is 5, and 12 passes
  // although the full one is 13. Don't replace it with a comparison of either.
  EXPECT_TRUE(IsInDistWithEntity(*a, *b, 12));
  EXPECT_FALSE(IsInDistWithEntity(*a, *b, 11));
  // The flat distance is 50 and the height of 99 is ignored. 10 + 15 + 25 = 50 just fits, 51 does
  // not.
  EXPECT_TRUE(IsDashForward({}, {30, 40, 99}, 10, 15, 25));
  EXPECT_FALSE(IsDashForward({}, {30, 40, 99}, 10, 15, 26));
  // The two conversions are not interchangeable: the same straight line gives the left side here
  // and the right side below.
  EXPECT_EQ(ConvDirDef_FromDir({0, 5}), kv_eDIR::LEFTDOWN);
  EXPECT_EQ(ConvDirDef_FromTo({}, {0, 5}), kv_eDIR::RIGHTDOWN);
}

TEST(EntityHelper, DashPoints) {
  // Static, so that the lambda can read it without a capture.
  static double dice;
  platform::setRandom([] { return dice; });
  // The point lies on the host's side of the target, 20 plus a length away: 100 + 20 + 40 = 160.
  // The dice picks from the middle half of the range, so 0 to 100 gives 25 at dice 0, hence 145,
  // and 74.95 at 0.999, cut to 194. It also turns the direction: 0 takes the full angle to one
  // side, 0.5 none. A minimum above the maximum gives no point.
  const struct {
    double dice;
    kv_Vector3D host;
    int angle, min, max;
    std::optional<kv_Vector3D> point;
  } cases[] = {
      {0.5, {500, 100}, 0, 40, 40, {{160, 100}}},
      {0.5, {100, 0}, 30, 0, 100, {{100, 30}}},
      {0, {500, 100}, 0, 0, 100, {{145, 100}}},
      {0.999, {500, 100}, 0, 0, 100, {{194, 100}}},
      {0, {500, 100}, 90, 40, 40, {{100, 40}}},
      {0.5, {100, 100}, 0, 40, 40, {{40, 100}}},  // on the target's own place
      {0.5, {500, 100}, 0, 41, 40, std::nullopt},
  };
  for (const auto& dash : cases) {
    dice = dash.dice;
    EXPECT_EQ(Find_CanDashPoint(dash.host, 99, {100, 100}, 20, dash.angle, dash.min, dash.max), dash.point)
        << &dash - cases;
  }
  platform::setRandom(nullptr);
}

TEST(EntityHelper, ASpawnerTakesFromItsRowWhatItsEntryLeavesOpen) {
  loadTables();
  const int cid = MonsterSpawnCID::names().value("wolf_den");
  const kv_MonsterSpawnInfoType* row = kv_DataFactory::MonsterSpawn().Get(cid);
  ASSERT_TRUE(row);
  // A new spawner for every call, so no value is carried over from the last one. The result is the
  // alliance followed by the stats in slot order.
  const auto reset = [&](const kv_MapSpawnInfo* entry) {
    const auto spawner = kv_Make<Body>(kv_Vector3D{}, cid);
    EXPECT_TRUE(Reset_MonsterSpawner(entry, *spawner));
    std::vector<int> values{spawner->Alliance()};
    for (int slot = 0; slot < kv_EStatsSpawner::MAX; ++slot) values.push_back(int(spawner->stats.Get(slot)));
    return values;
  };
  // The -1 is the rally point, for which the row supplies nothing.
  const std::vector<int> ofRow{row->m_eSpawn_Generate_Alliance, -1,
                               row->m_nSpawn_CycleMs,           row->m_nSpawn_LimitPopulation,
                               row->m_nSpawn_Generate_Rate,     row->m_nSpawn_Generate_Lv};
  kv_MapSpawnInfo entry(cid);
  // None counts as left open, so the alliance comes from the row as well.
  entry.m_eSpawn_Generate_Alliance = AllianceType::None;
  EXPECT_EQ(reset(nullptr), ofRow);
  EXPECT_EQ(reset(&entry), ofRow);
  entry.m_eSpawn_Generate_Alliance = AllianceType::Blue;
  // A cycle of 0 is a value of its own and must not fall back to the row; population and rate,
  // left open, do.
  entry.m_iRallyPoint = 3, entry.m_nSpawn_CycleMs = 0, entry.m_nSpawn_Generate_Lv = 9;
  EXPECT_EQ(reset(&entry), (std::vector<int>{AllianceType::Blue, 3, 0, ofRow[3], ofRow[4], 9}));
  // Without a row for the id the reset fails, even though an entry is given.
  EXPECT_FALSE(Reset_MonsterSpawner(&entry, *kv_Make<Body>(kv_Vector3D{}, 987654)));
}

TEST(EntityHelper, EnemiesAndClasses) {
  loadTables();
  // The temporary reference lives to the end of the full expression, long enough for the helper it
  // is passed to.
  const auto of = [](int alliance) { return kv_Make<Body>(kv_Vector3D{}, 0, alliance); };
  EXPECT_TRUE(IsEnemy(*of(AllianceType::PC), *of(AllianceType::Red)));
  EXPECT_FALSE(IsEnemy(*of(AllianceType::PC), *of(AllianceType::PC)));
  EXPECT_EQ(FindAllyRelationType(*of(AllianceType::PC), *of(10)), AllyRelationType::None);

  kv_ClassInfoType row;
  row.m_vecClass_ResourceInfo = {{GenderType::Both}, {GenderType::Female}};
  // The gender must match exactly: the entry for Both, though first, is neither a fallback for
  // Male nor found when asked for itself.
  EXPECT_EQ(FindClassResourceInfo(&row, GenderType::Female), &row.m_vecClass_ResourceInfo[1]);
  EXPECT_FALSE(FindClassResourceInfo(&row, GenderType::Male) || FindClassResourceInfo(&row, GenderType::Both));
  EXPECT_FALSE(FindClassResourceInfo(nullptr, GenderType::Female));
}

TEST(EntityHelper, WithoutASceneNobodyIsFound) {
  EXPECT_FALSE(PickingSimple({}) || SearchEntityWith(EntityType::NPC, 1) || IsMainPlayer(0));
}

TEST(EntityHelper, MasksNameWhatAMapPlaces) {
  const auto typesOf = [](std::uint32_t mask) {
    std::vector<int> types;
    // Starts at -1 so that a type below the range is seen to be refused too.
    for (int type = -1; type <= EntityType::MAX; ++type)
      if (kv_ActorBitMask::CHK_EType(mask, type)) types.push_back(type);
    return types;
  };
  EXPECT_EQ(typesOf(kv_ActorBitMask::All), (std::vector{4, 8, 10, 12, 13, 14, 16}));
  EXPECT_EQ(typesOf(kv_ActorBitMask::All_Except_SPAWN), (std::vector{4, 8, 12, 13, 14, 16}));
  EXPECT_EQ(typesOf(kv_ActorBitMask::All_Except_SPAWN_PORTAL), (std::vector{4, 8, 13, 14, 16}));
}

TEST(Stats, NotANumberIsAnEmptySlot) {
  kv_Parameter stats(3);
  EXPECT_EQ(stats.Get(2), 0);
  for (int slot = 0; slot < 3; ++slot) stats.Set(slot, NAN);
  // An empty slot counts as 0 here, so adding gives 5 and subtracting -5 instead of spreading the
  // NaN.
  stats.Add(0, 5), stats.Sub(1, 5);
  EXPECT_EQ((std::vector{stats.Get(0), stats.Get(1), stats.GetFloat(2)}), (std::vector{5.0, -5.0, 0.0}));
  // The sum is 0.30000000000000004 as a double; SetFloat rounds it, so that it compares equal to
  // 0.3.
  stats.SetFloat(0, 0.1 + 0.2);
  EXPECT_EQ(stats.Get(0), 0.3);
}

TEST(ResourceHelper, CellsAndEmptyBitmaps) {
  const kv_MaterialUV cell = qd_ResourceHelper::Conv_RectToMaterialUV(128, 256, {16, 0, 32, 64});
  // 16 / 128 = 0.125, (16 + 32) / 128 = 0.375 and 64 / 256 = 0.25. These are exact in binary, so
  // the way back gives the same rectangle.
  EXPECT_EQ((std::vector{cell.u0, cell.u1, cell.v0, cell.v1}), (std::vector{0.125, 0.375, 0.0, 0.25}));
  EXPECT_EQ(qd_ResourceHelper::Conv_MaterialUVToRect(128, 256, cell), (kv_Rectangle{16, 0, 32, 64}));

  const auto bitmap = qd_ResourceHelper::CreateEmpty_Resource_Bitmap("blank", 8, 4);  // there is no factory
  // A weak reference, so that the test does not keep the core alive itself; dispose must free it
  // while the bitmap is still held.
  const kv_Weak<kv_Resource_Core> core = bitmap->Core();
  EXPECT_TRUE(bitmap->Core()->IsTag(kv_VitalType::READY));
  EXPECT_EQ(bitmap->Core()->SourceBitmapData()->height(), 4);
  bitmap->dispose();
  EXPECT_FALSE(core.lock());
}

}  // namespace
