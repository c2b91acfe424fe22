/*
 * Brings a single or a multiplayer answer into one packet and runs on two flags. While
 * m_bSuccesView is set, scheduled steps pose the party and open the banner, which a tap, the back
 * key or InUpdate ends. endBanner then sets m_bMoveDef, fills the pages from the packet and opens
 * the first; confirming a page leads to the next, up to the item page or the exit. OnEntering has
 * to wake the screens beforehand, since a page that is not found is skipped or ends the chain.
 */
#include "game/results/step_mission_result_success.h"

#include "base/events/event_schedule.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "game/actors/players/remote_pos_sync.h"
#include "game/actors/players/tag_team.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/step_mission_play.h"
#include "game/chat/chat_manager.h"
#include "game/mail/gift_box_helper.h"
#include "game/menu/hud_manager.h"
#include "game/results/continue_vote.h"
#include "game/results/pages/result_pages.h"
#include "game/results/victory_banner.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "sound/bgm_player.h"
#include "sound/sound_manager.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/world.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr double POSE_AFTER = 0.1, BANNER_AFTER = 2;  // seconds from the answer
constexpr int BANNER_ENDS_MS = 8000;

// OnEntering wakes these and OnLeaving puts the same ones to sleep. Both friend pages are listed,
// since only the answer tells which of them will be used.
constexpr UIFileCID SCREENS[] = {UIFileCID::MissionResult_Win,          UIFileCID::RewardResult_Exp,
                                 UIFileCID::RewardResult_Item,          UIFileCID::RewardResult_Money,
                                 UIFileCID::RewardResult_Friend_Single, UIFileCID::RewardResult_Friend_Multi};

// It keeps the player's energy up to date, unseen.
void keepEnergyGauge(Step_MissionResult_Success* owner) {
  kv_UIMgr::INST->ckey_active<EnergyGage_UI>(UIFileCID::EnergyGauge, owner, [](EnergyGage_UI& gauge) {
    gauge.SetVisible_NoAnim(false);
    if (!gauge.IsFirstSendInfo()) gauge.SendDemandGageInfo();
  });
}

// False for one who is still busy, and will stand soon.
bool cheer(kv_IEntity* entity) {
  constexpr std::uint32_t pose = kv_FsmType::MakeAnimationType(kv_FsmType::ABNORMAL, 255);
  const auto* const member = dynamic_cast<kv_ITagTeam*>(entity);
  // A cast of null gives null, so an entity that is not found counts as done, like the dead or one
  // already posing. Otherwise Play_WinAni would keep asking for nothing.
  auto* const actor = dynamic_cast<kv_FsmEntity*>(entity);
  if (!actor || !actor->IsAlive() || (member && !member->IsMyTurn()) || actor->GetCurAnimationType() == pose)
    return true;
  fsm_CoreFsmMgr* const states = actor->FSM();
  // The pose is taken only out of an idle state. Anyone else is asked to become idle, and the
  // false makes Play_WinAni try again: one still busy at 0.1 s may pose at 0.2 s.
  if (states && !states->IsIn(kv_FsmType::IDLE) && !states->IsIn(kv_FsmType::IDLE_IN_BATTLE)) {
    states->TryChangeState(kv_FsmType::IDLE);
    return false;
  }
  actor->SetCurStateType(kv_FsmType::ABNORMAL, pose);
  actor->Reset_Animation(pose, 1, false);
  return true;
}

bool cheerAll() {
  if (!kv_RunningScene()) return true;
  bool areAll = cheer(kv_RunningScene()->Player());
  // The &= below calls cheer for each fellow, where && would stop at the first busy one.
  for (const auto& [fellow, entity] : kv_UserDB::FellowModel().PlayingUIDByFellowID())
    areAll &= cheer(kv_RunningScene()->EntityFactory()->Find(entity));
  return areAll;
}

// The first three of the formation that the player still has.
std::array<std::uint32_t, 3> livingFellows() {
  // Places not filled stay 0. Of a formation 11, 12, 13, 14 whose 12 is gone, the result is 11,
  // 13, 14; with only 11 left it is 11, 0, 0.
  std::array<std::uint32_t, 3> fellows{};
  kv_FellowModel& model = kv_UserDB::FellowModel();
  std::size_t count = 0;
  if (const kv_FellowModel::Formation* const formation = model.CurrentFormationInfo())
    for (const CFormationData& place : *formation)
      if (count < fellows.size() && model.GetFellowData(place.m_FellowUID)) fellows[count++] = place.m_FellowUID;
  return fellows;
}

