/*
 * Runs the story layer from its start to its end. The Play functions clear away what is shown,
 * fill the controller with pages and call enter(), which stores the callback and puts this scene
 * on the engine's stack. From there the frame and the input go on to the controller and its
 * window, until OnCompleteStoryScene() or OnCompleteTalk() leads by TryToLeave() to leave(). That
 * takes the scene off the stack, resets the state and only then calls back. HUD, navigation and
 * icons that were put away wait in m_menu for OnLeaving().
 */
#include "game/story/portrait_manager.h"

#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/story_tables.h"
#include "engine/core_engine.h"
#include "engine/render_helper.h"
#include "files/local_storage.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/portrait_helper.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "protocol/messages/quest_messages.h"
#include "protocol/network_util.h"
#include "resource/resource_helper.h"
#include "sound/bgm_player.h"
#include "ui/core/ui_args.h"
#include "ui/text/caret_manager.h"
#include "ui/ui_mgr.h"

using Type = EPortraitRenderType;
using Code = kv_ReturnCodeType;

PortraitMgr::PortraitMgr() {
  INST = this;
  m_portraitController = dynamic_cast<PortraitController*>(
      kv_UIMgr::INST->DontDestoryCreateUI_Immediately("", makeScreen<PortraitController>, UILayerGroup::NORMAL).get());
  const auto playsAll = kv_LocalStorage::INST().GetBoolean(kv_StorageType::E_STORAGE_TYPE_STORY_STATE);
  // The stored flag says the opposite of the member: that all scenes are played. Without a stored
  // value it counts as true, and nothing is passed over.
  m_bIsSkipClearMissionStoryScene = !playsAll.value_or(true);
  listen();
}

PortraitMgr::~PortraitMgr() = default;

void PortraitMgr::dispose() {
  if (IsGone()) return;
  // The calls are dropped, not made, and before the controller goes: whoever still waits hears
  // nothing after this.
  _after_function = nullptr;
  m_onLastPage = nullptr;
  m_reservedLeaveEvent = nullptr;
  m_waitingEvents.clear();
  kv_UIMgr::INST->Destroy(m_portraitController.get());
  INST = nullptr;
  kv_CoreScene::dispose();
}

Portrait_UI& PortraitMgr::window() const { return *m_portraitController->GetPortraitUI(); }
bool PortraitMgr::hasWindow() const { return !window().IsGone(); }

// --- Playing ---

static bool hasBackground(const kv_StorySceneInfoType& scene) {
  // One page with a background is enough. The whole scene then hides what lies below, also on its
  // pages without one.
  return qd_ResourceHelper::IsValidResource(scene.m_Stroy_Scene_Background) ||
         std::ranges::any_of(scene.m_vecSequence,
                             [](const auto& page) { return qd_ResourceHelper::IsValidResource(page.m_Background); });
}

void PortraitMgr::PlayStoryScene(const kv_StorySceneInfoType* scene, kv_Call<bool> after_event, bool after_loadingBar,
                                 bool bSendingComplete) {
  if (!scene || !hasWindow()) return after_event(false);
  // Comes before any state of the new scene is set, because it can end in Init(), which clears the
  // scene's id and m_backGround.
  endShown();
  m_bIsPlay = true;
  kv_CaretManager::EndEdit();
  ItemDetailViewHelper::CloseAll();
  m_backGround = hasBackground(*scene);
  if (m_backGround) m_portraitController->SetBackground(scene->m_Stroy_Scene_Background);
  StopWorldBgm();
  // From here on isBusy() holds, so that missions which start or end meanwhile are queued.
  m_curStorySceneInfocid = scene->m_cidKey;
  _bSendingComplete = bSendingComplete;
  m_portraitController->StoryScenePortraitEntity_Push(scene->m_vecSequence);
  enter(Type::STORY_SCENE, std::move(after_event), after_loadingBar);
}

void PortraitMgr::PlayInteraction(int nInteractiveCID, kv_Call<bool> after_event, bool after_loadingBar,
                                  kv_Call<> onLastPage) {
  if (nInteractiveCID == m_prevInteractionCID || !hasWindow()) return;
  // Must come before the next lines: it clears m_onLastPage, and the old talk's menu has to be
  // back before _deActiveHometownUI() notes what is active.
  leave();
  m_prevInteractionCID = nInteractiveCID;
  m_onLastPage = std::move(onLastPage);
  _deActiveHometownUI();
  if (const auto* const talk = kv_DataFactory::NpcInterractiveInfo().Get(nInteractiveCID))
    for (const auto& entry : talk->m_vecSequence)
      m_portraitController->InteractionUI_PushElement(kv_DataFactory::NpcDialogInfo().Get(entry.m_nNPC_Dialog_TID));
  enter(Type::INTERACTION, std::move(after_event), after_loadingBar);
}

