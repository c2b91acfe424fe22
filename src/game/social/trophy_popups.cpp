/*
 * Fills the two trophy popups and the rows of a trophy list from achievement records. Both open
 * functions load their layout through one helper, give up when none comes back, and share the step
 * that sets stars, condition and period. The popup of another title also reads the shared caches
 * for its list and its download address, so these must have been loaded before it opens. Its
 * confirm button asks the service for the reward and reports either outcome in a dialog. A row
 * hands its tap to the callback stored in its item.
 */
#include "game/social/trophy_popups.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/row_item.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_link.h"
#include "platform/network.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_markup.h"

using DunnetStruct::DunnetAchievement;
using DunnetStruct::DunTrophyItem;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;

namespace DunTrophyInfoPopupHelper {

namespace {

constexpr std::size_t STARS = 10;

kv_CoreLayerUI* open(const std::string& document) {
  return InfoPopup().open(document, nullptr, kv_PopupManager::E_POPUP_STYLE03);
}

void showDetails(kv_CoreLayerUI& content, const DunnetAchievement& achievement) {
  const Panel panel = &content;
  const auto* const stars = panel.find("group_stars");
  // A difficulty of 3 shows the stars at 0, 1 and 2 and hides the other seven; 0 shows none, and
  // 10 or more shows all.
  for (std::size_t i = 0; i < STARS; ++i)
    if (auto* const star = qd_UIDataSettingHelper::childAt<kv_CoreControl>(stars, i))
      star->setVisible(achievement.difficulty > int(i));
  panel.foreignText("label_condition", achievement.achievement_detail);
  panel.text("label_period",
             achievement.indefinite_flag == 0 ? "-" : achievement.start_at + " ~ " + achievement.end_at);
}

void takeReward(const DunnetAchievement& achievement) {
  qd_LoadingBarHelper::StartSemiLoading();
  // Both outcomes pass through here, so the loading state begun above ends whichever callback
  // runs, and it ends before the dialog opens.
  const auto tell = [](const char* title, const std::string& text) {
    qd_LoadingBarHelper::EndSemiLoading();
    kv_DialogCloser::tell(title, kv_TextMarkup::plain(text), "OK");
  };
  qd_DunnetHelper::RequestAchievement_GetItem(
      achievement.content_id, achievement.achievement_id,
      [tell] {
        tell("Reward Received Success", "Check out gift box");
        // The dialog sends the player to the gift box, so its state is requested from the game
        // server at once.
        kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_INFO_REQ{});
      },
      [tell](const std::string& why) { tell("Reward Received Fail", why); });
}

}  // namespace

void OpenQavmTrophyInfo(const DunnetAchievement& achievement) {
  kv_CoreLayerUI* const content = open(kv_ConstVars::DUNNET_RES_DUNTROPHYINFO_QAVM);
  if (!content) return;
  showDetails(*content, achievement);
  const Panel panel = content;
  // The list of this game's trophies has already merged the user's flags into bit, so it can be
  // read directly here.
  panel.text("label_complete", localText(achievement.bit ? TID::DUNTROPHYINFOPOPUPHELPER_COMPLETE
                                                         : TID::DUNTROPHYINFOPOPUPHELPER_NOT_COMPLETE));
  panel.foreignText("label_desc", achievement.achievement_text);
}

void OpenAnohterTrophyInfo(const DunnetAchievement& achievement) {
  kv_CoreLayerUI* const content = open(kv_ConstVars::DUNNET_RES_DUNTROPHYINFO_ANOTHER);
  if (!content) return;
  showDetails(*content, achievement);
  const Panel panel = content;
  panel.foreignText("label_title", achievement.content_fullname);
  // Without an icon address the picture is left as the layout has it.
  if (auto* const image = panel.find<kv_ImageLoadable>("image_app"); image && !achievement.icon_url.empty()) {
    image->boundfit = true;
    image->setImage(achievement.icon_url);
  }
  if (auto* const list = panel.find<kv_ListControl>("list_trophy")) {
    std::vector<DunTrophyItem> rows;
    // The cache mixes the trophies of several titles, so they are picked by content_id. The null
    // callback makes these rows show their mark but ignore taps.
    for (const DunnetAchievement& each : qd_DunnetHelper::caches().TrophyListAnother)
      if (each.content_id == achievement.content_id) rows.push_back({each, "another", nullptr});
    list->setItemRendererClass<kv_TileDunTrophyDetailList>();
    list->DataProvider().Set(rows);
  }
  const auto& urls = qd_DunnetHelper::caches().TrophyListDownUrl;
  const auto url = urls.find(achievement.content_id);
  // The button stays visible but disabled when no address is cached for this title, and then gets
  // no handler either.
  content->FindCustomId_Safety("btn_download").SetEnable(url != urls.end());
  // The handler keeps its own copy of the record, because the reference passed in need not live
  // until the tap.
  content->onClick("btn_confirm", [achievement] { takeReward(achievement); });
  if (url != urls.end())
    content->onClick("btn_download", [address = url->second.dl_url] { platform::openUrl(address); });
}

}  // namespace DunTrophyInfoPopupHelper

void kv_TileDunTrophyDetailList::setData(kv_ListItem item) {
  const auto* const row = takeItem<DunTrophyItem>(*this, std::move(item));
  if (!row) return;
  const Panel panel = this;
  panel.foreignText("label_text", row->data.achievement_text);
  panel.show("image_clear", row->data.bit != 0);
}

void kv_TileDunTrophyDetailList::OnClick() {
  const auto* const row = dataAs<DunTrophyItem>();
  // The callback may be null, as in the rows of the popup above, so it is tested before the call.
  if (row && row->onclick) row->onclick(row->data);
}
