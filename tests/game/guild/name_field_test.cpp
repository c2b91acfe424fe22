/*
 * Tests a field for names that drops blanks during typing, reports each change to a listener and
 * shows a hint while it is empty. A small screen binds the field and keeps the last name it heard,
 * so the tests can compare that with name().
 */
#include "game/guild/name_field.h"

#include "data/enums/screen_ids.h"
#include "support/robot/robot.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto SCREEN = UIFileCID::GuildInvite;

struct Naming final : kv_CoreLayerUI {
  void InitializedCall() override {
    kv_CoreLayerUI::InitializedCall();
    field->bind(*this, "input_name", "label_name", {this, [this](const std::string& name) { heard = name; }});
  }
  void dispose() override { field->dispose(), kv_CoreLayerUI::dispose(); }

  const kv_Ref<NameField> field = kv_Make<NameField>();
  // Differs from an empty name, so it shows when the listener has not been called.
  std::string heard = "nothing";
};

constexpr ScreenDef SCREENS[] = {
    {SCREEN, "media/ui/bin/test/name_field.ui.xml", UILayerGroup::TOP, makeScreen<Naming>}};

TEST(ANameField, LosesItsBlanksWhileThePlayerTypes) {
  Robot robot({.screens = SCREENS});
  robot.start();
  auto* const screen = dynamic_cast<Naming*>(kv_UIMgr::INST->ckey_active(SCREEN));
  ASSERT_NE(screen, nullptr);
  screen->field->open();
  robot.until([&] { return robot.sees(SCREEN, "label_name"); });

  robot.tap(SCREEN, "input_name");
  robot.type("Old H");
  robot.until([&] { return screen->heard == "OldH"; });
  EXPECT_FALSE(robot.sees(SCREEN, "label_name"));
  robot.compose("nn");
  robot.wait(300);
  robot.commit("oo k");
  robot.until([&] { return screen->heard == "OldHook"; });
  robot.picture("typed");
  // The blanks go first, then the length is cut: "OldHook" and "sandeyes" become "OldHooksande",
  // 12 characters.
  robot.type("s and eyes");  // more than there is room for
  robot.tap("Ask");
  EXPECT_EQ(screen->field->name(), "OldHooksande");
  EXPECT_EQ(screen->heard, "OldHooksande");

  screen->field->close();
  screen->field->input().setText("You are in a guild.");
  robot.wait(300);
  EXPECT_TRUE(robot.sees("You are in a guild."));
  screen->field->open();
  // The notice must not be taken for a name, so opening empties the field.
  EXPECT_EQ(screen->field->name(), "");
  robot.until([&] { return robot.sees(SCREEN, "label_name"); });
}

}  // namespace
