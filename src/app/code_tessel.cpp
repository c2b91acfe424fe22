/*
 * Runs the application from its first moment on the stage to its teardown. StartUp() follows the
 * launcher and starts the engine, and the singletons are then made in stages that wait for each
 * other by callbacks: tables and graphics, the managers, the game's own, and the screens that
 * stay. Meanwhile their ends are gathered in m_ends, which _dispose_singleton() runs backwards, so
 * the order of creation also decides the order of destruction. From FUNC_Initialized() on,
 * Event_ENTER_FRAME() takes each frame through input, update, rendering and the virtual server.
 */
#include "app/code_tessel.h"

#include "app/features.h"
#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "base/stage_helper.h"
#include "base/time/fps_monitor.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "effect/signal_safety.h"
#include "engine/core_config.h"
#include "engine/game_option.h"
#include "engine/guarded_turn.h"
#include "engine/vars.h"
#include "files/local_storage.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/entities/mouse_pointer_helper.h"
#include "game/actors/players/moving_indicator.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/items/item_icon.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_login.h"
#include "game/login/web_login.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mail_helper.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/place.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/session/login_flow.h"
#include "game/shop/ane_billing.h"
#include "game/social/net_cafe_helper.h"
#include "game/story/information_manager.h"
#include "game/story/portrait_manager.h"
#include "game/town/entities/home_worker.h"
#include "model/equip_manager.h"
#include "model/shared_resource.h"
#include "objects/client_state.h"
#include "platform/loop.h"
#include "platform/system/alert.h"
#include "player/user_db.h"
#include "protocol/login_session.h"
#include "protocol/network_util.h"
#include "render/context3d_manager.h"
#include "render/renderer2d.h"
#include "render/snapshot_factory.h"
#include "resource/atlas_factory.h"
#include "resource/icon_factory.h"
#include "resource/resource_factory.h"
#include "sound/ducking.h"
#include "sound/sound_manager.h"
#include "sound/sound_reset.h"
#include "ui/controls/image_buffer.h"
#include "ui/controls/slice_templates.h"
#include "ui/lists/list_parts.h"
#include "ui/popups/popup_manager.h"
#include "ui/text/caret_manager.h"
#include "ui/text/portal_sign.h"
#include "ui/text/text_pictures.h"
#include "ui/ui_mgr.h"
#include "vserver/vars.h"
#include "vserver/virtual_server.h"
#include "world/action_events/battle_event_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/entities/portal.h"
#include "world/maps/shadow_renderer.h"
#include "world/maps/world_bg_sound.h"
#include "world/resource_kinds.h"

// They belong to the classes, so a stored quality is applied before the managers are made.
static void changeBudgets(int quality) {
  kv_EffectMgr::ChangeOption(quality);
  kv_SoundManager::ChangeOption(quality);
}

// Where a failure may be that of the graphics processor, no popup of ours would show.
static void quit(const std::string& reason) {
  platform::alert(reason, kv_ConstVars::LAUNCHER_APPLICATION_CONFIRM);
  qd_Helper::exit(1);
}

// Letters and presents come wherever the player walks.
static void askForPost(double elapsed) {
  // The time spent elsewhere is not passed on, so it does not count for either cycle.
  if (GamePlace::here() == GamePlace::OTHER) return;
  MailHelper::MailInfoReq_OneMinuteCycle(elapsed);
  GiftBoxHelper::GiftInfoReq_OneMinuteCycle(elapsed);
}

void code_tessel::OnAddedToStage() {
  // Registered before the ends that follow, and so run after them.
  atEnd(kv_RenewClientStates);
  atEnd(kv_LocalStorage::reset);
  GameOption::setQualityListener(changeBudgets), atEnd(GameOption::reset);
  playLogos();
}

// --- The order of start-up ---

void code_tessel::StartUp() {
  qd_LoadingBarHelper::StartLoading(nullptr, nullptr, 0, false);
  kv_CoreConfig::InitConsVar();
  try {
    // The engine is started only with a readable atlas configuration; without one the program
    // reports the reason and quits.
    create<kv_AtlasFactory>(kv_AtlasConfig::fromFile());
  } catch (const std::exception& error) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::System, "failed to read the atlas configuration", &error);
    return quit(error.what());
  }
  // Has to come before the division below, as it sets both divisors. A screen of 2500 x 1000 with
  // a fitted design of 1250 x 500 gives a scale of 2 both ways.
  const kv_Rectangle viewport = GetOrignalViewPort();
  // Registered before Initialize(), so that the event is not missed however soon it comes.
  add<&code_tessel::FUNC_Initialized>(kv_EngineEvent::INITIALIZE, this);
  Initialize(viewport,
             {viewport.width / kv_Vars::DefaultFitScreenWidth, viewport.height / kv_Vars::DefaultFitScreenHeight});
}

