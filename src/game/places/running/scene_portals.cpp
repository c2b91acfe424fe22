/*
 * Notices when the player steps on or off a portal and carries him to another sector.
 * ProcessPortal compares what it detects with m_portalState, and InitializePortal notes the linked
 * sector and destination. PlayTeleportWithAnimation halts the player, shows the departure and goes
 * on to startTeleportLoading, which ends in OnPortal_SendActivate. From there a place calls
 * ResetByTeleporting and then LoadByTeleporting; the order matters, since no new world is built
 * while the old one stands.
 */
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/world/zone_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/actors/players/player.h"
#include "game/actors/players/remote_pos_sync.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/props/instant_prop_factory.h"
#include "game/actors/step_battle_effect.h"
#include "game/places/running/scroll_mover.h"
#include "game/places/step_core_running.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/ticker/system_messages.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "world/effect_helper.h"
#include "world/entities/entity_factory.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"
#include "world/paths/world_helper.h"

// A running scene's portals, and its way from one sector to the next.

namespace {

constexpr int TELEPORT_INPUT_LOCK_MS = 10000;

}  // namespace

void Step_CoreRunning::ClearPortalData() {
  // A sector of -1 means that the way leads out of this place; startTeleportLoading tells the two
  // cases apart by its sign.
  m_portalSector = m_portalDestination = -1;
  m_portal = nullptr;
  m_portalState = PORTAL_NONE;
}

// The lock ends with this statement, so the pointer is good only as long as something else holds
// the portal.
kv_Portal* Step_CoreRunning::PortalActivated() const { return m_portal.lock().get(); }

void Step_CoreRunning::ProcessPortal() {
  if (const kv_Ref<kv_Portal> portal = PortalManager::Detecting(World(), Player())) {
    // Standing still does not repeat the step: the first detection moves PORTAL_NONE to
    // PORTAL_STEP_ON, which matches neither condition on the next call. After stepping off, the
    // same portal counts again. PORTAL_COMPLETE_LOADED matches nothing here either, so a player
    // who arrives on a portal does not set it off until the state changes.
    const bool isNew = m_portalState == PORTAL_NONE && portal.get() != PortalActivated();
    if (isNew || m_portalState == PORTAL_STEP_OFF || m_portalState == PORTAL_RECV_STEP_OFF) OnPortal_StepOn(*portal);
  } else if (PortalActivated() && (m_portalState == PORTAL_STEP_ON || m_portalState == PORTAL_RECV_STEP_ON)) {
    // The argument says whether the server had answered the step on before the player left.
    OnPortal_StepOff(m_portalState == PORTAL_RECV_STEP_ON);
  }
}

void Step_CoreRunning::OnPortal_StepOn(kv_Portal& portal) {
  InitializePortal(portal);
  ChangePortalState(PORTAL_STEP_ON);
}

void Step_CoreRunning::OnPortal_RecvPrepare(int sectorIndex, int destination) {
  m_portalSector = sectorIndex;
  m_portalDestination = destination;
  ChangePortalState(PORTAL_RECV_PREPARE);
}

void Step_CoreRunning::InitializePortal(kv_Portal& portal) {
  // Remembered whatever the portal's type, so that ProcessPortal can notice the stepping off; the
  // target is filled in only for a portal that leads to a sector.
  m_portal = &portal;
  if (!portal.Info() || portal.Info()->m_ePortal_Type != PortalType::ToSector) return;
  const kv_ZoneExInfoType* const zone = kv_DataFactory::ZoneEx().Get(m_zoneCid);
  if (!zone || std::size_t(m_sectorIndex) >= zone->m_vecZoneSector.size()) return;
  const auto& links = zone->m_vecZoneSector[std::size_t(m_sectorIndex)].m_vecPortalLinker;
  if (std::size_t(portal.Index()) >= links.size()) return;
  // A portal's index is its row in the present sector's linker table: portal 2 takes its target
  // from links[2].
  m_portalSector = links[std::size_t(portal.Index())].m_nTarget_SectorIndex;
  m_portalDestination = links[std::size_t(portal.Index())].m_nTarget_DestinationIndex;
}

// Called at departure and again on arrival, so that no reserved order, position sync or drag from
// the old map moves the player on the new one.
void Step_CoreRunning::haltPlayer() {
  EntityHelper::StopAllRemotePosSync();
  if (IPlayer* const player = commandedPlayer()) player->Reserve_Clear();
  stopDragMove();
}

