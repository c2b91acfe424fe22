/*
 * Sounds are played through the manager and the players of effects, and each test checks what is
 * reported, at which time and volume, and what is left afterwards. A play gives an id, or -1 when
 * it is refused, and that id is the handle for pausing, fading and stopping. The stage loads files
 * only when asked, so a test chooses whether a request meets a sound that is loaded or one still
 * loading. Time passes in frames of 10 ms, so an end is reported at the first frame that reaches
 * it.
 */
#include "sound/sound_manager.h"

#include <gtest/gtest.h>

#include "platform/system/facts.h"
#include "sound/effect_players.h"
#include "support/stages/sound_stage.h"
#include "support/timeline.h"

namespace {

using Manager = kv_SoundManager;
using Slot = kv_StorageType;

struct SoundManager : testing::Test, SoundStage {
  void switchOff(int stateSlot) const {
    kv_LocalStorage::INST().Set(std::uint32_t(stateSlot), 0, false);
    // Storing the switch is only half of it: this call turns it into volumes, and a category that
    // is off then has a stored volume of 0.
    manager->SetListVolume();
  }
};

// Takes every channel that the device has, for as long as it lives.
struct AllChannels {
  AllChannels() {
    // The file has to be loaded before this, since its sound is used at once. That is why the
    // cases preload before they take the channels.
    const auto& sound = Manager::INST->Cache("long.mp3")->Core()->SoundCore()->Sound();
    while (const auto channel = platform::SoundChannel::play(sound, {.loop = true})) taken.push_back(channel);
  }
  ~AllChannels() {
    // They loop, so none of them would end and free its channel by itself.
    for (const auto& channel : taken) channel->stop();
  }
  std::vector<kv_Ref<platform::SoundChannel>> taken;
};

TEST_F(SoundManager, EveryPlayEndsOnceAndLeavesNothing) {
  // The cases capture this by reference, so it stands before them and outlives them.
  std::optional<AllChannels> others;
  const struct {
    const char* name;
    int sound;
    std::function<void()> before;
    std::function<void(int)> after;
    const char* end;
  } cases[] = {
      {"its end", CLICK, [&] { preload(); }, nullptr, "ended@500"},
      {"its end after loading", CLICK, nullptr, nullptr, "ended@500"},
      {"a stop", CLICK, [&] { preload(); }, [&](int id) { run(100), manager->Stop(id); }, "stopped@100"},
      {"a stop while loading", CLICK, nullptr,
       [&](int id) {
         // A sound that is still loading can't be stopped yet, so the call says false. The wish is
         // remembered: once loaded it is silent, and its end comes with the next frame.
         EXPECT_FALSE(manager->Stop(id));
         load();
         EXPECT_EQ(percent(id), 0);
       },
       "stopped@10"},
      {"a stop of all", CLICK, [&] { preload(); }, [&](int) { EXPECT_TRUE(manager->StopAll()); }, "stopped@0"},
      {"a change of scene while loading", CLICK, nullptr, [&](int) { manager->DestoryForce(); }, "stopped@0"},
      {"its file is let go of", CLICK, [&] { preload(); }, [&](int) { manager->ClearCached(); }, "ended@10"},
      {"a damaged file", DAMAGED, nullptr, nullptr, "ended@10"},
      {"a missing file", MISSING, nullptr, nullptr, "refused@0"},
      {"no file", NO_FILE, nullptr, nullptr, "refused@0"},
      {"no row", 77, nullptr, nullptr, "refused@0"},
      {"no free channel", CLICK, [&] { preload(), others.emplace(); }, nullptr, "ended@10"},
      {"no free channel after a pause", CLICK, [&] { preload(); },
       [&](int id) { manager->Pause(id), others.emplace(), manager->Resume(id); }, "ended@10"},
      {"switched off", CLICK, [&] { switchOff(Slot::E_STORAGE_TYPE_SOUND_STATE_SE); }, nullptr, "ended@10"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    if (c.before) c.before();
    Timeline log;
    // At 5 seconds the fade outlasts every case, so it is still running when its sound ends.
    auto fade = kv_Make<kv_SfxFade>(0.5, 5000);
    const int id = kv_PlayerSe::Play(c.sound, fade, [&](auto& event) { log(event.forceStop ? "stopped" : "ended"); });
    // The test gives up its own reference here. If the fade can still be reached at the end of the
    // case, something in the player has kept it.
    const kv_Weak<kv_SfxFade> watched = std::exchange(fade, nullptr).get();
    if (id == -1) log("refused");
    if (c.after) c.after(id);
    load();
    // The channels are freed before time runs on, so a sound that found none must not start late.
    others.reset();
    // Twice the length of the click, so a second report of its end would show up in the log.
    run(1000);
    EXPECT_EQ(log.take(), c.end);
    EXPECT_EQ(manager->GetActiveIdListByCategory(Manager::SE), std::vector<int>());
    EXPECT_FALSE(watched.lock());
    manager->DestoryForce();
    // The files are let go of one frame after the manager has dropped them.
    run(FRAME_MS);
    EXPECT_EQ(kv_ResourceFactory::count().cores, 0);
  }
}

struct Ends : kv_IBase {
  Ends() { Manager::INST->addEventListener<&Ends::onEnd>(kv_SoundManagerEvent::SOUND_COMPLETE, this); }
  void onEnd(const kv_SoundManagerEvent& event) {
    log(fmt::format("{}{}", event.activeID, event.forceStop ? "!" : ""));
    // May be left unset, in which case the call does nothing.
    then();
  }
  Timeline log;
  kv_Call<> then;
};

TEST_F(SoundManager, ALoopTellsEachLapAndAPauseKeepsItsPlace) {
  preload();
  const auto ends = kv_Make<Ends>();
  int calls = 0;
  const int id = kv_PlayerSe::Play(
      CLICK, nullptr, [&](auto&) { ++calls; }, -1, true);
  run(700);
  // An id of -1, as a refused play gives, belongs to no sound and must not touch the others.
  manager->Pause(id), manager->Pause(-1), manager->Resume(-1);
  EXPECT_TRUE(kv_ResourceFactory::IsEmpty());
  run(1000);
  // 700 ms are one lap of 500 and 200 of the next, and the second that passed in the pause isn't
  // added.
  EXPECT_NEAR(manager->GetSoundChannelInfo(id)->position(), 204, 2);
  manager->Resume(id);
  run(900);
  manager->Stop(id);
  // After the pause 300 ms of the lap are left, which puts its end at 1700 + 300 = 2000. The "!"
  // marks the stop.
  EXPECT_EQ(ends->log.take(), "129@500 129@2000 129@2500 129!@2600");
  // Listeners hear of every lap, but the callback given to Play is made only once.
  EXPECT_EQ(calls, 1);
}

TEST_F(SoundManager, ListenersMayStopAndStartSounds) {
  preload();
  const auto ends = kv_Make<Ends>();
  for (int i = 0; i < 3; ++i) manager->PlaySound(CLICK, true);
  // Stopping 130 from within the report on 129 starts a report inside a report. Even so each of
  // the three is told once, and each report starts one new sound, 132 to 134.
  ends->then = [&] { manager->Stop(130), manager->PlaySound(CLICK, true); };
  manager->StopAll();
  EXPECT_EQ(ends->log.take(), "129!@0 130!@0 131!@0");
  manager->DestoryForce();
  EXPECT_EQ(ends->log.take(), "132!@0 133!@0 134!@0");
  EXPECT_FALSE(manager->StopAll());
  // What the listener asked for during DestoryForce was refused and used up no id, so the next is
  // 135.
  EXPECT_EQ(manager->PlaySound(CLICK), 135);
}

TEST_F(SoundManager, RequestsAreRefusedAtTheLimitAndTooSoon) {
  preload();
  Manager::ChangeOption(0), Manager::ChangeOption(7);
  manager->PlaySound(TOWN, true), manager->PlaySound(BIRDS, true);  // these don't count
  int last = -1;
  // Eight sounds fill the limit, so the last of them still gets an id and the next request
  // doesn't.
  for (const int sound : {CLICK, CLICK, CLICK, CLICK, CALL, CALL, ODD, ODD}) last = manager->PlaySound(sound, true);
  ASSERT_NE(last, -1);
  EXPECT_EQ(manager->PlaySound(TOWN, true), -1);
  // A sound doesn't count while it fades, which makes room for one more.
  manager->SetFade(last, 1, 0.1);
  EXPECT_NE(manager->PlaySound(TOWN, true), -1);
  run(200);
  EXPECT_EQ(manager->PlaySound(TOWN, true), -1);  // it counts again after its fade
  manager->StopAll();

  std::string started;
  for (int time = 0; time <= 1200; time += 150, run(150))
    for (const int sound : {BELL, CLICK})
      if (manager->PlaySound(sound) != -1) started += fmt::format("{}@{} ", sound == BELL ? "bell" : "click", time);
  // The time since the last start decides: 150 ms are too short for the click and 300 are enough,
  // while the bell is refused at 900 and plays at 1050.
  EXPECT_EQ(started, "bell@0 click@0 click@300 click@600 click@900 bell@1050 click@1200 ");

  kv_PlayerSe::SetMute(true);
  EXPECT_EQ(kv_PlayerSe::Play(SUMMON), -1);
  kv_PlayerSe::SetMute(false);
  EXPECT_EQ(kv_PlayerSe::PlayByCategorizedCid(kv_SoundFileCategoryType::Common, 64),
            manager->GetActiveIdBySoundCID(SUMMON));
  manager->setEnable(false);
  EXPECT_EQ(manager->PlaySound(TOWN, true), -1);
}

TEST_F(SoundManager, CategoriesReachOnlyTheirOwnSoundsAndAreStored) {
  auto& storage = kv_LocalStorage::INST();
  // Neither 7 nor a text is a volume, and both categories play at full volume below.
  storage.Set(Slot::E_STORAGE_TYPE_SOUND_SE, 0, 7), storage.Set(Slot::E_STORAGE_TYPE_SOUND_VOICE, 0, "loud");
  switchOff(Slot::E_STORAGE_TYPE_SOUND_STATE_BGM);
  EXPECT_EQ(storage.GetNumber(Slot::E_STORAGE_TYPE_SOUND_BGM), 0);
  preload();
  // A fixed random number makes the RANDOM sound come out the same on each run. The real source is
  // put back once the sounds have started.
  platform::setRandom([] { return 0.25; });
  for (const int sound : {TOWN, BIRDS, RANDOM, ODD, CALL}) manager->PlaySound(sound, true);
  platform::setRandom(nullptr);
  const auto all = [&] { return heard(Manager::BGM) + " | " + heard(Manager::SE) + " | " + heard(Manager::VOICE); };
  EXPECT_EQ(all(), "1:0 | 4:40 6:50 7:100 | 2:100");
  manager->ChangeCategoryVolume(Manager::BGM, 0.5);  // the birds are the same file
  manager->ChangeCategoryVolume(Manager::VOICE, 0.1);
  // There is no category 3, so nothing changes.
  manager->ChangeCategoryVolume(3, 0.1);
  EXPECT_EQ(all(), "1:40 | 4:40 6:50 7:100 | 2:10");
  EXPECT_EQ(storage.GetNumber(Slot::E_STORAGE_TYPE_SOUND_VOICE), 1);
}

TEST_F(SoundManager, AVoiceFadesInAndThenOutAndStops) {
  manager->ChangeCategoryVolume(Manager::VOICE, 0.6);
  Timeline log;
  // 195 ms is no multiple of a frame, so a fade ends in its twentieth frame, after 200 ms.
  const auto fade = [&](double volume, const char* name) {
    return kv_Make<kv_SfxFade>(volume, 195, [&log, name](int) { log(name); });
  };
  const int id = kv_PlayerSe::Play(CALL, fade(1, "in"), nullptr, 0, true);  // while it loads
  load();
  run(100);
  // 100 of 195 ms on the way to the 60 of its category: 60 * 100 / 195 is 31.
  EXPECT_NEAR(percent(id), 31, 1);
  // While one fade runs, SetFade turns down another.
  EXPECT_FALSE(manager->SetFade(id, 0));
  run(200);
  EXPECT_EQ(percent(id), 60);  // no louder than its category
  manager->ChangeCategoryVolume(Manager::VOICE, 0.3);
  EXPECT_EQ(percent(id), 30);

  const auto disposed = fade(0, "disposed");
  disposed->Active(id);
  run(100);
  disposed->dispose();
  run(100);
  // Disposing a fade reports its end and leaves the volume where it was, about halfway down from
  // 30.
  EXPECT_NEAR(percent(id), 15, 1);
  fade(1, "replaced")->Active(id);
  // A new fade takes the place of the running one, which reports its end at once. The sound itself
  // stops only when this one is through.
  kv_PlayerSe::Stop(id, fade(0, "out"));
  run(190);
  EXPECT_TRUE(manager->IsActive(id));
  run(10);
  EXPECT_FALSE(manager->IsActive(id));
  // There is nothing left to fade, so the callback comes immediately.
  kv_PlayerSe::Stop(id, fade(0, "too late"));
  EXPECT_EQ(log.take(), "in@200 disposed@400 replaced@500 out@700 too late@700");
}

TEST_F(SoundManager, DistanceGivesVolumeAndPan) {
  preload();
  const struct {
    int sound;
    kv_Vector3D position;
    std::uint32_t curve;
    std::optional<int> end;
    const char* expected;  // volume and pan in percent
  } cases[] = {
      {NEAR, {0, 0}, 1, {}, "100/0"},    {NEAR, {-100, 0}, 0, {}, "100/-20"}, {NEAR, {300, 0}, 0, {}, "50/60"},
      {NEAR, {0, 300}, 1, {}, "26/0"},   {NEAR, {0, -300}, 2, {}, "11/0"},    {NEAR, {0, 0, 150}, 0, {}, "50/0"},
      {NEAR, {500, 0}, 1, {}, "0/100"},  {NEAR, {-900, 0}, 2, {}, "0/-100"},  {NEAR, {0, 0}, 1, 0, "0/0"},
      {NEAR, {300, 0}, 0, 900, "75/33"}, {NEAR, {NAN, 0}, 1, {}, "0/100"},    {FAR, {512, 0}, 7, {}, "50/50"},
      {FAR, {0, 512}, 2, {}, "98/0"},    {CLICK, {900, 0}, 1, {}, "100/0"},  // without a coefficient
  };
  for (const auto& c : cases) {
    const int id = kv_PlayerWorldSe::Play(c.sound, true, c.position, c.curve);
    // A changed distance is heard from the next frame on.
    if (c.end) kv_PlayerWorldSe::ChangeAttenuationDistTo(id, *c.end), run(FRAME_MS);
    EXPECT_EQ(fmt::format("{}/{}", percent(id), std::lround(manager->GetSoundChannelInfo(id)->pan() * 100)),
              c.expected);
    kv_PlayerWorldSe::Stop(id);
  }
  for (const std::uint32_t curve : {0u, 1u, 2u})
    for (const double coefficient : {-1.0, 0.0, 1e-20, 1.2, 1e9, double(NAN)})
      for (const double rate : {-2.0, 0.0, 0.5, 1.0, 3.0, double(NAN)}) {
        const double gain = kv_AttenuatorFactory::Create(curve).ConvertValue(rate, coefficient);
        // NaN fails both comparisons, so this also catches a gain that is no number.
        EXPECT_TRUE(gain >= 0 && gain <= 1) << curve << ' ' << coefficient << ' ' << rate;
      }
}

TEST_F(SoundManager, OnAPhoneSoundsGetLowerSooner) {
  const platform::Facts facts = platform::facts();
  platform::setFacts({.runtimeVersion = "AND 1", .osName = "Linux"});
  manager->dispose();
  // The manager is made while the facts describe a phone, and they are put back before anything
  // plays.
  manager = kv_Make<Manager>([](const kv_Vector3D& point) { return kv_Point{point.x, 0}; });
  platform::setFacts(facts);
  preload();
  // On the desktop the same 50 is reached only at 300.
  EXPECT_EQ(percent(kv_PlayerWorldSe::Play(NEAR, false, {290, 0}, kv_eAttenuatorType::TYPE_LINEAR)), 50);
}

TEST_F(SoundManager, ItsEndCompletesFadesAndLaterCallsDoNothing) {
  preload();
  const auto ends = kv_Make<Ends>();
  const int id = kv_PlayerSe::Play(CLICK);
  kv_PlayerSe::Stop(id, kv_Make<kv_SfxFade>(0, 300, [&](int) { ends->log("faded"); }));
  kv_PlayerSe::Play(VOICE);  // whose ducking is still to come
  // The order matters little to the caller, but the fade has to report its end here, at 0, and not
  // after its 300 ms.
  ducker->dispose(), juggler->dispose(), manager->dispose();
  // Long enough for the voice's ducking to come due, which must find nothing to act on.
  clock.advance(1000);
  EXPECT_EQ(kv_PlayerSe::Play(CLICK), -1);
  kv_PlayerSe::Stop(id, kv_Make<kv_SfxFade>(0, 300));
  EXPECT_EQ(ends->log.take(), "faded@0");
}

}  // namespace
