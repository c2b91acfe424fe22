/*
 * Plays a party run by pushing server packets into the stage, then checks who is visible, whose
 * turn it is, which screens are open and what the client sends. The fixture enters with BO and IDA
 * and waits for their models; its handlers note outgoing requests in asked, signs and reason,
 * which the tests compare. A test pushes a notice, lets time pass where screens need it, and then
 * looks. Tests that need other requests register handlers of their own. The last two build their
 * own surroundings, because they look at notices that come while a mission still loads, or outside
 * a party.
 */
#include "data/enums/world_types.h"
#include "engine/vars.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/chat/chat_manager.h"
#include "game/results/step_mission_result_success.h"
#include "model/action_key.h"
#include "player/fellows/fellow_model.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/journeys/speech_reader.h"
#include "support/stages/party_stage.h"
#include "ui/text/text_label.h"
#include "world/entities/portal.h"

// What the server tells of a party's run, and what the real screens make of it.

namespace {

// The handlers capture this and write into the members below, so every test starts with empty
// records.
struct PartyNotices : testing::Test, PartyStage {
  PartyNotices() {
    auto& packets = kv_DefClientPacket::INST();
    // The comma operator makes each handler record first and then return false. The tests play the
    // server's part themselves, by pushing an answer or leaving it out.
    packets.onSend<CPacket_SWITCH_PARTNER_SHOW_REQ>(
        [this](auto& show) { return asked.push_back(show.m_ActorUID), false; });
    packets.onSend<CPacket_RESURRECTION_SIGN_REQ>([this](auto&) { return ++signs, false; });
    packets.onSend<CPacket_MISSION_RETIRE_REQ>([this](auto& retire) { return reason = int(retire.m_usReason), false; });
    enter({BO, IDA});
    push(userNotice(BO, 120));
    push(userNotice(IDA, -120));
    // The condition follows both pointers without a null check, so the two notices must have been
    // pushed before it runs.
    until([] { return user(BO)->IsModelReady() && user(IDA)->IsModelReady(); });
  }

  // Plays the death notice and lets 1.5 seconds pass, so that the Revive screen and the text in
  // the rows have settled before a test looks at them.
  void fall(std::uint32_t uid) {
    push(CPacket_DIE_NOTIFY{.m_UserUID = uid});
    wait(1500);
  }

  using Lines = std::map<std::uint32_t, std::string>;
  // Sends a chat message whose text is "Situation," and the number, waits 700 ms and returns the
  // bubbles of all speakers, not just this one. Comparing with a map of one entry therefore also
  // proves that nobody else speaks.
  Lines linesAfter(std::uint32_t speaker, int situation) {
    push(CPacket_CHAT_MESSAGE_RES{0, speaker, "$COMMANDER$", "Situation," + std::to_string(situation)});
    wait(700);
    return speechBubbles();
  }

  // Goes through the children of the Skill screen; the cast yields null for those that are no
  // button group, and they are skipped. Without a row for the user the result is empty, which
  // fails a comparison instead of crashing. The screen itself must exist, as its pointer is
  // followed unchecked.
  static std::string hitPointsIn(std::uint32_t user) {
    for (const auto& child : kv_UIMgr::INST->ckey_find<SkillUI>(UIFileCID::Skill)->Children())
      if (auto* const row = dynamic_cast<SkillButtonGroup*>(child.get()); row && row->ownerId() == user)
        return row->FindCustomId_Safety<kv_TextLabel>("label_hp").text();
    return "";
  }

