/*
 * Shows a snapshot of the bonus. onMenu() passes the stored start time to SetInfo(), which works
 * out the elapsed time, reads the points from NetCafeHelper and hands two picture addresses to the
 * list. The list's tiles load those pictures and open the member site when clicked. The renewal
 * button asks for another token and does not redraw the labels.
 */
#include "game/social/net_cafe_popup.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/constants/const_vars.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/service_time.h"
#include "game/social/net_cafe_helper.h"
#include "platform/network.h"
#include "ui/controls/image_loadable.h"
#include "ui/lists/list_control.h"

using qd_UIDataSettingHelper::Panel;

// The root of the town closes its features, but not what its HUD opens.
NetCafePopup::NetCafePopup() {
  modeless = false;
  const auto goHome = [this] { close(), NaviHandler::INSTANCE().OnUI_Root(false); };
  SetBackKey(kv_BackKey(kv_ReturnCodeType::E_FAILED_BREAK, {this, goHome}));
}

void NetCafePopup::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  Panel(this).enable("btn_link_url", false);
  onClick("btn_renewal", NetCafeHelper::RequestVerify);
  for (const char* const button : {"btn_confirm", "btn_close"}) onClick(button, [this] { close(); });
  OnBannerSkinButton(1);
  bind("list_banner", m_banners);
  m_banners->setItemRendererClass<ItemRendererNetCafe>();
}

// Hides the same four parts whatever the index, from "1th_default_banner_skin" to
// "2th_on_banner_skin".
void NetCafePopup::OnBannerSkinButton(int /*skinIndex*/) {
  for (const char* const place : {"1", "2"})
    for (const char* const look : {"th_default_banner_skin", "th_on_banner_skin"})
      Panel(this).show(std::string(place) + look, false);
}

void NetCafePopup::onMenu(int) { SetInfo(NetCafeHelper::StartTime()); }

void NetCafePopup::SetInfo(const std::string& strNetcafeStartTime) {
  const auto start = ServiceTime::read(strNetcafeStartTime);
  if (!start) return;
  // A clock behind the start time counts as zero minutes. 3900 seconds make 65 minutes and read
  // "1:05"; hours do not wrap at a day, so 1500 minutes read "25:00".
  const std::int64_t minutes = std::max<std::int64_t>(std::time(nullptr) - *start, 0) / 60;
  Set_UILabelText("label_starttime", fmt::format("{}:{:02}", minutes / 60, minutes % 60));
  Set_UILabelText("label_dunpoint", std::to_string(NetCafeHelper::TotalPoint()) + "p");
  m_banners->DataProvider().Set(
      std::vector<std::string>{kv_ConstVars::NETCAFE_MEMBER_SITE + "/sp/netcafemain.jpg",
                               kv_ConstVars::NETCAFE_MEMBER_SITE + "/sp/netcafecampaign.jpg"});
}

void ItemRendererNetCafe::InitializedCall() {
  kv_TileControl::InitializedCall();
  bind("img_banner", m_picture);
  onClick("img_banner", [] { platform::openUrl(kv_ConstVars::NETCAFE_MEMBER_SITE); });
}

void ItemRendererNetCafe::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const address = kv_ListItemAs<std::string>(item.get());
  // A row with no address, or an empty one, disables the tile and sets "None", so a tile that is
  // used again does not keep its former picture.
  const bool isShown = address && !address->empty();
  qd_UIDataSettingHelper::SetEnableUI(this, isShown);
  m_picture->setImage(isShown ? *address : "None");
}
