/*
 * Installs five scripted services that share one ScriptedPhone. They write their calls into its
 * log and answer through play(), which posts an event to the loop, so the caller goes on before
 * the answer comes. Purchases, notices and the failures to play lie in the phone, where tests can
 * read and change them; whether billing runs or the player is signed in is kept by the service
 * itself.
 */
#include "support/scripted_phone.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

#include "base/capabilities_helper.h"
#include "platform/loop.h"
#include "platform/system/facts.h"
#include "server/billing.h"

namespace {

using Text = const std::string&;

// Adds the log and the posted answers to a platform service. The log is handed in because this
// template is no member of ScriptedPhone and cannot reach its private m_log.
template <class Service>
class Scripted : public Service {
 public:
  Scripted(ScriptedPhone& owner, std::string& log) : phone(owner), m_log(log) {}

  // The types come from the event alone, so the payload converts to them; this is what lets a
  // caller pass {} or a literal.
  template <class... P>
  void play(const kv_EventType<P...>& event, std::type_identity_t<P>... payload) {
    // The payload is copied now, but the event is held by reference and must still exist when the
    // loop runs this.
    platform::post([self = kv_Ref(this), &event, payload...] { self->dispatch(event, payload...); });
  }

 protected:
  template <class... Args>
  void note(const char* call, const Args&... args) {
    // note("purchase", "pack", "key") adds "purchase(pack, key) ".
    m_log += fmt::format("{}({}) ", call, fmt::join(std::tie(args...), ", "));
  }
  bool fails(Text what) const { return phone.failing.contains(what); }

  ScriptedPhone& phone;

 private:
  std::string& m_log;
};

}  // namespace

class ScriptedPhone::Billing final : public Scripted<platform::StoreBilling> {
  using Scripted::Scripted;
  bool isSupported() const override { return qd_CapabilitiesHelper::IsAndroid(); }
  void create() override { note("createBilling"); }
  void startService(Text publicKey) override {
    // The service counts as running at once, before SERVICE_READY is heard.
    note("startService", publicKey), m_isRunning = true, play(SERVICE_READY);
  }
  bool isServiceRunning() const override { return m_isRunning; }
  // Sends a copy of what is owned now; a purchase made before the event arrives is not in it.
  void loadInventory() override { note("loadInventory"), play(INVENTORY_LOADED, phone.owned); }

  void loadItemDetails(const std::vector<std::string>& productIds) override {
    // Joined by blanks, the ids read as one argument: "loadItemDetails(a b) ".
    note("loadItemDetails", fmt::format("{}", fmt::join(productIds, " ")));
    play(DETAILS_LOADED, {});
  }

  // What is still owned cannot be bought again.
  void purchase(Text productId, Text developerPayload) override {
    note("purchase", productId, developerPayload);
    if (fails("purchase") || find(productId) != phone.owned.end()) return play(PURCHASE_FAILED);
    // Only successful purchases raise the number. The first is "order1", and consuming it does not
    // free the number.
    const std::string order = fmt::format("order{}", ++phone.payments);
    // Doubled braces stand for single ones in a format string, so this gives {"orderId": "order1",
    // "productId": "pack"}.
    const std::string data = fmt::format(R"({{"orderId": "{}", "productId": "{}"}})", order, productId);
    // The signature is made from this very text, so a change to data must come before it.
    phone.owned.push_back({productId, developerPayload, data, storeSignature(data), order});
    play(PURCHASE_SUCCEEDED, phone.owned.back());
  }

  void consume(Text productId) override {
    note("consume", productId);
    const auto found = find(productId);
    if (fails("consume") || found == phone.owned.end()) return play(CONSUME_FAILED);
    // Must come before the erase, which ends the iterator; play() has copied the purchase by then.
    play(CONSUME_SUCCEEDED, *found);
    phone.owned.erase(found);
  }

  std::vector<platform::Purchase>::iterator find(Text productId) {
    return std::ranges::find(phone.owned, productId, &platform::Purchase::productId);
  }

  bool m_isRunning = false;
};

