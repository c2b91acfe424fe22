/*
 * Keeps a column of five icon slots in step with the player's quests, and takes a quest from its
 * offer to its reward. Quest events and taps lead to SetQuestInfo, which picks a slot through
 * slotFor and draws the quest's present state there. A slot remembers an id and a last state but
 * not the quest, so handlers ask the quest manager again and allow for null. When a quest leaves
 * its slot, fillEmptySlots brings back one that had been hidden behind it. Paid quests queue in
 * m_paid, and their rewards are shown one after another.
 */
#include "game/quests/quest_icons.h"

#include <algorithm>

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/quest_tables.h"
#include "engine/core_engine.h"
#include "game/menu/navi_handler.h"
#include "game/quests/quest_icon_slot.h"
#include "game/quests/quest_reward_screen.h"
#include "game/quests/quest_screen.h"
#include "game/quests/step_hometown_quest_reward.h"
#include "game/scenes/place.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using Status = QuestStatusType;

namespace {

kv_QuestManager& quests() { return kv_UserDB::QuestManager(); }

bool isType(const kv_Quest& quest, int questType) { return quest.QuestInfo()->m_eType == questType; }
bool isHidden(const kv_Quest& quest) { return isType(quest, QuestType::Shadow) || isType(quest, QuestType::None); }
// Done means ready to be handed in: the status must still be Ongoing, so a quest that is already
// Complete does not count.
bool isDone(const kv_Quest& quest) { return quest.Status() == Status::Ongoing && quest.IsAccomplishedQuest(); }

// A type without a place of its own falls through to the story's slot, hidden types included, so
// slotFor turns those away before it asks. For events this gives the first of their two slots.
int placeOf(int questType) {
  if (questType == QuestType::Hometown) return QuestIcon_UI::QUESTICONTYPE_NPC;
  if (questType == QuestType::Daily) return QuestIcon_UI::QUESTICONTYPE_DAILY;
  if (questType == QuestType::Event) return QuestIcon_UI::QUESTICONTYPE_EVENT;
  return QuestIcon_UI::QUESTICONTYPE_STORY;
}

void start(const kv_Quest& quest) { kv_NetworkUtil::PhysicalSocket().Send(CPacket_START_QUEST_REQ{quest.QuestCID()}); }

// The server would refuse to pay a second time.
void complete(kv_Quest& quest) {
  if (quest.payment.isUnderWay()) return;
  // The payment is marked only when the request went out, so after a failed send the next tap
  // tries again.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_COMPLETE_QUEST_REQ{quest.QuestCID()})) quest.payment.begin();
}

// One that comes again may be deleted before this is heard. It has been paid all the same.
kv_Ref<kv_Quest> doneQuest(int questCid) {
  if (kv_Quest* const held = quests().GetQuest(questCid)) return held;
  const kv_QuestInfoType* const row = kv_DataFactory::Quest().Get(questCid);
  if (!row) return nullptr;
  // The manager does not hold this substitute. The returned reference keeps it alive, so a caller
  // must hold on to that for as long as it uses the quest.
  auto done = kv_Make<kv_Quest>();
  done->Init(questCid, Status::Complete, *row);
  return done;
}

void closeWindow() { kv_UIMgr::INST->ckey_deActive(UIFileCID::Quest); }

void darkenTown() {
  // When a second reward follows the first, the darkness is still there. Entering another would
  // leave one over, since QuestReward_UI::take ends just the one it finds.
  if (kv_EngineINST->FindFromClass<Step_Hometown_QuestReward>()) return;
  const auto dark = kv_Make<Step_Hometown_QuestReward>();
  dark->PlayDarkness(0.5);
  kv_EngineINST->Enter(dark);
}

}  // namespace

QuestIcon_UI::QuestIcon_UI() { belongToPlace(); }
QuestIcon_UI::~QuestIcon_UI() = default;

void QuestIcon_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  inputenable = false;  // the town can be tapped between the icons
  m_slots.reserve(QUESTBUTTON_MAX);
  for (int i = 0; i < QUESTBUTTON_MAX; ++i) {
    const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
    layer->Load_Immediately(kv_ConstVars::QUESTICON_RES_QUESTICON);
    // The handler keeps the index and looks the slot up when the tap comes, so it does not depend
    // on where the vector holds its elements.
    layer->setEvt_click({this, [this, i] { onClick_QuestIcon(m_slots[std::size_t(i)]); }});
    m_slots.emplace_back(layer);
    AddChild(layer);
  }
  // Both this and SetInitQuest read m_slots, so they must come after the loop that fills it.
  InvalidateIconPos();
  listen();
  SetInitQuest();
}

