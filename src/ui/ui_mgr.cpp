/*
 * Opens, closes and puts to sleep screens that are known by integer ids, each with one table entry
 * that lasts until dispose. A request passes through access, which marks the entry as used, to
 * awake, which calls back at once, joins a load under way or has makeLayer start one; answer then
 * tells those who wait. Closing runs through DeActive, which may take the windows above along, and
 * trySleeping then drops the least recently used layers beyond MAX. Callbacks and hooks can
 * re-enter these methods, so they hold references and check state again afterwards.
 */
#include "ui/ui_mgr.h"

#include <algorithm>
#include <pugixml.hpp>

#include "base/events/event_helper.h"
#include "data/enums/screen_ids.h"
#include "files/file_helper.h"
#include "files/pack_factory.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "ui/core/property.h"
#include "ui/documents/ui_document.h"
#include "ui/popups/popup_window.h"

namespace {

// Priorities for staying awake; trySleeping begins with the lowest. The gap keeps pinned screens
// above active ones, and 0 is left for a layer that is still being made.
constexpr int ACTIVATED_PRIORITY = 600000, DONTDESTORY_PRIORITY = ACTIVATED_PRIORITY + 10000000;
constexpr int LEAST_PRIORITY = 1000;  // of a screen that is awake

}  // namespace

kv_UIMgr::~kv_UIMgr() {
  // A newer manager may have taken INST over already, and must keep it.
  if (INST == this) INST = nullptr;
}

void kv_UIMgr::dispose() {
  // Pinned screens go too, since sleep does not look at dontDestory. The table is cleared only
  // afterwards, because hooks that run in Destroy may still look up ids.
  for (auto& [id, proxy] : m_table) sleep(proxy);
  m_table.clear();
  kv_baseUIMgr::dispose();
}

bool kv_UIMgr::ckey_registCid(int id, kv_ScreenClass screenClass, std::string_view path, UILayerGroup group, bool) {
  // A second registration returns false and leaves the entry with its layer, waiting callbacks and
  // pin untouched.
  return m_table.try_emplace(id, InstanceProxy{screenClass, std::string(path), group}).second;
}

void kv_UIMgr::registerScreens(std::span<const ScreenDef> table) {
  for (const ScreenDef& screen : table) ckey_registCid(screen.id, screen.screenClass, screen.path, screen.group);
}

// --- Awakening ---

kv_CoreLayerUI* kv_UIMgr::ckey_force_awake_immediately(int id, const kv_Awakened& callback, bool activate, bool pin) {
  return awake(id, callback, activate, true, pin);
}

kv_CoreLayerUI* kv_UIMgr::ckey_force_awake(int id, const kv_Awakened& callback, bool activate, bool pin) {
  return awake(id, callback, activate, false, pin);
}

kv_CoreLayerUI* kv_UIMgr::awake(int id, const kv_Awakened& callback, bool activate, bool immediately, bool pin) {
  platform::trace("[ UI ] _ckey_awake {} ({})", UIFileCID::names().name(id), int(id));
  InstanceProxy* proxy = access(id);
  if (!proxy) return callback(kv_E_FAIL, nullptr), nullptr;

  if (proxy->isAwaken()) {
    // The reference keeps the layer alive if the callback puts the screen to sleep.
    const auto layer = proxy->instance;
    callback(kv_S_OK, layer.get());
    if (activate) Active(layer->GetID());
  } else {
    // Copies of one callback share a serial, so asking again with the same one while the document
    // loads does not make it run twice.
    if (callback && !std::ranges::count(proxy->awakenEvents, callback.serial, &kv_Awakened::serial))
      proxy->awakenEvents.push_back(callback);
    // Read before makeLayer, which would change the answer. A request for a screen that is being
    // made only joins the queue, even an immediate one, so the layer returned may not be
    // initialised yet.
    const bool isBeingMade = proxy->hasLayer();
    // A later request without activation does not take back an earlier one that wanted it. A flag
    // left over from a layer that is gone does not count.
    proxy->activates = activate || (isBeingMade && proxy->activates);
    if (!isBeingMade) proxy->dontDestory = pin, makeLayer(id, *proxy, immediately);
  }
  // Asked again, because a failed load or a callback may have left the entry without a layer.
  return proxy->hasLayer() ? proxy->instance.get() : nullptr;
}

