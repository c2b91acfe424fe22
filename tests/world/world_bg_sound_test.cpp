/*
 * Checks how a map's music and its two ambiences start, fade, wait and stop, by comparing what is
 * heard with short texts. The fixture loads an environment with one piece of music and two ambient
 * sounds into a world and keeps that world's background sound. The tests let time pass with
 * after(), which returns the music and then the effects heard at its end.
 */
#include "world/maps/world_bg_sound.h"

#include <gtest/gtest.h>

#include "files/pack_factory.h"
#include "sound/bgm_player.h"
#include "support/stages/sound_stage.h"
#include "world/maps/world.h"
#include "world/maps/world_env.h"

namespace {

struct WorldSound : testing::Test, SoundStage {
  WorldSound() {
    platform::writeFile(
        folder.path() + "/env.xml",
        fmt::format(R"(<environment music="{}" ambience="{}" baseAmbience="{}"/>)", +TOWN, +BIRDS, +WIND));
    kv_DOMAIN::Refresh();
    world->Create(640, 640, "town.map");
    world->Environment()->Deserialize(kv_PackFactory::INST().OpenFile("env.xml"), "env.xml");
    sound = world->BgSound();
    preload();
  }
  ~WorldSound() override { world->dispose(); }
  std::string after(int ms) {
    run(ms);
    return heard(kv_SoundManager::BGM) + "|" + heard(kv_SoundManager::SE);
  }

  kv_Ref<kv_World> world = kv_Make<kv_World>();
  kv_Ref<kv_WorldBGSound> sound;
};

TEST_F(WorldSound, MusicAndAmbiencesPlayOnceAndAreDucked) {
  sound->PlayAtAll(1), sound->PlayAtAll(2), sound->PlayBaseAmb();
  EXPECT_EQ(after(100), "1:80|4:40 5:20");
  ducker->SetDuckingInfo(2);
  EXPECT_EQ(after(100), "1:40|4:20 5:10");
  run(500);
  // Fades are caught halfway: 100 of the 200 ms take the base ambience from 20 to 10. The ducking
  // has worn off in the 500 ms before.
  sound->StopBaseAmb(200);
  EXPECT_EQ(after(100), "1:80|4:40 5:10");
  sound->PlayBaseAmb();
  EXPECT_EQ(after(200), "1:80|4:40 5:20");
  sound->StopBaseAmb(200), sound->StopAtAll();  // a talk with a piece of its own
  EXPECT_EQ(after(100), "|5:10");
  sound->PlayAtAll(1), run(200);
  sound->StopBaseAmb(5000);
  // Disposal cuts even the fade of 5000 ms short, and a later PlayAtAll stays silent.
  world->dispose();
  sound->PlayAtAll(1);
  EXPECT_EQ(after(20), "|");
}

TEST_F(WorldSound, AmbiencesComeOnceEffectsAreSwitchedOn) {
  const auto switchEffects = [this](bool on) {
    kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_SE, 0, on);
    kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_SOUND_SE, 0, 1.0);
    manager->SetListVolume();
  };
  switchEffects(false);
  sound->PlayAtAll(1);
  EXPECT_EQ(after(100), "1:80|");
  switchEffects(true);
  const auto play = [&] { run(3000), world->Update(3); };
  play();
  EXPECT_EQ(after(100), "1:80|4:40 5:20");
  // A base ambience stopped on purpose must not return with the Update that brings late sounds.
  sound->StopBaseAmb(0), play();
  EXPECT_EQ(after(100), "1:80|4:40");
}

TEST_F(WorldSound, AMapThatBeginsAtTheLimitOfSoundsIsHeardLater) {
  kv_SoundManager::MAX_SOUND = 0;
  sound->PlayAtAll(1);
  EXPECT_EQ(after(100), "|");
  // The limit is static and would stay 0 for later tests. A failed EXPECT_EQ above still lets the
  // test get here.
  kv_SoundManager::MAX_SOUND = kv_SoundManager::DEFAULT_MAX_SOUND;
  run(3000), world->Update(3);
  EXPECT_EQ(after(100), "1:80|4:40 5:20");
}

TEST_F(WorldSound, ItStopsWhatItAskedForAndNothingElse) {
  kv_PlayerBgm& player = kv_PlayerBgm::INST();
  player.FadeOut(), sound->PlayAtAll(1);  // its music has to wait
  run(100), sound->StopAtAll();
  EXPECT_EQ(after(1000), "|");

  sound->PlayAtAll(1), run(100), sound->StopAtAll();
  EXPECT_EQ(player.GetPlayingCid(), TOWN);  // a story still remembers it
  EXPECT_EQ(after(20), "|");

  player.PlayOn(FIELD), run(100);
  // The player started FIELD itself, so neither call may end it.
  sound->StopAtAll(), world->dispose();
  EXPECT_EQ(after(100), "2:60|");
}

}  // namespace
