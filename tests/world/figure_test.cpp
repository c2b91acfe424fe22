/*
 * Checks figures with real models on a stage: their boxes, animations, clothes, picking, shadows
 * and life while resources load. Loading ends some turns after it is asked for, so tests call
 * waitForAll or settle before they look at results, and some act before that on purpose. Where the
 * picture itself matters, drawnBox measures what differs from the background, relative to the foot
 * of the figure. Equipment, resources, rendering quality and key names are reached through shared
 * objects, not through the figure under test.
 */
#include "base/bytes.h"
#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/records/content_id.h"
#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "model/equip_manager.h"
#include "model/shared_resource.h"
#include "resource/resource_factory.h"
#include "support/stages/figure_stage.h"
#include "world/actions/action_setup.h"
#include "world/entities/entity_helper.h"
#include "world/entities/map_deco.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr const char* HAT = "media/model/straw_hat.equip.xml";

// Writes down the hooks in the order in which they come. LoadedCall is passed on to PlainEntity,
// while the other two stop here.
struct Watched : PlainEntity {
  Watched() : PlainEntity(EntityType::NPC, 0) {}
  void LoadedCall() override { calls += "loaded ", PlainEntity::LoadedCall(); }
  void RegistCaching() override { calls += "caching "; }
  void FUNC_LoadedEquipRes(kv_EquipArgs&) override { calls += "dressed "; }
  std::string calls;
};

struct Figure : FigureStage {
  kv_Ref<PlainEntity> man(const std::string& path = MAN, int type = EntityType::NPC) {
    const auto figure = scene.addFigure(type, path, SPOT);
    settle();
    return figure;
  }
  // Takes a point relative to the foot, with negative y above it. Picking another entity or none
  // counts as a miss.
  static bool hits(kv_CoreEntity& figure, double x, double y) {
    return qd_EntityHelper::PickingSimple({FOOT.x + x, FOOT.y + y}) == &figure;
  }
  // Of all that is not as the background, from the foot.
  kv_Rectangle drawnBox(std::uint32_t background = BLACK) {
    const auto picture = game.picture();
    kv_Rectangle box;
    for (int y = 0; y < picture->height(); ++y)
      for (int x = 0; x < picture->width(); ++x) {
        // The comparison is exact, so even the faintest trace of a shadow belongs to the box.
        if (picture->pixel(x, y) == background) continue;
        const kv_Rectangle pixel{x - FOOT.x, y - FOOT.y, 1, 1};
        // The first pixel found becomes the box itself. If no pixel differs, the box stays empty,
        // which tests use as the sign that nothing was drawn.
        box = box.isEmpty() ? pixel : qd_RectangleHelper::Union(box, pixel);
      }
    return box;
  }
};

TEST_F(Figure, TakesItsBoxesFromTheModelAtItsScale) {
  const auto figure = kv_MakeEntity<Watched>();
  figure->ResetPos({100, 10, 0});
  ASSERT_TRUE(figure->Load(MAN));
  // Asked for while the first model is still loading. The second one replaces it, so the hooks
  // below run once and not twice.
  ASSERT_TRUE(figure->Load(model("boxed.xml", [](kv_ModelFile& file) { file.viewBox = {-30, -80, 60, 80}; })));
  figure->setLocalScale({-2, 2});
  EXPECT_FALSE(figure->GetCurAnimation());
  game.waitForAll();
  EXPECT_EQ(figure->calls, "loaded caching ");
  // x from -30 to 30 times -2 is -60 to 60, so a mirrored box keeps a positive width. y = -80
  // becomes -160.
  EXPECT_EQ(*figure->ViewAABB(), (kv_Rectangle{-60, -160, 120, 160}));
  // The box's 120 is centred on x = 100, which gives 40, while y is the position's 10.
  EXPECT_EQ(figure->Bounds(), (kv_Rectangle{40, 10, 120, 160}));
  // The radius is the model's own, not doubled by the scale.
  EXPECT_EQ(figure->CollisionRadius(), figure->Model()->Core()->Radius());
  // Half the width of 120 is 60, and the full height of 160 counts upwards, hence -160.
  EXPECT_EQ(figure->GetLocalPosFromUV(0.5, 1), (kv_Vector3D{60, -160}));

  // A name without a model fails and also takes away the model that the figure had.
  for (const char* nothing : {"NONE", "", "missing.xml"}) EXPECT_FALSE(figure->Load(nothing) || figure->Model());
  EXPECT_FALSE(figure->CharTimeLine().TimeController());
  figure->calls.clear();
  // A broken file is accepted at first and fails later: caching is still called, loaded is not.
  ASSERT_TRUE(figure->Load(brokenModel()));
  game.waitForAll();
  EXPECT_EQ(figure->calls, "caching ");
}