// A page that is not there is passed over.
template <class Page, class Prepare>
void openPage(UIFileCID id, kv_Call<> next, Prepare prepare) {
  Page* const page = kv_AwakeScreen<Page>(id);
  // The next step runs at once, so the chain of results goes on.
  if (!page) return next();
  page->whenConfirmed(std::move(next));
  kv_UIMgr::INST->ckey_active(id, {page, [&](int, kv_CoreLayerUI*) { prepare(*page); }});
}

}  // namespace

Step_MissionResult_Success* Step_MissionResult_Success::onStack() {
  return kv_EngineINST ? kv_EngineINST->FindFromClass<Step_MissionResult_Success>() : nullptr;
}

Step_MissionResult_Success::Step_MissionResult_Success(int missionCid, int timeAtkGrade, std::uint32_t timeAtkSeconds)
    : m_missionCID(missionCid), m_timeAtkGrade(timeAtkGrade), m_timeAtkRecord(timeAtkSeconds) {}

// --- Coming and going ---

bool Step_MissionResult_Success::OnEntering() {
  if (!MissionEndLayer::OnEntering()) return false;
  for (const UIFileCID screen : SCREENS) kv_UIMgr::INST->ckey_force_awake_immediately(screen, nullptr, false, true);
  Step_BattleEffect::LeaveAll();
  kv_BGMSceneMgr::INST().Enter(this);
  keepEnergyGauge(this);
  return true;
}

void Step_MissionResult_Success::RegistCaching() {
  kv_SoundManager::INST->CacheFromKey(kv_ConstVars::MISSIONRESULT_SUCCESS_BGM_WIN);
  VictoryBanner::preload();
}

void Step_MissionResult_Success::OnLeaving() {
  if (auto* const page = kv_AwakeScreen<ExpResultPage>(UIFileCID::RewardResult_Exp)) page->StopLvUpSound();
  for (const UIFileCID screen : SCREENS) kv_UIMgr::INST->ckey_force_sleep(screen);
  OnLeavingBgmScene();
  kv_BGMSceneMgr::INST().Leave(this);
  // The friend page drops this data when it is confirmed, but the player may leave without getting
  // that far.
  kv_UserDB::FriendModel().RemoveActivateFriendSkillData();
  MissionEndLayer::OnLeaving();
}

void Step_MissionResult_Success::OnEnteringBgmScene() {
  kv_PlayerBgm& music = kv_PlayerBgm::INST();
  music.Play(music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_NEW, kv_PlayerBgm::DURATION_ENDLESS,
                                  kv_ConstVars::MISSIONRESULT_SUCCESS_BGM_WIN),
             true);
}

void Step_MissionResult_Success::OnLeavingBgmScene() { kv_PlayerBgm::INST().FadeOut(); }

void Step_MissionResult_Success::after(double seconds, void (Step_MissionResult_Success::*step)()) {
  kv_EventScheduleMgr::INST->RegistDuration(seconds, {this, [this, step] { (this->*step)(); }});
}

// --- The banner ---

void Step_MissionResult_Success::RecvMissionReward(const CPacket_FINISH_MISSION_SINGLE_RES& answer) {
  m_pkt = answer;
  m_bIsSingle = true;
  celebrate();
}

void Step_MissionResult_Success::RecvMissionReward(const CPacket_FINISH_MISSION_V3_RES& answer) {
  // Copies what the pages read into the single mission's type, so that the later steps need only
  // one; fields not named keep their defaults.
  m_pkt = {.m_RewardInfo = answer.m_RewardInfo,
           .m_RewardSlotInfoVec = answer.m_RewardSlotInfoVec,
           .m_ExtendRewardSlot1Vec = answer.m_ExtendRewardSlot1Vec,
           .m_ExtendRewardSlot2Vec = answer.m_ExtendRewardSlot2Vec,
           .m_nClearTimeSec = answer.m_nClearTimeSec};
  m_bIsSingle = false;
  celebrate();
}

