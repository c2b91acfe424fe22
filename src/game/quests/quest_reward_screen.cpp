/*
 * Shows what a quest has paid, with the money counting up and other rewards as tiles.
 * SetQuestRewardInfo fills and activates the window, Update drives the count, and both the button
 * and the back key end in take(). That calls the owner's callback, which may fill the same window
 * with the next quest, and rewardQuestCID tells take() whether this happened. The tiles read their
 * values by position, in the order in which QuestRewards lays them out.
 */
#include "game/quests/quest_reward_screen.h"

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/quest_tables.h"
#include "engine/core_engine.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/quests/quest_rewards.h"
#include "game/quests/step_hometown_quest_reward.h"
#include "game/quests/ui_effect_helper.h"
#include "game/scenes/panel.h"
#include "player/progress/quest.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

QuestReward_UI::QuestReward_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { take(); }}));
  modeless = false;
  outlivesPages = true;
}

void QuestReward_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetUseItemDetailView();
  bind("label_brem", m_money);
  bind("list_reward_item", m_rewards);
  m_money->setText(QuestRewards::NO_MONEY);
  m_rewards->setItemRendererClass<kv_TileQuestReward>();
  onClick("btn_quest_reward_get", [this] { take(); });
}

void QuestReward_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  qd_UIEffectHelper::TurnOnDeemed(*this);
}

void QuestReward_UI::DeActivatingCall() {
  qd_UIEffectHelper::TurnOffDeemed(*this);
  kv_CoreLayerUI::DeActivatingCall();
}

void QuestReward_UI::SetQuestRewardInfo(const kv_Quest* quest, kv_Call<> onOk) {
  if (!quest) return;
  m_onOk = std::move(onOk);
  rewardQuestCID = quest->QuestCID();
  m_total = m_shown = 0;
  m_elapsed = 0;
  m_money->setText(QuestRewards::NO_MONEY);

  const auto& rewards = quest->QuestInfo()->m_vecReward;
  // Only the first entry of this type goes to the money label. The loop below leaves out that very
  // entry by its address, so when there is none, nothing is left out on that account.
  const auto* const money = kv_FirstWith(rewards, &kv_RewardType::m_eReward_Type, QuestRewardType::Brem);
  if (money) {
    m_total = money->m_nReward_Number;
    m_money->setText(std::to_string(m_total));
  }
  std::vector<kv_Ref<kv_FormItem>> rows;
  for (const kv_RewardType& reward : rewards)
    if (&reward != money && QuestRewards::isGiven(reward) && rows.size() < MAX_QUEST_REWARD_NUM)
      rows.push_back(QuestRewards::row(reward));
  while (rows.size() < MAX_QUEST_REWARD_NUM) rows.push_back(QuestRewards::emptyRow());
  m_rewards->DataProvider().Set(rows);
  kv_UIMgr::INST->ckey_active(UIFileCID::QuestReward);
}

// Without the darkness, which a change of place may have taken, only the window has to go.
void QuestReward_UI::take() {
  // The id is cleared before the callback, so that a value other than 0 afterwards can only come
  // from a new SetQuestRewardInfo. After 11 is taken and 12 follows, it reads 12, and window and
  // darkness stay.
  rewardQuestCID = 0;
  // The member is emptied before the call and not after it, because the call may store the next
  // quest's callback there, and clearing it later would lose that.
  std::exchange(m_onOk, nullptr)();
  if (rewardQuestCID != 0) return;  // the next one shows
  if (auto* const darkness = kv_EngineINST->FindFromClass<Step_Hometown_QuestReward>()) darkness->ForceLeave();
  else close();
}

// --- The money counts up, until somebody is in a hurry ---

void QuestReward_UI::Update(double elapsed) {
  constexpr double DELAY = 0.02;
  kv_CoreLayerUI::Update(elapsed);
  // The elapsed time is reset only with a new quest, so DELAY is a wait before the count starts.
  // With 0.01 seconds a call, the second call shows 1, and each one after it adds 1 until the
  // total is reached.
  if (m_shown < m_total && (m_elapsed += elapsed) >= DELAY) showMoney(m_shown + 1);
}

void QuestReward_UI::showMoney(int amount) {
  m_shown = amount;
  m_money->setText(std::to_string(amount));
}

int QuestReward_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  ItemDetailViewHelper::Hide();
  // Jumping to the total also ends the count, as Update stops once m_shown has reached m_total.
  // The press is still passed on, so it can hit a button as well.
  if (m_shown < m_total) showMoney(m_total);
  return kv_CoreLayerUI::OnMouseDown(point, mouse);
}

// --- A reward ---

void kv_TileQuestReward::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("icon_reward", m_icon);
  bind("label_count", m_count);
  bind("label_name", m_name);
  bind("label_lv", m_level);
  bind("img_item_grade", m_grade);
}

void kv_TileQuestReward::setCount(int count) { m_count->setText(std::to_string(count)); }
void kv_TileQuestReward::setLv(int level) { m_level->setText(std::to_string(level)); }
void kv_TileQuestReward::setName(std::string_view name) { m_name->setText(name); }

void kv_TileQuestReward::setData(kv_ListItem item) {
  kv_TileControl::setData(std::move(item));
  const auto* const record = dataAs<kv_FormItem>();
  const auto value = [&](int place) {
    const auto& values = record->dataform;
    // The sign is checked before the cast, as a negative place would turn into a huge index. A
    // place past the end gives an empty value.
    return place >= 0 && std::size_t(place) < values.size() ? values[std::size_t(place)] : kv_UIValue();
  };
  // The record is tested first because value() reads through it without a check of its own.
  const bool isShown = record && value(kv_ConstVars::QUESTREWARD_ITEM_COUNT_ARRRAY_INDEX).text() != "0";
  qd_UIDataSettingHelper::SetEnableUI(this, isShown);
  if (!isShown) return;
  // Places 0 to 5 are category, icon, count, name, level and grade, as Row::item in
  // quest_rewards.cpp writes them. A change of order has to be made in both.
  m_icon->setCategory(value(0).text());
  m_icon->index = value(1).as<int>();
  m_count->setText(value(2).text());
  setName(value(3).text());
  m_level->setText(value(4).text());
  const std::string grade = value(5).text();
  m_grade->setVisible(!grade.empty());
  if (!grade.empty()) m_grade->setImage(grade);
}
