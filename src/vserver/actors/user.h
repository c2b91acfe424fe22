#pragma once

#include "vserver/actors/actor_entity.h"
#include "vserver/actors/fellow.h"
#include "vserver/party.h"

struct kv_ClassInfoType;

// A player's own character, and the leader of its fellows. All that it knows of the player is in its party.
class vs_User : public vs_ActorEntity {
 public:
  explicit vs_User(vs_Party party);
  bool Create() override;  // false without a class row
  void dispose() override;

  vs_User* leader() const override { return const_cast<vs_User*>(this); }
  const vs_Party& party() const { return m_party; }
  const kv_ClassInfoType* ClassInfo() const { return m_classInfo; }

  // In the order of the formation. The dead stay listed, also once a teleport has disposed them: test them.
  const std::vector<kv_Ref<vs_Fellow>>& fellows() const { return m_fellows; }
  void addFellow(kv_Ref<vs_Fellow> fellow) { m_fellows.push_back(std::move(fellow)); }
  int formationType() const { return m_formationType; }  // a kv_FellowFormationType
  void setFormationType(int type) { m_formationType = type; }

  int ChangeClassDragonStart();
  int GetDragonCid() const;
  void RestoreLP(std::uint32_t uidReasoner, int amount, int reason, int effectCid, int itemGroupCid, int pointsPerItem,
                 int itemCount);
  void RemoveLP(int amount, int reason, int effectCid);

 private:
  const vs_Party m_party;
  const kv_ClassInfoType* m_classInfo;
  std::vector<kv_Ref<vs_Fellow>> m_fellows;
  int m_formationType = 0;
};
