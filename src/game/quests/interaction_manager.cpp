/*
 * Keeps, for each NPC, the interactions that the player has not finished, picks the one on offer
 * and carries out what a played one leads to. SetInteractionInfo() fills the lists, bind()
 * refreshes an offer, and GetCurNpcInteractionInfo() makes it the current one.
 * PlayInteractionNextAction() then stores the follow-up, which finish() runs: at once for a
 * repeating row, otherwise on the server's answer. The finished ids lie in the quest manager,
 * where the opening conditions read them too. Rows are kept as pointers into the data table, so
 * they must stay valid as long as the manager uses them.
 */
#include "game/quests/interaction_manager.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/quest_tables.h"
#include "engine/core_engine.h"
#include "game/quests/interaction_conditions.h"
#include "game/quests/interaction_popups.h"
#include "game/quests/quest_icons.h"
#include "game/scenes/place.h"
#include "game/scenes/place_hooks.h"
#include "game/scenes/popup_helper.h"
#include "game/story/portrait_manager.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_events.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/popup_manager.h"
#include "ui/screens/state_monitor.h"
#include "ui/ui_mgr.h"

using Action = InteractionNextActionType;
using Self = InteractionMgr;

namespace {

// The reference lives on the heap and is not deleted, so no static destructor takes the manager
// down at exit.
kv_Ref<InteractionMgr>& instance = *new kv_Ref<InteractionMgr>;

bool isAtHome() { return GamePlace::here() == GamePlace::HOME_TOWN; }

int _getInteractionMark(int mark) {
  using V = kv_ConstVars;
  switch (mark) {
    case InteractionMarkType::Reward:
      return V::INTERACTIONMGR_ICON_REWARD;
    case InteractionMarkType::Favorite:
      return V::INTERACTIONMGR_ICON_FAVORITE;
    case InteractionMarkType::Progress:
      return V::INTERACTIONMGR_ICON_PROGRESS;
    case InteractionMarkType::Talk:
      return V::INTERACTIONMGR_ICON_TALK;
    default:
      return -1;
  }
}

// One that has something to say without a mark has the index -1, and one that has nothing 0.
void markNpc(int npcCid, const kv_NPCInteractionInfoType* offered) {
  PlaceHooks::INST().markNpc(npcCid, offered ? _getInteractionMark(offered->m_eInteraction_Icon) : 0);
}

// The higher rank comes first, and the lower id among equals: rank 5 with id 20 goes before rank 3
// with id 10, but after rank 5 with id 10.
bool comesBefore(const kv_NPCInteractionInfoType* a, const kv_NPCInteractionInfoType* b) {
  if (a->m_nInitiative_Rank != b->m_nInitiative_Rank) return a->m_nInitiative_Rank > b->m_nInitiative_Rank;
  return a->m_cidKey < b->m_cidKey;
}

// The table names the quest either by number or by name. Only a target made wholly of digits is
// read as a number; an empty one or one with a sign goes to the name lookup.
int questOf(const kv_NPCInteractionInfoType& row) {
  const std::string& target = row.m_NextAction.m_Target;
  const bool isNumber = !target.empty() && std::ranges::all_of(target, [](char c) { return c >= '0' && c <= '9'; });
  return isNumber ? kv_ToInt(kv_TextNumber(target)) : QuestCID::names().value(target);
}

// The server opens the quest after its answer, unless the player has it already, or has had it.
bool isYetToOpen(int quest) {
  const kv_Quest* const held = kv_UserDB::QuestManager().GetQuest(quest);
  // A completed quest that repeats counts as yet to open, so its old record is not taken for the
  // new round.
  return !held || (held->Status() == QuestStatusType::Complete && held->QuestInfo()->m_Quest_Repeat);
}

bool isTownsQuestRunning() {
  return std::ranges::any_of(kv_UserDB::QuestManager().GetStartQuestMap(), [](int quest) {
    const auto* const row = kv_DataFactory::Quest().Get(quest);
    return row && row->m_eType == QuestType::Hometown;
  });
}

void OnEndCurrentInteraction(int interactionCid) {
  kv_UserDB::InformationModel().DispatchEventNow(kv_EventType_Information::NPC_INTERACTION, interactionCid);
}

}  // namespace

// --- Its life ---

InteractionMgr& InteractionMgr::INST() {
  if (!instance) instance = kv_Make<InteractionMgr>();
  return *instance;
}

void InteractionMgr::reset() {
  // The pointer is emptied before dispose() runs, so INST() cannot hand out a manager that is
  // being taken down, while the local reference keeps it alive until then.
  if (const auto last = std::exchange(instance, nullptr)) last->dispose();
}

