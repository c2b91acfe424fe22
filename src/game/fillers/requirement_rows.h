#pragma once

#include <cstdint>
#include <string>

class kv_CoreLayerUI;
struct kv_ItemBaseInfoType;

// The lines of a tile that tell for which class and gender an item is: "label_class" and "label_gender", each on its
// panel, both in one place. The gender shows only where it shuts the player out, and the class nowhere for materials
// and decorations.
struct RequirementTexts {
  std::uint32_t forClass, forGender, male, female;
};
void showRequirements(kv_CoreLayerUI& tile, const kv_ItemBaseInfoType& item, const RequirementTexts& texts);
void hideRequirements(kv_CoreLayerUI& tile);

bool suitsPlayersClass(const kv_ItemBaseInfoType& item);
bool suitsPlayersGender(const kv_ItemBaseInfoType& item);

const std::string& classNameText(int classCid);  // "No class" for 0
