/*
 * Passes chat lines on to all users and runs the builder commands, which are texts looked up in a
 * fixed table. Neither handler sends an answer of its own; a refused request just returns false.
 */
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/system_messages.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/handlers.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/vars.h"
#include "vserver/virtual_server.h"

namespace {

// The switch must flip before the loop, because SetLp works out each user's points under the new
// setting.
void toggleFever(vs_VirtualServer& server) {
  vs_Vars::FeverUnlimited = !vs_Vars::FeverUnlimited;
  for (const auto& user : server.users()) user->SetLp(0, vs_Reason::NONE, 0, 0);  // full under the switch
}

struct Command {
  std::string_view text;
  void (*run)(vs_VirtualServer&);
};
// A command must match its text in full, slash and case included. Lambdas that capture nothing
// convert to plain function pointers, which lets the table be constexpr.
constexpr Command COMMANDS[] = {
    {"/killall", [](vs_VirtualServer& server) { server.KillAll(); }},
    {"/clear", [](vs_VirtualServer& server) { server.ForceClearMission(); }},
    {"/timer", [](vs_VirtualServer& server) { server.MissionTimerStart(); }},
    {"/status", [](vs_VirtualServer& server) { server.MissionStage()->OnCheatShowStatus(); }},
    {"/fever", toggleFever},
};

}  // namespace

namespace VSOCKET_MESSAGE {

bool Recv_CHAT_MESSAGE_REQ(const CPacket_CHAT_MESSAGE_REQ& request) {
  const vs_User* const user = vs_VirtualServer::INST().sender();
  // The name comes from the login data of the sender's party and not from the request, so a client
  // cannot choose it.
  return user && qdvs_NetworkHelper::BroadCastingChatMessage(
                     user->ID(), user->party().login.m_UserBasicInfo.m_wstrUserName, request.m_wstrMessage);
}

bool Recv_BUILDER_COMMAND_REQ(const CPacket_BUILDER_COMMAND_REQ& request) {
  vs_VirtualServer& server = vs_VirtualServer::INST();
  if (!vs_Vars::BuilderCommands || !server.sender()) return false;
  // The comma turns a command without a result into true.
  for (const Command& command : COMMANDS)
    if (command.text == request.m_wstrCommand) return command.run(server), true;
  return false;
}

}  // namespace VSOCKET_MESSAGE
