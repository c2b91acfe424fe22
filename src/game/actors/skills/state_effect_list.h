#pragma once

#include <list>
#include <span>
#include <vector>

#include "game/actors/skills/skill_records.h"
#include "objects/blocks.h"
#include "rules/skills/restriction.h"

class Actor_CoreEntity;
struct CStateEffectInfo;

// The state effects that lie on an actor, one of each group. They count from the server's word on, and show from the
// blow that brings them.
class StateEffectList {
 public:
  explicit StateEffectList(Actor_CoreEntity& owner) : m_owner(owner) {}

  void take(const CStateEffectInfo& info);  // it begins, ticks or ends
  void replace(std::span<const CStateEffectInfo> all);
  void removeAll();
  void dispose() { m_entries.clear(); }  // tells nobody

  const kv_StateEffectHandle* find(int groupCid) const;
  bool has(int effectCid) const;
  void list(std::vector<const kv_StateEffectHandle*>& out, int most) const;
  const kv_Restriction& restriction() const { return m_restriction; }

 private:
  struct Entry {
    kv_StateEffectHandle handle;
    std::vector<int, kv_Blocks::Allocator<int>> shown;  // ids of the effect manager
    bool isPosing = false;
    int groupCid() const;
  };
  using Entries = std::list<Entry, kv_Blocks::Allocator<Entry>>;  // whose handles stay where they are

  Entries::iterator entryOf(int groupCid);
  void begin(const CStateEffectInfo& info, kv_StateEffect effect);
  void end(Entries::iterator entry);
  void show(int groupCid);
  void pose(Entry& entry);

  Actor_CoreEntity& m_owner;
  Entries m_entries;  // in the order of their coming
  kv_Restriction m_restriction;
};
