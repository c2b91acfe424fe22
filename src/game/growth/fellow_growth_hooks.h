#pragma once

class kv_DefClientPacket;
struct CPacket_FELLOW_BASE_LEVEL_UP_REQ;
struct CPacket_FELLOW_BASE_LEVEL_UP_RES;
struct CPacket_FELLOW_CLASS_LEVEL_UP_REQ;
struct CPacket_FELLOW_CLASS_LEVEL_UP_RES;
struct CPacket_FELLOW_CLASS_UPGRADE_REQ;
struct CPacket_FELLOW_CLASS_UPGRADE_RES;
struct CPacket_FELLOW_GRIND_REQ;
struct CPacket_FELLOW_GRIND_RES;

// What the hooks ask of the open screens of growth. The player's data changes by each successful answer once, whether a
// screen is there or not, and a refusal has been told: a screen ends its wait, and shows a success that it has waited
// for. The fellows that were used up are gone by then.

class ReinforceReceiver {
 public:
  virtual void OnSendReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_REQ& request) = 0;
  virtual void OnRecvReinforce(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer) = 0;

 protected:
  ~ReinforceReceiver() = default;
};

class CombineReceiver {
 public:
  virtual void OnSendCombine(const CPacket_FELLOW_BASE_LEVEL_UP_REQ& request) = 0;
  virtual void OnRecvCombine(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer) = 0;

 protected:
  ~CombineReceiver() = default;
};

class BreakthroughReceiver {
 public:
  virtual void OnSendBreakthrough(const CPacket_FELLOW_CLASS_UPGRADE_REQ& request) = 0;
  // Here the player's data changes afterwards, since the show begins with the old form.
  virtual void OnRecvBreakthrough(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer) = 0;

 protected:
  ~BreakthroughReceiver() = default;
};

class GrindReceiver {
 public:
  virtual void OnSendGrind(const CPacket_FELLOW_GRIND_REQ& request) = 0;
  virtual void OnRecvGrind(const CPacket_FELLOW_GRIND_RES& answer) = 0;

 protected:
  ~GrindReceiver() = default;
};

namespace SOCKET_FELLOW {

void registerGrowthHooks(kv_DefClientPacket& packets);

}  // namespace SOCKET_FELLOW
