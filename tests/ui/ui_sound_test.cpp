/*
 * Checks the text form of UI sounds and when screens start and stop them. The screen tests open
 * generated documents, let time pass with after and compare the numbers of the channels then
 * playing, so a sound that wrongly goes on shows up as much as one that is absent. In the sound
 * texts k is the number that is heard, c the category, p the play type, t the trigger, a an
 * animation and d a delay in seconds.
 */
#include "support/stages/sound_stage.h"
#include "ui/animation/ui_sound_player.h"
#include "ui_stage.h"

namespace {

TEST(UiSoundText, ReadsWhatIsWholeAndWritesItPlainly) {
  // An entry is known by its n, not by the label before its brace. Numbers are read as far as they
  // go, so 12.9x gives 12 and x gives 0, but an unreadable delay becomes NaN. Unknown fields are
  // skipped, an entry cut off at the end is lost, and nothing is read after the outer brace has
  // closed.
  const std::pair<const char*, const char*> cases[] = {
      {"", "{}"},
      {"}", "{}"},
      {"{tap:{n:tap,k:1,c:3,p:0,t:5,a:,d:0.5}}", "{tap:{n:tap,k:1,c:3,p:0,t:5,a:,d:0.5}}"},
      {"x{ other : { n : nkcptad , a : d a t p } }", "{nkcptad:{n:nkcptad,k:0,c:0,p:0,t:0,a:datp,d:0}}"},
      {"{:{n:a,k:12.9x,c:-3.9,p:x,t:1e1,d:soon}}", "{a:{n:a,k:12,c:-3,p:0,t:10,a:,d:NaN}}"},
      {"{:{n:a,k:1,z:2,3,\tc:4}}", "{a:{n:a,k:1,c:4,p:0,t:0,a:,d:0}}"},
      {"{a:{n:a},b:{n:b},c:{n:c", "{a:{n:a,k:0,c:0,p:0,t:0,a:,d:0},b:{n:b,k:0,c:0,p:0,t:0,a:,d:0}}"},
      {"{}b:{n:b}", "{}"}};
  for (const auto& [text, written] : cases)
    EXPECT_EQ(kv_UISoundText::write(kv_UISoundText::read(text)), written) << text;
  // The comma would split this name into two fields when read back, so there is no text for it.
  EXPECT_FALSE(kv_UISoundText::write({{.Name = "a,k:2"}}));
  EXPECT_EQ(kv_eUISoundTrigger::toInt("On_Ani_Over"), 4);
  EXPECT_EQ(kv_eUISoundPlayType::toInt("twice"), 0);
}

// Screens with the real sound managers. Effects 4 and 5 last three seconds, as do the three pieces of music.
struct UiSoundTest : testing::Test, SoundStage {
  UiSoundTest() { preload(), ui->Initialize(); }
  ~UiSoundTest() override {
    ui->dispose();
    kv_ControlFactory::reset();
  }

  kv_Ref<kv_CoreLayerUI> open(const std::string& sounds, const std::string& children = "",
                              const std::string& behind = "") {
    // A new number for each screen keeps a later document from meeting an earlier one under the
    // same name.
    const std::string name = "screen" + std::to_string(++m_made) + ".ui.xml";
    platform::writeFile(folder.path() + "/" + name, uiDocument("sound='{" + sounds + "}'", children, behind));
    const auto layer = ui->CreateUI_Immediately(name, nullptr, UILayerGroup::NORMAL);
    ui->Active(layer->GetID());
    return layer;
  }
  // The numbers of what is heard then, music first: "m3 4 5".
  std::string after(int ms) {
    // Time passes in whole frames, so even after(10) runs at least one.
    for (; ms > 0; ms -= FRAME_MS) {
      // Goes through a copy, because an update may close a screen and so change the list.
      for (const auto& layer : std::vector(ui->ActivatedUIs())) layer->Update(FRAME_MS / 1000.0);
      run(FRAME_MS);
    }
    UiStage::Log heard;
    for (const int category : {kv_SoundManager::BGM, kv_SoundManager::SE})
      manager->ForEachChannel(category, [&](int, const kv_SOUND_CHANNEL_INFO& channel) {
        heard.add((category == kv_SoundManager::BGM ? "m" : "") + std::to_string(channel.cid & 0xFFFF));
      });
    return heard.text;
  }

