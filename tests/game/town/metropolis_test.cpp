/*
 * Follows a robot through the metropolis: entering it, meeting other users, tapping shopkeepers
 * and houses, stepping on portals and changing channels. The tests feed the client hand-made
 * server messages and read the outcome from the running scene and its entity factory. Taps make
 * sense only after loading, so `enter` sends the request and waits until the world is there and
 * input is unlocked. Several tests hold entities by reference or weakly, to judge them after a
 * message or a journey should have changed their fate.
 */
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "data/tables/world/zone_tables.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/entities/local_entity.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/chat/channel_screen.h"
#include "game/menu/navi_handler.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/channel_messages.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "resource/resource_factory.h"
#include "support/changed_row.h"
#include "support/journeys/living_layers.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/speech_reader.h"
#include "support/sample_items.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

namespace {

using Id = UIFileCID;

constexpr std::uint32_t STRANGER = kv_UID_RANGE::NET_RANGE_START + 0x5000;

Step_MetroPolis& city() { return *Step_MetroPolis::running(); }

CPacket_USER_NOTIFY userNotice(std::uint32_t uid, const std::string& name, kv_Point at = {1024, 560}) {
  CPacket_USER_NOTIFY notice;
  CUserData& user = notice.m_UserData;
  user.m_ActorBasicInfo = {.m_cid = 1, .m_uid = uid, .m_vPos = at, .m_nMoveSpeed = 300};
  user.m_nClass = ClassCID::names().value("swordsman");
  user.m_sLevel = user.m_sClassLevel = user.m_sGender = 1;
  user.m_wstrUserName = name;
  return notice;
}

struct Metropolis : testing::Test {
  void awaitLoad() {
    // The scene exists before it can be used, so world, loading bar and input lock are checked
    // too. The order matters, as `city()` may only be called once a scene is running.
    robot.until([&] {
      return Step_MetroPolis::running() && city().World() && !qd_LoadingBarHelper::NowLoading() &&
             !robot.client().IsLock_Input();
    });
    robot.wait(100);
  }
  void enter() {
    kv_MissionHelper::Send_GotoMetropolis();
    awaitLoad();
  }

  std::string users() {
    std::string names;
    // Somebody leaving fades for a while and is still in the factory, so those are left out.
    for (const auto& entity :
         city().EntityFactory()->Find_All([](auto& one) { return one.EType() == EntityType::USER; }))
      if (const auto* const user = dynamic_cast<Metro_User*>(entity.get()); user && !user->isLeaving())
        names += user->Name() + ' ';
    return names;
  }
  kv_Point onScreen(const kv_Vector3D& onMap) {
    // The map gives a point of the unscaled scene, and taps need it multiplied by the scale: at a
    // scale of 0.5 a point 400,200 is tapped at 200,100.
    const double scale = city().SceneScale();
    return qd_PointHelper::ScaleTo(*city().World()->ConvLogicToScreen(onMap), scale, scale);
  }
  void tap(const kv_CoreEntity& entity) { robot.tapAt(onScreen(entity.CurPos() + kv_Vector3D{0, 40, 0})); }
  // A cid of 0 stands for any cid, and the first match is returned. Without a match the result is
  // null.
  kv_Ref<kv_CoreEntity> find(int type, int cid) {
    const auto found = city().EntityFactory()->Find_All(
        [=](auto& one) { return one.EType() == type && (cid == 0 || one.CID() == cid); });
    return found.empty() ? nullptr : found.front();
  }