class ScriptedPhone::Games final : public Scripted<platform::GameService> {
  using Scripted::Scripted;
  bool isSupported() const override { return qd_CapabilitiesHelper::IsAndroid(); }
  void create() override { note("createGameService"); }
  void signIn() override {
    // A failed attempt also ends an earlier sign-in.
    note("signIn"), m_isSignedIn = !fails("signIn"), play(m_isSignedIn ? SIGNED_IN : SIGN_IN_FAILED);
  }
  void signOut() override { note("signOut"), m_isSignedIn = false, play(SIGNED_OUT); }
  bool isSignedIn() const override { return m_isSignedIn; }
  void showAchievements() override { note("showAchievements"), play(VIEW_CLOSED); }
  // Here failing is asked for the achievement's id, not for the name of the call.
  void unlockAchievement(Text id) override { note("unlock", id), play(fails(id) ? UNLOCK_FAILED : UNLOCKED, id); }

  bool m_isSignedIn = false;
};

class ScriptedPhone::Push final : public Scripted<platform::PushService> {
  using Scripted::Scripted;
  bool isSupported() const override { return qd_CapabilitiesHelper::IsMobile(); }
  bool areNotificationsAvailable() const override { return true; }
  void initialize(Text senderId, bool) override {
    note("initializePush", senderId);
    fails("initialize") ? play(REGISTRATION_FAILED, 1, "refused") : play(TOKEN_REGISTERED, phone.token);
  }
};

class ScriptedPhone::Device final : public Scripted<platform::DeviceServices> {
  using Scripted::Scripted;
  bool isSupported() const override { return qd_CapabilitiesHelper::IsMobile(); }
  void create() override { note("createDevice"); }
  void registerForNotifications() override { note("registerForNotifications"), m_isRegistered = true; }
  bool isRegisteredForNotifications() const override { return m_isRegistered; }
  // Gives back the distance itself: 3600 stays 3600, so a test can compare due times without a
  // clock.
  std::int64_t futureTime(std::int64_t secondsFromNow) const override { return secondsFromNow; }
  void schedule(const platform::LocalNotice& notice) override {
    // The same id scheduled twice is kept twice; cancel() removes both.
    note("schedule", notice.id), phone.notices.push_back(notice);
  }
  void cancel(int id) override {
    note("cancel", id);
    std::erase_if(phone.notices, [id](auto& notice) { return notice.id == id; });
  }
  void cancelAll() override { note("cancelAll"), phone.notices.clear(); }
  void setAndroidTheme(int theme) override { note("theme", theme); }
  void vibrate(int ms) override { note("vibrate", ms); }

  bool m_isRegistered = false;
};

// Only notes its calls; no event answers them.
class ScriptedPhone::Tracker final : public Scripted<platform::Tracking> {
  using Scripted::Scripted;
  void sendConversion(Text startPage) override { note("conversion", startPage); }
  void sendReengagement(Text launchUrl) override { note("reengagement", launchUrl); }
  void addParameter(Text name, Text value) override { note("parameter", name, value); }
  void sendLifetimeValue(int eventId) override { note("lifetimeValue", eventId); }
  void sendSessionStart() override { note("sessionStart"); }
  void sendPurchase(const platform::TrackedPurchase& p) override {
    note("trackPurchase", p.eventName, p.action, p.label, p.orderId, p.sku, p.itemName, p.price, p.quantity,
         p.currency);
  }
};

ScriptedPhone::ScriptedPhone() {
  // The order must be that of the fields of PhoneServices. The operator's login is not given, so
  // one set earlier is replaced.
  platform::setPhoneServices({kv_Make<Billing>(*this, m_log), kv_Make<Games>(*this, m_log), kv_Make<Push>(*this, m_log),
                              kv_Make<Device>(*this, m_log), kv_Make<Tracker>(*this, m_log)});
}

ScriptedPhone::~ScriptedPhone() { platform::setPhoneServices({}); }

void ScriptedPhone::becomeIOS() {
  platform::Facts facts = platform::facts();
  // Overwrites just the first three characters of the version. The services stay installed, and
  // isSupported() asks for the platform anew each time.
  facts.runtimeVersion.replace(0, 3, "IOS");
  platform::setFacts(facts);
}

// The cast holds only while the installed device is the one made by a ScriptedPhone. The event is
// posted, so the client hears it once the loop turns.
void ScriptedPhone::minimize() { static_cast<Device&>(*platform::phone().device).play(Device::MINIMIZED); }
void ScriptedPhone::maximize() { static_cast<Device&>(*platform::phone().device).play(Device::MAXIMIZED); }
