/*
 * Tells the client about members, partners and dragons in varying order, then reads back
 * visibility, head numbers, button rows, hit points and shape. The fixture enters with BO and IDA
 * but announces neither, so each test decides when a member appears. Many tests call travel and
 * arrive in the middle: actors are then announced anew, while turns, dragon forms and open
 * requests must carry over or be settled. Rows are read from the real Skill screen, as a list for
 * the player and by owner for others.
 */
#include <fmt/ranges.h>

#include <algorithm>

#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud/fever_gauge.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/status_reason.h"
#include "support/stages/party_stage.h"
#include "ui/text/text_label.h"

// What is known of a party's members holds in whatever order the server tells it, and behind portals.

namespace {

// Requests to hand over are taken without an answer, so a test can look at the time in between and
// then push the refusal itself.
struct PartyRecord : testing::Test, PartyStage {
  PartyRecord() {
    auto& packets = kv_DefClientPacket::INST();
    packets.onSend<CPacket_SWITCH_PARTNER_SHOW_REQ>([](auto&) { return false; });
    // Adds up the statuses instead of counting requests: one report of status 2 gives 2, and a
    // repeated one would give 4.
    packets.onSend<CPacket_SUMMON_DRAGON_REQ>([this](auto& request) { return summons += request.m_sStatus, false; });
    enter({BO, IDA});
  }
  // Announces a member and waits for its model. It is called again behind a portal, where the
  // member has to be announced anew.
  void meet(std::uint32_t uid) {
    push(userNotice(uid, 120));
    until([=] { return user(uid)->IsModelReady(); });
  }
  // The default of 60 seconds outlasts the waits of these tests; a shorter time lets a form run
  // out within one.
  void becomeDragon(std::uint32_t uid, int seconds = 60) {
    push(CPacket_DRAGON_FORM_NOTIFY{uid, DragonFormCID::names().value("ashwing_2"), seconds});
  }
  // Asks for both the state and the look, since waiting for just one could let a test go on too
  // early.
  static bool isDragon(std::uint32_t uid) { return user(uid)->IsTransformed() && user(uid)->isShownAsDragon(); }
  // Gives the row of exactly this owner, or null. A member and its partner have different UIDs, so
  // the result also tells which of the two the row stands for.
  static SkillButtonGroup* rowOf(std::uint32_t uid) {
    for (const auto& child : kv_UIMgr::INST->ckey_find<SkillUI>(UIFileCID::Skill)->Children())
      if (auto* const row = dynamic_cast<SkillButtonGroup*>(child.get()); row && row->ownerId() == uid) return row;
    return nullptr;
  }
  // The words for a missing row differ from any hit points, so a failed comparison names its
  // cause.
  static std::string healthIn(const SkillButtonGroup* row) {
    return row ? row->FindCustomId<kv_TextLabel>("label_hp")->text() : "no row";
  }

  int summons = 0;
};

// Tries all 24 orders of four notices. The array starts sorted and the loop ends when no further
// permutation is found, so none is left out. In the order 3 2 1 0, for example, the partner is
// shown before either actor is known.
TEST_F(PartyRecord, HoldsInWhateverOrderItIsTold) {
  const std::function<void()> notices[] = {[this] { push(userNotice(BO, 120)); },
                                           [this] { push(partnerOf(BO, BOS_PARTNER)); },
                                           [this] { push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BO}); },
                                           [this] { push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BOS_PARTNER}); }};
  std::array order{0, 1, 2, 3};
  do {
    // Adds the order to each failure message, as the checks are the same for all of them.
    SCOPED_TRACE(fmt::format("{}", fmt::join(order, " ")));
    for (const int next : order) notices[next]();
    wait(50);
    ASSERT_TRUE(user(BO) && user(BOS_PARTNER));
    EXPECT_TRUE(user(BOS_PARTNER)->Visible() && !user(BO)->Visible());
    // The partner carries the number of its owner, here 1 for both.
    EXPECT_EQ(std::pair(user(BO)->m_nHeadNum, user(BOS_PARTNER)->m_nHeadNum), std::pair(1, 1));
    EXPECT_TRUE(rowOf(BOS_PARTNER) && !rowOf(BO));

    push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BO}), push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BOS_PARTNER});
    EXPECT_TRUE(user(BO)->Visible() && !user(BOS_PARTNER)->Visible());
    // Both actors go and the party leaves its sector before the next order, which would otherwise
    // meet actors that are already there.
    for (const std::uint32_t gone : {BO, BOS_PARTNER}) user(gone)->vanish();
    scene().party().leaveSector();
  } while (std::ranges::next_permutation(order).found);
}

