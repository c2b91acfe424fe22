/*
 * Requests to the music players are queued and carried out frame by frame, while a timeline notes
 * each state change and callback with its time in milliseconds. Most tests make some requests, let
 * time run and compare the log together with the pieces then heard, written as sound and volume in
 * percent. The last part tests a stack of scenes instead, where the music passes to the scene on
 * top and returns to the one below after a wait. There, short scripts drive the stack against a
 * clock.
 */
#include <gtest/gtest.h>

#include "engine/vars.h"
#include "platform/system/facts.h"
#include "sound/bgm_player.h"
#include "sound/bgm_scene.h"
#include "support/stages/sound_stage.h"
#include "support/timeline.h"

namespace {

using Type = kv_eSndBgmPlayType;

// The main player, writing down what its commands report.
struct LoggingPlayer final : kv_PlayerBgm {
  explicit LoggingPlayer(Timeline& log) : log(log) {}
  void ChangeState(int state, const kv_SoundInfoArg* arg) override {
    // The state is the index here, so the names have to stay in the order of the states, and a new
    // state needs a name.
    constexpr const char* NAMES[] = {"idle", "paused", "continued", "playing", "crossing", "crossed"};
    // This is written before the base acts, so anything that the base reports in turn comes after
    // it in the log.
    log(NAMES[state] + (arg ? std::to_string(arg->cid) : ""));
    kv_PlayerBgm::ChangeState(state, arg);
  }
  Timeline& log;
};

struct Music : testing::Test, SoundStage {
  Music() { preload(); }
  void play(int sound, bool interrupt = false, const kv_Ref<kv_ISoundFX>& fx = nullptr) const {
    music->Play(music->CreatePlayInfo(Type::TYPE_NEW, -1, sound), interrupt, fx);
  }
  kv_Call<> note(const char* what) {
    return [this, what] { log(what); };
  }
  std::string after(int ms) {
    // Time runs first, so both the log and the volumes show the end of the span.
    run(ms);
    return log.take() + " [" + heard(kv_SoundManager::BGM) + "]";
  }
  double position(const kv_PlayerBgm& player) const {
    return manager->GetSoundChannelInfo(player.GetActiveId())->position();
  }

