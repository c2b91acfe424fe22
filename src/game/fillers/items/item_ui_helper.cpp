/*
 * Holds what the item views share: wear colours, pictures for presents, lookups of the player's
 * own items and label colours. Wear goes from the uid through ownedItem to a colour, which
 * SetItemStateColor lays over the caller's base colours. Nothing is kept between calls; the
 * player's models are asked anew.
 */
#include "game/fillers/items/item_ui_helper.h"

#include <optional>

#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/text/text_label.h"

namespace {

constexpr std::uint32_t WORN_OUT = 0xFF0000, NEARLY_WORN_OUT = 0xFFC000, HONED = 0x0080D1, OPAQUE = 0xFF000000;
constexpr int BREM_ICON = 56, CASH_ICON = 57, FRIEND_POINT_ICON = 78;

// A full value of 0 means that the item does not wear. Without that test its sharpness of 0 would
// count as worn out.
bool wearsOut(const kv_ItemBaseInfoType& item) {
  using Slot = ItemEquipSlotType;
  const int slot = item.m_eLink_EquipSlot;
  return (slot == Slot::Weapon || slot == Slot::Accessory || slot == Slot::FishingRod) && item.m_nSharpness_Value != 0;
}

// 0 for none.
std::uint32_t wearColor(int cid, std::uint32_t uid) {
  const auto* row = kv_DataFactory::ItemBaseInfo().Get(cid);
  if (!row || uid == 0 || !wearsOut(*row)) return 0;
  // The cast also gives null for an item that cannot be equipped.
  const auto* item = dynamic_cast<const kv_EquipableItemBase*>(ownedItem(uid));
  if (!item) return 0;
  // The order matters, as 0 would also pass the next test. With a full value of 100, 0 is worn
  // out, 1 to 10 nearly so, 11 to 100 has no colour, and 101 is honed.
  if (item->Sharpness() <= 0) return WORN_OUT;
  if (item->Sharpness() <= row->m_nSharpness_Value * 0.1) return NEARLY_WORN_OUT;
  return item->Sharpness() > row->m_nSharpness_Value ? HONED : 0;
}

// Empty for an unknown type or a cid without a row. The last three types have one fixed picture
// each and ignore the cid.
std::optional<kv_IconInfoType> presentIcon(int presentType, int cid) {
  switch (presentType) {
    case PresentType::Item:
      if (const auto* row = kv_DataFactory::ItemBaseInfo().Get(cid)) return {{row->m_eIconType, row->m_nIconIndex}};
      break;
    case PresentType::Coupon:
      if (const auto* row = kv_DataFactory::CouponInfo().Get(cid)) return row->m_Icon_Info;
      break;
    case PresentType::Fellow:
      if (kv_DataFactory::Fellow().Get(cid)) return {{IconType::FELLOW, cid}};
      break;
    case PresentType::Brem:
      return {{IconType::ETC_64, BREM_ICON}};
    case PresentType::VudezeDurozud:
      return {{IconType::ETC_64, CASH_ICON}};
    case PresentType::FriendPoint:
      return {{IconType::ETC_64, FRIEND_POINT_ICON}};
  }
  return std::nullopt;
}

}  // namespace

// The base colours go in first and wear comes on top. Without an iconColor, the wear tint joins
// whatever colour the icon already has, so repeated calls add up.
void qd_UIHelper::SetItemStateColor(kv_CoreControl* icon, kv_TextLabel* name, const kv_ColorMatrix* iconColor,
                                    std::uint32_t nameColor, int itemCid, std::uint32_t itemUid) {
  if (icon && iconColor) icon->setLocalColor(*iconColor);
  if (name && nameColor != 0) name->DefaultFormat().color = nameColor;
  const std::uint32_t wear = wearColor(itemCid, itemUid);
  if (wear == 0) return;
  // A honed item colours its name but not its icon. Wear colours carry no alpha, so it is added
  // here.
  if (icon && wear != HONED) icon->LocalColor().concatToColor(OPAQUE | wear);
  if (name) name->DefaultFormat().color = wear;
}

void qd_UIHelper::SetUpIconByPresentType(int presentType, int cid, kv_Icon* icon) {
  if (!icon) return;
  const auto picture = presentIcon(presentType, cid);
  // Set both ways, so that an icon hidden for one present comes back for the next.
  icon->setVisible(picture.has_value());
  if (!picture) return;
  icon->SetCategory(picture->m_eIconType);
  icon->index = picture->m_nIconIndex;
}

void qd_UIHelper::SetUpLoadableImageByUrl(kv_ImageLoadable* image, std::string_view url) {
  if (image && !url.empty()) image->setImage(url);
}

// Worn items are asked for first, then the item model.
const kv_ItemBase* ownedItem(std::uint32_t uid) {
  if (const kv_ItemBase* worn = kv_UserDB::EquipModel().GetEquipItem(uid, true)) return worn;
  return kv_UserDB::ItemModel().GetItem(uid);
}

// The cid must match as well, so that the state of one item is never shown with the table rows of
// another.
const kv_EquipableItemBase* ownedEquipable(int cid, std::uint32_t uid) {
  const auto* const item = uid != 0 ? dynamic_cast<const kv_EquipableItemBase*>(ownedItem(uid)) : nullptr;
  return item && item->itemCID() == cid ? item : nullptr;
}

bool isStructureOrMaterial(const kv_ItemBaseInfoType& item) {
  return item.m_eItem_Category == ItemCategoryType::Structure || item.m_eItem_Category == ItemCategoryType::Material;
}

void takeFormatColor(kv_TextLabel& label, int format) {
  const auto& formats = label.textGraphic().Formats();
  // A negative format becomes a huge size_t and fails this test too.
  if (std::size_t(format) < formats.size()) label.DefaultFormat().color = formats[std::size_t(format)].color;
}

void colorByRequirement(kv_TextLabel& label, bool isMet) {
  // A label without the unmet format keeps its colour in both cases, so that it does not show one
  // state and miss the other.
  if (label.textGraphic().Formats().size() > UNMET_FORMAT) takeFormatColor(label, isMet ? MET_FORMAT : UNMET_FORMAT);
}
