/*
 * Shows one ranking in two tabs, all players or friends, with the player's own place and the
 * rewards for it. selectTab() and turnPage() set the position and call refresh(), which empties
 * the list and asks for the page and the player's place. Answers come back in no fixed order:
 * those for pages and places carry the number of their refresh, and outdated ones are dropped,
 * while rewards are stored by ranking and tab. Whatever changes the rank ends in showPlayer(),
 * which also redraws the rewards.
 */
#include "game/social/ranking_detail_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_rankings.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunnetRankingDetail;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;

namespace {

constexpr int MOST_REWARDS = 3, LAST_CROWN = 3;

// The first three wear a crown.
void showRank(const Panel& panel, const char* icon, const char* label, int rank, int crowns) {
  const bool hasCrown = rank >= 1 && rank <= LAST_CROWN;
  panel.show(icon, hasCrown);
  // Ranks begin at 1, so the base index lies one before the first crown: with a base of 100, rank
  // 2 takes icon 102. Rank 4 has no crown and reads "4", and a rank below 1 reads "-".
  if (hasCrown) panel.icon(icon, IconType::ETC_64, crowns + rank);
  panel.text(label, rank >= 1 ? std::to_string(rank) : "-", !hasCrown);
}

// Whole, and for that rank.
bool isFor(const kv_WebValue& reward, int rank) {
  // An entry with an empty member is passed over before its numbers are used. Both ends of the
  // range count: 4 to 10 includes rank 4 and rank 10, but not 11.
  for (const char* const member : {"position_start", "position_end", "reward_type", "reward_id", "reward_amount"})
    if (reward[member].text().empty()) return false;
  return rank >= reward["position_start"].integer() && rank <= reward["position_end"].integer();
}

void SetUpRewardUIByInfo(const std::string& rewardType, int rewardId, kv_Icon* icon) {
  // Without an icon control or a type, nothing is drawn.
  if (icon && !rewardType.empty())
    qd_UIHelper::SetUpIconByPresentType(DunnetRewardTypeToPresentTypeTable().Find(rewardType), rewardId, icon);
}

}  // namespace

void DunRankingDetail_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("list_ranking", m_list);
  m_list->setItemRendererClass<kv_TileDunRankingDetail>();
  DataFormContainer().setEventFormSource({{this, [this] { selectTab(TAB_DUNTOMO); }},
                                          {this, [this] { selectTab(TAB_ALL); }},
                                          {this, [this] { turnPage(-1); }},
                                          {this, [this] { turnPage(1); }},
                                          {this, [this] { close(); }}});
}

void DunRankingDetail_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const Panel panel = this;
  panel.text("label_ranking_title", m_ranking.title);
  panel.text("label_ranking_duration", m_ranking.duration);
  qd_UIHelper::SetUpLoadableImageByUrl(panel.find<kv_ImageLoadable>("image_user"), caches().PlayerIconSmallUrl);
  // The rewards of both tabs are asked for once, here, so changing tabs needs no further request
  // for them.
  requestRewards(TAB_ALL);
  requestRewards(TAB_DUNTOMO);
  // An ended ranking opens on all players, because refresh() has only a message to show for
  // friends then.
  selectTab(m_ranking.isIng ? TAB_DUNTOMO : TAB_ALL);
}

void DunRankingDetail_UI::requestRewards(Tab tab) {
  // The key is fixed when the request is made. The player may have changed tabs before the answer
  // comes, and m_tab would then file the rewards under the wrong one.
  const auto keep = [this, key = std::pair(m_ranking.id, tab)](const kv_WebValue& answer) {
    m_rewards[key] = answer["reward_list"];
    showRewards();
  };
  (tab == TAB_ALL ? RequestRank_GetRankingRewards : RequestRank_GetDuntomoRankingRewards)(m_ranking.id, {{this, keep}});
}

// --- Pages ---

void DunRankingDetail_UI::selectTab(Tab tab) {
  m_tab = tab;
  // The place is cleared before showPlayer(), or the other tab's rank and rewards would stay until
  // the new answer.
  m_start = m_rank = m_score = 0;
  showPlayer();
  refresh();
}

void DunRankingDetail_UI::turnPage(int direction) {
  const int start = m_start + direction * kv_ConstVars::DUNRANKING_NUM_PER_PAGE;
  // With 20 rows to a page and a total of 45, the starts are 0, 20 and 40; a further step to 60 is
  // refused, as is one below 0. A refused step sends no request.
  if (start < 0 || (direction > 0 && start >= m_total)) return;
  m_start = start;
  refresh();
}

void DunRankingDetail_UI::refresh() {
  // Marks the requests that were sent before as outdated. Without it, a slow answer for the last
  // tab or page could overwrite the present one.
  ++m_asked;
  // The button of the open tab is disabled, so the same tab cannot be chosen again.
  FindCustomId_Safety("btn_tab_rank_duntomo").SetEnable(m_tab != TAB_DUNTOMO);
  FindCustomId_Safety("btn_tab_rank_all").SetEnable(m_tab != TAB_ALL);
  Panel(this).text("label_noti_empty", "", m_tab == TAB_DUNTOMO);
  // Emptied at once, so that the rows of the former page are not taken for the new one while the
  // answer is awaited.
  m_list->DataProvider().Set(std::vector<kv_TileDunRankingDetail::Row>{});
  m_list->scrollToIndex(0);
  if (m_tab == TAB_DUNTOMO && !m_ranking.isIng) {
    Set_UILabelText("label_noti_empty", localText(TID::DUNRANKINGDETAIL_EMPTY_MESSAGE_END));
    m_total = 0;
    showPageNumbers();
  } else {
    requestPage();
  }
  // Also runs when no list is requested: the player's own place among friends is still asked for
  // after the ranking has ended.
  requestPlayer();
}

