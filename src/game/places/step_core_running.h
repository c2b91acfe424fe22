#pragma once

#include <optional>
#include <vector>

#include "effect/effect_owner.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/places/running/mouse_worker.h"
#include "game/places/running/picking_buffer.h"
#include "game/scenes/place.h"
#include "objects/client_state.h"
#include "sound/bgm_scene.h"

class IPlayer;
class kv_ActorEntity;
class kv_InstantPropFactory;
class kv_Portal;
class kv_ScrollMover;
class kv_World;
class ScreenCoordEntity;
struct CPacket_MONSTER_NOTIFY;
struct CPacket_USER_NOTIFY;
struct kv_ZoneExInfoType;

// The base of every running scene: it owns the world of one sector and the entities on it, and has the camera, the
// pointer and the portals. A place is built while the loading screen is black, and ends that screen itself:
//   const auto place = kv_Make<Step_Hometown>();
//   if (place->CreateFromZoneEx(zone)) kv_EngineINST->EnterRunning(place);
//   else place->giveUp();
// FUNC_Loaded follows when the map's resources are in, OnLoadingComplete when those of its entities are; neither comes
// once the world is gone. Scenes without world and player, such as the login, simply never build one.
class Step_CoreRunning : public GamePlace, public kv_EffectOwner, public kv_IBGMScene, public PropScene {
 public:
  enum : int {
    PORTAL_NONE,
    PORTAL_STEP_ON,
    PORTAL_STEP_OFF,
    PORTAL_RECV_STEP_ON,
    PORTAL_RECV_STEP_OFF,
    PORTAL_SEND_ACTIVATE,
    PORTAL_RECV_PREPARE,
    PORTAL_COMPLETE_LOADED = 9
  };

  static Step_CoreRunning* running();  // null when no scene runs

  // Work for when the player has arrived in the next home town, or is led back to this one. No guide opens there while
  // some waits.
  static void ReserveOnEntered(kv_Call<> onEnter) { WorkOnEntered.push_back(std::move(onEnter)); }
  static bool IsHasReserveOnEntered() { return !WorkOnEntered.empty(); }

  Step_CoreRunning();
  void dispose() override;
  void RegistCaching() override;

  // --- Building ---

  // Sector and position count only when neither x nor y is 0; else the zone says where to start.
  virtual bool CreateFromZoneEx(int zoneCid, int sectorIndex = 0, kv_Point position = {});
  // The mission's fields are set last: CreatePlayer does not see them yet.
  virtual bool CreateFromMission(int missionCid, int sectorIndex = 0, kv_Point position = {}, bool isOnTester = false);
  void giveUp();  // after false: disposes of it, and ends the loading screen with a popup that ends the application

  // --- What it holds. All are null once it is disposed. ---

  kv_IMap* World() const final;
  kv_World* loadedWorld() const { return m_world.get(); }
  kv_EntityFactory* EntityFactory() const final { return m_entities.get(); }
  IPlayer* commandedPlayer() const;  // Player(), when it takes orders
  InstantEntityManager* InstantEntityMgr() const final { return m_instantProps.get(); }
  kv_InstantPropFactory* InstantPropFactory() const { return m_instantPropFactory.get(); }
  bool RunningOnTester() const { return m_isOnTester; }
  ScreenCoordEntity* ScreenTargetEntity() const { return m_screenTarget.get(); }
  kv_ScrollMover* ScrollMover() const { return m_scrollMover.get(); }

  // --- As a layer ---

  bool OnEntering() override;
  void OnLeaving() override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  void OnEnteringBgmScene() override;
  void OnLeavingBgmScene() override;
  void OnDeActiveMulti_Invite();

