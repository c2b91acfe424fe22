/*
 * Tests how a user and its partner pass the turn between them. RequestTag() on the one who acts
 * and AcceptTag() on the other make up a switch; the place on the field, the battle controller,
 * the lock-on target and the orders go along with it. Switches listens to both members and logs
 * which of them fired and whose face came with the event, while the fixture's log shows what was
 * asked of the server. The tests step once between a switch and reading the logs. The last test
 * leaves the actors aside and checks the storage that holds partner records.
 */
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/actors/players/player_field.h"
#include "player/fellows/fellow_model.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "render/texture_proxy.h"
#include "resource/resource_factory.h"

namespace {

// The switch events of a team, and whose face each has brought.
struct Switches : kv_IBase {
  // Both event types are heard on both members, so a switch that only one of them announces shows
  // up as a missing entry. The user is kept by reference and must outlive the listener.
  Switches(Net_User& user, Net_User& partner) : user(user) {
    for (Net_User* member : {&user, &partner})
      for (auto* type :
           {&kv_EventType_NetEntity::FELLOW_SWITCH_TO_PARTNER, &kv_EventType_NetEntity::FELLOW_SWITCH_TO_PLAYER})
        member->addEventListener<&Switches::hear>(*type, this);
  }
  // The face is compared with the user's snapshot at the time of the event; any other face that is
  // not null counts as the partner's.
  void hear(kv_Event& event, const kv_Ref<kv_IRenderableObject>& face) {
    log += fmt::format("{}: {} ({}); ", &event.target == &user ? "user" : "partner",
                       &event.type == &kv_EventType_NetEntity::FELLOW_SWITCH_TO_PLAYER ? "to player" : "to partner",
                       !face                           ? "none"
                       : face.get() == user.Snapshot() ? "user's"
                                                       : "partner's");
  }
  std::string take() { return std::exchange(log, {}); }

