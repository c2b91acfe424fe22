#include "game/town/step_hometown.h"

#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "game/chat/chat_manager.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mail_helper.h"
#include "game/scenes/bubbles/speech_bubble_mgr.h"
#include "game/scenes/entities/actor_create_helper.h"
#include "game/scenes/entities/local_player.h"
#include "game/scenes/hud/hud_handler.h"
#include "game/scenes/hud/hud_manager.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/navigation/navi_manager.h"
#include "game/scenes/navigation/navi_node_ids.h"
#include "game/scenes/place_change.h"
#include "game/scenes/props/instant_entity_manager.h"
#include "game/scenes/running/scroll_mover.h"
#include "game/scenes/session/step_restore_disconnecting.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/story/step_prologue.h"
#include "game/town/entities/home_npc.h"
#include "game/town/home_player.h"
#include "player/town/hometown_model.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

namespace {

using Result = kv_ReturnCodeType;

void refreshPlayerHud() {
  for (const int id : {HudItemId::MONEY, HudItemId::CHANNEL})
    if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(id)) item->Update();
}

// The connection was lost while the screen went black. The popup that says so must stay, and a reconnection leads here
// again once the player's data is back.
bool isCutOff() {
  return kv_UIMgr::_existApplicationExit() ||
         (Step_RestoreDisconnecting::DoingRestoreDisconnecting() && E_WHERE_AM_I::Find() == E_WHERE_AM_I::IN_NIL);
}

std::vector<kv_Call<>>& WorkOnEntered = *new std::vector<kv_Call<>>;
int m_nCurHomeForgeBuildingLevelCID = 0;

// What a piece reserves itself comes in the same pass.
void doReservedWork() {
  for (std::size_t i = 0; i < WorkOnEntered.size(); ++i) {
    const kv_Call<> work = WorkOnEntered[i];
    work();
  }
  WorkOnEntered.clear();
}

}  // namespace

// --- Coming and going ---

Step_Hometown* Step_Hometown::running() { return dynamic_cast<Step_Hometown*>(kv_RunningScene()); }

void Step_Hometown::ReserveOnEntered(kv_Call<> onEnter) { WorkOnEntered.push_back(std::move(onEnter)); }
bool Step_Hometown::IsHasReserveOnEntered() { return !WorkOnEntered.empty(); }

Home_Npc* Step_Hometown::Find_HomeNpcFromCID(int targetCID) {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  Home_Npc* found = nullptr;
  if (entities)
    entities->ForEach_All([&](auto& entity) {
      auto* const npc = dynamic_cast<Home_Npc*>(&entity);
      if (npc && npc->CID() == targetCID) found = npc;
      return !found;
    });
  return found;
}

int Step_Hometown::homeForgeLevelCID() { return m_nCurHomeForgeBuildingLevelCID; }
void Step_Hometown::setHomeForgeLevelCID(int cid) { m_nCurHomeForgeBuildingLevelCID = cid; }

std::vector<int>& Step_Hometown::ArrHomebuildingLevelCIDList() {
  static std::vector<int>& list = *new std::vector<int>;
  return list;
}

void Step_Hometown::SwitchStepToHometown(kv_Call<> onComplete) {
  qd_LoadingBarHelper::StartLoading([onComplete = std::move(onComplete)] { build(onComplete); }, nullptr, false);
  Step_Prologue::isBeginprologue = false;
}

void Step_Hometown::build(const kv_Call<>& onComplete) {
  if (const auto* const present = kv_EngineINST->FindFromClass<Step_Hometown>()) {
    kv_NetworkUtil::SwitchRealServer();
    if (!present->m_isLoaded) return;  // it will go on by itself
    qd_LoadingBarHelper::EndLoading();
    return doReservedWork();
  }
  if (isCutOff()) return;
  kv_NetworkUtil::SwitchRealServer();
  leavePlace();

  const auto town = kv_Make<Step_Hometown>();
  if (town->CreateFromZoneEx(kv_UserDB::HometownModel().MainZoneCID())) {
    kv_UserDB::UserStatusModel().SetPlayType(0);
    kv_EngineINST->EnterRunning(town);
  } else {
    town->giveUp();
  }
  onComplete();
}

Step_Hometown::Step_Hometown() { SetSceneScaling(kv_ConstVars::HOMETOWN_ZOOM_DEFAULT); }
Step_Hometown::~Step_Hometown() = default;

void Step_Hometown::dispose() {
  m_player = nullptr;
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
  RegistNotiChangeEvent();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  NaviManager::INSTANCE().addEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                           &NaviHandler::INSTANCE());
  HudHandler::INSTANCE().listen();
  NaviHandler::INSTANCE().OnUI_Root(false);
  refreshPlayerHud();
  setIsHomeTown(true);
  kv_NetworkUtil::SwitchRealServer();
  return true;
}

