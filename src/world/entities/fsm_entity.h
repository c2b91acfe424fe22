#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "model/action_key.h"
#include "objects/call.h"
#include "resource/resource_cacher.h"
#include "world/actions/char_time_line.h"
#include "world/actions/mass_coordinator.h"
#include "world/entities/moving_entity.h"
#include "world/states/fsm_interfaces.h"

class kv_EquipArgs;
class kv_PhysMoverBase;
class kv_Resource_Model;
struct MoverDataBase;

// An entity with a look and a behaviour: a model in its clothes, and a state machine whose states move it and say which
// animation it plays. It is made in two steps, which kv_MakeEntity() takes:
//   auto portal = kv_MakeEntity<kv_Portal>(id, cid, index);
//   portal->Load(portal->Info()->m_Portal_Resource);
// An animation is named by its type: kv_FsmType::MakeAnimationType().
class kv_FsmEntity : public kv_MovingEntity, public fsm_IEntity, public kv_IResourceCacher {
 public:
  static constexpr int PICK_FLICKER_ONCEPLAY_EFF = 1255, PICK_SLOWLY_CONTINUE_EFF = 1263;  // keys of effects

  kv_FsmEntity(std::uint32_t id, int cid, int entityType, int alliance);
  virtual bool Create();  // makes the state machine, and enters no state
  void dispose() override;

  // --- States ---

  fsm_CoreFsmMgr* FSM() const override { return m_fsm.get(); }  // null for an entity without behaviour
  int GetCurStateType() const override { return m_stateType; }
  std::uint32_t GetCurAnimationType() const override { return m_animationType; }
  void SetCurStateType(int stateType, std::uint32_t animationType, const kv_StateAniSetInfo* info = nullptr) override;
  bool HandleMessage(const fsm_Message& message) override;  // swallows it
  void setDIR(std::uint32_t dir) override;
  virtual void SetActionKey(int actionKey) { m_CharTimeLine.SetActionKey(actionKey); }
  virtual void SetWeaponLoad(bool) {}
  virtual void ProcessAction() {}

  // --- Model ---

  // Lets go of the model that it had, and keeps the clothes. False when there is no such file. Radius, boxes and bounds
  // follow once it has loaded, at the local scale of that moment.
  virtual bool Load(std::string_view path);
  kv_Resource_Model* Model() const { return m_model.get(); }
  bool IsModelReady() const;
  void RegistCaching() override {}  // called when the model has loaded or failed
  virtual void dispose_resource();  // model and clothes

  // --- Animation. Each of the two facings has a clock of its own; these set both. ---

  virtual kv_Resource_MeshANI* GetCurAnimation() const;  // null while the model loads, and when it has none
  double GetCurAnimationTimeScale() const;
  const kv_MassAnitimeContainer* GetCurMassDataContainer() const;
  int GetAnimationTotalTick(std::uint32_t animationType) const;                      // ms
  void Reset_Animation(std::uint32_t animationType, double timeScale, bool repeat);  // waits for the model
  void Reset_AnimationToSec(std::uint32_t animationType, double seconds, bool repeat);
  void Reset_AnimationTimeScale(std::uint32_t animationType, double timeScale);  // without rewinding
  virtual double Update_Animation(double elapsed);                               // gives the seconds that it used
  void loopAnimation(double elapsed);  // the same, repeating it: also after the model has arrived or changed

  kv_CharTimeLine& CharTimeLine() { return m_CharTimeLine; }
  kv_MassCoordinator& MassCoordinator() { return m_MassCoordinator; }

  // --- The mover: it carries the entity through one time block of the animation, and ends with the state. ---

  // Null for a record that names no kind of mover.
  virtual kv_PhysMoverBase* StartPhysMover(kv_AniTimeController* clock, const kv_Vector3D& start,
                                           const kv_Vector3D& destination, const MoverDataBase& data,
                                           kv_Call<> completed = nullptr);
  virtual void EndPhysMover();
  bool hasUnfinishedMover() const;
  void RegistMoverCollider(std::uint32_t targetId, int actionKey);
  bool isAwaitingContacts() const;
  void ResetPhysMover(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity);