  kv_Ref<kv_UIMgr> ui = kv_Make<kv_UIMgr>();
  int m_made = 0;
};

TEST_F(UiSoundTest, AScreenSoundsAsItOpensAndCloses) {
  // "cut" is a loop that would start on closing, when no screen is left to end it, so it must not
  // be heard. "hum" stops with the screen, and "out" plays.
  const auto screen = open(":{n:in,k:1,c:2},:{n:hum,k:4,c:2,p:1},:{n:out,k:2,c:2,t:1},:{n:cut,k:5,c:2,p:1,t:1}",
                           "<Component type='GROUP' sound='{:{n:child,k:6,c:2}}'/>");
  EXPECT_EQ(after(10), "1 4 6");
  EXPECT_EQ(after(4000), "4");
  screen->close();
  EXPECT_EQ(after(10), "2");
}

TEST_F(UiSoundTest, MusicGoesToTheScreenOnTopAndComesBack) {
  const auto town = open(":{n:music,k:1,p:2}");
  EXPECT_EQ(after(100), "m1");
  const auto shop = open(":{n:music,k:3,p:2}");
  EXPECT_EQ(after(100), "m3");
  ui->Destroy(shop.get());
  // The music below does not return at once: there is still silence after 100 ms, and it is back
  // by 300.
  EXPECT_EQ(after(100), "");
  EXPECT_EQ(after(200), "m1");
  town->close();
  EXPECT_EQ(after(300), "");
}

TEST_F(UiSoundTest, AScreenThatFadesOutLeavesTheMusicToWhoHasItSince) {
  const std::string music = ":{n:music,k:";
  // This animation on INACTIVE keeps a closed screen alive for another 100 ms.
  const std::string fades =
      "<Animation name='fade'><Object name='this'><Target name='width' type='value'><Frame duration='100'/></Target>"
      "</Object></Animation><PlayInfo name='fade' trigger='INACTIVE'/>";
  const auto town = open(music + "1,p:2}");
  const auto fading = open(music + "2,p:2}", "", fades);
  EXPECT_EQ(after(100), "m2");
  fading->close();
  const auto shop = open(music + "3,p:2}");
  EXPECT_EQ(after(50), "m3");
  // By now 110 ms have passed and the faded screen is gone; its leaving must not stop the music
  // that the shop has started.
  EXPECT_EQ(after(60), "m3") << "the one before has left";
  const auto other = open(music + "2,p:2}");
  EXPECT_EQ(after(300), "m2");
  other->close();
  EXPECT_EQ(after(300), "m3");
  shop->close();
  EXPECT_EQ(after(300), "m1");
}

TEST_F(UiSoundTest, ADelayedSoundOutlivesItsScreenButADelayedLoopNeedsIt) {
  const std::string sounds = ":{n:once,k:1,c:2,d:0.25},:{n:loop,k:4,c:2,p:1,d:0.25},:{n:music,k:3,p:2,t:0,d:0.25}";
  const auto kept = open(sounds);
  EXPECT_EQ(after(240), "");
  // 280 ms have passed, more than the delay of 250.
  EXPECT_EQ(after(40), "m3 1 4");
  kept->close();
  EXPECT_EQ(after(1000), "");

  // Closed before the delay is over: the single sound still comes, the loop and the music do not.
  open(sounds)->close();
  EXPECT_EQ(after(300), "1");
  // Lets that sound run out, so that the "1" below can come from the next screen alone.
  after(1000);
  ui->Destroy(open(sounds).get());
  EXPECT_EQ(after(300), "1");
}

TEST_F(UiSoundTest, NoLoopIsLeftThatNobodyCanStop) {
  const auto screen = open("", "<Component type='GROUP' customid='box' sound='{:{n:hum,k:4,c:2,p:1,t:2}}'/>");
  const kv_Ref box = screen->FindCustomId("box");
  // Showing it twice triggers the loop twice, but one is heard.
  box->setVisible(true), box->setVisible(true);
  EXPECT_EQ(after(10), "4");
  // The new entry has the same name and another key. Playing it must end the loop with key 4,
  // which could no longer be reached by its name.
  box->SoundContainer()->AddSoundInfo(
      {.Name = "hum", .Key = 5, .Category = 2, .PlayType = kv_eUISoundPlayType::REPEAT});
  box->SoundContainer()->Play("hum");
  EXPECT_EQ(after(10), "5");
  box->dispose();
  EXPECT_EQ(after(10), "");
}

TEST_F(UiSoundTest, TheEndOfAnAnimationPlaysTheFirstSoundThatNamesIt) {
  // b is heard although its trigger is 5 and that of c is 4: the first entry in order that names
  // the animation wins, and c stays silent.
  open(":{n:a,k:1,c:2,t:4,a:other},:{n:b,k:4,c:2,t:5,a:grow},:{n:c,k:5,c:2,t:4,a:grow}", "",
       "<Animation name='grow'><Object name='this'><Target name='width' type='value'><Frame duration='100'/></Target>"
       "</Object></Animation><PlayInfo name='grow' trigger='ACTIVE'/>");
  EXPECT_EQ(after(90), "");
  EXPECT_EQ(after(40), "4");
}

}  // namespace
