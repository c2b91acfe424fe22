/*
 * Plays the login screen as a person would: it fills in both fields, presses the button, waits
 * until the loading is over, and closes the news. The server runs in the test's own process, and
 * gets its turns from the rig's polls whenever the robot waits.
 */
#include "support/journeys/signing_robot.h"

#include "game/login/login_screen.h"
#include "game/login/steps/step_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "protocol/network_util.h"
#include "server/web_login.h"
#include "support/journeys/web_view_hand.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"

SigningRobot::SigningRobot(const RigOptions& options) : Robot(options) {
  platform::setSecrets(secrets);
  for (const char* name : {"new", "beginner", "veteran", "neighbour"}) server.add(name, name);
  rig().web().setGamePort(server.port());
  servePages(rig().web());
  server->webAddress = rig().web().address();
  rig().polls.push_back([this] { server->poll(); });
}

// The scene is looked up when the finder runs, not here, so a control can be named before the
// login screen exists. Until then the finder gives a reason instead of a control.
Target SigningRobot::loginControl(const std::string& id, Where where) {
  const auto find = [id](platform::Stage&) {
    const auto* scene = kv_EngineINST->FindFromClass<Step_Login>();
    return scene && scene->screen() ? Target::below(*scene->screen(), id) : Target::Found{{}, "no login screen"};
  };
  return {id + " of the login screen", find, where};
}

void SigningRobot::signIn(const std::string& account, Where where) {
  if (!rig().client()) startAtLogin(where);
  // This call is virtual, so a robot with another way to log in keeps the same start and arrival.
  submit(account, SampleServer::PASSWORD, where);
  awaitArrival(where);
}

void SigningRobot::submit(const std::string& account, const std::string& password, Where where) {
  fillIn("input_id", account, where);
  fillIn("input_pw", password, where);
  tap(loginControl("btn_ok", where));
}

void SigningRobot::fillIn(const std::string& field, const std::string& text, Where where) {
  const Target input = loginControl(field, where);
  const auto& filled = dynamic_cast<kv_TextInput&>(control(input));
  // A field is left alone only if its text is right and the caret is elsewhere. Otherwise the old
  // text is selected first, so that typing replaces it.
  if (&filled != kv_CaretManager::Target() && filled.text() == text) return;
  tap(input);
  edit({platform::EditKey::SelectAll}, where);
  type(text, where);
}

void SigningRobot::awaitArrival(Where where) {
  // The loading must be seen to begin first. Before that, the next condition could hold already,
  // and the player would seem to have arrived.
  until([] { return kv_NetworkUtil::LoadingMask() != 0 && qd_LoadingBarHelper::NowLoading(); }, PATIENCE_MS, where);
  until([this] { return !qd_LoadingBarHelper::NowLoading() && !client().IsLock_Input(); }, PATIENCE_MS, where);
  closeNews(*this, where);
}