void DunRankingDetail_UI::requestPage() {
  const auto show = [this, asked = m_asked](const kv_WebValue& answer) {
    if (asked == m_asked) showPage(answer);
  };
  const auto request = m_tab == TAB_DUNTOMO ? RequestRank_GetDunTomoRanking
                       : m_ranking.isIng    ? RequestRank_GetRanking_Ing
                                            : RequestRank_GetRanking_Ended;
  request(m_ranking.id, m_start, kv_ConstVars::DUNRANKING_NUM_PER_PAGE, {{this, show}});
}

// Among friends in an ongoing ranking the page itself tells.
void DunRankingDetail_UI::requestPlayer() {
  const auto take = [this, asked = m_asked](const kv_WebValue& answer) {
    if (asked == m_asked) takePlayer(answer);
  };
  if (m_tab == TAB_ALL)
    return (m_ranking.isIng ? RequestRank_GetPlayerRanking_Ing : RequestRank_GetPlayerRanking_Ended)(m_ranking.id,
                                                                                                     {{this, take}});
  if (!m_ranking.isIng) RequestRank_GetPlayerDunTomoRanking_Ended(m_ranking.id, {{this, take}});
}

void DunRankingDetail_UI::showPage(const kv_WebValue& answer) {
  std::vector<kv_TileDunRankingDetail::Row> rows;
  kv_WebValue own;
  for (const kv_WebValue& entry : answer["ranking"].items()) {
    const DunnetRankingDetail detail(entry);
    if (detail.unique_id == session().PlayerUniqueId) own = entry;
    rows.push_back({detail, ConvertToRankingScoreFormat(m_ranking.category, detail.score)});
  }
  // Rows with the same order keep the sequence in which the service sent them.
  std::ranges::stable_sort(rows, {}, [](const auto& row) { return row.detail.order; });
  // The total is capped, which also limits how far turnPage() can go. A page without rows sets it
  // to 0.
  m_total = rows.empty() ? 0 : std::min(answer["total"].integer(), kv_ConstVars::DUNRANKING_NUM_MAX_LIST);
  if (m_tab == TAB_DUNTOMO) {
    takePlayer(own);
    Set_UILabelText("label_noti_empty", rows.empty() ? localText(TID::DUNRANKINGDETAIL_EMPTY_MESSAGE_NOFRIEND) : "");
  }
  m_list->DataProvider().Set(rows);
  showPageNumbers();
}

void DunRankingDetail_UI::showPageNumbers() {
  const int page = kv_ConstVars::DUNRANKING_NUM_PER_PAGE;
  // With 20 rows to a page, a start of 40 and a total of 45 give page 3 of 3, since (45 + 19) / 20
  // is 3 in whole numbers. An empty list reads 0 of 0.
  Set_UILabelText("label_cur_scroll_num", std::to_string(m_total ? m_start / page + 1 : 0));
  Set_UILabelText("label_max_scroll_num", std::to_string((m_total + page - 1) / page));
}

// --- The player ---

void DunRankingDetail_UI::takePlayer(const kv_WebValue& answer) {
  m_rank = answer["order"].integer();
  m_score = answer["score"].integer();
  showPlayer();
}

void DunRankingDetail_UI::showPlayer() {
  const Panel panel = this;
  panel.text("label_user_nick", session().PlayerUniqueId);
  panel.foreignText("lable_user_qav_name", session().PlayerNickName);
  // Without a rank the score is a dash, so that a missing result does not look like a score of 0.
  panel.text("label_user_score", m_rank < 1 ? "-" : ConvertToRankingScoreFormat(m_ranking.category, m_score));
  panel.text("label_user_score_title", GetRankingScoreTitle(m_ranking.category));
  showRank(panel, "icon_rank", "label_user_rank", m_rank, kv_ConstVars::DUNRANKINGDETAIL_ICON_RANK_CROWN_BASE_INDEX);
  // The rewards depend on the rank, so they are redrawn with it.
  showRewards();
}

// Runs both when the rank changes and when rewards arrive, because either can come first; the
// later call completes the picture.
void DunRankingDetail_UI::showRewards() {
  int shown = 0;
  const Panel panel = this;
  for (const kv_WebValue& reward : m_rewards[{m_ranking.id, m_tab}].items()) {
    if (shown == MOST_REWARDS) break;
    if (!isFor(reward, m_rank)) continue;
    // The slot number rises only for a reward that fits, so the slots 0 to 2 are filled without
    // gaps.
    const Panel slot = panel.withPostfix(std::to_string(shown++));
    slot.show("group_reward_", true);
    slot.text("label_reward_num_", reward["reward_amount"].text());
    SetUpRewardUIByInfo(reward["reward_type"].text(), reward["reward_id"].integer(),
                        slot.find<kv_Icon>("icon_reward_"));
  }
  // The slots left over may still show rewards of another rank or tab, so they are hidden. If no
  // reward fits, that is all three.
  for (; shown < MOST_REWARDS; ++shown) panel.withPostfix(std::to_string(shown)).show("group_reward_", false);
}

// --- A row ---

void kv_TileDunRankingDetail::setData(kv_ListItem item) {
  const auto* const row = takeItem<Row>(*this, std::move(item));
  if (!row) return;
  const Panel panel = this;
  panel.foreignText("label_user_name", row->detail.nickname);
  panel.text("label_score", row->score);
  // A player without a picture gets "None", so the tile does not keep that of the row it showed
  // before.
  panel.picture("image_user", row->detail.icon.empty() ? "None" : row->detail.icon);
  showRank(panel, "icon_rank", "label_rank", row->detail.order,
           kv_ConstVars::TILEDUNRANKINGDETAIL_ICON_RANK_CROWN_BASE_INDEX);
}
