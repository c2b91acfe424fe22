/*
 * Puts spots on a small scene of map tiles and checks their pictures, their states and how they
 * end. The fixture enters the scene in a client, and spot() makes a spot from its table row,
 * starts its model loading, opens it and hands it to the scene. From then on the scene updates and
 * draws it, so a test changes a spot and lets the robot run time forward to see the result. A
 * model is not ready at once, which is why some checks wait for IsModelReady().
 */
#include "game/fillers/figures/worldmap_spot.h"

#include "data/data_factory.h"
#include "data/tables/world/worldmap_tables.h"
#include "engine/empty_scene.h"
#include "platform/pictures/bitmap.h"
#include "render/render_stacks.h"
#include "support/journeys/online_robot.h"
#include "ui/controls/image_buffer.h"
#include "ui/ui_mgr.h"
#include "world/entities/uid_range.h"

namespace {

using Spot = UI_WorldmapSpot;

// A piece of the painted world with spots on it, drawn as the world map draws them.
struct PieceOfMap final : kv_EmptyScene {
  static constexpr double TILE = 512, ZOOM = 1.4;

  int EPriority() const override { return kv_EScenePriority::LOW; }
  void Update(double elapsed) override {
    for (const auto& spot : kv_Ref(this)->spots) spot->Update(elapsed);
  }
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    const kv_Pushed pushed;
    // A map point p lands at (p - corner) * ZOOM: with the corner at (560, 330), the point (660,
    // 330) is drawn 140 to the right of the origin.
    kv_MatrixStack::Current().prependScale(ZOOM, ZOOM);
    kv_MatrixStack::Current().prependTranslation(-corner.x, -corner.y);
    for (int i = 0; i < 8; ++i) {
      if (!tiles[i]) tiles[i] = buffer().Alloc("media/ui/worldmap/valley_" + std::to_string(i + 1) + ".png");
      kv_MatrixStack::Push();
      // Four tiles to a row: i = 5 is the second of the second row, at (512, 512), from
      // valley_6.png.
      kv_MatrixStack::Current().prependTranslation(i % 4 * TILE, i / 4 * TILE);
      buffer().Render(renderer, tiles[i], {TILE, TILE});
      kv_MatrixStack::Pop();
    }
    for (const auto& spot : spots) spot->Render(renderer);
  }
  static kv_ImageInstantBuffer& buffer() { return kv_UIMgr::INST->InstantImageBuffer(); }

  std::vector<kv_Ref<Spot>> spots;
  kv_Point corner{560, 330};
  int tiles[8] = {};
};

struct WorldmapSpots : testing::Test {
  WorldmapSpots() { robot.client().Enter(map, true); }

  // The scene keeps a reference in spots, so a spot lives on when a test drops the returned one.
  // The spot calls closed with its id once its closing is over.
  kv_Ref<Spot> spot(std::string_view key, kv_Call<int> closed = nullptr) {
    const auto* const row = kv_DataFactory::WorldmapSpotInfo().Get(WorldmapSpotCID::names().value(key));
    const auto made = kv_MakeEntity<Spot>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), row->m_cidKey,
                                          EntityType::PROP, std::move(closed));
    EXPECT_TRUE(made->Load(row->m_Resource_Info.m_Resource_BinFile));
    made->SetSpotState(Spot::STATE_OPEN);
    made->SetStage(std::uint32_t(row->m_nStageTID));
    made->ResetPosFromPoint({double(row->m_nSpotPos_X), double(row->m_nSpotPos_Y)});
    map->spots.push_back(made);
    return made;
  }

  OnlineRobot robot;
  kv_Ref<PieceOfMap> map = kv_Make<PieceOfMap>();
};

