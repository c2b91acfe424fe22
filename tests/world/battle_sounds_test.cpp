/*
 * Checks which sounds hits, shakes and model signals start, and which sounds and effects are
 * loaded beforehand. The fixture owns a real sound manager: heard() lists the channels that are
 * playing as a string of ids and then stops them, while isLoaded() looks for a file in the cache.
 * Playing and preloading are checked apart, because a sound can be in the cache without having
 * been started.
 */
#include <fmt/format.h>

#include "data/enums/screen_types.h"
#include "effect/effect_mgr.h"
#include "sound/sound_manager.h"
#include "support/stages/doll.h"
#include "support/stages/figure_stage.h"
#include "support/stages/shown_fighter.h"
#include "world/actions/action_setup.h"
#include "world/effect_helper.h"

// What a fight sounds like in the sample, and what is loaded before it.

namespace {

struct BattleSounds : FigureStage {
  ~BattleSounds() override { sounds->dispose(); }

  // The ids of all that has started since the last call.
  std::string heard() {
    settle();
    std::string ids;
    for (const int category : {kv_SoundManager::SE, kv_SoundManager::VOICE})
      sounds->ForEachChannel(category, [&](int, auto& channel) { ids += fmt::format("{} ", channel.cid); });
    // Without this a long sound would turn up again in the next call.
    sounds->StopAll();
    step(300);  // the same sound does not start twice at once
    return ids;
  }
  bool isLoaded(std::string_view name) const { return sounds->IsCache(fmt::format("media/sound/{}.mp3", name)); }

  kv_Ref<kv_SoundManager> sounds = kv_Make<kv_SoundManager>();
};

TEST_F(BattleSounds, AHitSoundsByItsKindAndItsTargetsMaterial) {
  const auto target = kv_MakeEntity<ShownFighter>(EntityType::MONSTER);
  target->takeDamage(0, target->newKey(), 1);
  EXPECT_EQ(heard(), "131084 ");

  // The columns are material, hit, critical and the expected id. A miss has a sound of its own
  // even when the critical flag is set, and material 0 stays silent.
  const std::tuple<int, bool, bool, const char*> cases[] = {{DefenceType::Liquid, true, false, "131088 "},
                                                            {DefenceType::Liquid, true, true, "131085 "},
                                                            {DefenceType::Liquid, false, true, "131086 "},
                                                            {0, true, false, ""}};
  for (const auto& [material, isHit, isCritical, ids] : cases) {
    target->SetDefType(material);
    target->PlayHitSoundByMaterial(isHit, isCritical);
    EXPECT_EQ(heard(), ids);
  }
  target->dispose();
}

TEST_F(BattleSounds, AShakeSoundsByItsLength) {
  // 6 * 3.0 / 60 is 0.3, the lower edge of the middle sound, and 0.5 still belongs to it. Shorter
  // and longer shakes have their own ids.
  for (const auto& [seconds, ids] :
       {std::pair(0.29, "197039 "), {6 * 3.0 / 60, "197040 "}, {0.5, "197040 "}, {0.51, "197041 "}}) {
    qd_EffectHelper::PlayShaking(&scene, nullptr, true, false, 4, seconds);
    EXPECT_EQ(heard(), ids) << seconds;
  }
  qd_EffectHelper::PlayShaking(&scene, nullptr, false, false, 4, 1);
  EXPECT_EQ(heard(), "");
}

TEST_F(BattleSounds, AModelsSignalsLoadWhatTheyWillPlay) {
  const auto doll = kv_MakeEntity<Doll>();
  doll->Load(model("talker.bin.xml", [](kv_ModelFile& file) {
    // Only the signals set below remain, so the count of effects is exact: 9001 from the effect
    // signal, 9003 and 9005 from the missile.
    for (kv_ModelFile::Action& action : file.actions) action.signals.clear();
    kv_Signal_Missile missile;
    missile.m_doing_effect = 9003, missile.m_ending_effect = 9005;
    actionOf(file, IDLE).signals = {{kv_eDIR::ALL, 0, false, kv_Signal_PlayVoice{65537}}};
    actionOf(file, MOVE).signals = {{kv_eDIR::RIGHTDOWN, 0, false, kv_Signal_PlayShaking()},
                                    {kv_eDIR::ALL, 0, false, kv_Signal_PlayEffect{.effect = 9001}},
                                    {kv_eDIR::ALL, 0, false, kv_Signal_DamageEvent{missile}}};
  }));
  settle();
  // Preloading looks beyond what is being played: the doll idles, yet the effects and shakes of
  // MOVE are loaded, even for a signal with a single direction.
  qd_ResourceHelper::RegistCaching_Signals(*doll, doll->Model());
  EXPECT_TRUE(isLoaded("call_4") && isLoaded("shake_short") && isLoaded("shake_long"));
  EXPECT_EQ(kv_EffectMgr::INST->LengthResource(), 3);
  // The voice is at time 0 of IDLE, so one short update reaches it.
  doll->Update(0.02);
  EXPECT_EQ(heard(), "65537 ");
  doll->dispose();
}

TEST_F(BattleSounds, OnlyAMissionLoadsTheHits) {
  kv_EffectMgr& effects = *kv_EffectMgr::INST;
  effects.RegistCaching_FromScope(UIInstanceScope::HOMETOWN);
  EXPECT_EQ(effects.LengthResource(), 0);
  effects.RegistCaching_FromScope(UIInstanceScope::METROPOLIS);
  EXPECT_EQ(effects.LengthResource(), 2);
  EXPECT_FALSE(isLoaded("hit"));
  effects.RegistCaching_FromScope(UIInstanceScope::MISSION);
  EXPECT_GE(effects.LengthResource(), 6 + 2 * 8);  // with a normal and a critical hit of each element
  EXPECT_TRUE(isLoaded("hit") && isLoaded("splash") && isLoaded("miss"));
}

}  // namespace
