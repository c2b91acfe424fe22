/*
 * Holds the events and banners of the server's latest notices and tells listeners which kinds have
 * changed. A notice replaces the whole list; old and new are then compared kind by kind, and the
 * general event follows those of the kinds. Lookups walk the lists from the front and give
 * pointers into them, so ClearAll ends those pointers just as a notice does.
 */
#include "player/progress/game_event_model.h"

#include <ranges>

#include "base/lists/lookup.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"

using Event = kv_EventType_GameEvent;

namespace {

bool matches(const CGameEventData& event, int type, const kv_GameEventModel::Filter& filter) {
  return event.m_sEventType == type && (!filter || filter(event));
}

// Compares only the records of one kind, in their order. A record of another kind moving between
// them makes no difference, but two of this kind changing places does.
template <class Record>
bool differ(const std::vector<Record>& one, const std::vector<Record>& other, int Record::*field, int kind) {
  const auto ofKind = std::views::filter([=](const Record& record) { return record.*field == kind; });
  return !std::ranges::equal(one | ofKind, other | ofKind);
}

}  // namespace

void kv_GameEventModel::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_GameEventModel::ClearAll() {
  m_events.clear();
  m_banners.clear();
}

void kv_GameEventModel::UpdateGameEvent(const CPacket_GAME_EVENT_NOTIFY& notice) {
  // The new list is in place before the first event is raised, and the old one survives here just
  // for the comparison.
  const auto before = std::exchange(m_events, notice.m_GameEventDataListVec);
  const auto changed = [&](int type) { return differ(before, m_events, &CGameEventData::m_sEventType, type); };
  if (changed(GameEventType::SINGLE_MISSION)) DispatchEventWith(Event::UPDATE_SINGLE_MISSION);
  if (changed(GameEventType::MULTI_MISSION)) DispatchEventWith(Event::UPDATE_MULTI_MISSION);
  if (changed(GameEventType::NPC)) DispatchEventWith(Event::UPDATE_NPC);
  if (changed(GameEventType::ACHIEVEMENT)) DispatchEventWith(Event::UPDATE_ACHIEVEMENT);
  DispatchEventWith(Event::UPDATE_GAME_EVENT);
}

void kv_GameEventModel::UpdateGameBanner(const CPacket_GAME_BANNER_NOTIFY& notice) {
  const auto before = std::exchange(m_banners, notice.m_GameBannerDataListVec);
  // The banner's number serves as its kind. Where several share one, they are compared as a
  // sequence, while Find_GameBanner gives the first.
  const auto changed = [&](int type) { return differ(before, m_banners, &CGameBannerData::m_sBannerNo, type); };
  if (changed(GameBannerType::MULTI_MISSION)) DispatchEventWith(Event::UPDATE_MULTI_BANNER);
  if (changed(GameBannerType::SINGLE_MISSION)) DispatchEventWith(Event::UPDATE_SINGLE_BANNER);
  if (changed(GameBannerType::GACHA)) DispatchEventWith(Event::UPDATE_GACHA);
  DispatchEventWith(Event::UPDATE_GAME_BANNER);
}

// The events stay as they are: it is the quests that know the talks.
void kv_GameEventModel::UpdateNpcInteraction() {
  // Raised on the quest manager and not on this model, though the event type is this model's.
  kv_UserDB::QuestManager().DispatchEventWith(Event::UPDATE_GAME_EVENT);
}

const CGameBannerData* kv_GameEventModel::Find_GameBanner(int bannerType) const {
  return kv_FirstWith(m_banners, &CGameBannerData::m_sBannerNo, bannerType);
}

const CGameEventData* kv_GameEventModel::Find_GameEventFromDBID(std::uint32_t number) const {
  return kv_FirstWith(m_events, &CGameEventData::m_unEventDBID, number);
}

// The list is taken by value and returned, so the result of one call can be passed to the next to
// gather several types. Nothing is removed as a duplicate: 2 held and 3 found give 5.
kv_GameEventModel::Events kv_GameEventModel::Find_GameEvents(int type, const Filter& filter, Events list) const {
  for (const CGameEventData& event : m_events)
    if (matches(event, type, filter)) list.push_back(&event);
  return list;
}

const CGameEventData* kv_GameEventModel::Find_Achievement(int achievement) const {
  // The type is tested before the filter runs, so an event of another type with the same
  // m_EventCID is not taken for an achievement.
  return first(GameEventType::ACHIEVEMENT,
               [&](const CGameEventData& event) { return event.m_EventCID == achievement; });
}

const CGameEventData* kv_GameEventModel::first(int type, const Filter& filter) const {
  for (const CGameEventData& event : m_events)
    if (matches(event, type, filter)) return &event;
  return nullptr;
}
