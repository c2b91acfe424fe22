/*
 * Tests other users and the player as they look and react in a mission and in the metropolis: who
 * can be picked, how money, equipment and health reach an actor, what stands in the header over a
 * user, and how the markers on the ground follow moves and targets. The cases run on the map of
 * PlayerField, and dress() gives a user its model where the test needs one. Changes arrive as
 * direct calls, as events of a model or as packets, and the test of the health depends on which
 * way a packet takes.
 */
#include "data/constants/const_vars.h"
#include "data/tables/characters/class_tables.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/marks/entity_effect.h"
#include "game/actors/players/metropolis/metro_header.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/actors/players/player_field.h"
#include "model/equip_args.h"
#include "player/progress/mission_model.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "render/texture_proxy.h"
#include "resource/resource_factory.h"
#include "support/sample_items.h"
#include "ui/text/text_label.h"
#include "world/entities/entity_helper.h"
#include "world/maps/map.h"

namespace {

class Users : public PlayerField {
 protected:
  // The model file is chosen by class and by the gender in the user's own stats. The lookup is
  // used without a check, so the class must have resources for that gender.
  void dress(Net_User& user) {
    const int gender = user.Stats().GetInt(kv_EStatsBasic::GENDER);
    user.Load(qd_EntityHelper::FindClassResourceInfo(user.ClassInfo(), gender)->m_ModelResource.m_Resource_BinFile);
    robot.until([&] { return user.IsModelReady(); });
    robot.wait(100);
  }
};

TEST_F(Users, InAMissionAUserHasAFaceImageAndIsPickedOnlyToBeRevived) {
  EXPECT_NE(player->Snapshot(), nullptr);
  Net_User& user = add(makeUser(STRANGER, GenderType::Female, "Ida"), 150);
  dress(user);
  robot.picture("two_users");
  EXPECT_EQ(user.CharActCid(), kv_ConstVars::USER_CHARACT_CID02);
  EXPECT_GT(user.Speed(), 100);
  ASSERT_NE(user.Snapshot(), nullptr);
  EXPECT_GT(user.Snapshot()->width(), 0);

  const auto isPicked = [&] {
    // The point lies 20 above the user's screen position, on its figure, so a refusal comes from
    // the user's state and not from a miss.
    return user.CanPicking({user.ScreenPosition().x, user.ScreenPosition().y - 20}, *kv_RunningWorld());
  };
  EXPECT_FALSE(isPicked());
  // Death alone is not enough: the user can be picked only once the view of the revive skill is
  // on.
  user.SetDeadTag();
  EXPECT_FALSE(isPicked());
  user.onReviveSkillView(0);
  EXPECT_TRUE(isPicked());
}

TEST_F(Users, ThePlayerFollowsItsMoneyAndEquipment) {
  const CPacket_UPDATE_STATUS money{.m_UserUID = player->ID(), .m_usType = UpdateStatusType::Brem, .m_nParam1 = 4321};
  // The model and the actor each get the packet by a call of their own; the check reads the actor.
  kv_UserDB::UserStatusModel().UpdateStatusForPServer(money);
  player->Recv_UPDATE_STATUS(money);
  EXPECT_EQ(player->Stats().GetInt(kv_EStatsUser::BREM), 4321);

  const auto weapon = [&] {
    const kv_WornItem* const worn = player->EquipItemStatus()->GetEquipSlotItem(ItemEquipSlotType::Weapon);
    // An empty slot counts as 0, which is what is left after the last sword is taken off.
    return worn ? worn->uid : 0;
  };
  const auto sword = [](std::uint32_t owner) {
    return kv_Make<kv_EquipItemBase>(itemNamed("brook_sword"), BROOK_SWORD, 1, owner);
  };
  kv_EquipModel& equipment = kv_UserDB::EquipModel();
  // None of these three may touch the player: a sword of someone else, no item at all, and someone
  // else taking off an item with the very UID that the player wears. The events are dispatched at
  // once, so no step is needed before the check.
  equipment.DispatchEventNow(kv_EventType_Item::EQUIP_ITEM, sword(STRANGER));
  equipment.DispatchEventNow(kv_EventType_Item::EQUIP_ITEM, nullptr);
  equipment.DispatchEventNow(kv_EventType_Item::UNEQUIP_ITEM, NOTCHED_SWORD, STRANGER);
  EXPECT_EQ(weapon(), NOTCHED_SWORD);
  equipment.DispatchEventNow(kv_EventType_Item::EQUIP_ITEM, sword(player->ID()));
  EXPECT_EQ(weapon(), BROOK_SWORD);
  equipment.DispatchEventNow(kv_EventType_Item::UNEQUIP_ITEM, BROOK_SWORD, player->ID());
  EXPECT_EQ(weapon(), 0u);
}

// As a hostile server sends them, and honest play in the long run.
TEST_F(Users, ClothesDoNotPileUp) {
  // Even entries are one sword and odd ones the other, each with a UID of its own. Both calls have
  // an even number of changes and so end with the same sword on, which makes their instance counts
  // comparable.
  const auto change = [&](int times) {
    CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY notice{.m_UserUID = player->ID()};
    for (int i = 0; i < times; ++i)
      notice.m_ItemDataVec.push_back(
          {itemNamed(i % 2 ? "brook_sword" : "notched_sword"), 5000 + std::uint32_t(i), player->ID()});
    robot.push(notice);
    robot.wait(200);
    return kv_ResourceFactory::count().instances;
  };
  const int worn = change(2);
  // A thousand changes may leave at most two more instances than two changes did.
  EXPECT_LE(change(1000), worn + 2);
}

// A buff of the mission must not follow the player home.
TEST_F(Users, TheHealthOfAMissionStaysWithItsActor) {
  const auto known = [] { return kv_UserDB::UserStatusModel().userData().m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp; };
  const int own = known();
  const CPacket_UPDATE_STATUS health{
      .m_UserUID = player->ID(), .m_usType = UpdateStatusType::MAXHP, .m_nParam1 = own + 70, .m_nParam2 = own + 70};
  // The same packet goes two ways. Through the virtual server's socket it reaches the actor and
  // leaves the account's data alone; pushed by the robot further down, it changes the account's
  // data too.
  kv_NetworkUtil::VirtualServerSocket().SendS2C(health);
  kv_NetworkUtil::Flush();
  EXPECT_EQ(player->Stats().GetInt(kv_EStatsBasic::MAXHP), own + 70);
  EXPECT_EQ(known(), own);
  robot.push(health);
  EXPECT_EQ(known(), own + 70);
}

TEST_F(Users, AUserOfTheMetropolisWearsItsNamesAsPlainTextWhileInView) {
  Metro_User& user = add(makeUser<Metro_User>(STRANGER, GenderType::Male, "{#1Bob#}", "Otters"), 150);
  dress(user);
  robot.picture("label");
  ASSERT_NE(user.HeaderText(), nullptr);
  const auto shown = [&] { return user.HeaderText()->Field().text(); };
  // The guild stands above the name, and the braces in the name are shown as they are instead of
  // being read as markup.
  EXPECT_EQ(shown(), "Otters\n{#1Bob#}");

  user.setGuildName("");
  // Without the flag a header that exists is kept, so the old guild still shows. Forced, it is
  // built anew, and an empty guild leaves its line empty: the text begins with the line break.
  user.Invalidate_HeaderText();
  EXPECT_EQ(shown(), "Otters\n{#1Bob#}");
  user.Invalidate_HeaderText(true);
  EXPECT_EQ(shown(), "\n{#1Bob#}");

  // Far out of view the header is given up, so HeaderText() may be null for a living user.
  user.ResetPos(at(5000));
  robot.wait(100);
  EXPECT_EQ(user.HeaderText(), nullptr);
}

TEST_F(Users, WhoeverOnlyAsksForAFriendshipHasNoFriendsColour) {
  const Metro_User& user = add(makeUser<Metro_User>(STRANGER, GenderType::Male, "Bob", "Otters"), 150);
  const auto colourAs = [&](int status) {
    // The list is replaced by a single entry with only a status and a name, so "Bob" is all that
    // ties it to the user.
    kv_UserDB::FriendModel().InitFriendList(
        {.m_FreindListVec = {{.m_usFriendStatus = std::uint32_t(status), .m_wstrUserName = "Bob"}}});
    return EntityHelper::GetMetroHeaderTextColor(user);
  };
  EXPECT_EQ(colourAs(FriendStatusType::Receive_Request_New), kv_ConstVars::ENTITYHELPER_METRO_COLOR_OTHER);
  EXPECT_EQ(colourAs(FriendStatusType::Accept_Request_New), kv_ConstVars::ENTITYHELPER_METRO_COLOR_FRIEND);
}

using Markers = Users;

TEST_F(Markers, TheMoveMarkerStaysUntilThePlayerIsThere) {
  move(200);
  robot.wait(200);
  robot.picture("marker");
  walkAsAsked();
  robot.until([] { return !MovingIndicatorHelper::IsPlay(); });
  // Allows 184 to 200 from the start: the marker may go up to 16 before the end, but the player
  // must not have run past it.
  EXPECT_NEAR(player->CurPos().x, at(200).x - 8, 8);

  robot.wait(200);
  // No answer is played for this one, so the marker has no arrival to end it and stays until the
  // reservation is cleared.
  move(0, true);
  robot.wait(200);
  robot.picture("party_marker");
  EXPECT_TRUE(MovingIndicatorHelper::IsPlay());
  player->Reserve_Clear();
  EXPECT_FALSE(MovingIndicatorHelper::IsPlay());
}

TEST_F(Markers, TheCursorFollowsItsTargetAndOutlivesATeleport) {
  Net_CoreEntity& wolf = addWolf(WOLF, 200);
  wolf.Load(kv_DataFactory::Monster().Get(wolf.CID())->m_Resource_Info.m_Resource_BinFile);
  robot.wait(100);
  const auto cursor =
      kv_Make<CursorEffect>(0, kv_ConstVars::MISSIONPLAY_EFFECT_CURSOR01, kv_ConstVars::MISSIONPLAY_EFFECT_CURSOR02);
  const EntityEffect &upper = cursor->effect(CursorEffect::UPPER), &ground = cursor->effect(CursorEffect::BOTTOM);
  // No actor has this ID, so nothing may be shown.
  cursor->ShowOnTarget(999);
  EXPECT_FALSE(ground.isShown());

  // Size 4 is expected to draw the ground part at twice its scale, as the transformed vector below
  // shows. The wolf moves only after the cursor is on it, so reaching 250 means that the cursor
  // follows.
  wolf.Stats().Set(kv_EStatsBasic::SIZE_TYPE, 4);
  cursor->ShowOnTarget(WOLF);
  wolf.ResetPos(at(250));
  robot.wait(300);
  robot.picture("cursor");
  EXPECT_EQ(ground.CurPos(), at(250));
  EXPECT_EQ(ground.LocalMatrix().transformVector({1, 1}).x, 2);
  // The wolf's depth lies between those of the two parts, so the cursor encloses it instead of
  // covering it or hiding behind it.
  EXPECT_TRUE(upper.Depth() < wolf.Depth() && wolf.Depth() < ground.Depth());

  // Imitates a change of place: the factory is reset and the same player, kept alive by the
  // fixture, is put back. The dispose() that comes with it must not end the cursor while the
  // teleport flag is set, so both parts can be shown on a new target.
  cursor->setTeleport(true);
  kv_EntityFactory::Running()->Remove(player->ID());
  kv_EntityFactory::Running()->Reset(4000, 4000);
  add(player, 0);
  cursor->dispose();
  Net_CoreEntity& next = addWolf(FAR_WOLF, 100);
  cursor->ShowOnTarget(FAR_WOLF);
  EXPECT_TRUE(upper.isShown() && ground.isShown());

  // Losing the target only hides the parts. The dispose() after it, no longer part of a teleport,
  // does end them.
  next.dispose();
  robot.step();
  EXPECT_FALSE(upper.isShown() || ground.isShown());
  cursor->dispose();
  EXPECT_TRUE(ground.IsGone());
}

}  // namespace
