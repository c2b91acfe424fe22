/*
 * Covers a scene's life from construction to disposal and the order of its frame. The constructor
 * makes everything but the world, which arrives later and goes during a teleport, so m_world is
 * tested before use. Update handles portals and the player's orders before InUpdate, and Render
 * wraps InRender between the back and front effects. OnEntering and OnLeaving pair up the
 * listeners, and dispose takes down what the constructor and the loading have made.
 */
#include "game/places/step_core_running.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "engine/vars.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/dragon/transformer_entity_manager.h"
#include "game/actors/entities/mouse_pointer_helper.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/players/player.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/props/instant_prop_factory.h"
#include "game/actors/step_battle_effect.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/places/minimap/minimap_helper.h"
#include "game/places/running/scroll_mover.h"
#include "game/scenes/popup_helper.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/world.h"
#include "world/maps/world_bg_sound.h"
#include "world/maps/world_env.h"

// Its life and its frame. The rest is in running/: scene_loading.cpp, scene_input.cpp and scene_portals.cpp.

namespace {

constexpr std::size_t MAX_KEPT_USERS = 3;

// Once there is an entity to zoom in on, and back when it has gone.
void followZoomTarget(kv_WorldEnv& environment) {
  if (environment.IsTargetZoomEnable()) environment.SetChangeToTargetZoom();
  else environment.SetBackToDefaultZoom();
  // The search comes after the decision, so what it finds counts from the next frame.
  environment.FindTargetEntity();
}

template <class T>
void disposeOf(kv_Ref<T>& held) {
  // The temporary reference holds the object until the call returns, even if its disposal leads
  // back here and clears the member.
  kv_SafeDispose(kv_Ref(held).get());  // still to be found while it goes
  held = nullptr;
}

}  // namespace

Step_CoreRunning* Step_CoreRunning::running() { return dynamic_cast<Step_CoreRunning*>(kv_RunningScene()); }

// What a piece reserves itself comes in the same pass.
void Step_CoreRunning::doReservedWork() {
  for (std::size_t i = 0; i < WorkOnEntered.size(); ++i) {
    // Copied, and reached by index, because the work may push to WorkOnEntered, and the vector may
    // then move its elements. The size is read anew each round: if the first of two pieces adds
    // one, three run.
    const kv_Call<> work = WorkOnEntered[i];
    work();
  }
  // Cleared only at the end, so IsHasReserveOnEntered stays true while the pieces run.
  WorkOnEntered.clear();
}

// Members are built in the order the header declares them, so m_instantPropFactory must stay
// declared ahead of m_instantProps, which is made from it.
Step_CoreRunning::Step_CoreRunning()
    : m_entities(kv_Make<kv_EntityFactory>()),
      m_instantPropFactory(kv_Make<kv_InstantPropFactory>()),
      m_instantProps(kv_Make<InstantEntityManager>(*m_instantPropFactory)),
      m_screenTarget(kv_Make<ScreenCoordEntity>(
          kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP), kv_ConstVars::CORERUNNING_SCREENTARGET_X,
          kv_ConstVars::CORERUNNING_SCREENTARGET_Y, kv_ConstVars::CORERUNNING_SCREENTARGET_DEPTH)),
      m_scrollMover(kv_Make<kv_ScrollMover>()) {
  SetVitalTag(kv_VitalType::READY);
  if (kv_EngineINST) m_viewPort = {0, 0, kv_EngineINST->GetViewPort().width, kv_EngineINST->GetViewPort().height};
  SetSceneScaling(kv_ConstVars::CORERUNNING_ZOOM_DEFAULT);
}

Step_CoreRunning::~Step_CoreRunning() = default;

// Dependents go before what they use: the scroll mover with its running tween first, the instant
// props before their factory, and the entities before the world they stand on.
void Step_CoreRunning::dispose() {
  disposeEffects();
  ClearPortalData();
  m_picked.clear();
  disposeOf(m_scrollMover);
  disposeOf(m_instantProps);
  disposeOf(m_instantPropFactory);
  disposeOf(m_entities);
  // Set only between ResetByTeleporting and LoadByTeleporting. A place that ends in that gap has
  // its player in no registry, so he is disposed of here.
  disposeOf(m_traveller);
  disposeOf(m_screenTarget);
  dropWorld();
  // These point to rows of the data tables, which the scene does not own, so they are merely
  // forgotten.
  m_missionInfo = nullptr;
  m_zoneInfo = nullptr;
  GamePlace::dispose();
}

void Step_CoreRunning::dropWorld() {
  qd_MiniMapHelper::setGuideTarget(nullptr);  // it stands on that map
  // The events that CreateWorldEx and FUNC_Loaded reserved hang on this world and lapse with it,
  // so a late callback does not reach a scene without a map.
  disposeOf(m_world);
}

void Step_CoreRunning::RegistCaching() { platform::trace("where?"); }

kv_IMap* Step_CoreRunning::World() const { return m_world.get(); }
IPlayer* Step_CoreRunning::commandedPlayer() const { return dynamic_cast<IPlayer*>(Player()); }

bool Step_CoreRunning::OnEntering() {
  GamePlace::OnEntering();
  // Centres the camera before the first frame instead of waiting for the first update.
  if (m_scrollMover) m_scrollMover->Update(Player(), World());
  using Event = kv_EventType_Information;
  kv_UserDB::AddEventListener<&Step_CoreRunning::onInformationOpened>(Event::OPEN_INFORMATION, this);
  kv_UserDB::AddEventListener<&Step_CoreRunning::onInformationCompleted>(Event::COMPLETE_INFORMATION, this);
  return true;
}

