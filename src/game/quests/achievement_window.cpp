/*
 * Lists the player's achievements on two pages and shows the rewards of one beside its tile.
 * ChangeTabState stores the page and redraw builds its rows from the player's data, sorts them and
 * hands them to the list. While the page in progress is built, the ids of new achievements are
 * collected, and unmarkNew clears their marks once the player leaves that page by its button or by
 * closing. A tile calls UpdateRewardDetail and then ShowRewardDetail; a touch elsewhere or the
 * back key hides the detail again.
 */
#include "game/quests/achievement_window.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/world/quest_tables.h"
#include "engine/core_engine.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/menu/navi_handler.h"
#include "game/quests/achievement_icon.h"
#include "game/quests/achievement_rewards.h"
#include "game/quests/achievement_tile.h"
#include "game/scenes/icon_defs.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

using Tile = kv_TileAchievement;
kv_AchievementManager& achievements() { return kv_UserDB::AchievementManager(); }

// Gives null for achievements of the outside services, by which both pages leave them out.
const kv_AchievementInfoType* shownAchievement(int cid) {
  return achievements().isOfOutsideService(cid) ? nullptr : kv_DataFactory::AchievementInfo().Get(cid);
}

// Sets only what both pages need; counts and times keep their zeros until the page fills in its
// own.
AchievementRow rowOf(const kv_AchievementInfoType& achievement, int state) {
  return {.state = state,
          .cid = achievement.m_cidKey,
          .name = qd_UIDataSettingHelper::localText(achievement.m_Purpose.m_nPurpose_Name_TID)};
}

// The urgent ones first, then what was changed last, what is new, and the smaller id.
auto urgency(const AchievementRow& row) {
  // The rows are sorted with greater, so true comes before false and a later revision before an
  // earlier one. The id is negated to turn its order round: of two new rows without an event, 4
  // and 9, the keys end in -4 and -9, and 4 comes first.
  return std::tuple(row.state == Tile::E_STATE_EMERGENCY, row.revision_time, row.state == Tile::E_STATE_NEW, -row.cid);
}

}  // namespace

Achievement_UI::Achievement_UI() {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { OnPressBack(); }}));
}

void Achievement_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_goals", m_list);
  m_list->setItemRendererClass<kv_TileAchievement>();
  bind("group_detail_reward", m_rewardDetail);
  // The page is changed first, so a redraw from then on builds the completed list and collects no
  // new ids. ChangeTabState by itself clears no marks.
  const auto showCompleted = [this] {
    ChangeTabState(E_TAB_STATE_COMPLETE);
    unmarkNew();
  };
  DataFormContainer().setEventFormSource({{this, [this] { ChangeTabState(E_TAB_STATE_PROGRESSING); }},
                                          {this, showCompleted},
                                          {this, [this] { close(); }}});
}

void Achievement_UI::ActivedCall() {
  CheckChatting();
  // A detail left open at the last visit would otherwise still be there.
  HideRewardDetail();
  ChangeTabState(E_TAB_STATE_PROGRESSING);
}

void Achievement_UI::DeActivatingCall() {
  // From the completed page nothing is cleared here, as the button that leads there does it. The
  // icon is updated afterwards so that it counts without the cleared marks.
  if (m_eTabState == E_TAB_STATE_PROGRESSING) unmarkNew();
  // Only if it is awake: this screen may be closing because all of them are put to sleep.
  if (auto* const icon = kv_AwakeScreen<AchievementIcon_UI>(UIFileCID::Achievement_icon)) icon->UpdateState();
}

void Achievement_UI::CheckChatting() {
  // The metropolis gets the default chat window, the other known places have their chat closed,
  // and OTHER is left as it is.
  if (GamePlace::here() == GamePlace::METROPOLIS) Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  else if (GamePlace::here() != GamePlace::OTHER) Chatting_Mgr::INST().DeActiveCurrentChattingUI();
}

void Achievement_UI::close() { NaviHandler::INSTANCE().OnUI_Root(); }

void Achievement_UI::OnPressBack() {
  // The first press only hides an open detail, the next one closes the window.
  if (m_rewardDetail->visible()) HideRewardDetail();
  else close();
}

// --- The two pages ---

void Achievement_UI::ChangeTabState(int eTabState) {
  // Stored before redraw, which chooses the list to build by it.
  m_eTabState = eTabState;
  // showRows sets only the note of its own page, so both are hidden first; otherwise the note of
  // the page just left could remain.
  for (const char* note : {"label_noti_empty", "label_noti_empty_complete"}) Set_UIControlVisible(note, false);
  if (eTabState == E_TAB_STATE_PROGRESSING || eTabState == E_TAB_STATE_COMPLETE) {
    // The button of the page on show is disabled, the other one enabled.
    Set_UIEnable("btn_progressing", eTabState != E_TAB_STATE_PROGRESSING);
    Set_UIEnable("btn_complete", eTabState != E_TAB_STATE_COMPLETE);
    redraw();
  }
  // Only a change of page asks for the top of the list; redraw on changed data does not.
  m_list->setVerticalScrollPosition(0);
}

void Achievement_UI::redraw() {
  m_eTabState == E_TAB_STATE_PROGRESSING ? UpdateProgressingList() : UpdateCompleteList();
}