// Each line also tells its end: they are undone in reverse order. Workers read the tables while the GPU's driver
// compiles the programs.
void code_tessel::_initialize_singleton(const kv_Call<>& loaded) {
  kv_DataFactory::Initialize({this, [this, loaded](int) { onTablesLoaded(loaded); }}), atEnd(kv_DataFactory::reset);
  // Made before the resource factory is set up, so at the end the resources go while the context's
  // manager is still there.
  create<kv_Context3DManager>(Context3DProxy());
  kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT), atEnd(kv_ResourceFactory::disposeAll);
}

// Tables that are missing were reported; what needs none of them works.
void code_tessel::onTablesLoaded(const kv_Call<>& loaded) {
  // The ends from here to the first create() run after those of the managers made below, which may
  // use these parts until they are gone.
  atEnd([] { kv_TextL10N::INST().dispose(); });
  atEnd(kv_BattleEventHelper::reset);
  atEnd(kv_ResetSound);  // after the screens, which still pause their music
  atEnd([] { kv_ControlFactory::reset(); });
  atEnd([] { kv_CaretManager::reset(), kv_TextPictures::clear(); });
  kv_Portal::makeSign = kv_MakePortalSign;
  atEnd(kv_ScrollArrows::reset);
  kv_ControlFactory::Register<kv_ItemIcon>();
  HudManager::hasNetCafe = NetCafeHelper::IsNetCafe;
  atEnd(HudManager::reset);   // screens that end bring it back
  create<kv_PopupManager>();  // a screen that is disposed of closes its dialogs
  create<kv_UIMgr>();
  create<kv_SoundManager>(kv_PlaceInView);
  create<kv_IconFactory>();
  create<qd_SharedResource>();
  create<kv_Slice9PanelFactory>();
  create<kv_Juggler>();
  create<kv_EventScheduleMgr>();
  create<kv_SignalSafety>();
  create<kv_EffectMgr>();
  create<kv_EntityEffectPool>();
  create<kv_SnapshotFactory>(Context3DProxy(), *Renderer());
  create<kv_SoundDuckingManager>();
  create<kv_ShadowRenderer>();

  kv_SnapshotFactory::INST->setReady(kv_AtlasFactory::IsValid);
  // Ties two managers together, so it has to follow the creation of both.
  kv_EffectMgr::INST->clearEntityEffects = {kv_EntityEffectPool::INST,
                                            [] { kv_EntityEffectPool::INST->DestoryForce(); }};

  // These lines have to follow the creates, since updateEachFrame() takes the instance as it is
  // now.
  updateEachFrame<kv_EffectMgr>();
  updateEachFrame<kv_SoundManager>();
  updateEachFrame<kv_SoundDuckingManager>();
  updateEachFrame<kv_Juggler>();
  updateEachFrame<kv_EventScheduleMgr>();

  // The texts are loaded before the screen manager is initialized, and createGameSingletons()
  // comes last because it registers screens with that manager.
  kv_ResourceFactory::ReserveEvent({this, [this, loaded] {
                                      kv_TextL10N::INST().LoadTextXml();
                                      kv_UIMgr::INST->Initialize();
                                      kv_SoundDuckingManager::INST->Initialize();
                                      createGameSingletons(loaded);
                                    }});
}