  // The partners that the player asked to hand over to, in the order of the requests.
  std::vector<std::uint32_t> asked;
  // Calls for help are counted, while of the reasons for retiring only the last is kept; 0 means
  // that no such request was seen.
  int signs = 0, reason = 0;
};

// Goes through four hand-overs in a row: one of another member, a refused one, an accepted one,
// and the way back after the partner's fall. Each part starts from the state that the one before
// has left.
TEST_F(PartyNotices, UsersComeWithNumbersAndTakeTurnsWithTheirPartners) {
  // BO has 1 and IDA 3, because the player stands between them as number 2.
  EXPECT_EQ(user(BO)->GetHeadNumObj().number(), 1);
  EXPECT_EQ(user(IDA)->GetHeadNumObj().number(), 3);
  push(partnerOf(BO, BOS_PARTNER));
  // IDA's partner has the UID 0, so only the two other partners are waited for below.
  push(partnerOf(IDA, 0));
  push(partnerOf(playerId(), OWN_PARTNER));
  until([] { return user(OWN_PARTNER)->IsModelReady() && user(BOS_PARTNER)->IsModelReady(); });
  EXPECT_TRUE(player().Visible() && user(BO)->Visible() && user(IDA)->Visible());
  // Partners exist from their notice on but stay hidden until a hand-over shows them.
  EXPECT_FALSE(user(OWN_PARTNER)->Visible() || user(BOS_PARTNER)->Visible());
  wait(500);
  picture("party");

  // Another member's hand-over is a pair of notices, one to hide and one to show, and needs no
  // request from this client.
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BO});
  push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BOS_PARTNER});
  EXPECT_TRUE(user(BOS_PARTNER)->Visible() && !user(BO)->Visible());

  player().RequestTag();
  EXPECT_EQ(asked, std::vector{OWN_PARTNER});
  // A refusal must leave the turn where it was: the player stays visible and in charge, and the
  // partner gets nothing.
  push(CPacket_SWITCH_PARTNER_SHOW_RES{.m_sErrorCode = -1});
  EXPECT_TRUE(player().Visible() && player().IsMyTurn() && !user(OWN_PARTNER)->IsMyTurn());
  player().RequestTag();
  // The notice to show the partner comes before the answer to the request, and the turn is checked
  // only when both are in.
  push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{OWN_PARTNER});
  push(CPacket_SWITCH_PARTNER_SHOW_RES{});
  EXPECT_TRUE(user(OWN_PARTNER)->Visible() && !player().Visible() && user(OWN_PARTNER)->IsMyTurn());
  wait(500);
  picture("partners");

  // Emptied here so that the check further down proves that the way back to the player is the
  // server's doing, without another request from the client.
  asked.clear();
  fall(OWN_PARTNER);
  // One of the pair still stands, so the fall of the partner alone must not open the Revive
  // screen.
  EXPECT_FALSE(isOpen(UIFileCID::Revive));
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{OWN_PARTNER});
  push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{playerId()});
  EXPECT_TRUE(player().Visible() && player().IsMyTurn() && !user(OWN_PARTNER)->Visible());
  EXPECT_TRUE(asked.empty());
  wait(500);
  picture("back for the fallen partner");
}

// A line belongs to one UID, not to a kind of monster, and a monster that is announced anew after
// the stage's bubble data was deleted must get its lines back.
TEST_F(PartyNotices, OfAPackTheOneThatCriesIsHeardAlsoBehindAPortal) {
  constexpr std::uint32_t FIRST = 51, SECOND = 52;
  const int cry = ActSituationCID::names().value("battle_cry");
  kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();
  // The wolves stand at the player's x plus 4 times their UID, so 51 is 204 away and 52 is 208.
  // The second call uses the same UIDs again.
  const auto announcePack = [&] {
    for (const std::uint32_t uid : {FIRST, SECOND})
      push(CPacket_MONSTER_NOTIFY{{{.m_cid = MonsterCID::names().value("wolf"),
                                    .m_uid = uid,
                                    .m_nMaxHp = 10,
                                    .m_nHp = 10,
                                    .m_vPos = {player().CurPos().x + 4.0 * uid, player().CurPos().y}}}});
  };
  announcePack();
  const auto isThere = [&](std::uint32_t uid) { return Net_CoreEntity::GetInRunning(uid)->IsModelReady(); };
  until([&] { return isThere(FIRST) && isThere(SECOND); });
  wait(200);
  // Both wolves are of one kind and stand side by side, yet the map may hold the first alone.
  EXPECT_EQ(linesAfter(FIRST, cry), (Lines{{FIRST, "Awoo!"}}));
  picture("cry");
  // Without its data the second wolf has nothing to say. The expected map is empty, so the first
  // wolf's bubble must be gone as well.
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(scene());
  EXPECT_EQ(linesAfter(SECOND, cry), Lines{});
  announcePack();
  EXPECT_EQ(linesAfter(SECOND, cry), (Lines{{SECOND, "Awoo!"}}));
}