void QuestIcon_UI::dispose() {
  // From here on m_slots is empty, so nothing may index it or lay the icons out again.
  m_slots.clear();
  kv_CoreLayerUI::dispose();
}

// The window of a quest belongs to its icon.
void QuestIcon_UI::DeActivatingCall() {
  closeWindow();
  kv_CoreLayerUI::DeActivatingCall();
}

void QuestIcon_UI::InvalidateIconPos() {
  constexpr int LEFT = 10, GAP = 30;
  const kv_CoreLayerUI& icon = m_slots.front().layer();
  const int step = icon.height() + GAP;
  // std::exchange hands out the old y and moves on by one step. Icons 70 high give a step of 100,
  // so they stand at 0, 100, 200, 300 and 400, and the whole is 500 high with a gap below the
  // last.
  for (int y = 0; const QuestIconInfo& slot : m_slots) slot.layer().MoveTo(LEFT, std::exchange(y, y + step));
  setWidth(icon.width());
  setHeight(step * QUESTBUTTON_MAX);
}

// The icons stand in the view: what moves or tints the screen itself does not reach them.
void QuestIcon_UI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  for (const QuestIconInfo& slot : m_slots) slot.layer().Render(renderer, args);
}

// --- What shows where ---

kv_CoreControl* QuestIcon_UI::GetQuestIconWith_QuestCID(std::string_view name) {
  const int quest = QuestCID::names().value(name);
  const auto* const icons = kv_AwakeScreen<QuestIcon_UI>(UIFileCID::QuestIcon);
  // An empty slot has the id 0, so without this check an unknown name with the value 0 would find
  // the first empty slot.
  if (quest <= 0 || !icons) return nullptr;
  const QuestIconInfo* const slot = kv_FirstWith(icons->m_slots, &QuestIconInfo::questCid, quest);
  return slot ? &slot->layer() : nullptr;
}

bool QuestIcon_UI::isCheckSameQuestType(int questType) const {
  // haveQuest() is true for an empty slot, hence the negation.
  return !m_slots[std::size_t(placeOf(questType))].haveQuest();
}

// A second event's quest stands beside the first.
QuestIconInfo* QuestIcon_UI::slotFor(const kv_Quest& quest) {
  if (isHidden(quest)) return nullptr;
  QuestIconInfo& first = m_slots[std::size_t(placeOf(quest.QuestInfo()->m_eType))];
  if (!isType(quest, QuestType::Event)) return &first;
  QuestIconInfo& second = m_slots[QUESTIONCRTPE_EVENT_SECOND];
  // An event's quest stays in the slot that already shows it, otherwise it takes the first if that
  // is empty, else the second. With A in the first, B goes to the second. When A leaves, B stays
  // where it is and a new C takes the first.
  const bool isFirst = first.haveQuest() || first.questCid() == quest.QuestCID();
  return isFirst && second.questCid() != quest.QuestCID() ? &first : &second;
}

// Of several of a kind the last that has changed shows, but none hides one that is done.
void QuestIcon_UI::SetQuestInfo(const kv_Quest& quest) {
  QuestIconInfo* const slot = slotFor(quest);
  if (!slot) return;
  const kv_Quest* const shown = quests().GetQuest(slot->questCid());
  // A done quest gives way only to another done one. The comparison with the quest itself lets a
  // quest redraw its own slot whatever its state.
  if (shown && shown != &quest && isDone(*shown) && !isDone(quest)) return;
  // Any other status leaves the slot as it was, so whoever handles the end of a quest must empty
  // the slot itself.
  if (quest.isOffered()) slot->CheckQuestType_SetChildIcon(quest, QuestIconInfo::NEW);
  else if (quest.Status() == Status::Ongoing)
    slot->CheckQuestType_SetChildIcon(quest, isDone(quest) ? QuestIconInfo::ACCOMPLISHED : QuestIconInfo::DOING);
}