// Behind the portal only the two actors are announced, without a word of who is shown. That the
// partner fights must be remembered from before.
TEST_F(PartyRecord, BehindAPortalTheRowIsThatOfThePartnerWhoFights) {
  meet(BO);
  push(partnerOf(BO, BOS_PARTNER));
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BO}), push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BOS_PARTNER});
  travel(), arrive();
  push(userNotice(BO, 120));
  push(partnerOf(BO, BOS_PARTNER));
  wait(500);
  picture("partner fights");
  // The partner's 400 differ from BO's 500, so the text also proves whose hit points the row
  // shows.
  EXPECT_EQ(healthIn(rowOf(BOS_PARTNER)), "400/400");
  EXPECT_FALSE(rowOf(BO));
}

// BO is back 500 ms after the partner's fall and the row is read 2000 ms after it, so anything the
// fall sets off later has had its time. It must not mark BO's row.
TEST_F(PartyRecord, WhoeverIsBackWithinASecondOfTheFallCanFight) {
  meet(BO);
  push(partnerOf(BO, BOS_PARTNER));
  until([] { return user(BO)->Snapshot() && user(BOS_PARTNER)->Snapshot(); });
  wait(500);
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BO}), push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BOS_PARTNER});
  wait(500);
  push(CPacket_DIE_NOTIFY{.m_UserUID = BOS_PARTNER});
  wait(500);
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BOS_PARTNER}), push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BO});
  wait(1500);
  EXPECT_EQ(healthIn(rowOf(BO)), "500/500");
}

TEST_F(PartyRecord, DragonsPassPortalsWithoutAWordOfPartners) {
  meet(BO);
  // BO's form lasts 9 seconds: long enough to get through the portal, short enough to run out
  // during the test.
  becomeDragon(playerId()), becomeDragon(BO, 9);
  until([] { return isDragon(playerId()) && isDragon(BO); });
  wait(3000);
  travel(), arrive();
  // The member is announced without a dragon notice, so the form seen below can only come from
  // what was remembered.
  meet(BO);
  wait(500);
  picture("two dragons");
  EXPECT_EQ(rowsOfPlayer(), "dragon ");
  EXPECT_TRUE(isDragon(BO));
  until([] { return !user(BO)->IsTransformed(); });
  // The state ends first and the old shape still has to load, hence the second wait before the
  // look is checked.
  until([] { return user(BO)->IsModelReady(); });
  EXPECT_FALSE(user(BO)->isShownAsDragon());
  becomeDragon(BO);
  EXPECT_TRUE(user(BO)->IsTransformed());
}

// The partner is there before the dragon, so its dimmed switch comes first in the row.
TEST_F(PartyRecord, ADragonThatMayNotHandOverKeepsItsButtons) {
  push(partnerOf(playerId(), OWN_PARTNER));
  becomeDragon(playerId());
  until([] { return isDragon(playerId()); });
  EXPECT_EQ(rowsOfPlayer(), "dim switch dragon ");
  // The row changes to the partner at once, before the server has answered; the refusal has to
  // restore exactly what was there.
  player().RequestTag();
  EXPECT_EQ(rowsOfPlayer(), "partner dim switch ");
  push(CPacket_SWITCH_PARTNER_SHOW_RES{.m_sErrorCode = -1});
  EXPECT_EQ(rowsOfPlayer(), "dim switch dragon ");
  player().EndTransform();
  wait(100);
  EXPECT_EQ(rowsOfPlayer(), "own switch ");
}

// The refusal arrives once before the partner is announced behind the portal and once after. Both
// rounds must end alike, with the player in charge and the partner hidden.
TEST_F(PartyRecord, ARefusedHandOverIsTakenBackAlsoBehindThePortal) {
  for (const bool isPartnerThere : {false, true}) {
    push(partnerOf(playerId(), OWN_PARTNER));
    player().RequestTag();
    travel(), arrive();
    if (isPartnerThere) push(partnerOf(playerId(), OWN_PARTNER));
    push(CPacket_SWITCH_PARTNER_SHOW_RES{.m_sErrorCode = -1});
    if (!isPartnerThere) push(partnerOf(playerId(), OWN_PARTNER));
    wait(100);
    EXPECT_TRUE(player().IsMyTurn() && player().Visible());
    EXPECT_FALSE(user(OWN_PARTNER)->IsMyTurn() || user(OWN_PARTNER)->Visible());
    EXPECT_EQ(rowsOfPlayer(), "own switch ");
    EXPECT_EQ(user(OWN_PARTNER)->m_nHeadNum, OWN_NUMBER);
  }
}

