/*
 * Receives the server's answers about sound options and campaigns. A campaign visit is a chain:
 * the answer on restrictions asks for the list, and the list and a campaign's page are handed on
 * to CampaginCodeHelper to be shown. An answer with an error code ends its step there.
 */
#include "game/options/option_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/options/campagin_code_helper.h"
#include "game/options/campaign_pages.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace SOCKET_OPTION {
namespace {

// The device keeps its volumes whatever the server makes of them.
void Recv_SOUND_OPTION_CHANGE_RES(const CPacket_SOUND_OPTION_CHANGE_RES&) {}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_SOUND_OPTION_CHANGE_RES); }

}  // namespace SOCKET_OPTION

namespace SOCKET_CAMPAGINCODE {
namespace {

constexpr std::uint32_t TID_PRESENT_ARRIVED = 7690013;

void Recv_ACCOUNT_RESTRICT_INFO_RES(const CPacket_ACCOUNT_RESTRICT_INFO_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // Noted before the list is requested, so the ban is already known when the list arrives.
  CampaginCodeHelper::SetCampaginCodeInputRedirectionInfo(answer.m_nCount, answer.m_nRestrictTime);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CAMPAIGN_LIST_REQ{});
}

// Whoever has closed the options, or the page, waits for nothing any more.
void Recv_CAMPAIGN_LIST_RES(const CPacket_CAMPAIGN_LIST_RES& answer) {
  // Tested before the error code, so that a late refusal is dropped as well once the options are
  // closed.
  if (!kv_UIMgr::INST->ckey_isActivated(UIFileCID::OptionSetting)) return;
  if (!PopupHelper::refused(answer.m_sErrorCode)) CampaginCodeHelper::SetCampaginListWebView(answer.m_CampaignListVec);
}

void Recv_CAMPAIGN_CONTENTS_RES(const CPacket_CAMPAIGN_CONTENTS_RES& answer) {
  if (!CampaginCodeHelper::isPageOpen()) return;
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  const bool hasPage = !answer.m_wstrContents.empty();
  // A campaign without a page of its own gets the template from the game's files.
  CampaginCodeHelper::SetCampaginContentsInfo(hasPage ? answer.m_wstrContents : HtmlStringHelper::HtmlCampaginString());
}

// Unlike the two answers above, this one is not tied to an open page: the player is told wherever
// he is, and the presents are then requested anew.
void Recv_CAMPAIGN_PRESENT_RES(const CPacket_CAMPAIGN_PRESENT_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  PopupHelper::OpenPopupStype1InputTextTID(0, TID_PRESENT_ARRIVED);
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_INFO_REQ{});
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ACCOUNT_RESTRICT_INFO_RES, Recv_CAMPAIGN_LIST_RES, Recv_CAMPAIGN_CONTENTS_RES,
                    Recv_CAMPAIGN_PRESENT_RES);
}

}  // namespace SOCKET_CAMPAGINCODE
