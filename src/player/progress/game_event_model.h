#pragma once

#include <functional>
#include <vector>

#include "player/model_base.h"
#include "protocol/records/server_records.h"

struct CPacket_GAME_BANNER_NOTIFY;
struct CPacket_GAME_EVENT_NOTIFY;

// All deferred. That of a kind comes only when its events or banners have changed.
struct kv_EventType_GameEvent {
  static inline const kv_EventType<> UPDATE_SINGLE_MISSION{"update_gameevent_singlemission"};
  static inline const kv_EventType<> UPDATE_MULTI_MISSION{"update_gameevent_multimission"};
  static inline const kv_EventType<> UPDATE_NPC{"update_gameevent_npc"};
  static inline const kv_EventType<> UPDATE_ACHIEVEMENT{"update_gameevent_achievement"};
  static inline const kv_EventType<> UPDATE_GAME_EVENT{"update_gameevent"};  // after every notice of events
  static inline const kv_EventType<> UPDATE_MULTI_BANNER{"updategamebanner_multi"};
  static inline const kv_EventType<> UPDATE_SINGLE_BANNER{"updategamebanner_single"};
  static inline const kv_EventType<> UPDATE_GACHA{"updategamebanner_gacha"};
  static inline const kv_EventType<> UPDATE_GAME_BANNER{"updategamebanner"};  // after every notice of banners
};

// The content that the server offers for a time, and the banners for it, as of its last notices: nothing expires here.
// A pointer that it gives holds until the next notice.
class kv_GameEventModel final : public kv_ReadyModel {
 public:
  using Events = std::vector<const CGameEventData*>;
  using Filter = std::function<bool(const CGameEventData&)>;

  using kv_ReadyModel::kv_ReadyModel;
  void dispose() override;
  void ClearAll() override;

  void UpdateGameEvent(const CPacket_GAME_EVENT_NOTIFY& notice);
  void UpdateGameBanner(const CPacket_GAME_BANNER_NOTIFY& notice);
  void UpdateNpcInteraction();

  const CGameBannerData* Find_GameBanner(int bannerType) const;
  const CGameEventData* Find_GameEventFromDBID(std::uint32_t number) const;
  // The type is a GameEventType. What is found goes behind what the list holds.
  Events Find_GameEvents(int type, const Filter& filter = nullptr, Events list = {}) const;
  bool Exist_GameEvents(int type, const Filter& filter = nullptr) const { return first(type, filter) != nullptr; }
  const CGameEventData* Find_Achievement(int achievement) const;
  bool Exist_Achievement(int achievement) const { return Find_Achievement(achievement) != nullptr; }
  bool Exist_Emergency(int type) const { return Exist_GameEvents(type, &CGameEventData::m_bIsEmergency); }

 private:
  const CGameEventData* first(int type, const Filter& filter) const;

  std::vector<CGameEventData> m_events;
  std::vector<CGameBannerData> m_banners;
};
