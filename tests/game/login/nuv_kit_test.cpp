/*
 * Feeds statuses of the phone's login kit to the helper and checks how it reacts on Android and
 * iOS: with further calls to the kit, a login event, a popup or nothing. The scripted kit records
 * the calls made to it, and Outcomes records the events, so each case can compare one string of
 * calls followed by events. The cases of a table share one robot, which is why the login state is
 * set again for each and every popup is closed before the next. The credential reader is tested
 * apart from this, on cut and damaged text.
 */
#include <nlohmann/json.hpp>

#include "engine/core_engine.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_credential.h"
#include "game/login/nuv_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "platform/files.h"
#include "support/robot/robot.h"
#include "support/scripted_operator.h"
#include "support/scripted_phone.h"

namespace {

using nlohmann::json;

// The viewer id is written with two leading dashes, which the reader drops: "--1234" becomes
// "1234".
constexpr std::string_view CREDENTIAL = R"({"code":"000","payload":{"viewer_Id":"--1234","onetime_token":"t0k"}})";

// Tries every length from nothing to the full text. The credential counts as whole from the first
// "}" on, which closes the payload, so the outer brace may be missing.
TEST(NuvCredential, IsWholeOrNoneWhereverItIsCutAndWhicheverWordItLacks) {
  for (std::size_t size = 0; size <= CREDENTIAL.size(); ++size) {
    // A view into CREDENTIAL itself would leave the rest of the text readable behind the cut, and
    // a read too far would go unnoticed.
    const std::vector<char> bytes(CREDENTIAL.begin(), CREDENTIAL.begin() + size);  // the sanitizer guards its end
    const auto credential = NuvCredential::read({bytes.data(), size});
    ASSERT_EQ(credential.has_value(), size > CREDENTIAL.find('}')) << size;
    if (!credential) continue;
    EXPECT_EQ(credential->code + ' ' + credential->viewerId + ' ' + credential->oneTimeToken, "000 1234 t0k");
  }
  // Each word is removed at its last occurrence. Without "--1234" the id is empty, without "1234"
  // only the dashes remain, and both must be refused. The last comma is the one between the two
  // payload fields.
  for (const std::string_view word : {"code", "payload", "viewer_Id", "onetime_token", "--1234", "1234", "t0k", ","}) {
    std::string text(CREDENTIAL);
    EXPECT_FALSE(NuvCredential::read(text.erase(text.rfind(word), word.size()))) << word;
  }
}

// The level names the step that the kit reports on, and the code is the JSON text that goes with
// it.
struct Status {
  std::string level, code;
};
// The statuses are told in order within one login. An empty popup means that no failure is
// expected and that the login must survive.
struct Case {
  std::vector<Status> statuses;
  std::string heard;  // the kit's calls, then the events
  std::string popup;
};

// Writes down each event in the order it arrives, so an event sent twice shows as a repeated word.
class Outcomes final : public kv_IBase {
 public:
  Outcomes() {
    NUVHelper::Dispatcher().add<&Outcomes::onSuccess>(NUVHelper::EVENT_LOGIN_SUCCESS, this);
    NUVHelper::Dispatcher().add<&Outcomes::onFail>(NUVHelper::EVENT_LOGIN_FAIL, this);
    NUVHelper::Dispatcher().add<&Outcomes::onCancel>(NUVHelper::EVENT_LOGIN_CANCEL, this);
  }
  void onSuccess() { log += "SUCCESS "; }
  void onFail() { log += "FAIL "; }
  void onCancel() { log += "CANCEL "; }
  std::string log;
};

struct NuvKit : testing::Test {
  // The settings are written before the robot starts at the login scene, so that they are in place
  // when the kit is set up. The insert throws if the file has no closing core tag.
  NuvKit() {
    const std::string path = robot.rig().folder() + "/config_local.xml";
    std::string config = *platform::readFile(path);
    config.insert(config.find("</core>"),
                  "<operator><android_client_id>ai</android_client_id><android_client_secret>as</android_client_secret>"
                  "<ios_client_id>ii</ios_client_id><ios_client_secret>is</ios_client_secret>"
                  "<consumer_key>ck</consumer_key><consumer_secret>cs</consumer_secret><app_id>7</app_id>"
                  "<signature_key_name>sk</signature_key_name></operator>");
    platform::writeFile(path, config);
    robot.startAtLogin();
    kit.isSilent = true;
  }

