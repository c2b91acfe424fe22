/*
 * Carries a mission scene from loading through play to its end. OnEntering prepares screens,
 * effects and the target marker; OnLoadingComplete moves the state to STATE_BEGUN, and onStarted
 * moves it to STATE_PLAYING. In single play a virtual server runs the battle, and it waits for
 * both the opened run and the loaded sector; in multi mode the virtual server is left alone.
 * OnLeaving and dispose take down what was set up, and the mission model is told of each stage.
 */
#include "game/battle/step_mission_play.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "data/tables/world/mission_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/dragon/dragon_born.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/net_player.h"
#include "game/actors/props/instant_prop_factory.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "game/chat/chat_manager.h"
#include "game/menu/hud_manager.h"
#include "game/places/hud_handler.h"
#include "game/places/mission_requests.h"
#include "player/monitors.h"
#include "player/progress/mission_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "sound/ducking.h"
#include "ui/ui_mgr.h"
#include "vserver/virtual_server.h"
#include "world/entities/uid_range.h"
#include "world/maps/world.h"

// A mission's life. The rest is in mission/.

namespace {

constexpr int SITUATION_ENTERING = 20;  // of the speech bubbles

// Does nothing without a UI manager, so it can also be used while the program shuts down its
// screens; openScreens makes no such check and needs the manager to exist.
void closeScreens(std::initializer_list<UIFileCID> screens) {
  for (const UIFileCID screen : screens)
    if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_deActive(screen);
}

void openScreens(std::initializer_list<UIFileCID> screens) {
  for (const UIFileCID screen : screens) kv_UIMgr::INST->ckey_active(screen);
}

// Over the middle of that button, to which the limit points fly.
void aimAtTransformButton(ScreenCoordEntity& target, kv_CoreLayerUI& gauge, const kv_World* world) {
  // The layout is brought up to date first, since the position and size of the button are read
  // right after.
  gauge.ValidateNow();
  const kv_CoreControl* const button = gauge.FindCustomId("btn_transform");
  if (!button) return;
  // The middle is worked out in local coordinates and then converted: a button at (100, 40) that
  // measures 60 by 20 gives (130, 50).
  const auto middle =
      button->LocalToGlobal({button->local_x() + button->width() / 2.0, button->local_y() + button->height() / 2.0});
  if (middle) target.SetSceenPos(middle->x, middle->y, 0);
  if (world) target.UpdateScreenGeometry(*world);
}

}  // namespace

// Null while no scene runs or the running one is of another kind.
Step_MissionPlay* Step_MissionPlay::running() { return dynamic_cast<Step_MissionPlay*>(kv_RunningScene()); }

Step_MissionPlay::Step_MissionPlay() {
  // It hears the mission's first events before anybody opens it.
  if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::MissionBrief, nullptr, false, true);
  kv_UserDB::AddEventListener<&Step_MissionPlay::closeBattleScreens>(kv_EventType_Mission::SUCCESS_MISSION, this);
}

Step_MissionPlay::~Step_MissionPlay() = default;

void Step_MissionPlay::dispose() {
  if (kv_UIMgr::INST) kv_UIMgr::INST->ckey_force_sleep(UIFileCID::MissionBrief);
  UserSwitchingTable.clear();
  UserTransformedTable.clear();
  RequestedUID = 0;
  m_bMissionEnd = false;
  if (PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->endMission();
  // Clearing the pointer lets a second dispose pass over the marker.
  if (m_pTargetIndicator) {
    m_pTargetIndicator->setTeleport(false);
    m_pTargetIndicator->dispose();
    m_pTargetIndicator = nullptr;
  }
  m_party.dispose();
  m_revival.dispose();
  // The base comes last, after the parts that belong to this class have been let go.
  Step_CoreOnline::dispose();
}

// --- Building ---

bool Step_MissionPlay::CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport) {
  // Loading is announced before the base starts to build; OnLoadingComplete closes it with
  // EndMissionLoading and the same kind of `teleport` flag.
  kv_UserDB::MissionModel().BeginMissionLoading(teleport);
  return Step_CoreOnline::CreateWorldEx(sectorIndex, zone, teleport);
}

bool Step_MissionPlay::CreatePlayer(const kv_Vector3D& position) {
  if (!Step_CoreOnline::CreatePlayer(position)) return false;
  // The player exists only once the base has succeeded, so the listener cannot be added earlier.
  // OnLeaving removes it.
  m_player->addEventListener<&Step_MissionPlay::onSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION, this);
  return true;
}

