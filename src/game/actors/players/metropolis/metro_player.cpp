#include "game/actors/players/metropolis/metro_player.h"

#include "base/maths/numbers.h"
#include "data/constants/constant_table.h"

void Metro_Player::dispose() {
  m_header.setInView(false);
  Net_Player::dispose();
}

void Metro_Player::SetInBound(bool inView) {
  Net_Player::SetInBound(inView);
  m_header.setInView(inView && !IsGone());
}

// The city's own pace comes on top of the speed that the model has, or that the server tells.
void Metro_Player::LoadedCall() {
  Net_Player::LoadedCall();
  setSpeed(kv_ToInt(Speed() * kv_ConstantTable::INST().m_fMetroMoveSpeed_Constant));
}

void Metro_Player::OnMove(const kv_Vector3D& target, double speed, std::uint32_t lockOnTargetId, bool syncToRemote,
                          const kv_Point* serverPos) {
  if (speed > 0) speed *= kv_ConstantTable::INST().m_fMetroMoveSpeed_Constant;
  Net_Player::OnMove(target, speed, lockOnTargetId, syncToRemote, serverPos);
}
