/*
 * Ties an entity's states, model and animation clocks together. A state enters through
 * SetCurStateType(), which sets the animation type that later lookups combine with DIR(). Load()
 * swaps the model at once, but radius, boxes and bounds wait for a reserved event that ends in
 * onLoaded(). BeginUpdate() drives the state machine, InUpdatePhysicalEffect() shifts the
 * displayed position by the mover and the mass offset, and InRender() draws the current animation.
 * As m_model is set before its data has arrived, drawing asks IsModelReady() first.
 */
#include "world/entities/fsm_entity.h"

#include "files/path_helper.h"
#include "model/model.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"
#include "world/movers/phys_mover.h"
#include "world/states/core_fsm_mgr.h"
#include "world/states/fsm_message.h"

namespace {

// Without a model, or for a facing that lacks this animation, `change` is not called, so callers
// need no check of their own.
void forBothFacings(kv_Resource_Model* model, std::uint32_t animationType, auto&& change) {
  for (const std::uint32_t dir : kv_eDIR::ANI_DIR_LIST)
    if (kv_Resource_MeshANI* animation = model ? model->Get(animationType, dir) : nullptr) change(*animation);
}

void rewind(kv_Resource_MeshANI& animation, bool repeat) {
  animation.TimeController().Reset();
  animation.TimeController().setIsRepeat(repeat);
}

}  // namespace

kv_FsmEntity::kv_FsmEntity(std::uint32_t id, int cid, int entityType, int alliance)
    : kv_MovingEntity(id, cid, entityType, alliance) {}

kv_FsmEntity::~kv_FsmEntity() { dropClothes(); }  // the manager would keep them for ever

// CreateFsmManager() is pure virtual here, so the constructor cannot call it; that is why making
// an entity takes a second step.
bool kv_FsmEntity::Create() {
  m_fsm = CreateFsmManager();
  return true;
}

// The effects go first: their callbacks find the entity whole.
void kv_FsmEntity::dispose() {
  disposeEffects();
  EndPhysMover();
  dispose_resource();
  if (m_fsm) m_fsm->dispose();
  kv_MovingEntity::dispose();
}

// --- States ---

void kv_FsmEntity::SetCurStateType(int stateType, std::uint32_t animationType, const kv_StateAniSetInfo* info) {
  // The old state's mover and mass data go before the new type is stored, so neither carries over
  // into the new animation.
  if (IsGone()) return;
  EndPhysMover();
  m_MassCoordinator.ChangeMassDataContainer(nullptr);
  m_stateType = stateType;
  m_animationType = animationType;
  m_CharTimeLine.OnChangeAnimation(info);
}

bool kv_FsmEntity::HandleMessage(const fsm_Message& message) {
  platform::trace("HandleMessage {} from {} to {}", message.id, message.sender, message.receiver);
  return true;
}

void kv_FsmEntity::setDIR(std::uint32_t dir) {
  kv_MovingEntity::setDIR(dir);
  m_CharTimeLine.OnChangeDir();
}

// --- Model ---

bool kv_FsmEntity::Load(std::string_view path) {
  // The old model goes even if the new path leads nowhere. The path "none", in upper or lower
  // case, leaves the entity without a model and gives false.
  dropModel();
  if (!IsGone() && qd_PathHelper::ToLower(path) != "none")
    m_model = kv_ResourceFactory::Create<kv_Resource_Model>(path, kv_ResourceType::MODEL);
  m_CharTimeLine.OnChangeAnimation();
  if (!m_model) return false;
  kv_ResourceFactory::ReserveEvent({this, [this, model = kv_Weak(m_model.get())] {
                                      if (model.refersTo(m_model.get())) onLoaded();  // else another has its own call
                                    }});
  return true;
}

bool kv_FsmEntity::IsModelReady() const {
  const kv_Resource_Core* core = m_model ? m_model->core() : nullptr;
  return core && core->IsTag(kv_VitalType::READY);
}

// LoadedCall() sets the view box, so the bounds must come after it. The box counts y down the
// screen and the bounds count it upwards: a box with y -90 and height 100 has its bottom at 10,
// which gives bounds from y -10 with the same height. RegistCaching() is called for an invalid
// model too, but not once the entity has gone.
void kv_FsmEntity::onLoaded() {
  if (qd_ResourceHelper::IsValid(Model())) {
    LoadedCall();
    setLocalBounds({m_viewBox.x, -m_viewBox.bottom(), m_viewBox.width, m_viewBox.height});
  }
  if (!IsGone()) RegistCaching();
}

void kv_FsmEntity::onLoadToInit() {
  if (IsGone() || !qd_ResourceHelper::IsValid(Model())) return;
  const kv_Resource_CoreModel& core = *m_model->Core();
  // The radius is taken as it is; only the boxes follow the local scale. A mirrored entity has a
  // negative scale, hence std::abs: at -2 a width of 20 becomes 40 and not -40.
  setCollisionRadius(core.Radius());
  m_viewBox = core.ViewAABB();
  m_pickBox = core.PickAABB();
  for (kv_Rectangle* box : {&m_viewBox, &m_pickBox})
    qd_RectangleHelper::Scale(*box, std::abs(LocalScale().x), std::abs(LocalScale().y));
}

// The mass data comes from the model's core, so the coordinator lets go of it before the model is
// disposed. m_model is already null while dispose() runs, so whatever calls back meanwhile finds
// no model.
void kv_FsmEntity::dropModel() {
  m_MassCoordinator.ChangeMassDataContainer(nullptr);
  if (const auto model = std::exchange(m_model, nullptr)) model->dispose();
}

