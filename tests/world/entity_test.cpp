/*
 * Checks how a moving entity keeps its place, is updated, drawn, stepped and numbered, without a
 * model or a real map. Walker plugs into the entity's hooks and records what reaches it, while
 * FlatWorld maps logic to screen one to one, so expected values can be worked out by hand. Changes
 * of the bounds reach their listener through queued events, which the tests flush themselves. The
 * last test draws ids from counters that outlive a test, so it first brings its counter to a known
 * place.
 */
#include <gtest/gtest.h>

#include <set>

#include "base/events/event_helper.h"
#include "data/enums/character_types.h"
#include "effect/effect_args.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "world/entities/moving_entity.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

namespace {

// Its screen shows the map as it is; all from x = 100 on is blocked.
struct FlatWorld : kv_IGeometryWorld {
  const kv_Vector3D& CurPos() const override { return qd_Vector3DHelper::ZERO; }
  std::uint32_t Width() const override { return 100; }
  std::uint32_t Height() const override { return 100; }
  std::optional<kv_Point> ConvLogicToScreen(const kv_Vector3D& p) const override { return kv_Point{p.x, p.y}; }
  kv_Vector3D ConvScreenToLogic(kv_Point p) const override { return {p.x, p.y}; }
  // The comparison turns into 1 for blocked and 0 for free.
  std::uint32_t CheckCollision(const kv_Vector3D& p) const override { return p.x >= 100; }
};

struct Walker : kv_MovingEntity {
  Walker() : kv_MovingEntity(1, 0, EntityType::NPC, 0) {}
  // Added to what the base hands in, so a leap that piled up from frame to frame would show.
  void InUpdatePhysicalEffect(double, kv_Vector3D& displayed) override { displayed = displayed + leap; }
  void InUpdate(double) override {
    if (disposesItself) dispose();
  }
  void EndUpdate(double) override { ++updates; }
  void InRender(kv_IRenderer&, const kv_IRenderableArgs*) override {
    // Follows the point (1, 1), since (0, 0) would not show a scale. It stays empty if nothing is
    // drawn.
    drawnAt = kv_MatrixStack::Current().transformVector({1, 1});
  }
  kv_Matrix3D GetEffectOrigin() override { return kv_Matrix3D::translation(CurPos().x, 0); }
  void onBounds() { ++boundsEvents; }

