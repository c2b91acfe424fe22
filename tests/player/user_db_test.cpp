/*
 * Checks the life of the player's database and the event channel its models share. The database is
 * global state: its models can be reached only after kv_Make, and the fixture resets it so that
 * the next test starts without one.
 */
#include "player/user_db.h"

#include <gtest/gtest.h>

#include "player/flag_model.h"
#include "player/monitors.h"
#include "player/status_model.h"
#include "support/player_events.h"

namespace {

struct UserDB : testing::Test {
  ~UserDB() override { kv_UserDB::reset(); }
  PlayerEvents events;
};

TEST_F(UserDB, NobodyListensBeforeItExistsAndASecondOneChangesNothing) {
  events.hear(kv_EventType_UserFlag::MISSION_UNLOCKALL);
  EXPECT_THROW(kv_UserDB::UserFlagModel(), std::logic_error);
  // A listener registered before this point is not carried over.
  kv_Make<kv_UserDB>();
  kv_UserDB::UserFlagModel().SetFlagValue(kv_EventType_UserStatus::LEVEL_UP, 0);
  EXPECT_EQ(events.take(), "");

  kv_Make<kv_UserDB>();
  EXPECT_EQ(kv_UserDB::UserFlagModel().GetFlagValue(kv_EventType_UserStatus::LEVEL_UP), 0);
  EXPECT_FALSE(kv_UserDB::UserFlagModel().GetFlagValue(kv_EventType_UserFlag::MISSION_UNLOCKALL));
  // Registering the same event twice must still give a single "unlockall" below.
  events.hear(kv_EventType_UserFlag::MISSION_UNLOCKALL, kv_EventType_UserFlag::MISSION_UNLOCKALL);
  kv_UserDB::UserFlagModel().SetFlagValue(kv_EventType_UserStatus::LEVEL_UP, 1);
  EXPECT_EQ(events.take(), "unlockall ");
}

TEST_F(UserDB, AllModelsRaiseOnOneChannelNowOrLater) {
  kv_Make<kv_UserDB>();
  using Effect = kv_EventType_StateEffectMonitor;
  events.hear(Effect::SKILL_STATE_EFFECT_BEGIN, Effect::SKILL_PERIODIC_EFFECT, Effect::SKILL_STATE_EFFECT_END,
              kv_EventType_ActorMonitor::DIE_ACTOR, kv_EventType_Metropolis::BEGIN_METROPOLIS);
  // These three calls and DispatchEventWith are queued and keep their order across models.
  // DispatchEventNow is called last yet comes first in the text, because it does not wait.
  kv_UserDB::StateEffectMonitor().OnStateEffectBegin(1, 2, 3);
  kv_UserDB::StateEffectMonitor().OnPeriodicEffect(4, 5, 6);
  kv_UserDB::StateEffectMonitor().OnStateEffectEnd(7, 8, 9);
  kv_UserDB::UserStatusModel().DispatchEventWith(kv_EventType_Metropolis::BEGIN_METROPOLIS);
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DIE_ACTOR, 10, 11);
  EXPECT_EQ(events.take(),
            "dieactor(10,11) stateeffectbegin(1,2,3) stateeffect(4,5,6) stateeffectend(7,8,9) beginmetropolis ");
}

}  // namespace
