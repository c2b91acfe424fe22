#pragma once

#include <string>
#include <string_view>

#include "protocol/sockets/physical_socket.h"

struct kv_Error;
class vs_SocketServer;

// The parts of the player's data that the load after a login has brought.
struct ELOAD_STATE {
  enum : int {
    LS_NONE = -1,
    LOGIN = 1,
    USER = 2,
    QUEST = 4,
    HOMETOWN = 8,
    FELLOW = 64,
    MISSION = 256,
    ACHIEVEMENT = 512,
    ITEM = 1024,
    PREV_CLASS = 2048,
    COMPLETE = LOGIN | USER | QUEST | HOMETOWN | FELLOW | MISSION | ACHIEVEMENT | ITEM | PREV_CLASS
  };
  static std::string_view toString(int state);  // empty for a mixture
};

// The switchboard, through which the game reaches its servers. Requests of play go through the current socket, which
// is the virtual server's during a single-player mission; what the real server must hear goes through the physical one.
//   kv_NetworkUtil::PhysicalSocket().Send(CPacket_RESELL_ITEM_REQ{store, uid, count});
// Answers come to their hooks (protocol/client_packets.h).
namespace kv_NetworkUtil {

kv_CoreSocketManager& CurrentSocket();
kv_PSocketManager& PhysicalSocket();
void SwitchVirtualServer();
void SwitchRealServer();

vs_SocketServer& VirtualServerSocket();  // for the virtual server, which takes this end

// Delivers what has arrived and sends what waits: on the current socket, then on the physical one in any case.
std::uint32_t Flush();

// The bit that fills the mask sends LOADING_COMPLETE_REQ.
void Set_LoadingMask(int bits);
void Clear_LoadingMask();
int LoadingMask();

// The last NETWORKUTIL_MAX_ERROR_COUNT are kept.
void PrintError(std::uint32_t code, std::string message = "");
const kv_Error* GetLastError();  // null when there is none

// Of the last login by name, to send it again. They are never stored or printed.
extern std::string& m_strID;
extern std::string& m_strPass;

void reset();  // as at the start of the program: no connection, no heartbeat, no hooks

}  // namespace kv_NetworkUtil