  Net_User& user;
  std::string log;
};

using TagTeam = PlayerField;

TEST_F(TagTeam, ThePartnerTakesFieldTargetAndOrdersAndHandsThemBack) {
  Net_Player_Partner& partner = addPartner();
  // Without this wait the switch could come before the partner's face is loaded, and the log would
  // say "none".
  robot.until([&] { return partner.Snapshot(); });
  const auto switches = kv_Make<Switches>(*player, partner);
  EXPECT_FALSE(partner.Visible());
  addWolf(WOLF, 200);
  player->SetLockOnTarget(WOLF);
  player->Recv_MOVE({at(60).x, start.y}, 300, WOLF);
  robot.wait(400);
  // Only the player was told to move, yet the hidden partner has to be at the same place, since it
  // appears there when it takes over.
  EXPECT_EQ(partner.CurPos(), at(60));

  player->RequestTag();
  // A second request before the answer must not be sent: the log below has a single "show 21".
  player->RequestTag();
  partner.AcceptTag();
  robot.step();
  EXPECT_EQ(sent(), "show 21; 21 attacks 11; ");
  EXPECT_EQ(switches->take(), "user: to partner (partner's); partner: to partner (partner's); ");
  EXPECT_TRUE(partner.Visible() && !player->Visible());
  const auto mayTransform = [] { return kv_UIMgr::INST->ckey_find(UIFileCID::MissionLPBar)->IsEnable(); };
  EXPECT_FALSE(mayTransform());
  EXPECT_TRUE(partner.battleController().isActive() && !player->battleController().isActive());
  EXPECT_EQ(Step_MissionPlay::UserSwitchingTable,
            (std::map<std::uint32_t, bool>{{player->ID(), false}, {PARTNER, true}}));

  // The order is given to the player but logged for 21: whoever has the turn carries it out, and
  // the player keeps no Move command. It also ends the partner's fight.
  move(100);
  EXPECT_FALSE(partner.battleController().isActive() || player->IsInCommander(PlayerCmdType::Move));
  // No answer was played for the partner, so it still stands at 60. The player's own move notice
  // must not carry it off, and StopMove() reaches the partner, which asks for the place where it
  // stands: "21 to 60,0".
  player->Recv_MOVE({at(300).x, start.y}, 300, 0);
  robot.wait(200);
  player->StopMove();
  EXPECT_EQ(sent(), "21 to 100,0; 21 to 60,0; ");
  EXPECT_EQ(player->CurPos(), at(60));

  partner.RequestTag();
  player->AcceptTag();
  robot.step();
  // The partner was no longer fighting, so the turn comes back with target 0 instead of the wolf.
  EXPECT_EQ(sent(), "show player; player attacks 0; ");
  EXPECT_EQ(switches->take(), "partner: to player (user's); user: to player (user's); ");
  EXPECT_TRUE(mayTransform());
}

TEST_F(TagTeam, ALockOnIsPassedOnOnceAndTheFallenHandOnTheirs) {
  Net_Player_Partner& partner = addPartner();
  addWolf(WOLF, 200), addWolf(FAR_WOLF, 300);
  player->SetToPartnerTurn();  // now neither has the turn
  // With neither on turn, each could hand the target back to the other without end. It has to stop
  // once both have it.
  player->SetLockOnTarget(WOLF);
  EXPECT_EQ(player->GetLockOnTarget(), WOLF);
  EXPECT_EQ(partner.GetLockOnTarget(), WOLF);

  partner.SetToMyTurn();
  partner.SetLockOnTarget(FAR_WOLF);
  robot.step();
  // The fallen partner can still give the turn away, and its target 12 goes along. The player's
  // request after that changes nothing, so the log has no "show 21".
  partner.OnDie(1, PARTNER, false);
  partner.RequestTag();
  player->AcceptTag();
  player->RequestTag();
  EXPECT_EQ(sent(), "show player; player attacks 12; ");
  EXPECT_TRUE(player->IsMyTurn());

  // Once the partner is gone, orders stay with the player even though its turn was given up.
  partner.dispose();
  player->SetToPartnerTurn();
  move(30);
  robot.step();
  EXPECT_EQ(sent(), "player to 30,0; ");
}

TEST_F(TagTeam, AnotherUsersPartnerIsItsFellowAndTakesTurnsWithoutRequests) {
  using qd_EntityCreationHelper::CreateUserMultiSwitchingFellow;
  CFellowData record = fellow("odile");
  const auto made = CreateUserMultiSwitchingFellow(PARTNER, &BASICS, &record);
  std::vector<int> stats;
  using Stat = kv_EStatsBasic;
  for (const int slot : {Stat::HP, Stat::MAXHP, Stat::LEVEL, Stat::CLASS_LEVEL, Stat::TOTAL_EXP, Stat::GENDER})
    stats.push_back(made->Stats().GetInt(slot));
  // The first two come from the basic data and the next three from the fellow's record; the gender
  // is in neither and is that of the fellow odile.
  EXPECT_EQ(stats, (std::vector<int>{400, 500, 9, 3, 1234, GenderType::Female}));
  EXPECT_EQ(made->CurPos(), (kv_Vector3D{70, 80}));
  EXPECT_EQ(made->TransFormer(), nullptr);

  Net_User& user = add(makeUser(STRANGER, GenderType::Male, "Bob"), 100);
  user.RequestTag();
  EXPECT_TRUE(user.IsMyTurn()) << "it has no partner yet";
  Net_User& partner = bind(user, made);
  kv_ResourceFactory::setPause(true);  // holds its face back
  robot.until([&] { return partner.IsModelReady(); });
  EXPECT_EQ(partner.CharActCid(), made->FellowInfo()->m_cidActCID);

  const auto switches = kv_Make<Switches>(user, partner);
  user.RequestTag();
  // Between request and acceptance the turn has already passed, but neither of them is on the
  // field.
  EXPECT_TRUE(partner.IsMyTurn() && !partner.Visible() && !user.Visible());
  partner.AcceptTag();
  robot.step();
  // Another user's switch asks nothing of the server, and a face that is still missing does not
  // hold it up.
  EXPECT_EQ(switches->take() + sent(), "partner: to partner (none); ");
  kv_ResourceFactory::setPause(false);

  EXPECT_FALSE(CreateUserMultiSwitchingFellow(PARTNER, nullptr, &record));
  // An unknown class still gives an actor, only without a model; an unknown fellow or missing
  // basic data gives none.
  record.m_ClassCID = 99999;
  const auto classless = CreateUserMultiSwitchingFellow(PARTNER, &BASICS, &record);
  EXPECT_EQ(classless->Model(), nullptr);
  classless->dispose();
  record.m_FellowCID = 99999;
  EXPECT_FALSE(CreateUserMultiSwitchingFellow(PARTNER, &BASICS, &record));
}

TEST_F(TagTeam, TheStorageKeepsCopiesInTwoTablesAndAnnouncesThePlayersOwn) {
  kv_SwitchingFellowStatStorage storage;
  CPartnerData record{STRANGER, 22, BASICS, fellow()};
  // The last argument picks the table. The record is overwritten further down, and 22 is still
  // found, because the storage holds a copy.
  storage.Store(STRANGER, &record, true), storage.Store(STRANGER, &record, false);
  robot.step();
  // The model may hold a record from elsewhere, so the check is only that the stranger's 22 is not
  // in it.
  EXPECT_FALSE(kv_UserDB::FellowModel().HasPartnerData() &&
               kv_UserDB::FellowModel().GetPartnerData()->m_PartnerUID == 22);
  record = {player->ID(), PARTNER, BASICS, fellow()};
  storage.Store(player->ID(), &record, false);
  robot.step();
  EXPECT_EQ(kv_UserDB::FellowModel().GetPartnerData()->m_PartnerUID, PARTNER);

  EXPECT_EQ(storage.GetUserUidList(), std::vector{STRANGER});
  EXPECT_EQ(storage.GetUserUidByPartnerUid(22, false), STRANGER);
  EXPECT_EQ(storage.GetUserUidByPartnerUid(PARTNER, true), 0u);
  storage.Remove(STRANGER, false);
  EXPECT_TRUE(storage.GetPartnerData(STRANGER, true) && !storage.GetPartnerData(STRANGER, false));
  // The entry goes under the UID in the argument, whatever user the record itself names.
  storage.Store(STRANGER, &record, false);
  // Removing with false emptied only that table; removing with true empties both.
  storage.Remove(STRANGER, true);
  EXPECT_FALSE(storage.GetPartnerData(STRANGER, true) || storage.GetPartnerData(STRANGER, false));
}

}  // namespace
