/*
 * Turns the running scene into a stage, a figure into its act, and the act into bubbles and
 * voices. A figure's situations are collected under the stage when it is placed; a later call
 * names one of them, and the manager finds its bubble while the voice is started from here. These
 * functions keep no state, which lies with the manager. A situation must be collected before it is
 * named, or there is no bubble to show.
 */
#include "game/actors/bubbles/speech_bubble_helper.h"

#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/text_l10n.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/net_fellow.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/multiplayer/partners.h"
#include "game/scenes/place.h"
#include "world/actors/act_helper.h"

using Type = ESpeechBubbleType;

namespace qd_SpeechBubbleHelper {
namespace {

// No row gives 0, which means no act: collecting stops there.
template <class Row>
int actOf(const Row* row) {
  return row ? int(row->m_cidActCID) : 0;
}

// Also of those that stand in for users.
const kv_FellowNPCInfoType* fellowRowOf(const kv_FsmEntity* entity) {
  // A null entity passes through all three casts and ends as null, which PlayFellowActVoice()
  // relies on.
  if (const auto* const fellow = dynamic_cast<const Net_Fellow*>(entity)) return fellow->Info();
  if (const auto* const own = dynamic_cast<const Net_Player_Partner*>(entity)) return own->FellowInfo();
  const auto* const partner = dynamic_cast<const Net_User_Partner*>(entity);
  return partner ? partner->FellowInfo() : nullptr;
}

// Whom that stage lets speak by situations; 0 for all others.
int actOf(const kv_FsmEntity& entity, int stage) {
  if (stage != Type::STAGE_MISSION) {
    const auto* const npc = dynamic_cast<const kv_INpc*>(&entity);
    const bool livesAtHome = dynamic_cast<const kv_IHomeTownActor*>(&entity) != nullptr;
    // Both sides must agree, so a kv_IHomeTownActor has an act in the home town only and any other
    // NPC in the metropolis only. Such an actor asked for STAGE_METROPOLIS compares true with
    // false and gives 0.
    return npc && livesAtHome == (stage == Type::STAGE_HOMETOWN) ? actOf(npc->NpcInfo()) : 0;
  }
  if (const auto* const monster = dynamic_cast<const Net_Monster*>(&entity)) return actOf(monster->Info());
  return actOf(fellowRowOf(&entity));
}

bool hasFreeTexts(int stage) { return stage == Type::STAGE_METROPOLIS || stage == Type::STAGE_MISSION; }

}  // namespace

int stageOf(const kv_IRunningScene* scene) {
  const auto* const place = dynamic_cast<const GamePlace*>(scene);
  switch (place ? place->kind() : GamePlace::OTHER) {
    case GamePlace::HOME_TOWN:
      return Type::STAGE_HOMETOWN;
    case GamePlace::METROPOLIS:
      return Type::STAGE_METROPOLIS;
    case GamePlace::MISSION:
      return Type::STAGE_MISSION;
    default:
      return Type::NONE;
  }
}

void CurrentStageSpeechBubbleDataCollect(kv_IRunningScene& scene, kv_FsmEntity* entity) {
  const int stage = stageOf(&scene);
  if (!entity || stage == Type::NONE) return;
  kv_SpeechBubbleMgr& manager = kv_SpeechBubbleMgr::INST();
  // Set even for a figure without an act, because situations and waits are looked up only among
  // the entries of the current stage.
  manager.setCurrentStage(stage);
  const int act = actOf(*entity, stage);
  if (act == 0) return;
  const auto situations = qd_ActHelper::GetSituationList(act);
  if (!situations) return;
  for (const kv_ActSituationType* situation : *situations) {
    const auto& bubbles = situation->m_ActNoneCondition.m_vecActBubbleResource_nc;
    if (!bubbles.empty())
      manager.CurrentStageSpeechBubbleDataInsertElement(stage, *entity, situation->m_cidActSituationCID, bubbles[0]);
  }
}

void CurrentStageSpeechBubbleDataDelete(kv_IRunningScene& scene) {
  if (const int stage = stageOf(&scene); stage != Type::NONE)
    kv_SpeechBubbleMgr::INST().CurrentStageSpeechBubbleBindingNpcDataDelete(stage);
}

void DispatchEventSpeechBubbleDrawSituation(kv_IRunningScene& scene, kv_FsmEntity* entity, int situation) {
  const int stage = stageOf(&scene);
  if (stage == Type::NONE) return;
  // The voice below does not wait for the manager's answer, so it can sound though no bubble
  // shows. In a mission a monster can get a bubble this way but no voice, since it has no fellow
  // row.
  kv_SpeechBubbleMgr::INST().dispatchEventWith(kv_EventType_SpeechBubble::SPEECHBUBBLE_SITUATION, entity, situation);
  if (stage == Type::STAGE_MISSION) PlayFellowActVoice(entity, situation);
  else PlayNPCActVoice(dynamic_cast<kv_INpc*>(entity), situation);
}

void PlayTextTID_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, int textId, int bubbleType) {
  if (hasFreeTexts(stageOf(&scene))) kv_SpeechBubbleMgr::INST().DrawSpeechBubbleTextTID(entity, textId, bubbleType);
}

void PlayStrMessage_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, std::string_view text) {
  if (hasFreeTexts(stageOf(&scene))) kv_SpeechBubbleMgr::INST().DarwSpeechBubbleChattingMsg(entity, text);
}

void PlayStoreNpcMessage_SpeechBubbleUI(int actCid, int situationCid, kv_Point position) {
  kv_SpeechBubbleMgr& manager = kv_SpeechBubbleMgr::INST();
  const auto situations = qd_ActHelper::GetSituationList(actCid);
  if (!situations) return;
  for (const kv_ActSituationType* situation : *situations) {
    if (situation->m_cidActSituationCID != situationCid) continue;
    for (const auto& bubble : situation->m_ActNoneCondition.m_vecActBubbleResource_nc) {
      // Skipped before the cast to unsigned, which would turn -1 into 4294967295.
      if (bubble.m_nTextID <= 0) continue;
      // Each bubble with a text ends the one before, so of several the last stays, while the voice
      // is started once for each.
      manager.StopStoreSpeechBubbleUI();
      manager.PlayStoreNpcSpeechBubbleMessage(position, kv_TextL10N::INST().Get(std::uint32_t(bubble.m_nTextID)));
      qd_ActHelper::PlayVoiceBySituation(actCid, situationCid);
    }
  }
}

void StopStoreSpeechBubbleUI() {
  if (auto* const manager = kv_SpeechBubbleMgr::find()) manager->StopStoreSpeechBubbleUI();
}

void silenceTown(bool isSilent) {
  // INST() would dereference null once the manager is disposed, hence find().
  if (auto* const manager = kv_SpeechBubbleMgr::find()) manager->setStop(isSilent);
}

void PlayNPCActVoice(const kv_INpc* npc, int situation) {
  if (npc && npc->NpcInfo()) qd_ActHelper::PlayVoiceBySituation(npc->NpcInfo()->m_cidActCID, situation);
}

void PlayFellowActVoice(const kv_FsmEntity* fellow, int situation) {
  if (const auto* const row = fellowRowOf(fellow)) qd_ActHelper::PlayVoiceBySituation(row->m_cidActCID, situation);
}

}  // namespace qd_SpeechBubbleHelper
