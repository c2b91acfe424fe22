// Battles, alone and with others, and what they lead to.
#include "app/screen_tour/screen_tour.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/login/steps/step_expired_services.h"
#include "game/places/mission_requests.h"
#include "game/results/continue_vote.h"
#include "game/results/pages/result_pages.h"
#include "game/results/step_mission_result_fail.h"
#include "game/town/step_hometown.h"
#include "player/social/friend_model.h"
#include "support/journeys/mission_robot.h"
#include "support/stages/party_stage.h"
#include "vserver/virtual_server.h"

// Plays two missions alone and one in a party, and looks at what shows before, during and after
// the battle. Missions begin through enterMission(), which needs the home town to be running, so
// each run ends in awaitHome(). In the party run the test gives the server's answers itself.
// Screens that are hard to reach by play, such as the cut-in, the defeat or the vote to go on, are
// started directly on the running scene.
static constexpr int SWORDS = 9050;  // an effect

static Step_MissionPlay& mission() { return MissionRobot::scene(); }

void ScreenTour::enterMission(std::string_view name) {
  EXPECT_TRUE(Step_Hometown::running()->OnStartMission(MissionRobot::idOf(name)));
  // running() is asked first, because mission() needs a scene to ask for its state.
  until([] { return Step_MissionPlay::running() && mission().GetSceneState() == Step_MissionPlay::STATE_BEGUN; });
}

void ScreenTour::tourMission() {
  enterMission("forest_04");
  see(Id::MissionBrief);
  tap(Id::MissionBrief, "btn_confirm");
  see(Id::MissionStart);
  // The battle is looked at only after the start screen has gone, or it would lie over the HUD.
  until([&] { return MissionRobot::isPlayed() && !isOpen(Id::MissionStart); });

  auto& chain = *kv_WakeScreen<SkillChainReceiver>(Id::SkillConnect);
  chain.SetConnectCnt(12, 1), chain.SetBufValue("Attack +10 %");
  wait(300);
  const auto aim = [&] {  // at somebody who still stands
    kv_WakeScreen<TargetGaugeReceiver>(Id::MissionTargetingGuage)->AttachTarget(MissionRobot::nearestEnemy());
    return isOpen(Id::MissionTargetingGuage);
  };
  // The condition does work of its own: at each try it attaches the gauge to whoever is nearest
  // then, so an enemy that falls in the meantime is replaced by the next.
  until(aim);
  look("a battle", {Id::Skill, Id::MissionDoingInfo, Id::BattleMinimap, Id::MissionTimer, Id::SkillConnect,
                    Id::MissionTargetingGuage});
  MissionBrief_UI::ActiveMissionBrief(true), visit(Id::MissionBrief);

  // Darkness and effect are both prepared before the step enters the engine.
  const auto cutIn = kv_Make<Step_BattleEffect>();
  cutIn->PlayDarkness(&MissionRobot::player(), {}, 3000, 0.8);
  const auto& skill = *kv_DataFactory::Skill().Get(SkillCID::names().value("friend_skl_highguard01"));
  cutIn->PlayEffect(SWORDS, true, "Osric", skill.m_Text_Info.m_nName_TID, true);
  kv_EngineINST->Enter(cutIn);
  kv_CoreLayerUI& words = screen<kv_CoreLayerUI>(Id::SkillVoiceText);
  until([&] { return words.visible(); });  // the cut-in draws it itself
  wait(300);
  // This layer is waited for by its visibility and not by isOpen(), so look() gets no ids and the
  // screen is entered in m_seen by hand. Without that the final check would report it as unseen.
  look("SkillVoiceText", {});
  m_seen.insert(Id::SkillVoiceText);
  // The cut-in has to be over before the mission is cleared under it.
  until([&] { return !client().FindFromClass<Step_BattleEffect>(); });

  // The friend whose skill was used is set before the victory, since the pages after it include
  // one for that friend.
  kv_UserDB::FriendModel().SetFriendSkillUser("Osric");
  kv_UserDB::FriendModel().SetActivateFriendSkillData();
  vs_VirtualServer::INST().ForceClearMission();
  until([&] { return isOpen(Id::MissionResult_Win); });
  wait(2500);
  visit(Id::MissionResult_Win);
  // These pages come one after another, each after the tap that confirms the one before. The list
  // must keep the game's order, or the wait for a page runs out.
  for (const Id page :
       {Id::RewardResult_Exp, Id::RewardResult_Money, Id::RewardResult_Friend_Single, Id::RewardResult_Item}) {
    until([&] { return isOpen(page); });
    wait(4000);
    see(page);
    tap(page, MissionResultPage::CONFIRM);
  }
  awaitHome();

  enterMission("forest_01");
  until([&] { return isOpen(Id::MissionBrief); });
  tap(Id::MissionBrief, "btn_confirm");
  until([&] { return MissionRobot::isPlayed() && !isOpen(Id::MissionStart); });
  Step_MissionResult_Fail::begin(mission());
  see(Id::MissionResult_Lose);
  // The defeat closes by itself. What follows is looked at without an id, so just its buttons and
  // its picture are checked.
  until([&] { return !isOpen(Id::MissionResult_Lose); });
  wait(500);
  look("another try", {});
  kv_MissionHelper::Send_GotoHometown();
  awaitHome();
}

