/*
 * Turns presses in the city into a selected user, a visit to a building or a walk. A fresh press
 * looks for an entity first: if one is hit, the press is used up and m_bProcPicking keeps it from
 * walking until the button is released. Buildings and their NPCs both lead to useBuilding, which
 * looks up the building's function and either opens its screen at once or gives the player a chase
 * to the NPC that opens it on arrival. All of this depends on the navigation being at its root.
 */
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/store_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "engine/mouse.h"
#include "game/actors/entities/local_entity.h"
#include "game/actors/players/metropolis/metro_player.h"
#include "game/items/stores/store_screen.h"
#include "game/login/nuv_helper.h"
#include "game/menu/building_info_helper.h"
#include "game/menu/navi_handler.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/town_departures.h"
#include "game/town/town_keys.h"
#include "sound/effect_players.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

// What the city makes of keys and taps: whom a tap picks, and what its buildings do.

namespace {

using Result = kv_ReturnCodeType;
using T = kv_ConstTIDs;

constexpr int LOTTERY_SOUND = 196692;

NaviHandler& navigation() { return NaviHandler::INSTANCE(); }

bool isPicked(int entityType) {
  return entityType == EntityType::USER || entityType == EntityType::NPC ||
         entityType == EntityType::BUILDINGLEVEL_PROP;
}

}  // namespace

// --- Keys ---

int Step_MetroPolis::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreOnline::OnKeyboardEventProc(keyboard, device);
  if (answerTownKeys(keyboard)) PopupConfirmExit();
  return Result::S_OK_BREAK;
}

// --- Taps ---

int Step_MetroPolis::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  int result = Step_CoreOnline::OnMouseEventProc(mouse, touch, device);
  OnMouseOverFocus(mouse.IsLeaveOut());

  const kv_Point point = ConvertMousePos(mouse.CurPos());
  const int state = mouseWorker().CurState();
  if (state == ESceneMouseState::FIRST_DOWN) {
    // Decided once, on the first contact; the held state below goes by this answer for as long as
    // the press lasts.
    m_bProcPicking = pick(point);
    if (m_bProcPicking) return kv_SecondTap::notePick(), Result::S_OK_BREAK;
    mouseWorker().SetCanMove(true);
  } else if (ESceneMouseState::isHeld(state)) {
    mouseWorker().SetCanMove(!m_bProcPicking);
  } else if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) {
    m_bProcPicking = false;
    if (NUVHelper::ADDNUVPOINT_BEING) NUVHelper::ReqestGetNUVPoint();
  }

  // Reached by a press that hit nothing, and by held and released ones. The walk is tried if the
  // base class has left the input open.
  if (Result::CONTINUE(result)) result = ProcessEntityMove(point);
  // Input that was consumed without a new pick, such as a walk that was accepted, drops the
  // selected user and puts out the glow of the last building.
  if (Result::BREAK(result)) {
    unselect();
    if (const kv_Ref building = m_prevBuildEntity.lock()) building->Stop_PickEffect();
  }
  return result;
}

int Step_MetroPolis::ProcessEntityMove(kv_Point point) {
  return navigation().IsRoot() ? Step_CoreOnline::ProcessEntityMove(point) : int(Result::E_FAILED_CONTINUE);
}

bool Step_MetroPolis::pick(kv_Point point) {
  // Away from the root a press counts as used up although nothing was picked, so it neither
  // selects nor walks.
  if (!navigation().IsRoot()) return true;
  const kv_Ref<kv_FsmEntity> picked = PickingEntity(point);
  if (picked) ProcessPickingEntity(*picked, ESceneMouseState::FIRST_DOWN);
  return picked != nullptr;
}

// The one in front.
kv_Ref<kv_FsmEntity> Step_MetroPolis::PickingEntity(kv_Point point) {
  kv_Ref<kv_FsmEntity> picked;
  if (World())
    EntityFactory()->forEachInView([&](kv_CoreEntity& entity) {
      // The visitor's answer tells whether to go on, so the search ends at the first hit. An
      // entity that is no kv_FsmEntity casts to null, and the search continues behind it.
      if (entity.Enabled() && isPicked(entity.EType()) && entity.CanPicking(point, *World()))
        picked = dynamic_cast<kv_FsmEntity*>(&entity);
      return !picked;
    });
  return picked;
}