TEST_F(Figure, MayGoWhileItsModelAndClothesLoad) {
  game.waitForAll();
  // The count to return to once both rounds are over, whatever was loaded before.
  const int instances = kv_ResourceFactory::count().instances;
  for (const bool isDisposed : {true, false}) {
    auto figure = kv_MakeEntity<Watched>();
    figure->Load(MAN), figure->TryToEquipFile(HAT), figure->Reset_Animation(MOVE, 1, true);
    figure->walkTo({500, 500});
    // Read now, since in the second round there is no figure left to ask.
    const std::uint32_t clothes = figure->GetEquipID();
    // One round disposes the figure but keeps hold of it, the other lets go of it without
    // disposing. Both must end the loading and free the clothes.
    if (isDisposed) figure->dispose();
    else figure = nullptr;
    game.waitForAll();
    EXPECT_FALSE(kv_EquipManager::INST->GetEquipArgs(clothes));
    if (!figure) continue;
    // Calls on a disposed figure change nothing: it stays in IDLE though MOVE was asked for twice,
    // and no hook is reached.
    figure->Update(0.1), figure->SetCurStateType(kv_FsmType::MOVE, MOVE);
    EXPECT_FALSE(figure->Load(MAN) || figure->TryToEquipFile(HAT));
    EXPECT_EQ(figure->GetCurAnimationType(), IDLE);
    EXPECT_EQ(figure->calls, "");
  }
  play(100);
  EXPECT_EQ(kv_ResourceFactory::count().instances, instances);
}

TEST_F(Figure, OutlivesAChangeOfSceneThatTakesItsModel) {
  const auto figure = man();
  figure->TryToEquipFile(HAT);
  game.waitForAll();
  // Takes away model and clothes while the figure still refers to them. The frames after it must
  // get by without, and a new Load brings the figure back.
  kv_EquipManager::INST->DestoryForce(), kv_ResourceFactory::DestoryForce();
  play(100);
  EXPECT_TRUE(drawnBox().isEmpty());
  figure->Load(MAN);
  settle();
  EXPECT_FALSE(drawnBox().isEmpty());
}

TEST_F(Figure, IdlesForEverInBothFacingsThoughItsStateWasNeverEntered) {
  const auto figure = scene.addFigure(EntityType::NPC, MAN, SPOT);
  // An update before the model is there, with no state set, must not keep the idle animation from
  // starting later.
  figure->Update(0.1);
  game.waitForAll();
  for (const std::uint32_t dir : kv_eDIR::ANI_DIR_LIST) {
    figure->setDIR(dir);
    play(figure->GetAnimationTotalTick(IDLE) + 100);
    // One full length and 100 more is one repeat. The second facing shows 1 as well, so it does
    // not go on with the count of the first.
    EXPECT_EQ(figure->GetCurAnimation()->TimeController().Repeated(), 1) << dir;
  }
}

TEST_F(Figure, AnimationsAreSetForBothFacings) {
  const auto figure = kv_MakeEntity<Watched>();
  figure->Load(MAN);
  figure->SetCurStateType(kv_FsmType::MOVE, MOVE);
  // Asked for before the model has loaded, so the speed must be kept until there is an animation
  // to apply it to.
  figure->Reset_Animation(MOVE, 2, false);
  game.waitForAll();
  figure->setDIR(kv_eDIR::RIGHTDOWN);
  EXPECT_EQ(figure->GetCurAnimationTimeScale(), 2);
  // Set while the figure faces right and read while it faces left.
  figure->Reset_AnimationToSec(MOVE, 3, false);
  figure->setDIR(kv_eDIR::LEFTDOWN);
  EXPECT_EQ(figure->Update_Animation(2), 2);
  // Update_Animation returns the time that it used. Of 3 seconds the first call takes 2 and this
  // one the last 1. Without repeat nothing is left for the third.
  EXPECT_NEAR(figure->Update_Animation(2), 1, 0.01);
  EXPECT_EQ(figure->Update_Animation(2), 0);
}

