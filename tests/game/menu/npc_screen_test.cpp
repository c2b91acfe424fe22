/*
 * Opens a store screen in a running town and checks how it presents the keeper of a building:
 * icon, title, name and spoken line. SetInfo() chooses the building and refreshes the labels,
 * after which the NPC's info and its entity in the town are read from static functions of NPC_UI.
 * This visit is shared state that outlasts the screen, so closing and reopening shows the last
 * building again.
 */
#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/items/stores/store_screen.h"
#include "support/journeys/home_view.h"
#include "support/journeys/speech_reader.h"
#include "support/journeys/town_robot.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

namespace {

constexpr UIFileCID SCREEN = UIFileCID::StoreBuy;
constexpr int STORE_OPENS = 26, NO_STORE_LINE = 134;

// It greets whoever comes in, as the stores do.
struct Counter final : Store_UI {
  void ActivedCall() override { Store_UI::ActivedCall(), UpdateCartoonBox(STORE_OPENS); }
};

constexpr ScreenDef SCREENS[] = {{SCREEN, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL, makeScreen<Counter>}};

const kv_BuildingLevelInfoType* level(std::string_view name) {
  return kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value(name));
}

struct NpcScreen : testing::Test {
  Counter& screen() { return *kv_AwakeScreen<Counter>(SCREEN); }
  // Puts the labels and the icon into one line, as in "BUILDING 2: Ilse's store, Ilse": icon
  // category, icon index, title and name.
  std::string shown() {
    const auto& icon = screen().FindCustomId_Safety<kv_Icon>("icon_title");
    return fmt::format("{} {}: {}, {}", icon.category(), icon.index, robot.text(SCREEN, "label_title"),
                       robot.text(SCREEN, "label_npc_name"));
  }

  // A wide view, in which pages are moved.
  TownRobot robot{{.width = 1400, .height = 640, .screens = SCREENS, .isSeen = true}};
};

TEST_F(NpcScreen, TheKeeperOfABuildingGreetsUnderItsTitle) {
  robot.open(SCREEN);
  EXPECT_EQ(shown(), "BUILDING 2: Ilse's store, Ilse");
  EXPECT_EQ(NPC_UI::NPCEntity(), HomeView::npc("ilse"));
  EXPECT_TRUE(isKeeperSpeaking());
  robot.wait(500);
  const kv_Rectangle box = robot.box({SCREEN, "group_cartoonbox"});
  const auto picture = robot.picture("greeting");
  // The point is measured from the box, so it stays on the bubble wherever the wide view has moved
  // the page.
  EXPECT_EQ(picture->pixel(int(box.x) + 230, int(box.y) + 50), 0xFFFFFDF7) << "the bubble's paper is in the box";

  // With the 500 above, 5000 have passed since the opening, and the greeting must have ended by
  // itself.
  robot.wait(4500);
  EXPECT_FALSE(isKeeperSpeaking());
  // The keeper has no words for this line, so asking for it may not start a speech.
  screen().UpdateCartoonBox(NO_STORE_LINE);
  EXPECT_FALSE(isKeeperSpeaking());

  robot.back();
  robot.until([&] { return !robot.isOpen(SCREEN); });
}

TEST_F(NpcScreen, TheVisitOutlivesTheScreenButNotTheNpc) {
  robot.open(SCREEN);
  screen().SetInfo(level("forge_1"));
  EXPECT_EQ(shown(), "BUILDING 3: Forge, Tobias the smith");

  screen().setBuildingLevelInfo(level("alchemy_1"));
  EXPECT_EQ(shown(), "BUILDING 3: Forge, Tobias the smith") << "the level alone shows nothing";

  // Nobody keeps the oak: the last NPC stays.
  screen().SetInfo(level("old_oak_1"));
  // Only the ending is compared: the name label keeps the last NPC, while the static info and
  // entity are already null.
  EXPECT_TRUE(shown().ends_with("Tobias the smith")) << shown();
  EXPECT_EQ(NPC_UI::NPCInfo(), nullptr);
  EXPECT_EQ(NPC_UI::NPCEntity(), nullptr);
  // There is nobody to speak, so the call just has to return.
  screen().UpdateCartoonBox(STORE_OPENS);

  screen().SetInfo(level("general_store_1"));
  ASSERT_NE(NPC_UI::NPCEntity(), nullptr);
  // The NPC leaves the factory and is disposed of, so NPCEntity() may not hand out a pointer kept
  // from before.
  kv_SafeDispose(kv_EntityFactory::Running()->Remove(NPC_UI::NPCEntity()->ID()).get());
  EXPECT_EQ(NPC_UI::NPCEntity(), nullptr);
  screen().SetInfo(level("general_store_1"));
  EXPECT_EQ(NPC_UI::NPCEntity(), nullptr) << "it has left the town";

  screen().close();
  robot.wait(300);
  kv_UIMgr::INST->ckey_active(SCREEN);
  robot.wait(300);
  // No building was named on reopening, so this is still the visit to general_store_1. Title and
  // name appear although the entity is gone.
  EXPECT_EQ(shown(), "BUILDING 2: Ilse's store, Ilse");
}

}  // namespace
