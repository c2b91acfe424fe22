#pragma once

#include "ui/text/text_label.h"

// A label that the player edits through kv_CaretManager, from a press or the focus until it loses that, is deactivated
// or disposed of. Its text changes when the edit ends, and holds no marks. It raises INPUT_CHANGE at every change.
class kv_TextInput : public kv_TextLabel {
 public:
  static constexpr int TYPE = kv_EControlType::TEXT_INPUT;
  static inline kv_Call<> UnlockPointerChange;  // called when one is disposed of; the scenes set it

  kv_TextInput();
  void dispose() override;

  int maxcharacterlength = 0, maxLineNum = 0;                       // 0: no limit
  const std::string& restrict() const { return Field().restrict; }  // see platform/display/edit_field.h
  void setRestrict(std::string_view pattern) { Field().restrict = pattern; }

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  void OnFocusIn() override;
  void OnFocusOut() override;

  const kv_PropertyTable& properties() const override;

 protected:
  void DeActivatingCall() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  bool isEdited() const;
};
