/*
 * Makes layers, holds them by id in m_UIInstDic, and keeps the open ones in m_listActivated,
 * sorted from bottom to top. Active runs the layer's hook, lists it on top of its group and may
 * give it the focus; DeActive plays the leaving animation, after which completeLeaving takes it
 * off the list and passes the focus on. Hooks may call back into the manager or destroy the layer,
 * so each entry carries a phase, and entries are looked up again after hooks have run.
 */
#include "ui/screens/layer_manager.h"

#include <algorithm>
#include <ranges>
#include <typeinfo>

#include "base/events/event_helper.h"
#include "engine/core_engine.h"
#include "ui/animation/animator.h"
#include "ui/controls/image_buffer.h"
#include "ui/core/ui_args.h"
#include "ui/popups/popup_window.h"
#include "ui/text/caret_manager.h"

namespace {

UILayerGroup groupOf(const kv_CoreLayerUI& layer) { return int(layer.GetID() >> 24); }

// Higher ones lie on top; 0 is no group.
int heightOf(const kv_Ref<kv_CoreLayerUI>& layer) {
  switch (groupOf(*layer)) {
    case UILayerGroup::BOTTOM:
      return 1;
    case UILayerGroup::NORMAL:
      return 2;
    case UILayerGroup::TOP:
      return 3;
    default:
      return 0;
  }
}

}  // namespace

kv_baseUIMgr::kv_baseUIMgr() : m_ImageInstantBuffer(kv_Make<kv_ImageInstantBuffer>(100)) {}

kv_baseUIMgr::~kv_baseUIMgr() = default;

void kv_baseUIMgr::Initialize() {
  m_UIArgs = std::make_unique<kv_UIArgs>();
  if (!kv_EngineINST) return;  // some tools have none
  // The device keeps this function, so it holds the manager weakly; once that is gone, the look
  // gives back just the finger's point.
  kv_EngineINST->InputDevice()->Mouse().setLook([self = kv_Weak(this)](kv_Point finger) {
    const auto held = self.lock();
    return held ? held->sightAt(finger) : kv_Sight{finger, {}};
  });
}

void kv_baseUIMgr::dispose() {
  m_ImageInstantBuffer->dispose();
  m_pOvered = m_pFocused = {};
  m_listeners.clear();
  m_listActivated.clear();
  m_waiting.clear();
  // Each layer leaves the dictionary before it is disposed of, so code run by that may change the
  // dictionary without upsetting an iterator. One that is added meanwhile is taken by a later
  // turn.
  while (!m_UIInstDic.empty())
    if (const auto layer = m_UIInstDic.extract(m_UIInstDic.begin()).mapped().layer; !layer->IsGone()) layer->dispose();
  m_UIArgs.reset();
  kv_EmptyScene::dispose();
}

// --- Making ---