// The speaker is the partner's own UID, not BO's, and the bubble must be found under that same
// UID.
TEST_F(PartyNotices, PartnersSpeakAsTheFellowsThatTheyAre) {
  kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();
  push(partnerOf(BO, BOS_PARTNER));
  push(partnerOf(playerId(), OWN_PARTNER));
  // BO makes way first, so the partner is the visible one of the two when it speaks.
  push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{BO});
  push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{BOS_PARTNER});
  until([] { return user(BOS_PARTNER)->IsModelReady() && user(OWN_PARTNER)->IsModelReady(); });
  wait(200);
  EXPECT_EQ(linesAfter(BOS_PARTNER, 38), (Lines{{BOS_PARTNER, "Good day!"}}));
  picture("good day");
}

// The dragon comes first here and the partner second. The partner may add its dimmed switch to the
// row, but none of its own buttons.
TEST_F(PartyNotices, ADragonWhosePartnerComesKeepsItsOwnButtonsAlone) {
  push(CPacket_DRAGON_FORM_NOTIFY{playerId(), DragonFormCID::names().value("ashwing_2"), 60});
  // Each row in this text ends with a space, so "dragon " means the dragon's buttons and nothing
  // else. The partner must not be announced before that, or the order under test would be another.
  until([&] { return rowsOfPlayer() == "dragon "; });
  push(partnerOf(playerId(), OWN_PARTNER));
  until([] { return user(OWN_PARTNER)->IsModelReady(); });
  until([] { return kv_Vars::ViewUI; });  // after its cast
  wait(300);
  picture("dragon");
  EXPECT_EQ(rowsOfPlayer(), "dragon dim switch ");
}

// The fellow's level is read in three places: the model's list, the model's partner data and the
// storage for switching. One reward notice has to reach them all.
TEST_F(PartyNotices, AWonMissionRaisesThePartnerThatTheScreensShow) {
  // This is a reference into the model's list, so the check below reads the live entry. The list
  // must hold at least one fellow.
  const CFellowData& fellow = kv_UserDB::FellowModel().FellowInfos().begin()->second;
  const CPartnerData chosen{.m_UserUID = playerId(), .m_PartnerUID = OWN_PARTNER, .m_PartnerData = fellow};
  auto& partners = kv_SwitchingFellowStatStorage::INST();
  partners.Store(playerId(), &chosen, true);
  // The 77 is the new level that all three places must show afterwards.
  push(CPacket_FELLOW_REWARD_NOTIFY{.m_FellowRewardDataVec = {{fellow.m_FellowUID, 77, 5}}});
  EXPECT_EQ(fellow.m_sLevel, 77);
  EXPECT_EQ(kv_UserDB::FellowModel().GetPartnerData()->m_PartnerData.m_sLevel, 77);
  EXPECT_EQ(partners.GetPartnerData(playerId(), true)->m_PartnerData.m_sLevel, 77);
}

// BO goes while the mission runs and IDA after it has ended; both must be remembered as
// disconnected.
TEST_F(PartyNotices, WhoeverLeavesIsRememberedAlsoWhenNobodySaysSo) {
  push(partnerOf(BO, BOS_PARTNER));
  scene().party().removeUser(BO);
  scene().OnMissionEnd(true);
  scene().party().removeUser(IDA);
  wait(2000);
  EXPECT_TRUE(scene().party().IsDisconnectUser(BO) && scene().party().IsDisconnectUser(IDA));
  // Only BO is removed by name, but his partner's actor must be gone too.
  EXPECT_FALSE(user(BO) || user(BOS_PARTNER) || user(IDA));
}

