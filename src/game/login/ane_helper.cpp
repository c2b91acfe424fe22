/*
 * Joins the game to the phone's services: ad tracking, the game service, remote push, local
 * notices and vibration. One Glue holds the state and receives the platform's events, while the
 * free functions start a service or send it requests. Results come back later through the Glue's
 * handlers. Its flags keep a service from being created twice, and reset() swaps in a fresh Glue
 * so that the set-up can run again.
 */
#include "game/login/ane_helper.h"

#include <algorithm>
#include <map>

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_types.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "files/local_storage.h"
#include "game/login/nuv_helper.h"
#include "platform/loop.h"
#include "platform/system/phone_services.h"
#include "player/status_model.h"
#include "player/user_db.h"

namespace ANEHelper {
namespace {

using platform::phone;

constexpr int ANDROID_THEME = 20000;

// The state, and the owner of the listeners.
class Glue final : public kv_IBase {
 public:
  void onInvoke(const std::vector<std::string>& arguments);
  void onSignedIn();
  void onAchievementUnlocked(const std::string& id) { takeUnlock(id).onSuccess(); }
  void onAchievementFailed(const std::string& id) { takeUnlock(id).onFail(); }
  void onPushTokenRegistered(const std::string& token);
  // Clears the flag so that a later InItPushMessage() can try again.
  void onPushRegFailed(int, const std::string&) { isPushInitialized = false; }
  void onMinimized();
  void onMaximized() { phone().device->cancelAll(); }

  struct Unlock {
    kv_Call<> onSuccess, onFail;
  };
  std::map<std::string, Unlock> unlocks;  // without an answer, by the achievement's id
  std::string deviceKey;
  kv_Call<> reportSignIn;
  bool hasGameService = false, showsAchievementsAfterSignIn = false;
  bool isPushInitialized = false, hasDeviceServices = false;

 private:
  Unlock takeUnlock(const std::string& id) {
    // Taking the entry out means that one answer uses up its callbacks; an id that is not waiting
    // gives empty ones.
    auto found = unlocks.extract(id);
    return found ? std::move(found.mapped()) : Unlock{};
  }
};
// The handle is never deleted, so it stays valid to the end of the process, past the destruction
// of other statics.
kv_Ref<Glue>& glue = *new kv_Ref(kv_Make<Glue>());

// In lower case; empty for a text that is no address.
std::string schemeOf(std::string_view text) {
  // The unsigned char keeps std::isalnum within its domain, since a negative value other than EOF
  // would be undefined behaviour.
  const auto isOfScheme = [](unsigned char c) { return std::isalnum(c) || c == '+' || c == '-' || c == '.'; };
  const auto end = std::ranges::find_if_not(text, isOfScheme);
  if (!std::string_view(end, text.end()).starts_with("://")) return "";
  std::string scheme(text.begin(), end);
  for (char& c : scheme) c = char(std::tolower(static_cast<unsigned char>(c)));
  return scheme;
}

bool createDeviceServices() {
  if (!phone().device->isSupported()) return false;
  if (!std::exchange(glue->hasDeviceServices, true)) phone().device->create();
  return true;
}

}  // namespace

void Initialize() {
  InitAdLtv();
  if (NUVHelper::IsNUV() && qd_CapabilitiesHelper::IsMobile()) NUVHelper::createExtension();
}

// The new Glue is in place before the old one is disposed. Its flags are clear and its device key
// is empty, and unlocks still waiting stay behind with the old one.
void reset() { std::exchange(glue, kv_Make<Glue>())->dispose(); }

// --- Tracking ---

void InitAdLtv() {
  phone().tracking->sendConversion("default");
  platform::application().add<&Glue::onInvoke>(platform::INVOKE, glue.get());
}

// The logins come back this way too, with their keys in the query or as plain arguments: the tracker gets neither.
void Glue::onInvoke(const std::vector<std::string>& arguments) {
  phone().tracking->sendSessionStart();
  const std::string scheme = arguments.empty() ? "" : schemeOf(arguments[0]);
  if (scheme.empty()) return;
  const bool isLogin =
      scheme == schemeOf(NUVHelper::REDIRECT_URL) || scheme == schemeOf(kv_ConstVars::LOGINHELPER_SCHEME_URL);
  phone().tracking->sendReengagement(isLogin ? arguments[0].substr(0, arguments[0].find_first_of("?#")) : arguments[0]);
}

void SendLtvTutorial() { phone().tracking->sendLifetimeValue(LTV_TUTORIAL); }
void SendLtvCharacterMaking() { phone().tracking->sendLifetimeValue(LTV_REGIST); }

void SendLtvPurchase(const std::string& productid, const std::string& price) {
  phone().tracking->addParameter("_sku", productid);
  phone().tracking->addParameter("_price", price);
  phone().tracking->sendLifetimeValue(LTV_PURCHASE);
}

// --- The store's game service ---

void InItAchievements(kv_Call<> onSignedIn) {
  platform::GameService& games = *phone().games;
  // The order of the tests matters: on a phone without the service the flag stays false, and
  // hasGameService() with it. A second call returns here, and its callback is dropped.
  if (!games.isSupported() || std::exchange(glue->hasGameService, true)) return;
  glue->reportSignIn = std::move(onSignedIn);
  games.create();
  games.add<&Glue::onSignedIn>(games.SIGNED_IN, glue.get());
  games.add<&Glue::onAchievementUnlocked>(games.UNLOCKED, glue.get());
  games.add<&Glue::onAchievementFailed>(games.UNLOCK_FAILED, glue.get());
}

bool hasGameService() { return glue->hasGameService; }

void SignInAchievement() {
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_ANE_GPG_LOGIN_CHECK, 0, true);
  if (hasGameService()) phone().games->signIn();
}

