#pragma once

#include <unordered_map>

#include "ui/core/control_factory.h"

class kv_BitmapButton;
class kv_DataFormContainer;
class kv_IItemIcon;
class kv_TextureProxy;
struct kv_FellowNPCInfoType;
struct kv_ItemBaseInfoType;
class kv_ItemBase;

// The root of a document, which knows its controls by their custom ids. A nested layer keeps those of its own.
//
// A control that is missing, or of another class, never stops a screen, but it is a miss (base/misses.h) on which tests
// fail. Only bindOptional and FindCustomId stay silent: they are for ids that a document may lack. So a screen binds
// whatever its own document should hold, also where it could do without.
//   void InitializedCall() override {
//     bind("label_cost", m_cost);  // the member's type is the control's
//     bindOptional("icon_specific", m_mark);
//     onClick("btn_close", [this] { close(); });
//   }
class kv_CustomIdProvider : public kv_CoreControl {
 public:
  kv_CustomIdProvider();
  void dispose() override;
  void describe(kv_UIRecord& record) override;  // the tree, then the forms

  // --- Finding ---

  // Never null afterwards: a miss gives the null object.
  template <class T>
  void bind(std::string_view customId, kv_Ref<T>& member) {
    member = &FindCustomId_Safety<T>(customId);
  }
  template <class T>
  void bindOptional(std::string_view customId, kv_Ref<T>& member) {
    member = FindCustomId<T>(customId);
  }

  // The function takes the control, or nothing, and is not called once this layer is gone. It replaces an earlier one.
  template <kv_UIFunction F>
  void on(std::string_view customId, const kv_EventType<>& event, F function) {
    FindCustomId_Safety(customId).SetEventFormHandler(event, {this, std::move(function)});
  }
  template <kv_UIFunction F>
  void onClick(std::string_view customId, F function) {
    on(customId, kv_EventType_UIEvent::CLICK, std::move(function));
  }

  kv_CoreControl* FindCustomId(std::string_view customId) const;
  template <class T>
  T* FindCustomId(std::string_view customId) const {
    return dynamic_cast<T*>(FindCustomId(customId));
  }

  // A miss is also written to the fatal log, and gives the null object.
  template <class T = kv_CoreControl>
  T& FindCustomId_Safety(std::string_view customId) const {
    if (T* found = FindCustomId<T>(customId)) return *found;
    reportUnbound(customId);
    return kv_ControlFactory::IDENTITY<T>();
  }
  kv_CoreControl* FindCustomId_Safety(std::string_view customId, int type) const;  // of exactly that type

  // Reading registers. False without a custom id, or with one that is taken: the first control keeps it.
  bool RegisterControlId(kv_CoreControl* control);
  std::string_view SearchCustomIDBy(std::uint32_t controlId) const;  // empty for a control that is not registered

  kv_DataFormContainer& DataFormContainer() const { return *m_forms; }

  // --- One call for one control. A miss does nothing, or gives false, 0 or null. ---

  void Err_NoResource(std::string_view customId) const;  // tells such a miss
  void Err_NullResource() const;

  void Set_UIControlVisible(std::string_view id, bool visible);
  bool Is_UIControlVisible(std::string_view id) const;
  void Set_UIControlInputEnable(std::string_view id, bool inputEnable, bool inputChildren);
  void Set_UIInputEnable(std::string_view id, bool enable);
  void Set_UIEnable(std::string_view id, bool enable);
  void Set_UIControlAlpha(std::string_view id, double alpha);  // a tint is lost

  void Set_UIControl_pos(std::string_view id, int x, int y);
  void Set_UIControl_pos_x(std::string_view id, int x);
  void Set_UIControl_pos_y(std::string_view id, int y);
  void Set_UIControl_pos_ptr(kv_CoreControl* control, int x, int y);
  void Set_UIControl_pos_x_ptr(kv_CoreControl* control, int x);
  void Set_UIControl_pos_y_ptr(kv_CoreControl* control, int y);
  int Get_UIControl_pos_x(std::string_view id) const;
  int Get_UIControl_pos_y(std::string_view id) const;

