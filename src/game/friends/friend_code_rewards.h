#pragma once

class kv_CoreLayerUI;

// What the player gets once so many others have registered the own friend code, and what those get.
namespace FriendCodeRewards {

void show(kv_CoreLayerUI& screen, int friendCount);  // into the friend screen's panel

}  // namespace FriendCodeRewards