// The death notice names the same attacker and key as the blow, 1 << 8 or 256, and stays pending
// after it. Passing the portal must drop it, or the player would arrive dead.
TEST_F(PartyRecord, WhoeverIsStruckDownAtThePortalStandsBehindIt) {
  constexpr std::uint32_t WOLF = 51;
  push(
      CPacket_MONSTER_NOTIFY{{{.m_cid = MonsterCID::names().value("wolf"), .m_uid = WOLF, .m_nMaxHp = 9, .m_nHp = 9}}});
  const int key = 1 << 8;
  push(
      CPacket_ATTACK_BEGIN_NOTIFY{.m_UserUID = WOLF, .m_TargetUID = playerId(), .m_bIsHit = true, .m_nActionKey = key});
  push(CPacket_DIE_NOTIFY{.m_UserUID = playerId(), .m_Attacker = WOLF, .m_nActionKey = key});
  EXPECT_TRUE(player().isDeathPending());
  travel(), arrive();
  EXPECT_TRUE(player().IsAlive());
}

// Cuts the scene at 200 ms and at 1500 ms, and in both cases the report must go out exactly once.
TEST_F(PartyRecord, ASummonedDragonStrikesAlsoWhenAPortalCutsItsSceneShort) {
  for (const int ms : {200, 1500}) {
    summons = 0;
    player().setDoSummonDragon(true);
    push(CPacket_SUMMON_DRAGON_INFO_NOTIFY{SummonDragonCID::names().value("old_ashwing"), 2, 2, 2});
    push(CPacket_SUMMON_DRAGON_NOTIFY{2});
    wait(ms);
    // The scene has to be running still, otherwise the portal would cut nothing short.
    ASSERT_TRUE(kv_EngineINST->FindFromClass<Step_BattleEffect>());
    travel(), arrive();
    EXPECT_EQ(summons, 2);
  }
}

TEST_F(PartyRecord, HerbsHealWhoeverPicksThemUp) {
  meet(BO);
  const auto health = [](int hp, int reason, int loss) {
    return CPacket_UPDATE_STATUS{.m_UserUID = BO,
                                 .m_usType = UpdateStatusType::HP,
                                 .m_usReason = std::uint32_t(reason),
                                 .m_nParam1 = hp,
                                 .m_nParam2 = 500,
                                 .m_nParam3 = loss,
                                 .m_nParam4 = 77};
  };
  push(health(200, StatusReason::SET, 0));
  // The first parameter is the new total, not a change: 200 becomes 260. The loss of -60 must not
  // be added on top, which would give 320.
  push(health(260, StatusReason::PICK_UP, -60));
  EXPECT_EQ(user(BO)->Stats().GetInt(kv_EStatsBasic::HP), 260);
}

TEST_F(PartyRecord, WhoeverFallsAsADragonHasAGaugeAgain) {
  // Fills the points up to their maximum, so that the gauge is still above 0 after five seconds as
  // a dragon.
  player().Stats().Set(kv_EStatsUser::LIMIT_POINT, player().Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT));
  becomeDragon(playerId());
  wait(5000);
  const auto* const gauge = kv_UIMgr::INST->ckey_find<BattleFeverGauge>(UIFileCID::MissionLPBar);
  EXPECT_GT(gauge->Lp(), 0);
  push(CPacket_DIE_NOTIFY{.m_UserUID = playerId()});
  until([] { return !player().IsTransformed(); });
  push(CPacket_RESURRECTION_NOTIFY{.m_UserUID = playerId(), .m_nHp = 100});
  push(CPacket_UPDATE_STATUS{.m_UserUID = playerId(), .m_usType = UpdateStatusType::LimitPoint, .m_nParam1 = 7});
  wait(100);
  // Any other value would mean that the gauge no longer follows the player's points after the
  // fall.
  EXPECT_EQ(gauge->Lp(), 7);
}

TEST_F(PartyRecord, WhoeverHasFallenIsNoDragonAnyMore) {
  push(partnerOf(playerId(), OWN_PARTNER));
  meet(BO);
  becomeDragon(playerId()), becomeDragon(BO);
  until([] { return isDragon(playerId()) && isDragon(BO); });
  for (const std::uint32_t uid : {playerId(), BO})  // and is helped up before the next frame
    push(CPacket_DIE_NOTIFY{.m_UserUID = uid}), push(CPacket_RESURRECTION_NOTIFY{.m_UserUID = uid, .m_nHp = 100});
  // No frame has passed since the notices, so the form must end within their handling and not in a
  // later step.
  EXPECT_FALSE(player().IsTransformed() || user(BO)->IsTransformed());

  becomeDragon(playerId());
  wait(5000);
  push(CPacket_DIE_NOTIFY{.m_UserUID = playerId()});
  until([this] { return isOpen(UIFileCID::Revive); });
  wait(500);
  // While the player lies, its own buttons are back in place of the dragon's, but the switch is
  // dimmed until the revival below.
  EXPECT_EQ(rowsOfPlayer(), "own dim switch ");
  push(CPacket_RESURRECTION_CAST_NOTIFY{BO, playerId(), 3});
  wait(500);
  EXPECT_EQ(rowsOfPlayer(), "own switch ");
  EXPECT_FALSE(isOpen(UIFileCID::Revive));
}

}  // namespace