InteractionMgr::InteractionMgr() {
  using DB = kv_UserDB;
  DB::AddEventListener<&Self::onDeactiveUIPostInteraction>(kv_EventType_UIEventMonitor::UI_DEACTIVATE, this);
  // Each of these four events can fulfil a condition of some row, so the offers are bound anew
  // after it.
  DB::AddEventListener<&Self::BindInteraction>(kv_EventType_Quest::COMPLETE_QUEST, this);
  DB::AddEventListener<&Self::BindInteraction>(kv_EventType_UserStatus::LEVEL_UP, this);
  DB::AddEventListener<&Self::BindInteraction>(kv_EventType_Mission::END_MISSION, this);
  DB::AddEventListener<&Self::BindInteraction>(kv_EventType_Achievement::COMPLETE, this);
}

void InteractionMgr::dispose() {
  // The pending report holds a callback into this object, and the stored follow-up may hold one
  // too, so both go before the base is disposed of.
  m_report.clear();
  m_fncCompleteInteractionAfterEvt = nullptr;
  m_npcs.clear();
  kv_IBase::dispose();  // nobody calls it any more
}

// --- What they offer ---

void InteractionMgr::SetInteractionInfo(std::span<const CNPCInteractionData> finished) {
  kv_UserDB::QuestManager().finishedInteractions.clear();
  for (const CNPCInteractionData& interaction : finished)
    kv_UserDB::QuestManager().finishedInteractions.insert(interaction.m_InteractionCID);
  // The lists are emptied but the NPCs stay in the map, so that one with nothing left is still
  // found by bind() and loses its mark.
  for (auto& [cid, npc] : m_npcs) npc.left.clear();
  const auto& rows = kv_DataFactory::NpcInterractiveInfo();
  for (const int cid : rows.Keys())
    if (!IsCompleteInteraction(cid)) m_npcs[rows.Get(cid)->m_cidNPC].left.push_back(rows.Get(cid));
  for (auto& [cid, npc] : m_npcs) {
    std::ranges::sort(npc.left, comesBefore);
    // An offer outlives the new list only if its row is still left. Rows are compared by address,
    // which relies on the table giving the same pointer for a row each time.
    if (std::ranges::find(npc.left, npc.offered) == npc.left.end()) npc.offered = nullptr;
  }
  BindInteraction();
  kv_UserDB::GameEventModel().UpdateNpcInteraction();
}

// Only residents and the NPCs of running visits are bound; the others keep their offer and mark
// untouched until they are among these.
void InteractionMgr::BindInteraction() {
  std::vector<const CHometownNPCData*> residents;
  kv_UserDB::HometownModel().GetNpcDataRefList(residents);
  for (const CHometownNPCData* const resident : residents) bind(resident->m_NPCCID);
  for (const CGameEventData* const visit : kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::NPC))
    bind(visit->m_EventCID);
}

void InteractionMgr::bind(int npcCID) {
  const auto found = m_npcs.find(npcCID);
  if (found == m_npcs.end()) return;
  Npc& npc = found->second;
  // An offer that still stands is kept, even if a row of higher rank has opened since. A search
  // takes place only when there is none or its matter is closed.
  if (!npc.offered || InteractionConditions::isClosed(*npc.offered)) npc.offered = findOpen(npc);
  markNpc(npcCID, npc.offered);
}

// From where the last search has ended, around the list once.
const InteractionMgr::Row* InteractionMgr::findOpen(Npc& npc) {
  std::vector<const Row*> rows = npc.left;
  // Closed rows go first, so the index in npc.next counts within this shorter list and not within
  // npc.left. As the list may shrink between two searches, the index is checked against its size
  // below.
  std::erase_if(rows, [](const Row* row) { return InteractionConditions::isClosed(*row); });
  const int count = int(rows.size());
  if (count == 0) return nullptr;
  const int first = npc.next >= 0 && npc.next < count ? npc.next : 0;
  for (int tried = 0; tried < count; ++tried) {
    // With three rows and next at 1, the order is 1, 2, 0. If row 2 is open, next stays at 2.
    npc.next = (first + tried) % count;
    const Row* const row = rows[std::size_t(npc.next)];
    if (InteractionConditions::isOpen(*row)) return row;
  }
  // With no row open, next lies one past the end, which the range check turns into 0 for the
  // following search.
  npc.next = count;
  return nullptr;
}

void InteractionMgr::BindSpecificNpcInteraction(int npcCID) {
  if (const auto found = m_npcs.find(npcCID); found != m_npcs.end()) {
    found->second.offered = nullptr;
    // Without this step the search would begin at the row just dropped and offer it again. With
    // three rows and next at 0 it now tries 1, 2 and then 0, so the same row returns only if no
    // other is open.
    ++found->second.next;
  }
  BindInteraction();
}

void InteractionMgr::UpdateInteraction(int interactionUpdateType) {
  if (interactionUpdateType >= 0 && interactionUpdateType < EInteractionUpdateType::MAX) BindInteraction();
}

