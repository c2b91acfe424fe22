#include "game/mail/purse_limits.h"

#include "data/enums/item_types.h"
#include "player/status_model.h"
#include "player/user_db.h"

bool isPurseFull(int presentType) {
  constexpr int MOST_MONEY = 9999999, MOST_FRIEND_POINTS = 999999;
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  switch (presentType) {
    case PresentType::Brem:
      return player.Brem() >= MOST_MONEY;
    case PresentType::VudezeDurozud:
      return player.Cash() >= MOST_MONEY;
    case PresentType::FriendPoint:
      return player.FriendPoint() >= MOST_FRIEND_POINTS;
  }
  return false;
}