void kv_UIMgr::makeLayer(int id, InstanceProxy& proxy, bool immediately) {
  proxy.instance = make(proxy.path, proxy.screenClass, proxy.group, true);
  proxy.instance->screenId = id;
  const auto awakeScreens = std::ranges::count_if(m_table, [](const auto& entry) { return entry.second.hasLayer(); });
  platform::trace("[_ckey_push_awaken] {}", awakeScreens);
  // Both ways end in answer, which judges success by the layer's state and not by the arguments it
  // was called with. The background callback may hold the entry by reference because map nodes do
  // not move when others are added.
  if (immediately) loadNow(proxy.instance), answer(proxy);
  else loadLater(proxy.instance, {this, [this, &proxy](int, kv_CoreLayerUI*) { answer(proxy); }});
}

// A callback may put the screen to sleep: those behind it hear of a failure.
void kv_UIMgr::answer(InstanceProxy& proxy) {
  // Null here means that the load failed or the layer went in the meantime; everyone who waits
  // then hears of a failure.
  const kv_Ref<kv_CoreLayerUI> layer = proxy.isAwaken() ? proxy.instance : nullptr;
  // The flag and the list are taken out before the first callback runs, so a request made from
  // inside a callback starts with a fresh list and does not disturb this loop.
  const bool activates = std::exchange(proxy.activates, false);
  for (const kv_CoreLayerUI::Loaded& callback : std::exchange(proxy.awakenEvents, {})) {
    if (layer && !layer->IsGone()) qd_EventHelper::Run(callback, kv_S_OK, layer.get());
    else qd_EventHelper::Run(callback, kv_E_FAIL, nullptr);
  }
  if (layer && activates) Active(layer->GetID());
  // Counts as a use now, so the time spent loading does not make the screen look old.
  validateAccess(proxy);
}

bool kv_UIMgr::Active(std::uint32_t id) {
  // Refused before the id is noted, so a layer that did not open does not pass for a newcomer.
  if (m_exitPopup.lock()) return false;
  m_newcomers.push_back(id);
  return kv_baseUIMgr::Active(id);
}

bool kv_UIMgr::_existApplicationExit() { return INST && INST->m_exitPopup.lock(); }

// A popup that was made under the mark has never been shown, so the mark stays with the first.
void kv_UIMgr::setExistApplicationExit(kv_CoreLayerUI* popup) {
  // Null gets through in any case and clears the mark; a popup is taken only while no marked one
  // is alive.
  if (INST && !(popup && _existApplicationExit())) INST->m_exitPopup = popup;
}

// --- Closing ---

void kv_UIMgr::Update(double elapsed) {
  // The swap turns this frame's ids into the former ones, and the clear drops those older still.
  // An id noted between two updates thus counts as new through the next update and until the one
  // after it begins.
  std::swap(m_newcomers, m_formerNewcomers);
  m_newcomers.clear();
  kv_baseUIMgr::Update(elapsed);
}

bool kv_UIMgr::hasJustOpened(std::uint32_t id) const {
  return std::ranges::count(m_newcomers, id) + std::ranges::count(m_formerNewcomers, id) > 0;
}

// What leaves the menu within reach has not opened all that lies over it.
static bool ownsWindows(const kv_CoreLayerUI& layer) {
  // Layers without a screen id, those that belong to the place and those that outlive pages take
  // no windows along when they close.
  const bool isPage = layer.screenId != UIFileCID::None && !layer.belongsToPlace() && !layer.outlivesPages;
  return isPage && (layer.IsFullScreen() || layer.wantsAnswer());
}