  // --- Pointer. A place calls the base's procedure, picks from PickBuf(), may allow moving, and ends with
  // ProcessEntityMove(). Points are in units of the scene. ---

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity&, int /*mouseState*/) override { return kv_ReturnCodeType::E_FAILED_CONTINUE; }
  void Clear_PickingEntity() { m_picked.clear(); }
  const PickingBuffer& Get_SortedPickingEntity(kv_Point point);  // picks only if it has been cleared
  const PickingBuffer& PickBuf() const { return m_picked; }
  kv_ActorEntity* PickingEnemyFirst(bool /*near*/ = false, kv_Point = {}) const;  // the one furthest back

  // --- Camera. The scaling stays within the constants' limits, and so that the view is no larger than the map. ---

  void SetSceneScaling(double scaling);
  double GetSceneScaling() const final { return m_scaling; }
  void setSceneScale(double scaling) final { SetSceneScaling(scaling); }
  double SceneScale() const final { return m_scaling; }
  double ZoomSceneScaling(double step);
  void RestoreZoomSceneScaling() { SetSceneScaling(m_previousScaling); }
  kv_Rectangle GetSceneViewPort() const final { return m_viewPort; }
  int ZoomDX() const { return m_zoomDx; }  // by how much the view shrank at the last change
  int ZoomDY() const { return m_zoomDy; }
  void WorldMapMoveSet(double x, double y);

  // --- Portals. The scene calls the first two, the server's answers the next three. Each sets its state. ---

  virtual void OnPortal_StepOn(kv_Portal& portal);
  virtual void OnPortal_StepOff(bool /*report*/) { ChangePortalState(PORTAL_STEP_OFF); }
  virtual void OnPortal_RecvStepOn() { ChangePortalState(PORTAL_RECV_STEP_ON); }
  virtual void OnPortal_RecvStepOff() { ChangePortalState(PORTAL_RECV_STEP_OFF); }
  virtual void OnPortal_RecvPrepare(int sectorIndex, int destination);
  virtual void OnPortal_SendActivate() { ChangePortalState(PORTAL_SEND_ACTIVATE); }  // the screen is black
  virtual void OnPortal_CompleteLoaded() { ChangePortalState(PORTAL_COMPLETE_LOADED); }
  int PortalState() const { return m_portalState; }
  void ChangePortalState(int state) { m_portalState = state; }

  // --- Notices that come while it loads. Nobody reads them back, so no handler may wait for that. ---

  bool MULTILOAD() const { return true; }
  bool MULTILOADUSER() const { return true; }
  void PushUserCaching(const CPacket_USER_NOTIFY& notice);  // and that user's entity goes
  void PushMonsterCaching(const CPacket_MONSTER_NOTIFY&) {}

 protected:
  ~Step_CoreRunning() override;

  static inline auto& WorkOnEntered = kv_ClientState<std::vector<kv_Call<>>>();
  static void doReservedWork();

  // Registers the player. A scene that has none cannot be built.
  virtual bool CreatePlayer(const kv_Vector3D& /*position*/) { return false; }
  virtual bool CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport);
  virtual void FUNC_Loaded(bool teleport);  // places call the base's first, in both
  virtual void OnLoadingComplete(bool teleport);
  void registerPlayer(kv_CoreEntity& player);
  void renderWorld(kv_IRenderer& renderer, const kv_IRenderableArgs* args);  // and its entities
  void PopupConfirmExit();                                                   // asks whether to end the application

  MouseWorker& mouseWorker() { return m_mouseWorker; }
  virtual int OnTouchEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device);  // two fingers zoom
  virtual void OnMouseOverFocus(bool leftStage = false);
  virtual void OnSelectMouseOver(kv_ActorEntity* actor);  // reddens it, in place of the one before
  virtual int ProcessEntityMove(kv_Point point);
  virtual bool CanDragMoving(const PickingBuffer& picked) const { return !picked.front(); }
  void stopDragMove(std::optional<kv_Vector3D> target = std::nullopt);

  void ClearPortalData();
  int PortalSectorIndex() const { return m_portalSector; }
  int PortalDestIndex() const { return m_portalDestination; }
  kv_Portal* PortalActivated() const;  // null once its sector has gone
  virtual void InitializePortal(kv_Portal& portal);
  // Ends in OnPortal_SendActivate, where a place calls the next two. Only player and screen anchor outlive them.
  virtual void PlayTeleportWithAnimation(kv_Portal* portal, int sectorIndex, int destination);
  void callOffTeleport();  // and any stay on a portal, unless the next sector loads already
  virtual void ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone);
  virtual bool LoadByTeleporting(int sectorIndex, int destination);

 private:
  void placeMapEntities();
  void dropWorld();
  void onInformationOpened();
  void onInformationCompleted();
  void ProcessPortal();
  void showDeparture();
  void startTeleportLoading();
  void haltPlayer();

  kv_Ref<kv_World> m_world;
  kv_Ref<kv_EntityFactory> m_entities;
  kv_Ref<kv_InstantPropFactory> m_instantPropFactory;
  kv_Ref<InstantEntityManager> m_instantProps;
  kv_Ref<ScreenCoordEntity> m_screenTarget;
  kv_Ref<kv_ScrollMover> m_scrollMover;

  bool m_isOnTester = false;
  std::vector<CPacket_USER_NOTIFY> m_keptUsers;

  MouseWorker m_mouseWorker;
  PickingBuffer m_picked;
  kv_Weak<kv_ActorEntity> m_reddened;
  kv_Vector3D m_multipliersBefore{1, 1, 1};  // its red, green and blue

  double m_scaling = 1, m_previousScaling = 1;
  kv_Rectangle m_viewPort;
  int m_zoomDx = 0, m_zoomDy = 0;

  kv_Weak<kv_Portal> m_portal;
  kv_Ref<kv_CoreEntity> m_traveller;  // the player, while it is in no registry
  int m_portalSector = -1, m_portalDestination = -1, m_portalState = PORTAL_NONE;
};