TEST_F(WorldmapSpots, StandOnTheMapWithTheirMarks) {
  const auto wood = spot("wolf_wood"), bog = spot("low_bog"), mill = spot("mill");
  wood->SetNewMission(true);
  bog->setEnabled(false);
  mill->SetFisingState(Spot::FISHING_OPEN);
  robot.wait(250);
  robot.picture("appearing");
  robot.wait(1000);
  robot.picture("idling");
  mill->setSelected(true), mill->SetSpotState(Spot::STATE_CLICK);
  bog->SetFisingState(Spot::FISHING_CLOSE);
  robot.wait(250);
  robot.picture("clicked");
  map->corner = {1040, 80};
  for (const char* key : {"dragon_spring", "standing_stones"}) spot(key);
  robot.wait(1500);
  robot.picture("spring and stones");
  map->corner = {200, 80};
  spot("notice_board");
  robot.wait(1500);
  robot.picture("board");
}

TEST_F(WorldmapSpots, GoThroughTheirStates) {
  int closes = 0;
  const auto wood = spot("wolf_wood", [&](int cid) { closes += cid == WorldmapSpotCID::names().value("wolf_wood"); });
  EXPECT_FALSE(wood->ViewAABB());
  EXPECT_FALSE(wood->Load("media/model/spot_bog.bin"));  // it has one
  robot.until([&] { return wood->IsModelReady(); });
  EXPECT_GT(wood->ViewAABB()->width, 50);
  // Open and click are passing states that fall back to idle within three seconds; idle, over and
  // none stay as asked.
  const struct {
    int asked, then;
  } cases[] = {{Spot::STATE_OPEN, Spot::STATE_IDLE},
               {Spot::STATE_IDLE, Spot::STATE_IDLE},
               {Spot::STATE_OVER, Spot::STATE_OVER},
               {Spot::STATE_CLICK, Spot::STATE_IDLE},
               {Spot::STATE_NONE, Spot::STATE_NONE}};
  for (const auto& [asked, then] : cases) {
    wood->SetSpotState(asked);
    robot.step();
    EXPECT_EQ(wood->spotState(), asked);
    robot.wait(3000);
    EXPECT_EQ(wood->spotState(), then) << asked;
  }

  wood->setEnabled(false);  // it goes on all the same
  wood->SetSpotState(Spot::STATE_CLOSE);
  robot.step();
  // A spot that is closing cannot be opened again. The callback waits for the end of the closing,
  // when the state becomes none.
  wood->SetSpotState(Spot::STATE_OPEN);
  EXPECT_EQ(wood->spotState(), Spot::STATE_CLOSE);
  EXPECT_EQ(closes, 0);
  robot.wait(6000);
  EXPECT_EQ(closes, 1);
  EXPECT_EQ(wood->spotState(), Spot::STATE_NONE);
}

TEST_F(WorldmapSpots, MayGoInTheirOwnCallback) {
  // bog is declared apart so that the callback can capture it by reference before spot() has
  // returned it.
  kv_Ref<Spot> bog;
  bog = spot("low_bog", [&](int) { bog->dispose(), map->spots.clear(); });
  robot.until([&] { return bog->IsModelReady(); });
  bog->SetSpotState(Spot::STATE_CLOSE);
  robot.until([&] { return map->spots.empty(); });
  EXPECT_TRUE(bog->IsGone());
  spot("mill")->dispose();  // while it loads
  robot.wait(200);
}

TEST_F(WorldmapSpots, WithoutAModelAreNotThere) {
  const std::string path = "media/model/no_such_spot.bin";
  robot.expect(Trouble::FILE, path);
  // spot() expects its model to load, so this one is made by hand; the trouble has to be announced
  // before Load() causes it.
  const auto lost = kv_MakeEntity<Spot>(1U, 1, EntityType::PROP, kv_Call<int>());
  lost->Load(path);
  map->spots.push_back(lost);
  lost->SetSpotState(Spot::STATE_CLOSE);
  robot.wait(500);
  EXPECT_FALSE(lost->ViewAABB() || lost->PickAABB() || lost->GetCurAnimation());
}

}  // namespace
