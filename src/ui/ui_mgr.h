#pragma once

#include <span>

#include "ui/core/ui_value.h"
#include "ui/screens/layer_manager.h"
#include "ui/screens/screen_def.h"

// Hears that a screen is awake, with 0 and its layer, or that it cannot be made, with -1 and null.
struct kv_Awakened : kv_CoreLayerUI::Loaded {
  using kv_Call::kv_Call;
  unsigned serial = ++serials;  // copies share it: one callback waits once for a screen
  static inline unsigned serials = 0;
};

// The game's one UI manager, which knows the screens by their ids. A screen is made when it is first asked for, and is
// *awake* from then on. It is put to *sleep*, and its layer destroyed with all its state, at a change of place and when
// too many are awake and it has been closed for the longest time. So keep the id of another screen, not its layer.
//   kv_UIMgr::INST->ckey_active<StoreBuy_UI>(UIFileCID::StoreBuy, this, [this](StoreBuy_UI& store) { … });
//
// A window belongs to the screen that it lies over, and closes with that. So no screen closes its dialogs and pickers,
// nor the popups of its own making. What must stay sets `outlivesPages`; news with a single button do. What a screen
// opens in the frame in which it closes takes its place.
class kv_UIMgr final : public kv_baseUIMgr {
 public:
  static inline kv_UIMgr* INST = nullptr;
  static constexpr int MAX = 24;  // more stay awake only while they are active, pinned or being made

  kv_UIMgr() { INST = this; }
  void dispose() override;

  // --- Registering. The first registration of an id stands. ---

  bool ckey_registCid(int id, kv_ScreenClass screenClass, std::string_view path, UILayerGroup group,
                      bool autoActivate = false);  // which has no effect
  void registerScreens(std::span<const ScreenDef> table);

  // --- Opening and closing. The callback runs before the activation, and at once unless the document is on its way.
  // ---

  kv_CoreLayerUI* ckey_active(int id, const kv_Awakened& callback = nullptr) {
    return ckey_force_awake_immediately(id, callback, true);
  }
  // The function gets the screen as its class, and is not called when there is none.
  template <class T, class Owner, class F>
  void ckey_active(int id, Owner* owner, F prepare) {
    ckey_active(id, {owner, [prepare = std::move(prepare)](int, kv_CoreLayerUI* layer) {
                       if (T* screen = dynamic_cast<T*>(layer)) prepare(*screen);
                     }});
  }
  // Null on a failure. Only the request that makes a screen can pin it; then only ckey_force_sleep ends it.
  kv_CoreLayerUI* ckey_force_awake_immediately(int id, const kv_Awakened& callback = nullptr, bool activate = false,
                                               bool pin = false);
  // Loads in the background: the layer is not initialised yet.
  kv_CoreLayerUI* ckey_force_awake(int id, const kv_Awakened& callback, bool activate = false, bool pin = false);
  void ckey_deActive(int id);
  void ckey_force_sleep(int id);

  // --- Asking. A screen that is not awake gives null or false; one that is counts as used. ---

  kv_CoreLayerUI* ckey_find(int id);
  template <class T>
  T* ckey_find(int id) {
    return dynamic_cast<T*>(ckey_find(id));
  }
  bool ckey_isActivated(int id);
  // Parts between dots lead through nested layers; the first control that is no layer is the answer.
  kv_CoreControl* ckey_findCustomID(int id, std::string_view path);
  int ckey_findCidKey(const kv_CoreLayerUI* layer) const;  // None for any other layer
  // Calls a kv_Property::method of the screen's class.
  kv_UIValue ckey_processDataHandler(int id, std::string_view handler, std::string_view argument,
                                     std::string_view className = {});

  // While the popup lives whose confirmation ends the application, nothing else opens. Null clears the mark.
  static bool _existApplicationExit();
  static void setExistApplicationExit(kv_CoreLayerUI* popup);

  // The windows over that layer, or all.
  void closeWindows(const kv_CoreLayerUI* above = nullptr);

  bool Active(std::uint32_t id) override;
  void DeActive(std::uint32_t id) override;
  void Update(double elapsed) override;
  void DestoryForce() override;  // also puts all screens to sleep but the pinned ones

  // As XML only over a document that is there. False when nothing was written.
  static bool SaveUI(const std::string& path, kv_CoreLayerUI& layer, bool binary);

 private:
  struct InstanceProxy {
    kv_ScreenClass screenClass;
    std::string path;
    UILayerGroup group;

    kv_Ref<kv_CoreLayerUI> instance;
    std::vector<kv_Awakened> awakenEvents;
    bool activates = false;  // when it is awake
    bool dontDestory = false;
    std::int64_t accessTick = 0;
    std::uint64_t accessOrder = 0;

    bool hasLayer() const { return instance && !instance->IsGone(); }  // awake, or being made
    bool isAwaken() const { return hasLayer() && instance->initialized(); }
    int priority() const;
  };

  ~kv_UIMgr() override;

  InstanceProxy* access(int id);
  void validateAccess(InstanceProxy& proxy);
  kv_CoreLayerUI* awake(int id, const kv_Awakened& callback, bool activate, bool immediately, bool pin);
  void makeLayer(int id, InstanceProxy& proxy, bool immediately);
  void answer(InstanceProxy& proxy);
  void sleep(InstanceProxy& proxy);
  void trySleeping(bool forced);
  bool hasJustOpened(std::uint32_t id) const;
  template <class Stays>
  void closeFromTop(const kv_CoreLayerUI* end, Stays stays);

  std::map<int, InstanceProxy> m_table;  // its entries stay where they are until the end
  std::uint64_t m_accesses = 0;
  kv_Weak<kv_CoreLayerUI> m_exitPopup;
  std::vector<std::uint32_t> m_newcomers, m_formerNewcomers;  // of this frame and the one before
};

// For answer hooks: the screen of that id as an interface of theirs, while it is open. It makes none.
template <class T>
T* kv_OpenScreen(int id) {
  return kv_UIMgr::INST && kv_UIMgr::INST->ckey_isActivated(id) ? kv_UIMgr::INST->ckey_find<T>(id) : nullptr;
}

// The same, open or not, as long as it is awake.
template <class T>
T* kv_AwakeScreen(int id) {
  return kv_UIMgr::INST ? kv_UIMgr::INST->ckey_find<T>(id) : nullptr;
}

// The same, made at once if need be, but not opened. Null when it is not registered.
template <class T>
T* kv_WakeScreen(int id) {
  return kv_UIMgr::INST ? dynamic_cast<T*>(kv_UIMgr::INST->ckey_force_awake_immediately(id)) : nullptr;
}
