#pragma once

#include "data/enums/character_types.h"
#include "data/enums/item_types.h"
#include "server/session.h"

// What every feature does to an account. Each changes it and sends its notices in the order of ../README.md. A code
// other than 0 is a refusal (refusals.h): nothing has changed then. A handler that does several things asks first.

struct Given {
  int code = 0;
  std::uint32_t uid = 0;  // of the stack, the fellow, or the last of the items
};

// --- Items. What can be worn is an item each; all else is one stack of a kind, which takes slots as its row says. ---

int freeSlots(const Account& account);
int held(const Account& account, ItemCID kind);  // in the warehouse
int checkRoom(const Account& account, ItemCID kind, int count);
// The reason goes into the notice. Only what can be worn takes bonuses, whose cid and uid are filled in here.
Given giveItem(Session& session, ItemCID kind, int count = 1, std::uint32_t reason = 0,
               const CItemWEffectData* bonuses = nullptr);
int takeItem(Session& session, std::uint32_t uid, int count = 1);  // from the warehouse

int takeKind(Session& session, ItemCID kind, int count);  // of whatever is held of it

CItemWData* findGear(Account& account, std::uint32_t uid);  // worn or not; null when it is not the player's
// These two ask for no requirement and no room.
void wear(Session& session, CItemWData& gear);
void takeOff(Session& session, CItemWData& gear);

// --- Fellows, coupons, money ---

int checkRoomForFellow(const Account& account, FellowCID kind);
Given giveFellow(Session& session, FellowCID kind);
// Also out of the formations. There is no notice for one that the answer lists as consumed.
int takeFellow(Session& session, std::uint32_t uid, bool isListedInAnswer = false);

void giveCoupon(Session& session, CouponCID kind, int count = 1);
bool takeCoupon(Session& session, CouponCID kind);  // false when there is none

// A MissionRewardCategoryType and an id of its table. It is given also when there is no room.
void giveReward(Session& session, int category, int cid, int count);
// Likewise, by its id or its key.
void givePresent(Session& session, PresentType type, int cid, int count);
void givePresent(Session& session, PresentType type, const std::string& key, int count);
constexpr int PRESENTS_WAIT = 30 * 24 * 3600;  // seconds
// Into the gift box. The client asks for new ones by itself.
void leavePresent(GameServer& server, Account& account, PresentType type, int cid, int count, std::string message);

// Brem, Cash, FriendPoint or FellowPoint.
int checkPrice(const Account& account, UpdateStatusType currency, int price);
int pay(Session& session, UpdateStatusType currency, int price);
void giveMoney(Session& session, UpdateStatusType currency, int amount);

void tellStatus(Session& session, UpdateStatusType type, int total);

// Buys a storage its next level: MaxFellowSlot or MaxItemSlot.
int extendStorage(Session& session, UpdateStatusType storage);