std::uint32_t kv_baseUIMgr::NextUILayerID(UILayerGroup group) {
  // Group 2 and a generated 0x15 give 0x02000015. The mask drops the top four bits, so the group
  // has to fit bits 24 to 27, and the generated number must leave these clear for groupOf to read
  // it back.
  return (std::uint32_t(int(group)) << 24 | kv_ControlFactory::AutoGenNextId(kv_EControlType::LAYER)) & 0x0FFFFFFF;
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::CreateUI(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group,
                                              Created created) {
  return loadLater(make(path, screenClass, group, false), std::move(created));
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::CreateUI_Immediately(std::string_view path, kv_ScreenClass screenClass,
                                                          UILayerGroup group) {
  return loadNow(make(path, screenClass, group, false));
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::DontDestoryCreateUI(std::string_view path, kv_ScreenClass screenClass,
                                                         UILayerGroup group, Created created) {
  return loadLater(make(path, screenClass, group, true), std::move(created));
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::DontDestoryCreateUI_Immediately(std::string_view path, kv_ScreenClass screenClass,
                                                                     UILayerGroup group) {
  return loadNow(make(path, screenClass, group, true));
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::make(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group,
                                          bool dontDestroy) {
  const auto made = (screenClass ? screenClass : makeScreen<kv_CoreLayerUI>)(NextUILayerID(group));
  kv_CoreLayerUI& layer = *made;
  layer.SetRes(path);
  // Exactly the plain class, not one derived from it: a layer without code of its own lets the
  // back key pass.
  if (typeid(layer) == typeid(kv_CoreLayerUI)) layer.SetBackKey(BackKeyHelper::BackKeyContinueNone());
  layer.dontDestoryForce = dontDestroy;
  // Entered before its document loads, so Active can already find it, and held here even if the
  // caller drops the reference.
  m_UIInstDic[layer.GetID()] = {made};
  return made;
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::loadLater(kv_Ref<kv_CoreLayerUI> layer, Created created) {
  layer->loadLater({this, [this, created](int code, kv_CoreLayerUI* loaded) {
                      if (code == kv_S_OK) return created(kv_S_OK, loaded);
                      // Discarded before the caller hears of it, who then gets null; the reference
                      // returned earlier leads to a disposed layer.
                      discard(*loaded);
                      created(kv_E_FAIL, nullptr);
                    }});
  return layer;
}

kv_Ref<kv_CoreLayerUI> kv_baseUIMgr::loadNow(kv_Ref<kv_CoreLayerUI> layer) {
  if (layer->loadNow() != kv_S_OK) discard(*layer);
  return layer;
}

// Of a layer whose document has failed. It may have been activated while that was on its way.
void kv_baseUIMgr::discard(kv_CoreLayerUI& layer) {
  if (IsExistActivated(layer.GetID())) return Destroy(&layer);
  if (!layer.IsGone()) layer.dispose();
  m_UIInstDic.erase(layer.GetID());
}

void kv_baseUIMgr::PostProcessCreationUI(std::uint32_t id) {
  if (const kv_Ref layer = Find(id)) layer->finishLoad(nullptr);
}

// --- Opening ---

bool kv_baseUIMgr::Active(std::uint32_t id) {
  const kv_Ref layer = Find(id);
  if (!layer || heightOf(layer) == 0) return false;
  Entry& entry = *entryOf(id);
  if (entry.isBeingDestroyed) return false;
  if (!layer->belongsToPlace()) kv_SecondTap::noteDeed(layer->wantsAnswer());
  // A call from its own OnActive: the outer call will list, raise and focus it.
  if (entry.phase == Entry::ACTIVATING) return true;
  // When it is on its way out but still activated, the leaving runs to its end and completeLeaving
  // then opens it anew. If it no longer counts as activated, it is opened right here instead.
  entry.opensAgain = entry.phase != Entry::RESTING && layer->IsActivated();

  if (layer->IsFullScreen()) m_LastestFullScreenActivated = layer.get();
  if (!(IsExistActivated(id) && layer->IsActivated()) && !runActivation(*layer)) return false;
  MoveToTop(*layer);
  if (groupOf(*layer) == UILayerGroup::NORMAL) focus(layer.get());
  return true;
}

// False when a hook has destroyed it. It is listed afterwards in any other case. What wants an answer also shows while
// the game's clock stands, and takes the clicks of the field in which the player types: that would lie over it.
bool kv_baseUIMgr::runActivation(kv_CoreLayerUI& layer) {
  if (layer.wantsAnswer()) layer.GetAnimator().setIsRealTick(true), kv_CaretManager::EndEdit();
  const bool isActive = inPhase(layer, Entry::ACTIVATING, [&] { layer.OnActive(); });
  if (isActive && !IsExistActivated(layer.GetID())) list(layer);
  return isActive;
}

// Runs hooks of the layer, which may throw or destroy it. Says whether it is still there.
template <class Hooks>
bool kv_baseUIMgr::inPhase(kv_CoreLayerUI& layer, Entry::Phase phase, Hooks run) {
  // The caller must hold a reference, since the hooks may drop the manager's own and IsGone is
  // asked afterwards.
  entryOf(layer.GetID())->phase = phase;
  qd_EventHelper::Run(kv_Call<>(run));
  // Looked up afresh, as a hook may have erased the entry.
  if (Entry* entry = entryOf(layer.GetID())) entry->phase = Entry::RESTING;
  return !layer.IsGone();
}

void kv_baseUIMgr::MoveToTop(kv_CoreLayerUI& layer) {
  if (!IsExistActivated(layer.GetID())) return;
  unlist(layer);
  list(layer);
}

void kv_baseUIMgr::list(kv_CoreLayerUI& layer) {
  // The list is sorted by height, and upper_bound puts a layer above its equals: into heights 1,
  // 2, 2, 3 a new 2 goes just before the 3.
  auto place = std::ranges::upper_bound(m_listActivated, heightOf(&layer), {}, heightOf);
  if (layer.belongsToPlace() && groupOf(layer) == UILayerGroup::TOP) place = belowQuestions(place);
  m_listActivated.insert(place, &layer);
}

// Below those that lie over the topmost page of their group: nothing shows under that.
kv_baseUIMgr::Layers::iterator kv_baseUIMgr::belowQuestions(Layers::iterator top) {
  // Walks down from the insertion point and remembers the lowest question passed. With page, a,
  // question, b from the bottom, b is passed, the question becomes the place, a is passed and the
  // page ends the walk, so the new layer goes between a and the question. Without a question the
  // place stays as it was.
  auto place = top;
  while (top != m_listActivated.begin() && groupOf(*top[-1]) == UILayerGroup::TOP && !top[-1]->IsFullScreen())
    if ((*--top)->wantsAnswer()) place = top;
  return place;
}

// Those that were disposed of behind the manager's back go with it.
void kv_baseUIMgr::unlist(const kv_CoreLayerUI& layer) {
  std::erase_if(m_listActivated, [&](const auto& listed) { return listed.get() == &layer || listed->IsGone(); });
}

void kv_baseUIMgr::focus(kv_CoreLayerUI* layer) {
  if (m_pFocused.refersTo(layer)) return;
  // The new focus is stored before the old layer hears of its loss, and that hook may move the
  // focus on; so OnFocusIn goes out only if the layer still has it.
  if (const auto before = std::exchange(m_pFocused, layer).lock()) before->OnFocusOut();
  if (const auto focused = m_pFocused.lock(); focused && focused.get() == layer) focused->OnFocusIn();
}

// --- Closing ---

void kv_baseUIMgr::DeActive(std::uint32_t id) {
  const kv_Ref layer = FindActivated(id);
  // Announced even when there is nothing to close, so that a listener for this id is not left
  // waiting.
  if (!layer) return announceLeft(id);
  Entry& entry = *entryOf(id);
  // The latest wish counts: closing cancels a reopening that Active has noted.
  entry.opensAgain = false;
  if (entry.phase != Entry::RESTING) return;
  if (!layer->belongsToPlace()) kv_SecondTap::noteDeed(layer->wantsAnswer());
  entry.phase = Entry::LEAVING;
  if (!layer->OnAnimationPlayInfo<&kv_baseUIMgr::onLeavingEnded>("INACTIVE", kv_AnimationEvent::OVER, this))
    completeLeaving(layer);
}

void kv_baseUIMgr::onLeavingEnded(kv_Event& event) {
  const auto found = std::ranges::find(m_listActivated, &event.target,
                                       [](const auto& layer) -> kv_IBase* { return layer->animator(); });
  if (found != m_listActivated.end()) completeLeaving(*found);
}

void kv_baseUIMgr::completeLeaving(kv_Ref<kv_CoreLayerUI> layer) {
  const std::uint32_t id = layer->GetID();
  // The end of the animation, DeActive and Destroy can each lead here; the first to come ends the
  // LEAVING phase and later ones stop.
  if (!isInPhase(id, Entry::LEAVING)) return;
  if (kv_Animator* animator = layer->animator())
    animator->removeEventListener<&kv_baseUIMgr::onLeavingEnded>(kv_AnimationEvent::OVER, this);
  if (m_LastestFullScreenActivated.refersTo(layer.get())) m_LastestFullScreenActivated = {};
  if (m_pressTaker.refersTo(layer.get())) m_pressTaker = {};  // it may come again with another question

  bool isDeactivated = false;  // not when a hook throws
  inPhase(*layer, Entry::DEACTIVATING, [&] { layer->OnDeActive(), isDeactivated = true; });
  // It stays listed, and nothing is announced, only if OnDeActive ended normally and left it alive
  // and activated.
  if (layer->IsGone() || !layer->IsActivated() || !isDeactivated) {  // a hook may have opened it again
    unlist(*layer);
    if (m_pOvered.refersTo(layer.get())) setOvered(nullptr), m_hoveredAt.reset();
    announceLeft(id);
  }
  if (m_pFocused.refersTo(layer.get())) passFocusOn();
  // Hooks and listeners may have erased the entry, so it is sought again. The flag is cleared
  // before Active, and during Destroy that call is refused.
  if (Entry* entry = entryOf(id); entry && std::exchange(entry->opensAgain, false)) Active(id);
}

void kv_baseUIMgr::passFocusOn() {
  focus(nullptr);
  const auto top = std::find_if(m_listActivated.rbegin(), m_listActivated.rend(), [](const auto& layer) {
    return groupOf(*layer) == UILayerGroup::NORMAL && !layer->IsGone();
  });
  if (top != m_listActivated.rend()) focus(top->get());
}

void kv_baseUIMgr::announceLeft(std::uint32_t id) {
  m_listeners.deliver(kv_UIMgrEvent::DEACTIVATE_COMPLETE, *this, std::tuple(id));
}

// --- Ending ---

void kv_baseUIMgr::Destroy(kv_CoreLayerUI* layer) {
  if (!layer || Find(layer->GetID()) != layer) return;
  const kv_Ref held(layer);
  const std::uint32_t id = layer->GetID();
  if (std::exchange(entryOf(id)->isBeingDestroyed, true)) return;

  // It finishes leaving while it still has its controls, and whoever waits for the animation hears its end.
  DeActive(id);
  if (const kv_Ref animator = layer->animator(); animator && isInPhase(id, Entry::LEAVING))
    animator->StopAnimation(true);
  completeLeaving(held);

  // Out of the dictionary first, so that Find no longer gives it while it is disposed of.
  m_UIInstDic.erase(id);
  if (!layer->IsGone()) layer->dispose();
}

void kv_baseUIMgr::DestoryForce() {
  Layers layers;
  // A copy, because Destroy changes the dictionary. Layers that hooks create meanwhile are not in
  // it and survive.
  for (const auto& [id, entry] : m_UIInstDic) layers.push_back(entry.layer);
  for (; !layers.empty(); layers.pop_back()) {
    kv_CoreLayerUI& layer = *layers.back();
    if (!layer.dontDestoryForce) Destroy(&layer);
    // Also clears out those that were disposed of elsewhere, even if marked to be kept.
    if (layer.IsGone()) unlist(layer), m_UIInstDic.erase(layer.GetID());
  }
}

// --- Asking ---

kv_baseUIMgr::Entry* kv_baseUIMgr::entryOf(std::uint32_t id) {
  const auto found = m_UIInstDic.find(id);
  return found == m_UIInstDic.end() ? nullptr : &found->second;
}

kv_CoreLayerUI* kv_baseUIMgr::Find(std::uint32_t id) const {
  const auto found = m_UIInstDic.find(id);
  return found == m_UIInstDic.end() || found->second.layer->IsGone() ? nullptr : found->second.layer.get();
}

kv_CoreLayerUI* kv_baseUIMgr::FindActivated(std::uint32_t id) const {
  kv_CoreLayerUI* layer = Find(id);
  return layer && std::ranges::count(m_listActivated, layer, &kv_Ref<kv_CoreLayerUI>::get) ? layer : nullptr;
}

bool kv_baseUIMgr::isInPhase(std::uint32_t id, Entry::Phase phase) const {
  const auto found = m_UIInstDic.find(id);
  return found != m_UIInstDic.end() && found->second.phase == phase;
}

bool kv_baseUIMgr::isLeaving(std::uint32_t id) const {
  const kv_CoreLayerUI* const layer = Find(id);
  return isInPhase(id, Entry::LEAVING) || (layer && layer->isClosing());
}

bool kv_baseUIMgr::IsExistActivedPopupWindow(std::uint32_t madeAfter) const {
  return std::ranges::any_of(m_listActivated, [=](const auto& layer) {
    return !layer->IsGone() && layer->GetID() > madeAfter && dynamic_cast<kv_PopupWindow*>(layer.get());
  });
}

static bool takesInput(const kv_CoreLayerUI& layer) { return !layer.IsGone() && layer.IsEnable() && !layer.Parent(); }

bool kv_baseUIMgr::isAnswerWanted(const kv_CoreLayerUI* inFrontOf) const {
  for (std::size_t i = 0; const kv_IScene* scene = kv_EngineINST->FindFromTop(i); ++i) {
    if (scene == this) break;
    if (scene->wantsAnswer()) return true;
  }
  return isCovered(inFrontOf);
}

bool kv_baseUIMgr::isCovered(const kv_CoreLayerUI* layer) const {
  for (const auto& other : m_listActivated | std::views::reverse) {
    // Only what lies above the layer counts: with A, a question and a plain C from the bottom, A
    // is covered, the question and C are not. For null or a layer that is not listed, the whole
    // list is searched.
    if (other.get() == layer) return false;
    if (takesInput(*other) && other->wantsAnswer()) return true;
  }
  return false;
}

void kv_baseUIMgr::whenFree(kv_Call<> call, kv_CoreLayerUI* inFrontOf) {
  // Held weakly: if the layer goes before then, lock gives null and a question anywhere in the
  // list delays the call.
  when([this, layer = kv_Weak(inFrontOf)] { return !isAnswerWanted(layer.lock().get()); }, std::move(call));
}

void kv_baseUIMgr::when(std::function<bool()> isTrue, kv_Call<> call) {
  // The call may thus run before this returns; one that has to wait is dropped unrun if the
  // manager is disposed of first.
  if (isTrue()) qd_EventHelper::Run(call);
  else m_waiting.emplace_back(std::move(isTrue), std::move(call));
}

bool kv_baseUIMgr::isPageOpen() const {
  return std::ranges::any_of(m_listActivated, [](const auto& layer) {
    return takesInput(*layer) && !layer->belongsToPlace() && (layer->IsFullScreen() || layer->wantsAnswer());
  });
}
