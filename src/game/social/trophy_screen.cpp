/*
 * Lists other titles with running trophies and, in a second screen, this game's own. Each
 * activation starts a load in which every reply triggers the next request: reward sync, flag sync,
 * this game's info, the achievement list, the other titles and their download addresses. The
 * replies are not handed along; the screens read the shared caches instead. The main list is
 * filled from them before the chain starts and again when it finishes. The second screen sends no
 * requests and reads the caches each time it is activated.
 */
#include "game/social/trophy_screen.h"

#include <set>

#include "data/constants/const_tids.h"
#include "game/fillers/row_item.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_link.h"
#include "game/social/dunnet/dunnet_trophies.h"
#include "game/social/dunnet/service_time.h"
#include "game/social/social_popups.h"
#include "game/social/trophy_popups.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"
#include "ui/screens/owned_screen.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunnetAchievement;
using DunnetStruct::DunTrophyItem;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;

namespace {

// A date that yields no time leaves its side open, so a trophy with only an end runs until then.
// Both limits are inclusive: at exactly the end time it still runs.
bool isRunning(const DunnetAchievement& trophy) {
  const std::time_t now = std::time(nullptr);
  const auto start = ServiceTime::read(trophy.start_at), end = ServiceTime::read(trophy.end_at);
  return (!start || now >= *start) && (!end || now <= *end);
}

}  // namespace

void DunTrophy_UI::dispose() {
  // The second screen belongs to this one and is destroyed before the base class is disposed.
  kv_DestroyOwned(m_ownTrophies);
  kv_CoreLayerUI::dispose();
}

void DunTrophy_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  bind("list_trophy", m_list);
  m_list->setItemRendererClass<kv_TileDunTrophyList>();
  // Created once along with this screen; its button merely activates it, which makes it read the
  // caches anew.
  m_ownTrophies =
      kv_UIMgr::INST->CreateUI_Immediately<DunTrophyQav_UI>("media/ui/bin/dun_trophy_qavm.ui.xml", UILayerGroup::TOP);
  onClick("btn_close", [this] { close(); });
  onClick("btn_qav", [this] {
    if (m_ownTrophies) kv_UIMgr::INST->Active(m_ownTrophies->GetID());
  });
  // The inner handler copies title and text, since these parameters are gone by the time of a tap.
  const auto explains = [this](const char* button, int title, int text) {
    onClick(button, [=] { SocialPopups::explain(title, text); });
  };
  explains("btn_trophyInfo", TID::DUNNETINFOPOP_TITLE_TROPHY, TID::DUNNETINFOPOP_MESSAGE_TROPHY);
  explains("btn_warning", TID::DUNNETINFOPOP_TITLE_TROPHY_WARN, TID::DUNNETINFOPOP_MESSAGE_TROPHY_WARN);
  explains("btn_pyxInfo", TID::DUNNETINFOPOP_TITLE_TROPHY_PYX, TID::DUNNETINFOPOP_MESSAGE_TROPHY_PYX);
  // Shows what the caches already hold, before any request has been sent.
  RefreshList();
}

void DunTrophy_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_load->start({this, [this] { refresh(); }});
}

// --- The steps. A failed synchronisation stops none, and a failed list ends them. ---

void DunTrophy_UI::refresh() {
  RefreshList();
  // This loading state spans the whole chain, so every way out of the later steps has to end it:
  // the failure callbacks or finish().
  qd_LoadingBarHelper::StartSemiLoading();
  // Success and failure lead to the same next step, because the lists can be fetched without a
  // successful sync.
  RequestAchievement_Reward_Sync({this, [this] { syncFlags(); }}, {this, [this](const std::string&) { syncFlags(); }});
}

void DunTrophy_UI::syncFlags() {
  RequestAchievement_Flag_Sync({this, [this] { requestLists(); }},
                               {this, [this](const std::string&) { requestLists(); }});
}

