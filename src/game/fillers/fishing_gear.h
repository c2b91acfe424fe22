#pragma once

class kv_CoreLayerUI;
class kv_EquipItemBase;
struct kv_ItemBaseInfoType;

// The rod and the lure with which the player fishes. Null for none, also for a rod that the player cannot use.
kv_EquipItemBase* wornRod();
const kv_ItemBaseInfoType* chosenLure();

bool checkTackle();  // both, and one of the lure in the bag; else it says so

void showRodDetails();
void showLureDetails();

// Their two blocks on a screen, whose ids end in "_rod" and "_lure". A block is empty without its item. A tap on an
// icon opens its details.
void bindFishingGear(kv_CoreLayerUI& screen);
void showFishingGear(kv_CoreLayerUI& screen);