// A shop's portrait leaves the menu alone, has no callback and does not count as the talk that was
// started last.
void PortraitMgr::PlayShopPortrait(int npcDialogCID) {
  if (!hasWindow()) return;
  leave();
  m_portraitController->InteractionUI_PushElement(kv_DataFactory::NpcDialogInfo().Get(npcDialogCID));
  enter(Type::SHOP, nullptr, false);
}

// The last step of each Play function, when the pages are already with the controller. The filters
// are switched off so that those of an earlier show do not colour this one, and the type is set
// before Enter(), so that isPlaying() is already true in OnEntering().
void PortraitMgr::enter(int portraitType, kv_Call<bool> after_event, bool after_loadingBar) {
  m_portraitController->setGrayScale(false);
  m_portraitController->setPolaroid(false);
  m_portraitController->setSepia(false);
  m_iPortraitType = portraitType;
  _after_function = std::move(after_event);
  _after_loadingBar = after_loadingBar;
  kv_EngineINST->Enter(this);
}

bool PortraitMgr::OnEntering() {
  m_portraitController->OnActive();
  qd_LoadingBarHelper::EndLoading();
  return kv_CoreScene::OnEntering();
}

bool PortraitMgr::IsBackground() const { return m_curStorySceneInfocid != 0 && m_backGround; }
void PortraitMgr::NextPage(int textCID) { m_portraitController->NextPage(textCID); }
void PortraitMgr::SetTextSpeed(double textSpeed) { window().SetTextAnimationSpeed(textSpeed); }

void PortraitMgr::ChangeShaking(int shakingIdx, int powerX, int powerY) {
  m_ishakingType = shakingIdx;
  m_shakingPower = {double(powerX), double(powerY)};
}

// --- Leaving ---

void PortraitMgr::OnCompleteStoryScene() {
  // The flag is taken back with the same step, so one scene is reported once at most. The wait for
  // an answer begins only if Send() succeeds; otherwise it would hold up the next scenes for
  // nothing.
  if (std::exchange(_bSendingComplete, false) &&
      kv_NetworkUtil::PhysicalSocket().Send(CPacket_COMPLETE_STORY_SCENE_REQ{StorySceneCID(m_curStorySceneInfocid)}))
    m_completion.begin();
  m_iPortraitType = Type::NONE;
  // IsBackground() says no from now on, but m_backGround lasts until Init(), so the world stays
  // hidden while the loading screen is awaited.
  m_curStorySceneInfocid = 0;
  kv_PlayerBgm::INST().Stop();
  ItemDetailViewHelper::CloseAll();
  TryToLeave();
}

void PortraitMgr::OnCompleteTalk() {
  // Taken out before it is called: if the talk ends a second time and no new call has been set, it
  // leaves.
  if (const auto goOn = std::exchange(m_onLastPage, nullptr)) goOn();
  else TryToLeave();
}

void PortraitMgr::TryToLeave() {
  if (isLeaving()) return;
  // The loading screen is only worth its time if it was asked for and somebody waits for the end.
  if (!_after_loadingBar || !_after_function) return leave();
  // This object makes isLeaving() true and owns the call below. If leave() comes earlier by
  // another way, it drops the object, and the reserved call does nothing.
  m_reservedLeaveEvent = kv_Make<kv_IBase>();
  qd_LoadingBarHelper::StartLoading({m_reservedLeaveEvent.get(), [this] { leave(); }});
}

// Before a scene takes its place, whoever waits for the end of this one is told.
void PortraitMgr::endShown() {
  // Both questions are needed: a scene that is passed over waits for the loading screen without
  // having been put on the stack, and its callback must come too.
  if (kv_EngineINST->IsExist(this) || isLeaving()) leave();
}

// The order matters. The callback is taken out first, since it may start another show that stores
// its own, and it runs after Init(), so that it finds the layer free. The reference held keeps
// this object alive until the end.
void PortraitMgr::leave() {
  const kv_Ref held(this);
  m_reservedLeaveEvent = nullptr;
  m_onLastPage = nullptr;
  const auto after_function = std::exchange(_after_function, nullptr);
  kv_EngineINST->Leave(this);
  Init();
  after_function(true);
  // Handed to the event helper instead of being played here. The callback may have started a new
  // scene by then, which is why playWaitingEvents() asks isBusy() again.
  if (!m_waitingEvents.empty()) qd_EventHelper::DispatchEvent(0, {this, [this] { playWaitingEvents(); }});
}

void PortraitMgr::OnLeaving() {
  // With m_isBgmScene cleared, takeMusic() enters the music scenes anew for the next story.
  m_bPlayingBgm = m_isBgmScene = false;
  m_pageBgmCid = 0;
  kv_BGMSceneMgr::INST().Leave(this);
  restoreMenu();
  m_portraitController->OnDeActive();
  kv_CoreScene::OnLeaving();
}

