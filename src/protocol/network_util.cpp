/*
 * Routes the game's traffic through one switchboard, which is built on first use and holds a
 * physical and a virtual socket over the same packet tables. The current socket starts as the
 * physical one, and the two Switch functions change it while the physical one stays reachable.
 * Loading bits and recent errors live in the same object, so a reset drops them along with the
 * connection, and the next call that needs it builds a fresh one.
 */
#include "protocol/network_util.h"

#include <deque>

#include "base/debugger.h"
#include "data/constants/const_vars.h"
#include "platform/trace.h"
#include "protocol/client_packets.h"
#include "protocol/login_session.h"
#include "protocol/messages/login_messages.h"
#include "protocol/sockets/heartbeat.h"
#include "protocol/sockets/virtual_socket.h"

// Matches whole values, not single bits: LOGIN | USER is 3 and gives an empty string, while the
// full mask has a name of its own.
std::string_view ELOAD_STATE::toString(int state) {
  constexpr std::pair<int, std::string_view> NAMES[] = {
      {LS_NONE, "none"},      {LOGIN, "login"},           {USER, "user"},        {QUEST, "quest"},
      {HOMETOWN, "hometown"}, {FELLOW, "fellow"},         {MISSION, "mission"},  {ACHIEVEMENT, "achievement"},
      {ITEM, "item"},         {PREV_CLASS, "prev_class"}, {COMPLETE, "complete"}};
  for (const auto& [value, name] : NAMES)
    if (value == state) return name;
  return "";
}

namespace kv_NetworkUtil {

namespace {

struct Switchboard final : kv_IBase {
  explicit Switchboard(kv_DefClientPacket& packets)
      : physical(kv_Make<kv_PSocketManager>(packets.TableC2S(), packets.TableS2C())),
        virtual_(kv_Make<kv_VSocketManager>(packets.TableC2S(), packets.TableS2C(), *queues)),
        current(physical) {
    physical->addEventListener<&Switchboard::onConnect>(kv_CoreSocketManager::CONNECT, this);
    physical->addEventListener<&Switchboard::onClose>(kv_CoreSocketManager::CLOSE, this);
    physical->addEventListener<&Switchboard::onIoError>(kv_CoreSocketManager::IO_ERROR, this);
    kv_SocketHeartBeat::INST().Reset(*physical);
  }

  void dispose() override {
    physical->dispose();
    virtual_->dispose();
    queues->dispose();
    kv_IBase::dispose();
  }

  void onConnect() { platform::trace("_PSocket_Connect"); }
  void onIoError() { platform::trace("_PSocket_IO_Error"); }
  void onClose() {
    platform::trace("_PSocket_Close");
    if (const auto session = kv_LoginSession()) kv_OnConnectionLost(*session);
  }

  // Declared before the sockets because members are initialised in this order, and the virtual
  // socket's constructor takes the queues. For the same reason physical comes before current.
  kv_Ref<vs_SocketServer> queues = kv_Make<vs_SocketServer>();
  kv_Ref<kv_PSocketManager> physical;
  kv_Ref<kv_VSocketManager> virtual_;
  kv_Ref<kv_CoreSocketManager> current;
  int loadingMask = 0;
  std::deque<kv_Error> errors;
};

// Allocated and never deleted, so no destructor runs on it at program exit; reset is what takes
// the switchboard down.
kv_Ref<Switchboard>& instance = *new kv_Ref<Switchboard>;

Switchboard& board() {
  if (!instance) instance = kv_Make<Switchboard>(kv_DefClientPacket::INST());
  return *instance;
}

}  // namespace

std::string& m_strID = *new std::string;
std::string& m_strPass = *new std::string;

kv_CoreSocketManager& CurrentSocket() { return *board().current; }
kv_PSocketManager& PhysicalSocket() { return *board().physical; }
vs_SocketServer& VirtualServerSocket() { return *board().queues; }

void SwitchVirtualServer() {
  board().current = board().virtual_;
  board().virtual_->Connect(*board().queues);
}

void SwitchRealServer() { board().current = board().physical; }

std::uint32_t Flush() {
  // Kept in a local to fix the order, since the operands of + may be evaluated in either one. When
  // the current socket is the physical one, it is flushed twice and both results are added.
  const std::uint32_t first = CurrentSocket().Flush();
  return first + PhysicalSocket().Flush();
}

void Set_LoadingMask(int bits) {
  int& mask = board().loadingMask;
  // Bits that are already set change nothing, so completion is announced once until the mask is
  // cleared. For example, 2895 | ITEM (1024) gives 3919, which is COMPLETE, and sends the request;
  // ITEM again stops here.
  if ((mask | bits) == mask) return;
  mask |= bits;
  if (mask == ELOAD_STATE::COMPLETE)
    PhysicalSocket().Send(PhysicalSocket().TableC2S().Cached<CPacket_LOADING_COMPLETE_REQ>());
}

void Clear_LoadingMask() { board().loadingMask = 0; }
int LoadingMask() { return board().loadingMask; }

void PrintError(std::uint32_t code, std::string message) {
  auto& errors = board().errors;
  errors.push_back({code, std::move(message)});
  if (std::ssize(errors) > kv_ConstVars::NETWORKUTIL_MAX_ERROR_COUNT) errors.pop_front();
}

// The pointer holds until its entry is pushed out by newer errors or the switchboard goes; adding
// to the deque's end does not move the others.
const kv_Error* GetLastError() { return board().errors.empty() ? nullptr : &board().errors.back(); }

void reset() {
  if (instance) instance->physical->Close();  // first, since whoever hears of it may look at the connection
  // Emptied before the disposal, so that a call to board() meanwhile cannot get the object being
  // taken down.
  if (instance) std::exchange(instance, nullptr)->dispose();
  kv_SocketHeartBeat::INST().dispose();
  kv_DefClientPacket::INST().dispose();
  m_strID.clear();
  m_strPass.clear();
}

}  // namespace kv_NetworkUtil
