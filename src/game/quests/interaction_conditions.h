#pragma once

struct kv_NPCInteractionInfoType;

// When an NPC offers an interaction, by the player's data.
namespace InteractionConditions {

bool isOpen(const kv_NPCInteractionInfoType& row);  // all that it asks for holds. One that asks for nothing never opens
bool isClosed(const kv_NPCInteractionInfoType& row);  // what it was about is done

}  // namespace InteractionConditions
