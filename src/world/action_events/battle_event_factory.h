#pragma once

#include <vector>

#include "objects/blocks.h"
#include "world/action_events/action_event.h"

class kv_ActionBlackboard;
class kv_BattleMainKeyInfo;
class kv_FsmEntity;
struct kv_BoardKey;

// The actions of one actor that are under way or have just ended. Others reach it through kv_BattleEventHelper, which
// tells what the calls mean. Handlers may do anything, even dispose of the actor; from then on it does nothing.
class kv_BattleEventFactory final : public kv_IBase {
 public:
  // Milliseconds between two garbage passes, and for which an action is left alone after it was last touched.
  static constexpr int GARBAGE_CALL_TIME = 3000;
  static constexpr int LONGEST_FLIGHT = 10000;  // of a missile

  explicit kv_BattleEventFactory(kv_FsmEntity* owner);  // without an owner its actions are born ended
  void dispose() override;                              // delivers all that is still held back

  void AddEvent(int actionKey, kv_ActionEvent event);
  kv_ActionBlackboard& WriteBlackboard(int actionKey, kv_BoardKey whose);
  kv_ActionBlackboard* GetBlackboard(int actionKey, kv_BoardKey whose) const;

  void DoInvoke(int actionKey, double ratio, int priority, std::uint32_t filterId = 0, bool forMissile = false);
  void DoInvokeForMissile(int actionKey);
  void DoInvokeForInstance(int actionKey) { EndAction(actionKey); }
  void RefreshInvokeProgress(int actionKey, int priority);
  void EndAction(int actionKey);
  bool IsEndAction(int actionKey) const;

  // Called in every frame. Forgets ended actions, and is the net for those that nobody ended and for lost missiles.
  void GarbageInvokeCollect();
  static inline int rescuedEvents = 0;  // that any net had to deliver: none in a sound fight
  int actionCount() const { return int(m_actions.size()); }

 private:
  struct Entry {
    int mainKey;
    kv_Ref<kv_BattleMainKeyInfo> action;
  };

  ~kv_BattleEventFactory() override;
  kv_Ref<kv_BattleMainKeyInfo> find(int actionKey) const;
  kv_Ref<kv_BattleMainKeyInfo> BeginAction(int actionKey);  // or the one that there is; either way it is touched
  void rescue(const Entry& entry, std::int64_t now);
  bool isPlaying(int mainKey) const;

  kv_Weak<kv_FsmEntity> m_owner;
  bool m_endsAtBirth;
  std::int64_t m_checkTime;
  std::vector<Entry, kv_Blocks::Allocator<Entry>> m_actions;  // the newest last
};