// Screens are registered before anybody wakes one, and the player's data is there before those who listen to it.
void code_tessel::createGameSingletons(const kv_Call<>& loaded) {
  _regist_UIs();
  registerFeatures(), atEnd(kv_NetworkUtil::reset);
  // Nothing here holds what kv_Make returns; the user data is ended by its own reset.
  kv_Make<kv_UserDB>(), atEnd(kv_UserDB::reset);
  LoginFlow::init(), atEnd(LoginFlow::reset);
  AddService(NUVHelper::RequestNUVTokenExtend);
  vs_Vars::BuilderCommands = kv_CoreConfig::INST->allowsBuilderCommands(), atEnd(vs_VirtualServer::reset);
  qd_MousePointerHelper::init(), atEnd(qd_MousePointerHelper::reset);
  // Called only so that the instance exists from here on. Its end is not registered here but in
  // _dispose_singleton().
  InteractionMgr::INST();
  create<HomeTown_WorkerManager>();
  atEnd(WebViewHelper::reset), atEnd(NaviHandler::reset);
  create<kv_EquipManager>();
  create<kv_SpeechBubbleMgr>();
  Chatting_Mgr::INST(), atEnd(Chatting_Mgr::reset);
  AddService(askForPost);
  create<kv_DamageEntityMgr>();
  create<PlayerIndicatorHelper>(), atEnd(MovingIndicatorHelper::reset);
  create<ActorCashManager>();
  // The screens that stay are awake before the caller hears that loading is over.
  kv_ResourceFactory::ReserveEvent({this, [this, loaded] { onLoaded(), loaded(); }});
}

void code_tessel::_regist_UIs() {
  kv_UIMgr::INST->registerScreens(extraScreens);
  kv_UIMgr::INST->registerScreens(gameScreens());
}

void code_tessel::onLoaded() {
  // Woken before the chat is initialized and before the system messages are moved below.
  for (const UIFileCID kept : {UIFileCID::SystemMessage, UIFileCID::InformationLayout, UIFileCID::Navigation})
    kv_UIMgr::INST->ckey_force_awake_immediately(kept, nullptr, false, true);
  Chatting_Mgr::INST().Initialize();
  // A tenth of the height from the top: 50 in a view 500 high. Without that screen nothing is
  // moved.
  if (kv_CoreLayerUI* messages = kv_UIMgr::INST->ckey_find(UIFileCID::SystemMessage))
    messages->MoveTo(0, int(0.1 * GetViewPort().height));
  create<PortraitMgr>();
  create<kv_InformationManager>();
}

template <class T>
void code_tessel::updateEachFrame() {
  // The call is tied to the instance that exists now, while the function looks INST up again at
  // each frame.
  AddService({T::INST, [](double elapsed) { T::INST->Update(elapsed); }});
}

// The game's singletons that have an order of their own go first; then all is undone in reverse. Whatever fails at
// that, the others end all the same.
void code_tessel::_dispose_singleton() {
  // The list is run from its back, so of these lines the last goes first: the navigation, then the
  // HUD, and the damage entities at the end. Only then come the ends registered during start-up. A
  // new line therefore belongs above whatever has to be gone before it.
  atEnd([] { kv_SafeDispose(kv_DamageEntityMgr::INST); });
  atEnd(InteractionMgr::reset);
  atEnd([] { kv_SafeDispose(PortraitMgr::INST); });
  atEnd([] { kv_SafeDispose(kv_EquipManager::INST); });
  atEnd([] { kv_SafeDispose(kv_InformationManager::INST); });
  atEnd([] { kv_SafeDispose(HomeTown_WorkerManager::INST); });
  atEnd([] { kv_SafeDispose(ActorCashManager::INST); });
  // The HUD is reset once more by the end registered in onTablesLoaded(), which runs after the
  // screen manager has gone.
  atEnd(HudManager::reset);
  atEnd([] { NaviManager::INSTANCE().Destroy(); });
  // An entry is removed only after its call. An end must therefore not register another one:
  // pop_back() would remove the new one, and the old one would run again.
  for (; !m_ends.empty(); m_ends.pop_back()) kv_GuardedTurn(m_ends.back());
}