void kv_UIMgr::DeActive(std::uint32_t id) {
  // The reference keeps the layer valid as the end mark while hooks of the windows above it run. A
  // layer that is already leaving skips the sweep, so closing it twice does not close windows that
  // came later.
  const kv_Ref layer = FindActivated(id);
  if (layer && ownsWindows(*layer) && !isLeaving(id))
    closeFromTop(layer.get(), [this](std::uint32_t window) { return hasJustOpened(window); });
  kv_baseUIMgr::DeActive(id);
}

void kv_UIMgr::closeWindows(const kv_CoreLayerUI* above) {
  closeFromTop(above, [](std::uint32_t) { return false; });
  trySleeping(false);
}

// Their hooks may close others.
template <class Stays>
void kv_UIMgr::closeFromTop(const kv_CoreLayerUI* end, Stays stays) {
  // Works on a copy, from the top down to end, which itself stays. With a null end, or one that is
  // not in the list, it goes through all. Since a hook may have closed a later entry, each is
  // looked up again before it is touched.
  for (Layers layers = ActivatedUIs(); !layers.empty() && layers.back().get() != end; layers.pop_back()) {
    kv_CoreLayerUI& layer = *layers.back();
    const std::uint32_t id = layer.GetID();
    const bool isWindow = FindActivated(id) && !layer.Parent() && !layer.belongsToPlace() && !layer.outlivesPages;
    if (!isWindow || isLeaving(id) || stays(id)) continue;
    // Dialogs go through their own close; other windows go through DeActive, which can in turn
    // sweep what lies over them.
    if (auto* const dialog = dynamic_cast<kv_PopupWindow*>(&layer)) dialog->close();
    else DeActive(id);
  }
}

// --- Sleeping ---

void kv_UIMgr::ckey_deActive(int id) {
  InstanceProxy* proxy = access(id);
  if (!proxy) return;
  proxy->activates = false;  // one that is closed while its document is on its way does not open afterwards
  if (!proxy->isAwaken()) return;
  DeActive(proxy->instance->GetID());
  trySleeping(false);
}

void kv_UIMgr::ckey_force_sleep(int id) {
  // A screen whose document is still loading is left alone.
  if (InstanceProxy* proxy = access(id); proxy && proxy->isAwaken()) sleep(*proxy);
}

void kv_UIMgr::DestoryForce() {
  trySleeping(true);
  kv_baseUIMgr::DestoryForce();
}

// Its hooks still find it by its id, and may have made it anew by the time they are done.
void kv_UIMgr::sleep(InstanceProxy& proxy) {
  // The local reference keeps the layer alive through Destroy. The entry is emptied only if it
  // still holds that same layer, or one made by a hook would be lost.
  const auto layer = proxy.instance;
  Destroy(layer.get());
  if (proxy.instance == layer) proxy.instance = nullptr;
}

int kv_UIMgr::InstanceProxy::priority() const {
  if (!isAwaken()) return 0;
  if (dontDestory) return DONTDESTORY_PRIORITY;
  if (instance->IsActivated()) return ACTIVATED_PRIORITY;
  // Loses a point per millisecond since the last access: 30000 ms give 570000, and from 599000 ms
  // on it stays at 1000, where accessOrder decides.
  return int(std::max<std::int64_t>(ACTIVATED_PRIORITY - (platform::nowMs() - accessTick), LEAST_PRIORITY));
}

