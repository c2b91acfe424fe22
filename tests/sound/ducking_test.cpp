/*
 * Sounds are started on a test stage, a ducking is triggered, and the volumes are compared step by
 * step with a written curve. One ducker lowers the music and ambience it was told to follow, the
 * other lowers a category except for one spared sound. Time moves only through the clock and
 * through updates, so each number in a curve belongs to a known moment. The cases then disturb a
 * running ducking with fades, new pieces and category changes, and check where each sound ends up.
 */
#include "sound/ducking.h"

#include <gtest/gtest.h>

#include "sound/effect_players.h"
#include "support/stages/sound_stage.h"

namespace {

using Manager = kv_SoundManager;

struct Ducking : testing::Test, SoundStage {
  Ducking() { preload(); }
  int loop(int sound) const { return manager->PlaySound(sound, true); }

  // The volume in percent after each of so many steps of an eighth of a second.
  std::string curve(int activeId, int steps) const {
    // Each value is read after its step, so the volume before the first step isn't in the text.
    // The count is already lowered when the space is chosen, which leaves none at the end.
    std::string text;
    while (steps-- > 0) update(0.125), text += std::to_string(percent(activeId)) + (steps > 0 ? " " : "");
    return text;
  }

  kv_SoundCategoryDuckingManager& effects = *kv_SoundDuckingManager::INST_SE;
};

TEST_F(Ducking, AVoiceLowersMusicAndAmbienceWhichReturn) {
  const int music = loop(TOWN), birds = loop(BIRDS), other = loop(FIELD);
  ducker->SetBGM(music), ducker->SetAmbience(birds);
  manager->PlaySound(VOICE);
  // The ducking begins 100 ms after the voice starts: at 99 ms the music still has its 80.
  clock.advance(99);
  EXPECT_EQ(curve(music, 1), "80");
  clock.advance(1);
  // Down to a quarter in half a second: 80 to 20 is 15 for each of the four steps.
  EXPECT_EQ(curve(music, 4), "65 50 35 20");
  EXPECT_EQ(percent(birds), 10);
  EXPECT_EQ(percent(other), 60);
  EXPECT_EQ(curve(music, 14), "20 20 20 20 20 20 20 20 20 35 50 65 80 80");

  manager->ChangeCategoryVolume(Manager::BGM, 0.5);  // the next ducking starts from here
  ducker->SetDuckingInfo(2);
  EXPECT_EQ(curve(music, 5), "20 20 20 20 40");
  ducker->SetDuckingInfo(1);
  // The category now gives 40, so the way to a quarter of it is 7.5 a step: 32.5, then 25.
  EXPECT_EQ(curve(music, 2), "33 25");
  // An unknown number ends the running ducking at once.
  ducker->SetDuckingInfo(99);
  EXPECT_EQ(curve(music, 2), "40 40");
  ducker->SetDuckingInfo(2);
  update(0);
  // Reset freezes the volume where it is, here at 20, and the music no longer returns by itself.
  ducker->Reset();
  EXPECT_EQ(curve(music, 5), "20 20 20 20 20");
  manager->ChangeCategoryVolume(Manager::BGM, 0.5);  // a loading screen that leads nowhere does both
  ducker->SetDuckingInfo(1);
  EXPECT_EQ(curve(music, 2), "33 25");
}

TEST_F(Ducking, MusicThatChangesMeanwhileReturnsToWhereItBelongs) {
  const struct {
    const char* name;
    std::function<int(int)> change;  // gives the sound to follow
    const char* expected;
  } cases[] = {
      {"a fade out", [&](int id) { return manager->SetFade(id, 0, 0.25), id; }, "10 0 0 0 0 0 0 0 0 0"},
      {"a fade up", [&](int id) { return manager->SetFade(id, 0.4, 0.25), id; }, "30 10 10 10 10 17 25 32 40 40"},
      {"a fade that outlasts it", [&](int id) { return manager->SetFade(id, 0, 1.25), id; },
       "18 16 14 12 10 8 6 4 2 0"},
      {"a new piece", [&](int) { return ducker->SetBGM(loop(FIELD)), manager->GetActiveIdBySoundCID(FIELD); },
       "15 15 15 15 15 26 37 48 60 60"},
      {"the piece before", [&](int id) { return ducker->SetBGM(loop(FIELD)), id; }, "80 80 80 80 80 80 80 80 80 80"},
      {"a lower category", [&](int id) { return manager->ChangeCategoryVolume(Manager::BGM, 0.5), id; },
       "10 10 10 10 10 17 25 32 40 40"},
  };
  for (const auto& c : cases) {
    const int music = loop(TOWN);
    ducker->SetBGM(music);
    ducker->SetDuckingInfo(1);
    // Four steps down and four of the nine low ones, so each change meets five more low steps
    // before the four that lead back.
    curve(music, 8);
    EXPECT_EQ(curve(c.change(music), 10), c.expected) << c.name;
    manager->StopAll();
  }
}

TEST_F(Ducking, ACategoryMakesRoomForOneOfItsSounds) {
  const int bell = loop(BELL), faded = loop(CLICK), spared = loop(ODD);
  // The second call changes nothing while the first spared sound still plays, so the bell is
  // lowered like the rest.
  effects.SetActiveId(spared), effects.SetActiveId(bell);
  effects.SetDuckingInfo(0.25, 0.8, 0.5, 0.25);
  EXPECT_EQ(curve(bell, 2), "30 10");
  loop(CLICK);
  // Lowering by 0.8 leaves a fifth: the bell goes from 50 to 10, and the click that started
  // meanwhile plays at 20 from the outset.
  EXPECT_EQ(heard(Manager::SE), "2:10 1:20 7:100 1:20");
  manager->SetFade(faded, 0.5, 0.25);
  // The fade runs undisturbed from 20 to 50, by way of 35, and only then is its result ducked to a
  // fifth, 10.
  EXPECT_EQ(curve(faded, 3), "35 10 10");
  manager->ChangeCategoryVolume(Manager::SE, 0.4);
  EXPECT_EQ(heard(Manager::SE), "2:4 1:4 7:40 1:8");
  EXPECT_EQ(curve(bell, 5), "4 4 12 20 20");
  EXPECT_EQ(heard(Manager::SE), "2:20 1:20 7:40 1:40");
  EXPECT_FALSE(effects.IsDucking());
}

TEST_F(Ducking, TheSummonSilencesAllButItselfAlsoAfterAnotherWasSpared) {
  const int friendSkill = loop(ODD);
  effects.SetActiveId(friendSkill);
  // Once the spared sound has stopped, its place is free and the summon can take it.
  manager->Stop(friendSkill);
  for (const int sound : {BELL, CALL, TOWN, SUMMON}) loop(sound);
  update(1);
  EXPECT_EQ(heard(Manager::SE) + " " + heard(Manager::VOICE) + " " + heard(Manager::BGM), "2:0 64:100 2:0 1:80");
  update(7.5), update(1);
  EXPECT_EQ(heard(Manager::SE) + " " + heard(Manager::VOICE), "2:50 64:100 2:100");
}

TEST_F(Ducking, AmbienceUnderBothDuckersComesBackWhole) {
  const int birds = loop(BIRDS);
  ducker->SetAmbience(birds);
  // The leads start the second ducker at the same moment, while the first holds the birds low, and
  // after 14 steps, when the music ducker is on its way up and the effects one is done.
  for (const int firstOneLeads : {0, 6, 14})
    for (const bool isEffectsFirst : {true, false}) {
      const auto start = [&](bool isEffects) {
        isEffects ? effects.SetDuckingInfo(0, 0.8, 1, 0.1) : ducker->SetDuckingInfo(1);
      };
      start(isEffectsFirst), curve(birds, firstOneLeads);
      // 30 steps outlast the longer ducking, which takes 17: four down, nine low and four up.
      start(!isEffectsFirst), curve(birds, 30);
      EXPECT_EQ(percent(birds), 40) << firstOneLeads << isEffectsFirst;
    }
}

}  // namespace
