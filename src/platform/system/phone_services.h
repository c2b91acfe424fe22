#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/notifier.h"
#include "platform/system/operator_login.h"

// What a phone offers beside the game. Each class here is the side of a machine that lacks the service: it answers "not
// supported", does nothing and raises nothing. A phone's side derives from it. Events come on the main thread, in a
// later turn than the call that caused them.
namespace platform {

// Paid for, and owned until it is consumed.
struct Purchase {
  std::string productId;
  std::string developerPayload;  // as given to purchase()
  std::string data, signature;   // the store's record as JSON, and its proof
  std::string orderId;
};

struct ItemDetails {
  std::string productId, title, description, price;
};

class StoreBilling : public Notifier {
 public:
  static inline const kv_EventType<> SERVICE_READY{"serviceReady"}, SERVICE_NOT_SUPPORTED{"serviceNotSupported"};
  static inline const kv_EventType<Purchase> PURCHASE_SUCCEEDED{"purchaseSucceeded"};
  static inline const kv_EventType<> PURCHASE_FAILED{"purchaseFailed"};  // or cancelled
  static inline const kv_EventType<std::vector<Purchase>> INVENTORY_LOADED{"inventoryLoaded"};
  static inline const kv_EventType<> INVENTORY_FAILED{"inventoryFailed"};
  static inline const kv_EventType<Purchase> CONSUME_SUCCEEDED{"consumeSucceeded"};
  static inline const kv_EventType<> CONSUME_FAILED{"consumeFailed"};
  static inline const kv_EventType<std::vector<ItemDetails>> DETAILS_LOADED{"detailsLoaded"};
  static inline const kv_EventType<> DETAILS_FAILED{"detailsFailed"};

  virtual bool isSupported() const { return false; }
  virtual void create() {}
  virtual void startService(const std::string& /*publicKey*/) {}
  virtual bool isServiceRunning() const { return false; }
  virtual void purchase(const std::string& /*productId*/, const std::string& /*developerPayload*/) {}
  virtual void loadInventory() {}
  virtual void consume(const std::string& /*productId*/) {}
  virtual void loadItemDetails(const std::vector<std::string>& /*productIds*/) {}
};

// The store's achievements.
class GameService : public Notifier {
 public:
  static inline const kv_EventType<> SIGNED_IN{"signedIn"}, SIGN_IN_FAILED{"signInFailed"}, SIGNED_OUT{"signedOut"};
  // With the achievement's id.
  static inline const kv_EventType<std::string> UNLOCKED{"unlocked"}, UNLOCK_FAILED{"unlockFailed"};
  static inline const kv_EventType<> VIEW_CLOSED{"viewClosed"};
  // The service also tells these, of features that the game does not use.
  static inline const kv_EventType<> INCREMENTED{"incremented"}, INCREMENT_FAILED{"incrementFailed"},
      REVEALED{"revealed"}, REVEAL_FAILED{"revealFailed"}, ACHIEVEMENTS_LOADED{"achievementsLoaded"},
      ACHIEVEMENTS_FAILED{"achievementsFailed"}, SCORE_SUBMITTED{"scoreSubmitted"}, SUBMIT_FAILED{"submitFailed"},
      SCORES_LOADED{"scoresLoaded"}, SCORES_FAILED{"scoresFailed"}, LEADERBOARDS_LOADED{"leaderboardsLoaded"},
      LEADERBOARDS_FAILED{"leaderboardsFailed"}, LEADERBOARD_CLOSED{"leaderboardClosed"};

  virtual bool isSupported() const { return false; }
  virtual void create() {}
  virtual void signIn() {}
  virtual void signOut() {}
  virtual bool isSignedIn() const { return false; }
  virtual void showAchievements() {}
  virtual void unlockAchievement(const std::string& /*id*/) {}
};

class PushService : public Notifier {
 public:
  static inline const kv_EventType<std::string> TOKEN_REGISTERED{"tokenRegistered"};
  static inline const kv_EventType<int, std::string> REGISTRATION_FAILED{"registrationFailed"};  // error id, message
  static inline const kv_EventType<> ALERT_DISMISSED{"alertDismissed"}, RECEIVED{"received"}, RESUMED{"resumed"};

  virtual bool isSupported() const { return false; }
  virtual bool areNotificationsAvailable() const { return false; }  // the player may have turned them off
  virtual void initialize(const std::string& /*senderId*/, bool /*showsInForeground*/) {}
};

struct LocalNotice {
  int id = 0;
  std::int64_t dueTime = 0;  // from futureTime()
  std::string title, message;
  int badge = 0;
  std::string iconPath;
};

class DeviceServices : public Notifier {
 public:
  static inline const kv_EventType<> MINIMIZED{"minimized"}, MAXIMIZED{"maximized"};
  static inline const kv_EventType<> REACHABILITY_CHANGED{"reachabilityChanged"};
  static inline const kv_EventType<> NOTICE_RECEIVED{"noticeReceived"}, RESUMED_FROM_NOTICE{"resumedFromNotice"};

  virtual bool isSupported() const { return false; }
  virtual void create() {}
  virtual void registerForNotifications() {}
  virtual bool isRegisteredForNotifications() const { return false; }
  virtual std::int64_t futureTime(std::int64_t /*secondsFromNow*/) const { return 0; }
  virtual void schedule(const LocalNotice&) {}
  virtual void cancel(int /*noticeId*/) {}
  virtual void cancelAll() {}
  virtual void setAndroidTheme(int) {}
  virtual void vibrate(int /*ms*/) {}
};

struct TrackedPurchase {
  std::string eventName, action, label, orderId, sku, itemName;
  double price = 0;
  int quantity = 0;
  std::string currency;
};

// Conversions and analytics, for a third party. It may be called on every platform.
class Tracking : public kv_IBase {
 public:
  virtual void sendConversion(const std::string& /*startPage*/) {}
  virtual void sendReengagement(const std::string& /*launchUrl*/) {}
  virtual void addParameter(const std::string& /*name*/, const std::string& /*value*/) {}  // of the next of these:
  virtual void sendLifetimeValue(int /*eventId*/) {}
  virtual void sendSessionStart() {}
  virtual void sendPurchase(const TrackedPurchase&) {}
};

struct PhoneServices {
  kv_Ref<StoreBilling> billing = kv_Make<StoreBilling>();
  kv_Ref<GameService> games = kv_Make<GameService>();
  kv_Ref<PushService> push = kv_Make<PushService>();
  kv_Ref<DeviceServices> device = kv_Make<DeviceServices>();
  kv_Ref<Tracking> tracking = kv_Make<Tracking>();
  kv_Ref<OperatorLogin> operatorLogin = kv_Make<OperatorLogin>();
};
const PhoneServices& phone();
void setPhoneServices(PhoneServices services);  // before the client starts; {}: those of a PC again

}  // namespace platform
