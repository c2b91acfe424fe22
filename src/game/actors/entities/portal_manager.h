#pragma once

#include <cstdint>

class kv_CoreEntity;
class kv_IGeometryWorld;
class kv_Portal;

// The portals of the sector that is loaded, in the order of their registration. It only observes them.
namespace PortalManager {

void Reset();
bool Regist(kv_Portal& portal);  // false when its id is there already

// Both show or hide them, and say that they have opened: the first for each that was closed, the second for each.
void SetEnableAll(bool bEnable);
void SetMultiEnableAll(bool bEnable);  // with the animation of a multiplayer portal,
void SetMultiWaitIdle();               // until this
bool IsEnable(std::uint32_t uid);
kv_Portal* GetMultiPortal();  // the first enabled one

// The first enabled one within whose pick box the target's foot is.
kv_Portal* Detecting(const kv_IGeometryWorld* geoworld, const kv_CoreEntity* target);
inline bool IsStayDetect(const kv_IGeometryWorld* geoworld, const kv_CoreEntity* target) {
  return Detecting(geoworld, target) != nullptr;
}

}  // namespace PortalManager
