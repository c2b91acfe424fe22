/*
 * Lists the recipes open in a building and carries a craft from the request to its result.
 * UpdateItemList() fills m_openings, from which Craft() takes the opening id for the request, so a
 * recipe must have been listed before it can be sent. A good answer plays the making scene and
 * then opens the result popup, and EndCraft() rebuilds the lists afterwards. Recipes shown as new
 * are marked as seen only when the store closes.
 */
#include "game/items/crafting/store_craft_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/text_l10n.h"
#include "game/items/crafting/craft_openings.h"
#include "game/items/crafting/craft_success_layer.h"
#include "game/items/crafting/recipe_view.h"
#include "game/items/crafting/store_craft_result_screen.h"
#include "game/items/crafting/store_craft_tile.h"
#include "game/scenes/panel.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/lists/list_control.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using T = kv_ConstTIDs;

namespace {

std::string errorText(int code) {
  switch (code) {
    case -28797:
    case -29989:
      // Two codes share this text, and the code is put into it so that they can be told apart.
      return kv_TextL10N::INST().GetFormat(T::CRAFT_IMPOSSIBLE, code);
    case -28790:
      return localText(T::ITEM_LACK_OF_BREM);
    case -28791:
      return localText(T::CRAFT_LACK_OF_MATERIALS);
    case -29972:
      return localText(T::CRAFT_INVEN_FULL_MSG);
    default:
      return "";
  }
}

}  // namespace

void StoreCraft_UI::OpenErrorPopup(int errorCode) {
  kv_DialogCloser::tell("", errorText(errorCode), localText(T::CONFIRM_OK));
}

void StoreCraft_UI::UpdateNoti() { CraftOpenings::updateMarks(); }

void StoreCraft_UI::InitializedCall() {
  Store_UI::InitializedCall();
  m_ListItem->setItemRendererClass<StoreCraft_Item_Tile>();
}

void StoreCraft_UI::ActivedCall() {
  Store_UI::ActivedCall();
  if (ms_BuildingInfo) CraftOpenings::markVisited(ms_BuildingInfo->m_cidKey);
  // Each visit starts anew, so DeActivatingCall() raises its event once, whether one thing was
  // made or five.
  m_hasCrafted = false;
}

void StoreCraft_UI::DeActivatingCall() {
  if (m_hasCrafted && kv_UserDB::exists())  // it has gone when the client ends
    kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::TRIGGER, std::string("Craft"));
  // Marking waits until here so that a change of category doesn't take the new marks away during
  // the visit. A recipe may be listed twice, since each rebuild of the rows adds it again.
  for (const int recipe : std::exchange(m_shownAsNew, {})) CraftOpenings::markSeen(recipe);
  Store_UI::DeActivatingCall();
}

// Without a building the recipes stay as they were.
void StoreCraft_UI::UpdateItemList() {
  if (!BuildingLevelInfo()) return;
  m_openings.clear();
  std::vector<CraftData> rows;
  CraftOpenings::forEach(*BuildingLevelInfo(), [&](const kv_CraftInfoType& recipe, const kv_CraftOpenInfoType& row) {
    if (CurrentCategory() != CATEGORY_ALL && CurrentCategory() != recipe.m_eCraft_Category) return;
    // A recipe opened by several rows is listed once, under the last of them: if rows 10 and 20
    // both open recipe 5, there is one tile and m_openings[5] is 20.
    if (!m_openings.insert_or_assign(recipe.m_cidKey, row.m_cidKey).second) return;
    rows.push_back({&recipe, CraftOpenings::isNew(recipe), IsCanCraft(recipe)});
    if (rows.back().is_new) m_shownAsNew.push_back(recipe.m_cidKey);
  });
  // What can be made comes first, then the higher category order: (true, 3), (true, 1), (false,
  // 9). Equal rows keep the order in which they were found.
  std::ranges::stable_sort(rows, std::greater{}, [](const CraftData& row) {
    return std::pair(row.is_can, row.craft->m_nCraft_Category_Order);
  });
  showRows(rows, &CraftData::craft);
}

// --- Crafting ---

void StoreCraft_UI::Craft(const kv_CraftInfoType& recipe) {
  // Asked again, since money and materials may have changed after the row was built.
  if (!IsCanCraft(recipe)) {
    kv_DialogCloser::tell(localText(T::CRAFTSTORE_PRODUCT_EQUIP_AGREEMENT_01),
                          localText(T::CRAFTSTORE_PRODUCT_EQUIP_AGREEMENT_02), localText(T::CONFIRM_OK));
    return;
  }
  const auto opening = m_openings.find(recipe.m_cidKey);
  if (opening == m_openings.end()) return;  // another building's
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CRAFT_ITEM_REQ{CraftOpenCID(opening->second), recipe.m_cidKey});
}

void StoreCraft_UI::OnSendCraft(const CPacket_CRAFT_ITEM_REQ&) { beginRequest(); }

void StoreCraft_UI::OnRecvCraft(const CPacket_CRAFT_ITEM_RES& answer) {
  if (!endRequest(answer.m_sErrorCode)) return;
  m_hasCrafted = true;
  // The answer is copied, because the result may be shown long after this call, when the making
  // scene has ended.
  const auto showResult = [made = answer] {
    kv_UIMgr::INST->ckey_active<StoreCraft_Result_UI>(
        UIFileCID::StoreCraft_Result, kv_UIMgr::INST, [made](StoreCraft_Result_UI& popup) {
          popup.SetRewardItem(made.m_RewardItemUID, made.m_RewardItemCID, made.m_nRewardItemCount);
        });
  };
  if (BuildingLevelInfo()) LayerCraftSucessUI::play(*BuildingLevelInfo(), showResult);
  else showResult();
}

void StoreCraft_UI::EndCraft() {
  UpdateCategoryList();
  UpdateItemList();
}
