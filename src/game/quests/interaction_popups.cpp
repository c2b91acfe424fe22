/*
 * Builds the windows that follow a talk: one for a reward, item or favour, and a warning that a
 * quest of the town is already running. PopupInteractionReward() gathers icon, name and text from
 * the tables into a Reward, and show() turns that into a popup. The caller gets the window back to
 * learn when it closes.
 */
#include "game/quests/interaction_popups.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/quests/quest_icon_helper.h"
#include "game/scenes/panel.h"
#include "resource/icon_factory.h"
#include "ui/controls/icon.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr int TID_FAVOUR = 7110017, TID_ITEM = 6400402;

struct Reward {
  int iconCategory, iconIndex, name, action;
  // Only a reference, so a Reward must not outlive the string; each one here is built for a single
  // call of show().
  const std::string& document;
};

kv_Ref<kv_PopupWindow> show(const Reward& reward) {
  // The popup needs its closing handler when it is made, so the closer comes first and learns of
  // the window afterwards.
  kv_DialogCloser closer;
  auto popup = kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, reward.document,
                                            {.data = {kv_IconCategoryName(reward.iconCategory), reward.iconIndex,
                                                      localText(reward.name), localText(reward.action)},
                                             .handlers = {closer.closing()}});
  closer.watch(popup);
  return popup;
}

}  // namespace

kv_Ref<kv_PopupWindow> InteractionPopups::PopupInteractionReward(const kv_NPCInteractionInfoType& row) {
  if (!kv_PopupManager::INST) return nullptr;
  // The two documents have each other's names.
  if (row.m_NextAction.m_eType == InteractionNextActionType::Reward_Item) {
    const auto* const item = kv_DataFactory::ItemBaseInfo().Get(ItemCID::names().value(row.m_NextAction.m_Target));
    // A target that the item table does not know gives no window instead of an empty one.
    if (!item) return nullptr;
    return show({kv_IconFactory::GetIconTypeFromItemInfo(item), item->m_nItem_UI_Icon, item->m_nName_TID, TID_ITEM,
                 kv_ConstVars::INTERACTIONMGR_RES_FAVORITE});
  }
  // Whatever is not an item is shown as favour, with the head and name of the NPC who was talked
  // to. The interaction manager asks only for the two kinds of reward, so no other gets here.
  const auto* const npc = kv_DataFactory::NPC().Get(row.m_cidNPC);
  if (!npc) return nullptr;
  return show({IconType::QUEST_NPC, qd_questIconHelper::GetQuestIconIndex(row.m_cidNPC), npc->m_Text_Info.m_nName_TID,
               TID_FAVOUR, kv_ConstVars::INTERACTIONMGR_RES_REWARD});
}

kv_Ref<kv_PopupWindow> InteractionPopups::PopupAlreadyRunningNPCQuestWarnning() {
  using T = kv_ConstTIDs;
  return kv_DialogCloser::tell(localText(T::INTERACTIONMGR_ALREADY_RUNNING_NPCQUEST_01),
                               localText(T::INTERACTIONMGR_ALREADY_RUNNING_NPCQUEST_02),
                               localText(T::INTERACTIONMGR_ALREADY_RUNNING_NPCQUEST_03))
      .dialog();
}