// The sector and destination arguments are for overrides. startTeleportLoading works from
// m_portalSector, which must be set before this is called.
void Step_CoreRunning::PlayTeleportWithAnimation(kv_Portal* portal, int, int) {
  Step_BattleEffect::LeaveAll();
  haltPlayer();
  showDeparture();
  qd_LoadingBarHelper::EndLoading();
  if (portal && !portal->IsGone())
    portal->PlayAnimation(kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0),
                          {this, [this] { startTeleportLoading(); }});
  else startTeleportLoading();
  if (kv_InputDevice* const device = kv_EngineINST->InputDevice()) device->clear();
  kv_EngineINST->OnLock_Input(TELEPORT_INPUT_LOCK_MS);
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(*this);
}

void Step_CoreRunning::showDeparture() {
  const auto travels = [](kv_CoreEntity& entity) {
    // Relies on the tags of the living being numbered below DEAD.
    return (entity.EType() == EntityType::USER || entity.EType() == EntityType::FELLOW) &&
           entity.VitalTag() < kv_VitalType::DEAD;
  };
  for (const kv_Ref<kv_CoreEntity>& entity : m_entities->Find_All(travels)) {
    const bool isOwn = entity->ID() == kv_UserDB::UserStatusModel().UID();
    if (entity->EType() == EntityType::FELLOW) {
      if (auto* const fellow = dynamic_cast<kv_MovingEntity*>(entity.get())) fellow->StopMoving();
    } else if (kind() == METROPOLIS && !isOwn) {
      // In the metropolis other users stay behind and show nothing; elsewhere every living user
      // found here departs.
      continue;
    }
    if (kv_EffectMgr::INST)
      kv_EffectMgr::INST->PlayFromKey(entity.get(), kv_VcommonEffectTable::TELEPORT_HIDING, DepthType::back);
    qd_EffectHelper::PlayOnGroundDepth(*entity, kv_VcommonEffectTable::TELEPORT_ING, DepthType::front, false);
    if (isOwn) EtcHelper::PrintIndicatingMessage(kv_TextL10N::INST().Get(kv_ConstTIDs::CORERUNNING_NEXTZONE));
  }
}

void Step_CoreRunning::callOffTeleport() {
  if (m_portalState == PORTAL_SEND_ACTIVATE) return;
  // In this state the departure may have locked the input, which would otherwise stay locked
  // although nobody travels.
  if (m_portalState == PORTAL_RECV_PREPARE) kv_EngineINST->OnUnLock_Input();
  // Back in PORTAL_NONE, a portal animation or a darkening screen still under way finds nothing
  // left to do when it calls back.
  ClearPortalData();
}

void Step_CoreRunning::startTeleportLoading() {
  if (m_portalState == PORTAL_NONE) return;    // it was called off
  const bool staysHere = m_portalSector >= 0;  // else the next place ends it
  // The state is tested again once the screen is black, as the teleport may be called off while it
  // darkens.
  const auto activate = [this] {
    if (m_portalState != PORTAL_NONE) OnPortal_SendActivate();
  };
  qd_LoadingBarHelper::StartLoading({this, activate}, nullptr, m_missionCid);
  if (staysHere) qd_LoadingBarHelper::EndLoading();
}

void Step_CoreRunning::ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone) {
  if (!Player()) return;
  m_traveller = Player();
  // Player and screen anchor leave the registry before its reset, because LoadByTeleporting
  // registers the same two again.
  m_entities->Remove(m_traveller->ID());
  m_entities->Remove(m_screenTarget->ID());
  m_instantProps->Clear();
  m_instantPropFactory->Clear();
  kv_BGMSceneMgr::INST().Leave(this);  // the next sector enters again
  dropWorld();
  // The size is read without building the map, so that the registry fits it before
  // LoadByTeleporting registers anyone.
  if (const auto size = qd_WorldHelper::LoadMapSize(sectorIndex, zone))
    m_entities->Reset(int(size->width), int(size->height));
}

bool Step_CoreRunning::LoadByTeleporting(int sectorIndex, int destination) {
  const kv_Ref<kv_CoreEntity> player = Player();
  const kv_ZoneExInfoType* const zone = kv_DataFactory::ZoneEx().Get(m_zoneCid);
  if (!player || !zone || !CreateWorldEx(sectorIndex, *zone, true)) return false;

  // If the destination is not found, the player keeps the coordinates he had on the old map.
  const kv_Vector3D arrival =
      m_world->FindDestinationPosition(std::uint32_t(destination), false).value_or(player->CurPos());
  haltPlayer();
  player->ResetPosFromPoint({arrival.x, arrival.y});
  m_scrollMover->Update(player.get(), World());
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(player.get());

  registerPlayer(*player);
  // Let go only now that the registry has the player again.
  m_traveller = nullptr;
  m_entities->Register(m_screenTarget, true);
  // Comes after the scroll mover has centred the new map on the player, since the anchor's place
  // follows the view.
  m_screenTarget->UpdateScreenGeometry(*m_world);
  m_instantProps->RegistHost(*player);
  return true;
}