void Step_Hometown::FUNC_Loaded(bool teleport) {
  if (!World()) return;
  Step_CoreRunning::FUNC_Loaded(teleport);
  refreshPlayerHud();
}

void Step_Hometown::OnLoadingComplete(bool teleport) {
  Step_CoreRunning::OnLoadingComplete(teleport);
  m_isLoaded = true;
  doReservedWork();
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Hometown::BEGIN_HOMETOWN);
}

void Step_Hometown::OnLeaving() {
  RemoveNotiChangeEvent();
  NaviHandler::INSTANCE().OnInactiveAll();
  setIsHomeTown(false);
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Hometown::END_HOMETOWN);
  NaviManager::INSTANCE().removeEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                              &NaviHandler::INSTANCE());
  HudHandler::INSTANCE().stopListening();
  HudManager::INSTANCE().ClearHUD();
  ActorCreateHelper::FreeHomeNpcPlaces();
  Step_CoreRunning::OnLeaving();
}

void Step_Hometown::DeActiveLoginBonus() { NaviHandler::INSTANCE().OnUI_Root(); }

// --- The HUD's button of the buildings shows the alarm of their bar ---

void Step_Hometown::SetNotiChangeEvent(bool add) {
  NaviNode* const bar = NaviManager::INSTANCE().GetNode(NaviNodeId::BUILDINGS_BAR);
  if (!bar) return;
  if (add) bar->addEventListener<&Step_Hometown::OnChangeNoti>(kv_EventType_Navigation::CHANGE_ALARM, this);
  else bar->removeEventListener<&Step_Hometown::OnChangeNoti>(kv_EventType_Navigation::CHANGE_ALARM, this);
}

void Step_Hometown::OnChangeNoti() {
  const NaviNode* const bar = NaviManager::INSTANCE().GetNode(NaviNodeId::BUILDINGS_BAR);
  HudItem* const button = HudManager::INSTANCE().GetHUDItem(HudItemId::BUILDINGS);
  if (bar && button) button->setAlarm(bar->CalcAlarm());
}

// --- The frame ---

void Step_Hometown::InUpdate(double elapsed) {
  if (!World()) return;
  World()->Update(elapsed);
  kv_Ref(EntityFactory())->Update(elapsed);
  if (IsGone()) return;  // an entity has changed the place
  aimCamera();
  MailHelper::MailInfoReq_OneMinuteCycle(elapsed);
  GiftBoxHelper::GiftInfoReq_OneMinuteCycle(elapsed);
  InstantEntityMgr()->Update(elapsed, World(), *EntityFactory());
  kv_SpeechBubbleMgr::INST().Update(elapsed);
}

void Step_Hometown::aimCamera() {
  if (!m_player || !m_player->Enabled()) return;
  if (ScrollMover()->IsScrollLock()) return ScrollMover()->Update(Player(), World());
  const kv_Rectangle* const box = m_player->ViewAABB();
  World()->OnMoveToCenter(m_player->CurPos() + kv_Vector3D{0, box ? box->height / 3 / SceneScale() : 32, 0});
}

void Step_Hometown::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  renderWorld(renderer, args);
  if (World()) InstantEntityMgr()->Render(renderer, World());
}

// --- Input ---

int Step_Hometown::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  if (keyboard.IsKeyUpOnce(kv_BackKey::KEY)) goBack();
  return Result::S_OK_BREAK;
}

void Step_Hometown::goBack() {
  Chatting_Mgr& chat = Chatting_Mgr::INST();
  if (!NaviHandler::INSTANCE().IsRoot()) NaviHandler::INSTANCE().OnUI_Root();
  else if (chat.windowMode() != Chatting_Mgr::CHAT_WINDOW_DEFAULT)
    chat.setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  else PopupConfirmExit();
}

int Step_Hometown::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  Step_CoreRunning::OnMouseEventProc(mouse, touch, device);
  OnMouseOverFocus(mouse.IsLeaveOut());

  const int state = mouseWorker().CurState();
  if (state == ESceneMouseState::FIRST_DOWN) m_bProcPicking = !NaviHandler::INSTANCE().IsRoot();
  else if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) m_bProcPicking = false;
  if (state == ESceneMouseState::FIRST_DOWN && m_bProcPicking) return Result::S_OK_BREAK;
  mouseWorker().SetCanMove(!m_bProcPicking);
  return ProcessEntityMove(ConvertMousePos(mouse.CurPos()));
}

int Step_Hometown::ProcessPickingEntity(kv_FsmEntity& target, int mouseState) {
  return Step_CoreRunning::ProcessPickingEntity(target, mouseState);
}

void Step_Hometown::StopPlayer() {
  if (!m_player || !m_player->IsMoving()) return;
  m_player->Reserve_Clear();
  m_player->StopMoving();
  kv_Vector3D beside = m_player->CurPos() + kv_Vector3D{1, 1, 0};
  m_player->Reserve_Move(beside, false, false);
}