bool InteractionMgr::IsCompleteInteraction(int interactionCID) {
  return kv_UserDB::QuestManager().finishedInteractions.contains(interactionCID);
}

int InteractionMgr::offeredBy(int npcCID) const {
  const auto found = m_npcs.find(npcCID);
  return found != m_npcs.end() && found->second.offered ? int(found->second.offered->m_cidKey) : NONE;
}

// Whoever comes home has left what was going on.
void InteractionMgr::Send_InteractionComplete_Info() {
  // All that waits is dropped before the new list is asked for. A completion that arrives later is
  // still recorded as finished, but with no report under way it no longer leads to a window.
  m_report.clear();
  kv_UserDB::QuestManager().SetInteractionNextActionEvent();
  InteractionCompleteAfterEvt(false);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_NPC_INTERACTION_INFO_REQ{});
  if (PortraitMgr::INST && kv_EngineINST->IsExist(PortraitMgr::INST)) PortraitMgr::INST->TryToLeave();
}

// --- The conversation ---

// One that was broken off may be played again. Whoever begins another waits for no answer to the one before.
int InteractionMgr::GetCurNpcInteractionInfo(int npcCID) {
  const auto found = m_npcs.find(npcCID);
  if (found == m_npcs.end()) return NONE;
  // Binding first makes sure that an offer whose matter was closed meanwhile is replaced before it
  // is played.
  bind(npcCID);
  if (!found->second.offered) return NONE;
  if (PortraitMgr::INST && !PortraitMgr::INST->IsPlayInteraction()) PortraitMgr::INST->setPrevInveractionCID(NONE);
  const int offered = found->second.offered->m_cidKey;
  // Beginning the same one again keeps its report waiting, so the answer still counts.
  if (offered != m_curInteractionCID) m_report.clear();
  return m_curInteractionCID = offered;
}

const InteractionMgr::Row* InteractionMgr::current() const {
  return kv_DataFactory::NpcInterractiveInfo().Get(m_curInteractionCID);
}

bool InteractionMgr::isCheckNpcTypeQuest() const {
  const Row* const row = current();
  const auto* const icons = kv_WakeScreen<QuestIcon_UI>(UIFileCID::QuestIcon);
  if (!row || !icons || row->m_NextAction.m_eType != Action::Quest) return false;
  const auto* const quest = kv_DataFactory::Quest().Get(questOf(*row));
  return quest && icons->isCheckSameQuestType(quest->m_eType);
}

void InteractionMgr::PlayInteractionNextAction() {
  const Row* const row = current();
  if (!row) return finish();
  // The follow-up must be in place before the report goes out or finish() runs, since finish()
  // takes it from here. The row belongs to the table, so it can still be read after finish() has
  // reset the current id.
  m_fncCompleteInteractionAfterEvt = followUp(*row);
  if (!row->m_Interaction_Repeat) return report(*row);
  SetNpcCurrentInteractionSameInteraction();
  finish();
  // Only a row that leads to nothing tells its end here; for the others endWith() ties the end to
  // the window that follows.
  if (row->m_NextAction.m_eType == Action::None) OnEndCurrentInteraction(row->m_cidKey);
}

