#pragma once

// What the screens of a building need to know about it.
namespace qd_BuildingInfoHelper {

inline int CURRENT_OPEN_BUILDING_BUILDINGLEVELCID = 0;  // of the building whose screen is being opened

}  // namespace qd_BuildingInfoHelper
