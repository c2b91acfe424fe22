/*
 * Writes what coupons do and how long they last, both into its own popups and into rows and popups
 * of other screens. The fill functions take a coupon's id or its place among the active coupon
 * buffs, look up the table row and write the controls by name. The detail popup is a single shared
 * one that refuses to open twice, while the popup of terms is made anew each time. Remaining times
 * come from kv_CouponBuffModel by index, so an index is only good for the list as it stands at
 * that moment.
 */
#include "game/fillers/buffs/coupon_popups.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/scenes/panel.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"

using qd_UIDataSettingHelper::localText, qd_UIDataSettingHelper::Panel;

namespace {

// Created on the heap and not deleted, so no destructor runs at the program's end, when other
// static objects may already be gone. Its state is what the three functions of
// CouponInfoPopupHelper share.
InfoPopup& detailPopup = *new InfoPopup;

// One buff of a coupon, as a line.
class kv_TileCouponBuff final : public kv_TileControl {
  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    const auto* buff = dataAs<const kv_CouponBuffType*>();
    // A place in a coupon's list can be unused, which its type None tells.
    const bool isShown = buff && buff->m_eBuff_Type > BuffType::None;
    qd_UIDataSettingHelper::SetEnableUI(this, isShown);
    if (!isShown) return;
    Set_UILabelText("label_buff",
                    kv_TextL10N::INST().GetFormat(std::uint32_t(buff->m_nBuff_NameTID), buff->m_nBuff_Value / 100.0));
  }
};

std::string description(const kv_CouponInfoType& coupon) {
  // Reads the first eight places of the list, so it must have that many. Unused ones are passed
  // too, which keeps the numbers at fixed positions in the text. 250 becomes 2.5.
  const auto v = [&](std::size_t i) { return coupon.m_vecBuffList[i].m_nBuff_Value / 100.0; };
  return kv_TextL10N::INST().GetFormat(std::uint32_t(coupon.m_nInformation), v(0), v(1), v(2), v(3), v(4), v(5), v(6),
                                       v(7));
}

std::string term(const kv_CouponInfoType& coupon) {
  const std::uint32_t text = kv_ConstTIDs::COUPONTERMINFO_EXPIRETIME;
  // The index counts along because the remaining time is asked by place, not by id. The first buff
  // of this coupon decides; if none is in force, the coupon's full term from the table is written.
  for (int index = 0; const CCouponBuffData& buff : kv_UserDB::CouponBuffModel().GetBuffListData()) {
    if (buff.m_cid == coupon.m_cidKey) return couponTimeLeft(text, index);
    ++index;
  }
  return kv_TextL10N::INST().GetFormat(text, coupon.m_nBuff_Days, coupon.m_nBuff_Hours, coupon.m_nBuff_Minutes);
}

}  // namespace

std::string couponTimeLeft(std::uint32_t textId, int index) {
  const kv_CouponBuffModel& buffs = kv_UserDB::CouponBuffModel();
  // The model may give a negative rest for a coupon that has run out; it is shown as 0.
  return kv_TextL10N::INST().GetFormat(textId, std::max(buffs.GetRemainDay(index), 0),
                                       std::max(buffs.GetRemainHour(index), 0),
                                       std::max(buffs.GetRemainMinute(index), 0));
}

void fillCouponBuff(kv_CoreLayerUI& row, int index) {
  const auto& buffs = kv_UserDB::CouponBuffModel().GetBuffListData();
  const auto* coupon =
      std::size_t(index) < buffs.size() ? kv_DataFactory::CouponInfo().Get(buffs[std::size_t(index)].m_cid) : nullptr;
  // Without a coupon the empty icon and text 0 are still written, so the row does not keep those
  // of its last item.
  const kv_IconInfoType icon = coupon ? coupon->m_Icon_Info : kv_IconInfoType{};
  row.Set_UIIcon_Category_Index("icon_buff", kv_IconCategoryName(icon.m_eIconType), icon.m_nIconIndex);
  row.Set_UILabelText("label_name", localText(coupon ? coupon->m_nNameTID : 0));
  row.Set_UILabelText("label_remaintime", couponTimeLeft(kv_ConstTIDs::TILECOUPONHISTORY_REMAINTIME, index));
}

void fillCouponHead(kv_CoreLayerUI& panel, int couponCid) {
  const auto* coupon = kv_DataFactory::CouponInfo().Get(couponCid);
  const kv_IconInfoType icon = coupon ? coupon->m_Icon_Info : kv_IconInfoType{};
  panel.Set_UILabelText("label_name", localText(coupon ? coupon->m_nNameTID : 0));
  Panel(&panel).icon("icon_coupon", icon.m_eIconType, icon.m_nIconIndex);
}

void fillCouponDetail(kv_CoreLayerUI& content, int couponCid) {
  const auto* coupon = kv_DataFactory::CouponInfo().Get(couponCid);
  if (!coupon) return;
  fillCouponHead(content, couponCid);
  content.Set_UILabelText("label_desc", description(*coupon));
}

void fillCouponTerms(kv_CoreLayerUI& content, int couponCid) {
  const auto* coupon = kv_DataFactory::CouponInfo().Get(couponCid);
  if (!coupon) return;
  fillCouponHead(content, couponCid);
  content.Set_UILabelText("label_expiretime", term(*coupon));
  // The list gets pointers into the coupon's table row, not copies, so that row has to stay in
  // place as long as the list shows them.
  std::vector<const kv_CouponBuffType*> buffs;
  for (const kv_CouponBuffType& buff : coupon->m_vecBuffList)
    if (buff.m_eBuff_Type > BuffType::None) buffs.push_back(&buff);
  auto& list = content.FindCustomId_Safety<kv_ListControl>("list_buff");
  list.setItemRendererClass<kv_TileCouponBuff>();
  list.DataProvider().Set(buffs);
}

bool CouponInfoPopupHelper::OpenPopup(int couponCid, kv_Call<> onConfirm) {
  // The popup that is open stays as it is, and the new onConfirm is dropped.
  if (detailPopup.isOpen()) return false;
  kv_CoreLayerUI* content = detailPopup.open(kv_ConstVars::COUPONINFO_RES_POPUP, std::move(onConfirm));
  if (content) fillCouponDetail(*content, couponCid);
  return content != nullptr;
}

bool CouponInfoPopupHelper::ClosePopup() { return detailPopup.close(); }

bool CouponInfoPopupHelper::IsOpenedPopup() { return detailPopup.isOpen(); }

void CouponTermInfoPopupHelper::OpenPopup(int index) {
  const auto& buffs = kv_UserDB::CouponBuffModel().GetBuffListData();
  // The list may have become shorter since the row was filled; nothing opens then.
  if (std::size_t(index) >= buffs.size()) return;
  if (kv_CoreLayerUI* content = InfoPopup().open(kv_ConstVars::COUPONTERMINFO_RES_POPUP))
    fillCouponTerms(*content, buffs[std::size_t(index)].m_cid);
}