bool Step_MissionPlay::OnEntering() {
  // If the base refuses, nothing below has been set up yet and there is nothing to take back.
  if (!Step_CoreOnline::OnEntering()) return false;
  IsLoadedByPortal = false;
  // Holds for the whole mission; OnLeaving sets the scale back to 1.
  qd_TimeHelper::SetTimeScale(kv_Vars::BattleSpeedRate);
  preload();
  m_pTargetIndicator =
      kv_Make<CursorEffect>(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT),
                            kv_ConstVars::MISSIONPLAY_EFFECT_CURSOR01, kv_ConstVars::MISSIONPLAY_EFFECT_CURSOR02);
  m_party.openSkillButtons();
  if (kv_Transformer_DragonBorn::IsDragonPossible(DoingMissionCID())) openFeverGauge();
  // Only single play asks for its run here. In multi mode the start is reported later, in
  // OnLoadingComplete.
  if (!GetMultiMode() && DoingMissionInfo()) kv_MissionHelper::Send_CreateMissionSingleReq(*DoingMissionInfo());

  qd_SpeechBubbleHelper::DispatchEventSpeechBubbleDrawSituation(*this, nullptr, SITUATION_ENTERING);
  closeScreens({UIFileCID::EnergyGauge});
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  kv_UserDB::AddEventListener<&Step_MissionPlay::onUserDisconnected>(kv_EventType_ActorMonitor::DISCONNECTED_USER_ACTOR,
                                                                     this);
  m_bMissionEnd = false;
  kv_UserDB::MissionModel().UpdateDoingState(MissionStateType::None);
  HudHandler::INSTANCE().listen();
  // Scenes of the prologue go without this HUD.
  if (!isBeginprologue) HudManager::INSTANCE().ActiveHUD(HUDCID::MissionPlay_Stage);
  openScreens(
      {UIFileCID::BattleMinimap, UIFileCID::SkillConnect, UIFileCID::MissionTimer, UIFileCID::MissionDoingInfo});
  return true;
}

void Step_MissionPlay::preload() {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->RegistCaching_FromScope(UIInstanceScope::MISSION);
  if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->RegistCaching();
  if (m_player) InstantPropFactory()->RegistCaching(*m_player);
  Step_BattleEffect::RegistCaching(nullptr);
}

void Step_MissionPlay::openFeverGauge() {
  kv_UIMgr::INST->ckey_active(UIFileCID::MissionLPBar, {this, [this](int, kv_CoreLayerUI* layer) {
                                                          auto* const gauge = dynamic_cast<FeverGaugeReceiver*>(layer);
                                                          // The layer is handed over as a general one; if it
                                                          // is not a fever gauge, nothing is set up.
                                                          if (!gauge) return;
                                                          gauge->InitInstantMgr(InstantEntityMgr(), World());
                                                          // The target has to lie over the button of this very
                                                          // layer, so it is placed when the layer is at hand.
                                                          aimAtTransformButton(*ScreenTargetEntity(), *layer,
                                                                               loadedWorld());
                                                          gauge->ViewRealDragonRune(GetMultiMode());
                                                          if (GetMultiMode() && m_player)
                                                            m_player->setDoSummonDragon(false);
                                                        }});
}

// --- Its start. The virtual server's world opens when both the real server has opened the run and the first sector has
// loaded. ---