  // Taking the log also empties it, so calls made while a flow begins do not mix with those that
  // later statuses cause.
  std::string begin(int state) {
    qd_LoginHelper::setLoginState(state);
    NUVHelper::InitNuv();
    return kit.takeLog();
  }

  // Sets up a running login for each case, tells the statuses and compares the outcome. The semi
  // loading must last as long as no event came. A cancel ends it but keeps the login; a failure
  // with a popup also clears the login and the channel info.
  void play(const std::vector<Case>& cases) {
    const auto outcomes = kv_Make<Outcomes>();
    for (const auto& [statuses, heard, popup] : cases) {
      SCOPED_TRACE(statuses.back().level + ' ' + statuses.back().code);
      qd_LoginHelper::setChannelType(kv_LoginChannelType::NUV);
      qd_LoginHelper::SetToNuvLoggedIn();
      qd_LoadingBarHelper::StartSemiLoading();
      begin(LOGINSTATE_NUV_SMARTDEVICE);
      for (const auto& [level, code] : statuses) kit.tell(level, code);
      const std::string events = std::exchange(outcomes->log, {});
      // The events are appended after all kit calls, so the string does not show how calls and
      // events were interleaved.
      EXPECT_EQ(kit.takeLog() + events, heard);
      EXPECT_EQ(qd_LoadingBarHelper::NowSemiLoading(), events.empty());
      EXPECT_EQ(qd_LoginHelper::IsNuvLoggedIn(), popup.empty());
      EXPECT_EQ(qd_LoginHelper::HasLogInChanneInfo(), popup.empty());
      EXPECT_EQ(PopupHelper::PopupOpenCnt(), popup.empty() ? 0 : 1);
      if (popup.empty()) continue;
      robot.until([&] { return robot.sees(popup); });
      robot.tap("OK");
      robot.until([] { return PopupHelper::PopupOpenCnt() == 0; });
      // In the login scene a failure only closes its popup; it must not end the game.
      EXPECT_FALSE(robot.rig().exitCode());
    }
  }

