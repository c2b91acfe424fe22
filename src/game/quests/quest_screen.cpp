/*
 * Shows one quest with its giver, title, purpose and rewards, and hands the player's choice back
 * to whoever opened it. SetQuestInfo keeps the quest and two callbacks, then fills the controls
 * from the quest's table row. The window is used again for other quests, so what a quest lacks is
 * blanked, hidden or set to a default. Both buttons go through choose(), which closes the window
 * before it calls back.
 */
#include "game/quests/quest_screen.h"

#include <fmt/format.h>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/quest_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/quests/quest_rewards.h"
#include "game/quests/ui_effect_helper.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "resource/resource_helper.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::childAt;
using qd_UIDataSettingHelper::localText;

void Quest_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  SetUseItemDetailView();
  bind("group_quest_title", m_titleGroup);
  bind("slice_quest_title", m_titlePanel);
  bind("quest_title", m_title);
  bind("quest_info", m_info);
  bind("npc_name", m_npcName);
  bind("loadable_portrait", m_portrait);
  bind("label_quest_purpose", m_purpose);
  bind("label_clear_target_num", m_progress);
  bind("label_reward_gold", m_money);
  // The control names count from 1 but the vector from 0, so quest_reward_group_1 is
  // m_listGroupReward[0].
  for (unsigned slot = 1; slot <= kv_ConstVars::QUEST_MAX_QUEST_REWARD_NUM; ++slot)
    bind(fmt::format("quest_reward_group_{}", slot), m_listGroupReward.emplace_back());
  m_info->Field().setWordWrap(true);
  m_purpose->setText("");
  m_money->setText(QuestRewards::NO_MONEY);
  // Remembers the picture from the layout before any portrait replaces it, as showNpc falls back
  // on it.
  m_strNoneImg = m_portrait->image();
  // The member is read at the click, so callbacks that SetQuestInfo stores later work without a
  // new handler.
  onClick("btn_quest_accept", [this] { choose(mFunc_Evt_OK); });
  onClick("btn_close", [this] { choose(mFunc_Evt_Close); });
}

void Quest_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  qd_UIEffectHelper::TurnOnDeemed(*this);
}

void Quest_UI::DeActivatingCall() {
  qd_UIEffectHelper::TurnOffDeemed(*this);
  kv_CoreLayerUI::DeActivatingCall();
}

int Quest_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  ItemDetailViewHelper::Hide();
  return kv_CoreLayerUI::OnMouseDown(point, mouse);
}

void Quest_UI::choose(const Choice& choice) {
  // The parameter refers to a member, and the callback may call SetQuestInfo again and overwrite
  // both that and the quest. The copies keep this call on the quest and choice it began with.
  const kv_Ref quest = m_$QuestInst;
  const Choice chosen = choice;
  // Reset and closed before the callback runs, so that a quest which the callback shows in this
  // window is not cleared or closed again.
  curQuestUIQuestCID = NO_QUEST;
  close();
  if (quest) chosen(*quest);
}

// --- What it shows ---

void Quest_UI::SetQuestInfo(kv_Quest& quest, Choice accept, Choice close) {
  // Must be set before the fillers run, because showPurpose reads the quest from this member.
  m_$QuestInst = &quest;
  curQuestUIQuestCID = quest.QuestCID();
  mFunc_Evt_OK = std::move(accept);
  mFunc_Evt_Close = std::move(close);

  const kv_QuestInfoType& row = *quest.QuestInfo();
  showNpc(row.m_cidConnect_NPC);
  showTitle(row.m_Text_Info.m_nName_TID);
  m_info->setText(localText(row.m_Text_Info.m_nDescription_TID));
  showPurpose(row);
  showRewards(row);
}

void Quest_UI::showNpc(int npcCid) {
  const kv_NPCInfoType* const npc = kv_DataFactory::NPC().Get(npcCid);
  // The fallback picture serves both an unknown NPC and one whose portrait is no valid resource.
  // In the second case the name still shows.
  const bool hasPicture = npc && qd_ResourceHelper::IsValidResource(npc->m_NPC_Portrait_Img);
  m_portrait->setImage(hasPicture ? npc->m_NPC_Portrait_Img : m_strNoneImg);
  m_npcName->setText(npc ? localText(npc->m_Text_Info.m_nName_TID) : "");
}

void Quest_UI::showTitle(int tid) {
  m_title->setText(localText(tid));
  // The text must be set before it is measured. Rounding up keeps a fraction from being cut off:
  // 120.3 becomes 121, to which the icon's width and the gap are added.
  const int textWidth = kv_ToInt(std::ceil(m_title->Field().textWidth()));
  const int width = textWidth + kv_ConstVars::QUEST_WIDTH_TITLEICON + kv_ConstVars::QUEST_GAB_TITLEPANEL;
  m_titlePanel->setWidth(width);
  m_titleGroup->setWidth(width);
}

// Of what is to be brought the server counts nothing before the quest has started.
static int countOf(const kv_Quest& quest, const kv_PurposeType& purpose, const kv_QuestAction& action) {
  if (!quest.isOffered() || purpose.m_ePurpose_Action != QuestActionType::Get_Item) return action.Count();
  const int held = kv_UserDB::ItemModel().GetItemStackCount(ItemCID::names().value(purpose.m_Purpose_Target));
  // Capped at what is asked for, so a player who holds 8 of 5 sees 5/5.
  return std::min(held, purpose.m_nPurpose_Number);
}

void Quest_UI::showPurpose(const kv_QuestInfoType& row) {
  // Only the first purpose is shown. Without one both labels are blank, and a purpose for which
  // the quest has no action shows its text but no count.
  const kv_PurposeType* const first = row.m_vecPurpose.empty() ? nullptr : &row.m_vecPurpose.front();
  const kv_QuestAction* const action = first ? m_$QuestInst->GetAction(first->m_nPurpose_Index) : nullptr;
  m_purpose->setText(first ? localText(first->m_nObject_TID) : "");
  m_progress->setText(action ? fmt::format("{}/{}", countOf(*m_$QuestInst, *first, *action), first->m_nPurpose_Number)
                             : "");
}

void Quest_UI::showRewards(const kv_QuestInfoType& row) {
  m_money->setText(QuestRewards::NO_MONEY);
  std::size_t slot = 0;
  for (const kv_RewardType& reward : row.m_vecReward) {
    // Money goes to its own label and uses up no slot, wherever it stands in the list.
    if (reward.m_eReward_Type == QuestRewardType::Brem) {
      m_money->setText(std::to_string(reward.m_nReward_Number));
    } else if (QuestRewards::isGiven(reward) && slot < m_listGroupReward.size()) {
      // An earlier quest with fewer rewards may have hidden the icon of this group in the loop at
      // the end.
      for (const auto& child : m_listGroupReward[slot]->Children()) child->setVisible(true);
      if (auto* const icon = childAt<kv_Icon>(m_listGroupReward[slot].get(), 1)) QuestRewards::showIcon(*icon, reward);
      ++slot;
    }
  }
  // Goes on from the first group that was not used. With four groups and one reward, the icons of
  // the last three are hidden.
  for (; slot < m_listGroupReward.size(); ++slot)
    if (auto* const icon = childAt<kv_Icon>(m_listGroupReward[slot].get(), 1)) icon->setVisible(false);
}
