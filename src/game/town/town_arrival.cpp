/*
 * Greets the player in the town: asks the server for what may have come in, and shows friend
 * points, the login bonus and the notice page. The functions do not call one another, except that
 * repeatRequests builds on sendRequests; the town calls them as it is entered and loaded. Each
 * popup tests for itself whether it has something to show, so the caller need not ask first.
 */
#include "game/town/town_arrival.h"

#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/friends/friend_code_helper.h"
#include "game/mail/login_bonus_screen.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/web/channeling_helper.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/dunnet/ranking_scores.h"
#include "game/town/step_hometown.h"
#include "objects/client_state.h"
#include "player/pastimes/gacha_model.h"
#include "player/progress/information_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace TownArrival {
namespace {

constexpr int NOTICE_VIEW = Step_WebView::FULLVIEW_MODE;

bool& _isViewNotice = kv_ClientState<bool>();  // its page has been shown in this run

// Runs when the dialog closes, not when it opens, so points the player has not yet seen stay
// unconfirmed. Their sum also raises the scores of the rankings that count friend points.
void takeFriendPoints() {
  kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  status.SetCheckReceiveFP();
  using DunnetStruct::DunnetRanking;
  forEachRanking(DunnetRanking::FRIEND_POINTS, [points = status.FriendPointGain()](const DunnetRanking& ranking) {
    raiseRankingScore(ranking.ranking_id, points);
    return true;
  });
}

}  // namespace

void sendRequests() {
  kv_CoreSocketManager& server = kv_NetworkUtil::PhysicalSocket();
  server.Send(CPacket_PRESENT_INFO_REQ{});
  server.Send(CPacket_MSG_INFO_REQ{});
  server.Send(CPacket_FISHING_INFO_REQ{});
  server.Send(CPacket_CASHITEM_EVENT_LIST_REQ{kv_UserDB::GachaModel().GetRevision()});
}

void repeatRequests() {
  sendRequests();
  // Asked again even if a friend code is known, whereas entering the town asks only while it is
  // empty.
  FriendCodeHelper::SendFriendCodeRegisterInfo();
  kv_CoreSocketManager& server = kv_NetworkUtil::PhysicalSocket();
  server.Send(CPacket_FRIEND_INFO_REQ{true});
  server.Send(CPacket_NPC_INTERACTION_INFO_REQ{});
}

void Popup_FriendPoint() {
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  if (!status.IsValidReceiveFP() || !kv_PopupManager::INST) return;
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      localText(kv_ConstTIDs::HOMETOWN_FRIENDPT_TITLE),
      kv_TextL10N::INST().GetFormat(kv_ConstTIDs::HOMETOWN_FRIENDPT_MSG, status.FriendPointGainCount(),
                                    status.FriendPointGain()),
      localText(kv_ConstTIDs::HOMETOWN_FRIENDPT_CLOSE), closer.closing(takeFriendPoints)));
}

void showLoginBonus() {
  if (!EtcHelper::RecvDailyFirst()) return;
  auto* const bonus = kv_WakeScreen<LoginBonus>(UIFileCID::LoginBonus);
  // If the screen cannot be woken or does not accept the rewards, the navigation is left at its
  // root. It changes only below, once onClose is set to lead it back.
  if (!bonus || !bonus->SetLoginBonusItem(EtcHelper::PeriodStartTime(), EtcHelper::DailyRewardIndex(),
                                          EtcHelper::LoginRewardIndex(), EtcHelper::ContinueLoginRewardIndex(),
                                          EtcHelper::BonusRewardIndex()))
    return;
  bonus->onClose = Step_Hometown::DeActiveLoginBonus;
  NaviHandler::INSTANCE().OnUI_LoginBonus();
}

void showNoticePage() {
  // Test and mark are one step, so a second visit to the town returns here. The mark is set even
  // if the channel turns out to have no page.
  if (std::exchange(_isViewNotice, true)) return;
  const std::string page = qd_ChannelingHelper::GetUrlByCurChannel("NOTICE");
  if (page.empty()) return;  // this channel has none
  const std::string title = localText(kv_ConstTIDs::USERSERVICEOPTION_BTN_01);
  WebViewHelper::CachingUrl(page, nullptr, NOTICE_VIEW, title);
  // Runs later, when the loading screen clears, so it holds copies of both strings and asks about
  // the network only then.
  const auto show = [page, title] {
    const bool canShow = qd_Helper::hasActivatedNetwork() && !kv_UIMgr::_existApplicationExit();
    if (canShow) WebViewHelper::OpenUrlWebView(page, nullptr, NOTICE_VIEW, title);
    else WebViewHelper::CloseWebView();  // the guides wait for the end of it
  };
  // There is no step to take behind the loading screen, only something to do after it.
  qd_LoadingBarHelper::StartLoading(nullptr, show);
}

void hintAtMetropolis() {
  const NaviNode* const button = NaviManager::INSTANCE().GetNode(NaviNodeId::HOME_TO_CITY);
  if (button && button->IsEnabled())
    kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::TRIGGER, std::string("OpenMetro"));
}

}  // namespace TownArrival
