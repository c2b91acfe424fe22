#pragma once

#include <cstdint>

#include "base/events/event_dispatcher.h"
#include "base/lists/walked_list.h"
#include "objects/call.h"

// A call after some time or at an interval. It counts the game clock's seconds, or real ones if it shall go on during a
// pause.
class kv_EventSchedule final : public kv_EventDispatcher, public kv_Blocks::Pooled {
 public:
  // A call that came only once has been made, and the scheduler has let go of it.
  static inline const kv_EventType<> REMOVED{"scheduleremoved"};

  // 0 seconds: at the next update that moves time on.
  void reset_duration(double duration, kv_Call<> call);
  void reset_interval(double interval, kv_Call<> call);
  void SetUseRealTick(bool bUse) { m_bUseRealTick = bUse; }
  bool IsRealTick() const { return m_bUseRealTick; }

  bool Update(double elapsed);  // false when its only call has just been made
  void dispose() override;

 private:
  double m_Elapsed = 0, m_duration = 0, m_interval = 0;
  kv_Call<> m_call;
  bool m_bUseRealTick = false;
};

// Holds the schedules and advances them once a frame. Callers keep what they get only to remove it, to set it to real
// time or to listen to its end.
class kv_EventScheduleMgr final : public kv_IBase {
 public:
  static inline kv_EventScheduleMgr* INST = nullptr;

  kv_EventScheduleMgr();
  void dispose() override;

  kv_Ref<kv_EventSchedule> RegistDuration(double durationSec, kv_Call<> call);
  // At most one call an update; what has passed beyond the interval doesn't count for the next.
  kv_Ref<kv_EventSchedule> RegistInterval(double intervalSec, kv_Call<> call);
  void Remove(const kv_Ref<kv_EventSchedule>& schedule);
  bool contains(const kv_EventSchedule* schedule) const { return m_Objects.contains(schedule); }

  void Update(double elapsed);
  void clear();

 private:
  kv_Ref<kv_EventSchedule> add(kv_Ref<kv_EventSchedule> schedule);
  void onRemove(kv_Event& event);

  kv_WalkedList<kv_EventSchedule> m_Objects;
  std::int64_t m_OldTime;
};
