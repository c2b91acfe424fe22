/*
 * Sets up the pages on which something grows and gives them shared helpers for asking, paying and
 * showing buffs. The helpers for money, buffs and items keep nothing between calls but read
 * kv_UserDB each time, so a page must call them again once those have changed. confirmUsingUp is
 * the one that works over time: its last step runs from the answer to a dialog.
 */
#include "game/growth/growth_screen.h"

#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/buff_models.h"
#include "player/items/item.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/text/text_label.h"

using namespace qd_UIDataSettingHelper;

GrowthScreen::GrowthScreen() { SetBackKey(kv_BackKey_BackHome::INST()); }

void GrowthScreen::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
}

void confirmUsingUp(const MaterialSlots& slots, std::uint32_t question, std::uint32_t warning, kv_Call<> onYes) {
  PopupHelper::confirm(localText(question), [slots, warning, onYes = std::move(onYes)] {
    // The slots are a copy from the time of the question, but whether their fellows are in the
    // party is looked up when the player says yes.
    if (slots.isAnyInPartyOrPartner()) PopupHelper::confirm(localText(warning), onYes);
    else onYes();
  });
}

void showMoneyNeeded(const kv_CoreLayerUI& screen, int brem, bool isShown) {
  auto& label = screen.FindCustomId_Safety<kv_TextLabel>("label_consume_brem");
  const bool isEnough = kv_UserDB::UserStatusModel().Brem() >= brem;
  label.DefaultFormat().color = isEnough ? kv_ConstVars::COMBINE_COL_BREM_FULL : kv_ConstVars::COMBINE_COL_BREM_LACK;
  label.setText(std::to_string(isShown ? brem : 0));
}

void showBuffTitle(kv_CoreLayerUI& screen, int buffType, std::uint32_t text) {
  constexpr int PERCENT = 100;  // in 1/10000
  const CBuffData* const buff = kv_UserDB::BuffModel().GetBuffData(buffType);
  const Panel panel = &screen;
  panel.enable("group_default_title", !buff);
  panel.enable("group_buff_title", buff);
  // The value counts in 1/10000, so 1500 / 100 is shown as 15.
  panel.text("label_buff_title", buff ? kv_TextL10N::INST().GetFormat(text, buff->m_nvalue / PERCENT) : "", buff);
}

bool canPlayerPay(const GrowthCost& cost) { return cost.isPayable(kv_UserDB::UserStatusModel().Brem(), firstStackOf); }

int firstStackOf(int itemCid) {
  const kv_ItemBase* const item = kv_UserDB::ItemModel().GetWarehouseItem(itemCid);
  return item ? item->stack() : 0;
}