void Step_MissionResult_Success::celebrate() {
  EntityHelper::StopAllRemotePosSync();
  after(POSE_AFTER, &Step_MissionResult_Success::Play_WinAni);
  after(BANNER_AFTER, &Step_MissionResult_Success::Play_WinnerLog);
  // Holds milliseconds despite its name, as InUpdate compares the difference with BANNER_ENDS_MS.
  // It starts with the answer, so a banner opened at 2 s has about 6 s until it ends by itself.
  m_secViewStart = qd_TimeHelper::GetTickCount();
  m_bSuccesView = true;
}

void Step_MissionResult_Success::Play_WinAni() {
  // A repeat passes over those already posing, and the flag stops the repeats once the banner has
  // ended.
  if (!cheerAll() && m_bSuccesView) after(POSE_AFTER, &Step_MissionResult_Success::Play_WinAni);
}

void Step_MissionResult_Success::Play_WinnerLog() {
  if (!m_bSuccesView) return;  // a frame of many seconds has ended it before it began
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  VictoryBanner::open(m_missionCID, m_timeAtkGrade, m_timeAtkRecord);
  m_isBannerOpen = true;
  // Until this lock has run out acceptsTap stays false, and only the time limit can end the
  // banner.
  m_bannerLock.lock(kv_ConstVars::MISSIONRESULT_SUCCESS_TIME_WAIT);
}

void Step_MissionResult_Success::InUpdate(double) {
  // The limit counts from the answer and does not ask for an open banner, so the pages come even
  // if the banner could not be shown.
  if (m_bSuccesView && qd_TimeHelper::GetTickCount() - m_secViewStart >= BANNER_ENDS_MS) endBanner();
}

bool Step_MissionResult_Success::acceptsTap() const {
  return m_bSuccesView && m_isBannerOpen && !m_bannerLock.isLock();
}

int Step_MissionResult_Success::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) {
  // With m_bMoveDef set, or under a covering screen, the key is passed on. Before that the back
  // key is swallowed even when it comes too early to end the banner.
  if (m_bMoveDef || kv_UIMgr::INST->isCovered() || !keyboard.IsKeyUpOnce(kv_BackKey::KEY))
    return kv_ReturnCodeType::S_OK_CONTINUE;
  if (acceptsTap()) endBanner();
  return kv_ReturnCodeType::S_OK_BREAK;
}

int Step_MissionResult_Success::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  if (m_bMoveDef || kv_UIMgr::INST->isCovered()) return kv_ReturnCodeType::S_OK_CONTINUE;
  if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON) && acceptsTap()) endBanner();
  return kv_ReturnCodeType::S_OK_BREAK;
}

void Step_MissionResult_Success::endBanner() {
  // Cleared first, as it is the guard: with it off, neither InUpdate nor acceptsTap can end the
  // banner again, and a late Play_WinnerLog does nothing.
  m_bSuccesView = false;
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MissionResult_Win);
  if (auto* const page = kv_AwakeScreen<ExpResultPage>(UIFileCID::RewardResult_Exp)) {
    const auto [first, second, third] = livingFellows();
    page->BackupBeforeStat(first, second, third);
  }
  m_bMoveDef = true;
  RecvMissionRewardCommon();
}

// --- The pages ---

void Step_MissionResult_Success::RecvMissionRewardCommon() {
  const CMissionRewardData& reward = m_pkt.m_RewardInfo;
  const MissionRewardSlots& base = m_pkt.m_RewardSlotInfoVec;
  // The pages are filled before the first one opens, so later steps only show them. With 120
  // experience and 50 money the order is experience, money, friends if there are helpers, then
  // items; without experience it begins at money.
  if (auto* const page = kv_AwakeScreen<ExpResultPage>(UIFileCID::RewardResult_Exp))
    page->RecvMissionExp(reward.m_nExp, reward.m_nBonusExp, reward.m_nClassExp, reward.m_nClassBonusExp);
  if (auto* const page = kv_AwakeScreen<MoneyResultPage>(UIFileCID::RewardResult_Money)) {
    page->RecvMissionRewardMoney(reward.m_nBrem, reward.m_nBonusBrem, reward.m_sBremRewardType);
    page->SetSpecialItemData(base);
  }
  if (auto* const page = kv_AwakeScreen<FriendResultPage>(friendPage()))
    page->RecvMissionRewardPoint(m_missionCID, m_bIsSingle, reward.m_sFriendPoint);
  if (auto* const page = kv_AwakeScreen<ItemResultPage>(UIFileCID::RewardResult_Item))
    page->RecvMissionRewardItem(m_missionCID, m_timeAtkGrade, int(m_timeAtkRecord), base, m_pkt.m_ExtendRewardSlot1Vec,
                                m_pkt.m_ExtendRewardSlot2Vec);
  if (reward.m_nExp > 0) Show_RewardExpWnd();
  else Show_RewardMoney();
}