void QuestIcon_UI::fillEmptySlots(int preferred) {
  std::vector<const kv_Quest*> waiting;
  for (const int status : {Status::Ongoing, Status::Open, Status::Add})
    for (const int id : quests().withStatus(status)) waiting.push_back(quests().GetQuest(id));
  // True sorts before false, and quests that tie keep the order Ongoing, Open, Add from above.
  // With 11 ongoing, 12 open and 13 added, preferring 12 gives 12, 11, 13. If 11 is done, it comes
  // first all the same.
  std::ranges::stable_sort(waiting, std::greater{}, [&](const kv_Quest* quest) {
    return std::pair(isDone(*quest), quest->QuestCID() == preferred);
  });
  // The slot is asked for again with each quest, because those before it may have filled it. The
  // first in the order gets the place, and slots in use are not touched.
  for (const kv_Quest* const quest : waiting)
    if (const QuestIconInfo* const slot = slotFor(*quest); slot && slot->haveQuest()) SetQuestInfo(*quest);
}

// The list comes anew after a lost connection, perhaps without what was here.
void QuestIcon_UI::SetInitQuest() {
  for (QuestIconInfo& slot : m_slots) {
    const kv_Quest* const quest = quests().GetQuest(slot.questCid());
    if (!quest || quest->Status() == Status::Complete) slot.Init();
  }
  // This is the reverse of the order in fillEmptySlots, because here a later quest replaces an
  // earlier one in the same slot. An ongoing story quest thus ends up over one that is merely
  // offered.
  for (const int status : {Status::Add, Status::Open, Status::Ongoing})
    for (const int id : quests().withStatus(status)) {
      kv_Quest& quest = *quests().GetQuest(id);
      // A Shadow quest has no icon to tap, so a done one is handed in here without the player.
      if (isType(quest, QuestType::Shadow) && isDone(quest)) complete(quest);
      else SetQuestInfo(quest);
    }
}

// --- What it hears ---

void QuestIcon_UI::listen() {
  using Self = QuestIcon_UI;
  using Event = kv_EventType_Quest;
  kv_UserDB::AddEventListener<&Self::OnEvent_InitQuest>(Event::INIT_QUEST, this);
  kv_UserDB::AddEventListener<&Self::onStarted>(Event::START_QUEST, this);
  kv_UserDB::AddEventListener<&Self::onStatusChanged>(Event::UPDATE_QUEST_STATUS, this);
  kv_UserDB::AddEventListener<&Self::onProgress>(Event::UPDATE_QUEST_ACTION, this);
  kv_UserDB::AddEventListener<&Self::onCompleted>(Event::COMPLETE_QUEST, this);
  kv_UserDB::AddEventListener<&Self::onDeleted>(Event::DELETE_QUEST, this);
}

void QuestIcon_UI::onStarted(int questCid, int errorCode) {
  // A refused start changes nothing, and the icon goes on showing the offer.
  if (errorCode == 0) onStatusChanged({questCid});
}

void QuestIcon_UI::onStatusChanged(const std::vector<int>& changed) {
  for (const int id : changed)
    if (const kv_Quest* const quest = quests().GetQuest(id)) SetQuestInfo(*quest);
}

// What was done is not any more when the player has sold its things. It may have hidden another that still is.
void QuestIcon_UI::onProgress(const std::vector<int>& changed) {
  for (const int id : changed) {
    const kv_Quest* const quest = quests().GetQuest(id);
    QuestIconInfo* const slot = kv_FirstWith(m_slots, &QuestIconInfo::questCid, id);
    // The quest already has its new count, so only the slot still knows that it was drawn as
    // accomplished.
    const bool wasDone = slot && slot->questState() == QuestIconInfo::ACCOMPLISHED;
    if (!quest) continue;
    if (quest->IsAccomplishedQuest()) SetQuestInfo(*quest);
    else if (wasDone) slot->Init(), fillEmptySlots(id);
  }
}

