/*
 * Opens the popup that answers an upgrade and, when it is confirmed, tells the upgrade screen. An
 * error code of 0 leads to the new item with a repeating effect behind it, and any other code to a
 * message. Both windows get the same handler, made before the window exists and joined to it by
 * the closer. The new item may come later than the answer, and the contents are then filled a
 * second time.
 */
#include "game/items/crafting/upgrade_result.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "effect/effect_mgr.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/items/item_receivers.h"
#include "game/scenes/panel.h"
#include "player/items/item.h"
#include "ui/popups/dialog_closer.h"
#include "ui/popups/popup_manager.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace {

using Window = kv_PopupManager::Window;

std::uint32_t errorText(int code) {
  // Three codes share one text. A code that isn't listed gives 0 as the text id.
  if (code == -28797 || code == -29989 || code == -28791) return kv_ConstTIDs::ITEM_NOT_EXIST;
  return code == -28790 ? kv_ConstTIDs::ITEM_LACK_OF_BREM : 0;
}

Window openError(int code, const kv_UIHandler& confirm) {
  return kv_PopupManager::INST->PopupCommonDialog_Style_1("CRAFT_REWARD_EQUIPMENT", localText(errorText(code)),
                                                          localText(kv_ConstTIDs::BTN_OK), confirm, {}, nullptr,
                                                          {.options = kv_PopupManager::E_OPT_SHOW_TITLE});
}

const kv_ItemBaseInfoType* rowOfOwned(std::uint32_t uid) {
  const kv_ItemBase* item = ownedItem(uid);
  return item ? item->itemInfo() : nullptr;
}

void fill(kv_CoreLayerUI& content, std::uint32_t itemUid) {
  const kv_ItemBaseInfoType* const row = rowOfOwned(itemUid);
  content.Set_UILabelText_Key("label_craftinfo", kv_ConstTIDs::SOCKETITEM_UPGRADE_ITEM_RES_2);
  content.Set_UIItemIcon_ItemType("icon_reward", row, 0);
  content.Set_UILabelText_Key("label_reward_name", row ? std::uint32_t(row->m_nName_TID) : 0);
  content.Set_UILabelText("label_reward_num", "1");
  // Without the item there is nothing to tell about, so the button is bound by the later call that
  // finds it.
  if (!row || !content.FindCustomId("btn_info")) return;
  content.onClick("btn_info", [&content, row, itemUid] {
    ItemDetailViewHelper::Show(content.FindCustomId("icon_reward"), row->m_cidKey, itemUid);
  });
}

Window openSuccess(std::uint32_t itemUid, const kv_UIHandler& confirm) {
  // Refusing does the same as confirming, so the effect is stopped and the screen is told either
  // way.
  const Window window = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::SOCKETITEM_UPGRADE_ITEM,
      {.title = localText(kv_ConstTIDs::SOCKETITEM_UPGRADE_ITEM_RES), .handlers = {confirm}, .refusal = confirm});
  if (!window) return nullptr;
  kv_CoreLayerUI& content = window->content();
  fill(content, itemUid);
  if (!ownedItem(itemUid))  // it may come after the answer
    kv_UIMgr::INST->when([=, held = kv_Weak(&content)] { return !held.lock() || ownedItem(itemUid); },
                         {&content, [=, &content] { fill(content, itemUid); }});
  const int effect = kv_ConstVars::STORECRAFTRESULT_EFFECT_ID;
  kv_EffectMgr::INST->RegistFromKey(effect);
  kv_EffectMgr::INST->PlayFromKey(window.get(), effect, DepthType::back, {.repeat = true});
  return window;
}

void onConfirmed(const Window& window, std::uint32_t itemUid) {
  if (window) kv_EffectMgr::INST->StopOwner(window.get());
  // This is reached after an error too. OnItemUpgrade() says nothing when the uid is not that of
  // an owned item.
  if (auto* screen = kv_OpenScreen<UpgradeReceiver>(UIFileCID::ItemUpgrade)) screen->OnItemUpgrade(itemUid);
}

}  // namespace

void openUpgradeResult(int errorCode, std::uint32_t newItemUid) {
  if (!kv_PopupManager::INST) return;
  kv_DialogCloser closer;
  // The handler asks its copy of the closer for the window only when it runs, by which time
  // watch() has been given it.
  const kv_UIHandler confirm = closer.closing([closer, newItemUid] { onConfirmed(closer.dialog(), newItemUid); });
  closer.watch(errorCode != 0 ? openError(errorCode, confirm) : openSuccess(newItemUid, confirm));
}
