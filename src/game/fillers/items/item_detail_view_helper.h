#pragma once

#include <cstdint>
#include <string_view>

#include "base/maths/geometry.h"

class kv_CoreControl;
class kv_ItemBase;
struct CFellowData;

// Opens the popup that tells all about an item or a fellow. A view stands in the middle of the screen, whatever was
// tapped, and closes itself. Nothing opens while the loading screen is up. With a uid of 0, or one that the player does
// not hold, a view shows what the tables say.
namespace ItemDetailViewHelper {

bool Show(kv_CoreControl* target, int itemCid, std::uint32_t itemUid = 0);  // true when the item has *no* view
void Show(const kv_ItemBase* item);                                         // nothing for none
void ShowAt(kv_Point position, int itemCid, std::uint32_t itemUid = 0);
// These are true unless the loading screen is up.
bool ShowFellowInfo(int fellowCid, std::uint32_t fellowUid = 0);
bool ShowFellowInfoByData(int fellowCid, const CFellowData* fellow);  // another player's; it is copied

void Hide();  // closes the default view, but only after a Show that found no view
void CreateUI();
void CloseAll();
void DestroyAll();

bool IsCanItemUpgrade(int itemCid);
int ConvertIconTypeToString(std::string_view name);  // the IconType of that name, in any case; else 0

// Each gives 0 for a value that it does not know, which as a text id is the empty text.
std::uint32_t EquipSlotNameTID(int slot);
int EquipSlotIconIndex(int slot);
std::uint32_t ElementalNameTID(int element);
int ItemIconGradeIndex(int grade);  // a cell

}  // namespace ItemDetailViewHelper