void Step_CoreRunning::OnLeaving() {
  SetSceneState(STATE_LEAVING);
  if (m_instantProps) m_instantProps->Clear();
  // One that stood above a place as a plain layer, as Step_Prepare_Login does, leaves that place as it is.
  const bool wasThePlace = !kv_RunningScene() || kv_RunningScene() == this;
  // These managers are shared between scenes, so a mere layer leaves them to the place below.
  // Props, music and listeners are the scene's own and go in either case.
  if (wasThePlace) {
    Step_BattleEffect::LeaveAll();
    kv_TransformerEntityManager::ClearAll();
    if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->Clear();
  }
  kv_BGMSceneMgr::INST().Leave(this);
  if (wasThePlace) kv_EngineINST->ResetAmbientColor();
  qd_MousePointerHelper::forgetOwners();
  GamePlace::OnLeaving();
  using Event = kv_EventType_Information;
  // Undoes the two registrations in OnEntering; a listener added there needs its removal here.
  kv_UserDB::RemoveEventListener<&Step_CoreRunning::onInformationOpened>(Event::OPEN_INFORMATION, this);
  kv_UserDB::RemoveEventListener<&Step_CoreRunning::onInformationCompleted>(Event::COMPLETE_INFORMATION, this);
}

void Step_CoreRunning::Update(double elapsed) {
  ProcessPortal();
  if (m_world && m_world->Environment()) followZoomTarget(*m_world->Environment());
  // The local reference keeps the player alive while his reserved orders run, since one of them
  // may end the place.
  if (const kv_Ref<kv_CoreEntity> player = Player(); player && !player->IsGone() && commandedPlayer())
    commandedPlayer()->Reserve_Flush();
  if (IsGone()) return;  // a portal or an order has changed the place
  InUpdate(elapsed);
  // InUpdate may have disposed of the scene. The world is gone then too, so this test also guards
  // m_screenTarget.
  if (m_world) m_screenTarget->UpdateScreenGeometry(*m_world);  // the registry would lose it when the camera leaps
  qd_MousePointerHelper::Change(kv_eMousePointerType::NORMAL);
}

void Step_CoreRunning::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!isVisible()) return;
  {
    // The matrix is given back at the end of the block. Scaling and LocalMatrix thus apply to the
    // scene alone, while the back effects, drawn before them, and the front effects, drawn after
    // the block, keep their size.
    const kv_PushedOrigin pushed(0, 0);  // but not the colour: guides darken the layers above together with the scene
    renderEffects(renderer, DepthType::back);
    kv_MatrixStack::Current().prependScale(m_scaling, m_scaling, 1);
    kv_MatrixStack::Current().prepend(LocalMatrix());
    InRender(renderer, args);
    const int quality = GameOption::RenderingQuality();
    const bool isTown = IsHomeTown() || kind() == METROPOLIS;
    // A home town or the metropolis draws this extra pass from medium quality on, other places
    // only from high.
    if (m_world && quality >= (isTown ? GameOption::RENDERING_QUALITY_MEDIUM : GameOption::RENDERING_QUALITY_HIGH))
      m_world->RenderAfter(renderer, args);
  }
  if (!hasEffects(DepthType::front)) return;
  const kv_Pushed pushed;
  renderEffects(renderer, DepthType::front);
}

void Step_CoreRunning::renderWorld(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!m_world) return;
  // BgChange puts a plain colour in place of the map; the entities are drawn over either.
  if (kv_Vars::BgChange) renderer.FillRect(0, 0, int(m_viewPort.width), int(m_viewPort.height), kv_Vars::BGCOLOR, true);
  else m_world->Render(renderer, args);
  m_entities->Render(renderer, args);
}

void Step_CoreRunning::OnEnteringBgmScene() {
  if (m_world && m_world->BgSound()) m_world->BgSound()->PlayAtAll(m_zoneCid);
}

void Step_CoreRunning::OnLeavingBgmScene() {
  if (m_world && m_world->BgSound()) m_world->BgSound()->StopAtAll();
}

void Step_CoreRunning::PushUserCaching(const CPacket_USER_NOTIFY& notice) {
  const std::uint32_t uid = notice.m_UserData.m_ActorBasicInfo.m_uid;
  // A notice about the player himself is ignored, or his own entity would be removed below.
  if (!m_entities || (Player() && Player()->ID() == uid)) return;
  // Once three notices are kept, further ones are not stored, but their users' entities are still
  // removed.
  if (m_keptUsers.size() < MAX_KEPT_USERS) m_keptUsers.push_back(notice);
  // Remove only takes the entity out of the registry, as ResetByTeleporting relies on for the
  // player, so it has to be disposed of separately.
  kv_SafeDispose(m_entities->Remove(uid).get());
}

void Step_CoreRunning::PopupConfirmExit() {
  PopupHelper::askToExit(kv_TextL10N::INST().Get(kv_ConstTIDs::APPLICATION_EXIT));
}

void Step_CoreRunning::OnDeActiveMulti_Invite() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiInvite);
  // Over the world map or a feature the town's bar would cover theirs.
  const int hud = HudManager::INSTANCE().chosenSet();
  // Only the two town sets get their bar back; with another set chosen the navigation stays as it
  // is.
  if (hud == HUDCID::HomeTown_Stage) NaviManager::INSTANCE().ActiveNode(NaviNodeId::HOME_BAR);
  else if (hud == HUDCID::Metropolis_Stage) NaviManager::INSTANCE().ActiveNode(NaviNodeId::CITY_BAR);
}
