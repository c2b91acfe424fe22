/*
 * Passes the server's answers about channels on to the channel window, and keeps the current
 * channel up to date. A refused answer goes no further than PopupHelper.
 */
#include "game/town/metropolis/channel_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/chat/channel_screen.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/channel_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_CHANNEL {
namespace {

void Recv_ChannelInfo(const CPacket_CHANNEL_INFO_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // The list is dropped when there is no such window to take it.
  if (auto* const window = kv_AwakeScreen<Channel_UI>(UIFileCID::ChannelUI))
    window->SetChannelInfo(answer.m_ChannelListVec);
}

void Recv_ChangeChannel(const CPacket_CHANNEL_CHANGE_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) Channel_UI::SetCurrentChannel(answer.m_nChannel);
}

void Recv_Channel_Notify(const CPacket_CHANNEL_ENTER_NOTIFY& notice) {
  // While the city is being built, the notice waits in CityArrival and this function is run with
  // it again afterwards. By then the arrival has ended, so it gets past this line.
  if (CityArrival::defer(Recv_Channel_Notify, notice)) return;  // the home town empties the button as it goes
  Channel_UI::SetCurrentChannel(notice.m_nChannel);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ChannelInfo, Recv_ChangeChannel, Recv_Channel_Notify);
}

}  // namespace SOCKET_CHANNEL
