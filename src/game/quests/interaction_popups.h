#pragma once

#include "objects/ref.h"

class kv_PopupWindow;
struct kv_NPCInteractionInfoType;

// What opens after a talk with an NPC. Null when there is nothing to show.
namespace InteractionPopups {

kv_Ref<kv_PopupWindow> PopupInteractionReward(const kv_NPCInteractionInfoType& row);
kv_Ref<kv_PopupWindow> PopupAlreadyRunningNPCQuestWarnning();  // there is room for one quest of the town's people

}  // namespace InteractionPopups