void Step_MissionResult_Success::Show_RewardExpWnd() {
  // Without money the chain ends here and the mission is left.
  const auto next = [this] { m_pkt.m_RewardInfo.m_nBrem > 0 ? Show_RewardMoney() : exit(); };
  openPage<ExpResultPage>(UIFileCID::RewardResult_Exp, {this, next}, [](ExpResultPage& page) {
    if (Step_MissionPlay* const mission = Step_MissionPlay::running()) mission->_readyToSuccessStepResult();
    page.ShowUI(true);
  });
}

void Step_MissionResult_Success::Show_RewardMoney() {
  // The helpers are looked up when the money page is confirmed, so a party member who has left by
  // then no longer counts.
  const auto next = [this] { hasHelpers() ? Show_RewardFriend() : Show_RewardItem(); };
  openPage<MoneyResultPage>(UIFileCID::RewardResult_Money, {this, next},
                            [](MoneyResultPage& page) { page.StartUIPhase(true); });
}

// The friend who lent a skill, or whoever of the other users is still there.
bool Step_MissionResult_Success::hasHelpers() const {
  if (m_bIsSingle) return kv_UserDB::FriendModel().GetActiveFriendSkillData();
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && !mission->party().presentUsers().empty();
}

int Step_MissionResult_Success::friendPage() const {
  return m_bIsSingle ? UIFileCID::RewardResult_Friend_Single : UIFileCID::RewardResult_Friend_Multi;
}

void Step_MissionResult_Success::Show_RewardFriend() {
  const auto next = [this] {
    // Dropped only now, since hasHelpers has to find it to choose this page.
    kv_UserDB::FriendModel().RemoveActivateFriendSkillData();
    Show_RewardItem();
  };
  openPage<FriendResultPage>(friendPage(), {this, next}, [](FriendResultPage&) {});
}

void Step_MissionResult_Success::Show_RewardItem() {
  // Without the page nothing could be confirmed, so the mission is left at once. Otherwise the
  // chain stops here, and the item page goes on with Show_Multi_ContinueMission.
  if (!kv_AwakeScreen<ItemResultPage>(UIFileCID::RewardResult_Item)) return exit();
  kv_UIMgr::INST->ckey_active(UIFileCID::RewardResult_Item);
  HudManager::INSTANCE().ActiveHUD(HUDCID::MissionResult);
  GiftBoxHelper::CheckBoxEmpty();
}

// --- The vote on another run ---

void Step_MissionResult_Success::BeforeDataSet(std::uint32_t userId, bool accept, bool cancel) {
  // The votes are kept with the party, not in this layer, so they can come before it exists.
  if (Step_MissionPlay* const mission = Step_MissionPlay::running())
    mission->party().earlyVotes.push_back({userId, accept, cancel});
}

void Step_MissionResult_Success::Show_Multi_ContinueMission(bool testDrive) {
  auto* const vote = m_bIsSingle ? nullptr : kv_WakeScreen<ContinueVoteReceiver>(UIFileCID::ResultContinue);
  if (!vote) return OnExitMission(std::uint32_t(m_missionCID), testDrive);
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission) return;
  vote->SetResultContinueInfo(m_missionCID, testDrive);
  // Hands the votes kept by BeforeDataSet to the screen as it opens, in the order they came.
  const auto repeatVotes = [=](int, kv_CoreLayerUI*) {
    for (const auto& early : mission->party().earlyVotes) vote->BeforeData(early.userId, early.accepts, early.leaves);
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::ResultContinue, {this, repeatVotes});
}