// Follows one fall from the call for help over the question about leaving to the portal that
// raises the player. The steps build on each other, so their order matters.
TEST_F(PartyNotices, TheFallenAskForHelpOrRetire) {
  fall(playerId());
  ASSERT_TRUE(isOpen(UIFileCID::Revive));
  // The number fits between BO's 1 and IDA's 3.
  EXPECT_EQ(text(UIFileCID::Revive, "label_char_number"), "2P");
  picture("fallen");
  fall(IDA);  // the player sees that too
  EXPECT_EQ(hitPointsIn(IDA), "Cannot fight");
  // Each tap sends a request of its own; the second is not swallowed.
  tap("Ask for help");
  tap("Ask for help");
  EXPECT_EQ(signs, 2);
  tap("Give up");
  wait(300);
  picture("question");
  tap("Stay");
  // The question has to be gone before the next tap, which opens it afresh.
  until([&] { return !sees("Stay"); });
  tap("Give up");
  tap("Leave");
  until([&] { return !sees("Leave"); });
  // Only the request is checked. No answer to it is pushed, so the Revive screen stays and "Give
  // up" can be tapped once more.
  EXPECT_EQ(reason, 3);
  tap("Give up");
  // The question is open again at this point, and the notice must close it together with the
  // Revive screen beneath.
  push(CPacket_RESURRECTION_SIGN_NOTIFY{.m_UserUID = playerId(), .m_sStatus = 1});
  wait(500);
  EXPECT_FALSE(isOpen(UIFileCID::Revive) || sees("Leave"));

  fall(BO);
  picture("two_fallen");
  const int GO = CPacket_MISSION_PORTAL_PREPARE_RES::GO;
  // No notice has raised the player so far; going on to sector 1 does it.
  push(CPacket_MISSION_PORTAL_PREPARE_RES{.m_sStatus = GO, .m_sZoneSectorIdx = 1});
  EXPECT_TRUE(player().IsAlive());
}

TEST_F(PartyNotices, NobodyIsAskedToGiveUpWhatTheOthersHaveWon) {
  fall(playerId());
  tap("Give up");
  // Waits until the question is really there, since otherwise the last check would pass without
  // proving anything.
  until([&] { return sees("Leave"); });
  scene().OnMissionEnd(true);
  wait(500);
  EXPECT_FALSE(isOpen(UIFileCID::Revive) || sees("Leave"));
}

// Three things are under way when the mission is won: the pause screen, its question and the
// countdown of the portal. None of them may outlast the success.
TEST_F(PartyNotices, PauseAndCountdownEndWithTheMission) {
  kv_DefClientPacket::INST().onSend<CPacket_FINISH_MISSION_V3_REQ>([](auto&) { return false; });
  // Going back opens the pause screen, whose stop button then brings up the question with "OK".
  back();
  tap(UIFileCID::MissionBrief, "btn_stop_mission");
  until([&] { return sees("OK"); });
  scene().portals().startCountdown();
  push(CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Success});
  wait(1500);
  EXPECT_FALSE(isOpen(UIFileCID::MissionBrief) || sees("OK") || sees("The way opens in 5"));
  // After the success, going back must not open the pause screen again, and a late answer to a
  // retirement must not bring up the defeat.
  back();
  push(CPacket_MISSION_RETIRE_RES{});  // who gave up just before it was won
  wait(500);
  EXPECT_FALSE(isOpen(UIFileCID::MissionBrief) || isOpen(UIFileCID::MissionResult_Lose));
}

// Once the defeat is on the screen, the dragon, the portal and the success of the others must pass
// this player by.
TEST_F(PartyNotices, WhoeverGivesUpIsOutOfWhatTheOthersGoOnWith) {
  fall(playerId());
  tap("Give up");
  tap("Leave");
  push(CPacket_MISSION_RETIRE_RES{});
  until([&] { return isOpen(UIFileCID::MissionResult_Lose); });
  EXPECT_FALSE(isOpen(UIFileCID::Revive));
  push(CPacket_SUMMON_DRAGON_NOTIFY{.m_sStatus = 2});
  push(CPacket_MISSION_PORTAL_PREPARE_RES{.m_sStatus = CPacket_MISSION_PORTAL_PREPARE_RES::GO, .m_sZoneSectorIdx = 1});
  push(CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Success});
  wait(1500);
  EXPECT_TRUE(isOpen(UIFileCID::MissionResult_Lose) && kv_Vars::ViewUI);
  // The portal notice named sector 1, so a 0 here shows that the player was not taken along.
  EXPECT_EQ(scene().DoingSectorIndex(), 0);
}

