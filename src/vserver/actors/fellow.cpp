#include "vserver/actors/fellow.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "vserver/actors/user.h"
#include "vserver/network/notices.h"

vs_Fellow::vs_Fellow(vs_User& user, std::uint32_t fellowUid, std::uint32_t uid, int fellowCid, int classCid, int,
                     int classLevel, int formationIndex, kv_Parameter)
    : vs_ActorEntity(uid, fellowCid, EntityType::FELLOW, AllianceType::Blue, 0, 0),
      m_user(&user),
      m_fellowUid(fellowUid),
      m_info(kv_DataFactory::Fellow().Get(fellowCid)),
      m_classInfo(kv_DataFactory::Class().Get(classCid)),
      m_classLevel(classLevel),
      m_formationIndex(formationIndex) {
  setDIR(kv_eDIR::RIGHTDOWN);
}

bool vs_Fellow::Create() { return m_info && m_classInfo && vs_ActorEntity::Create(); }

vs_User* vs_Fellow::leader() const { return m_user.lock().get(); }

void vs_Fellow::OnNofity_EnterIn() { qdvs_NetworkHelper::BroadCastFellow(*this, m_classInfo, m_classLevel); }
