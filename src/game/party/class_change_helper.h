#pragma once

// The classes into which the player can change. So far there is no notice of new ones.
namespace UserClassChangeHelper {
inline void CheckNewPcClassChange_NoticePopup() {}  // tells once of those that have become possible
}  // namespace UserClassChangeHelper
