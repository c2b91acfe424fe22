/*
 * Decides which figure gets which bubble screen, and when. Entries by stage hold what a figure can
 * say in each situation; pools by kind hold the screens. Situation events, given texts and, in the
 * towns, nearness to the player all end in the same speak(), which picks a screen and counts the
 * starts. The screens report back to lower that count and to start a figure's wait. The pools must
 * be filled before a figure can speak, and the stage set before a situation is looked up.
 */
#include "game/actors/bubbles/speech_bubble_mgr.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/bubbles/speech_bubble_screen.h"
#include "game/actors/bubbles/store_bubble_screen.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"

using Type = ESpeechBubbleType;
using Vars = kv_ConstVars;

namespace {

constexpr double NEAR = 600;  // from the player, in units of the map

}  // namespace

// --- Start and end ---

kv_SpeechBubbleMgr::kv_SpeechBubbleMgr() {
  s_inst = this;
  // The subscript alone makes an empty pool for each of the three kinds. Nothing else adds one, so
  // a text of another kind finds no pool and is dropped.
  for (const int type : {Type::NORMAL, Type::THINK, Type::SHOUT}) m_mapStackSpeechBubbleUI[type];
  const auto screen = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(
      Vars::SPEECHBUBBLESOTRE_RES_UI, makeScreen<SpeechBubble_StroeUI>, UILayerGroup::TOP);
  if (!screen->IsGone()) m_storeSpeechBubbleUI = static_cast<SpeechBubble_StroeUI*>(screen.get());
  addEventListener<&kv_SpeechBubbleMgr::onSituation>(kv_EventType_SpeechBubble::SPEECHBUBBLE_SITUATION, this);
}

kv_SpeechBubbleMgr::~kv_SpeechBubbleMgr() = default;

// The screens of the figures stay with the UI manager.
void kv_SpeechBubbleMgr::dispose() {
  m_mapStackSpeechBubbleUI.clear();
  m_mapSpeechBubbleInfo.clear();
  if (m_storeSpeechBubbleUI) kv_UIMgr::INST->Destroy(m_storeSpeechBubbleUI.get());
  m_storeSpeechBubbleUI = nullptr;
  kv_EventDispatcher::dispose();
  if (s_inst.get() == this) s_inst = nullptr;
}

// Tops up each pool to the limit, so a second call adds nothing to full ones. The first screen
// that fails ends the whole run; a pool left empty makes speak() return false.
void kv_SpeechBubbleMgr::CreateSpeechBubbleUITypePool() {
  for (auto& [type, pool] : m_mapStackSpeechBubbleUI)
    while (int(pool.screens.size()) < Vars::SPEECHBUBBLETYPE_SPEECHBUBBLETYPE_MAX) {
      const auto screen = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(
          Vars::SPEECHBUBBLE_RES_UI, makeScreen<SpeechBubble_UI>, UILayerGroup::BOTTOM);
      if (screen->IsGone()) return;  // without its document
      pool.screens.push_back(static_cast<SpeechBubble_UI*>(screen.get()));
      pool.screens.back()->setSpeechBubbleType(type);
    }
}

// --- Who can say what ---

kv_SpeechBubbleMgr::SpeechBubbleUIAttachEntity::SpeechBubbleUIAttachEntity(kv_FsmEntity& entity)
    : m_entity(&entity), cid(entity.CID()), id(entity.ID()) {}

const kv_ActBubbleResInfoType* kv_SpeechBubbleMgr::Entry::GetSituationSpeechBubbleInfo(int situation) const {
  const auto found = m_mapSpeechBubbleDrawConditions.find(situation);
  return found == m_mapSpeechBubbleDrawConditions.end() ? nullptr : found->second;
}

void kv_SpeechBubbleMgr::CurrentStageSpeechBubbleDataInsertElement(int stage, kv_FsmEntity& entity, int situation,
                                                                   const kv_ActBubbleResInfoType& bubble) {
  m_currentStageType = stage;
  std::vector<Entry>& entries = m_mapSpeechBubbleInfo[stage];
  // A known content id with another id or object starts its entry afresh, without the earlier
  // situations and wait. If id 100 of cid 7 is listed and id 101 of cid 7 comes, one entry remains
  // for cid 7, now bound to 101.
  auto entry = std::ranges::find(entries, entity.CID(), &Entry::cid);
  if (entry == entries.end()) entry = entries.insert(entry, Entry(entity));
  else if (entry->id != entity.ID() || !entry->m_entity.refersTo(&entity)) *entry = Entry(entity);
  // Only the address is stored, so the bubble must outlive the entry.
  entry->m_mapSpeechBubbleDrawConditions.try_emplace(situation, &bubble);
}

