#pragma once

#include "ui/screens/layer_ui.h"

class kv_Group;
class kv_Skinable;

// The frame of the common dialogs, made by kv_PopupManager: a title, a content document and a row of buttons. It takes
// its size from these and is placed by its centre. It is destroyed once it has closed.
//
// The back key, the close button and the clicks that its options name give the refusing answer, or the only one, and
// close it. Its buttons do not close it. Whoever closes it from outside hears nothing, nor does anybody when the page
// that it lies over is left: hold it by a kv_Weak.
class kv_PopupWindow : public kv_CoreLayerUI {
 public:
  static constexpr std::string_view SKINABLE_CONTENT = "skinable_content";

  kv_PopupWindow();
  void dispose() override;

  kv_CoreLayerUI& content() const;  // fill it by its custom ids; the null layer when its document was missing

  void SetModal(bool flag) { m_bIsModal = flag; }  // it dims, and no press or release gets past it
  bool wantsAnswer() const override { return m_bIsModal; }
  bool isClosing() const override { return m_bIsClosed && IsActivated(); }
  void SetRefusal(kv_UIHandler answer) { m_refusal = std::move(answer); }
  void SetClickOutClose(bool flag) { m_bClickOutToClose = flag; }
  void SetClickAnywhereClose(bool flag) { m_bClickAnywhereToClose = flag; }
  void SetUseTitle(bool flag);
  void SetUseClose(bool flag);
  void SetButtonGroup(bool flag);

  void close() override;  // its own: without "CLOSE", and it is not marked closed
  void onClickExit() { refuse(); }
  bool IsClosed() const { return m_bIsClosed; }
  void OnOpen() { m_bIsClosed = false; }
  void OnClose() { m_bIsClosed = true; }

  void Validate() override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 protected:
  ~kv_PopupWindow() override;
  void InitializedCall() override;

 private:
  friend class kv_PopupManager;
  void refuse();
  void playClosing();
  void onClosingEnded();
  void onLayerLeft(std::uint32_t id);

  kv_Ref<kv_Group> m_groupTitle, m_groupBtnList;
  kv_Ref<kv_Skinable> m_contentSkin;
  kv_UIHandler m_refusal;
  bool m_bIsModal = false, m_bUseBtnGroup = false, m_bUseTitle = false;
  bool m_bClickOutToClose = false, m_bClickAnywhereToClose = false, m_bIsClosed = true;
};
