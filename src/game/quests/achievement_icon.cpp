/*
 * Draws one button from three counts, and leads a tap on it through the claims. UpdateState reads
 * the counts from the player's data and picks one state, which ChangeState turns into icon,
 * animation, cross and number. With something to claim, a tap fills m_claims, and openNextReward
 * and takeReward then take turns until that list is empty. Each claim sent is noted in m_requests,
 * and OnClaimAnswered removes it and reads the counts afresh.
 */
#include "game/quests/achievement_icon.h"

#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/quest_tables.h"
#include "game/actors/players/player.h"
#include "game/fillers/items/item_icon.h"
#include "game/menu/navi_handler.h"
#include "game/places/step_core_running.h"
#include "game/quests/achievement_rewards.h"
#include "game/quests/achievement_window.h"
#include "game/scenes/panel.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "ui/animation/animator.h"
#include "ui/controls/bitmap_button.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using V = kv_ConstVars;

namespace {

// The state that is both new and urgent ends at the normal icon too; ChangeState tells it apart by
// the cross.
int iconOf(int state) {
  using Icon = AchievementIcon_UI;
  if (state == Icon::E_STATE_NEW) return V::ACHIEVEMENTICON_ICON_NEW;
  if (state == Icon::E_STATE_COMPLETE) return V::ACHIEVEMENTICON_ICON_COMPLTE;
  if (state == Icon::E_STATE_EMERGENCY) return V::ACHIEVEMENTICON_ICON_EMERGENCY;
  return V::ACHIEVEMENTICON_ICON_NORMAL;
}

}  // namespace

AchievementIcon_UI::AchievementIcon_UI() { belongToPlace(); }

void AchievementIcon_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("label_cnt_num", m_countLabel);
  bind("btn_icon", m_button);
  bind("group_goal_iconCross", m_cross);
  const kv_UIHandler click{this, [this] { _Click(); }};
  // Three event forms of the layout lead to the same click.
  DataFormContainer().setEventFormSource({click, click, click});
}

void AchievementIcon_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  UpdateState();
}

// --- What it shows ---

unsigned AchievementIcon_UI::shownData() const {
  return kv_UserDB::changes(kv_UserDB::AchievementManager, kv_UserDB::GameEventModel);
}

void AchievementIcon_UI::UpdateState() {
  if (!kv_UserDB::exists()) return;  // the client is ending
  const kv_AchievementManager& achievements = kv_UserDB::AchievementManager();
  m_NewCnt = achievements.GetNewCnt();
  m_EmergencyCnt = achievements.GetEmergencyCnt();
  m_ReadyToCompleteCnt = achievements.GetReadyToCompleteCnt();

  // Something to claim outranks all else, then what is urgent, then what is new. With 2 new, 1
  // urgent and none ready the state is E_STATE_NEW_EMERGENCY; one ready makes it E_STATE_COMPLETE.
  if (m_ReadyToCompleteCnt > 0) ChangeState(E_STATE_COMPLETE);
  else if (m_EmergencyCnt > 0) ChangeState(m_NewCnt > 0 ? E_STATE_NEW_EMERGENCY : E_STATE_EMERGENCY);
  else ChangeState(m_NewCnt > 0 ? E_STATE_NEW : E_STATE_NORMAL);
}

void AchievementIcon_UI::ChangeState(int state) {
  // UpdateState comes here on every redraw, so an animation that already plays is left alone;
  // starting it each time would throw it back to its first frame.
  kv_Animator& motion = m_button->GetAnimator();
  if (state != E_STATE_COMPLETE) motion.GoToFrameStop(0);
  else if (!motion.IsPlayingAnimation()) motion.GoToFramePlay(0, 0, -1);
  Set_UIButtonIcon("btn_icon", 0, "etc_64", iconOf(state));
  qd_UIDataSettingHelper::SetEnableUI(m_cross.get(), state == E_STATE_NEW_EMERGENCY);
  // In the normal state all three counts are 0, so the number is hidden and its text is left as it
  // was.
  Set_UIControlVisible("quest_clear_num", state != E_STATE_NORMAL);
  if (state != E_STATE_NORMAL) showCount(state);
}

// The other states keep the colour that there is.
void AchievementIcon_UI::showCount(int state) {
  if (state == E_STATE_NEW) m_countLabel->DefaultFormat().color = V::ACHIEVEMENTICON_COL_NEW;
  if (state == E_STATE_COMPLETE) m_countLabel->DefaultFormat().color = V::ACHIEVEMENTICON_COL_COMPLETE;
  // The number is the sum of all three, whichever of them chose the state: 2 new and 1 ready show
  // 3 with the icon for completed ones.
  m_countLabel->setText(std::to_string(m_NewCnt + m_ReadyToCompleteCnt + m_EmergencyCnt));
}

