/*
 * Builds, enters, runs and leaves the player's own town. SwitchStepToHometown puts build() behind
 * the loading screen, and build() either picks up a town that is already there or clears the old
 * place and enters a new one. OnEntering sets up screens, menu and requests, FUNC_Loaded places
 * people and props, and OnLoadingComplete does the work reserved until then. Each frame takes in
 * changes of the model before the world moves, and OnLeaving and dispose take down what was set
 * up.
 */
#include "game/town/step_hometown.h"

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/entities/local_player.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/home_player.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/chat/chat_manager.h"
#include "game/friends/friend_code_helper.h"
#include "game/items/crafting/store_craft_screen.h"
#include "game/login/invitation.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/party/classes/class_change_helper.h"
#include "game/places/hud_handler.h"
#include "game/places/running/scroll_mover.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/shop/ane_billing.h"
#include "game/shop/cash_shop_helper.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/town/entities/home_worker.h"
#include "game/town/entities/town_entities.h"
#include "game/town/place_change.h"
#include "game/town/town_arrival.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "objects/client_state.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "sound/ducking.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/map.h"

namespace {

// Into another player's room, for which the player has changed the server.
void acceptInvitation() {
  if (!EtcHelper::ReConnectInvite()) return;
  // Both build() and FUNC_Loaded come here; clearing the flag before the invitation is taken up
  // lets only the first of them act on it.
  EtcHelper::setReConnectInvite(false);
  EtcHelper::InviteMultiMission();
  EtcHelper::setInviteConnectLoginStep(false);
}

int& m_nCurHomeForgeBuildingLevelCID = kv_ClientState<int>();

}  // namespace

// --- Coming and going ---

Step_Hometown* Step_Hometown::running() { return dynamic_cast<Step_Hometown*>(kv_RunningScene()); }

int Step_Hometown::homeForgeLevelCID() { return m_nCurHomeForgeBuildingLevelCID; }
void Step_Hometown::setHomeForgeLevelCID(int cid) { m_nCurHomeForgeBuildingLevelCID = cid; }

std::vector<int>& Step_Hometown::ArrHomebuildingLevelCIDList() {
  static auto& list = kv_ClientState<std::vector<int>>();
  return list;
}

void Step_Hometown::SwitchStepToHometown(kv_Call<> onComplete) {
  CityArrival::end(false);
  changePlace([onComplete = std::move(onComplete)] { build(onComplete); });
  isBeginprologue = false;
}

void Step_Hometown::build(const kv_Call<>& onComplete) {
  // Three cases: a town still loading is left alone, a loaded one ends the loading screen and
  // catches up on waiting work, and without one a new town is made. onComplete is called in the
  // last case alone.
  if (const auto* const present = kv_EngineINST->FindFromClass<Step_Hometown>()) {
    if (!present->m_isLoaded) return;  // it will go on by itself
    qd_LoadingBarHelper::EndLoading();
    acceptInvitation();  // it came here, before the change of server
    return doReservedWork();
  }
  leavePlace();

  const auto town = kv_Make<Step_Hometown>();
  // Only a town whose zone could be created is entered; the other is given up. onComplete follows
  // either way, so a caller that waits for it is released.
  if (town->CreateFromZoneEx(kv_UserDB::HometownModel().MainZoneCID())) {
    kv_UserDB::UserStatusModel().SetPlayType(0);
    kv_EngineINST->EnterRunning(town);
  } else {
    town->giveUp();
  }
  onComplete();
}

Step_Hometown::Step_Hometown() {
  SetSceneScaling(kv_ConstVars::HOMETOWN_ZOOM_DEFAULT);
  kv_UserDB::AddEventListener<&Step_Hometown::onLevelUp>(kv_EventType_UserStatus::HOMETOWN_LEVEL, this);
}
Step_Hometown::~Step_Hometown() = default;

void Step_Hometown::dispose() {
  if (HomeTown_WorkerManager::INST) HomeTown_WorkerManager::INST->RemoveAllWorkers();
  // Added in the constructor, so it is removed here and not in OnLeaving, which belongs to a town
  // that was entered.
  kv_UserDB::RemoveEventListener<&Step_Hometown::onLevelUp>(kv_EventType_UserStatus::HOMETOWN_LEVEL, this);
  m_player = nullptr;
  // The member is null before the cursor is disposed, so a second call finds nothing to dispose
  // again.
  if (const auto cursor = std::exchange(m_pTargetIndicator, nullptr)) cursor->dispose();
  StopPickEffect();
  Step_CoreRunning::dispose();
}

kv_CoreEntity* Step_Hometown::Player() const { return m_player.get(); }

bool Step_Hometown::CreatePlayer(const kv_Vector3D& position) {
  m_player = makeLocalPlayer<Home_Player>(PlayerModel::Simple);
  if (!m_player) return false;
  m_player->ResetPos(position);
  registerPlayer(*m_player);
  return true;
}

