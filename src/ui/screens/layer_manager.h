#pragma once

#include <functional>
#include <map>

#include "data/enums/screen_types.h"
#include "engine/empty_scene.h"
#include "engine/second_tap.h"
#include "ui/screens/layer_ui.h"

class kv_ImageInstantBuffer;
class kv_UIArgs;

struct kv_UIMgrEvent {
  // A layer has finished leaving, or was not active when it was asked to; carries its id (`uiId`). Delivered at once.
  static inline const kv_EventType<std::uint32_t> DEACTIVATE_COMPLETE{"DEACTIVATE_COMPLETE"};
};

// The scene that holds the whole interface. It makes layers from documents and owns them, and it updates, draws and
// offers input to the active ones. They stand in three groups, from the lowest: BOTTOM, NORMAL, TOP; within a group the
// last one activated is on top, but what belongs to the place never covers a window that wants an answer. Only layers
// of NORMAL take the focus.
//
// A layer that is closed stays until it is destroyed, and can be activated again. Whatever is called from here may
// open, close or destroy any layer, also its own.
//
// A screen that is leaving covers what lies below, but takes no more taps.
class kv_baseUIMgr : public kv_EmptyScene {
 public:
  using Layers = std::vector<kv_Ref<kv_CoreLayerUI>>;
  using Created = kv_CoreLayerUI::Loaded;  // 0 and the layer, or -1 and null

  kv_baseUIMgr();
  void Initialize();
  void dispose() override;

  // --- Making. The path may be "" or "None". A layer whose document fails is disposed of and not initialised. ---

  kv_Ref<kv_CoreLayerUI> CreateUI(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group,
                                  Created created = nullptr);
  kv_Ref<kv_CoreLayerUI> CreateUI_Immediately(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group);
  // These outlive DestoryForce.
  kv_Ref<kv_CoreLayerUI> DontDestoryCreateUI(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group,
                                             Created created = nullptr);
  kv_Ref<kv_CoreLayerUI> DontDestoryCreateUI_Immediately(std::string_view path, kv_ScreenClass screenClass,
                                                         UILayerGroup group);
  template <class T>
  kv_Ref<T> CreateUI_Immediately(std::string_view path, UILayerGroup group) {
    return static_cast<T*>(CreateUI_Immediately(path, makeScreen<T>, group).get());
  }
  void PostProcessCreationUI(std::uint32_t id);                                 // initialises and aligns it
  static std::uint32_t NextUILayerID(UILayerGroup group = UILayerGroup::None);  // the group is in bits 24 to 27

  // --- Opening, closing, ending ---

  // An active layer moves to the top of its group; one that is leaving opens again when it has left.
  virtual bool Active(std::uint32_t id);
  // It is drawn, and covers what lies below it, until its "INACTIVE" animation ends. Asking again meanwhile changes
  // nothing.
  virtual void DeActive(std::uint32_t id);
  void Destroy(kv_CoreLayerUI* layer);  // closes it at once and disposes of it
  virtual void DestoryForce();          // before a change of place

  template <auto Method, class T>
  void addEventListener(const kv_EventType<std::uint32_t>& type, T* owner) {
    m_listeners.add<Method>(type, owner);
  }
  template <auto Method, class T>
  void removeEventListener(const kv_EventId& type, T* owner) {
    m_listeners.remove<Method>(type, owner);
  }

  // --- Asking ---