TEST_F(Figure, WearsTheFilesOfAnAppearance) {
  const auto figure = kv_MakeEntity<Watched>();
  // With nothing worn there is nothing to take off, and no equip id has been given out yet.
  EXPECT_FALSE(figure->TryToUnEquipAll() || figure->TryToUnEquipFile(HAT) || figure->GetEquipID());
  EXPECT_FALSE(figure->TryToEquipItemAppearance(0) || figure->TryToEquipItemAppearance(987654));
  // The tries above were refused but have given the figure its entry, which this line relies on.
  // worn refers to the list inside that entry and so shows later changes.
  const auto& worn = kv_EquipManager::INST->GetEquipArgs(figure->GetEquipID())->mMatsetList;
  const auto isDressed = [&] { return std::ranges::any_of(worn, [](const auto& set) { return bool(set); }); };

  const int sword = ItemAppearanceCID::names().value("brook_sword");
  EXPECT_TRUE(figure->TryToEquipItemAppearance(sword));
  figure->Load(MAN);
  game.waitForAll();
  // The clothes were ready before the model, and the hooks come in that order.
  EXPECT_EQ(figure->calls, "dressed loaded caching ");
  EXPECT_TRUE(isDressed());
  EXPECT_TRUE(figure->TryToUnEquipItemAppearance(sword));
  // Taking off needs no loading and shows at once.
  EXPECT_FALSE(isDressed());

  // The error must reach the caller, yet leave the figure able to change clothes again.
  EXPECT_ANY_THROW(figure->wearOnly([] { throw std::runtime_error("no data"); }));
  EXPECT_TRUE(figure->TryToEquipItemAppearance(sword));
  game.waitForAll();
  EXPECT_TRUE(isDressed()) << "what comes after an error is worn again";
}

TEST_F(Figure, IsPickedInItsBoxWhileItIsEnabled) {
  const auto figure = man(model("boxed.xml", [](kv_ModelFile& file) {
    file.pickBox = {100, -32, 64, 64};
    file.viewBox = {-50, -30, 100, 30};
  }));
  // The left and top edges belong to the box, the right one at 100 + 64 = 164 does not.
  EXPECT_TRUE(hits(*figure, 100, -32));
  EXPECT_FALSE(hits(*figure, 164, 0));
  // Outside the pick box but inside the view box, which ends at y = -30, and on the body.
  EXPECT_TRUE(hits(*figure, 0, -25));
  EXPECT_FALSE(hits(*figure, 0, -80));  // the head is above the view box
  figure->setEnabled(false);
  EXPECT_FALSE(hits(*figure, 100, -32));
}

TEST_F(Figure, IsPickedOnWhatItWearsAsThatIsDrawn) {
  const std::string path = model("pixels.xml", [](kv_ModelFile& file) {
    // Without a pick box the drawn parts decide. The view box is wide enough to cut nothing off,
    // and the shifted matrix shows whether picking follows the drawing.
    file.pickBox = {};
    file.viewBox = {-200, -200, 400, 400};
    file.matrix = kv_Matrix3D::translation(-60, 0);
  });
  const auto figure = man(path);
  // The shadow would otherwise widen the box that is measured below.
  figure->setVisibleShadow(false);
  for (const std::uint32_t dir : kv_eDIR::ANI_DIR_LIST)
    for (const kv_Point scale : {kv_Point{1, 1}, kv_Point{-1.5, 1.5}}) {
      SCOPED_TRACE(testing::Message() << dir << " at " << scale.x);
      figure->setDIR(dir), figure->setLocalScale(scale);
      figure->TryToEquipFile(HAT);
      settle();
      // The hat is the widest and the highest part. Small parts answer beyond their edges: there no other reaches.
      const kv_Rectangle box = drawnBox();
      // From the middle to an edge is 0.5 of the width, so beyond lies 0.15 outside it: with a box
      // 100 wide, 65 from the middle.
      const double middle = box.x + box.width / 2, brim = box.y + 20 * scale.y, beyond = box.width * 0.65;
      EXPECT_TRUE(hits(*figure, middle, box.y + 2));
      EXPECT_TRUE(hits(*figure, middle - beyond, brim) && hits(*figure, middle + beyond, brim));
      // A whole width from the middle is half a width past the edge, too far even for small parts.
      EXPECT_FALSE(hits(*figure, middle - box.width, brim) || hits(*figure, middle + box.width, brim));
      figure->TryToUnEquipFile(HAT);
      // The same two points miss without the hat, so it was the hat that answered before.
      EXPECT_FALSE(hits(*figure, middle - beyond, brim) || hits(*figure, middle + beyond, brim));
    }
}

