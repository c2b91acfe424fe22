/*
 * Runs an editing session on top of a live town. Touches arrive in OnMouseEventProc and become
 * either a moved preview or a moved map, and a tap on something that stands is handed to the
 * subclass, which answers through select, showPreview and offerPlacing. The preview is owned here,
 * while the town and the selected entity are held weakly and looked up anew for each use. SetState
 * also rebuilds the screens, so the buttons must get their target after it. Update glides the map
 * and recolours the preview in each frame.
 */
#include "game/town/editing/step_hometown_build_base.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "engine/engine_helper.h"
#include "engine/mouse.h"
#include "game/actors/players/player.h"
#include "game/menu/navi_handler.h"
#include "game/places/step_core_running.h"
#include "game/town/editing/build_select_screen.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/network_util.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"
#include "world/paths/world_helper.h"

namespace {

constexpr int GLIDE_PART = 4;  // of the last movement, at each update

// The player's character, which may be on its way to somebody.
void setAside(kv_CoreEntity* player, bool aside) {
  // A town may have no player yet. Orders and movement are cleared only on the way out; the way
  // back just enables and shows the character, which then stands idle where it was stopped.
  if (!player) return;
  if (auto* const commanded = dynamic_cast<IPlayer*>(player); commanded && aside) commanded->Reserve_Clear();
  if (auto* const actor = dynamic_cast<kv_ActorEntity*>(player); actor && aside) actor->OnStop();
  player->setEnabled(!aside);
  player->setVisible(!aside);
}

// Both tests must hold: an entity of one of these types that is no kv_FsmEntity does not block a
// place.
bool takesRoom(const kv_CoreEntity& entity) {
  const int type = entity.EType();
  return (type == EntityType::NPC || type == EntityType::PROP || type == EntityType::BUILDINGLEVEL_PROP ||
          type == EntityType::DECO_PROP) &&
         dynamic_cast<const kv_FsmEntity*>(&entity);
}

// The two are taken as circles, and circles that just touch do not overlap: with radii 30 and 20,
// a distance of 50 is free and 49 is not.
bool overlap(const kv_CoreEntity& a, const kv_CoreEntity& b) {
  return qd_Vector3DHelper::Dist(a.CurPos(), b.CurPos()) < double(a.CollisionRadius()) + b.CollisionRadius();
}

}  // namespace

// --- Coming and going ---

void Step_HometownBuildBase::dispose() {
  // The selected entity belongs to the town, so it has to go back to its normal mode here, or it
  // would stay in edit mode after this scene is gone.
  ReleasePickedEntity();
  kv_CoreScene::dispose();
}

bool Step_HometownBuildBase::OnEntering() {
  const bool isEntered = kv_CoreScene::OnEntering();
  // Set before setAside is reached, since town() reads it. Without a town that has a map the scene
  // is still entered, but there is no character to put aside.
  m_town = Step_CoreRunning::running();
  forgetTouch();
  SetState(STATE_NORMAL);
  if (const auto held = town()) setAside(held->Player(), true);
  return isEntered;
}

void Step_HometownBuildBase::OnLeaving() {
  OnExit();
  // The character comes back before m_town is cleared, because afterwards town() gives null and
  // the player would stay hidden and disabled.
  if (const auto held = town()) setAside(held->Player(), false);
  m_town = {};
  kv_CoreScene::OnLeaving();
}

void Step_HometownBuildBase::OnExit() {
  // STATE_DISABLE matches neither opening branch of UpdateUI, so both screens are closed and none
  // takes their place.
  SetState(STATE_DISABLE);
  ReleasePickedEntity();
}

kv_Ref<Step_CoreRunning> Step_HometownBuildBase::town() const {
  // The returned reference keeps the town alive while the caller works with it, so callers hold it
  // in a local and do not lock m_town twice.
  const kv_Ref<Step_CoreRunning> held = m_town.lock();
  return held && held->World() ? held : nullptr;
}

void Step_HometownBuildBase::SetState(int state) {
  // An equal state is not skipped: setting it again closes and reopens the screen, which starts
  // afresh.
  m_eState = state;
  UpdateUI();
}