void Step_MissionPlay::OnLoadingComplete(bool teleport) {
  Step_CoreOnline::OnLoadingComplete(teleport);
  // The base call may have ended this scene, and then nothing below may run.
  if (IsGone()) return;
  kv_MissionModel& model = kv_UserDB::MissionModel();
  // A teleport only changes the sector within a running mission, so it goes straight back to
  // STATE_PLAYING. A first load stops at STATE_BEGUN and waits for onStarted.
  if (teleport) {
    if (GetMultiMode() && PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->TeleportAllUserEntityPush();
    m_summon.reportScene();
    model.DispatchEventWith(kv_EventType_Mission::TELEPORT, DoingMissionCID(), DoingSectorIndex());
    SetSceneState(STATE_PLAYING);
  } else {
    model.DispatchEventWith(kv_EventType_Mission::BEGIN_MISSION, DoingMissionCID());
    SetSceneState(STATE_BEGUN);
    if (GetMultiMode()) kv_MissionHelper::Send_StartMission(std::uint32_t(DoingMissionCID()));
  }
  model.EndMissionLoading(teleport);
  m_portals.onSectorLoaded();
  m_player->OnLoadingScreenComplete();
  // One of the two places that try to open the virtual battle. It comes after the state has been
  // set, which beginVirtualBattle checks.
  if (!GetMultiMode() && !teleport) beginVirtualBattle();
}

bool Step_MissionPlay::onRunOpened() {
  // The exchange notes the opened run in both modes. A repeated answer finds the flag set and
  // returns true without creating a second mission on the virtual server.
  if (std::exchange(m_isRunOpen, true) || GetMultiMode()) return true;
  const kv_MissionExInfoType& mission = *DoingMissionInfo();
  vs_VirtualServer& server = vs_VirtualServer::INST();
  if (!server.CreateFromMission(std::uint32_t(DoingMissionCID()), server.NORMAL_REWARD_BOXES, server.BOSS_REWARD_BOXES,
                                mission.m_eDifficulty))
    return false;
  beginVirtualBattle();
  return true;
}

void Step_MissionPlay::beginVirtualBattle() {
  // Called from both sides, and only the later one gets through. If the sector loads first, the
  // state is STATE_BEGUN but the run is not open, so nothing happens until onRunOpened calls
  // again. If the run opens first, the state is still missing and OnLoadingComplete makes the call
  // that counts.
  if (m_isRunOpen && GetSceneState() == STATE_BEGUN) vs_VirtualServer::INST().Loaded_Event();
}

void Step_MissionPlay::onStarted() {
  if (!isRunOpen()) return;
  closeScreens({UIFileCID::MissionBrief});  // from which a party's run is asked for once more
  // A second start finds STATE_PLAYING and stops here, so it cannot begin the mission again or
  // clear its time log.
  if (GetSceneState() != STATE_BEGUN) return;
  kv_MissionModel& model = kv_UserDB::MissionModel();
  model.BeginMission(DoingMissionCID());
  model.ClearTimeLog();
  // Set before START_MISSION goes out, so its listeners already find the scene playing and the
  // model begun.
  SetSceneState(STATE_PLAYING);
  model.DispatchEventWith(kv_EventType_Mission::START_MISSION, DoingMissionCID());
  if (GetMultiMode()) return;
  // Only single play gets here; its timer is started before the battle itself.
  vs_VirtualServer::INST().MissionTimerStart();
  vs_VirtualServer::INST().Start();
}

void Step_MissionPlay::InUpdate(double elapsed) {
  Step_CoreOnline::InUpdate(elapsed);
  // The base update can end the scene, so this is asked again before the falls are shown.
  if (!IsGone()) m_revival.showFalls();
}

// --- Its users ---

kv_Ref<Net_CoreEntity> Step_MissionPlay::userOf(std::uint32_t id) const {
  // The local player is answered from the scene's own pointer, without a search in the running
  // scene.
  if (isPlayer(id)) return m_player.get();
  return Net_CoreEntity::GetInRunning(id);
}

bool Step_MissionPlay::isPlayer(std::uint32_t id) const { return m_player && m_player->ID() == id; }

void Step_MissionPlay::onUserDisconnected(std::uint32_t userId) {
  // A user is announced as a leaver only in multi mode, before the mission has ended and while no
  // portal is activated.
  if (GetMultiMode() && !m_bMissionEnd && !PortalActivated()) m_party.announceLeaver(userId);
}

// --- Its end ---

void Step_MissionPlay::OnMissionEnd(bool ended) {
  m_bMissionEnd = ended;
  m_revival.DoResurrect(false);
  // With false it only clears the end flag and passes false to DoResurrect; the countdown and the
  // screens stay as they are.
  if (!ended) return;
  callOffTeleport();
  m_portals.stopCountdown();
  // Else their questions lie over the results, where "give up" would lose them.
  m_revival.DeactiveRevive();
  closeScreens({UIFileCID::MissionBrief});
}

// Runs on SUCCESS_MISSION, for which the constructor registered it, so the battle's screens are
// gone as soon as success is reported.
void Step_MissionPlay::closeBattleScreens() {
  closeScreens({UIFileCID::MissionTimer, UIFileCID::SkillConnect, UIFileCID::BattleMinimap, UIFileCID::MissionLPBar,
                UIFileCID::Skill, UIFileCID::MissionDoingInfo, UIFileCID::MissionTargetingGuage,
                UIFileCID::MissionBrief});
  HudManager::INSTANCE().ClearHUD();
}

void Step_MissionPlay::SwitchStep_StepBattleDisplayEffect(const kv_Ref<Step_BattleEffect>& overlay) {
  // An overlay that is already on the stack is not entered a second time.
  if (overlay && !kv_EngineINST->IsExist(overlay.get())) kv_EngineINST->Enter(overlay);
}

void Step_MissionPlay::OnLeaving() {
  qd_TimeHelper::SetTimeScale(1);
  closeScreens({UIFileCID::MissionLPBar, UIFileCID::EnergyGauge});
  m_revival.DeactiveRevive();
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->DestoryForce();
  // The player can be missing, for example when the scene is left before one was created.
  if (m_player) {
    // Taken off before the base leaves, while the player is still at hand.
    m_player->removeEventListener<&Step_MissionPlay::onSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                         this);
    forgetPartnerSelection();
  }
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  Step_CoreOnline::OnLeaving();
  // This event goes out through the hometown model, while the other mission events here use the
  // mission model, so a listener for the end has to register there.
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Mission::END_MISSION, DoingMissionCID());
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(*this);
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  HudHandler::INSTANCE().leave();
  m_portals.stopCountdown();

  // The model ends the mission only after the END_MISSION event, so listeners to that event run
  // before it.
  kv_UserDB::MissionModel().EndMission(DoingMissionCID());
  // The counterpart of CreateFromMission in onRunOpened, which multi mode never reaches.
  if (!GetMultiMode()) vs_VirtualServer::INST().DestoryMission();
}
