#pragma once

#include "game/social/dunnet/dunnet_helper.h"

// The social service's live channel, over which new messages arrive. It is opened again when it breaks, a few times.
namespace qd_DunnetHelper {

void RequestWebSocket_GetServerList(Reply reply);
// Chooses the server with the fewest connections. Nothing happens while one is open or being opened.
void RequestWebSocket_Connect(Reply reply = {});
void RequestWebSocket_DeviceRegist();  // under the session's present key
void RequestWebSocket_HeartBeat();

// The one who gets each message. A missing value: some may have been lost, since one cannot be read or the channel has
// only now opened. Null: nobody.
void SetWsReceiveCallback(kv_Call<const kv_WebValue&> callback);

void closeWebSocket();

}  // namespace qd_DunnetHelper
