#include "game/scenes/navigation/navi_handler.h"
#include "game/town/editing/step_hometown_building.h"
#include "protocol/client_packets.h"
#include "protocol/messages/hometown_messages.h"
#include "support/home_view.h"
#include "support/town_robot.h"

namespace {

using namespace HomeView;

int level(std::string_view name) { return BuildingLevelCID::names().value(name); }

// The commands that the client sends. No answer comes.
struct BuildingMode : testing::Test {
  BuildingMode() {
    auto& buildings = robot.server.account("veteran").m_vecBuilding;
    std::erase_if(buildings, [](auto& building) { return building.m_BuildingLevelCID == level("itemupgrade_1"); });
    sent().clear();
    robot.signIn();
    kv_DefClientPacket::INST().onSends(note);
    robot.tapHud(HudItemId::BUILD);
    robot.until([&] { return robot.isOpen(UIFileCID::HometownBuildList); });
  }

  static std::vector<CPacket_HOMETOWN_COMMAND_REQ>& sent() {
    static std::vector<CPacket_HOMETOWN_COMMAND_REQ> commands;
    return commands;
  }
  static void note(CPacket_HOMETOWN_COMMAND_REQ& request) { sent().push_back(request); }

  // What it sends in the meantime, as "command cid uid x,y cash".
  template <class Act>
  std::string after(Act act) {
    robot.server.next<CPacket_HOMETOWN_COMMAND_REQ>().ignore();
    act();
    robot.wait(300);
    std::string told;
    for (const CPacket_HOMETOWN_COMMAND_REQ& it : std::exchange(sent(), {}))
      told += fmt::format("{} {} {} {:.0f},{:.0f} {} ", it.m_sCommand, int(it.m_ObjectCID), it.m_ObjectUID, it.m_vPos.x,
                          it.m_vPos.y, it.m_nCash);
    return told;
  }

  Step_HomeTown_Building& scene() { return *robot.client().FindFromClass<Step_HomeTown_Building>(); }
  static Home_Building* preview() {
    const auto found = kv_EntityFactory::Running()->Find_All([](kv_CoreEntity& entity) {
      const auto* const building = dynamic_cast<Home_Building*>(&entity);
      return building && building->mode() == Home_Building::CREATE;
    });
    return found.empty() ? nullptr : dynamic_cast<Home_Building*>(found.front().get());
  }
  static bool isRed(const kv_CoreEntity& entity) { return entity.LocalColor().MG() == 0; }
  void dragPreview(const kv_Vector3D& to) { robot.dragAt(onScreen(preview()->CurPos(), 20), onScreen(to)); }

  TownRobot robot;
};

TEST_F(BuildingMode, ANewBuildingIsSentOnlyFromFreeGround) {
  robot.picture("list");
  EXPECT_FALSE(player().Visible() || player().Enabled());
  const kv_Vector3D camera = town().World()->CurPos();
  robot.dragAt({700, 300}, {500, 260}, 100);
  const kv_Vector3D dragged = town().World()->CurPos();
  EXPECT_GT(dragged.x, camera.x + 100);
  robot.wait(1500);
  EXPECT_GT(town().World()->CurPos().x, dragged.x + 10) << "glides on";
  robot.dragAt({500, 260}, {700, 300});
  robot.wait(1500);

  const int forge = Step_Hometown::homeForgeLevelCID();
  scene().CreateTempBuildingEntity(level("forge_2"));
  EXPECT_EQ(Step_Hometown::homeForgeLevelCID(), forge);
  scene().CancelCreateBuilding();
  EXPECT_FALSE(preview());

  scene().CreateTempBuildingEntity(level("itemupgrade_1"));
  EXPECT_EQ(scene().GetState(), Step_HomeTown_Building::STATE_NEW);
  robot.wait(300);
  dragPreview(building("alchemy_1")->CurPos());
  robot.wait(100);
  robot.picture("on the kitchen");
  EXPECT_TRUE(isRed(*preview()));
  EXPECT_EQ(after([&] { scene().OkCreateBuilding(); }), "");
  EXPECT_EQ(scene().GetState(), Step_HomeTown_Building::STATE_NEW);

  const kv_Vector3D lane{800, 930, 0};
  dragPreview(lane);
  robot.wait(100);
  robot.picture("on free ground");
  EXPECT_FALSE(isRed(*preview()));
  const kv_Vector3D place = preview()->CurPos();
  EXPECT_EQ(after([&] { scene().OkCreateBuilding(); }),
            fmt::format("1 {} 0 {:.0f},{:.0f} 0 ", level("itemupgrade_1"), place.x, place.y));
  EXPECT_EQ(scene().GetState(), Step_HomeTown_Building::STATE_NORMAL);
  EXPECT_FALSE(preview());

  robot.back();
  NaviHandler::INSTANCE().OnUI_Root();
  EXPECT_TRUE(player().Visible() && player().Enabled());
}

}  // namespace
