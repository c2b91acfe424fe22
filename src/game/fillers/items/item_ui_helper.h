#pragma once

#include <cstdint>
#include <string_view>

class kv_ColorMatrix;
class kv_CoreControl;
class kv_EquipableItemBase;
class kv_Icon;
class kv_ImageLoadable;
class kv_ItemBase;
class kv_TextLabel;
struct kv_ItemBaseInfoType;

// Single controls that show an item or a reward. Each may be null.
namespace qd_UIHelper {

// Sets the two colours (null and 0 set none), and then those of the item's wear: red when it is worn out, amber in its
// last tenth, and a blue name above its full sharpness.
void SetItemStateColor(kv_CoreControl* icon, kv_TextLabel* name, const kv_ColorMatrix* iconColor,
                       std::uint32_t nameColor, int itemCid, std::uint32_t itemUid = 0);

void SetUpIconByPresentType(int presentType, int cid, kv_Icon* icon);         // hides it for what is unknown
void SetUpLoadableImageByUrl(kv_ImageLoadable* image, std::string_view url);  // an empty one changes nothing

}  // namespace qd_UIHelper

const kv_ItemBase* ownedItem(std::uint32_t uid);  // worn, usable or not, or else in the warehouse; null for neither
// Null also when that uid is another item's: then it is not the player's, and only looks so.
const kv_EquipableItemBase* ownedEquipable(int cid, std::uint32_t uid);
bool isStructureOrMaterial(const kv_ItemBaseInfoType& item);

// Layouts give a label that tells a requirement three formats, whose colours it takes in turn.
enum LabelFormat : int { PLAIN_FORMAT, MET_FORMAT, UNMET_FORMAT };
void takeFormatColor(kv_TextLabel& label, int format);     // nothing when it lacks that one
void colorByRequirement(kv_TextLabel& label, bool isMet);  // nothing unless it has all three
