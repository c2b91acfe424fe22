/*
 * Carries a layer through its life: its document is read, its controls are initialised and
 * aligned, and it then takes input, follows the player's data and plays its music until it is
 * disposed of. Both ways of loading end in finishLoad, and a shared count of loads decides whether
 * a late document still matters. The activation hooks enter and leave the music scene and note
 * which data are on show, which Update compares in each frame. Closing and the question whether
 * the layer is leaving go through the UI manager, which may be absent.
 */
#include "ui/screens/layer_ui.h"

#include "base/events/event_helper.h"
#include "base/misses.h"
#include "engine/core_engine.h"
#include "engine/input_device.h"
#include "engine/render_helper.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "sound/bgm_player.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/core/property.h"
#include "ui/documents/ui_document.h"
#include "ui/lists/kept_places.h"
#include "ui/screens/state_monitor.h"
#include "ui/ui_mgr.h"

using Code = kv_ReturnCodeType;

// Calls still waiting for the initialisation are dropped without being run.
void kv_CoreLayerUI::dispose() {
  if (hasBgm()) kv_BGMSceneMgr::INST().Leave(this);
  if (IsGone()) return;
  m_BackKey.reset();
  m_res.clear();
  m_waitingCalls.clear();
  kv_CustomIdProvider::dispose();
}

void kv_CoreLayerUI::close() {
  if (kv_UIMgr::INST) kv_UIMgr::INST->DeActive(GetID());
}

void kv_CoreLayerUI::belongToPlace() {
  m_belongsToPlace = true;
  SetBackKey(BackKeyHelper::BackKeyContinueNone());
}

// --- Loading ---

void kv_CoreLayerUI::Load(std::string_view keyURL, Loaded funcReturn) {
  m_res = qd_PathHelper::ToLower(keyURL);
  loadLater(std::move(funcReturn));
}

void kv_CoreLayerUI::Load_Immediately(std::string_view keyURL) {
  m_res = qd_PathHelper::ToLower(keyURL);
  loadNow();
}

// A later load replaces this one, whose document would add its controls to those of the later.
void kv_CoreLayerUI::loadLater(Loaded answer) {
  // The number is taken when the load starts. If a second load raises m_loads from 1 to 2, the
  // first finds 1 != 2 and ends without calling its answer.
  const auto finish = [this, answer, load = ++m_loads](int code, const kv_Content* document) {
    if (load != m_loads) return;
    if (code != kv_S_OK) kv_Misses::report(kv_MissKind::FILE, m_res);
    answer(code == kv_S_OK ? finishLoad(document) : code, this);
  };
  // Without a document the answer still goes through an event, so that the caller gets it later in
  // both cases.
  if (!kv_PackFactory::IsValidResource(m_res))
    return void(qd_EventHelper::DispatchEvent(0, {this, [finish] { finish(kv_S_OK, nullptr); }}));
  kv_PackFactory::INST().OpenFileAsync(
      m_res, {this, [finish](int code, const kv_Content& document) { finish(code, &document); }});
}

int kv_CoreLayerUI::loadNow() {
  // This makes a pending loadLater void, too. A path that names no resource counts as a layer
  // without a document, not as a failure.
  ++m_loads;
  if (!kv_PackFactory::IsValidResource(m_res)) return finishLoad(nullptr);
  const kv_Content document = kv_UIDocument::open(m_res);
  return document ? finishLoad(&document) : kv_E_FAIL;
}

int kv_CoreLayerUI::finishLoad(const kv_Content* document) {
  // Code run by the initialisation may dispose of the layer or drop the last outside reference,
  // and its state is still read at the end. The path is copied because dispose clears m_res.
  const kv_Ref held(this);
  if (const std::string path = m_res; document && !Deserialize(*document, 0, path)) {
    kv_Misses::report(kv_MissKind::FILE, path);
    return kv_E_FAIL;
  }
  qd_EventHelper::Run(kv_Call<>([this] { Initialize(); }));  // one that throws has failed, and can be tried again
  ValidateNow();
  return IsGone() || !initialized() ? kv_E_FAIL : kv_S_OK;
}

void kv_CoreLayerUI::whenInitialized(kv_Call<> call) {
  if (initialized()) return call();
  if (isNullObject()) return;
  m_waitingCalls.push_back(std::move(call));
  addEventListener<&kv_CoreLayerUI::onInitialized>(kv_EventType_UIEvent::INITIALIZE, this);
}