int Step_MetroPolis::ProcessPickingEntity(kv_FsmEntity& target, int mouseState) {
  Step_CoreOnline::ProcessPickingEntity(target, mouseState);
  // Stopped before the new effect starts. In the other order, a second tap on the same building
  // would put out the glow it had just lit.
  if (const kv_Ref building = m_prevBuildEntity.lock()) building->Stop_PickEffect();
  target.Play_PickEffect(EntityType::NPC);
  if (target.EType() == EntityType::USER) {
    select(target);
  } else if (target.EType() == EntityType::NPC) {
    useBuilding(target, qd_BuildingInfoHelper::FindBuildingingLevelInfoFromNpcCID(target.CID()));
  } else if (target.EType() == EntityType::BUILDINGLEVEL_PROP) {
    m_prevBuildEntity = &target;
    useBuilding(target, kv_DataFactory::BuildingLevelInfoData().Get(target.CID()));
  }
  return Result::S_OK_BREAK;
}

// --- Buildings. StopPlayer drops the walk that a walking player has just been told: only who stands still gets there.

void Step_MetroPolis::useBuilding(kv_FsmEntity& picked, const kv_BuildingLevelInfoType* level) {
  const auto* const building = level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
  // Also the way out for an NPC without a building, whose level comes in as null.
  if (!building) return;
  switch (building->m_eBuildingFunction) {
    case BuildingFunctionType::Craft: {
      const int first = kv_BuildTreeCIDListTable::INST().Get(building->m_cidKey, 1);
      // The row is looked up now and captured by value, as the callback outlives this call.
      walkTo(picked, *level,
             [row = kv_DataFactory::BuildingLevelInfoData().Get(first)] { navigation().OnUI_StoreCraft(row); });
      return StopPlayer();
    }
    case BuildingFunctionType::Store:
      return visitStore(picked, *level, Store_UI::StoreOf(building->m_cidKey));
    case BuildingFunctionType::Matching:
      // Needs no walk: the screen opens at once, and the player is stopped where it is.
      navigation().OnUI_MultiMatch();
      return StopPlayer();
    case BuildingFunctionType::Lottery:
      walkTo(picked, *level, [] { navigation().OnUI_FreeStore(); });
      if (picked.EType() == EntityType::NPC) kv_PlayerSe::Play(LOTTERY_SOUND);
      return StopPlayer();
    case BuildingFunctionType::Guild:
      // Opens at once as well, but leaves a walk going, since StopPlayer is not called.
      return navigation().OnUI_GuildCreate(level);
    default:
      return;
  }
}

void Step_MetroPolis::visitStore(kv_FsmEntity& picked, const kv_BuildingLevelInfoType& level,
                                 const kv_StoreInfoType* store) {
  if (!store) return;
  const int type = store->m_eStoreType;
  // A store of another type opens nothing, yet the player still stops.
  if (type == StoreCategoryType::GeneralStore || type == StoreCategoryType::TokenStore)
    walkTo(picked, level, [&level] { navigation().OnUI_StoreBuy(&level); });
  else if (type == StoreCategoryType::FellowPointStore)
    walkTo(picked, level, [&level] { navigation().OnUI_StoreFellowPoint(&level); });
  StopPlayer();
}

// To the building's NPC, also when the building itself was tapped.
void Step_MetroPolis::walkTo(kv_FsmEntity& picked, const kv_BuildingLevelInfoType& level, kv_Call<> open) {
  // 0 stands for not found yet. With a building tapped, the loop takes the first NPC whose CID the
  // level names and then stops; with an NPC tapped, the target is set and the loop ends at its
  // first entity. If none is found, no order is given and the screen stays closed.
  std::uint32_t target = picked.EType() == EntityType::NPC ? picked.ID() : 0;
  EntityFactory()->ForEach_All([&](const auto& entity) {
    if (target == 0 && entity.EType() == EntityType::NPC && entity.CID() == level.m_cidNPC_CID) target = entity.ID();
    return target == 0;
  });
  if (target != 0 && m_metroPlayer) m_metroPlayer->Reserve_ChaseAction(target, unlessCovered(std::move(open)));
}

void Step_MetroPolis::StopPlayer() {
  if (!m_metroPlayer || !m_metroPlayer->IsMoving()) return;
  // Cleared before the new move is reserved, or the clearing would drop that too. The short step
  // replaces the old order: from (10, 20, 0) the player goes to (11, 19, 0).
  m_metroPlayer->Reserve_Clear();
  m_metroPlayer->StopMoving();
  kv_Vector3D beside = m_metroPlayer->CurPos() + kv_Vector3D{1, -1, 0};
  m_metroPlayer->Reserve_Move(beside, false, true);
}