void InteractionMgr::report(const Row& row) {
  m_report.clear();
  // If the packet cannot be sent, no answer will come, so the conversation is given up at once and
  // the waiting does not begin.
  if (!kv_NetworkUtil::PhysicalSocket().Send(CPacket_ADD_NPC_INTERACTION_REQ{row.m_cidKey})) {
    giveUp();
    return PopupHelper::OpenPopupStype1InputTextTID(0, kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  }
  m_report.begin();
  if (row.m_NextAction.m_eType == Action::None) OnEndCurrentInteraction(row.m_cidKey);
}

void InteractionMgr::SetNpcCurrentInteractionSameInteraction() {
  const Row* const row = current();
  if (!row) return;
  const auto npc = m_npcs.find(row->m_cidNPC);
  if (npc == m_npcs.end() || !npc->second.offered) return;
  // The row just played goes back on offer, even if the NPC has been given another one since.
  npc->second.offered = row;
  markNpc(row->m_cidNPC, row);
  if (PortraitMgr::INST) PortraitMgr::INST->setPrevInveractionCID(NONE);
}

void InteractionMgr::InteractionCompleteAfterEvt(bool bEvtCall) {
  // The member is emptied before the call, so the event cannot run twice, and one that it sets
  // itself is not lost.
  const auto event = std::exchange(m_fncCompleteInteractionAfterEvt, nullptr);
  if (bEvtCall) event();
}

// The story gives the menu back first, or that would lie over the window that follows.
void InteractionMgr::finish() {
  m_curInteractionCID = NONE;
  if (PortraitMgr::INST && PortraitMgr::INST->IsPlayInteraction()) PortraitMgr::INST->TryToLeave();
  InteractionCompleteAfterEvt();
}

// --- The server's answer ---

// One that comes too late, when the player has gone on, leads to nothing any more.
void InteractionMgr::SetCompleteInteractionInfo(int interactionCID) {
  const Row* const row = kv_DataFactory::NpcInterractiveInfo().Get(interactionCID);
  // This is settled before anything changes, as finish() resets the current id. While 40 is
  // awaited, an answer for 40 ends the wait, but one for 30 is merely recorded. An id that the
  // table does not know ends the wait too, or the story would hang.
  const bool isAwaited = m_report.isUnderWay() && (!row || interactionCID == m_curInteractionCID);
  if (row) {
    // The id must be recorded before BindInteraction(), because other rows may ask for this one to
    // be finished and can then open at once.
    kv_UserDB::QuestManager().finishedInteractions.insert(interactionCID);
    remove(*row);
    BindInteraction();
  }
  if (isAwaited) {
    m_report.clear();
    finish();
  }
  if (row) kv_UserDB::GameEventModel().UpdateNpcInteraction();
}

void InteractionMgr::remove(const Row& row) {
  const auto npc = m_npcs.find(row.m_cidNPC);
  if (npc == m_npcs.end()) return;
  std::erase(npc->second.left, &row);
  // With the offer gone, the next bind() searches again. The index needs no step: if the first of
  // three open rows is removed, the second one now stands at 0.
  if (npc->second.offered == &row) npc->second.offered = nullptr;
}

void InteractionMgr::failCompletion(int errorCode) {
  // Without a report under way nobody waits for this answer, so the error is not shown.
  if (!m_report.isUnderWay()) return;
  giveUp();
  PopupHelper::OpenErrorMsgPopup(errorCode);
}

void InteractionMgr::giveUp() {
  m_report.clear();
  // The follow-up is dropped before finish(), which would otherwise run it and show a reward or
  // quest that the server has not granted.
  InteractionCompleteAfterEvt(false);
  if (PortraitMgr::INST) PortraitMgr::INST->setPrevInveractionCID(NONE);
  finish();
}

// --- What it leads to ---

kv_Call<> InteractionMgr::followUp(const Row& row) {
  switch (row.m_NextAction.m_eType) {
    case Action::Quest:
      // A repeating row is not reported, so no answer will open its quest and the window is tried
      // at once. The lambdas hold the row by reference, so only a row of the table may be passed
      // in.
      if (row.m_Interaction_Repeat) return {this, [this, &row] { openQuest(row); }};
      return {this, [this, &row] { awaitQuest(row); }};
    case Action::Reward_Item:
    case Action::Reward_FavorabilityBonus:
      return {this, [this, &row] {
                const auto popup = isAtHome() ? InteractionPopups::PopupInteractionReward(row) : nullptr;
                if (popup) endWith(popup->GetID(), row);
              }};
    default:
      return nullptr;
  }
}

// The next notice may be of something else.
void InteractionMgr::awaitQuest(const Row& row) {
  if (!isYetToOpen(questOf(row))) return openQuest(row);
  // While the quest is missing, the same step is handed in again, so the waiting goes on until the
  // quest is there.
  kv_UserDB::QuestManager().SetInteractionNextActionEvent({this, [this, &row] { awaitQuest(row); }});
}

// It may come late, when the player has gone elsewhere.
void InteractionMgr::openQuest(const Row& row) {
  if (!isAtHome()) return;
  // A running quest of the town bars the new one, and the warning takes the place of the quest's
  // window; closing it ends the interaction just the same.
  if (isTownsQuestRunning()) {
    if (const auto popup = InteractionPopups::PopupAlreadyRunningNPCQuestWarnning()) endWith(popup->GetID(), row);
    return;
  }
  const kv_Quest* const quest = kv_UserDB::QuestManager().GetQuest(questOf(row));
  auto* const icons = kv_WakeScreen<QuestIcon_UI>(UIFileCID::QuestIcon);
  if (icons && quest && quest->isOffered()) endWith(icons->OpenQuestInfoUI(quest->QuestCID()), row);
}

void InteractionMgr::endWith(std::uint32_t screen, const Row& row) {
  // The id 0 stands for no window, so there is no closing to wait for.
  if (screen != 0) m_followUps[screen] = row.m_cidKey;
}

void InteractionMgr::onDeactiveUIPostInteraction(const kv_Ref<kv_CoreLayerUI>& screen, int) {
  // Every closing screen comes through here, and most have no entry, for which extract() gives an
  // empty node. Taking the entry out means that the end is told once for each window.
  if (const auto ended = m_followUps.extract(screen->GetID())) OnEndCurrentInteraction(ended.mapped());
}
