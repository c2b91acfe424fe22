#pragma once

#include <cstdint>

class kv_DefClientPacket;

// What the hooks ask of the screen UIFileCID::EnergyGauge, open or not. Times are seconds.
class EnergyGaugeReceiver {
 public:
  virtual void SetInitInfo(int coolTime, int current, int maximum, int remainingTime) = 0;
  virtual void SetChangeApGage(int current, std::uint32_t remainingTime) = 0;

 protected:
  ~EnergyGaugeReceiver() = default;
};

// The layer that offers to play a mission again.
class MissionRetryScene {
 public:
  virtual void UpdateAPLabel() = 0;

 protected:
  ~MissionRetryScene() = default;
};

// The energy gauge's answers. They change no model: the player's energy follows the status notice alone.
namespace SOCKET_ENERGY_GAGE {

void registerHooks(kv_DefClientPacket& packets);

enum : int { CostType_None, CostType_Cash, CostType_Brem };  // of CPacket_RECOVER_ENERGY_REQ

}  // namespace SOCKET_ENERGY_GAGE
