/*
 * Draws one row of the achievement window's lists and passes a tap on its button back to that
 * window. setData takes the row and show sets up either the progress or the completed look, after
 * which showEvent adds title and remaining time of a running event. The tile holds no reward data:
 * OnClickDetail gives the window the id and a position.
 */
#include "game/quests/achievement_tile.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/quest_tables.h"
#include "game/quests/achievement_window.h"
#include "game/scenes/panel.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "rules/missions/game_event_helper.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/slice_panel.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

// These are the numbers by which the layout's forms are filled, so their order has to match the
// layout.
enum Form : int { NAME, COUNT, ICON_CATEGORY, ICON_INDEX, COMPLETE_NAME };
// Offset of the reward detail from the tile's corner: a corner at (200, 300) puts it at (230,
// 240).
constexpr int DETAIL_RIGHT = 30, DETAIL_UP = 60;

// A row in progress that is neither new nor urgent gets the normal icon.
int iconOf(int state) {
  if (state == kv_TileAchievement::E_STATE_NEW) return kv_ConstVars::ACHIEVEMENT_ICON_NEW;
  if (state == kv_TileAchievement::E_STATE_COMPLETE) return kv_ConstVars::ACHIEVEMENT_ICON_COMPLETE;
  if (state == kv_TileAchievement::E_STATE_EMERGENCY) return kv_ConstVars::ACHIEVEMENT_ICON_EMERGENCY;
  return kv_ConstVars::ACHIEVEMENT_ICON_NORMAL;
}

}  // namespace

void kv_TileAchievement::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("group_active", m_activeGroup);
  bind("group_complete", m_completeGroup);
  bind("btn_detail", m_detailButton);
  bind("panel_normal", m_normalPanel);
  bind("panel_complete", m_completePanel);
  bind("panel_selected", m_selectedPanel);
  bind("label_limit_time", m_limitLabel);
  bind("label_order_type", m_orderLabel);
  DataFormContainer().setEventFormSource({{this, [this] { OnClickDetail(); }}});
}

void kv_TileAchievement::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<AchievementRow>();
  // Without a row the tile is switched off and nothing in it is updated.
  SetEnableUI(this, row != nullptr);
  if (row) show(*row);
}

void kv_TileAchievement::onSelect() { m_selectedPanel->setVisible(true); }
void kv_TileAchievement::onRemoveSelect() { m_selectedPanel->setVisible(false); }

// The same tile can be given one row after another, so both looks are set each time, one shown and
// the other hidden.
void kv_TileAchievement::show(const AchievementRow& row) {
  const bool isComplete = row.state == E_STATE_COMPLETE;
  // The panel is converted to the base type so that both controls fit into one list.
  for (const auto& control : {kv_Ref<kv_CoreControl>(m_normalPanel), m_activeGroup}) control->setVisible(!isComplete);
  for (const auto& control : {kv_Ref<kv_CoreControl>(m_completePanel), m_completeGroup})
    control->setVisible(isComplete);
  // The mark belongs to the row shown before; onSelect sets it again.
  m_selectedPanel->setVisible(false);
  // Completed rows offer no reward detail.
  m_detailButton->SetInputEnable(!isComplete);

  DataFormContainer().SetDataFormProperty(isComplete ? COMPLETE_NAME : NAME, row.name);
  // UpdateCompleteList leaves both counts of its rows at 0, so there is no progress to draw for
  // them.
  if (!isComplete) {
    DataFormContainer().SetDataFormProperty(COUNT, outOf(std::to_string(row.cnt_cur), std::to_string(row.cnt_max)));
    Set_UIGuageValue("img_progress_bar", row.cnt_cur, row.cnt_max);
  }
  DataFormContainer().SetDataFormProperty(ICON_CATEGORY, "ETC_64");
  DataFormContainer().SetDataFormProperty(ICON_INDEX, iconOf(row.state));
  showEvent(row.cid);
}

void kv_TileAchievement::showEvent(int achievementCid) {
  const auto* const achievement = kv_DataFactory::AchievementInfo().Get(achievementCid);
  // Stays null for an ordinary achievement, and also for an event's achievement when the model
  // finds no event for it.
  const CGameEventData* const event =
      achievement && achievement->m_IsEvent ? kv_UserDB::GameEventModel().Find_Achievement(achievementCid) : nullptr;
  m_limitLabel->setVisible(event != nullptr);
  // Without an event the label is hidden, but its text is still reset, so no time of an earlier
  // row stays in it.
  m_limitLabel->setText(event ? GameEventHelper::GetRemainTimeString(event->m_nExpiredDate)
                              : localText(kv_ConstTIDs::TILEACHIEVEMENT_LIMIT_TIME));
  m_orderLabel->setText(event ? event->m_wstrTitle : localText(kv_ConstTIDs::GAMEEVENT_NORMAL_ORDER));
}

void kv_TileAchievement::OnClickDetail() {
  auto* const window = kv_AwakeScreen<Achievement_UI>(UIFileCID::Achievement);
  const auto corner = LocalToGlobal(localpos());
  const auto* const row = dataAs<AchievementRow>();
  // The window may not be awake and the position may not be known; then the tap does nothing.
  if (!window || !corner || !row) return;
  // The detail is filled before it is shown, so it does not appear with the rewards of the tile
  // tapped before.
  window->UpdateRewardDetail(row->cid);
  window->ShowRewardDetail(int(corner->x) + DETAIL_RIGHT, int(corner->y) - DETAIL_UP);
}