void Step_HometownBuildBase::UpdateUI() {
  kv_UIMgr* const screens = kv_UIMgr::INST;
  if (!screens) return;
  // Both are closed first, even the one about to open, so that at most one of them is up.
  // STATE_NORMAL then brings the list; STATE_NEW and STATE_EDIT bring the placement buttons.
  for (const int screen : {m_listScreen, int(UIFileCID::HometownBuildSelect)}) screens->ckey_deActive(screen);
  if (m_eState == STATE_NORMAL) screens->ckey_active(m_listScreen);
  else if (m_eState != STATE_DISABLE) screens->ckey_active(UIFileCID::HometownBuildSelect);
}

// --- The preview ---

kv_Vector3D Step_HometownBuildBase::viewCentre() const {
  const kv_Ref<Step_CoreRunning> held = town();
  if (!held) return {};
  // Half the view's size is a screen point, so a view of 1280 by 720 asks for the map position
  // under (640, 360). Without a town the result is the map's origin.
  const kv_Rectangle view = held->GetSceneViewPort();
  return held->World()->ConvScreenToLogic({view.width / 2, view.height / 2});
}

void Step_HometownBuildBase::showPreview(kv_Ref<Home_CoreEntity> entity) {
  // The one before goes first, even when the new entity turns out to be null; then there is simply
  // no preview. Registering comes before the colour, which depends on the place and on who is
  // around it.
  ReleasePrevEntity();
  m_PrevEntity = std::move(entity);
  if (!preview()) return;
  preview()->ChangeMode(Home_CoreEntity::CREATE);
  if (const auto held = town()) held->EntityFactory()->Register(m_PrevEntity);
  showWhetherItFits();
}

void Step_HometownBuildBase::ReleasePrevEntity() {
  // The buttons drop their target before it is disposed, so they are not left pointing at an
  // entity that is gone.
  if (auto* const buttons = kv_AwakeScreen<Build_SelectUI>(UIFileCID::HometownBuildSelect))
    buttons->ClearTargetEntity();
  // The member is emptied before dispose runs, so whatever that sets off finds no preview; the
  // temporary reference keeps the object alive until the call returns.
  kv_SafeDispose(std::exchange(m_PrevEntity, nullptr).get());  // the town's registry forgets it
}

void Step_HometownBuildBase::offerPlacing(int state, int buttons) {
  // This comes first because it reopens the button screen and so loses any target given earlier.
  // Without a preview the state has changed all the same, but the buttons get nothing to act on.
  SetState(state);
  auto* const screen = kv_AwakeScreen<Build_SelectUI>(UIFileCID::HometownBuildSelect);
  if (!screen || !preview()) return;
  screen->SetTargetInfo(preview());
  screen->ChangeState(buttons, preview()->CurPos());
}

void Step_HometownBuildBase::showWhetherItFits() {
  if (!preview()) return;
  preview()->setLocalColor(IsBuildable(*preview()) ? kv_ColorMatrix() : kv_ColorMatrix::tint(1, 0, 0, 1));
}

// Parts count as well, since a home entity may consist of several registered ones.
bool Step_HometownBuildBase::isBeingEdited(const kv_CoreEntity& entity) const {
  const auto holds = [&](const Home_CoreEntity* edited) { return edited && edited->consistsOf(entity); };
  return holds(preview()) || holds(selected().get());
}

bool Step_HometownBuildBase::IsBuildable(const Home_CoreEntity& entity) const {
  const kv_Ref<Step_CoreRunning> held = town();
  if (!held) return true;
  // Gives true for whatever does not stand in the way. The edited entities are exempt, or a
  // preview moved by less than its own size would collide with the original it is a copy of.
  const auto leavesRoom = [&](const kv_CoreEntity& other) {
    return !takesRoom(other) || entity.consistsOf(other) || isBeingEdited(other) || !overlap(other, entity);
  };
  const kv_Vector3D& place = entity.CurPos();
  // The ground is asked first and is a cheap test of one point; only then are the entities in view
  // compared. Anything out of view is not looked at.
  return qd_WorldHelper::IsCan_MovePosition(held->World()->Grid(), place.x, place.y) &&
         held->EntityFactory()->forEachInView(std::cref(leavesRoom));
}

