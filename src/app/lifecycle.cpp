#include <optional>

#include "app/code_tessel.h"
#include "base/capabilities_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/mail/gift_box_helper.h"
#include "game/scenes/place_hooks.h"
#include "vserver/virtual_server.h"

// What the document class does when the application is left, comes back, is invoked and ends.

namespace {

// Of "key=value", up to a further "=".
std::optional<std::string> valueOf(const std::string& argument) {
  const auto sign = argument.find('=');
  if (sign == argument.npos) return std::nullopt;
  const std::string rest = argument.substr(sign + 1);
  return rest.substr(0, rest.find('='));
}

}  // namespace

// A PC plays on in the background.
void code_tessel::OnDeActivate() {
  if (!qd_CapabilitiesHelper::IsMobile() || !kv_MissionHelper::IsDoingSingleMission()) return;
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_System);
  vs_VirtualServer::INST().Stop();
}

void code_tessel::OnActivate() {
  if (!qd_CapabilitiesHelper::IsMobile()) return;
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_System);
  const bool isResumed =
      kv_MissionHelper::IsDoingSingleMission() && !Step_RestoreDisconnecting::DoingRestoreDisconnecting();
  if (isResumed && vs_VirtualServer::INST().IsPause()) vs_VirtualServer::INST().Start();
}

// The operator's login data come by their places, whatever their keys.
void code_tessel::OnInvoke(const std::vector<std::string>& arguments) {
  if (arguments.size() < 2) return;
  const auto viewerId = valueOf(arguments[0]), onetimeToken = valueOf(arguments[1]);
  if (viewerId && onetimeToken) NUVHelper::SetNUVLogInInfo(*viewerId, *onetimeToken);
}

// The local storage hears of the exit after everybody else, and writes then.
void code_tessel::OnExiting() { GiftBoxHelper::SaveLocalStorageTime(); }