void kv_SpeechBubbleMgr::CurrentStageSpeechBubbleBindingNpcDataDelete(int stage) {
  m_mapSpeechBubbleInfo[stage].clear();
  resetScreens();
}

void kv_SpeechBubbleMgr::SetEntityDrawImpossibleSpeechBubble(const kv_FsmEntity& entity, bool startsCoolTime) {
  for (Entry& entry : m_mapSpeechBubbleInfo[m_currentStageType])
    if (entry.m_entity.refersTo(&entity)) entry.m_bCheckDrawCooltime = startsCoolTime;
}

// --- Speaking ---

// One that has been given a text is taken, though it shows it only later.
SpeechBubble_UI* kv_SpeechBubbleMgr::screenOf(const Pool& pool, const kv_FsmEntity* entity) {
  const auto speaks = [=](const auto& screen) { return screen->isTaken() && screen->attachEntity().get() == entity; };
  const auto found = std::ranges::find_if(pool.screens, speaks);
  return found == pool.screens.end() ? nullptr : found->get();
}

SpeechBubble_UI* kv_SpeechBubbleMgr::freeScreen(const Pool& pool) {
  const auto found = std::ranges::find(pool.screens, false, &SpeechBubble_UI::isTaken);
  return found == pool.screens.end() ? nullptr : found->get();
}

bool kv_SpeechBubbleMgr::isSpeaking(const kv_FsmEntity& entity) const {
  return std::ranges::any_of(m_mapStackSpeechBubbleUI,
                             [&](const auto& pool) { return screenOf(pool.second, &entity) != nullptr; });
}

// Picks the screen on which the figure already speaks, else a free one, else the first of the
// pool, whose speaker is cut off. The early returns keep front() away from an empty pool.
bool kv_SpeechBubbleMgr::speak(kv_FsmEntity* entity, std::string_view text, int type, bool isChat) {
  const auto found = m_mapStackSpeechBubbleUI.find(type);
  if (found == m_mapStackSpeechBubbleUI.end() || found->second.screens.empty()) return false;
  if (!entity || text.empty()) return false;
  Pool& pool = found->second;
  SpeechBubble_UI* screen = screenOf(pool, entity);
  const bool isRestart = screen != nullptr;
  if (!screen) screen = freeScreen(pool);
  if (!screen) screen = pool.screens.front().get();
  if (screen->isTaken()) screen->Init();
  if (pool.starts >= Vars::SPEECHBUBBLETYPE_SPEECH_BUBBLE_UI_TYPE_MAX) return false;
  screen->speak(*entity, text, isChat);
  // A figure that already had a screen of this kind is not counted again. OffSpeechBubbleUIType()
  // takes a start off.
  if (!isRestart) ++pool.starts;
  return true;
}

void kv_SpeechBubbleMgr::DrawSpeechBubbleTextTID(kv_FsmEntity* entity, int textId, int type) {
  speak(entity, kv_TextL10N::INST().Get(std::uint32_t(textId)), type, false);
}

void kv_SpeechBubbleMgr::DarwSpeechBubbleChattingMsg(kv_FsmEntity* entity, std::string_view text, int type) {
  speak(entity, text, type, true);
}

bool kv_SpeechBubbleMgr::speak(kv_FsmEntity& entity, const Entry& entry, int situation, bool mayTakeOver) {
  const kv_ActBubbleResInfoType* const bubble = entry.GetSituationSpeechBubbleInfo(situation);
  if (!bubble) return false;
  const auto pool = m_mapStackSpeechBubbleUI.find(bubble->m_eUIType);
  if (pool == m_mapStackSpeechBubbleUI.end() || pool->second.screens.empty()) return false;
  // A situation does not interrupt a figure that already speaks in this kind, whereas a text given
  // directly does. With mayTakeOver a full pool is no obstacle: the speak() below then takes its
  // first screen.
  if (screenOf(pool->second, &entity) || !(mayTakeOver || freeScreen(pool->second))) return false;
  return speak(&entity, kv_TextL10N::INST().Get(std::uint32_t(bubble->m_nTextID)), bubble->m_eUIType, false);
}