// --- The selection ---

void Step_HometownBuildBase::select(Home_CoreEntity& entity) {
  // This also drops the preview, so a subclass has to call showPreview after select and not
  // before. Selecting the same entity twice takes it through NORMAL and back to EDIT.
  ReleasePickedEntity();
  m_SelectedEntity = &entity;
  entity.ChangeMode(Home_CoreEntity::EDIT);
}

void Step_HometownBuildBase::ReleasePickedEntity() {
  ReleasePrevEntity();
  // Null when the entity has vanished from the town in the meantime; then there is no mode to
  // restore.
  if (const auto entity = selected()) entity->ChangeMode(Home_CoreEntity::NORMAL);
  m_SelectedEntity = {};
}

void Step_HometownBuildBase::endEditing() {
  SetState(STATE_NORMAL);
  ReleasePickedEntity();
}

void Step_HometownBuildBase::sendCommand(int command, kv_Point position, int cash) {
  if (const auto entity = selected())
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_HOMETOWN_COMMAND_REQ{
        .m_sCommand = command, .m_ObjectUID = entity->GetNetPropUID(), .m_vPos = position, .m_nCash = cash});
}

void Step_HometownBuildBase::endMove(int command) {
  // A preview that cannot stand leaves state and selection untouched, so the player can go on
  // dragging.
  if (!preview() || !IsBuildable(*preview())) return;
  const kv_Point to{preview()->CurPos().x, preview()->CurPos().y};
  const auto entity = selected();
  // Only x and y are compared. If they are equal no command goes out, but editing still ends
  // below. The command and the effect need the selected entity, so both precede endEditing.
  if (entity && to != kv_Point{entity->CurPos().x, entity->CurPos().y}) {
    sendCommand(command, to);
    if (kv_EffectMgr::INST)
      kv_EffectMgr::INST->PlayFromKey(entity.get(), kv_ConstVars::HOMETOWNBUILD_EFFECT_PLACE, DepthType::back);
  }
  endEditing();
}

// --- Touches. None gets to the town. ---

int Step_HometownBuildBase::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  const kv_Ref<Step_CoreRunning> held = town();
  if (!held) return kv_ReturnCodeType::S_OK_BREAK;
  const kv_Point point = held->ConvertMousePos(mouse.CurPos());
  // Runs for each event, also while dragging. After it at most one of press, release and drag is
  // taken, and a drag counts only once a press has been seen here.
  hover(*held, point, mouse.IsLeaveOut());
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) press(*held, point);
  else if (mouse.IsKeyUp(kv_MouseType::LBUTTON)) release(point);
  else if (m_bDragging && mouse.IsMovingOnce()) drag(*held, point);
  return kv_ReturnCodeType::S_OK_BREAK;
}

// Each entity under the pointer is asked, the preview too, and may choose the pointer's shape. But what is being edited
// gets no outline, which would shine through it and hide that it is red.
void Step_HometownBuildBase::hover(Step_CoreRunning& town, kv_Point point, bool hasLeft) {
  m_picked.build(*town.EntityFactory(), *town.World(), point, EntityType::None);
  kv_CoreEntity* const front = hasLeft ? nullptr : m_picked.front();
  town.EntityFactory()->SetMouseOver(front && !isBeingEdited(*front) ? front : nullptr);
}

void Step_HometownBuildBase::press(Step_CoreRunning& town, kv_Point point) {
  // Decided once at the press and kept until the release, so a fast drag that leaves the preview
  // behind does not switch to moving the map.
  m_bPrevPicked = PickingPreviewEntity(point) != nullptr;
  m_bDragging = true;
  m_TouchedPos = point;
  m_OriginMapPos = {town.World()->CurPos().x, town.World()->CurPos().y};
  // Only a map without a preview glides on after the finger is lifted; while something is being
  // placed, the map stops with the finger.
  if (!preview()) m_Reducer.start(point);
  // In STATE_NEW a touch beside the preview can only move the map. In STATE_EDIT it may also
  // choose another entity, which replaces the selection.
  if (m_bPrevPicked || (m_eState != STATE_NORMAL && m_eState != STATE_EDIT)) return;

  const auto isEditable = [this](kv_CoreEntity& entity, kv_Point at, const kv_IGeometryWorld& world) {
    return entity.EType() == m_editedType && entity.CanPicking(at, world);
  };
  const auto picked = town.EntityFactory()->Picking(point, isEditable);
  const kv_Ref first = picked && !picked->empty() ? picked->front() : nullptr;
  // Only the first of those hit is considered, and it is ignored if it is no Home_CoreEntity.
  if (auto* const target = dynamic_cast<Home_CoreEntity*>(first.get())) ProcessPickingEntity(*target);
}