void PortraitMgr::OffPortrait() {
  // Neither the callback nor the stack is touched, so a later leave() still tells whoever waits.
  Init();
  window().OffPortrait();
}

void PortraitMgr::Init() {
  m_portraitController->Init();
  m_backGround = false;
  // The list of open screens in m_place is kept, since those screens stay open and count for the
  // next choice.
  m_place.type = StorySceneOpenPlaceType::None;
  m_place.mission = 0;
  m_curStorySceneInfocid = 0;
  // Only a talk that is still marked as one sets the flag. After a scene the type is already NONE,
  // and a second Init() finds NONE as well.
  if (std::exchange(m_iPortraitType, Type::NONE) == Type::INTERACTION) interactionEndClickSkip = true;
}

// --- HUD and navigation ---

constexpr std::array NODE_TYPES = {NaviNodeType::SideContainer, NaviNodeType::BottomContainer,
                                   NaviNodeType::PopupContainer, NaviNodeType::Button};
// Of these, only the ones that are active are put away, and only those come back.
constexpr std::array ICONS = {UIFileCID::QuestIcon, UIFileCID::Achievement_icon, UIFileCID::NoticeIcon,
                              UIFileCID::DunnetIcon};

void PortraitMgr::_deActiveHometownUI() {
  HudManager& hud = HudManager::INSTANCE();
  NaviManager& navigation = NaviManager::INSTANCE();
  // Read before the Story set replaces it. This must not run twice without restoreMenu() between:
  // the second run would note Story as the player's set, and the real one would be lost.
  m_menu = Menu{hud.chosenSet()};
  hud.ActiveHUD(HUDCID::Story);
  for (const int type : NODE_TYPES)
    if (const NaviNode* const node = navigation.GetActiveNode(type)) m_menu->nodes.push_back(node->key());
  // The keys have been collected above, because after this there is no active node left to ask
  // for.
  navigation.ClearActiveNodeAll();
  for (const UIFileCID icon : ICONS)
    if (kv_UIMgr::INST->ckey_isActivated(icon)) kv_UIMgr::INST->ckey_deActive(icon), m_menu->icons.push_back(icon);
}

// Another place may have come meanwhile, with a menu of its own.
void PortraitMgr::restoreMenu() {
  // Taken out, so that the menu is restored once for each time it was put away.
  const auto menu = std::exchange(m_menu, std::nullopt);
  HudManager& hud = HudManager::INSTANCE();
  if (!menu || hud.chosenSet() != HUDCID::Story) return;
  menu->hud != HUDCID::None ? hud.ActiveHUD(menu->hud) : hud.ClearHUD();
  for (const int key : menu->nodes) NaviManager::INSTANCE().ActiveNode(key, false);
  for (const UIFileCID icon : menu->icons) kv_UIMgr::INST->ckey_active(icon);
}

// --- The frame. A popup that ends the application lies below, and is all that the player may still see. ---

bool PortraitMgr::IsSkipNextRendering() const { return m_backGround && !kv_UIMgr::_existApplicationExit(); }

// Behind a loading screen nobody would see a scene begin, and its music would not start.
void PortraitMgr::Update(double elapsed) {
  // A page that ends in this update can lead to leave(), which takes this scene off the stack
  // while its own function is still running.
  const kv_Ref held(this);
  if (!kv_EngineINST->IsLock_Render()) m_portraitController->Update(elapsed);
}

void PortraitMgr::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (kv_UIMgr::_existApplicationExit()) return;
  if (IsPlayInteraction()) qd_RenderHelper::RenderDimmedScreen(renderer);
  const kv_IRenderableArgs* const args = kv_UIMgr::INST->RendererArgs();
  m_portraitController->Render(renderer, args);
  // With a background the layers below are not drawn, so an active system message is drawn here,
  // on top of the story.
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::SystemMessage))
    kv_UIMgr::INST->ckey_find(UIFileCID::SystemMessage)->Render(renderer, args);
}

// The window is asked first.
std::array<kv_CoreLayerUI*, 2> PortraitMgr::screens() const { return {m_portraitController.get(), &window()}; }

int PortraitMgr::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  // The popup lies below this layer, so the event has to pass through to reach it.
  if (kv_UIMgr::_existApplicationExit()) return Code::S_OK_CONTINUE;
  return PortraitHelper::_DispatchKeyboardEventProc(screens(), keyboard, device);
}

int PortraitMgr::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  if (kv_UIMgr::_existApplicationExit()) return Code::S_OK_CONTINUE;
  PortraitHelper::_DispatchMouseEventProc(screens(), mouse);
  // Asked apart from the dispatch, because a release that comes together with a move is offered to
  // the screens as a move only, and the drag would not end.
  if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON) || mouse.IsLeaveOut()) window().OnEndDrag();
  // Whatever the screens answered, no mouse event goes on to the layers below.
  return Code::S_OK_BREAK;
}