bool Step_Hometown::OnEntering() {
  Step_CoreRunning::OnEntering();
  for (const UIFileCID screen : {UIFileCID::Formation, UIFileCID::Worldmap})
    kv_UIMgr::INST->ckey_force_awake(screen, nullptr);
  openEnergyGauge();
  kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();
  m_pTargetIndicator = kv_Make<CursorEffect>(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), "None",
                                             kv_ConstVars::HOMETOWN_EFFECT_NPCINDICATOR);
  TownArrival::Popup_FriendPoint();
  TownArrival::sendRequests();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  NaviManager::INSTANCE().addEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                           &NaviHandler::INSTANCE());
  HudHandler::INSTANCE().listen();
  showMenu();
  // Has to follow showMenu, which puts the navigation at its root: the other way round, the menu
  // would lose the state that the login bonus gives it.
  TownArrival::showLoginBonus();
  if (FriendCodeHelper::friendCode().empty()) FriendCodeHelper::SendFriendCodeRegisterInfo();
  qd_DunnetHelper::SetNotiCount();
  ANEHelper::StoreInventoryCheck();
  qd_CashShopHelper::repeatRefresh();
  setIsHomeTown(true);
  TownArrival::hintAtMetropolis();
  return true;
}

void Step_Hometown::showMenu() {
  RegistNotiChangeEvent();
  NaviHandler::INSTANCE().OnUI_Root(false);
  StoreCraft_UI::UpdateNoti();
  m_playerData = m_gameEvents = 0;  // its marks come anew
}

void Step_Hometown::openEnergyGauge() {
  kv_UIMgr::INST->ckey_active<EnergyGage_UI>(UIFileCID::EnergyGauge, this, [](EnergyGage_UI& gauge) {
    gauge.setAlign_v(kv_EAlignType::TOP);
    gauge.setAlign_h(kv_EAlignType::CENTER);
    gauge.setPadding_center(-kv_ConstVars::STEPHOMETOWN_GIFTBUTTON_ADJUST_POS_X);
    if (!gauge.IsFirstSendInfo()) gauge.SendDemandGageInfo();
  });
}

void Step_Hometown::FUNC_Loaded(bool teleport) {
  if (!World()) return;
  Step_CoreRunning::FUNC_Loaded(teleport);
  PlaceAllNPC();
  PlaceAllProp();
  m_isPlaced = true;
  // Taken after both placements, so the count belongs to records that already stand in the town.
  m_records = kv_UserDB::changes(kv_UserDB::HometownModel);
  InteractionMgr::INST().Send_InteractionComplete_Info();
  kv_UIMgr::INST->whenFree({this, UserClassChangeHelper::CheckNewPcClassChange_NoticePopup});
  acceptInvitation();
  TownArrival::showNoticePage();
}

void Step_Hometown::OnLoadingComplete(bool teleport) {
  Step_CoreRunning::OnLoadingComplete(teleport);
  // Set before the reserved work: should that lead back to build(), the town counts as loaded and
  // not as one still on its way.
  m_isLoaded = true;
  doReservedWork();
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Hometown::BEGIN_HOMETOWN);
}

// Undoes what OnEntering set up and calls the base last, so the scene is still whole meanwhile.
// The effect and sound managers are tested because they may not exist.
void Step_Hometown::OnLeaving() {
  RemoveNotiChangeEvent();
  NaviHandler::INSTANCE().OnInactiveAll();
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->DestoryForce();
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  ActorCreateHelper::FreeHomeNpcPlaces();
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(*this);
  setIsHomeTown(false);
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Hometown::END_HOMETOWN);
  NaviManager::INSTANCE().removeEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                              &NaviHandler::INSTANCE());
  HudHandler::INSTANCE().leave();
  Step_CoreRunning::OnLeaving();
}

// Leads the menu back from the state that showLoginBonus() put it in. It is static because the
// screen holds it as a plain callback, without a town.
void Step_Hometown::DeActiveLoginBonus() { NaviHandler::INSTANCE().OnUI_Root(); }

// --- The frame ---

void Step_Hometown::InUpdate(double elapsed) {
  if (!World()) return;
  // Changes of the model and the player's news are taken in first, so that the world updates with
  // residents that match them.
  followModel();
  followPlayer();
  World()->Update(elapsed);
  // The reference holds the factory through the call, since an entity may change the place in its
  // own update and the scene may let go of it.
  kv_Ref(EntityFactory())->Update(elapsed);
  if (IsGone()) return;  // an entity has changed the place
  aimCamera();
  InstantEntityMgr()->Update(elapsed, World(), *EntityFactory());
  kv_SpeechBubbleMgr::INST().Update(elapsed);
}

void Step_Hometown::aimCamera() {
  if (!m_player || !m_player->Enabled()) return;
  if (ScrollMover()->IsScrollLock()) return ScrollMover()->Update(Player(), World());
  const kv_Rectangle* const box = m_player->ViewAABB();
  // The offset is a third of the player's box, divided by the scale: a height of 96 at scale 2
  // gives 96 / 3 / 2 = 16. Without a box it is 32.
  World()->OnMoveToCenter(m_player->CurPos() + kv_Vector3D{0, box ? box->height / 3 / SceneScale() : 32, 0});
}

void Step_Hometown::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  renderWorld(renderer, args);
  if (World()) InstantEntityMgr()->Render(renderer, World());
}