// --- A tap ---

void AchievementIcon_UI::_Click() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // Without a running place or a player under command there is nothing to clear, and the tap goes
  // on as usual.
  if (IPlayer* const player = place ? place->commandedPlayer() : nullptr) player->Reserve_Clear();
  if (m_ReadyToCompleteCnt > 0) PopupReward();
  else ActiveAchievementUI();
}

void AchievementIcon_UI::ActiveAchievementUI(bool bClearTab) {
  NaviHandler::INSTANCE().OnUI_Achievement();
  if (!bClearTab) return;
  // The window's ActivedCall turns to the page in progress, so the completed page is asked for
  // after the window was woken.
  if (auto* const window = kv_WakeScreen<Achievement_UI>(UIFileCID::Achievement))
    window->ChangeTabState(Achievement_UI::E_TAB_STATE_COMPLETE);
}

// --- Claiming ---

void AchievementIcon_UI::PopupReward() {
  // takeReward drops the last id of m_claims as the one on show, so the list must not be filled
  // anew under an open popup.
  if (m_popup.isOpen()) return;
  m_claims = kv_UserDB::AchievementManager().readyToCompleteList();
  // A claim that was sent stays in the player's list until its answer comes, and would be offered
  // twice without this. For an id not asked for yet, the lookup adds a fresh entry to the map.
  std::erase_if(m_claims, [&](int id) { return m_requests[id].isUnderWay(); });
  openNextReward();
}

void AchievementIcon_UI::openNextReward() {
  // An id that is no longer ready is passed over. With 5, 8 and 9 in the list and 9 no longer
  // ready, 9 is dropped, the popup for 8 opens, and 5 follows once 8 is taken.
  const kv_AchievementManager& achievements = kv_UserDB::AchievementManager();
  while (!m_claims.empty() && !achievements.IsReadyToComplete(m_claims.back())) m_claims.pop_back();
  if (m_claims.empty()) return;
  // The id stays in the list while its popup is open; takeReward removes it.
  const int id = m_claims.back();
  kv_CoreLayerUI* const content =
      m_popup.open(V::ACHIEVEMENTICON_RES_LONGTERMRWD, {this, [this, id] { takeReward(id); }});
  if (content) UpdateRewardPopup(*content, id);
}

void AchievementIcon_UI::UpdateRewardPopup(kv_CoreLayerUI& content, int achievementCid) {
  const auto* const achievement = kv_DataFactory::AchievementInfo().Get(achievementCid);
  if (!achievement) return;
  content.Set_UILabelText_Key("label_title", std::uint32_t(achievement->m_Purpose.m_nPurpose_Name_TID));
  // show builds each id from these beginnings and the place's number, and calls the function only
  // for places that hold a reward.
  const AchievementRewardPlaces places{
      "group_reward_material_", "icon_material_", [&](int place, const AchievementReward& reward) {
        const std::string icon = fmt::format("icon_material_{}", place);
        if (reward.thing.fellow) content.Set_UIItemIcon_FellowInfo(icon, reward.thing.fellow);
        content.Set_UIItemIcon_Category_Index(icon, reward.thing.iconCategory(), reward.thing.iconIndex);
        // The popup's forms are numbered like the places, 0 to 3, and hold the amounts.
        content.DataFormContainer().SetDataFormProperty(place, std::to_string(reward.number));
      }};
  places.show(content, *achievement);
}

void AchievementIcon_UI::takeReward(int achievementCid) {
  m_claims.pop_back();
  SendAchievementClearReq(achievementCid);
  // Counted down without waiting for the answer, so that after the last claim a tap opens the
  // window instead of looking for rewards.
  --m_ReadyToCompleteCnt;
  openNextReward();
}

void AchievementIcon_UI::SendAchievementClearReq(int achievementCid) {
  // Only a claim that really went out is noted as under way; after a failed Send, PopupReward does
  // not filter the id out.
  if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_ACHIEVEMENT_ACHIEVED_REQ{achievementCid}))
    m_requests[achievementCid].begin();
}

void AchievementIcon_UI::OnClaimAnswered(int achievementCid) {
  m_requests.erase(achievementCid);
  UpdateState();  // a refused one is counted again
}