void QuestIcon_UI::onCompleted(int questCid, int errorCode) {
  const kv_Ref<kv_Quest> quest = doneQuest(questCid);
  if (errorCode != 0 || !quest || isHidden(*quest)) return;
  if (QuestIconInfo* const slot = kv_FirstWith(m_slots, &QuestIconInfo::questCid, questCid)) slot->Init();
  fillEmptySlots();
  m_paid.push_back(questCid);
  const auto* const reward = kv_OpenScreen<QuestReward_UI>(UIFileCID::QuestReward);
  // A reward window that is open and not leaving calls showNextReward itself when the player takes
  // the reward, so then the id just waits in the queue. Otherwise nobody would call it, and it has
  // to start here.
  if (!reward || kv_UIMgr::INST->isLeaving(reward->GetID())) showNextReward();
  closeWindow();
}

// Of two that were handed in at once, the second follows on the first.
void QuestIcon_UI::showNextReward() {
  // Without a window the method returns before the pop, so the id stays queued for the next call.
  auto* const reward = m_paid.empty() ? nullptr : kv_WakeScreen<QuestReward_UI>(UIFileCID::QuestReward);
  if (!reward) return;
  const kv_Ref<kv_Quest> quest = doneQuest(m_paid.front());
  m_paid.pop_front();
  darkenTown();  // only the reward's button ends that
  // The callback leads back here, so each reward taken brings up the next until m_paid is empty.
  reward->SetQuestRewardInfo(quest.get(), {this, [this] { showNextReward(); }});
}

void QuestIcon_UI::onDeleted(bool all, int questCid) {
  for (QuestIconInfo& slot : m_slots)
    if (all || slot.questCid() == questCid) slot.Init();
  // This is right even if no slot showed the deleted quest, as only empty slots are filled.
  fillEmptySlots();
}

// --- What the player does ---

void QuestIcon_UI::onClick_QuestIcon(const QuestIconInfo& slot) {
  closeWindow();
  kv_Quest* const quest = quests().GetQuest(slot.questCid());
  if (!quest) return;
  quest->IsClicked = true;
  // A tap on an accomplished quest hands it in at once and opens no quest window. Any other quest
  // opens its window.
  if (quest->IsAccomplishedQuest()) complete(*quest);
  else OpenQuestInfoUI(quest->QuestCID());
  SetQuestInfo(*quest);
}

std::uint32_t QuestIcon_UI::OpenQuestInfoUI(int questCid) {
  auto* const window = kv_WakeScreen<Quest_UI>(UIFileCID::Quest);
  kv_Quest* const quest = quests().GetQuest(questCid);
  if (!window || !quest) return 0;
  // The window is filled before it is activated, so that it opens with this quest's text and not
  // the last one's.
  window->SetQuestInfo(*quest, {this, [this](kv_Quest& shown) { OnClick_QuestAccept(shown); }},
                       {this, [this](kv_Quest& shown) { OnClick_Close(shown); }});
  kv_UIMgr::INST->ckey_active(UIFileCID::Quest);
  return window->GetID();
}

// The server may have deleted it meanwhile, or sent it anew.
void QuestIcon_UI::OnClick_QuestAccept(const kv_Quest& shown) {
  const kv_Quest* const quest = quests().GetQuest(shown.QuestCID());
  if (!quest) return;
  // The start is only sent here, without waiting for the answer, so the player sets off at once.
  // An ongoing quest skips the request and just moves the player.
  if (quest->isOffered()) start(*quest);
  if (quest->isOffered() || quest->Status() == Status::Ongoing) OnStartQuestMove(*quest);
}

// Whoever has read of a new quest has it.
void QuestIcon_UI::OnClick_Close(const kv_Quest& shown) {
  const kv_Quest* const quest = quests().GetQuest(shown.QuestCID());
  if (quest && quest->isOffered()) start(*quest);
}

void QuestIcon_UI::OnStartQuestMove(const kv_Quest& quest) {
  const kv_AutoMoveType& move = quest.QuestInfo()->m_AutoMove;
  if (move.m_eAutoMove_Type == QuestAutoMoveType::Worldmap) NaviHandler::INSTANCE().OnUI_WorldMap(quest.QuestCID());
  if (move.m_eAutoMove_Type == QuestAutoMoveType::Hometown) NaviHandler::INSTANCE().OnUI_Root();
  // The value is a mission's name and must be turned into an id. Elsewhere than in the home town
  // this kind of move does nothing.
  if (move.m_eAutoMove_Type == QuestAutoMoveType::Mission && GamePlace::here() == GamePlace::HOME_TOWN)
    GamePlace::running()->OnStartMission(MissionCID::names().value(move.m_AutoMove_Value));
}
