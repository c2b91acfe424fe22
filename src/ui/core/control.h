#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/align_type.h"
#include "base/events/event_dispatcher.h"
#include "effect/effect_owner.h"
#include "objects/result.h"
#include "render/color_matrix.h"
#include "render/renderable.h"
#include "resource/resource_cacher.h"
#include "ui/core/control_type.h"
#include "ui/core/ui_events.h"

class kv_Animator;
class kv_InputDevice;
class kv_Keyboard;
class kv_Mouse;
class kv_PropertyTable;
class kv_Touch;
class kv_UIRecord;
class kv_UISoundPlayer;
class kv_UITweener;
class kv_UIValue;
struct kv_AnimationPlayInfo;
struct kv_Content;
struct kv_Property;
namespace pugi {
class xml_node;
}

// Everything that the interface shows is a control: a box in a tree, which owns its children and draws them in their
// order. Input goes the other way, to the top-most first. A handler may change or dispose of any part of the tree while
// it is walked; a disposed control does nothing and takes no input.
//
// Controls are made by kv_ControlFactory, which gives them id and type, so a class needs no constructor. A new one is
//   - a class with its `TYPE`, which draws in InRender,
//   - describeBody, if documents hold fields of it (documents/ui_record.h),
//   - properties, if forms or keyframes name them (core/property.h),
//   - a row in control_classes.cpp, or kv_ControlFactory::Register from a higher room.
class kv_CoreControl : public kv_EventDispatcher,
                       public kv_IRenderable,
                       public kv_IRenderableProperty,
                       public kv_IResourceCacher,
                       public kv_EffectOwner {
 public:
  static constexpr int TYPE = kv_EControlType::NONE;

  kv_CoreControl();
  void dispose() override;  // with its children; it leaves its parent

  std::uint32_t GetID() const { return m_uID; }
  int GetType() const { return m_uType; }
  // The name by which the layer of its document finds it, once that has registered it.
  const std::string& GetCustomID() const { return m_customID; }
  void SetCustomID(std::string_view customId) { m_customID = customId; }
  void ClearCustomID() { m_customID.clear(); }
  std::string_view GetKeyURL() const { return {}; }  // no control has one
  // A null object stands in for a control that is missing. It takes neither children, a parent nor listeners.
  bool isNullObject() const { return m_isNullObject; }

  void Initialize(bool bForce = false);  // once, when its document has been read
  bool initialized() const { return m_initialized; }
  void RegistCaching() override {}

  // --- The tree ---

  using List = std::vector<kv_Ref<kv_CoreControl>>;
  kv_CoreControl* Parent() const { return m_parent.lock().get(); }
  void setParent(kv_CoreControl* parent) { m_parent = parent; }  // the reference only
  const List& Children() const { return m_children; }
  bool IsExist(const kv_CoreControl* child) const;
  // On top, out of its former parent, and as active as this one. False for none, a child already or an ancestor.
  bool AddChild(kv_Ref<kv_CoreControl> child);
  void RemoveChild(kv_CoreControl* child);      // neither deactivates it nor disposes of it
  void RemoveChildrenTo(kv_CoreControl& dest);  // the last first
  bool UpHierarchy(kv_CoreControl* child);      // one place below
  bool DownHierarchy(kv_CoreControl* child);    // one place above
  virtual void OnAdded(kv_CoreControl& parent);
  virtual void OnRemoved();

  // Documents hold no children of a leaf, though it may have some.
  bool IsLeaf() const { return m_bLeaf; }
  static bool IsLeafControl(int type);

  // --- Place and size, in the parent's space ---

  static constexpr int MAX_SIZE = 1 << 24;
  int width() const { return m_nWidth; }
  int height() const { return m_nHeight; }
  virtual void setWidth(int width);  // from 0 to MAX_SIZE
  virtual void setHeight(int height);

  kv_Point localpos() const { return m_localPos; }
  int local_x() const;
  int local_y() const;
  int LocalX() const { return local_x(); }
  int LocalY() const { return local_y(); }
  void setLocal_x(int x) { Move(x - m_localPos.x, 0); }
  void setLocal_y(int y) { Move(0, y - m_localPos.y); }
  void Move(double dx, double dy);
  void MoveTo(int px, int py);

  // Where the origin lies in the box, as a part of the present size; it stays in pixels when that changes. It moves the
  // control's own picture and its box, not its children.
  double pivot_x() const;
  double pivot_y() const;
  void setPivot_x(double fraction);
  void setPivot_y(double fraction);

  // Setting one drops a rotation and the fraction of the position.
  double scale_x() const { return m_localMatrix.xAxis()[0]; }
  double scale_y() const { return m_localMatrix.yAxis()[1]; }
  double ScaleX() const { return scale_x(); }
  double ScaleY() const { return scale_y(); }
  void setScale_x(double scale) { place(local_x(), local_y(), scale, scale_y()); }
  void setScale_y(double scale) { place(local_x(), local_y(), scale_x(), scale); }

  const kv_Matrix3D& LocalMatrix() const final { return m_localMatrix; }
  kv_Matrix3D& LocalMatrix() { return m_localMatrix; }
  void setLocalMatrix(const kv_Matrix3D& matrix) final;

  kv_Rectangle GetLocalBound() const;  // the box, in the control's own space
  virtual bool IsIn(int lx, int ly) const;
  bool CheckIsPicked(kv_Point point, bool bEnableCheck) const;
  kv_Point GlobalToLocal(kv_Point point) const;                 // from the parent's space: one level only
  std::optional<kv_Point> LocalToGlobal(kv_Point point) const;  // from the parent's space to the view; needs a parent

  // --- Alignment in the parent's box: one kv_EAlignType an axis. It undoes moves by code. ---

  int align_h() const { return m_align_h; }
  int align_v() const { return m_align_v; }
  int padding_left() const { return m_padding_left; }
  int padding_top() const { return m_padding_top; }
  int padding_right() const { return m_padding_right; }
  int padding_bottom() const { return m_padding_bottom; }
  int padding_center() const { return m_padding_center; }
  int padding_middle() const { return m_padding_middle; }
  void setAlign_h(int align) { m_align_h = align, Validate(); }
  void setAlign_v(int align) { m_align_v = align, Validate(); }
  void setPadding_left(int padding) { m_padding_left = padding, Validate(); }
  void setPadding_top(int padding) { m_padding_top = padding, Validate(); }
  void setPadding_right(int padding) { m_padding_right = padding, Validate(); }
  void setPadding_bottom(int padding) { m_padding_bottom = padding, Validate(); }
  void setPadding_center(int padding) { m_padding_center = padding, Validate(); }
  void setPadding_middle(int padding) { m_padding_middle = padding, Validate(); }

  virtual void Validate();  // it and all below it are aligned at their next update
  void ValidateNow();

  enum : int {
    INVALIDATE_FLAG_NONE = 0x1000,
    INVALIDATE_FLAG_SCROLL = 0x1001,
    INVALIDATE_FLAG_DATA = 0x1002,
    INVALIDATE_FLAG_LAYOUT = 0x1004,
    INVALIDATE_FLAG_SELECTED = 0x1010,
    INVALIDATE_FLAG_STYLES = 0x1020,
  };
  virtual void Invalidate(int /*reason*/) {}  // one reason a call, for classes that rebuild something

  // --- Look and frame ---

  bool visible() const { return m_bVisible; }  // only whether it is drawn: input and updates come all the same
  virtual void setVisible(bool visible);       // with play info and sound; it stays while "INVISIBLE" plays
  void SetVisible_NoAnim(bool visible);

  const kv_ColorMatrix& LocalColor() const final { return m_localColor; }  // of the whole subtree
  kv_ColorMatrix& LocalColor() { return m_localColor; }
  void setLocalColor(const kv_ColorMatrix& color) final { m_localColor = color; }

  // For the classes that mirror or clip; the base only keeps them.
  bool flip_h = false, flip_v = false;
  std::optional<kv_Rectangle> scissorClipping;

  virtual void Update(double elapsed);   // seconds
  void advanceAnimator(double elapsed);  // all that a disabled control gets of a frame
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

  // --- Input. Points are in the parent's space, answers are words of kv_ReturnCodeType. ---

  static constexpr int CLICK_AREA = 86;  // how far from its press a release still clicks

  bool inputenable = true;    // it takes presses itself
  bool inputchildren = true;  // its children are asked
  void SetInputEnable(bool on) { inputenable = inputchildren = on; }
  bool countsEachTap = false;  // none is the second of a double tap, whatever the one before has changed
  bool IsEnable() const { return m_bEnable; }
  virtual void SetEnable(bool bEnable) { m_bEnable = bEnable; }

  virtual int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device);
  virtual int OnMouseDown(kv_Point point, kv_Mouse& mouse);  // takes focus and arms the drag, then asks the children
  virtual int OnMouseUp(kv_Point point, kv_Mouse& mouse);
  virtual int OnMouseMove(kv_Point point, kv_Mouse& mouse);  // an override hears every move, wherever it is
  virtual int OnMouseOver(kv_Point point, kv_Mouse& mouse);
  virtual void OnMouseOverOut();
  virtual int OnMouseWheeling(kv_Point point, kv_Mouse& mouse);
  virtual int OnPinchZoom(kv_Touch&) { return kv_ReturnCodeType::S_OK_CONTINUE; }  // only screens are asked
  virtual void OnDrag(kv_Point) {}
  virtual void OnEndDrag();
  virtual int CheckInputValidation(kv_Point vLocal);  // its own answer to a point of its own space

  bool IsDragReady() const { return m_bReadyToDrag; }                // it took the press that is going on
  bool holdsPress() const { return m_bReadyToDrag && m_bFocused; }   // and its release may click
  kv_CoreControl* Overed() const { return m_pOvered.lock().get(); }  // the child under the pointer

  // --- Focus ---

  int order = -1;  // among its siblings, for the Tab key
  virtual void OnFocusIn();
  virtual void OnFocusOut();
  bool IsFocused() const { return m_bFocused; }
  void setIsFocused(bool focused) { m_bFocused = focused; }  // the flag only
  bool IsFocusEnable() const { return m_bFocusEnable; }      // Tab stops at it
  void SetFocusEnable(bool isEnable) { m_bFocusEnable = isEnable; }
  kv_CoreControl* FocusedChild() const { return m_pFocusedChild.lock().get(); }
  void setFocusedChild(kv_CoreControl* child) { m_pFocusedChild = child; }
  int GetNextOrder() { return ++m_nMaxOrder; }
  kv_CoreControl* GetNextFocusableChild(int curOrder) const;

  // --- Events: kv_EventType_UIEvent ---

  template <auto Method, class T, class... P>
  void addEventListener(const kv_EventType<P...>& type, T* owner) {
    if (!m_isNullObject) kv_EventDispatcher::addEventListener<Method>(type, owner);
  }
  // Beside its listeners an event has one handler, which the next one replaces.
  void SetEventFormHandler(const kv_EventType<>& type, kv_UIHandler handler);
  kv_UIHandler EventFormHandler(const kv_EventType<>& type) const;
  void SafeDisposeEvent(const kv_EventType<>& type) { SetEventFormHandler(type, nullptr); }
  kv_UIHandler evt_click() const { return EventFormHandler(kv_EventType_UIEvent::CLICK); }
  void setEvt_click(kv_UIHandler handler) { SetEventFormHandler(kv_EventType_UIEvent::CLICK, std::move(handler)); }

  // --- Activation, animations and sounds ---

  bool IsActivated() const { return m_bActivate; }
  bool OnActive();  // neither asks for the present state
  void OnDeActive();
  virtual void OnActiveEffectComplete() {}

  kv_Animator& GetAnimator();                                 // made on first use
  kv_Animator* animator() const { return m_Animator.get(); }  // null until then
  using PlayInfos = std::map<std::string, kv_AnimationPlayInfo, std::less<>>;
  PlayInfos& GetAnimationPlayInfo();                                // by trigger; made on first use
  const PlayInfos* playInfos() const { return m_playInfos.get(); }  // null until then

  // Plays what the document has for a trigger such as "ACTIVE". False: there is nothing to wait for.
  bool OnAnimationPlayInfo(std::string_view trigger);
  // The same, with a listener on the animator, which stays there until it is removed.
  template <auto Method, class T, class... P>
  bool OnAnimationPlayInfo(std::string_view trigger, const kv_EventType<P...>& event, T* owner) {
    if (!OnAnimationPlayInfo(trigger)) return false;
    if (!m_isNullObject) animatorEvents().addEventListener<Method>(event, owner);
    return true;
  }
  bool OnAnimationPlayInfoPre(std::string_view trigger);  // only shows its first picture

  kv_UISoundPlayer* SoundContainer() const { return m_SoundPlayer.get(); }  // null without sounds
  void setSoundContainer(kv_Ref<kv_UISoundPlayer> player);                  // disposes of the one before

  // A class with states of its own goes on from LS_NEXT.
  enum : int { LS_DISPOSED = -1, LS_NORMAL, LS_DEACTIVED, LS_ON_ACTIVE, LS_ON_DEACTIVE, LS_NEXT };
  int LocalState() const { return m_locState; }
  virtual int StateToUint(std::string_view name) const;     // -1 for a name that there is not
  virtual std::string_view StateToString(int value) const;  // empty for a value without one

  using Tweeners = std::map<int, std::vector<kv_Ref<kv_UITweener>>>;
  Tweeners& TweenerMap() { return m_TweenerMap; }  // by state; kept for the document, nothing starts them

  // --- Properties by name ---

  virtual const kv_PropertyTable& properties() const;
  const kv_Property* findProperty(std::string_view name) const;
  kv_UIValue getProperty(std::string_view name);                     // none without such a one
  bool setProperty(std::string_view name, const kv_UIValue& value);  // false without such a one

  // --- Documents ---

  static constexpr std::uint32_t VER_1_0_0 = 0x10000, VER_2_0_1 = 0x20001, CurrentVersion = VER_2_0_1;
  std::uint32_t DocumentVer() const { return m_documentVer; }
  void SetupDocumentVerForEmpty(std::uint32_t dwVersion) { m_documentVer = dwVersion; }

  // The whole record: body, children, tweeners. Of a layer: its whole document. After a failure it is half filled.
  virtual void describe(kv_UIRecord& record);

  // These run describe(). The key is the document's path. Custom ids in a binary file are those that a layer knows.
  bool Deserialize(const kv_Content& source, std::uint32_t dwVersion = 0, std::string_view key = {});
  bool DeserializeXMLs(const pugi::xml_node& data, std::uint32_t dwVersion = 0, std::string_view key = {});
  bool DeserializeBinarys(kv_ByteReader& stream, std::uint32_t dwVersion = 0, std::string_view key = {});
  bool SerializeXMLs(const pugi::xml_node& owner);
  bool SerializeBinarys(kv_ByteWriter& stream);

 protected:
  ~kv_CoreControl() override;

  void SetKeyURL(std::string_view) {}  // none is kept

  virtual void InitializedCall() {}
  virtual void ActivatingCall() {}  // before the children
  virtual void ActivedCall() {}     // after them
  virtual void DeActivatingCall() {}
  virtual void DeActivedCall() {}
  virtual void DisposeEventProperty();
  void playSound(int trigger);                                   // a kv_eUISoundTrigger
  virtual bool startPlayInfo(const kv_AnimationPlayInfo& info);  // its animation is bound, and at its first picture

  virtual void validate_alignment();
  void alignment_procedure(const kv_Rectangle& viewport);

  // Between the first and the last, the current matrix and colour are the control's. InRender draws the children.
  virtual bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args);
  virtual void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args);
  virtual void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args);
  kv_Point localPivot() const { return {double(m_pivotX), double(m_pivotY)}; }  // the box's corner: draw from there

  // A class calls its base's first and then names its own fields. The size is read without its setters.
  virtual void describeBody(kv_UIRecord& record);
  // For a leaf with a describe() of its own: it stores no tweeners, though those in XML are read. False on a failure.
  bool describeBodyAlone(kv_UIRecord& record);

  int m_nWidth = 100, m_nHeight = 100;
  int m_locState = LS_NORMAL;

 private:
  friend class kv_ControlFactory;
  struct Handler {
    const kv_EventType<>* type;
    kv_UIHandler handler;
  };

  // Each holds the child that it calls, and bears any change of the list.
  template <class Visit>
  void eachChild(Visit visit) {
    for (std::size_t i = 0; i < m_children.size(); ++i) visit(*kv_Ref(m_children[i]));
  }
  template <class Visit>
  void eachChildFromTop(Visit goesOn) {
    for (std::size_t i = m_children.size(); i-- > 0;)
      if (i < m_children.size() && !goesOn(*kv_Ref(m_children[i]))) return;
  }

  void becomeNullObject();
  bool moveChild(const kv_CoreControl* child, int places);
  void place(double x, double y, double scaleX, double scaleY);
  void markForAlignment();

  using PointerHandler = int (kv_CoreControl::*)(kv_Point, kv_Mouse&);
  int askChildren(PointerHandler handler, kv_Point local, kv_Mouse& mouse, int own,
                  kv_Ref<kv_CoreControl>* taker = nullptr);
  void unfocusChild();
  void leadMovesHere();
  void runHandler(kv_Event& event);

  kv_EventDispatcher& animatorEvents();
  void onHidden();
  void cancelHiding();

  void describeXmlBody(kv_UIRecord& record);
  void describeBinaryBody(kv_UIRecord& record);
  void describeAlignment(kv_UIRecord& record);
  void describeSounds(kv_UIRecord& record);
  void describeChildren(kv_UIRecord& record);
  void describeTweeners(kv_UIRecord& record);

  // First what every frame looks at.
  bool m_bVisible = true, m_bEnable = true, m_needsAlignment = false;
  bool m_hearsMoves = true;   // its class overrides OnMouseMove
  bool m_needsMoves = false;  // it drags, or one below it drags or hears moves
  List m_children;
  kv_Ref<kv_Animator> m_Animator;
  kv_Matrix3D m_localMatrix;
  kv_ColorMatrix m_localColor;

  std::uint32_t m_uID, m_documentVer = 0;
  int m_uType;
  bool m_bLeaf, m_isNullObject = false, m_initialized = false, m_bActivate = false;
  bool m_bFocusEnable = false, m_bFocused = false, m_bReadyToDrag = false;
  bool m_playsHiding = false;  // "INVISIBLE" was the last play info
  std::string m_customID;
  kv_Weak<kv_CoreControl> m_parent, m_pOvered, m_pFocusedChild;
  int m_nMaxOrder = -1;

  kv_Point m_localPos;
  int m_pivotX = 0, m_pivotY = 0;
  int m_align_h = kv_EAlignType::NONE, m_align_v = kv_EAlignType::NONE;
  int m_padding_left = 0, m_padding_top = 0, m_padding_right = 0, m_padding_bottom = 0;
  int m_padding_center = 0, m_padding_middle = 0;

  std::vector<Handler> m_handlers;
  std::unique_ptr<PlayInfos> m_playInfos;
  kv_Ref<kv_UISoundPlayer> m_SoundPlayer;
  Tweeners m_TweenerMap;
};

using kv_ICoreControl = kv_CoreControl;  // nothing else is one