  ScriptedOperator kit;
  Robot robot{{.width = 568, .height = 320, .phone = true}};
};

std::string result(const char* word) { return json{{"result", word}}.dump(); }
// Android wraps the server's answer as text under detail, callback, body. It stays a string inside
// the JSON, so the helper has to parse twice.
Status androidId(std::string_view body) {
  return {"getKestId", json{{"result", "Success"}, {"detail", {{"callback", {{"body", body}}}}}}.dump()};
}
// On iOS the same text sits under result, body, and the level varies because two different steps
// can deliver it.
Status iosId(const char* level, std::string_view body) {
  return {level, json{{"eventType", "EventSuccess"}, {"result", {{"body", body}}}}.dump()};
}

// The flags set on the kit stay set for the lines below them, so the order matters. On Android a
// skip shows the page without a stored login, publishes the session with one, and refreshes the
// token if that has expired. On iOS a skip always begins with the token check, and linking logs
// out even when no login is stored.
TEST_F(NuvKit, BeginsEachFlowWithTheSettingsOfItsSystem) {
  using Texts = std::vector<std::string>;
  EXPECT_EQ(begin(LOGINSTATE_UNSELECTED_SMARTDEVICE), "");
  EXPECT_EQ(begin(LOGINSTATE_NUV_SMARTDEVICE), "logOut showLoginPage ");
  EXPECT_EQ(begin(LOGINSTATE_NUV_IDLINK_FLOW), "showLoginPage ");
  EXPECT_EQ(begin(LOGINSTATE_NUV_LOGINSKIP), "showLoginPage ");
  kit.isLoginStored = true;
  EXPECT_EQ(begin(LOGINSTATE_NUV_IDLINK_FLOW), "logOut showLoginPage ");
  EXPECT_EQ(begin(LOGINSTATE_NUV_LOGINSKIP), "publishSession ");
  kit.hasTokenExpired = true;
  EXPECT_EQ(begin(LOGINSTATE_NUV_LOGINSKIP), "refreshToken ");
  // Both systems read the same configuration: Android takes "ai" and "as", iOS "ii" and "is",
  // while "ck", "cs", "7" and "sk" go to both.
  EXPECT_EQ(kit.settings, (Texts{"ai", "as", "qavjp://sendparam", "prod", "ck", "cs", "7", "", "sk"}));

  ScriptedPhone::becomeIOS();
  kit.isLoginStored = false;
  EXPECT_EQ(begin(LOGINSTATE_NUV_SMARTDEVICE), "logOut showLoginPage ");
  EXPECT_EQ(begin(LOGINSTATE_NUV_IDLINK_FLOW), "logOut showLoginPage ");
  EXPECT_EQ(begin(LOGINSTATE_NUV_LOGINSKIP), "checkAccessToken ");
  EXPECT_EQ(kit.settings,
            (Texts{"ii", "is", "qavjp://sendparam", "NUVOpenAuthURLTypeProduction", "NUVOpenAuthDomainTypeGeneral",
                   "NUVKestIdModeTypeService", "NUVKestIdDomainTypeGeneral",
                   robot.rig().web().address() + "/api/auth/get_nuv_credential", "ck", "cs", "7", "sk"}));
}

// A repeated login result publishes the session only once, and an unknown request code before it
// does not use up that one time. The credential cut to 50 characters ends inside the name of the
// token field, so it counts as none.
TEST_F(NuvKit, AnswersEveryStatusOfAndroid) {
  const Status loggedIn{"activityResult", result("Success")}, published{"publishIntSession", result("Success")};
  // The error id decides what follows. After "E210013" the token is refreshed and the session
  // published again, after "E210009" a refresh is enough, and "E1" fails the login.
  const auto apiFailure = [](const char* id) {
    return Status{"publishIntSession", json{{"result", "ApiFailure"}, {"errorId", id}}.dump()};
  };
  // The request type changes the meaning of the result: "Other" cancels a plain login but is
  // ignored for a profile registration.
  const auto profile = [](const char* word) {
    return Status{"activityResult", json{{"requestType", "RegisterProfile"}, {"result", word}}.dump()};
  };
  play({
      {{loggedIn, loggedIn}, "publishSession "},
      {{{"activityResult", R"({"requestType": "UnknownRequestCode"})"}, loggedIn}, "publishSession "},
      {{{"activityResult", result("Other")}}, "CANCEL "},
      {{{"activityResult", R"({"detail": {"error_code": "1"}})"}}, ""},
      {{profile("Success")}, "publishSession "},
      {{profile("Cancel")}, "CANCEL "},
      {{profile("Other")}, ""},
      {{apiFailure("E210013"), {"refreshToken", "{}"}, published}, "refreshToken publishSession fetchUserId "},
      {{apiFailure("E210009"), published}, "refreshToken fetchUserId "},
      {{apiFailure("E1")}, "FAIL ", "publishIntSession::"},
      {{{"publishIntSession", result("Failure")}}, "FAIL ", "publishIntSession::"},
      {{{"publishIntSession", "{}"}}, ""},
      {{{"getKestId", R"({"detail": {"error_code": 2000}})"}}, "showProfileRegistration "},
      {{{"getKestId", R"({"detail": {"error_code": "2001"}})"}}, "FAIL ", "getKestId::"},
      {{{"getKestId", result("KestIdValidityError")}}, "FAIL ", "getKestId::"},
      {{{"getKestId", result("Success")}}, "FAIL ", "getKestId::That failed. Please try again later."},
      {{androidId(R"({"code":"001"})")}, "FAIL ", "getKestId::That failed. Please try again later."},
      {{androidId(R"({"code":"002"})")}, "FAIL ", "getKestId::Error code 002"},
      {{androidId(CREDENTIAL.substr(0, 50))}, "FAIL ", "getKestId::That failed. Please try again later."},
      {{{"expandAccessToken", "{}"}}, "publishSession "},
      {{{"refreshToken", result("ApiFailure")}}, "logOut showLoginPage "},
      {{{"unheardOf", "{}"}}, ""},
      {{{"refreshToken", "<html>"}}, "FAIL ", "refreshToken::"},
  });
}

// A second good "checkCookie" is ignored. The first missing token leads to a token check and the
// second back to the login page, but a token that arrives in between asks for the session id.
// These counts begin anew with each case.
TEST_F(NuvKit, AnswersEveryStatusOfIOS) {
  ScriptedPhone::becomeIOS();
  const std::string good = R"({"eventType": "EventSuccess"})", bad = R"({"eventType": "EventFailure"})";
  const Status noToken{"showAccessToken", ""}, token{"showAccessToken", good};
  play({
      {{{"checkCookie", good}, {"checkCookie", good}}, "checkAccessToken "},
      {{{"checkCookie", bad}, {"dispLoginPage", good}, {"showProgress", good}}, ""},
      {{{"dispLoginPage", bad}}, "CANCEL "},
      {{{"dispLoginDialog", good}}, "CANCEL "},
      {{noToken, noToken}, "checkAccessToken logOut showLoginPage "},
      {{noToken, token, token}, "checkAccessToken getSessionId getSessionId "},
      {{{"getSessionId", ""}, {"getSessionId", good}}, "fetchUserId "},
      {{{"checkAccessToken", bad}}, "refreshToken "},
      {{{"showError", bad}}, "logOut showLoginPage FAIL ", "showError::Login skip failed. Please retry"},
      {{{"refreshToken", bad}}, "logOut showLoginPage FAIL ", "refreshToken::Login failed. Please retry"},
      {{{"getKestId", bad}}, "FAIL ", "getKestId::result.Failure"},
      {{iosId("getKestId", R"({"code":"002"})")}, "FAIL ", "getKestId::result code : 002"},
      {{iosId("showKestId", R"({"code":"001"})")}, "FAIL ", "showKestId::That failed. Please try again later."},
      {{iosId("showKestId", R"({"code":"002"})")}, "FAIL ", "showKestId::Error - result code : 002"},
      {{{"showKestError", "{}"}}, "FAIL ", "showKestError::showKestError::result error msg is null"},
      {{{"showKestError", R"({"error": "Callback_response_failure"})"}},
       "FAIL ",
       "showKestError::showKestError::Callback error occured"},
      {{{"showKestError", R"({"error": "x"})"}}, "FAIL ", "showKestError::showKestError::Error occured"},
      {{{"Callback_response_failure", "{}"}}, "FAIL ", "Callback_response_failure::::Callback error occured"},
      {{{"getSessionId", "{"}}, "FAIL ", "getSessionId::"},
      {{iosId("showKestId", CREDENTIAL)}, "showUserRegistration "},
  });
  // Only the last case of the table brings a whole credential, so these values come from it.
  EXPECT_EQ(NUVHelper::GetViewerID() + ' ' + NUVHelper::GetOneTimeTokenID(), "1234 t0k");
}

// The flow begins as a skip, but success sets the state to the normal phone login. No scene is
// running while the loading screen is up.
TEST_F(NuvKit, SuccessLeavesTheLoginSceneForTheLoadingScreen) {
  const auto outcomes = kv_Make<Outcomes>();
  begin(LOGINSTATE_NUV_LOGINSKIP);
  const auto [level, code] = androidId(CREDENTIAL);
  kit.tell(level, code);
  EXPECT_EQ(outcomes->log, "SUCCESS ");
  EXPECT_TRUE(qd_LoadingBarHelper::NowLoading());
  EXPECT_EQ(kv_EngineINST->Running(), nullptr);
  EXPECT_EQ(qd_LoginHelper::LoginState(), LOGINSTATE_NUV_SMARTDEVICE);
}

// The flow is started straight after a restart, without going to the login scene. Closing the
// popup then ends the game with exit code 0, whereas the same failure inside the login scene lets
// it go on.
TEST_F(NuvKit, ASkipThatEndsWithNoSceneLeftOffersTheExit) {
  for (const Status& status : {Status{"activityResult", result("Cancel")}, {"publishIntSession", result("Failure")}}) {
    robot.restart();
    NUVHelper::Nuv_LoinSkipFlow();
    kit.tell(status.level, status.code);
    robot.tap("OK");
    robot.until([&] { return robot.rig().exitCode() == 0; });
  }
}

}  // namespace
