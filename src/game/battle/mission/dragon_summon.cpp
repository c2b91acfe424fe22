/*
 * Plays the scene of a dragon being summoned and sets up its runes on the gauge.
 * SetSummonDragonInfo stores the dragon's id, which the later steps read, so it has to come before
 * SummonDragonEFFECT. That one darkens the view through an overlay; callbacks then lead to voice
 * and effect, to the fade back and to the report to the server. The waiting steps hold the overlay
 * weakly, and if it has gone the chain ends there.
 */
#include "game/battle/mission/dragon_summon.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/dragon_tables.h"
#include "engine/core_engine.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/net_player.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/step_mission_play.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/network_util.h"
#include "sound/ducking.h"
#include "sound/effect_players.h"
#include "ui/ui_mgr.h"

namespace {

// Equal in value but unrelated: one is compared with the rune states, the other is sent in the
// request.
constexpr int RUNE_IS_LIT = 2, SCENE_HAS_PLAYED = 2;
constexpr double FADE_IN_SECONDS = 1, FADE_BACK_SECONDS = 0.5;

// By SummonDragonCID.
int voiceOf(int summonDragonCid) {
  constexpr int UNKNOWN_DRAGON = 5;
  // The id is the index, and place 0 is a filler: id 2 gives 75641, while 0, a negative id or 6
  // and above give UNKNOWN_DRAGON.
  constexpr std::array VOICES{UNKNOWN_DRAGON, 75639, 75641, 75640, 75638, 75637};
  return summonDragonCid > 0 && std::size_t(summonDragonCid) < VOICES.size() ? VOICES[std::size_t(summonDragonCid)]
                                                                             : UNKNOWN_DRAGON;
}

void playVoiceOf(int summonDragonCid) {
  const int voice = kv_PlayerSe::Play(voiceOf(summonDragonCid));
  kv_SoundCategoryDuckingManager* const voices = kv_SoundDuckingManager::INST_VOICE;
  // Ducking gets the id that Play() returned for this playback, not the number from the table.
  if (voices && voices->IsDucking()) voices->SetActiveId(voice);
}

void showRunes(FeverGaugeReceiver& gauge, const kv_SummonDragonInfoType& dragon, const std::array<int, 3>& states) {
  // Needs at least three entries, one for each state. All three get their empty picture first,
  // then the lit ones are filled.
  const auto& runes = dragon.m_vecRuneList;
  gauge.ViewRealDragonRune(true);
  gauge.SetInitRuneNumber(runes[0].m_nRune_Res_Empty, runes[1].m_nRune_Res_Empty, runes[2].m_nRune_Res_Empty);
  for (std::size_t i = 0; i < states.size(); ++i)
    if (states[i] == RUNE_IS_LIT)
      gauge.SetRuneOn(int(i), runes[i].m_nRune_Res_Fill, runes[i].m_nRune_Effect_Begin, runes[i].m_nRune_Effect_Idle);
}

}  // namespace

// The gauge may still be on its way, and the dragon another by then.
void DragonSummon::SetSummonDragonInfo(int summonDragonCid, int runeA, int runeB, int runeC) {
  // Stored even without a UI manager, because voice and effect look the dragon up by it later.
  m_summonDragonCID = summonDragonCid;
  if (!kv_UIMgr::INST) return;
  // The rune states are copied into the callback, which may run after this call has returned,
  // while the dragon's id is read from the member at that time.
  const auto show = [this, states = std::array{runeA, runeB, runeC}](int, kv_CoreLayerUI* layer) {
    auto* const gauge = dynamic_cast<FeverGaugeReceiver*>(layer);
    if (!gauge) return;
    if (const auto* const dragon = kv_DataFactory::SummonDragonInfo().Get(m_summonDragonCID))
      showRunes(*gauge, *dragon, states);
    else gauge->ViewRealDragonRune(false);
  };
  kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::MissionLPBar, {&m_scene, show});
}

void DragonSummon::SummonDragonEFFECT() {
  if (m_scene.hasEnded()) return;  // it would cover the results
  if (auto* const gauge = kv_AwakeScreen<FeverGaugeReceiver>(UIFileCID::MissionLPBar)) {
    gauge->ViewRealDragonRune(false);
    gauge->UnViewRuneReady();
  }
  // Lets reportScene send its request; it is cleared there, so one scene gives one report at most.
  m_isScenePlaying = true;
  const auto overlay = kv_Make<Step_BattleEffect>();
  kv_EngineINST->Enter(overlay);
  overlay->PlayFading(m_scene.player(), {}, FADE_IN_SECONDS, kv_ConstVars::MISIONPLAY_INTENSITY_DARKNESS,
                      {&m_scene,
                       [this, overlay = kv_Weak(overlay.get())] {
                         if (const auto held = overlay.lock()) playSummonedDragon(*held);
                       }},
                      false, int(kv_ConstVars::MISSIONPLAY_TIME_FADEIN));
}

// Without an effect there is no end to wait for.
void DragonSummon::playSummonedDragon(Step_BattleEffect& overlay) {
  // The voice comes before the table lookup, so it is heard even when the dragon has no effect to
  // show.
  playVoiceOf(m_summonDragonCID);
  const auto* const dragon = kv_DataFactory::SummonDragonInfo().Get(m_summonDragonCID);
  if (!dragon || dragon->m_nResEffect == 0) return endSummoning(overlay);
  overlay.PlayEffect_impl(dragon->m_nResEffect, {&m_scene, [this, overlay = kv_Weak(&overlay)] {
                                                   if (const auto held = overlay.lock()) endSummoning(*held);
                                                 }});
}

void DragonSummon::endSummoning(Step_BattleEffect& overlay) {
  // Brightens the view again, and the overlay leaves the engine when the fade is over.
  overlay.PlayFading(m_scene.player(), {}, FADE_BACK_SECONDS, 0,
                     {&overlay, [&overlay] { kv_EngineINST->Leave(&overlay); }}, false,
                     int(kv_ConstVars::MISSIONPLAY_TIME_FADEOUT));
  // Sent as the fade back starts, without waiting for its end.
  reportScene();
}

void DragonSummon::reportScene() {
  Net_Player* const player = m_scene.player();
  // The flag is cleared by the first check, even if there turns out to be no player or no
  // summoning to report.
  if (!std::exchange(m_isScenePlaying, false) || !player || !player->DoSummonDragon()) return;
  kv_NetworkUtil::CurrentSocket().Send(CPacket_SUMMON_DRAGON_REQ{SCENE_HAS_PLAYED});
  // Cleared once the request is out, so the same summoning is not reported again.
  player->setDoSummonDragon(false);
}
