/*
 * Makes partner actors from the server's records and supplies what sets a fellow apart from the
 * user class beneath it. Both creation functions end in one template, which finds the fellow's
 * row, builds the actor, fills speed and stats, places it and starts loading its model. The
 * overrides of the class template then take constants and stats from the fellow's row, where a
 * user has the row of its character.
 */
#include "game/actors/players/multiplayer/partners.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/text_l10n.h"
#include "game/actors/actor_events.h"
#include "render/texture_proxy.h"
#include "world/actors/status_helper.h"
#include "world/entities/entity_helper.h"

namespace {

std::string nameOf(int fellowCid) {
  const kv_FellowNPCInfoType* const row = kv_DataFactory::Fellow().Get(fellowCid);
  return row ? kv_TextL10N::INST().Get(std::uint32_t(row->m_Text_Info.m_nName_TID)) : "";
}

// `ids` are the constructor arguments that precede the fellow's cid: the partner uid alone for a
// Net_User_Partner, the fellow uid and then the partner uid for a Net_Player_Partner.
template <class Partner, class... Ids>
kv_Ref<Partner> createPartner(const CActorBasicData& basics, const CFellowData& fellow, Ids... ids) {
  const kv_FellowNPCInfoType* const row = kv_DataFactory::Fellow().Get(fellow.m_FellowCID);
  if (!row) return nullptr;
  const auto partner = kv_MakeEntity<Partner>(ids..., fellow.m_FellowCID, fellow.m_ClassCID, fellow.m_sLevel,
                                              fellow.m_sClassLevel, row->m_eFellow_Gender);
  if (!partner) return nullptr;
  partner->setSpeed(basics.m_nMoveSpeed);
  qd_StatusHelper::CopyStatsFrom_ActorBasicData(basics, partner->Stats());
  // Copied after the basic data, so a stat that both of them write ends with the fellow's value.
  qd_StatusHelper::CopyStatsFrom_FellowData(fellow, partner->Stats());
  partner->ResetPosFromPoint(basics.m_vPos);
  if (const auto* const resource = qd_EntityHelper::FindClassResourceInfo(partner->ClassInfo(), row->m_eFellow_Gender))
    partner->Load(resource->m_ModelResource.m_Resource_BinFile);
  return partner;
}

}  // namespace

template <class User>
Net_Partner<User>::Net_Partner(std::uint32_t partnerUid, int fellowCid, int classCid, int level, int classLv,
                               int gender)
    : User(partnerUid, fellowCid, classCid, level, classLv, gender, nameOf(fellowCid)),
      m_fellowInfo(kv_DataFactory::Fellow().Get(fellowCid)) {
  // The base constructor has looked up the fellow's cid among the player characters. Whatever it
  // found there does not describe this actor.
  this->m_info = nullptr;
}

template <class User>
kv_Parameter Net_Partner<User>::CreateStats() {
  // The base runs with a null character row, so the level and class values of the fellow are added
  // afterwards, and only if there is a class row.
  kv_Parameter stats = User::CreateStats();
  if (this->m_classInfo)
    qd_StatusHelper::InitialUpdateFellowInfo(m_fellowInfo, this->m_classInfo->m_cidKey, this->m_nLevel,
                                             this->m_nClassLv, 0, stats);
  return stats;
}

template <class User>
bool Net_Partner<User>::takeCharacterRow() {
  // Only the fellow's row is required. A user is also refused without a class row, but here
  // takeConstants just leaves the class part out.
  if (m_fellowInfo) this->takeConstants(m_fellowInfo->m_Levelup_Info, m_fellowInfo->m_cidActCID);
  return m_fellowInfo != nullptr;
}

template <class User>
void Net_Partner<User>::ReLoadBaseModel() {
  this->onLoadClassRes();
}

template <class User>
void Net_Partner<User>::onLoadEquipItemRes() {
  // Goes straight to kv_ActorEntity, so the version of Net_User does not run for a partner.
  kv_ActorEntity::onLoadEquipItemRes();
}

template <class User>
void Net_Partner<User>::DispatchHideEvent() {
  this->dispatchEventWith(kv_EventType_NetEntity::FELLOW_SWITCH_TO_PLAYER, this->GetPartnerSnapshot());
}

template <class User>
void Net_Partner<User>::DispatchShowEvent() {
  this->dispatchEventWith(kv_EventType_NetEntity::FELLOW_SWITCH_TO_PARTNER, this->Snapshot());
}

// The member bodies exist only here, and the header declares both instantiations extern. Another
// user type needs a line in both places, or it will not link.
template class Net_Partner<Net_User>;
template class Net_Partner<Net_Player>;

namespace qd_EntityCreationHelper {

kv_Ref<Net_Player_Partner> CreatePlayerMultiSwitchingFellow(std::uint32_t partnerUid, const CActorBasicData* basics,
                                                            const CFellowData* fellow) {
  if (!basics || !fellow) return nullptr;
  return createPartner<Net_Player_Partner>(*basics, *fellow, fellow->m_FellowUID, partnerUid);
}

kv_Ref<Net_User_Partner> CreateUserMultiSwitchingFellow(std::uint32_t partnerUid, const CActorBasicData* basics,
                                                        const CFellowData* fellow) {
  return basics && fellow ? createPartner<Net_User_Partner>(*basics, *fellow, partnerUid) : nullptr;
}

}  // namespace qd_EntityCreationHelper
