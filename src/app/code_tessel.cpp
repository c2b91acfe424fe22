#include "app/code_tessel.h"

#include "app/features.h"
#include "app/input_layers.h"
#include "base/debugger.h"
#include "base/event_helper.h"
#include "base/event_schedule.h"
#include "base/stage_helper.h"
#include "base/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "effect/signal_safety.h"
#include "engine/core_config.h"
#include "engine/game_option.h"
#include "engine/vars.h"
#include "files/local_storage.h"
#include "game/fillers/item_icon.h"
#include "game/scenes/loading_bar_helper.h"
#include "model/equip_manager.h"
#include "model/shared_resource.h"
#include "platform/alert.h"
#include "platform/loop.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "protocol/web_request_helper.h"
#include "render/context3d_manager.h"
#include "render/renderer2d.h"
#include "render/snapshot_factory.h"
#include "resource/atlas_factory.h"
#include "resource/icon_factory.h"
#include "resource/resource_factory.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"
#include "rules/stats/old_values.h"
#include "sound/ducking.h"
#include "sound/sound_manager.h"
#include "sound/sound_reset.h"
#include "ui/controls/image_buffer.h"
#include "ui/controls/simple_button.h"
#include "ui/controls/slice_templates.h"
#include "ui/lists/list_parts.h"
#include "ui/popups/popup_manager.h"
#include "ui/text/caret_manager.h"
#include "ui/text/font_mgr.h"
#include "ui/text/portal_sign.h"
#include "ui/text/text_pictures.h"
#include "ui/ui_mgr.h"
#include "vserver/vars.h"
#include "vserver/virtual_server.h"
#include "world/action_events/battle_event_helper.h"
#include "world/actors/act_helper.h"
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

// --- Boot ---

void code_tessel::OnAddedToStage() {
  atEnd(kv_LocalStorage::reset);
  GameOption::setQualityListener(changeBudgets), atEnd(GameOption::reset);
  m_config = kv_Make<kv_CoreConfig>();
  m_config->add<&code_tessel::onConfigured>(kv_CoreConfig::COMPLETE_REMOTE_CONFIG, this);
  m_config->add<&code_tessel::onConfigFailed>(kv_CoreConfig::ERROR_REMOTE_CONFIG, this);
}

void code_tessel::onConfigured() {
  create<qd_WebRequestHelper>();
  StartUp();
}

void code_tessel::onConfigFailed() { quit(kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR); }

void code_tessel::quit(const std::string& reason) {
  platform::alert(reason, kv_ConstVars::LAUNCHER_APPLICATION_CONFIRM);
  qd_Helper::exit(1);
}

void code_tessel::StartUp() {
  kv_CoreConfig::InitConsVar();
  try {
    create<kv_AtlasFactory>(kv_AtlasConfig::fromFile());
  } catch (const std::exception& error) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::System, "failed to read the atlas configuration", &error);
    return quit(error.what());
  }
  const kv_Rectangle viewport = GetOrignalViewPort();
  add<&code_tessel::onInitialized>(kv_EngineEvent::INITIALIZE, this);
  Initialize(viewport,
             {viewport.width / kv_Vars::DefaultFitScreenWidth, viewport.height / kv_Vars::DefaultFitScreenHeight});
}

// The design screen grows in one direction until it has the screen's aspect ratio.
kv_Rectangle code_tessel::GetOrignalViewPort() const {
  kv_Rectangle screen;
  qd_EtcHelper::GetScreenViewPort(*qd_Helper::stage(), screen);
  const double ratio = screen.width / screen.height;
  if (ratio > kv_Vars::DefaultAspectRatio)
    kv_Vars::DefaultFitScreenWidth = int(ratio * kv_Vars::NO_SCALE_SCREEN_HEIGHT);
  if (ratio < kv_Vars::DefaultAspectRatio)
    kv_Vars::DefaultFitScreenHeight = int(kv_Vars::NO_SCALE_SCREEN_WIDTH / ratio);
  kv_Vars::DefaultAspectRatio = ratio;
  return screen;
}

// --- The order of start-up ---

// Each line also tells its end: they are undone in reverse order. Workers read the tables while the GPU's driver
// compiles the programs.
void code_tessel::_initialize_singleton(const kv_Call<>& loaded) {
  kv_DataFactory::Initialize({this, [this, loaded](int) { onTablesLoaded(loaded); }}), atEnd(kv_DataFactory::reset);
  create<kv_Context3DManager>(Context3DProxy());
  kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT), atEnd(kv_ResourceFactory::disposeAll);
}

