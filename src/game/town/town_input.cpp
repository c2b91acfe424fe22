/*
 * Turns a press on the home town into a selection or a walk. The base step sees the event first;
 * then a press is tested against people and buildings, and a hit reserves an action that the
 * player carries out after walking up to the target. m_bProcPicking remembers from the press to
 * the release whether something was hit, so that holding the button does not also start a walk.
 * The two twinkle ids keep the effects under the selection, 0 meaning none.
 */
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "engine/mouse.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/home_player.h"
#include "game/login/nuv_helper.h"
#include "game/menu/navi_handler.h"
#include "game/story/portrait_manager.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "game/town/step_hometown.h"
#include "game/town/town_keys.h"
#include "sound/effect_players.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

// What the home town makes of keys and taps.

namespace {

using Result = kv_ReturnCodeType;

constexpr int PICK_SOUND = 196692;

bool isOfTown(const kv_CoreEntity& entity) {
  return entity.EType() == EntityType::NPC || entity.EType() == EntityType::BUILDINGLEVEL_PROP;
}

bool isPickable(kv_CoreEntity& entity, kv_Point point, const kv_IGeometryWorld& world) {
  return isOfTown(entity) && entity.CanPicking(point, world);
}

// A refusal and a missing manager both give 0, which the twinkle fields read as no effect.
std::uint32_t playBehind(kv_FsmEntity& entity, int key, bool repeat) {
  if (!kv_EffectMgr::INST) return 0;
  const int id = kv_EffectMgr::INST->PlayFromKey(&entity, key, DepthType::back, {.repeat = repeat});
  return id == kv_EffectMgr::REFUSED ? 0 : std::uint32_t(id);
}

// The id is zeroed before the effect is stopped, so a second call does nothing, and no old id
// stays behind when the manager is gone.
void stop(std::uint32_t& effect) {
  if (const auto id = std::exchange(effect, 0); id != 0 && kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(int(id));
}

template <class Target>
kv_Call<> actionOf(Target& target) {
  return unlessCovered({&target, [&target] { target.ProcessAction(); }});
}

}  // namespace

// --- Keys ---

int Step_Hometown::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  if (answerTownKeys(keyboard)) PopupConfirmExit();
  return Result::S_OK_BREAK;
}

// --- Taps ---

int Step_Hometown::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  const int result = Step_CoreRunning::OnMouseEventProc(mouse, touch, device);
  OnMouseOverFocus(mouse.IsLeaveOut());
  if (!Result::CONTINUE(result)) {
    hideCursor();
    StopPickEffect();
  }

  const kv_Point point = ConvertMousePos(mouse.CurPos());
  const int state = mouseWorker().CurState();
  // Only a press ends here when the base step has used the event up. Later states go on, so that
  // the release can still reset m_bProcPicking.
  if (!Result::CONTINUE(result) && state == ESceneMouseState::FIRST_DOWN) return result;  // that press is over
  if (state == ESceneMouseState::FIRST_DOWN) {
    if (PortraitMgr::INST && std::exchange(PortraitMgr::INST->interactionEndClickSkip, false)) hideCursor();
    m_bProcPicking = ProcessPicking(point, state);
    // Returning here keeps the press that picked from reaching ProcessEntityMove.
    if (m_bProcPicking) return kv_SecondTap::notePick(), Result::S_OK_BREAK;
    hideCursor();
    mouseWorker().SetCanMove(true);
  } else if (ESceneMouseState::isHeld(state)) {
    mouseWorker().SetCanMove(!m_bProcPicking);
  } else if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) {
    if (NUVHelper::ADDNUVPOINT_BEING) NUVHelper::ReqestGetNUVPoint();
    m_bProcPicking = false;
  }
  return ProcessEntityMove(point);
}

// A press beside an open screen of the menu is used up, too.
bool Step_Hometown::ProcessPicking(kv_Point point, int mouseState) {
  // True without a target: the caller takes it for a hit, so the player does not walk while this
  // press is held.
  if (!NaviHandler::INSTANCE().IsRoot()) return true;
  const kv_Ref<kv_FsmEntity> target = pickedEntity(point);
  if (target) ProcessPickingEntity(*target, mouseState);
  return bool(target);
}

// The one in front.
kv_Ref<kv_FsmEntity> Step_Hometown::pickedEntity(kv_Point point) const {
  const auto picked = EntityFactory() ? EntityFactory()->Picking(point, isPickable) : std::nullopt;
  return picked && !picked->empty() ? dynamic_cast<kv_FsmEntity*>(picked->front().get()) : nullptr;
}

int Step_Hometown::ProcessPickingEntity(kv_FsmEntity& target, int mouseState) {
  if (auto* const npc = dynamic_cast<Home_Npc*>(&target)) selectNpc(*npc);
  else if (auto* const building = dynamic_cast<Home_Building*>(&target)) selectBuilding(*building);
  else if (isOfTown(target)) return Step_CoreRunning::ProcessPickingEntity(target, mouseState);  // a worker
  return Result::S_OK_BREAK;
}

void Step_Hometown::selectNpc(Home_Npc& npc) {
  if (!m_player) return;
  m_player->Reserve_ChaseAction(npc.ID(), actionOf(npc));
  kv_PlayerSe::Play(PICK_SOUND);
  // Another tap on the same NPC renews the reserved action and the sound, but its mark and effect
  // are not started again.
  if (!m_pTargetIndicator || m_pTargetIndicator->targetID() == npc.ID()) return;
  m_pTargetIndicator->ShowOnOnlyNpcEffect(&npc);
  if (m_SelNPCTwinkleEfxId != 0) StopPickEffect();
  m_SelNPCTwinkleEfxId = playBehind(npc, kv_ConstVars::HOMETOWN_EFFECT_PICK01, false);
}

void Step_Hometown::selectBuilding(Home_Building& building) {
  if (!m_player) return;
  m_player->Reserve_ChaseAction(building.ID(), actionOf(building));
  if (m_SelBuildingTwinkleEfxId != 0) StopPickEffect();
  // This one plays once and needs no id; only the repeating one below has to be stopped later.
  playBehind(building, kv_ConstVars::HOMETOWN_EFFECT_PICK01, false);
  m_SelBuildingTwinkleEfxId = playBehind(building, kv_ConstVars::HOMETOWN_EFFECT_PICK02, true);
}

void Step_Hometown::StopPickEffect() {
  stop(m_SelNPCTwinkleEfxId);
  stop(m_SelBuildingTwinkleEfxId);
}

void Step_Hometown::hideCursor() {
  if (!m_pTargetIndicator) return;
  m_pTargetIndicator->Hide();
  // Without this the next tap on the same NPC would be taken for a repeated one and show no mark.
  m_pTargetIndicator->setTargetID(0);
}

void Step_Hometown::StopPlayer() {
  if (!m_player || !m_player->IsMoving()) return;
  // Old reservations go first, or the clearing would drop the short move reserved below: from
  // (100, 50) to (101, 51).
  m_player->Reserve_Clear();
  m_player->StopMoving();
  kv_Vector3D beside = m_player->CurPos() + kv_Vector3D{1, 1, 0};
  m_player->Reserve_Move(beside, false, false);
}