void SignOutAchievement() {
  if (hasGameService()) phone().games->signOut();
}

void ShowAchievement() {
  if (!hasGameService()) return;
  if (phone().games->isSignedIn()) return phone().games->showAchievements();
  SignInAchievement();
  // Remembers the wish, so that onSignedIn() opens the achievements once the sign-in has come
  // through.
  glue->showsAchievementsAfterSignIn = true;
}

void Glue::onSignedIn() {
  reportSignIn();
  // The wish is cleared as it is read, so a later sign-in does not open the achievements again.
  if (std::exchange(showsAchievementsAfterSignIn, false)) ShowAchievement();
}

void CompleteAchievement(int serviceType, const std::string& achievementID, kv_Call<> onSucess, kv_Call<> onFail) {
  if (serviceType != AchievementServiceType::GooglePlay || achievementID.empty()) return onFail();
  if (!hasGameService() || !phone().games->isSignedIn()) return onFail();
  // Stored before the request, so that the answer finds its callbacks. A second request for the
  // same id replaces the callbacks of the first.
  glue->unlocks[achievementID] = {std::move(onSucess), std::move(onFail)};
  phone().games->unlockAchievement(achievementID);
}

// --- Remote push ---

void InItPushMessage() {
  platform::PushService& push = *phone().push;
  if (!push.isSupported() || !push.areNotificationsAvailable() || !DeviceKey().empty()) return;
  if (std::exchange(glue->isPushInitialized, true)) return;
  push.initialize(kv_CoreConfig::INST->push_sender_id(), false);
  push.add<&Glue::onPushTokenRegistered>(push.TOKEN_REGISTERED, glue.get());
  push.add<&Glue::onPushRegFailed>(push.REGISTRATION_FAILED, glue.get());
}

const std::string& DeviceKey() { return glue->deviceKey; }

// iOS delivers it as "<0a1b 2c3d>".
void Glue::onPushTokenRegistered(const std::string& token) {
  deviceKey = token;
  if (qd_CapabilitiesHelper::IsIOS()) {
    // From those 11 characters substr(1, 9) takes "0a1b 2c3d", and without the blank it is
    // "0a1b2c3d". Below 2 characters there are no brackets to cut, and size() - 2 would wrap
    // round.
    deviceKey = token.size() < 2 ? "" : token.substr(1, token.size() - 2);
    std::erase(deviceKey, ' ');
  }
  isPushInitialized = true;
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_DEVICE_KEY, 0, deviceKey);
}

// --- Local notices and vibration ---

void InItLocalPush() {
  if (!createDeviceServices()) return;
  platform::DeviceServices& device = *phone().device;
  device.registerForNotifications();
  device.add<&Glue::onMinimized>(device.MINIMIZED, glue.get());
  device.add<&Glue::onMaximized>(device.MAXIMIZED, glue.get());
  device.setAndroidTheme(ANDROID_THEME);
}

void Glue::onMinimized() {
  if (!kv_UserDB::exists()) return;
  const int missing = kv_UserDB::UserStatusModel().MaxEnergy() - kv_UserDB::UserStatusModel().Energy();
  // With 10 points missing and a charge time of 5 minutes, the notice is due in 50 minutes; with
  // full energy none is set.
  if (missing >= 1) PushRegistEnergyMax(kv_ToUint(missing * kv_ConstVars::LOCALPUSH_ENERGY_CHARGE_TIME));
}

void PushRegistEnergyMax(unsigned minutes) {
  platform::DeviceServices& device = *phone().device;
  if (!EtcHelper::GetPushState() || !device.isRegisteredForNotifications()) return;
  PushUnRegistEnergyMax();
  const std::string& title = kv_TextL10N::INST().Get(kv_ConstTIDs::LOCALPUSH_ENERGYMAX_TITLE);
  const std::string& message = kv_TextL10N::INST().Get(kv_ConstTIDs::LOCALPUSH_ENERGYMAX_MESSAGE);
  // The due time is counted in seconds, so 50 minutes are 60 * 50 = 3000. On iOS the message
  // carries the title in front of its own text.
  device.schedule({.id = PUSH_ENERGY_MAX,
                   .dueTime = device.futureTime(std::int64_t{60} * minutes),
                   .title = title,
                   .message = qd_CapabilitiesHelper::IsIOS() ? title + message : message,
                   .badge = 1,
                   .iconPath = kv_ConstVars::LOCALPUSH_ICON_PATH});
}

void PushUnRegistEnergyMax() { phone().device->cancel(PUSH_ENERGY_MAX); }

void DoVibration(int durationMs) {
  if (createDeviceServices()) phone().device->vibrate(durationMs);
}

}  // namespace ANEHelper

bool EtcHelper::GetPushState() {
  // Until a choice has been stored, notices count as allowed.
  return kv_LocalStorage::INST().GetBoolean(kv_StorageType::E_STORAGE_TYPE_PUSH_STATE).value_or(true);
}