TEST_F(PartyNotices, WhoeverBrushesAPortalTellsSoOnceTheServerHasNotedTheStay) {
  using Prepared = CPacket_MISSION_PORTAL_PREPARE_RES;
  // Collects the reports in order, "on " for stepping into the portal and "off " for stepping out,
  // so one comparison covers both their number and their sequence.
  std::string told;
  kv_DefClientPacket::INST().onSend<CPacket_MISSION_PORTAL_PREPARE_REQ>(
      [&](auto& stay) { return told += stay.m_bbOnStayed ? "on " : "off ", false; });
  push(CPacket_MISSION_EVENT_NOTIFY{.m_seventType = MissionNotifyType::PortalActivated});
  // Both places are noted before the player moves. The portal exists only after the activation
  // above, and its pointer is followed unchecked.
  const kv_Vector3D start = player().CurPos(), portal = PortalManager::GetMultiPortal()->CurPos();
  // Time has to pass after each move, so that the contact with the portal is noticed before the
  // next one.
  const auto stand = [&](const kv_Vector3D& place) { player().ResetPos(place), wait(100); };
  stand(portal);
  stand(start);
  // The player has already left again, but "off " is held back while the server has not yet noted
  // the stay.
  EXPECT_EQ(told, "on ");
  // This answer releases the report that was waiting.
  push(Prepared{.m_sStatus = Prepared::STAY_NOTED});
  EXPECT_EQ(told, "on off ");
  push(Prepared{.m_sStatus = Prepared::LEFT});
  stand(portal);
  // The player still stands in the portal, so the answer has nothing to release and the text grows
  // by a single "on ".
  push(Prepared{.m_sStatus = Prepared::STAY_NOTED});
  EXPECT_EQ(told, "on off on ");
}

// The vote of BO arrives before the player's own results and that of IDA after them. Both must
// show once the screen for going on opens.
TEST_F(PartyNotices, ACompanionMayWantMoreBeforeThePlayersOwnResults) {
  kv_DefClientPacket::INST().onSend<CPacket_FINISH_MISSION_V3_REQ>([](auto&) { return false; });
  push(CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Success});
  push(CPacket_MISSION_CONSECUTIVE_NOTIFY{.m_UserUID = BO, .m_bAccept = true});
  push(CPacket_FINISH_MISSION_V3_RES{});
  push(CPacket_MISSION_CONSECUTIVE_NOTIFY{.m_UserUID = IDA, .m_bAccept = true});
  Step_MissionResult_Success::onStack()->Show_Multi_ContinueMission();
  until([&] { return isOpen(UIFileCID::ResultContinue); });
  wait(300);
  picture("vote");
  // One mark for each companion; the name is added to the message so that a failure tells which is
  // missing.
  for (const char* const mark : {"ID_Check_1", "ID_Check_2"})
    EXPECT_TRUE(sees(UIFileCID::ResultContinue, mark)) << mark;
}

// The portal's move has 300 ms to begin before the success overtakes it. Three seconds later the
// sector must be unchanged, with no loading bar and no locked input left over.
TEST_F(PartyNotices, NobodyIsTakenToTheNextSectorOfAMissionThatHasEnded) {
  kv_DefClientPacket::INST().onSend<CPacket_FINISH_MISSION_V3_REQ>([](auto&) { return false; });
  push(CPacket_MISSION_PORTAL_PREPARE_RES{.m_sStatus = CPacket_MISSION_PORTAL_PREPARE_RES::GO, .m_sZoneSectorIdx = 1});
  wait(300);
  push(CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Success});
  wait(3000);
  EXPECT_EQ(scene().DoingSectorIndex(), 0);
  EXPECT_FALSE(qd_LoadingBarHelper::NowLoading() || client().IsLock_Input());
}

TEST_F(PartyNotices, ADefeatClosesTheChat) {
  // Puts the chat into its message mode first, so that the defeat has a window to close.
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
  push(CPacket_MISSION_STATE_NOTIFY{.m_scurrentState = MissionStateType::Fail});
  until([&] { return isOpen(UIFileCID::MissionResult_Lose); });
  EXPECT_FALSE(isOpen(UIFileCID::ChattingMain));
}

TEST_F(PartyNotices, AMissionThatIsAnnouncedTwiceHasItsBrief) {
  // The two notices follow each other without a wait; the second must not keep the brief from
  // opening.
  for (int twice = 0; twice < 2; ++twice)
    server.push("ann", CPacket_MISSION_EVENT_NOTIFY{.m_seventType = MissionNotifyType::Begin});
  until([&] { return isOpen(UIFileCID::MissionBrief); });
}