  void SetShaking_PrevPos() { m_prevShakingPos = CurPos(); }
  const kv_Vector3D& prevShakingPos() const { return m_prevShakingPos; }

  // --- Clothes. They show as their files arrive. ---

  bool TryToEquipFile(std::string_view path, int appearanceCid = 0);
  bool TryToUnEquipFile(std::string_view path);
  bool TryToUnEquipAll();
  virtual bool TryToEquipItemAppearance(int appearanceCid);  // false without such a row
  bool TryToUnEquipItemAppearance(int appearanceCid);
  // Wears what `putOn` puts on, each file once, and nothing else.
  void wearOnly(const std::function<void()>& putOn);
  std::uint32_t GetEquipID() const;  // 0 while it has never worn anything

  // --- Picking. Boxes are relative to the foot, in screen directions; a kind may have none. ---

  virtual const kv_Rectangle* PickAABB() const { return &m_pickBox; }  // all of it is hit
  virtual const kv_Rectangle* ViewAABB() const { return &m_viewBox; }  // the drawn pixels within it are hit
  bool CanPicking(kv_Point screen, const kv_IGeometryWorld& world) override;
  // A place of the view box: (0, 0) is the middle of its bottom edge, (0, 1) that of its top edge.
  std::optional<kv_Vector3D> GetLocalPosFromUV(double u, double v) const;

  void Play_PickEffect(int entityType);  // a flicker as an NPC has it, or the lasting glow of a building
  void Stop_PickEffect();
  bool isPlay_PickEffect() const;  // the glow

  kv_Matrix3D GetEffectOrigin() override;

 protected:
  ~kv_FsmEntity() override;

  virtual kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() = 0;  // initialised, or none
  virtual void LoadedCall() { onLoadToInit(); }
  virtual void onLoadToInit();
  virtual void FUNC_LoadedEquipRes(kv_EquipArgs&) {}  // a file has been put on
  virtual void onPhysMoverCollide(std::uint32_t hostId, std::uint32_t targetId, int actionKey);
  virtual void onCompdateUpdateMover();

  bool BeginUpdate(double elapsed) override;
  void InUpdatePhysicalEffect(double elapsed, kv_Vector3D& displayed) override;
  kv_Matrix3D CalcLocalMatrix() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void RenderShadowCall(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  virtual bool IsInCustomPickingBox(kv_Point local) const;
  virtual bool IsInMaximumPickingBox(kv_Point local) const;
  virtual bool IsColorPixel(kv_Point local) const;

  kv_Ref<kv_Resource_Model> m_model;
  kv_Ref<kv_EquipArgs> m_EquipArgs;
  kv_MassCoordinator m_MassCoordinator{*this};
  kv_CharTimeLine m_CharTimeLine{*this};

 private:
  void onLoaded();
  void dropModel();
  void dropClothes();
  std::uint32_t wardrobe();  // the id of its set, which is made if need be
  double mirror() const { return DIR() & (kv_eDIR::RIGHTDOWN | kv_eDIR::RIGHTUP) ? -1 : 1; }
  void renderSilhouette(kv_IRenderer& renderer, const kv_IRenderableArgs* args) const;
  void renderSimpleShadow(kv_IRenderer& renderer) const;

  int m_stateType = kv_FsmType::IDLE;
  std::uint32_t m_animationType = kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0);
  kv_Ref<fsm_CoreFsmMgr> m_fsm;
  kv_Ref<kv_PhysMoverBase> m_mover;
  kv_Rectangle m_viewBox{-32, -32, 64, 64}, m_pickBox = m_viewBox;
  int m_flickerEffect = 0, m_glowEffect = 0;
  std::vector<std::string>* m_outfit = nullptr;  // that is being put together
  kv_Vector3D m_prevShakingPos;
};

// Both steps of making one. Nothing when the second fails.
template <class Entity, class... Args>
kv_Ref<Entity> kv_MakeEntity(Args&&... args) {
  const kv_Ref<Entity> entity = kv_Make<Entity>(std::forward<Args>(args)...);
  if (entity->Create()) return entity;
  entity->dispose();
  return nullptr;
}