  kv_Vector3D leap;
  std::optional<kv_Vector3D> drawnAt;
  int updates = 0, boundsEvents = 0;
  bool disposesItself = false;
};

TEST(Entity, BoundsFollowItsPositionAndAreToldOnce) {
  const auto entity = kv_Make<Walker>();
  entity->addEventListener<&Walker::onBounds>(kv_EventType_CoreEntity::UPDATE_BOUNDS, entity.get());
  entity->setCurPos({1, 2, 0});
  entity->setCurPos({10, 20, 5});
  // x is 10 - 64 / 2 = -22, y is the position's own 20, and z = 5 plays no part.
  EXPECT_EQ(entity->Bounds(), (kv_Rectangle{-22, 20, 64, 64}));
  EXPECT_EQ(entity->boundsEvents, 0);
  qd_EventHelper::ForceFlush();
  // Two moves before one flush are told as one event.
  EXPECT_EQ(entity->boundsEvents, 1);

  entity->ResetPos({0, 100.7, 0});
  entity->setDepthPriority(-1);
  // 100.7 and the priority -1 make 99.7, of which the whole part counts.
  EXPECT_EQ(entity->Depth(), 99);
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(entity->boundsEvents, 2);
}

TEST(Entity, RefusesWhatIsNoPlaceAndStaysReadableWhenDisposed) {
  const auto entity = kv_Make<Walker>();
  entity->ResetPos({3, 4, 0});
  for (const kv_Vector3D nowhere : {kv_Vector3D{NAN, 0, 0}, {0, INFINITY, 0}}) {
    entity->setCurPos(nowhere), entity->ResetPos(nowhere), entity->setTargetPos(nowhere);
    entity->Update_NextMoveData(nowhere, 100);
  }
  EXPECT_FALSE(entity->IsMoving());
  // From here on a new place is ignored, but the last one can still be read.
  entity->dispose();
  entity->ResetPosFromPoint({7, 7});
  EXPECT_EQ(entity->CurPos(), (kv_Vector3D{3, 4, 0}));
  EXPECT_EQ(entity->Bounds().y, 4);
}

TEST(Entity, WhatAFrameAddsIsOnlyDisplayed) {
  const auto entity = kv_Make<Walker>();
  entity->ResetPos({10, 0, 0});
  entity->leap = {5, 0, -30};
  entity->Update(0.1), entity->Update(0.1);
  // Two frames give 10 + 5, not 10 + 5 + 5: the leap is added anew to the unchanged OrgPos.
  EXPECT_EQ(entity->CurPos(), (kv_Vector3D{15, 0, -30}));
  EXPECT_EQ(entity->OrgPos(), (kv_Vector3D{10, 0, 0}));

  entity->leap = {};
  entity->setEnabled(false);
  entity->Update(0.1);
  // The disabled entity skipped its frame, so the old -30 stays although the leap is zero by now.
  EXPECT_EQ(entity->CurPos().z, -30);
  entity->setEnabled(true);
  entity->disposesItself = true;
  entity->Update(0.1);
  // The first two frames count. The disabled one does not, nor the one in which InUpdate disposes
  // the entity, as EndUpdate is then left out.
  EXPECT_EQ(entity->updates, 2);
}

TEST(Entity, IsScaledFirstAndPlacedLast) {
  const auto renderer = kv_Make<kv_Renderer2D>();
  const auto entity = kv_Make<Walker>();
  entity->ResetPos({100, 200, -7});
  entity->UpdateScreenGeometry(FlatWorld());
  entity->setLocalMatrix(kv_Matrix3D::translation(10, 0));
  entity->setLocalScale({-2, 3});
  entity->setLocalColor(kv_ColorMatrix::tint(1, 1, 1, 0.5));
  entity->setLocalAlpha(0.5);
  entity->Render(*renderer);
  // (1, 1) is scaled to (-2, 3), moved by the local matrix to (8, 3), then placed at x 100 and y
  // 200 - 7, which gives (108, 196). The exchange empties drawnAt, so the check further down
  // speaks of the later calls alone.
  EXPECT_EQ(std::exchange(entity->drawnAt, {}), (kv_Vector3D{108, 196}));
  // 0.5 from the colour times 0.5 from the alpha.
  EXPECT_EQ(entity->ScreenAlpha(), 0.25);

  // Scaled to nothing in one direction, it is not drawn at all.
  entity->setLocalScale({0, 1});
  entity->Render(*renderer);
  entity->setLocalScale({1, 1});
  entity->dispose();
  entity->Render(*renderer);
  EXPECT_FALSE(entity->drawnAt);
  // Both stacks must be back where they began, or whatever is drawn next would inherit this
  // entity's matrix and colour.
  EXPECT_EQ(kv_MatrixStack::Get(1), nullptr);
  EXPECT_EQ(kv_ColorStack::Current(), kv_ColorMatrix::IDENTITY);
}

TEST(Entity, AttachedEffectsGetTheAnchorOfThisMoment) {
  const auto entity = kv_Make<Walker>();
  EXPECT_NE(entity->OwnerKey(), kv_Make<Walker>()->OwnerKey());
  const kv_EffectArgs& args = entity->GetArgs(DepthType::front);
  entity->ResetPos({40, 0, 0});
  // args was fetched before the move. It points to the owner's position, so it shows the new one.
  EXPECT_EQ(args.m_OwnerPos->x, 40);
  EXPECT_EQ(entity->GetArgs(DepthType::back).m_PartsOrigin, kv_Matrix3D::translation(40, 0));
  entity->ResetPos({50, 0, 0});  // one that has effects only in front is never asked for those behind
  EXPECT_EQ(entity->GetArgs(DepthType::front).m_PartsOrigin, kv_Matrix3D::translation(50, 0));
  entity->dispose();
  EXPECT_FALSE(entity->acceptsEffects());
}

TEST(Entity, Steps) {
  // LEFTUP is the result of no turn in the table, so finding it afterwards means that the step did
  // not turn the entity.
  constexpr std::uint32_t LEFT = kv_eDIR::LEFTDOWN, RIGHT = kv_eDIR::RIGHTDOWN, AS_BEFORE = kv_eDIR::LEFTUP;
  const struct {
    kv_Vector3D from, target;
    int speed;
    // used is what Update_Moving returns: the part of elapsed spent on walking. Three units at
    // speed 100 take 0.03 of 0.05 seconds.
    double elapsed, used;
    kv_Vector3D reached;
    std::uint32_t dir;
  } cases[] = {
      {{0, 0}, {10, 0}, 100, 0.05, 0.05, {5, 0}, RIGHT},
      {{5, 0}, {10, 0}, 100, 0.05, 0.05, {10, 0}, AS_BEFORE},
      {{0, 0}, {3, 0}, 100, 0.05, 0.03, {3, 0}, AS_BEFORE},
      {{0.1, 0}, {1, 0}, 1, 0.001, 0.001, {1, 0}, AS_BEFORE},  // less than a unit
      {{0, 0}, {0, 10}, 100, 0.05, 0.05, {0, 5}, LEFT},
      {{0, 0}, {-0.5, 2.5, 9}, 100, 1, 0.03, {0, 3}, AS_BEFORE},  // the target is rounded, and on the ground
      {{0, 0}, {10, 0}, 0, 0.05, 0, {0, 0}, AS_BEFORE},
      {{0, 0}, {10, 0}, 100, 0, 0, {0, 0}, AS_BEFORE},
      {{98, 0}, {200, 0}, 100, 0.05, 0, {98, 0}, AS_BEFORE},      // blocked
      {{98, 0}, {102, 0}, 100, 0.05, 0.04, {102, 0}, AS_BEFORE},  // an arrival is not tested
      {{0, 0}, {-65536, 0}, 100, 0.05, 0.05, {-5, 0}, LEFT},      // its square is 0 in 32 bits
  };
  const FlatWorld world;
  for (const auto& step : cases) {
    // The distance from the start of the array is the index of the case, hence the loop by
    // reference.
    SCOPED_TRACE(&step - cases);
    const auto entity = kv_Make<Walker>();
    entity->ResetPos(step.from);
    entity->setDIR(AS_BEFORE);
    entity->Update_NextMoveData(step.target, step.speed);
    // The expected numbers rest on step.speed, so a 7 that got through would show, also in the
    // case with speed 0.
    entity->Update_NextMoveData(step.target, 7);  // the same target keeps its speed
    EXPECT_DOUBLE_EQ(entity->Update_Moving(step.elapsed, &world), step.used);
    EXPECT_EQ(entity->CurPos(), step.reached);
    EXPECT_EQ(entity->DIR(), step.dir);
  }
}

TEST(LocalIds, EachTypeGoesRoundItsOwnBlock) {
  using namespace kv_UID_RANGE;
  // Ids may have been drawn before this test, so go on to the start of the block first.
  while (NewNextEmptyUID(EntityType::EFFECT) != LOCAL_EFFECT_START) {
  }
  // The block holds 65535 ids: the start, then these 65534, after which it begins again. The
  // monster ids drawn in between must not move the effects' counter.
  for (std::uint32_t i = 1; i < 65535; ++i) {
    ASSERT_TRUE(IS_LOCAL_MOB(NewNextEmptyUID(EntityType::MONSTER)));
    ASSERT_EQ(NewNextEmptyUID(EntityType::EFFECT), LOCAL_EFFECT_START + i);
  }
  EXPECT_EQ(NewNextEmptyUID(EntityType::EFFECT), LOCAL_EFFECT_START);

  std::set<std::uint32_t> ids;
  for (int type = EntityType::USER; type < EntityType::MAX; ++type) {
    const std::uint32_t id = NewNextEmptyUID(type);
    // insert answers false for an id that another type has already been given.
    EXPECT_TRUE(IS_LOCAL(id) && !IS_NET(id) && ids.insert(id).second) << type;
  }
  EXPECT_TRUE(IS_LOCAL_MOB(NewNextEmptyUID(EntityType::TOTEM)));
}

}  // namespace
