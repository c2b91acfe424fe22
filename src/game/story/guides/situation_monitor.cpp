/*
 * Translates events of the game into two callbacks, one for what may open a step and one for what
 * may close it. The constructor registers the listeners and then starts interval checks for steps
 * that wait for a nearby target or a combo. The handlers turn ids into the names used by the
 * tables and pass them on; whether a step really opens or closes is left to the callbacks.
 * Disposal ends both the checks and the listening.
 */
#include "game/story/guides/situation_monitor.h"

#include "base/events/event_schedule.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "game/story/guides/information_helper.h"
#include "player/items/item_events.h"
#include "player/monitors.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_events.h"
#include "player/progress/quest_manager.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/screen_helper.h"
#include "ui/screens/state_monitor.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"

using Self = SituationMonitor;
using Situation = InformationOpenSituationType;

SituationMonitor::SituationMonitor(const std::vector<int>& steps, Opens opens, Closes closes)
    : m_opens(std::move(opens)), m_closes(std::move(closes)) {
  // The listeners come first, so that an event raised by one of the checks finds them in place.
  hearWhatOpens();
  hearWhatCloses();
  for (const int step : steps) lookFor(step);
}

void SituationMonitor::dispose() {
  // The exchange empties the member before anything is removed, so a second dispose finds no
  // checks left.
  for (const auto& check : std::exchange(m_arIntervalSchedule, {}))
    if (kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(check);
  kv_IBase::dispose();  // nobody calls it any more
}

void SituationMonitor::hearWhatOpens() {
  using Actor = kv_EventType_ActorMonitor;
  using Information = kv_EventType_Information;
  using Mission = kv_EventType_Mission;
  using Quest = kv_EventType_Quest;
  using Screen = kv_EventType_UIEventMonitor;
  // The situation is a template argument, so one handler serves many events without having to find
  // out which one called it.
  kv_UserDB::AddEventListener<&Self::onOpen<Situation::Hometown>>(kv_EventType_Hometown::BEGIN_HOMETOWN, this);
  kv_UserDB::AddEventListener<&Self::onOpen<Situation::Metropolis>>(kv_EventType_Metropolis::BEGIN_METROPOLIS, this);
  kv_UserDB::AddEventListener<&Self::onNamed<Situation::Mission, MissionCID>>(Mission::BEGIN_MISSION, this);
  kv_UserDB::AddEventListener<&Self::onScreen<Situation::ScreenOn>>(Screen::UI_ACTIVATE, this);
  kv_UserDB::AddEventListener<&Self::onScreen<Situation::ScreenOff>>(Screen::UI_DEACTIVATE, this);
  kv_UserDB::AddEventListener<&Self::onCombat>(Actor::START_COMBAT, this);
  // Raised by the checks that lookFor starts, as is ENTITY_ENTER below. Neither passes a name on,
  // so the receiver has to look at the state again.
  kv_UserDB::AddEventListener<&Self::onOpen<Situation::Combo>>(Information::COMBO_COUNT, this);
  kv_UserDB::AddEventListener<&Self::onQuestDone>(Quest::COMPLETE_QUEST, this);
  kv_UserDB::AddEventListener<&Self::onNamed<Situation::QuestOpen, QuestCID>>(Quest::OPEN_QUEST, this);
  kv_UserDB::AddEventListener<&Self::onNamed<Situation::Interaction, NpcInterractionCID>>(Information::NPC_INTERACTION,
                                                                                          this);
  kv_UserDB::AddEventListener<&Self::onOpen<Situation::Warehouse>>(kv_EventType_Item::UPDATE_WAREHOUSE, this);
  kv_UserDB::AddEventListener<&Self::onButton>(Screen::UI_BUTTON_TOUCH, this);
  kv_UserDB::AddEventListener<&Self::onDeath>(Actor::DIE_ACTOR, this);
  kv_UserDB::AddEventListener<&Self::onNamed<Situation::Information, InformationCID>>(Information::COMPLETE_INFORMATION,
                                                                                      this);
  kv_UserDB::AddEventListener<&Self::onOpen<Situation::Enter>>(Information::ENTITY_ENTER, this);
  kv_UserDB::AddEventListener<&Self::onTeleport>(Mission::TELEPORT, this);
  kv_UserDB::AddEventListener<&Self::onTrigger>(Information::TRIGGER, this);
}

void SituationMonitor::hearWhatCloses() {
  using Event = kv_EventType_Information;
  using Type = InformationCloseSituationType;
  // The layout screen raises TOUCH_ANYWHERE for the Back key too, so Back closes such a step just
  // as a tap does.
  kv_UserDB::AddEventListener<&Self::onClose<Type::Touch>>(Event::TOUCH_ANYWHERE, this);
  kv_UserDB::AddEventListener<&Self::onClose<Type::TouchObject>>(Event::TOUCH_SPOT_OBJECT, this);
  kv_UserDB::AddEventListener<&Self::onClose<Type::Next>>(Event::FOUND_VALID_INFORMATION, this);
  kv_UserDB::AddEventListener<&Self::onClose<Type::MovieEnd>>(Event::MOVIE_END, this);
  kv_UserDB::AddEventListener<&Self::onClose<Type::AtOnce>>(Event::VERIFIED_NOTCHECK, this);
}

// Only Enter and Combo need polling. For any other type, and for an Enter step without a target,
// `check` stays null and nothing is stored.
void SituationMonitor::lookFor(int step) {
  const auto* const row = kv_DataFactory::Information().Get(step);
  if (!row) return;
  const kv_InformationOpenSituationType& situation = row->m_OpenSituation;
  kv_Ref<kv_EventSchedule> check;
  if (situation.m_eOpen_Type == Situation::Enter)
    check = qd_InformationHelper::IntervalCheck_EnterTarget(situation.m_Open_Value1, situation.m_Open_Value2);
  if (situation.m_eOpen_Type == Situation::Combo)
    check = qd_InformationHelper::IntervalCheck_ComboCount(situation.m_Open_Value1);
  // Kept so that dispose can remove it; otherwise it would go on raising events after the guide.
  if (check) m_arIntervalSchedule.push_back(std::move(check));
}

// --- What it happened to ---

template <int Type>
void SituationMonitor::onScreen(const kv_Ref<kv_CoreLayerUI>&, int id) {
  // The tables know a screen by the name of its file id, so the layer itself is not needed.
  onNamed<Type, UIFileCID>(id);
}

void SituationMonitor::onButton(const kv_Ref<kv_CoreControl>& button) {
  const kv_CoreLayerUI* const screen = qd_UIHelper::SearchLayerComponentWith(button.get());
  // Tables name a button by its custom id within its screen. A button outside any screen gets an
  // empty name, which opens only steps that name no button. The name is passed as a view, so the
  // callback must copy it if it wants to keep it.
  m_opens(Situation::Button, screen ? screen->SearchCustomIDBy(button->GetID()) : "", 0);
}

void SituationMonitor::onCombat(std::uint32_t uid) {
  // An entity that has already left the running factory is not reported, not even to steps that
  // name nobody.
  if (const kv_CoreEntity* const target = kv_EntityFactory::GetInRunning(uid))
    m_opens(Situation::Combat, qd_InformationHelper::nameOf(*target), 0);
}
void SituationMonitor::onDeath(std::uint32_t uid, int) {
  // The name comes from the entity itself, which must therefore still be registered when its death
  // is announced.
  if (const kv_CoreEntity* const dead = kv_EntityFactory::GetInRunning(uid))
    m_opens(Situation::Death, qd_InformationHelper::nameOf(*dead), 0);
}

void SituationMonitor::onQuestDone(int quest, int errorCode) {
  // A completion that failed must not open a step.
  if (errorCode == 0) onNamed<Situation::QuestDone, QuestCID>(quest);
}
void SituationMonitor::onTeleport(int mission, int sector) {
  // The only event with a sector: the mission is compared with the step's first value and the
  // sector with its second. The other handlers pass 0.
  m_opens(Situation::Teleport, MissionCID::names().name(mission), sector);
}
void SituationMonitor::onTrigger(const std::string& name) { m_opens(Situation::Trigger, name, 0); }