// The list is emptied before the first call runs, so a call that disposes of the layer cannot
// clear what is being walked through.
void kv_CoreLayerUI::onInitialized() {
  for (const kv_Call<>& call : std::exchange(m_waitingCalls, {})) qd_EventHelper::Run(call);
}

const kv_PropertyTable& kv_CoreLayerUI::properties() const {
  using L = kv_CoreLayerUI;
  static const kv_PropertyTable table(
      kv_CustomIdProvider::properties(),
      {kv_Property::of<&L::modeless>("modeless"), kv_Property::of<&L::isPatternBG>("isPatternBG")});
  return table;
}

// --- Input ---

int kv_CoreLayerUI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  if (m_BackKey && keyboard.IsKeyUpOnce(kv_BackKey::KEY)) {
    const kv_BackKey handler = *m_BackKey;  // it may replace itself
    // A leaving layer does not run its handler, but the handler's code still decides whether the
    // key goes on to its controls and the layers below.
    if (!kv_UIMgr::INST || !kv_UIMgr::INST->isLeaving(GetID())) handler.Execute();
    if (Code::BREAK(handler.ReturnCode())) return handler.ReturnCode();
  }
  return kv_CustomIdProvider::OnKeyboardEventProc(keyboard, device);
}

int kv_CoreLayerUI::OnMouseOver(kv_Point point, kv_Mouse& mouse) {
  // The controls are asked first, even on a full screen, so that they still notice the pointer;
  // the break then keeps it from the layers below.
  const int answer = kv_CustomIdProvider::OnMouseOver(point, mouse);
  return m_isFullScreen ? Code::S_OK_BREAK : answer;
}

int kv_CoreLayerUI::CheckInputValidation(kv_Point vLocal) {
  return modeless ? kv_CustomIdProvider::CheckInputValidation(vLocal) : Code::S_OK_BREAK;
}

// --- Place and picture ---

// One that fades out shows what the player has left it with.
void kv_CoreLayerUI::Update(double elapsed) {
  const unsigned data = shownData();
  // A 0 leaves the stored number alone: after 7, a 0 does nothing, a second 7 neither, and an 8
  // redraws once.
  const bool hasChanged = data != 0 && std::exchange(m_drawnData, data) != data;
  if (hasChanged && !(kv_UIMgr::INST && kv_UIMgr::INST->isLeaving(GetID()))) {
    const kv_KeptPlaces kept;
    redraw();
  }
  kv_CustomIdProvider::Update(elapsed);
}

void kv_CoreLayerUI::validate_alignment() {
  if (!kv_EngineINST) return;
  // The size of the view is used, but the origin is 0, 0, whatever the view's own offset.
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  alignment_procedure({0, 0, view.width, view.height});
}

bool kv_CoreLayerUI::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // Drawn before the base class begins, so that the pattern lies under the layer's own picture.
  if (visible() && isPatternBG) qd_RenderHelper::RenderPatternBG(renderer);
  return kv_CustomIdProvider::BeginRender(renderer, args);
}

// --- Music and notices ---

bool kv_CoreLayerUI::hasBgm() const { return SoundContainer() && SoundContainer()->HasBgm(kv_eUISoundTrigger::ACTIVE); }

void kv_CoreLayerUI::ActivatingCall() {
  // A layer closed at 7 and opened at 9 stores 9 here, so its first Update does not redraw for
  // that change.
  m_drawnData = shownData();
  if (hasBgm()) kv_BGMSceneMgr::INST().Enter(this);
}

void kv_CoreLayerUI::ActivedCall() { kv_UIStateMonitor::activated(*this); }

void kv_CoreLayerUI::DeActivatingCall() { kv_UIStateMonitor::deactivating(*this); }

void kv_CoreLayerUI::DeActivedCall() {
  if (hasBgm()) kv_BGMSceneMgr::INST().Leave(this);
}

// Its music starts again when another's has covered it, but not on the first entry: the activation plays it then.
void kv_CoreLayerUI::OnEnteringBgmScene() {
  // The flag is cleared even if the layer is not active, so a later entry does not start the music
  // for an old leaving.
  if (std::exchange(m_hasLeftBgm, false) && IsActivated() && SoundContainer())
    SoundContainer()->PlayTriggered(kv_eUISoundTrigger::ACTIVE);
}

void kv_CoreLayerUI::OnLeavingBgmScene() {
  // A second leaving without an entry between finds the flag set and does not pause again, which
  // could stop another's music.
  if (!std::exchange(m_hasLeftBgm, true)) kv_PlayerUIBgm::INST().Pause();
}