  OnlineRobot robot;
};

TEST_F(Metropolis, UsersComeAndGoAsTheServerSays) {
  enter();
  robot.push(userNotice(STRANGER, "Hazel"));
  robot.push(userNotice(STRANGER, "Hazel"));
  robot.push(userNotice(STRANGER + 1, "Linden"));
  EXPECT_EQ(users(), "Hazel Linden ");

  auto unknown = userNotice(STRANGER + 2, "Nobody");
  // From here to the wait each message must be ignored: an unknown class, uid 0, the player's own
  // uid, the uid of an NPC, and deletions or moves that name nobody or somebody who has to stay.
  unknown.m_UserData.m_nClass = 9999;
  robot.push(unknown);
  robot.push(userNotice(0, "Nameless"));
  robot.push(userNotice(robot.account().uid(), "Myself"));
  const kv_Ref npc = find(EntityType::NPC, 0);
  robot.push(userNotice(npc->ID(), "Usurper"));
  robot.push(CPacket_DELETE_OBJECT_NOTIFY{STRANGER + 7});
  robot.push(CPacket_DELETE_OBJECT_NOTIFY{robot.account().uid()});
  robot.push(CPacket_DELETE_OBJECT_NOTIFY{npc->ID()});
  robot.push(CPacket_MOVE_NOTIFY{.m_UserUID = STRANGER + 7, .m_vDestPos = {900, 500}, .m_nMoveSpeed = 300});
  robot.wait(2000);
  EXPECT_EQ(users(), "Hazel Linden ");
  EXPECT_FALSE(npc->IsGone());
  EXPECT_FALSE(city().Player()->IsGone());

  robot.push(CPacket_DELETE_OBJECT_NOTIFY{STRANGER});
  EXPECT_EQ(users(), "Linden ");
  // The old Hazel is still fading under the same uid. The long wait shows that the end of that
  // fade does not take the new one along, who now stands after Linden.
  robot.push(userNotice(STRANGER, "Hazel"));  // back before she has faded
  robot.wait(2000);
  EXPECT_EQ(users(), "Linden Hazel ");
}

TEST_F(Metropolis, WhatIsToldFromTheRequestOnIsHeardInOrder) {
  kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();  // which the home town does
  kv_MissionHelper::Send_GotoMetropolis();
  robot.server.push("ann", userNotice(STRANGER + 9, "early"));  // before the answer
  robot.server.settle();
  // The scene does not exist yet, so the early user and the messages below have to be kept until
  // it does.
  ASSERT_FALSE(Step_MetroPolis::running());
  for (int i = 0; i < 5; ++i) robot.push(userNotice(STRANGER + i, "user" + std::to_string(i)));
  robot.push(CPacket_DELETE_OBJECT_NOTIFY{STRANGER + 1});
  robot.push(CPacket_MOVE_NOTIFY{.m_UserUID = STRANGER + 2, .m_vDestPos = {800, 500}, .m_nMoveSpeed = 300});
  robot.push(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{STRANGER + 3, 0, {{itemNamed("straw_hat"), 5, STRANGER + 3}}});
  robot.push(CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY{STRANGER + 3, "Otters"});
  robot.push(CPacket_CHAT_MESSAGE_RES{0, STRANGER, "user0", "Welcome!"});
  awaitLoad();
  EXPECT_EQ(speechBubbles()[STRANGER], "Welcome!");
  EXPECT_EQ(users(), "early user0 user2 user3 user4 ");
  const auto& changed = dynamic_cast<Metro_User&>(*city().EntityFactory()->Find(STRANGER + 3));
  EXPECT_TRUE(changed.EquipItemStatus()->GetEquipItem(5));
  EXPECT_EQ(changed.GuildName(), "Otters");
  robot.wait(1500);
  // This user begins at x 1024 and is sent to 800, so the kept move must have been carried out by
  // now.
  EXPECT_LT(city().EntityFactory()->Find(STRANGER + 2)->CurPos().x, 810);
}

TEST_F(Metropolis, ItsHallShowsTheBannerOfMissionsForSeveral) {
  const std::string folder = "L10N/resource/jpn/imagefont/mission/";
  const auto isShown = [&](const char* file) {
    // A loaded texture stands for a shown banner, so the last check also needs it to be released.
    return kv_ResourceFactory::IsReady(folder + file, kv_ResourceType::TEXTURE);
  };
  enter();
  robot.push(CPacket_GAME_BANNER_NOTIFY{{{GameBannerType::SINGLE_MISSION, 1, folder + "ui_wdtext_escort.png"},
                                         {GameBannerType::MULTI_MISSION, 2, folder + "banner_long_drought.png"}}});
  robot.until([&] { return isShown("banner_long_drought.png"); });
  EXPECT_FALSE(isShown("ui_wdtext_escort.png"));
  // News about friends must not disturb the banner. One step later its texture has to be ready
  // still, so it may not be dropped and loaded again.
  kv_UserDB::FriendModel().changed();
  robot.step();
  EXPECT_TRUE(isShown("banner_long_drought.png")) << "it would vanish for a moment at any news";
  robot.push(CPacket_GAME_BANNER_NOTIFY{});
  robot.until([&] { return !isShown("banner_long_drought.png"); });
}

TEST_F(Metropolis, ATappedUserIsMarkedUntilTheGroundIsTappedOrTheUserLeaves) {
  enter();
  robot.push(userNotice(STRANGER, "Hazel", {860, 520}));
  robot.wait(300);
  const kv_Ref hazel = city().EntityFactory()->Find(STRANGER);
  const auto isMarked = [&] { return city().selectedUser() == STRANGER; };
  tap(*hazel);
  robot.wait(100);
  EXPECT_TRUE(isMarked());
  robot.tapAt(onScreen({1100, 480}));
  robot.wait(100);
  EXPECT_FALSE(isMarked());
  tap(*hazel);
  robot.wait(100);
  EXPECT_TRUE(isMarked());
  robot.push(CPacket_DELETE_OBJECT_NOTIFY{STRANGER});
  EXPECT_FALSE(isMarked());
}

TEST_F(Metropolis, OnlyWhoStandsStillGetsToTheStore) {
  enter();
  const kv_Ref keeper = find(EntityType::NPC, NPCCID::names().value("piet"));
  ASSERT_TRUE(keeper);
  robot.tapAt(onScreen({1000, 430}));
  // The keeper is tapped only while the player is really walking. That tap must not open the
  // store, even after a wait of 3000; the same tap from a standstill does.
  robot.until([] { return dynamic_cast<kv_MovingEntity&>(*city().Player()).IsMoving(); });
  tap(*keeper);
  robot.wait(3000);
  EXPECT_TRUE(NaviHandler::INSTANCE().IsRoot());
  tap(*keeper);
  robot.until([] { return !NaviHandler::INSTANCE().IsRoot(); });
  EXPECT_LT(qd_Vector3DHelper::Dist(city().Player()->CurPos(), keeper->CurPos()), 120);
}

TEST_F(Metropolis, ADragBesideWhoWasJustTappedLeadsThePlayer) {
  enter();
  const kv_Ref keeper = find(EntityType::NPC, NPCCID::names().value("piet"));
  tap(*keeper);
  robot.wait(100);
  // Close enough to the keeper to pass for a second tap on him, but the finger moves on by 300, so
  // it has to steer the player instead.
  const kv_Point beside = onScreen(keeper->CurPos() - kv_Vector3D{0, 20, 0});
  robot.pressAt(beside);
  robot.moveTo({beside.x + 300, beside.y}, 300);
  robot.wait(3000);
  robot.release();
  EXPECT_GT(city().Player()->CurPos().x, keeper->CurPos().x + 100);
  EXPECT_TRUE(NaviHandler::INSTANCE().IsRoot());
}

TEST_F(Metropolis, ATappedHouseLeadsToItsKeeper) {
  enter();
  const kv_Ref house = find(EntityType::BUILDINGLEVEL_PROP, BuildingLevelCID::names().value("city_store_1"));
  ASSERT_TRUE(house);
  tap(*house);
  robot.until([&] { return robot.isOpen(Id::StoreFellowPoint); });
  const kv_Ref keeper = find(EntityType::NPC, NPCCID::names().value("piet"));
  EXPECT_LT(qd_Vector3DHelper::Dist(city().Player()->CurPos(), keeper->CurPos()), 120);
}

TEST_F(Metropolis, APortalThatLeadsNowhereDoesNothing) {
  enter();
  const auto portal = kv_Ref(dynamic_cast<kv_Portal*>(find(EntityType::PORTAL, 0).get()));
  ChangedRow row(portal->Info());
  // Tells whether the step set anything going: either the portal has left its resting state or
  // loading has begun.
  const auto stepOn = [&] {
    city().OnPortal_StepOn(*portal);
    robot.wait(500);
    return city().PortalState() != Step_MetroPolis::PORTAL_NONE || qd_LoadingBarHelper::NowLoading();
  };
  row->m_ePortal_Type = PortalType::ToMetropolis;
  EXPECT_FALSE(stepOn());
  row->m_ePortal_Type = PortalType::ToSector;
  {
    // The sectors are gone only within this block. Afterwards the zone has them again and the same
    // portal works, so it was the empty list that stopped it.
    ChangedRow zone(city().DoingZoneInfo());
    zone->m_vecZoneSector.clear();
    EXPECT_FALSE(stepOn());
  }
  EXPECT_TRUE(stepOn());
}

TEST_F(Metropolis, ARefusalOnTheWayLeadsHome) {
  enter();
  // Set up before the step, because the refusal is meant for the next request of this kind.
  robot.server.next<CPacket_MISSION_PORTAL_EX_REQ>().refuse<CPacket_MISSION_PORTAL_EX_RES>(-32024);
  city().OnPortal_StepOn(dynamic_cast<kv_Portal&>(*find(EntityType::PORTAL, 0)));
  robot.until([&] { return robot.sees("No road leads there today."); });
  EXPECT_FALSE(Step_MetroPolis::running());
}

TEST_F(Metropolis, TripsToAndFroLeaveNothingBehind) {
  std::vector<int> layers;
  for (int trip = 0; trip < 4; ++trip) {
    enter();
    robot.push(userNotice(STRANGER, "Hazel"));
    // Weak references do not keep the scene or its people alive, so one that can still be locked
    // after the return shows that something was left holding it.
    const kv_Weak<Step_MetroPolis> scene = &city();
    const kv_Weak<kv_CoreEntity> player = city().Player(), hazel = city().EntityFactory()->Find(STRANGER);
    ASSERT_TRUE(hazel.lock());
    // The trip home starts in the middle of a walk towards him, so an unfinished walk must not
    // hold on to anybody.
    tap(*find(EntityType::NPC, NPCCID::names().value("piet")));
    robot.wait(200);  // on the way to him
    kv_MissionHelper::Send_GotoHometown();
    robot.until([&] {
      return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input();
    });
    robot.wait(500);
    EXPECT_FALSE(scene.lock() || player.lock() || hazel.lock());
    layers.push_back(livingLayers());
  }
  // The first trip may make things that last, so the count after the fourth is compared with the
  // second.
  EXPECT_EQ(layers[3], layers[1]);
}

// --- Channels ---

CPacket_CHANNEL_INFO_RES channels(std::initializer_list<int> users) {
  CPacket_CHANNEL_INFO_RES answer;
  for (const int count : users) answer.m_ChannelListVec.push_back({1, count});
  return answer;
}

TEST_F(Metropolis, ChannelsShowTheirLoadPageByPage) {
  robot.push(channels({1, 2, 3}));  // the window is closed
  enter();
  kv_UIMgr::INST->ckey_active(Id::ChannelUI);
  robot.wait(300);
  EXPECT_FALSE(robot.sees("Ch.1"));
  EXPECT_FALSE(robot.sees({Id::ChannelUI, "btn_next_page_channel"}));

  robot.push(channels({50, 51, 99, 100, 0, 0, 0}));
  robot.wait(100);
  const auto load = [&](int slot) {
    return robot.text({Id::ChannelUI, fmt::format("label_0{}_channel_status", slot)});
  };
  // The bounds lie between 50 and 51 and between 99 and 100. Seven channels fill one page, so
  // there is still no button to the next.
  EXPECT_EQ(load(1) + load(2) + load(3) + load(4), "QuietBusyBusyFull");
  EXPECT_FALSE(robot.sees({Id::ChannelUI, "btn_next_page_channel"}));

  robot.push(channels({0, 0, 0, 0, 0, 0, 0, 0}));
  robot.wait(100);
  // The eighth channel opens a second page. Turning back from the first page or on from the last
  // changes nothing.
  robot.tap(Id::ChannelUI, "btn_prev_page_channel");
  EXPECT_TRUE(robot.sees("Ch.7"));
  robot.tap(Id::ChannelUI, "01_btn_normal");  // where the player is
  EXPECT_FALSE(robot.control({Id::ChannelUI, "btn_confirm"}).IsEnable());
  robot.tap(Id::ChannelUI, "btn_next_page_channel");
  EXPECT_TRUE(robot.sees("Ch.8"));
  EXPECT_FALSE(robot.sees("Ch.1"));
  robot.tap(Id::ChannelUI, "btn_next_page_channel");
  EXPECT_TRUE(robot.sees("Ch.8"));

  robot.push(channels({}));
  robot.wait(100);
  EXPECT_FALSE(robot.sees("Ch.8"));
}

TEST_F(Metropolis, AFullChannelCannotBeChosenAndARefusalChangesNothing) {
  enter();
  kv_UIMgr::INST->ckey_active(Id::ChannelUI);
  robot.push(channels({0, 0, 100, 0, 0, 0, 0, 100}));
  robot.wait(300);
  robot.tap(Id::ChannelUI, "02_btn_normal");
  robot.tap(Id::ChannelUI, "btn_next_page_channel");  // forgets the slot, but not the channel
  robot.tapAt({568, 140});                            // channel 8, which is full
  robot.wait(100);
  // The full channel shows itself closed, and tapping it leaves nothing to confirm.
  EXPECT_TRUE(robot.sees({Id::ChannelUI, "01_close_chanel"}));
  EXPECT_FALSE(robot.control({Id::ChannelUI, "btn_confirm"}).IsEnable());
  robot.tap(Id::ChannelUI, "btn_prev_page_channel");
  robot.tap(Id::ChannelUI, "02_btn_normal");

  // The refusal comes only after the player has agreed to the move. The current channel must stay
  // 1, since a request alone may not change it.
  robot.server.next<CPacket_CHANNEL_CHANGE_REQ>().refuse<CPacket_CHANNEL_CHANGE_RES>(-32025);
  robot.tap(Id::ChannelUI, "btn_confirm");
  robot.until([&] { return robot.sees("Move to channel 2?"); });
  robot.tap("OK");
  robot.until([&] { return robot.sees("There is no room in this channel."); });
  EXPECT_EQ(Channel_UI::CurrentChannel(), 1);

  kv_UIMgr::INST->ckey_active(Id::ChannelUI);
  robot.wait(300);
  EXPECT_FALSE(robot.control({Id::ChannelUI, "btn_confirm"}).IsEnable());  // nothing is chosen yet
}

}  // namespace