void DunTrophy_UI::requestLists() {
  // It captures nothing of the screen, so ending the loading state does not depend on it.
  const auto fail = [](const kv_WebValue&) { qd_LoadingBarHelper::EndSemiLoading(); };
  const auto otherTitles = [=, this](const kv_WebValue&) { requestOtherTitles(); };
  // The steps are written last first, since each lambda needs the one that follows it. GetInfo is
  // sent first, its reply sends the list request, and the reply to that moves on to the other
  // titles.
  const auto ownTrophies = [=, this](const kv_WebValue&) {
    RequestAchievementList({}, {{this, otherTitles}, fail, qd_LoadingBarHelper::EndSemiLoading});
  };
  RequestAchievement_GetInfo({{this, ownTrophies}, fail, qd_LoadingBarHelper::EndSemiLoading});
}

void DunTrophy_UI::requestOtherTitles() {
  const auto fail = [](const kv_WebValue&) { qd_LoadingBarHelper::EndSemiLoading(); };
  const auto end = [this](const kv_WebValue&) { finish(); };
  const auto urls = [=, this](const kv_WebValue&) {
    // All three outcomes finish normally: the addresses matter only to the download button, so the
    // list is worth showing without them.
    RequestDownloadUrlList({{this, end}, {this, end}, {this, [this] { finish(); }}});
  };
  RequestAchievementAnotherList({}, {{this, urls}, fail, qd_LoadingBarHelper::EndSemiLoading});
}

void DunTrophy_UI::finish() {
  qd_LoadingBarHelper::EndSemiLoading();
  RefreshList();
}

// A title stands for its first running trophy.
void DunTrophy_UI::RefreshList() {
  std::vector<DunTrophyItem> rows;
  std::set<std::string> titles;
  // The running test comes before the insert, so an ended trophy does not use up its title. If a
  // title has one ended and two running trophies, the first running one makes the row and the
  // insert refuses the second.
  for (const DunnetAchievement& trophy : caches().TrophyListAnother)
    if (isRunning(trophy) && titles.insert(trophy.content_id).second)
      rows.push_back({trophy, "another", DunTrophyInfoPopupHelper::OpenAnohterTrophyInfo});
  m_list->scrollToIndex(0);
  m_list->DataProvider().Set(rows);
}

// --- This game's ---

void DunTrophyQav_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  onClick("btn_close", [this] { close(); });
  bind("list_trophy", m_list);
  m_list->setItemRendererClass<kv_TileDunTrophyDetailList>();
}

void DunTrophyQav_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const std::vector<bool>& flags = caches().TrophyUserAchievement;
  std::vector<DunTrophyItem> rows;
  // Each trophy is taken by value, so setting bit below changes the row and not the cache.
  for (DunnetAchievement trophy : caches().TrophyListQAVM) {
    // The id serves as index into the flags: "12" reads flag 12, while a negative number or text
    // without digits becomes 0.
    const std::size_t id = std::size_t(std::max(std::atoi(trophy.achievement_id.c_str()), 0));
    // A flag can only add completion. An id beyond the flags, or a flag not set, leaves bit as it
    // was received.
    if (id < flags.size() && flags[id]) trophy.bit = 1;
    rows.push_back({trophy, "qavm", DunTrophyInfoPopupHelper::OpenQavmTrophyInfo});
  }
  m_list->DataProvider().Set(rows);
}

// --- A row: another title ---

void kv_TileDunTrophyList::setData(kv_ListItem item) {
  const auto* const row = takeItem<DunTrophyItem>(*this, std::move(item));
  if (!row) return;
  const Panel panel = this;
  // Exactly one of the two panels is enabled, depending on whether bit is zero.
  panel.enable("panel_normal", row->data.bit == 0);
  panel.enable("panel_clear", row->data.bit != 0);
  panel.foreignText("label_name", row->data.content_fullname);
  if (auto* const image = panel.find<kv_ImageLoadable>("image_app")) {
    image->boundfit = true;
    // The image is set even without an address, so that a row given new data does not skip the
    // call and keep its former picture.
    image->setImage(row->data.icon_url.empty() ? "None" : row->data.icon_url);
  }
}

void kv_TileDunTrophyList::OnClick() {
  const auto* const row = dataAs<DunTrophyItem>();
  // For the rows built in this screen's RefreshList the callback opens the popup of the other
  // title.
  if (row && row->onclick) row->onclick(row->data);
}
