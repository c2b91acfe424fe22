#include "vserver/actors/actor_entity.h"
#include "vserver/results.h"

int vs_ActorEntity::GetCurSpeed() const {
  return Stats().GetInt(IsInCombat() ? kv_EStatsBasic::COMBAT_MOVE_SPEED : kv_EStatsBasic::NORMAL_MOVE_SPEED);
}

void vs_ActorEntity::ResetPos(int x, int y) {
  vs_ServerEntity::ResetPos(x, y);
  m_targetPos = CurPos();
  m_path.clear();
}

int vs_ActorEntity::OnMove(const kv_Vector3D&) { return vs_Result::CANNOT_MOVE; }
int vs_ActorEntity::DoMove(const kv_Vector3D&) { return vs_Result::NOT_WALKABLE; }
void vs_ActorEntity::OnStop(int) {}
int vs_ActorEntity::OnAttack(std::uint32_t, bool) { return vs_Result::NO_ATTACK_TARGET; }
int vs_ActorEntity::OnActiveSkill(std::uint32_t, int, bool, bool, bool) { return -1; }
void vs_ActorEntity::CancelSkill() {}
void vs_ActorEntity::OnDie(std::uint32_t, int, bool, bool) { SetVitalTag(kv_VitalType::DEAD); }
bool vs_ActorEntity::Resurrection(bool, double) { return false; }
