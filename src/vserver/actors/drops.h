#pragma once

#include <cstdint>
#include <map>

class kv_EffectParam;
class vs_ActorEntity;
class vs_Monster;
class vs_User;
struct CInstanceItemExData;
struct kv_InstanceItemGroupInfoType;

// What a user and its fellows have knocked out of monsters, and it has not collected yet: sparks of limit points and
// healing items. The clients show them and say when they are picked up.
class vs_Drops {
 public:
  explicit vs_Drops(vs_User& owner);

  // The striker is the user or one of its fellows.
  void dropForHit(const vs_Monster& monster, const vs_ActorEntity& striker, const kv_EffectParam& blow);
  // The excess is the damage that was not needed. A kill may also leave a reward box.
  void dropForKill(const vs_Monster& monster, const vs_ActorEntity& striker, const kv_EffectParam& blow, bool isHitToo,
                   int excess);

  // Grants as many as lie there; false unless all did. Healing items don't help the dead.
  bool collect(const CInstanceItemExData& items, int actionKey);

 private:
  void drop(const vs_Monster& monster, const kv_EffectParam& blow, double points, bool withHealing);

  vs_User& m_owner;
  const kv_InstanceItemGroupInfoType* const m_healingItem;  // null where the table has none
  std::map<int, std::int64_t> m_lying;                      // by their group
};
