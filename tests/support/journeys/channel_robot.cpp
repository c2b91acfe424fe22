/*
 * Drives a client through the sign-in by an account channel. The constructor puts the services
 * behind the rig's web server and catches the pages that the client opens. A sign-in then runs
 * from pressStart() over the choice of a channel and the terms to awaitLogin(), which waits first
 * for the server's session and then for the client's data. At the portal, visitPortal() and
 * comeBack() stand in for the browser between the choice and the terms.
 */
#include "support/journeys/channel_robot.h"

#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "platform/connections/http.h"
#include "support/journeys/web_view_hand.h"

ChannelRobot::ChannelRobot(const RigOptions& options, const std::vector<std::string>& switches)
    : ChannelServices(switches), Robot(options) {
  serve(rig().web(), server);
  // The game server is polled with the rig, so it can answer while the robot waits.
  rig().polls.push_back([this] { server->poll(); });
  platform::setSecrets(secrets);
  platform::setUrlOpener([this](const std::string& url) { openedPages.push_back(url); });
}

// The opener holds a pointer to this robot and must not outlive it.
ChannelRobot::~ChannelRobot() { platform::setUrlOpener(nullptr); }

void ChannelRobot::pressStart() {
  // Ends a run that may still be going, so the same robot can sign in again.
  end();
  startAtLogin();
  tap("Start");
}

void ChannelRobot::startAsGuest() {
  pressStart();
  tap("Play as a guest");
  agreeToTerms();
  awaitLogin("guest1");
}

void ChannelRobot::startAtPortal() {
  pressStart();
  chooseChannel("Portal account");
  comeBack(visitPortal());
  agreeToTerms();
  awaitLogin("portal");
}

void ChannelRobot::chooseChannel(const std::string& button) {
  until([&] { return !sees(button); });  // the last dialog fades
  tap("Sign in with an account");
  tap(button);
}

void ChannelRobot::awaitFreeInput() {
  until([] { return !qd_LoadingBarHelper::NowLoading() && !qd_LoadingBarHelper::NowSemiLoading(); });
}

void ChannelRobot::agreeToTerms() { tapInWebView(*this, "btn_confirm"); }

void ChannelRobot::awaitLogin(const std::string& account) {
  // The session shows that the right account has signed in; the client's own flag alone would not
  // tell which.
  until([&] { return server->sessionOf(account) != nullptr; });
  awaitArrival();
}

void ChannelRobot::awaitArrival() {
  until(qd_LoginHelper::isLoginUserInfoRecvSucess);
  awaitFreeInput();
  closeNews(*this);
}

// Our own requests follow no redirect to another scheme, so the address is taken from the answer before it leaves.
std::string ChannelRobot::visitPortal() {
  if (openedPages.empty()) fail("the client has opened no page");
  // Replaces the next answer of this route by one whose body is the Location header, so the
  // request below reads the address as plain text.
  rig().web().next("/login/auth/oauth/authorize", [](auto& reply) { reply = {.body = reply.headers["Location"]}; });
  std::optional<std::string> address;
  platform::httpGet(openedPages.back(), [&](platform::HttpAnswer& answer) { address = answer.body; });
  // The answer comes by callback; the captured locals stay valid because this waits for it.
  until([&] { return address.has_value(); });
  return *address;
}

void ChannelRobot::comeBack(const std::string& address) {
  // Leaves the client and returns to it, as when a browser has covered it. An empty address stands
  // for a player who comes back without having signed in.
  platform::setActive(false);
  platform::setActive(true);
  if (!address.empty()) platform::application().dispatch(platform::INVOKE, {address});
  step();
}