TEST_F(Figure, EffectsAreAnchoredOnTheSideThatItFaces) {
  const auto figure = man(model("anchored.xml", [](kv_ModelFile& file) { file.effectOffset = {-20, -5}; }));
  // Transforming the zero vector gives the bare offset. It is read before the turn, to compare
  // with it mirrored.
  const kv_Vector3D left = figure->GetEffectOrigin().transformVector({});
  figure->setDIR(kv_eDIR::RIGHTDOWN);
  EXPECT_LT(left.x, 0);
  EXPECT_EQ(figure->GetEffectOrigin(), kv_Matrix3D::translation(-left.x, left.y));
}

TEST_F(Figure, CastsABlotAsWideAsItsBodyOrItsOwnShape) {
  // A dark shadow would not stand out from black.
  game.engine().setBackgroundColor(WHITE);
  // The model's colour hides the body, and does not reach the shadow.
  const auto figure = man(model("ghost.xml", [](kv_ModelFile& file) { file.color.setAlpha(0), file.radius = 50; }));
  game.frame();

  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_LOW);
  const kv_Rectangle blot = drawnBox(WHITE);
  // A radius of 50 reaches from -50 to 50, and the blot is centred on the foot in height too, so
  // its top and bottom are equally far away.
  EXPECT_NEAR(blot.x, -50, 8);
  EXPECT_NEAR(blot.right(), 50, 8);
  EXPECT_NEAR(blot.y, -blot.bottom(), 2);

  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_HIGH);
  const kv_Rectangle shape = drawnBox(WHITE);
  // A point at height h falls near x = -0.45h and y = -0.25h. The top at 112 thus reaches y = -28
  // and goes beyond x = -50.4.
  EXPECT_NEAR(shape.y, -112 * 0.25, 4);
  EXPECT_LT(shape.x, -112 * 0.45);
  // Height 85 falls at about (-38, -21), well inside the shape. Its lowest colour byte should be
  // near 255 - 96 = 159.
  EXPECT_NEAR(game.picture()->pixel(int(FOOT.x - 85 * 0.45), int(FOOT.y - 85 * 0.25)) & 0xFF, 255 - 96, 10);

  figure->setVisible(false);
  EXPECT_TRUE(drawnBox(WHITE).isEmpty());
}

TEST_F(Figure, CastsNoBlotWithoutTheSharedMaterial) {
  game.engine().setBackgroundColor(WHITE);
  man(model("ghost.xml", [](kv_ModelFile& file) { file.color.setAlpha(0); }));
  game.frame();
  GameOption::setRenderingQuality(GameOption::RENDERING_QUALITY_LOW);
  // Shows that there was a blot, or finding none at the end would prove nothing.
  ASSERT_FALSE(drawnBox(WHITE).isEmpty());
  // Both shared shadows go, so it does not matter which one this figure uses.
  for (kv_Resource_Material* blot : {qd_SharedResource::INST->CommonShadow(), qd_SharedResource::INST->UserShadow()})
    blot->dispose();
  EXPECT_TRUE(drawnBox(WHITE).isEmpty());
}

TEST_F(Figure, APickedHouseGlowsUntilItIsStoppedOrGoes) {
  const auto house = man();
  house->Play_PickEffect(EntityType::BUILDINGLEVEL_PROP);
  settle(), play(5000);
  EXPECT_TRUE(house->isPlay_PickEffect());
  // The type passed in decides: the call that started the glow stops it when given an NPC.
  house->Play_PickEffect(EntityType::NPC);
  EXPECT_FALSE(house->isPlay_PickEffect());
  house->Play_PickEffect(EntityType::BUILDINGLEVEL_PROP);
  house->dispose();
  EXPECT_FALSE(house->isPlay_PickEffect());
}