  // The player keeps a reference to the log, so the log is declared first and outlives it.
  Timeline log;
  kv_Ref<LoggingPlayer> music = kv_Make<LoggingPlayer>(log);
  kv_PlayerUIBgm& screens = kv_PlayerUIBgm::INST();
};

TEST_F(Music, RequestsRunInTheirOrderOnThePieceAsItIsThen) {
  play(TOWN), music->Stop();
  // A request is carried out in a frame of 10 ms and not when it is made. The stop therefore meets
  // a piece that has just started, and takes the frame after it.
  EXPECT_EQ(after(100), "idle@10 playing1@10 idle@20 []");
  music->Pause(), music->FadeOut(95, note("faded")), music->Resume();  // none of them has a piece
  // Without a piece the fade reports at once, at 120, and doesn't wait its 95 ms. The pause before
  // it still used up the frame at 110.
  EXPECT_EQ(after(200), "faded@120 []");
  play(TOWN), play(FIELD), play(MISSING), play(MENU);
  // The missing sound ends FIELD and starts nothing, hence an idle without a playing at 330. The
  // request after it goes ahead as usual.
  EXPECT_EQ(after(100), "idle@310 playing1@310 idle@320 playing2@320 idle@330 idle@340 playing3@340 [3:50]");
  EXPECT_EQ(after(4000), " [3:50]");  // its laps end nothing
  manager->StopAll();
  EXPECT_EQ(after(100), "idle@4400 []");
  play(TOWN), play(FIELD), music->PlayBefore();
  run(100), log.take();
  EXPECT_EQ(music->GetPlayingCid(), TOWN);
}

TEST_F(Music, APausedPieceGoesOnWhereAndAsLoudAsItWas) {
  manager->ChangeCategoryVolume(kv_SoundManager::BGM, 0.5);
  play(TOWN);
  run(1000);
  music->Pause();
  EXPECT_EQ(after(500), "idle@10 playing1@10 paused@1010 []");
  music->Resume();
  EXPECT_EQ(after(10), "playing1@1510 [1:40]");
  // It played from 10 to 1010, and the 500 ms of the pause don't count.
  EXPECT_NEAR(position(*music), 1000, 20);

  music->Pause(), screens.PlayWithUISoundInfo(MENU);
  run(700);
  screens.Pause(), screens.PlayWithUISoundInfo(MENU);  // from one screen to another with the same music
  EXPECT_EQ(after(20), "paused@1520 [3:25]");
  // MENU played from 1520 until about 2210. Had it been started again, the position would be near
  // 0.
  EXPECT_NEAR(position(screens), 690, 20);
  const int piece = screens.GetActiveId();
  // Asking for the piece that already plays keeps it, so its id stays the same.
  screens.PlayWithUISoundInfo(MENU);
  run(100);
  EXPECT_EQ(screens.GetActiveId(), piece);
}

TEST_F(Music, FadedMusicKeepsItsLevelWhileTheCategoryMoves) {
  const auto downAndUp = [&] {
    for (const double volume : {0.5, 0.0, 1.0}) manager->ChangeCategoryVolume(kv_SoundManager::BGM, volume);
  };
  play(TOWN), music->FadeOut(195, note("faded"));
  // 100 of the 195 ms have passed: 80 * (1 - 100 / 195) is 39.
  EXPECT_EQ(after(110), "idle@10 playing1@10 continued@20 [1:39]");
  EXPECT_EQ(after(190), "faded@210 [1:0]");
  // A category that goes down and up again must not bring a faded piece back.
  downAndUp();
  EXPECT_EQ(after(100), " [1:0]");
  // Continuing keeps the faded piece and only raises it, so after half of the 200 ms it is at 40.
  music->Play(music->CreatePlayInfo(Type::TYPE_CONTINUE, -1, 0, 0, 0), false, kv_Make<kv_SfxFade>(0.8, 200));
  EXPECT_EQ(after(100), "continued@410 [1:40]");
  manager->ChangeCategoryVolume(kv_SoundManager::BGM, 0);  // switched off in the middle
  EXPECT_EQ(after(50), " [1:0]");
  // The fade finishes while the category is at 0, and its target of 80 is heard as soon as the
  // category is back.
  run(100), downAndUp();
  EXPECT_EQ(after(100), " [1:80]");
}

TEST_F(Music, ACrossEndsWithTheFadeBesideItOrWithTheNextRequest) {
  play(TOWN), run(100), log.take();
  // The second cross names a sound that doesn't exist. It logs nothing and leaves FIELD playing.
  music->PlayWithCrossFadeChange(FIELD, 200), music->PlayWithCrossFadeChange(77, 200);
  EXPECT_EQ(after(100), "continued@110 crossing2@110 [1:40 2:30]");
  EXPECT_EQ(after(200), "crossed@310 [2:60]");
  music->PlayWithFadeOutChange(MENU, 200);
  // Here only the old piece fades: FIELD is halfway at 30, while MENU has its full 50 from the
  // start.
  EXPECT_EQ(after(100), "continued@410 crossing3@410 [2:30 3:50]");
  music->Stop();
  EXPECT_EQ(after(200), "crossed@510 idle@610 []");

  play(TOWN), run(100), log.take();
  music->PlayWithCrossFadeChange(FIELD, 200);
  run(100);
  // During a cross GetActiveId still gives the old piece, so this stops TOWN, and FIELD goes on up
  // to 60.
  manager->Stop(music->GetActiveId());  // the new piece must not be left without a player
  EXPECT_EQ(after(200), "continued@810 crossing2@810 crossed@1010 [2:60]");
  // Without a fade nothing ends these crosses by itself. The first ends when the second request is
  // carried out in the same frame, the second when the stop arrives at 1210.
  for (const int sound : {TOWN, MENU}) music->Play(music->CreatePlayInfo(Type::TYPE_CROSS, -1, sound), false);
  run(100), music->Stop();
  EXPECT_EQ(after(100), "crossing1@1110 crossed@1110 crossing3@1110 crossed@1210 idle@1210 []");
}

TEST_F(Music, AnInterruptingRequestDropsPlaysButNotPauses) {
  screens.PlayWithUISoundInfo(MENU), play(TOWN), music->FadeOut(5000, note("long fade"));
  run(100), log.take();
  // The second interrupting play removes the first, so TOWN never starts again. The fade that is
  // dropped still makes its callback, and the pause of the screens is kept.
  music->FadeOut(500, note("dropped")), play(TOWN, true), screens.Pause(), play(FIELD, true), music->Pause();
  EXPECT_EQ(after(10), "dropped@110 idle@110 playing2@110 [2:60]");
  EXPECT_EQ(screens.GetCurState(), kv_PlayerBgm::E_STATE_PAUSED);
  EXPECT_EQ(after(10), "paused@120 []");
}

TEST_F(Music, MusicWaitsAtTheLimitAndWhileItLoads) {
  kv_SoundManager::MAX_SOUND = 1;
  manager->PlaySound(CLICK);
  play(TOWN);
  // The click takes the only place for its 500 ms, and TOWN starts in the frame that frees it.
  EXPECT_EQ(after(600), "idle@10 playing1@500 [1:80]");
  manager->DestoryForce();
  play(FIELD), play(MENU, false, kv_Make<kv_SfxFade>(0.1, 50));
  // Updates without time let both requests be taken up before their files are loaded, which is why
  // the whole log below stands at 600.
  update(0), update(0), load();
  EXPECT_EQ(heard(kv_SoundManager::BGM), "2:0 3:50");
  EXPECT_EQ(after(100), "idle@600 idle@600 playing2@600 idle@600 playing3@600 [3:10]");
}

TEST_F(Music, APhoneInTheBackgroundIsSilentAndLosesRequests) {
  const platform::Facts facts = platform::facts();
  platform::setFacts({.runtimeVersion = "AND 1", .osName = "Linux"});
  // The player is made while the facts describe a phone, and they are put back right after, so
  // only the player is affected.
  music = kv_Make<LoggingPlayer>(log);
  platform::setFacts(facts);
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_SOUND_BGM, 0, 0.5);
  play(TOWN), run(100), log.take();
  platform::setActive(false);
  play(FIELD);
  // FIELD is neither logged here nor started after the return, where TOWN is heard again.
  EXPECT_EQ(after(100), " [1:0]");
  EXPECT_FALSE(kv_Vars::bActivateApp || manager->GetGlobalVolume() > 0);
  platform::setActive(true);
  EXPECT_EQ(after(100), " [1:40]");
  EXPECT_TRUE(kv_Vars::bActivateApp && manager->GetGlobalVolume() == 1);
}