// Tables that are missing were reported; what needs none of them works.
void code_tessel::onTablesLoaded(const kv_Call<>& loaded) {
  atEnd([] { kv_TextL10N::INST().dispose(); });
  atEnd(kv_BattleEventHelper::reset), atEnd(qd_ActHelper::reset);
  atEnd(kv_ResetSound);  // after the screens, which still pause their music
  atEnd([] { kv_ControlFactory::reset(); });
  atEnd([] { kv_CaretManager::reset(), kv_TextPictures::clear(), kv_FontMgr::ForceUsingDefaultFont = false; });
  kv_Portal::makeSign = kv_MakePortalSign;
  atEnd(kv_SimpleButton::forgetGlows);
  atEnd(kv_ScrollArrows::reset);
  kv_ControlFactory::Register<kv_ItemIcon>();
  create<kv_PopupManager>();  // a screen that is disposed of closes its dialogs
  create<kv_UIMgr>();
  kv_UIMgr::INST->registerScreens(gameScreens());
  create<kv_SoundManager>(kv_PlaceInView);
  create<kv_IconFactory>();
  create<qd_SharedResource>();
  create<kv_Slice9PanelFactory>();
  create<kv_Juggler>();
  create<kv_EventScheduleMgr>();
  create<kv_SignalSafety>();
  create<kv_EffectMgr>(), atEnd([] { kv_EffectMgr::MAX_EFFECT = kv_EffectMgr::DEFAULT_MAX_EFFECT; });
  create<kv_EntityEffectPool>();
  create<kv_SnapshotFactory>(Context3DProxy(), *Renderer());
  create<kv_SoundDuckingManager>();
  create<kv_EquipManager>();
  create<kv_ShadowRenderer>();

  registerFeatures(), atEnd(kv_NetworkUtil::reset);
  kv_Make<kv_UserDB>(), atEnd(kv_UserDB::reset);
  vs_Vars::BuilderCommands = m_config->allowsBuilderCommands(), atEnd(vs_VirtualServer::reset);
  atEnd([] { qd_CharStatsHelper::reset(), kv_MissionHelper::reset(), GameEventHelper::reset(); });

  kv_SnapshotFactory::INST->setReady(kv_AtlasFactory::IsValid);
  kv_EffectMgr::INST->clearEntityEffects = {kv_EntityEffectPool::INST,
                                            [] { kv_EntityEffectPool::INST->DestoryForce(); }};

  updateEachFrame<kv_EffectMgr>();
  updateEachFrame<kv_SoundManager>();
  updateEachFrame<kv_SoundDuckingManager>();
  updateEachFrame<kv_Juggler>();
  updateEachFrame<kv_EventScheduleMgr>();

  kv_ResourceFactory::ReserveEvent({this, [loaded] {
                                      kv_TextL10N::INST().LoadTextXml();
                                      kv_UIMgr::INST->Initialize();
                                      kv_SoundDuckingManager::INST->Initialize();
                                      loaded();
                                    }});
}

template <class T, class... Args>
void code_tessel::create(Args&&... args) {
  atEnd([made = kv_Make<T>(std::forward<Args>(args)...)] { made->dispose(); });
}

template <class T>
void code_tessel::updateEachFrame() {
  AddService({T::INST, [](double elapsed) { T::INST->Update(elapsed); }});
}

void code_tessel::_dispose_singleton() {
  for (; !m_ends.empty(); m_ends.pop_back()) m_ends.back()();
}

void code_tessel::DestoryResourceAll() {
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

kv_Ref<kv_IScene> code_tessel::_firstLayer() { return kv_UIMgr::INST; }

void code_tessel::onInitialized(int errorCode) {
  remove<&code_tessel::onInitialized>(kv_EngineEvent::INITIALIZE, this);
  kv_Debugger::FatalAssert(errorCode == 0, "Error Failed to initialize engine!!!");
  if (errorCode != 0) return quit("Error Failed to initialize engine!!!");
  InputDevice()->Start();
  enterInputLayers(*this);
  stage()->add<&code_tessel::Event_ENTER_FRAME>(platform::Stage::ENTER_FRAME, this);
  Event_ENTER_FRAME();  // the first picture does not wait for the next tick
}

// --- The frame ---

void code_tessel::Event_ENTER_FRAME() {
  qd_EventHelper::ForceFlush();
  kv_NetworkUtil::Flush();
  Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_DISPATCH_EVENT);
  kv_NetworkUtil::Flush();
  {
    const platform::SoundBatch batch;  // distance, duckers and fades write over each other: only the last is heard
    Run(kv_RunningFilter::NEED_UPDATE);
  }
  kv_NetworkUtil::Flush();
  Run(kv_RunningFilter::NEED_RENDER);
  qd_EventHelper::DispatchEvent(1, {this, [this] { Run(kv_RunningFilter::NEED_LOOP_VSERVER); }});
  qd_EventHelper::ForceFlush();
}

void code_tessel::_loopVirtualServer() { vs_VirtualServer::INST().Loop(); }

void code_tessel::_renderScreenEffects(kv_IRenderer& renderer, EffectDepth depth) {
  kv_EffectMgr::INST->RenderScreen(renderer, depth);
}

void code_tessel::_showRestoring(bool on) {
  on ? qd_LoadingBarHelper::StartSemiLoading() : qd_LoadingBarHelper::EndSemiLoading();
}
