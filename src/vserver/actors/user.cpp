#include "vserver/actors/user.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "vserver/results.h"

vs_User::vs_User(vs_Party party)
    : vs_ActorEntity(party.uid(), party.login.m_UserBasicInfo.m_ActorBasicInfo.m_cid, EntityType::USER,
                     AllianceType::PC, -1, -1),
      m_party(std::move(party)),
      m_classInfo(kv_DataFactory::Class().Get(m_party.login.m_UserBasicInfo.m_nClass)) {
  setDIR(kv_eDIR::RIGHTDOWN);
}

bool vs_User::Create() { return m_classInfo && vs_ActorEntity::Create(); }

void vs_User::dispose() {
  m_fellows.clear();
  vs_ActorEntity::dispose();
}

int vs_User::ChangeClassDragonStart() { return vs_Result::DRAGON_NO_FORM; }
int vs_User::GetDragonCid() const { return 0; }
void vs_User::RestoreLP(std::uint32_t, int, int, int, int, int, int) {}
void vs_User::RemoveLP(int, int, int) {}
