#pragma once

#include <algorithm>
#include <initializer_list>
#include <unordered_map>
#include <vector>

#include "vserver/entities/core_entity.h"
#include "world/states/fsm_interfaces.h"

using vs_EntityList = std::vector<kv_Ref<vs_CoreEntity>>;

// The entities of a mission, which it owns. Visits and searches go in the order of registration, pass over the
// disposed and include the dead. One that is registered during a visit is visited by it; after a removal during a visit
// one entity misses its turn, so whatever runs inside the server's step says destroyLater().
class vs_EntityFactory final : public kv_IBase, public kv_IEntityFactory, public fsm_IEntityFactory {
 public:
  void dispose() override;

  bool Register(kv_Ref<vs_CoreEntity> entity, bool notify);  // false when its id is taken
  void Remove(std::uint32_t uid, bool notify);               // does not dispose it
  void destroy(std::uint32_t uid);                           // removes it with notice, and disposes it
  void destroyLater(std::uint32_t uid);                      // at the end of the server's step
  void sweep();
  void Clear();  // disposes all, without notice

  bool IsExist(std::uint32_t uid) const { return m_byId.contains(uid); }
  vs_CoreEntity* entity(std::uint32_t uid) const;
  vs_ActorEntity* actor(std::uint32_t uid) const;  // null also for a disposed one
  kv_IEntity* Get(std::uint32_t uid) const override { return entity(uid); }
  fsm_IEntity* GetMsgReceiver(std::uint32_t uid) const override;

  // These allocate nothing. The entity is held during the call.
  bool allOf(auto&& test) const {
    for (std::size_t i = 0; i < m_entities.size(); ++i)
      if (const kv_Ref<vs_CoreEntity> held = m_entities[i]; !held->IsGone() && !test(*held)) return false;
    return true;
  }
  void forEach(auto&& visit) const {
    allOf([&](vs_CoreEntity& entity) { return visit(entity), true; });
  }
  void forEachActor(auto&& visit) const {
    forEach([&](vs_CoreEntity& entity) {
      if (vs_ActorEntity* const actor = entity.asServerActor()) visit(*actor);
    });
  }
  bool ForEach_All(const Visitor& visit) override { return allOf(visit); }
  bool ForEach_Viewport(const Visitor&) override { return false; }

  // Both append to the list that they are given.
  vs_EntityList Find(auto&& test, vs_EntityList found = {}) const {
    forEach([&](vs_CoreEntity& entity) {
      if (test(entity)) found.emplace_back(&entity);
    });
    return found;
  }
  // Those that pass every test(host, entity).
  vs_EntityList FindFromFunctions(const kv_IEntity& host, vs_EntityList found, auto&&... tests) const {
    return Find([&](vs_CoreEntity& entity) { return (tests(host, entity) && ...); }, std::move(found));
  }

  // The first comparison that is not 0 decides; a positive one puts `a` before `b`.
  struct Order {
    int (*compare)(const kv_IEntity& host, bool isAscending, const kv_IEntity& a, const kv_IEntity& b);
    bool isAscending;
  };
  template <class Pointer>
  static void SortFromFunctions(const kv_IEntity& host, std::vector<Pointer>& entities,
                                std::initializer_list<Order> orders) {
    std::ranges::stable_sort(entities, [&](const Pointer& a, const Pointer& b) {
      for (const Order& order : orders)
        if (const int result = order.compare(host, order.isAscending, *a, *b)) return result > 0;
      return false;
    });
  }

 private:
  vs_EntityList m_entities;
  std::unordered_map<std::uint32_t, vs_CoreEntity*> m_byId;
  std::vector<std::uint32_t> m_doomed;
};

// In the running mission's registry; null without one.
vs_ActorEntity* vs_FindActor(std::uint32_t uid);
