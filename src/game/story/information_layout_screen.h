#pragma once

#include "ui/screens/layer_ui.h"

class kv_Skinable;
class kv_TextLabel;
struct kv_InformationLayoutType;

// The panel in which a guide explains a step: a title, one of eight contents, and a cursor that asks for a tap. It
// takes no press; the back key counts as a tap anywhere.
class InformationLayout_UI final : public kv_CoreLayerUI {
 public:
  enum : int { E_CURSOR_READY = 1, E_CURSOR_PUSH, E_CURSOR_HIDE };

  InformationLayout_UI();
  void RegistCaching() override;

  void SetLayout(const kv_InformationLayoutType& row);
  void SetCursorState(int state, kv_Call<> postPushEvt = nullptr);  // called when the push has been shown
  bool IsTalkLayout() const;

  void Validate() override;  // it is as large as its content

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override {}  // nobody is told of this screen
  void SetTitle(const std::string& textId);

  int m_eLayoutType = -1;
  int m_readyEffect = 0;

  kv_Ref<kv_CoreControl> m_groupBg, m_groupTitle, m_groupCursor, m_cursor;
  kv_Ref<kv_TextLabel> m_title;
  kv_Ref<kv_Skinable> m_content;
};