void kv_FsmEntity::dispose_resource() {
  dropClothes();
  dropModel();
  m_CharTimeLine.OnClearAnimataion();
}

// --- Animation ---

kv_Resource_MeshANI* kv_FsmEntity::GetCurAnimation() const {
  return m_model ? m_model->Get(GetCurAnimationType(), DIR()) : nullptr;
}

double kv_FsmEntity::GetCurAnimationTimeScale() const {
  const kv_Resource_MeshANI* animation = GetCurAnimation();
  return animation ? animation->TimeController().TimeScale() : 1;
}

const kv_MassAnitimeContainer* kv_FsmEntity::GetCurMassDataContainer() const {
  return IsModelReady() ? m_model->Core()->GetMassDataContainer(GetCurAnimationType()) : nullptr;
}

int kv_FsmEntity::GetAnimationTotalTick(std::uint32_t animationType) const {
  const kv_Resource_MeshANI* animation = m_model ? m_model->Get(animationType, DIR()) : nullptr;
  return animation ? animation->GetTotalTick() : 0;
}

// While the model loads, the call reserves itself again with copies of its arguments. It looks up
// Model() anew each time, so after a change of model it applies to the one worn then; without a
// valid one it is dropped.
void kv_FsmEntity::Reset_Animation(std::uint32_t animationType, double timeScale, bool repeat) {
  if (!qd_ResourceHelper::IsValid(Model())) return;
  if (!IsModelReady())
    return kv_ResourceFactory::ReserveEvent({this, [=, this] { Reset_Animation(animationType, timeScale, repeat); }});
  forBothFacings(Model(), animationType, [&](kv_Resource_MeshANI& animation) {
    rewind(animation, repeat);
    animation.SetTimeScale(timeScale);
  });
}

// Does not wait for the model as Reset_Animation() does: where no animation is found yet, the call
// has no effect. The clock is given milliseconds, so 1.5 seconds are passed on as 1500.
void kv_FsmEntity::Reset_AnimationToSec(std::uint32_t animationType, double seconds, bool repeat) {
  forBothFacings(Model(), animationType, [&](kv_Resource_MeshANI& animation) {
    rewind(animation, repeat);
    animation.SetTimeScaleToSec(seconds * 1000);
  });
}

void kv_FsmEntity::Reset_AnimationTimeScale(std::uint32_t animationType, double timeScale) {
  forBothFacings(Model(), animationType, [&](kv_Resource_MeshANI& animation) { animation.SetTimeScale(timeScale); });
}

// The time line goes first, because the mass coordinator works with the time that it reports.
double kv_FsmEntity::Update_Animation(double elapsed) {
  return m_MassCoordinator.Update(m_CharTimeLine.Update(elapsed), elapsed);
}

void kv_FsmEntity::loopAnimation(double elapsed) {
  if (kv_AniTimeController* clock = m_CharTimeLine.TimeController()) clock->setIsRepeat(true);
  Update_Animation(elapsed);
}

// --- The frame ---

bool kv_FsmEntity::BeginUpdate(double elapsed) {
  if (!kv_MovingEntity::BeginUpdate(elapsed)) return false;
  if (m_fsm) m_fsm->Update(elapsed);
  return true;
}

// The local reference keeps the mover alive through its own Update(), even if EndPhysMover()
// clears m_mover meanwhile. The mass offset is added last and to the displayed position alone, so
// it does not build up in CurPos().
void kv_FsmEntity::InUpdatePhysicalEffect(double elapsed, kv_Vector3D& displayed) {
  // Its completion may end it.
  if (const auto mover = m_mover) mover->Update(m_CharTimeLine.TimeController(), elapsed, m_viewBox, displayed);
  displayed = displayed + m_MassCoordinator.Location();
}

// A mover's turns are made for a figure that faces left.
kv_Matrix3D kv_FsmEntity::CalcLocalMatrix() {
  // Scaling by mirror() on both sides reverses the mover's turn for a figure that faces right and
  // leaves its size alone: a turn of 30 degrees becomes -30, a shift of 10 in x becomes -10. For
  // one that faces left both factors are 1 and change nothing.
  kv_Matrix3D matrix = LocalMatrix();
  if (!m_mover) return matrix;
  m_mover->ApplyToTween(matrix);
  matrix.prependScale(mirror(), 1);
  matrix.appendScale(mirror(), 1);
  return matrix;
}

// The core's colour and matrix are applied to the current stack entries and not taken back here,
// so what an override draws afterwards is subject to them too.
void kv_FsmEntity::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_Resource_MeshANI* animation = IsModelReady() ? GetCurAnimation() : nullptr;
  if (!animation) return;
  kv_ColorStack::Current().concat(m_model->Core()->LocalColor());
  kv_MatrixStack::Current().prepend(m_model->Core()->LocalMatrix());
  animation->Render(renderer, args ? args : m_EquipArgs.get());
}

// The node's offset is carried through the current frame's matrix and then mirrored in x: an
// anchor at (12, -40) ends at (-12, -40) when the figure faces right. Without a current frame the
// result is a default matrix.
kv_Matrix3D kv_FsmEntity::GetEffectOrigin() {
  const kv_Resource_MeshANI* animation = IsModelReady() ? GetCurAnimation() : nullptr;
  const kv_FrameMeshSegmentANI* frame = animation ? animation->GetCurFrame() : nullptr;
  if (!frame) return {};
  const kv_Point offset = m_model->Core()->EffNodeOffset();
  const kv_Vector3D anchor = frame->GetEffectPartsMatrix().transformVector({offset.x, offset.y});
  return kv_Matrix3D::translation(mirror() * anchor.x, anchor.y, anchor.z);
}