  kv_CoreLayerUI* Find(std::uint32_t id) const;
  kv_CoreLayerUI* FindActivated(std::uint32_t id) const;
  bool IsExistInst(std::uint32_t id) const { return Find(id) != nullptr; }
  bool IsExistActivated(std::uint32_t id) const { return FindActivated(id) != nullptr; }
  bool isLeaving(std::uint32_t id) const;                             // it plays its closing animation
  bool IsExistActivedPopupWindow(std::uint32_t madeAfter = 0) const;  // after the layer of that id, in its group
  // Whether something in front wants an answer first: a window that lets no press past it, or a scene over the
  // interface, such as the story, a guide or a web page. In front of that layer, or of the whole place.
  bool isAnswerWanted(const kv_CoreLayerUI* inFrontOf = nullptr) const;
  bool isCovered(const kv_CoreLayerUI* layer = nullptr) const;  // the same, by a window
  // Runs the call as soon as no answer is wanted there: at once or in a later frame, and never without its owner.
  void whenFree(kv_Call<> call, kv_CoreLayerUI* inFrontOf = nullptr);
  void when(std::function<bool()> isTrue, kv_Call<> call);  // the same, for those who wait for something else
  // Whether a page or a window of the player's lies over the place.
  bool isPageOpen() const;
  const Layers& ActivatedUIs() const { return m_listActivated; }  // from the lowest; it changes with them
  kv_CoreLayerUI* LastestFullScreenActivated() const { return m_LastestFullScreenActivated.lock().get(); }
  bool IsOveredLeaf() const;  // whether the pointer is over something that keeps a press from the world

  kv_UIArgs* RendererArgs() const { return m_UIArgs.get(); }  // null before Initialize
  kv_ImageInstantBuffer& InstantImageBuffer() const { return *m_ImageInstantBuffer; }

  // --- The scene ---

  int EPriority() const override { return kv_EScenePriority::HIGH; }
  bool IsSkipNextRendering() const override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 protected:
  ~kv_baseUIMgr() override;
  void MoveToTop(kv_CoreLayerUI& layer);
  static bool IsPinchZoom(const kv_Touch& touch);

  // The two steps of making a layer.
  kv_Ref<kv_CoreLayerUI> make(std::string_view path, kv_ScreenClass screenClass, UILayerGroup group, bool dontDestroy);
  kv_Ref<kv_CoreLayerUI> loadLater(kv_Ref<kv_CoreLayerUI> layer, Created created);
  kv_Ref<kv_CoreLayerUI> loadNow(kv_Ref<kv_CoreLayerUI> layer);

 private:
  struct Entry {
    enum Phase { RESTING, ACTIVATING, LEAVING, DEACTIVATING };  // the second and the last: inside the layer's hooks
    kv_Ref<kv_CoreLayerUI> layer;
    Phase phase = RESTING;
    bool opensAgain = false, isBeingDestroyed = false;
  };
  void discard(kv_CoreLayerUI& layer);

  Entry* entryOf(std::uint32_t id);
  bool isInPhase(std::uint32_t id, Entry::Phase phase) const;
  template <class Hooks>
  bool inPhase(kv_CoreLayerUI& layer, Entry::Phase phase, Hooks run);
  bool runActivation(kv_CoreLayerUI& layer);
  void onLeavingEnded(kv_Event& event);
  void completeLeaving(kv_Ref<kv_CoreLayerUI> layer);
  void focus(kv_CoreLayerUI* layer);
  void passFocusOn();
  void list(kv_CoreLayerUI& layer);
  Layers::iterator belowQuestions(Layers::iterator top);
  void unlist(const kv_CoreLayerUI& layer);
  void announceLeft(std::uint32_t id);

  template <class Visit>
  void eachFromTop(Visit goesOn);
  template <class Offer>
  int offer(Offer procedure);
  void updateLayer(kv_CoreLayerUI& layer, double elapsed);
  void hover(kv_Mouse& mouse);
  void setOvered(kv_CoreLayerUI* layer);
  int offerAction(kv_Mouse& mouse, kv_Touch& touch);
  kv_Sight sightAt(kv_Point finger) const;
  int offerPress(kv_Mouse& mouse);
  int offerRelease(kv_Mouse& mouse);
  void endDrags();

  std::map<std::uint32_t, Entry> m_UIInstDic;
  Layers m_listActivated;
  kv_Weak<kv_CoreLayerUI> m_pOvered, m_pFocused, m_LastestFullScreenActivated, m_pressTaker;
  std::optional<kv_Point> m_hoveredAt;
  bool m_isPressed = false;
  bool m_isPinched = false;  // the first finger's press taps nothing
  std::vector<std::pair<std::function<bool()>, kv_Call<>>> m_waiting;
  std::unique_ptr<kv_UIArgs> m_UIArgs;
  const kv_Ref<kv_ImageInstantBuffer> m_ImageInstantBuffer;
  kv_Listeners m_listeners;
};
