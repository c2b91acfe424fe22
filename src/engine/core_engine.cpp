/*
 * Keeps the scenes in layers sorted by priority, the highest last, and drives each frame over
 * them. Entering a scene inserts its layer and shows its container, and leaving takes both away.
 * Run goes through the steps its flags ask for in a fixed order, so that input is handled before
 * the update and the update comes before drawing. Input is offered to one layer after another
 * until an answer stops it. One scene at a time can also be the running one, whose coming and
 * going is told by late events.
 */
#include "engine/core_engine.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "engine/guarded_turn.h"
#include "engine/layer.h"
#include "render/context3d_manager.h"
#include "resource/resource_factory.h"

// --- Layers ---

bool kv_CoreEngine::Enter(kv_Ref<kv_IScene> scene, bool bForce) {
  // A scene that is already in, or that refuses in OnEntering, leaves the layers as they were.
  if (IsExist(scene.get()) || !scene->OnEntering()) return false;
  scene->RegistCaching();

  const auto layer = kv_Make<Layer>(scene, bForce ? Layer::RUNNING : Layer::ENTERING);
  const auto higher = [&](auto& l) { return l->scene->EPriority() > scene->EPriority(); };
  // Searches from the top, and only a strictly higher priority is passed, so a scene lands above
  // its equals. Entering with 2 among 1, 2, 2, 5 puts it right before the 5.
  auto place = m_layers.end();
  while (place != m_layers.begin() && higher(place[-1])) --place;
  m_layers.insert(place, layer);
  showContainer(*scene);

  // A forced layer was made RUNNING above. Any other stays ENTERING until the reserved event
  // comes.
  if (!bForce)
    kv_ResourceFactory::ReserveEvent({layer.get(), [layer = layer.get()] { layer->state = Layer::RUNNING; }});
  return true;
}

void kv_CoreEngine::showContainer(kv_IScene& scene) {
  if (!scene.Container()) return;
  addChild(scene.Container());
  // Added after the scene's container, in this order, so that a new scene does not cover them.
  for (platform::DisplayContainer* above : {m_InputScreen.get(), _caretContainer(), m_SwfContainer.get()})
    if (above) addChild(above);
}

void kv_CoreEngine::Leave(kv_IScene* target) {
  const auto found = find(target);
  if (found == m_layers.end()) return;
  const auto place = m_layers.begin() + (found - m_layers.cbegin());
  // The local reference keeps the layer alive once it is erased. Erasing comes before OnLeaving,
  // so the scene no longer counts as existing there, and it may enter or leave others without
  // upsetting an iterator still in use.
  const kv_Ref<Layer> layer = std::move(*place);
  m_layers.erase(place);
  if (target->Container()) removeChild(target->Container());
  layer->state = Layer::LEAVING;
  target->OnLeaving();
  layer->dispose();
}

kv_CoreEngine::Layers::const_iterator kv_CoreEngine::find(const kv_IScene* scene) const {
  return std::ranges::find(m_layers, scene, [](auto& layer) { return layer->scene.get(); });
}

bool kv_CoreEngine::IsExist(const kv_IScene* scene) const { return find(scene) != m_layers.end(); }

kv_IScene* kv_CoreEngine::FindFromTop(std::size_t index) const {
  // Index 0 is the top layer: of three layers it gives m_layers[2]. The test comes first because
  // the unsigned subtraction would wrap round for an index past the end.
  return index < m_layers.size() ? m_layers[m_layers.size() - 1 - index]->scene.get() : nullptr;
}

// The scene finds itself as Running() while it enters, leaves and is disposed.
bool kv_CoreEngine::EnterRunning(const kv_Ref<kv_IRunningScene>& running, bool bForce) {
  if (m_pCurrentRunning) return false;
  m_pCurrentRunning = running;
  if (!Enter(running, bForce)) {
    m_pCurrentRunning = nullptr;
    return false;
  }
  Notify(kv_EngineEvent::ENTER_RUNNING);
  return true;
}

void kv_CoreEngine::LeaveRunning(bool bDispose) {
  if (!m_pCurrentRunning) return;
  Leave(m_pCurrentRunning.get());
  Notify(kv_EngineEvent::LEAVE_RUNNING);
  if (bDispose) kv_BaseOf(m_pCurrentRunning.get())->dispose();
  m_pCurrentRunning = nullptr;
}