TEST_F(PartyNotices, APartysPortalOpensWithItsOwnAnimation) {
  EXPECT_FALSE(PortalManager::GetMultiPortal());
  push(CPacket_MISSION_EVENT_NOTIFY{.m_seventType = MissionNotifyType::PortalActivated});
  const kv_Portal* const portal = PortalManager::GetMultiPortal();
  ASSERT_TRUE(portal);
  // The portal counts as opening when it plays the ABNORMAL animation with index 0.
  until([&] { return portal->GetCurAnimationType() == kv_FsmType::MakeAnimationType(kv_FsmType::ABNORMAL, 0); });
  // Puts the player 200 to the side of the portal, so that both are in the picture without
  // touching.
  player().ResetPosFromPoint({portal->CurPos().x - 200, portal->CurPos().y});
  wait(1500);
  picture("open");
  // Takes the portal away, so the pointer from above must not be used from here on.
  push(CPacket_MISSION_EVENT_NOTIFY{.m_seventType = MissionNotifyType::PortalDeactivate});
  EXPECT_FALSE(PortalManager::GetMultiPortal());
}

// The server has the player there until the mission is loaded.
TEST(PartyOnItsWay, LeavesThoseBehindWhoComeToTheCity) {
  PartyStage stage;
  // BO is the only other user set in the party. The notices below come during loading for BO and
  // CY alike, and just the member may get an actor.
  qd_LoadingBarHelper::StartLoading([&] {
    enterMultiMission(stage.mission(),
                      [&](MissionParty& party) { party.SetOtherUser(stage.BO, 1, stage.dataOf(stage.BO), 0); });
  });
  stage.until([&] { return stage.starts > 0; });
  for (const std::uint32_t uid : {stage.BO, stage.CY}) stage.push(stage.userNotice(uid, 60));
  EXPECT_TRUE(stage.user(stage.BO));
  EXPECT_FALSE(stage.user(stage.CY));
}

// The same notices are told twice, first with no mission running and then in a single one. Neither
// time may they create users, partners or records of them.
TEST(PartyNoticesElsewhere, ChangeNothing) {
  OnlineRobot robot;
  const CPartnerData partner{.m_UserUID = PartyStage::playerId(), .m_PartnerUID = PartyStage::OWN_PARTNER};
  const auto tellAll = [&] {
    robot.push(CPacket_USER_NOTIFY{{.m_ActorBasicInfo = {.m_uid = PartyStage::BO}}});
    robot.push(CPacket_PARTNER_NOTIFY{partner});
    robot.push(CPacket_SWITCH_PARTNER_HIDE_NOTIFY{PartyStage::BO});
    robot.push(CPacket_SWITCH_PARTNER_SHOW_NOTIFY{partner.m_PartnerUID});
    robot.push(CPacket_SWITCH_PARTNER_SHOW_RES{});
    robot.push(CPacket_DIE_NOTIFY{.m_UserUID = PartyStage::BO});
    robot.push(CPacket_WAITINGROOM_USER_EXIT_NOTIFY{PartyStage::BO});
    robot.push(CPacket_MISSION_READY_CHECK_NOTIFY{});
    robot.push(CPacket_MISSION_CONSECUTIVE_NOTIFY{.m_UserUID = PartyStage::BO, .m_bClosed = true});
  };
  // Nothing is compared after this first round; it has to pass without a crash.
  tellAll();
  const auto single = kv_Make<Step_MissionPlay>();
  ASSERT_TRUE(single->CreateFromMission(MissionCID::names().value("forest_01")));
  // Takes the request to create the mission, as no server answers it here.
  kv_DefClientPacket::INST().onSend<CPacket_CREATE_MISSION_SINGLE_REQ>([](auto&) { return false; });
  robot.client().EnterRunning(single);
  tellAll();
  EXPECT_FALSE(PartyStage::user(PartyStage::BO) || single->player()->GetPartner());
  EXPECT_FALSE(single->party().IsDisconnectUser(PartyStage::BO));
  // The storage outlives a mission step, so it is asked separately whether a partner was left in
  // it.
  EXPECT_FALSE(kv_SwitchingFellowStatStorage::INST().GetPartnerData(partner.m_UserUID, false));
}

}  // namespace