void Achievement_UI::UpdateProgressingList() {
  std::vector<AchievementRow> rows;
  for (const int cid : achievements().sortIndexList()) {
    const CAchievementData* const progress = achievements().GetProgressing(cid);
    const kv_AchievementInfoType* const achievement = shownAchievement(cid);
    const CGameEventData* const event = kv_UserDB::GameEventModel().Find_Achievement(cid);
    // Left out are ids without progress, those of outside services, and those of an event that is
    // not found. The last condition also makes event valid wherever m_IsEvent is true below.
    if (!progress || !achievement || (achievement->m_IsEvent && !event)) continue;

    // The reference points into the vector and holds only until the next row is added, so it is
    // not kept beyond this turn.
    AchievementRow& row = rows.emplace_back(rowOf(*achievement, Tile::E_STATE_PROGRESSING));
    row.cnt_cur = progress->m_nActionCount;
    row.cnt_max = achievement->m_Purpose.m_nPurpose_Number;
    row.start_time = progress->m_nStartTime;
    if (achievement->m_IsEvent) {
      row.revision_time = event->m_nRevisionDate;
      if (event->m_bIsEmergency) row.state = Tile::E_STATE_EMERGENCY;
    }
    if (!achievements().IsNew(cid)) continue;
    // Urgent wins over new in what the tile shows, but the id is collected either way, so the mark
    // of an urgent one is cleared as well.
    if (row.state != Tile::E_STATE_EMERGENCY) row.state = Tile::E_STATE_NEW;
    m_NewAchievementCidList.push_back(cid);
  }
  // Rows with different ids never tie, so a plain sort gives the same order each time.
  std::ranges::sort(rows, std::ranges::greater(), urgency);
  showRows(std::move(rows), "label_noti_empty");
}

void Achievement_UI::UpdateCompleteList() {
  std::vector<AchievementRow> rows;
  for (const auto& [cid, completed] : achievements().completeList())
    if (const kv_AchievementInfoType* const achievement = shownAchievement(cid))
      rows.emplace_back(rowOf(*achievement, Tile::E_STATE_COMPLETE)).achieve_num = completed.m_nAchieveTime;
  // The latest comes first, and equal times keep the order of completeList: times 50, 80, 80
  // become the two 80s as they were listed, then 50.
  std::ranges::stable_sort(rows, std::ranges::greater(), &AchievementRow::achieve_num);
  showRows(std::move(rows), "label_noti_empty_complete");
}

void Achievement_UI::showRows(std::vector<AchievementRow> rows, std::string_view emptyNote) {
  Set_UIControlVisible(emptyNote, rows.empty());
  m_list->DataProvider().Set(rows);
}

void Achievement_UI::unmarkNew() {
  // The member is emptied before the first mark is cleared, so a redraw in between could add ids
  // to it without disturbing this loop.
  for (const int cid : std::exchange(m_NewAchievementCidList, {})) kv_AchievementManager::UnmarkNew(cid);
}

// --- What an achievement brings ---

void Achievement_UI::UpdateRewardDetail(int cid) {
  const auto* const achievement = kv_DataFactory::AchievementInfo().Get(cid);
  if (!achievement) return;
  const AchievementRewardPlaces places{
      "group_reward_mat_", "icon_reward_mat_", [this](int place, const AchievementReward& reward) {
        const auto* const fellow = reward.thing.fellow;
        // A form for each place, of one kind after the other.
        for (int form = place;
             const kv_UIValue& value : {kv_UIValue(reward.thing.iconCategory()), kv_UIValue(reward.thing.iconIndex),
                                        kv_UIValue(std::to_string(reward.number)), kv_UIValue("ETC_64"),
                                        kv_UIValue(fellow ? teachingIcon(fellow->m_eFellowSpecificType) : -1)}) {
          // The forms lie in groups of four, one group for each kind of value. Place 2 fills form
          // 2 with the category, 6 with the index, 10 with the amount, 14 with the fixed category
          // and 18 with the teaching icon, or -1 if it is no fellow. A fifth place would shift
          // every group after the first.
          DataFormContainer().SetDataFormProperty(form, value);
          form += AchievementRewardPlaces::COUNT;
        }
      }};
  places.show(*this, *achievement);
}

void Achievement_UI::ShowRewardDetail(int px, int py) {
  const int height = m_rewardDetail->height();
  const auto corner = m_rewardDetail->LocalToGlobal({double(px), double(py)});
  // If the detail would reach below the view, it moves up by its own height. With a view of 720, a
  // corner at 600 and a height of 200, the end at 800 is too low, so py drops by 200. If the
  // corner cannot be converted, py stays as given.
  if (corner && corner->y + height > kv_EngineINST->GetViewPort().height) py -= height;
  m_rewardDetail->MoveTo(px, py);
  qd_UIDataSettingHelper::SetEnableUI(m_rewardDetail.get(), true);
}

void Achievement_UI::HideRewardDetail() {
  // The item detail that a tap on a reward opens goes away together with the rewards.
  ItemDetailViewHelper::Hide();
  qd_UIDataSettingHelper::SetEnableUI(m_rewardDetail.get(), false);
}

int Achievement_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int result = kv_CoreLayerUI::OnMouseDown(point, mouse);
  // A touch on a reward leaves the detail open, so that the tap can still reach the icon. The base
  // class has handled the touch by then, and its result is passed on unchanged.
  if (m_rewardDetail->visible() && !isOnReward(point)) HideRewardDetail();
  return result;
}

bool Achievement_UI::isOnReward(kv_Point point) const {
  // An icon counts only if its group is visible, since places without a reward are hidden and a
  // touch there should close the detail.
  for (int place = 0; place < AchievementRewardPlaces::COUNT; ++place)
    if (Is_UIControlVisible(fmt::format("group_reward_mat_{}", place)) &&
        qd_UIHelper::IsInTargetControl(point, FindCustomId_Safety(fmt::format("icon_reward_mat_{}", place))))
      return true;
  return false;
}