void ScreenTour::awaitHome() {
  // The town's step may already run while the loading bar still covers it, so both are asked.
  until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  wait(1000);
}

// The test is the server of the run.
void ScreenTour::tourPartyMission() {
  constexpr std::uint32_t BO = PartyStage::BO, IDA = PartyStage::IDA;
  // The request is answered with false here, and the test pushes the response itself once the
  // scene has begun.
  kv_DefClientPacket::INST().onSend<CPacket_MISSION_START_REQ>([](auto&) { return false; });
  const auto bringParty = [](MissionParty& party) {
    party.SetPlayerUserNumber(1);
    // The player has number 1, and the counter hands out the next ones: BO gets 2 and IDA gets 3.
    for (int number = 2; const std::uint32_t uid : {BO, IDA})
      party.SetOtherUser(uid, number++, PartyStage::dataOf(uid), 0);
  };
  qd_LoadingBarHelper::StartLoading([&] { enterMultiMission(PartyStage::mission(), bringParty); });
  until([] { return Step_MissionPlay::running() && mission().GetSceneState() == Step_MissionPlay::STATE_BEGUN; });
  server.push("ann", CPacket_MISSION_START_RES{});
  // The picture needs the player's model, which may be ready later than the scene.
  until([] { return !qd_LoadingBarHelper::NowLoading() && MissionRobot::player().IsModelReady(); });
  wait(1000);
  look("a party's battle", {Id::MissionLPBar});
  server.push("ann", CPacket_DIE_NOTIFY{.m_UserUID = PartyStage::playerId()});
  see(Id::Revive);
  kv_UIMgr::INST->ckey_deActive(Id::Revive);

  // The battle's own screens are closed first, so that the reward page and the vote are seen
  // without them.
  mission().closeBattleScreens();
  wake<FriendResultPage>(Id::RewardResult_Friend_Multi,
                         [](auto& page) { page.RecvMissionRewardPoint(PartyStage::mission(), false, 0); });
  see(Id::RewardResult_Friend_Multi);
  kv_UIMgr::INST->ckey_deActive(Id::RewardResult_Friend_Multi);
  kv_WakeScreen<ContinueVoteReceiver>(Id::ResultContinue)->SetResultContinueInfo(PartyStage::mission(), false);
  wake(Id::ResultContinue), see(Id::ResultContinue);
  kv_UIMgr::INST->ckey_deActive(Id::ResultContinue);
  kv_MissionHelper::Send_GotoHometown();
  awaitHome();
}

void ScreenTour::endOfService() {
  Step_ExpiredServices::Open(Step_ExpiredServices::EExpireService,
                             "The valley closes its gates. Thank you for all these years!", "https://example.com");
  // Nothing leaves this screen: it is the last part of the tour.
  see(Id::ExpiredServices);
}
