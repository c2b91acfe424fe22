/*
 * Puts a scripted login kit in the place of the operator's, with answers that follow the public
 * flags of ScriptedOperator. Most calls are noted by answers(), which also says whether to go on;
 * then they change the flags and post a status to the loop. Only the credential takes a longer
 * way, through an HTTP post whose answer is wrapped in the form of Android or iOS.
 */
#include "support/scripted_operator.h"

#include <nlohmann/json.hpp>

#include "base/capabilities_helper.h"
#include "platform/connections/http.h"
#include "platform/loop.h"
#include "platform/system/phone_services.h"

namespace {

using nlohmann::json;
using qd_CapabilitiesHelper::IsAndroid;

constexpr std::size_t IOS_CREDENTIAL_URL = 7;  // its place among the settings
constexpr const char *SUCCESS = R"({"result": "Success"})", *EVENT_SUCCESS = R"({"eventType": "EventSuccess"})";

// Changes one service in a copy of the current set, so those of a ScriptedPhone stay. The other
// order would lose this kit, as a ScriptedPhone replaces the whole set.
void install(kv_Ref<platform::OperatorLogin> kit) {
  platform::PhoneServices services = platform::phone();
  services.operatorLogin = std::move(kit);
  platform::setPhoneServices(std::move(services));
}

}  // namespace

class ScriptedOperator::Kit final : public platform::OperatorLogin {
 public:
  explicit Kit(ScriptedOperator& script) : m_script(script) {}

 private:
  void create() override { answers("create"); }
  // Not noted in the log, and it succeeds even when the script is silent.
  bool initialize(const std::vector<std::string>& settings) override { return m_script.settings = settings, true; }
  bool isLoginStored() const override { return m_script.isLoginStored; }
  bool canRefreshToken() const override { return m_script.hasTokenExpired; }

  void logOut() override {
    if (answers("logOut")) m_script.isLoginStored = false;
  }

  void showLoginPage() override {
    if (!answers("showLoginPage")) return;
    // Closing the page also clears a login that was stored before.
    m_script.isLoginStored = !m_script.cancels;
    if (IsAndroid()) return play("activityResult", m_script.cancels ? R"({"result": "Cancel"})" : SUCCESS);
    if (m_script.cancels) return play("dispLoginPage", R"({"eventType": "EventCancel"})");
    // iOS gets two statuses for a login, in this order, where Android gets one.
    play("dispLoginPage", EVENT_SUCCESS);
    play("checkCookie", EVENT_SUCCESS);
  }

  void refreshToken() override {
    if (!answers("refreshToken")) return;
    m_script.hasTokenExpired = false;
    IsAndroid() ? play("refreshToken", SUCCESS) : play("showAccessToken", EVENT_SUCCESS);
  }

  void fetchUserId(const std::string& credentialUrl) override {
    if (!answers("fetchUserId")) return;
    // Repeats with every call until showProfileRegistration() clears the flag.
    if (IsAndroid() && m_script.needsProfile) return play("getKestId", R"({"detail": {"error_code": "2000"}})");
    // On iOS the address comes from the settings, so initialize() must have brought at least
    // eight; at() throws otherwise.
    platform::httpPost(IsAndroid() ? credentialUrl : m_script.settings.at(IOS_CREDENTIAL_URL),
                       {{"viewer_id", m_script.viewerId}},
                       {this, [this](platform::HttpAnswer& answer) { handOn(answer); }});
  }

  void handOn(const platform::HttpAnswer& answer) {
    json status;
    // The body lies under detail.callback on Android and under result on iOS. It is handed on
    // after a failure too.
    if (IsAndroid()) {
      status["result"] = answer.ok() ? "Success" : "KestIdValidityError";
      status["detail"]["callback"]["body"] = answer.body;
    } else {
      status["eventType"] = answer.ok() ? "EventSuccess" : "EventFailure";
      status["result"]["body"] = answer.body;
    }
    play("getKestId", status.dump());
  }

  void publishSession() override {
    if (answers("publishSession")) play("publishIntSession", SUCCESS);
  }

  void showProfileRegistration() override {
    if (!answers("showProfileRegistration")) return;
    m_script.needsProfile = false;
    play("activityResult", R"({"requestType": "RegisterProfile", "result": "Success"})");
  }

  void checkAccessToken() override {
    if (!answers("checkAccessToken")) return;
    // An expired token counts only with a stored login. Otherwise the status goes out under
    // showAccessToken, the level that also ends a refresh on iOS.
    if (m_script.isLoginStored && m_script.hasTokenExpired) play("checkAccessToken", EVENT_SUCCESS);
    else play("showAccessToken", m_script.isLoginStored ? EVENT_SUCCESS : "");
  }

  void getSessionId() override {
    if (answers("getSessionId")) play("getSessionId", EVENT_SUCCESS);
  }

  void showUserRegistration() override { answers("showUserRegistration"); }

  // Notes the call even when the script is silent.
  bool answers(const char* call) {
    (m_script.m_log += call) += ' ';
    return !m_script.isSilent;
  }

  void play(const std::string& level, const std::string& code) {
    // The posted call holds its own reference, so the kit outlives its replacement until the
    // status is out.
    platform::post([self = kv_Ref(this), level, code] { self->dispatch(STATUS, level, code); });
  }

  ScriptedOperator& m_script;
};

ScriptedOperator::ScriptedOperator() { install(kv_Make<Kit>(*this)); }
ScriptedOperator::~ScriptedOperator() { install(kv_Make<platform::OperatorLogin>()); }

// Goes past the log and isSilent, and does not wait for a turn of the loop.
void ScriptedOperator::tell(const std::string& level, const std::string& code) {
  platform::phone().operatorLogin->dispatch(platform::OperatorLogin::STATUS, level, code);
}
