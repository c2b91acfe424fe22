/*
 * Plays one mission from the sign-in to the far side of a portal and casts by tapping buttons.
 * `cast` waits until a button is ready and then taps its icon, while `playOn` carries the mission
 * along between casts. The loops have an upper bound, so a mission that gets stuck ends in a
 * failed check and not in an endless run.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/skills/skill_manager.h"
#include "game/battle/hud/skill_button.h"
#include "game/battle/hud/skill_layer.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/journeys/mission_robot.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

// Missions in which skills are cast from their buttons alone.

namespace {

using Button = SkillButtonEx;

struct SkillJourney : testing::Test {
  static int skill(std::string_view key) { return SkillCID::names().value(key); }
  static Button* find(kv_CoreControl& from, std::uint32_t ownerId, int skillCid) {
    const auto* const group = dynamic_cast<SkillButtonGroup*>(&from);
    // Two of the party may have the same skill, as the player and Bram both have the shield wall.
    // A group of another owner therefore ends the search in its branch.
    if (group && group->ownerId() != ownerId) return nullptr;
    if (auto* const one = dynamic_cast<Button*>(&from); one && one->GetSKillCID() == skillCid) return one;
    for (const auto& child : from.Children())
      if (Button* const found = find(*child, ownerId, skillCid)) return found;
    return nullptr;
  }
  Button& button(std::uint32_t ownerId, int skillCid) {
    auto* const layer = kv_UIMgr::INST->ckey_find(UIFileCID::Skill);
    Button* const found = layer ? find(*layer, ownerId, skillCid) : nullptr;
    if (!found) robot.fail("no button of skill " + std::to_string(skillCid));
    return *found;
  }
  void cast(Button& one) {
    // The limit is long enough to sit out a cool-down, so a button may be cast again without a
    // check first.
    robot.until([&] { return one.IsInStateRange(Button::E_STATE_ENABLED, Button::E_STATE_CONDITION_READY02, false); },
                30000);
    robot.tap(Target(one, "icon_skill"));
  }
  static std::uint32_t playerId() { return MissionRobot::player().ID(); }

  MissionRobot robot;
};

TEST_F(SkillJourney, TheWholePartyCastsAndACoolDownOutlastsThePortal) {
  robot.signIn("veteran");
  kv_FriendModel& friends = kv_UserDB::FriendModel();
  CPacket_OTHER_USER_INFO_LIST_RES others;
  others.m_OtherUserDataListVec.push_back({.m_nClass = ClassCID::names().value("witch"),
                                           .m_sClassLevel = 3,
                                           .m_sLevel = 9,
                                           .m_sGender = GenderType::Female,
                                           .m_PCCID = PCCID::names().value("pc_witch"),
                                           .m_wstrOtherUserName = "Nell"});
  // Nell is put in the list of users first and then chosen from it by name. Both happen before the
  // mission begins, and her skill is later cast from a button in the player's row.
  friends.RecvUpdateRandomUserList(others);
  friends.SetFriendSkillUser("Nell");
  robot.begin("forest_01");
  robot.wait(300);
  robot.picture("begun");

  const auto isLocked = [&] { return robot.player().GetLockOnTargetObject() != nullptr; };
  // Cleave needs a target, so the robot plays on until the player has locked on to one, for 60
  // rounds at most.
  for (int i = 0; i < 60 && !isLocked(); ++i) robot.playOn();
  cast(button(playerId(), skill("cleave")));
  robot.wait(300);
  robot.picture("cleave");
  std::uint32_t bram = 0;
  // The id is not known beforehand, so the fellow is looked for by his kind. Returning true keeps
  // the walk going. If he is not there, the id stays 0 and the search for his button fails.
  robot.scene().EntityFactory()->ForEach_All([&](kv_IEntity& entity) {
    if (entity.EType() == EntityType::FELLOW && entity.CID() == FellowCID::names().value("bram")) bram = entity.ID();
    return true;
  });
  Button& wall = button(bram, skill("shield_wall"));
  const auto isCooling = [&] { return wall.GetState() == Button::E_STATE_COOLING; };
  for (int i = 0; i < 10 && !isCooling(); ++i) cast(wall), robot.wait(1000);  // a wolf may knock him down just then
  ASSERT_TRUE(isCooling());
  Button& friendly = button(playerId(), friends.GetActiveFriendSkillData()->skillcid);
  cast(friendly);
  robot.wait(700);
  robot.picture("a friend drops by");
  // Once used, the friend's button ends up disabled.
  robot.until([&] { return friendly.GetState() == Button::E_STATE_DISABLED; }, 20000);

  const int sector = robot.scene().DoingSectorIndex();
  Button& own = button(playerId(), skill("shield_wall"));
  for (int i = 0; i < 300 && !robot.isOver() && robot.scene().DoingSectorIndex() == sector; ++i) {
    // Casts only with no enemy near, and again whenever the button is ready, so that a recent
    // cool-down is running when the party reaches the portal.
    if (own.GetState() == Button::E_STATE_ENABLED && !robot.nearestEnemy()) cast(own);
    robot.playOn();
  }
  // The loop also ends when the mission is over or the rounds are used up, so the change of sector
  // has to be checked.
  ASSERT_NE(robot.scene().DoingSectorIndex(), sector);
  robot.until(MissionRobot::isPlayed, 30000);
  robot.wait(500);
  // Looked up again instead of using `own`, since the rows may have been built anew behind the
  // portal.
  EXPECT_EQ(button(playerId(), skill("shield_wall")).GetState(), Button::E_STATE_COOLING);
  EXPECT_NE(&button(bram, skill("shield_wall")), nullptr);
  robot.picture("behind the portal");
}

}  // namespace