// The call holds the engine: the last event comes when that is disposed of.
void kv_CoreEngine::Notify(const kv_EventType<int>& type, int errorCode) {
  // Listeners are looked for now, not when the late call runs. If there is none yet, one added in
  // between hears nothing of this event.
  if (!has(type)) return;
  qd_EventHelper::DispatchEvent(0, [self = kv_Ref(this), &type, errorCode] { self->dispatch(type, errorCode); });
}

// --- The frame ---

void kv_CoreEngine::Run(std::uint32_t rmode) {
  if (rmode & kv_RunningFilter::NEED_LOOP_VSERVER) _loopVirtualServer();
  if (rmode & kv_RunningFilter::NEED_INPUT) EventProcess();
  if (rmode & kv_RunningFilter::NEED_UPDATE) updateSlice();
  if (rmode & kv_RunningFilter::NEED_RENDER) Render();
}

void kv_CoreEngine::updateSlice() {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // The exchange stores the new time and hands back the old one. The remainder keeps every step
  // below ten seconds: a gap of 12500 ms counts as 2500.
  m_DeltaTime = int((now - std::exchange(m_OldTime, now)) % 10000);  // as the virtual server counts
  // A pause still updates every layer and service and counts the frame, but with no time passed.
  // m_DeltaTime keeps the real step.
  Update(qd_TimeHelper::IsPaused() ? 0 : m_DeltaTime / 1000.0);
  endRestoring();
}

void kv_CoreEngine::Update(double elapsed) {
  ++m_iFrameCtr;
  // Each layer and each service has a guarded turn of its own, and the services come after all
  // layers.
  for (auto& layer : Walk(*this)) kv_GuardedTurn([&] { layer->update(elapsed); });
  for (auto& update : m_services) kv_GuardedTurn([&] { update(elapsed); });
}

void kv_CoreEngine::EventProcess() {
  const kv_Ref device = m_InputDevice;  // a tap may end the engine
  if (!device) return;
  device->Begin();
  // A lock only keeps input from the scenes. Begin and End still run as a pair in every frame.
  if (!IsLock_Input()) offerInput(*device);
  device->End();
}

// What a tap does comes by a late call. It acts on what the player has seen, so before anything else goes on: the
// server's news, and the next tap of a slow frame.
void kv_CoreEngine::offerInput(kv_InputDevice& device) {
  offer([&](kv_IScene& scene) { return scene.OnKeyboardEventProc(device.Keyboard(), device); });
  // Goes through all waiting touch buffers before the first mouse buffer, since the mouse handlers
  // are given the touch state too.
  while (device.Touch().NextBuffer()) {
  }
  // The lock is asked again before each buffer, because handling the last one may have set it.
  while (!IsLock_Input() && device.Mouse().NextBuffer()) {
    offer([&](kv_IScene& scene) { return scene.OnMouseEventProc(device.Mouse(), device.Touch(), device); });
    if (device.Mouse().IsKeyUpOnce(kv_MouseType::LBUTTON)) qd_EventHelper::ForceFlush();
  }
}

template <class Offer>
void kv_CoreEngine::offer(Offer procedure) {
  for (auto& layer : Walk(*this)) {
    // This answer stands for a layer that is not updated, or a turn that ends before the scene has
    // answered, so the input passes on to the next layer.
    int answer = kv_ReturnCodeType::E_FAILED_CONTINUE;
    if (layer->isUpdated()) kv_GuardedTurn([&] { answer = procedure(*layer->scene); });
    if (!kv_ReturnCodeType::CONTINUE(answer)) return;
  }
}

// --- Colours ---

void kv_CoreEngine::ResetAmbientColor(std::uint32_t mask, const kv_ColorMatrix& color) {
  m_AmbientColorMask = mask;
  m_AmbientColor = color;
}

void kv_CoreEngine::ApplyAmbientColor(std::uint32_t mask, kv_ColorMatrix& target) const {
  // Every bit of the asked mask must be set in the ambient one. With an ambient mask of 6, a mask
  // of 2 takes the colour and a mask of 3 does not, as 6 & 3 is 2. A mask of 0 always takes it.
  if ((m_AmbientColorMask & mask) == mask) target.concat(m_AmbientColor);
}
