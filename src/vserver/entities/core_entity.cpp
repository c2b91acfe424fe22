/*
 * Covers an entity's release, its change of side and its placing on whole coordinates.
 */
#include "vserver/entities/core_entity.h"

#include "base/maths/numbers.h"
#include "vserver/network/notices.h"
#include "world/entities/server_uid.h"

void vs_CoreEntity::dispose() {
  // The id is replaced before its release, so disposing twice never releases a uid that may by
  // then belong to another.
  vs_UIDUtil::ReleaseUID(std::exchange(m_id, DISPOSED_ID));
  kv_EventDispatcher::dispose();
}

kv_Parameter& vs_CoreEntity::Stats() { throw std::logic_error("this entity has no stats"); }

void vs_CoreEntity::OnChangeAllianceType(int alliance) {
  m_alliance = alliance;
  qdvs_NetworkHelper::BroadCastAllianceChange(*this, alliance);
}

void vs_CoreEntity::ResetPosFromVector3D(const kv_Vector3D& position) {
  ResetPos(kv_ToInt(position.x), kv_ToInt(position.y));
}