// All of a kind say the same, and share the entry of the one that came last.
void kv_SpeechBubbleMgr::onSituation(const kv_Weak<kv_FsmEntity>& entity, int situation) {
  const auto speaker = entity.lock();
  if (!speaker) return;
  const std::vector<Entry>& entries = m_mapSpeechBubbleInfo[m_currentStageType];
  const auto entry = std::ranges::find(entries, speaker->CID(), &Entry::cid);
  if (entry != entries.end()) speak(*speaker, *entry, situation, true);
}

void kv_SpeechBubbleMgr::PlayStoreNpcSpeechBubbleMessage(kv_Point position, std::string_view text) {
  if (m_storeSpeechBubbleUI) m_storeSpeechBubbleUI->playStoreNpcMessage(position, text);
}

void kv_SpeechBubbleMgr::StopStoreSpeechBubbleUI() {
  if (m_storeSpeechBubbleUI) m_storeSpeechBubbleUI->Init();
}

// Stopping also clears the waits, and none is counted until the stop is lifted, as Update()
// returns early. Situations and given texts do not ask for m_bStop.
void kv_SpeechBubbleMgr::setStop(bool stop) {
  m_bStop = stop;
  if (stop)
    for (Entry& entry : m_mapSpeechBubbleInfo[m_currentStageType]) entry.Init();
  resetScreens();
}

void kv_SpeechBubbleMgr::resetScreens() {
  for (const auto& [type, pool] : m_mapStackSpeechBubbleUI)
    for (const auto& screen : pool.screens) screen->Init();
}

void kv_SpeechBubbleMgr::OffSpeechBubbleUIType(int type) {
  const auto pool = m_mapStackSpeechBubbleUI.find(type);
  // Held at 0, since a count of -1 would let one start more than the limit through.
  if (pool != m_mapStackSpeechBubbleUI.end()) pool->second.starts = std::max(0, pool->second.starts - 1);
}

// --- The frame ---

void kv_SpeechBubbleMgr::Update(double elapsed) {
  if (m_bStop) return;
  // Cooling comes first, so that a figure whose wait ends in this frame can speak in the same one.
  coolDown(elapsed);
  if (const int stage = qd_SpeechBubbleHelper::stageOf(kv_RunningScene());
      stage == Type::STAGE_HOMETOWN || stage == Type::STAGE_METROPOLIS)
    checkArea(stage);
}

void kv_SpeechBubbleMgr::coolDown(double elapsed) {
  for (Entry& entry : m_mapSpeechBubbleInfo[m_currentStageType]) {
    if (!entry.m_bCheckDrawCooltime) continue;
    entry.m_ndrawCoolTime += elapsed;
    // With a limit of 10, say, and frames of 0.5 the wait ends on the twentieth frame. Init()
    // clears flag and sum together, so the next wait counts from 0.
    if (entry.m_ndrawCoolTime >= Vars::SPEECHBUBBLETYPE_SPEECHBUBBLEUI_DRAW_COOLTIME) entry.Init();
  }
}

// Those for whom no screen is free wait. If they took one over, two groups of neighbours would cut each other short in
// every frame.
void kv_SpeechBubbleMgr::checkArea(int stage) {
  // The scene needs no null check here: Update() calls this only for a town, and stageOf() gives
  // NONE for a null scene.
  const kv_CoreEntity* const player = kv_RunningScene()->Player();
  const kv_EntityFactory* const registry = kv_EntityFactory::Running();
  if (!player || !registry) return;
  for (const Entry& entry : m_mapSpeechBubbleInfo[stage]) {
    const auto entity = entry.m_entity.lock();
    if (!entity || entry.m_bCheckDrawCooltime || !registry->IsExist_Viewport(*entity)) continue;
    // Exactly NEAR still counts: 360 and 480 along two axes make 600 and pass, 400 and 480 make
    // about 625 and do not. isSpeaking() asks the pools of all kinds, while speak() looks only
    // into that of the bubble.
    if ((player->CurPos() - entity->CurPos()).length() > NEAR || isSpeaking(*entity)) continue;
    const auto* const npc = dynamic_cast<const kv_INpc*>(entity.get());
    const int situation = npc ? npc->greeting() : 0;
    // The voice depends on the result, or it would start again in each frame that the figure is
    // near but gets no bubble.
    if (speak(*entity, entry, situation, false)) qd_SpeechBubbleHelper::PlayNPCActVoice(npc, situation);
  }
}
