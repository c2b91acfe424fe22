#pragma once

#include <vector>

#include "objects/listeners.h"
#include "objects/ref.h"

class kv_CoreLayerUI;
class kv_World;
struct kv_MapEntityInfo;
struct kv_ZoneExInfoType;
struct kv_ZoneSectorExType;

// Raised on the player's data, at once: listen by kv_UserDB::AddEventListener.
struct kv_EventType_MiniMap {
  static inline const kv_EventType<> UPDATE_MINIMAP_DATA{"updateminimapdata"};  // another map has been loaded
  static inline const kv_EventType<> SET_GUIDE_TARGET{"setguidetarget"};
  static inline const kv_EventType<> UNSET_GUIDE_TARGET{"unsetguidetarget"};
};

// What all map views show: the running scene's sector, what stands there, and the one of these that the player has
// chosen as guide target. Records belong to the loaded map: they go with it, and the guide target is forgotten then.
namespace qd_MiniMapHelper {

// Takes zone and sector of the running scene. Each scene calls it when its map has loaded.
bool InitMiniMapData();
void ClearMiniMapData();  // but for the guide target
bool IsInitializedMiniMapData();

// Each is null when there is none.
const kv_ZoneExInfoType* ZoneData();
const kv_ZoneSectorExType* SectorData();
const kv_World* MapData();

const kv_MapEntityInfo* GuideTarget();
void setGuideTarget(const kv_MapEntityInfo* target);
// By how many degrees to turn an arrow that points down, clockwise: from -90 to 270. NaN where the player stands on the
// target, and without one.
double GuideTargetDirection();

// The portals and buildings of the map, for the mission's difficulty.
std::vector<const kv_MapEntityInfo*> GetMiniMapObjectData();

// Layers that the UI manager knows: whoever asks for one destroys it there. They survive a change of place.
kv_Ref<kv_CoreLayerUI> CreateMiniMapObjectIcon(const kv_MapEntityInfo& record);
kv_Ref<kv_CoreLayerUI> CreateMiniMapObjectLabel(const kv_MapEntityInfo& record);
kv_Ref<kv_CoreLayerUI> CreatePlayerObject();

}  // namespace qd_MiniMapHelper