void kv_UIMgr::trySleeping(bool forced) {
  struct Candidate {
    int priority;
    InstanceProxy* proxy;
  };
  std::vector<Candidate> candidates;
  for (auto& [id, proxy] : m_table)
    if (proxy.hasLayer()) candidates.push_back({proxy.priority(), &proxy});
  // Layers being made count towards the limit: with 26 layers two have to go. When forced, the
  // limit is 0.
  auto tooMany = std::ssize(candidates) - (forced ? 0 : MAX);
  if (tooMany <= 0) return;
  std::ranges::sort(candidates, {}, [](const Candidate& c) { return std::pair(c.priority, c.proxy->accessOrder); });

  // The hooks of a screen that goes may open or end any other.
  for (const auto [priority, proxy] : candidates) {
    // Without force a load under way is not cut off. Neither this case nor a pinned or active
    // screen lowers tooMany, so the search goes on to the next candidate.
    if (!proxy->isAwaken()) {
      if (forced) sleep(*proxy);
    } else if (!proxy->dontDestory && (forced || !proxy->instance->IsActivated())) {
      platform::trace("[_ckey_try_sleeping] sleep now! {} {}", UIFileCID::names().name(proxy->instance->screenId),
                      priority);
      sleep(*proxy);
      if (--tooMany == 0) return;
    }
  }
}

// --- Asking ---

kv_UIMgr::InstanceProxy* kv_UIMgr::access(int id) {
  const auto found = m_table.find(id);
  if (found == m_table.end()) return nullptr;
  // Every lookup of a registered id refreshes it, even a mere question, so code that asks for a
  // screen each frame keeps it from falling asleep.
  validateAccess(found->second);
  return &found->second;
}

void kv_UIMgr::validateAccess(InstanceProxy& proxy) {
  proxy.accessTick = platform::nowMs();
  // Orders accesses that fall into the same millisecond.
  proxy.accessOrder = ++m_accesses;
}

kv_CoreLayerUI* kv_UIMgr::ckey_find(int id) {
  const InstanceProxy* proxy = access(id);
  return proxy && proxy->isAwaken() ? proxy->instance.get() : nullptr;
}

bool kv_UIMgr::ckey_isActivated(int id) {
  const kv_CoreLayerUI* layer = ckey_find(id);
  return layer && IsExistActivated(layer->GetID());
}

kv_CoreControl* kv_UIMgr::ckey_findCustomID(int id, std::string_view path) {
  kv_CoreControl* found = ckey_find(id);
  // For "list.item" the first round takes "list" up to the dot at 4 and goes on from 5; the second
  // takes "item" up to the end at 9, and 10 ends the loop. A part that is not found gives null,
  // which fails the cast and is returned.
  for (std::size_t from = 0; from <= path.size();) {
    const auto* provider = dynamic_cast<kv_CustomIdProvider*>(found);
    if (!provider) break;
    const std::size_t dot = std::min(path.find('.', from), path.size());
    found = provider->FindCustomId(path.substr(from, dot - from));
    from = dot + 1;
  }
  return found;
}

int kv_UIMgr::ckey_findCidKey(const kv_CoreLayerUI* layer) const {
  return layer && !layer->IsGone() && layer->initialized() ? layer->screenId : int(UIFileCID::None);
}

kv_UIValue kv_UIMgr::ckey_processDataHandler(int id, std::string_view handler, std::string_view argument,
                                             std::string_view) {
  // Held by reference, since the handler may close its own screen.
  const kv_Ref layer = ckey_find(id);
  const kv_Property* method = layer ? layer->findProperty(handler) : nullptr;
  // A method is a property with a setter and no getter; one that can be read is refused, so plain
  // properties cannot be written this way.
  if (!method || !method->set || method->get) return false;
  return method->set(*layer, argument);
}

// --- Saving ---

bool kv_UIMgr::SaveUI(const std::string& path, kv_CoreLayerUI& layer, bool binary) {
  if (binary) {
    const std::string bytes = kv_UIDocument::toBinary(layer);
    return !bytes.empty() && platform::writeFile(path, bytes);
  }
  if (!kv_PackFactory::IsValidResource(path)) return false;
  // The stored file must already hold a body with a Component, so a wrong path does not overwrite
  // some other XML. Saving comes only after the layer has serialised without failure.
  const kv_Content stored = kv_PackFactory::INST().OpenFile(path);
  if (!stored.xml || !stored.xml->document_element().child("body").child("Component")) return false;
  pugi::xml_document file;
  return layer.SerializeXMLs(file.append_child("kv")) && qd_FileHelper::Save_XML(file, path);
}