  void Set_UILabelText(std::string_view id, std::string_view text);
  void Set_UILabelText_Key(std::string_view id, std::uint32_t textId);
  void Set_UIIcon_Category_Index(std::string_view id, std::string_view category, int index);
  void Set_UIIcon_Index(std::string_view id, int index);
  void Set_UIImageLoadable_ImagePath(std::string_view id, std::string_view path);
  void Set_UIImageLoadable_ExternalTexture(std::string_view id, kv_TextureProxy* texture);

  // Shows the left part of an image, at most all of it; a negative value hides it.
  void Set_UIGuageValue(std::string_view id, int value, int total);
  // Over two images, id + "left" and id + "right".
  void Set_UIGuageValue2Side(std::string_view id, int value, int total);

  void Set_UIItemIcon_ItemType(std::string_view id, const kv_ItemBaseInfoType* item, int stack);
  void Set_UIItemIcon_ItemBase(std::string_view id, const kv_ItemBase* item);
  void Set_UIItemIcon_Category_Index(std::string_view id, std::string_view category, int index);
  void Set_UIItemIcon_FellowInfo(std::string_view id, const kv_FellowNPCInfoType* fellow, int level = 0);
  static void Set_UIItemIcon_ItemType_Control(kv_IItemIcon* icon, const kv_ItemBaseInfoType* item, int stack);
  static void Set_UIItemIcon_FellowInfo_Control(kv_IItemIcon* icon, const kv_FellowNPCInfoType* fellow, int level = 0);

  // In each state of a button, the n-th control of its class that lies directly in it, counted from 0.
  kv_BitmapButton* Find_UIButton(std::string_view id) const;
  void Set_UIButtonText(std::string_view id, int n, std::string_view text);
  void Set_UIButtonTextVisible(std::string_view id, int n, bool visible);
  void Set_UIButtonIconVisible(std::string_view id, int n, bool visible);
  void Set_UIButtonImage(std::string_view id, int n, int material);
  void Set_UIButtonImageVisible(std::string_view id, int n, bool visible);
  void Set_UIButtonImageAlpha(std::string_view id, int n, double alpha);
  void Set_UIButtonImageLoadable(std::string_view id, int n, std::string_view path);
  void Set_UIButtonSlicePanelIndex(std::string_view id, int n, int templateIndex);
  void Set_UIButtonIcon(std::string_view id, int n, std::string_view category, int index);  // every icon, whatever n
  static void Set_UIButtonText_ptr(kv_BitmapButton* button, int n, std::string_view text);
  static void Set_UIButtonTextVisible_ptr(kv_BitmapButton* button, int n, bool visible);
  static void Set_UIButtonIconVisible_ptr(kv_BitmapButton* button, int n, bool visible);
  static void Set_UIButtonImage_ptr(kv_BitmapButton* button, int n, int material);
  static void Set_UIButtonImageVisible_ptr(kv_BitmapButton* button, int n, bool visible);
  static void Set_UIButtonImageAlpha_ptr(kv_BitmapButton* button, int n, double alpha);
  static void Set_UIButtonImageLoadable_ptr(kv_BitmapButton* button, int n, std::string_view path);
  static void Set_UIButtonSlicePanelIndex_ptr(kv_BitmapButton* button, int n, int templateIndex);
  static void Set_UIButtonIcon_ptr(kv_BitmapButton* button, int n, std::string_view category, int index);

  template <auto Method, class T, class... P>
  bool Set_AddEventListener(std::string_view id, const kv_EventType<P...>& type, T* owner) {
    kv_CoreControl* control = expected(id);
    if (control) control->addEventListener<Method>(type, owner);
    return control != nullptr;
  }
  template <auto Method, class T>
  bool Set_RemoveEventListener(std::string_view id, const kv_EventId& type, T* owner) {
    kv_CoreControl* control = expected(id);
    if (control) control->removeEventListener<Method>(type, owner);
    return control != nullptr;
  }

 protected:
  ~kv_CustomIdProvider() override;

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  template <class T = kv_CoreControl>
  T* expected(std::string_view id) const {
    T* found = FindCustomId<T>(id);
    if (!found) Err_NoResource(id);
    return found;
  }
  void reportUnbound(std::string_view customId) const;

  std::unordered_map<std::string, kv_Weak<kv_CoreControl>, Hash, std::equal_to<>> m_byCustomId;
  const kv_Ref<kv_DataFormContainer> m_forms;
};

using kv_ICustomIdProvider = kv_CustomIdProvider;  // nothing else is one
