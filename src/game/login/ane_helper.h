#pragma once

#include <string>

#include "objects/call.h"

// The glue between the game and the services of phones (platform/system/phone_services.h); the store's billing is in
// ane_billing.h. All of it may be called on any platform: a service that the device lacks is skipped silently.
namespace ANEHelper {

void Initialize();  // tracking and the operator's login, once the remote configuration is there
void reset();       // as at the start of the program

// --- Tracking ---

constexpr int LTV_PURCHASE = 5367, LTV_TUTORIAL = 5368, LTV_REGIST = 5369;
void InitAdLtv();
void SendLtvTutorial();
void SendLtvCharacterMaking();
void SendLtvPurchase(const std::string& productid, const std::string& price);

// --- The store's game service ---

void InItAchievements(kv_Call<> onSignedIn);
bool hasGameService();  // since then, where the device has one
void SignInAchievement();
void SignOutAchievement();
void ShowAchievement();  // signs in first if need be
// One of the two is called: the second at once when the service cannot be asked. Asking again for an achievement that
// has no answer yet replaces them.
void CompleteAchievement(int serviceType, const std::string& achievementID, kv_Call<> onSucess = nullptr,
                         kv_Call<> onFail = nullptr);

// --- Notifications ---

void InItPushMessage();
const std::string& DeviceKey();  // the push token; empty until there is one
inline void RegistPush() {}
inline void UnRegistPush() {}

// While the game is in the background, a notice tells when the energy is full.
constexpr int PUSH_ENERGY_MAX = 1000;
void InItLocalPush();
void PushRegistEnergyMax(unsigned minutes);
void PushUnRegistEnergyMax();

void DoVibration(int durationMs);

}  // namespace ANEHelper

namespace EtcHelper {

bool GetPushState();  // the options' switch for notifications

}  // namespace EtcHelper