void code_tessel::DestoryResourceAll() {
  // Empties the managers but leaves them in place, unlike _dispose_singleton(), so that they can
  // be filled again. The first three are tested, as they may not exist.
  if (ActorCashManager::INST) ActorCashManager::INST->DestoryForce();
  if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->Clear();
  if (PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->ClearPotalMoveEntities();
  NaviManager::INSTANCE().Destroy();

  // From here on the managers are used without a test, so this must not be called before start-up
  // has made them. The screens go first, then the sounds, icons, effects and texts they show or
  // play, and the resources beneath these near the end.
  kv_UIMgr::INST->DestoryForce();
  kv_UIMgr::INST->InstantImageBuffer().DestoryForce();
  kv_SoundManager::INST->DestoryForce();
  kv_IconFactory::INST->DestoryForce();
  kv_Juggler::INST->clear();
  kv_EffectMgr::INST->DestoryForce();
  kv_EquipManager::INST->DestoryForce();
  kv_AtlasFactory::INST->TextAtlas().DestoryForce();
  kv_TextPictures::clear();
  kv_ResourceFactory::DestoryForce();
  kv_SignalSafety::INST->DestoryForce();
}

platform::DisplayContainer* code_tessel::_caretContainer() { return &kv_CaretManager::Container(); }

// There is one only after onTablesLoaded() has created it.
kv_Ref<kv_IScene> code_tessel::_firstLayer() { return kv_UIMgr::INST; }

void code_tessel::FUNC_Initialized(int errorCode) {
  // The event counts once; a later one must not start the game again.
  remove<&code_tessel::FUNC_Initialized>(kv_EngineEvent::INITIALIZE, this);
  kv_Debugger::FatalAssert(errorCode == 0, "Error Failed to initialize engine!!!");
  // Tested again, so that the start ends here even when the assertion above returns.
  if (errorCode != 0) return quit("Error Failed to initialize engine!!!");
  InputDevice()->Start();
  EnteringInGame();
  // Frames are listened to only now, when the input runs and the loading screen has its callback,
  // so no frame meets a half-started game.
  stage()->add<&code_tessel::OnEnterFrame>(platform::Stage::ENTER_FRAME, this);
  ANEHelper::InitIAP();
}

// The loading screen is up since the launcher, and stays until the login scene ends it.
void code_tessel::EnteringInGame() {
  qd_LoadingBarHelper::StartLoading({this, [this] { FUNC_LOGO_AFTER(); }});
}

void code_tessel::FUNC_LOGO_AFTER() {
  // Goes first, because the next line reads the state that it sets.
  setLoginChannel();
  if (qd_LoginHelper::LoginState() == LOGINSTATE_PYX_PC) qd_LoginHelper::RequestLoginPYX();
  EnterRunning(kv_Make<Step_Login>());
}

void code_tessel::setLoginChannel() { qd_LoginHelper::SetInitialLoginState(); }

bool code_tessel::Enter(kv_Ref<kv_IScene> scene, bool bForce) {
  const bool hasEntered = kv_CoreEngine::Enter(std::move(scene), bForce);
  // Added again after each scene, so that it lies above what the scene has brought. The result
  // stays that of the engine.
  if (kv_FPSMonitor::INST && kv_FPSMonitor::INST->visible) addChild(kv_FPSMonitor::INST);
  return hasEntered;
}

// --- The frame ---

void code_tessel::Event_ENTER_FRAME() {
  // Events left from before are handled first, so the input already meets their effects. The
  // network is flushed before the input, after it and after the update: what one phase leaves in
  // its queue does not wait for the next frame.
  qd_EventHelper::ForceFlush();
  kv_NetworkUtil::Flush();
  Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_DISPATCH_EVENT);
  kv_NetworkUtil::Flush();
  {
    // The braces end the batch together with the update, before the network and the rendering have
    // their turn.
    const platform::SoundBatch batch;  // distance, duckers and fades write over each other: only the last is heard
    Run(kv_RunningFilter::NEED_UPDATE);
  }
  kv_NetworkUtil::Flush();
  Run(kv_RunningFilter::NEED_RENDER);
  // The virtual server's turn is handed to the event helper, and the flush right after it lets it
  // run still in this frame, behind the rendering.
  qd_EventHelper::DispatchEvent(1, {this, [this] { Run(kv_RunningFilter::NEED_LOOP_VSERVER); }});
  qd_EventHelper::ForceFlush();
}

void code_tessel::_loopVirtualServer() {
  // Comes at each turn while the application is inactive, so OnDeActivate() has to bear being
  // called repeatedly.
  if (!activated()) OnDeActivate();  // for a fight that would begin while a phone shows something else
  vs_VirtualServer::INST().loopWithClock();
}

void code_tessel::_renderScreenEffects(kv_IRenderer& renderer, EffectDepth depth) {
  kv_EffectMgr::INST->RenderScreen(renderer, depth);
}

void code_tessel::_showRestoring(bool on) { qd_LoadingBarHelper::ShowRestoring(on); }