TEST_F(Figure, FillsTheEntryThatItWasMadeFrom) {
  kv_MapDecoInfo entry(PropCID::names().value("well")), again;
  // None of these is a plain zero or one by accident of default except the flip, so a field that
  // UpdateFrom forgot would differ in the bytes below.
  entry.m_PosX = 300, entry.m_PosY = 200, entry.m_Scale = 1.5, entry.m_hFlip = 1, entry.m_DepthPriority = -7;
  entry.m_Color.setAlpha(0.5);
  again.UpdateFrom(*scene.place(entry));
  kv_ByteWriter written, writtenAgain;
  ASSERT_TRUE(entry.SerializeBinarys(written) && again.SerializeBinarys(writtenAgain));
  EXPECT_EQ(writtenAgain.bytes, written.bytes);
}

TEST_F(Figure, APropBelongsToTheGround) {
  const auto prop = kv_MakeEntity<kv_MapDeco>(7u, 0);
  prop->Load(MAN), prop->ResetPos(SPOT);
  scene.EntityFactory()->Register(prop);
  settle();
  // A prop is not picked even on its body, though the search by type and id finds it.
  EXPECT_FALSE(hits(*prop, 0, -50));
  EXPECT_EQ(qd_EntityHelper::SearchEntityWith(EntityType::PROP, 0), prop.get());
  // The black tint under mask 8 leaves the prop alone. Under mask 1 it turns black and vanishes
  // against the background.
  game.engine().ResetAmbientColor(8, kv_ColorMatrix::tint(0, 0, 0, 1));
  EXPECT_FALSE(drawnBox().isEmpty());
  game.engine().ResetAmbientColor(1, kv_ColorMatrix::tint(0, 0, 0, 1));
  EXPECT_TRUE(drawnBox().isEmpty());
}

TEST_F(Figure, MassesAreAimedAtTheTarget) {
  const auto figure = man(model("masses.xml", [](kv_ModelFile& file) {
    file.radius = 20;
    actionOf(file, IDLE).mass = {false, {{}}};
    actionOf(file, MOVE).mass = {true, {{}}};
  }));
  const kv_MassCoordinator& masses = figure->MassCoordinator();
  const auto aim = [&](const kv_Vector3D& way) {
    qd_ResourceHelper::InitEntityMassData(*figure, SPOT + way, 30);
    return masses.distToTarget;
  };
  // The distance of 200 less the model's radius 20 and the target's 30. The MOVE action has its
  // flag set and gets the full 200 further down.
  EXPECT_EQ(aim({0, -200}), 150);
  EXPECT_EQ(masses.Dir(), (kv_Vector3D{0, -1}));
  // Animation ticks are milliseconds, the masses count in seconds.
  EXPECT_EQ(masses.TotalTime(), figure->GetAnimationTotalTick(IDLE) / 1000.0);
  EXPECT_EQ(aim({}), 30);
  // A target on the very spot has no direction, and a zero vector stands for that.
  EXPECT_EQ(masses.Dir(), kv_Vector3D());
  figure->SetCurStateType(kv_FsmType::MOVE, MOVE);
  // A change of state drops the masses, and they stay away until the next aim.
  EXPECT_FALSE(masses.Container());
  EXPECT_EQ(aim({200, 0}), 200);
  figure->Load(MAN);
  EXPECT_FALSE(masses.Container());  // it was the old model's
}

TEST_F(Figure, TheHeroWalksToAClickAndPointsAtAVillager) {
  const auto hero = scene.addHero({1000, 1000});
  const auto villager = scene.addVillager(NPCCID::names().value("maud"), {1100, 1000});
  settle();
  EXPECT_TRUE(qd_EntityHelper::IsMainPlayer(hero->ID()) && !qd_EntityHelper::IsMainPlayer(villager->ID()));
  // The view has x = 1000 at 200 on the screen, so this points at x = 1100, on the villager and 50
  // above his foot, and the click below at (900, 1000).
  game.input().move(300, 100);
  game.input().press(platform::MouseButton::Left, 100, 150);
  play(100);
  // The press elsewhere has not changed what the mouse is over, which follows the last move.
  EXPECT_EQ(scene.EntityFactory()->GetMouseOver(), villager.get());
  EXPECT_EQ(hero->GetCurAnimationType(), MOVE);
  EXPECT_TRUE(hero->GetCurAnimation()->TimeController().IsRepeat());  // or he would slide
  play(1000);
  EXPECT_FALSE(hero->isWalking());
  EXPECT_EQ(hero->CurPos(), (kv_Vector3D{900, 1000}));
  EXPECT_EQ(scene.World()->CenterPos(), hero->CurPos());
}

}  // namespace