// While a page is open over the town, any touch means the preview.
Home_CoreEntity* Step_HometownBuildBase::PickingPreviewEntity(kv_Point point) const {
  const kv_Ref<Step_CoreRunning> held = town();
  const NaviHandler& navigation = NaviHandler::INSTANCE();
  if (!held || !preview()) return nullptr;
  const bool isAimed = navigation.IsHomeTown() && navigation.IsRoot();
  return !isAimed || preview()->CanPicking(point, *held->World()) ? preview() : nullptr;
}

void Step_HometownBuildBase::release(kv_Point point) {
  // The exchange makes a release without a press harmless, such as the one that follows
  // forgetTouch.
  if (std::exchange(m_bDragging, false) && !preview()) m_Reducer.end(point);
  m_bPrevPicked = false;
}

void Step_HometownBuildBase::forgetTouch() {
  m_bDragging = m_bPrevPicked = false;
  // A new reducer has no speed left over, so the map does not glide on from a touch that was cut
  // off.
  m_Reducer = makeReducer();
}

void Step_HometownBuildBase::drag(Step_CoreRunning& town, kv_Point point) {
  kv_IMap& map = *town.World();
  if (m_bPrevPicked && preview()) {
    const kv_Vector3D to = map.ConvScreenToLogic(point);
    // The position is held within the map: on one 2000 wide, x = -35 becomes 0 and x = 2100
    // becomes 2000. It follows the pointer even onto bad ground, where only the colour changes.
    preview()->ResetPos({std::clamp(to.x, 0., double(map.Width())), std::clamp(to.y, 0., double(map.Height())), 0});
    return showWhetherItFits();
  }
  if (!preview()) m_Reducer.SetMovingPos(point.x, point.y);
  // Reckoned from where the touch began, so small errors do not add up. The map's y runs against
  // the screen's: with the camera at (500, 400), a drag from (100, 100) to (130, 90) asks for
  // (470, 390).
  town.WorldMapMoveSet(m_OriginMapPos.x - (point.x - m_TouchedPos.x), m_OriginMapPos.y + (point.y - m_TouchedPos.y));
}

// --- The frame ---

void Step_HometownBuildBase::Update(double) {
  const kv_Ref<Step_CoreRunning> held = town();
  if (!held) return;
  m_Reducer.Update();
  // A glide of (8, 4) moves the map by (2, -1), with y turned round as in drag. The elapsed time
  // is not used, so the pace depends on how often this is called.
  if (const kv_Point glide = m_Reducer.MovingDistPerTime(); glide != kv_Point())
    held->World()->OnMove(glide.x / GLIDE_PART, -glide.y / GLIDE_PART);
  showWhetherItFits();  // its model may have arrived, or somebody may have gone there
}

// The town draws a preview that stands in its registry.
void Step_HometownBuildBase::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const kv_Ref<Step_CoreRunning> held = town();
  if (!held || !preview() || held->EntityFactory()->IsExist(preview()->ID())) return;
  const kv_Pushed pushed;
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  // Starting from identity keeps transforms already on the stack out of the preview's place. A
  // position that cannot be converted is drawn at the screen's origin.
  matrix.identity();
  qd_EngineHelper::ApplyScalingAll(matrix);
  const kv_Point place = held->World()->ConvLogicToScreen(preview()->CurPos()).value_or(kv_Point{});
  matrix.prependTranslation(place.x, place.y);
  preview()->Render(renderer, args);
}