struct Scene final : kv_IBase, kv_IBGMScene {
  Scene(char name, Timeline& log) : name(name), log(log) {}
  void OnEnteringBgmScene() override { log(std::string("+") + name); }
  void OnLeavingBgmScene() override { log(std::string("-") + name); }
  char name;
  Timeline& log;
};

TEST(MusicScenes, TheSceneBelowGetsTheMusicAfterAMoment) {
  // W and A have entered. A capital enters, a small letter leaves, with "!" at once, "~" disposes, and "_" enters
  // below; a dot is 100 ms, and with "?" a phone comes back.
  const std::pair<std::string_view, const char*> cases[] = {
      {"a..", "-A@150 +W@150"},
      {"a.B..", "-A@100 +B@100"},
      {"a..B", "-A@150 +W@150 -W@200 +B@200"},
      {"Bb.a..", "-A@0 +B@0 -B@100 -A@250 +W@250"},
      {"a.b.", "-A@150 +W@150"},
      {"Ww..w..", "-A@0 +W@0 -W@150 +W@150 -W@350 +A@350"},
      {"!w", "-W@0 +A@0"},
      {"a~a..", "+W@150"},
      {"~aa..", "+W@150"},
      {"B~ab..", "-A@0 +B@0 -B@150 +W@150"},
      {"~aB", "+B@0"},
      {"Ba.W", "-A@0 +B@0 -A@100 -B@100 +W@100"},
      {"_Ba..w..", "-A@150 +W@150 -W@350 +B@350"},
      {"?..", "-A@0 +A@150"},
  };
  platform::TestClock clock;
  kv_BGMSceneMgr& stack = kv_BGMSceneMgr::INST();
  for (const auto& [script, expected] : cases) {
    // Times count from the making of a timeline, so each case starts at 0 although the clock runs
    // on.
    Timeline log;
    std::map<int, kv_Ref<Scene>> scenes;
    for (const char name : {'W', 'A', 'B'}) scenes[name] = kv_Make<Scene>(name, log);
    stack.Enter(scenes['W'].get()), stack.Enter(scenes['A'].get());
    // This also empties the log of the two entries, so a case shows only what its script causes.
    EXPECT_EQ(log.take(), "+W@0 -W@0 +A@0");
    char before = 0;
    for (const char step : script) {
      // A mark such as "." or "!" has no scene: the lookup adds an empty entry and gives null,
      // which the branches below rely on to pass over marks.
      Scene* scene = scenes[std::toupper(step)].get();
      if (step == '.') clock.advance(100);
      else if (step == '?') stack.AskAgain();
      else if (scene && before == '_') stack.EnterBelow(scene);
      else if (scene && before == '~') scene->dispose();
      else if (scene) std::isupper(step) ? stack.Enter(scene) : stack.Leave(scene, before != '!');
      // A mark counts only for the letter right after it.
      before = step;
    }
    EXPECT_EQ(log.take(), expected) << script;
    // The stack is shared by all cases and has to be empty for the next one.
    stack.dispose();
  }
}

}  // namespace
