#include "support/journeys/portal_robot.h"

#include "game/scenes/startup/loading_bar_helper.h"
#include "protocol/login_session.h"

PortalRobot::PortalRobot() : ChannelServices({"use_pyx_login"}) { serve(rig().web(), server); }

void PortalRobot::submit(const std::string& account, const std::string&, Where where) {
  server.account(account).m_bAcceptedTerms = true;
  const std::string* const known = server->accountOfKey(m_key);
  if (!known || *known != account) {
    m_key = server->openSession(account);
    rig().arguments = {"--from-browser", m_key, std::to_string(kv_LoginChannelType::PYX), account + "'s id"};
    end();
    startAtLogin(where);
  }
  tap({"Start", where});
}

void PortalRobot::enterCommunity(Where where) {
  goToRoot(where);
  tap(UIFileCID::DunnetIcon, "btn_icon", where);
  const auto hasEntered = [this] { return !text(UIFileCID::DunnetMenu, "label_user_id").empty() && !sees("OK"); };
  until([&] { return sees("OK") || hasEntered(); }, PATIENCE_MS, where);
  if (sees("OK")) tap("OK");  // an account is linked once
  until(hasEntered, PATIENCE_MS, where);
  until([] { return !qd_LoadingBarHelper::NowSemiLoading(); }, PATIENCE_MS, where);
}
