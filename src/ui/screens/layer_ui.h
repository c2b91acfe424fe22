#pragma once

#include "sound/bgm_scene.h"
#include "ui/screens/back_key.h"
#include "ui/screens/custom_id_provider.h"

// The base of every screen, and of whatever else is read from a document of its own: list rows, skins, pieces of the
// HUD. A screen binds its controls and sets its flags in InitializedCall. Its state dies with its layer, which may be
// put to sleep at any time after it has closed: others look it up by its id each time.
//
// The four hooks of activation bring music and the notices of the state monitor. A screen that overrides one without
// calling this class's does without that.
class kv_CoreLayerUI : public kv_CustomIdProvider, public kv_IBGMScene {
 public:
  static constexpr int TYPE = kv_EControlType::LAYER;

  void dispose() override;
  void describe(kv_UIRecord& record) override;  // a whole document, also inside another

  int screenId = 0;                                    // the registry sets it
  const std::string& GetRes() const { return m_res; }  // the path of its document
  void SetRes(std::string_view path) { m_res = path; }

  // Reads the document, if the path names one, then initialises and aligns the layer. The answer comes later, with 0 or
  // a negative code, unless the layer is gone by then. A layer whose document failed is not initialised.
  using Loaded = kv_Call<int, kv_CoreLayerUI*>;
  void Load(std::string_view keyURL, Loaded funcReturn = nullptr);
  void Load_Immediately(std::string_view keyURL);
  void whenInitialized(kv_Call<> call);  // now, or once at its "initialize" event

  virtual void close();  // asks the UI manager to deactivate it
  virtual kv_CoreControl* InformationUISearcher(std::string_view) const { return nullptr; }  // what a guide calls so

  bool modeless = true;           // false: no press, release or turn of the wheel gets past it, wherever the pointer is
  bool isPatternBG = false;       // the pattern fills the view behind it
  bool outlivesPages = false;     // it stays when the page that it lies over is left: the story, guides, news, the chat
  bool dontDestoryForce = false;  // it outlives a change of place
  void setDontDestoryForce(bool flag) { dontDestoryForce = flag; }
  bool IsFullScreen() const { return m_isFullScreen; }  // the world is not drawn, and nothing below it is hovered
  void SetFullScreen(bool flag) { m_isFullScreen = flag; }
  bool UseItemDetailView() const { return m_usesItemDetailView; }  // nobody asks: a detail view closes itself
  void SetUseItemDetailView() { m_usesItemDetailView = true; }
  void SetBackKey(std::optional<kv_BackKey> handler) { m_BackKey = std::move(handler); }  // none: a key like any other

  // What lies in front, as the UI manager asks it.
  virtual bool wantsAnswer() const { return !modeless; }
  virtual bool isClosing() const { return false; }  // by an animation of its own, before it is deactivated
  // For the HUD, icons and bubbles: they never cover a window that wants an answer, and the back key passes them by.
  void belongToPlace();
  bool belongsToPlace() const { return m_belongsToPlace; }

  const kv_PropertyTable& properties() const override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseOver(kv_Point point, kv_Mouse& mouse) override;
  int CheckInputValidation(kv_Point vLocal) override;

  void Update(double elapsed) override;
  // What all screens follow: another number whenever the player's data have changed.
  static void setPlayerData(unsigned (*changes)()) { ms_playerData = changes; }

  void OnEnteringBgmScene() override;
  void OnLeavingBgmScene() override;

 protected:
  void ActivatingCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void DeActivedCall() override;

  // An open screen redraws once in a frame in which the player's data have changed, whichever of them it shows. With 0
  // it waits.
  virtual unsigned shownData() const { return ms_playerData(); }
  virtual void redraw() {}

  void validate_alignment() override;  // in the view, even with a parent
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  friend class kv_baseUIMgr;

  // Read, initialise, align: 0 or a negative code.
  void loadLater(Loaded answer);
  int loadNow();
  int finishLoad(const kv_Content* document);
  void describeXmlDocument(kv_UIRecord& record);
  void describeBinaryDocument(kv_UIRecord& record);
  void onInitialized();
  bool hasBgm() const;

  static inline unsigned (*ms_playerData)() = [] { return 0U; };

  std::string m_res;
  unsigned m_loads = 0, m_drawnData = 0;
  std::vector<kv_Call<>> m_waitingCalls;
  std::optional<kv_BackKey> m_BackKey = BackKeyHelper::BackKeyBreakNone();
  bool m_belongsToPlace = false, m_isFullScreen = false, m_usesItemDetailView = false, m_hasLeftBgm = false;
};

// A screen class as a value: makeScreen<StoreBuy_UI>. Null stands for the plain layer.
using kv_ScreenClass = kv_Ref<kv_CoreLayerUI> (*)(std::uint32_t id);

template <class T>
kv_Ref<kv_CoreLayerUI> makeScreen(std::uint32_t id) {
  return kv_ControlFactory::CreateAs<T>(id, T::TYPE);
}
