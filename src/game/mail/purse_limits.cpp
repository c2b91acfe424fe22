/*
 * Compares the player's balance with the ceiling of that currency. A balance exactly at the
 * ceiling is full already, and a type outside the three cases never is.
 */
#include "game/mail/purse_limits.h"

#include "data/constants/const_vars.h"
#include "data/enums/item_types.h"
#include "player/status_model.h"
#include "player/user_db.h"

bool isPurseFull(int presentType) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  switch (presentType) {
    case PresentType::Brem:
      return player.Brem() >= kv_ConstVars::MAX_BREM;
    case PresentType::VudezeDurozud:
      return player.Cash() >= kv_ConstVars::MAX_VUDEZEDUROZUD;
    case PresentType::FriendPoint:
      return player.FriendPoint() >= kv_ConstVars::MAX_FRIEND_POINT;
  }
  return false;
}
