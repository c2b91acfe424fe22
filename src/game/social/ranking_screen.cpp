/*
 * Fills a list with the rankings of one tab and lets a click open one of them in detail. Opening
 * the screen and choosing a tab both lead to selectTab, which empties the list, asks the service
 * and shows the answer if its tab is still the chosen one. A row then asks for the player's ranks
 * by itself, and reads the screen's tab index to know which requests fit. The detail screen is
 * created with this one and destroyed with it.
 */
#include "game/social/ranking_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/fillers/row_item.h"
#include "game/social/dunnet/dunnet_rankings.h"
#include "game/social/dunnet/service_time.h"
#include "game/social/ranking_detail_screen.h"
#include "game/social/social_popups.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/screens/owned_screen.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunnetRanking;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;

namespace {

// Both tabs ask from offset 0 with this count and never for a further page, so a tab asks for no
// more than this.
constexpr int MOST_RANKINGS = 100;

// Gives an empty text when the end cannot be read. A past end counts as 0 minutes, so a finished
// ranking shows zeros and no negative time. With 93784 seconds left there are 1563 whole minutes,
// shown as 1 day, 2 hours and 3 minutes.
std::string remainingTime(const std::string& end) {
  const auto moment = ServiceTime::read(ServiceTime::toMinutes(end));
  if (!moment) return "";
  const std::int64_t minutes = std::max<std::int64_t>(*moment - std::time(nullptr), 0) / 60;
  return kv_TextL10N::INST().GetFormat(TID::DUNRANKING_REMAIN_TIME, minutes / 1440, minutes / 60 % 24, minutes % 60);
}

std::string period(const DunnetRanking& ranking) {
  return fmt::format("{} ~ {}", ServiceTime::toMinutes(ranking.start_at), ServiceTime::toMinutes(ranking.end_at));
}

}  // namespace

void DunRanking_UI::dispose() {
  // The detail screen belongs to this one, so it is destroyed before the base class disposes of
  // the rest.
  kv_DestroyOwned(m_detail);
  kv_CoreLayerUI::dispose();
}

void DunRanking_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("list_rankings", m_list);
  m_list->setItemRendererClass<kv_TileDunRanking>();
  m_detail =
      kv_UIMgr::INST->CreateUI_Immediately<DunRankingDetail_UI>("/media/ui/bin/mission_rank.ui.xml", UILayerGroup::TOP);
  const auto explain = [] {
    SocialPopups::explain(TID::DUNNETINFOPOP_TITLE_RANKING, TID::DUNNETINFOPOP_MESSAGE_RANKING);
  };
  // The handlers carry no names, so their order counts: ongoing, finished, explanation, close.
  DataFormContainer().setEventFormSource(
      {{this, [this] { selectTab(TAB_ING); }}, {this, [this] { selectTab(TAB_END); }}, explain, {this, [this] {
                                                                                                   close();
                                                                                                 }}});
}

void DunRanking_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_load->start({this, [this] { selectTab(TAB_ING); }});
}

// The newest ranking comes last from the service, and shows first.
void DunRanking_UI::selectTab(int tab) {
  // Set before the request goes out, because the answer is compared with it and the rows read it
  // through GetTabIndex.
  m_tab = tab;
  FindCustomId_Safety("btn_ranking_ing").SetEnable(tab != TAB_ING);
  FindCustomId_Safety("btn_ranking_end").SetEnable(tab != TAB_END);
  // Empties the list at once, so that rows of the other tab don't stand under this one while the
  // answer is awaited.
  m_list->DataProvider().Set(std::vector<DunnetRanking>{});
  const auto show = [this, tab](const kv_WebValue& answer) {
    // An answer for a tab that has been left is dropped, or it would replace the rows of the
    // chosen one.
    if (tab != m_tab) return;
    std::vector<DunnetRanking> rankings;
    for (const kv_WebValue& entry : answer["ranking_list"].items()) rankings.emplace_back(entry);
    std::ranges::reverse(rankings);
    m_list->DataProvider().Set(rankings);
    m_list->scrollToIndex(0);
  };
  if (tab == TAB_END) RequestRank_GetRankingList_Ended(0, MOST_RANKINGS, {{this, show}});
  else RequestRank_GetRankingList_Ing(0, MOST_RANKINGS, {{this, show}});
}

void DunRanking_UI::OpenDetailRanking(const DunnetRanking& ranking, const std::string& duration) {
  if (!m_detail) return;
  // The detail screen gets its ranking before it is activated, so it doesn't start with the one
  // shown before.
  m_detail->SetRankingData(
      {ranking.ranking_id, m_tab != TAB_END, ranking.ranking_name, duration, ranking.ranking_category});
  kv_UIMgr::INST->Active(m_detail->GetID());
}

// --- A row ---

void kv_TileDunRanking::setData(kv_ListItem item) {
  const auto* const ranking = takeItem<DunnetRanking>(*this, std::move(item));
  if (!ranking) return;
  DataFormContainer().setDataFormSource(
      {ranking->ranking_name, ranking->comment, period(*ranking), remainingTime(ranking->end_at)});
  // The ranks come later, if at all, so both labels are cleared of what an earlier ranking left in
  // this row.
  for (const char* const label : {"label_all_rank", "label_duntomo_rank"}) Set_UILabelText(label, "");
  const auto* const screen = kv_AwakeScreen<DunRanking_UI>(UIFileCID::DunRanking);
  // Without an awake screen the ranking is taken for an ongoing one.
  askForRanks(ranking->ranking_id, !screen || screen->GetTabIndex() != DunRanking_UI::TAB_END);
}

// The row may show another ranking when an answer comes.
void kv_TileDunRanking::askForRanks(int rankingId, bool isIng) {
  const auto show = [=, this](const char* label, const kv_WebValue& rank) {
    const auto* const ranking = dataAs<DunnetRanking>();
    // An answer without a rank leaves the label blank, while a negative rank is shown as 0.
    if (!ranking || ranking->ranking_id != rankingId || rank.text().empty()) return;
    Set_UILabelText(label, std::to_string(std::max(rank.integer(), 0)));
  };
  const auto showAll = [=](const kv_WebValue& answer) { show("label_all_rank", answer["order"]); };
  const auto showAmongFriends = [=](const kv_WebValue& answer) { show("label_duntomo_rank", answer["order"]); };
  const auto showBoth = [=](const kv_WebValue& answer) {
    showAll(answer);
    show("label_duntomo_rank", answer["dunfriend_order"]);
  };
  // For an ongoing ranking one answer holds both ranks. For a finished one they take two requests,
  // each with its rank under "order", and either may come first.
  if (isIng) return RequestRank_GetPlayerRanking_Ing(rankingId, {{this, showBoth}});
  RequestRank_GetPlayerRanking_Ended(rankingId, {{this, showAll}});
  RequestRank_GetPlayerDunTomoRanking_Ended(rankingId, {{this, showAmongFriends}});
}

void kv_TileDunRanking::OnClick() {
  auto* const screen = kv_AwakeScreen<DunRanking_UI>(UIFileCID::DunRanking);
  const auto* const ranking = dataAs<DunnetRanking>();
  if (screen && ranking) screen->OpenDetailRanking(*ranking, period(*ranking));
}
