#pragma once

#include "game/actors/players/metropolis/metro_header.h"
#include "game/actors/players/net_player.h"

// The actor of the person at the device in the metropolis. It walks as the server says, under a label like the others,
// and neither fights nor turns dragon.
class Metro_Player final : public Net_Player {
 public:
  using Net_Player::Net_Player;
  void dispose() override;

  void SetLockOnTarget(std::uint32_t) override {}
  void OnMove(const kv_Vector3D& target, double speed = -1, std::uint32_t lockOnTargetId = 0, bool syncToRemote = false,
              const kv_Point* serverPos = nullptr) override;

  void SetInBound(bool inView) override;
  kv_TextLabel* HeaderText() const override { return m_header.label(); }
  void Invalidate_HeaderText(bool force = false) override { m_header.invalidate(force); }

 private:
  bool canFight() const override { return false; }
  void InitTransformer() override {}
  void TrySnapshot() override {}
  void LoadedCall() override;

  MetroHeader m_header{*this};
};
