/*
 * Lets kv_CaretManager take over a label while it is edited. A press or the focus begins the edit;
 * losing the focus, deactivation and disposal end it. These ends first ask isEdited(), so one
 * input does not end the edit of another.
 */
#include "ui/text/text_input.h"

#include "ui/core/property.h"
#include "ui/text/caret_manager.h"

kv_TextInput::kv_TextInput() {
  textGraphic().setIsLiteral(true);
  Field().setMultiline(false);
  SetFocusEnable(true);
}

void kv_TextInput::dispose() {
  // Ending the edit changes the text, so it comes before the base disposes of the graphics.
  if (isEdited()) kv_CaretManager::EndEdit();
  UnlockPointerChange();
  kv_TextLabel::dispose();
}

bool kv_TextInput::isEdited() const { return kv_CaretManager::Target() == this; }

int kv_TextInput::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_TextLabel::OnMouseDown(point, mouse);
  if (answer == kv_ReturnCodeType::S_OK_BREAK) kv_CaretManager::BeginEdit(*this);
  return answer;
}

void kv_TextInput::OnFocusIn() {
  kv_TextLabel::OnFocusIn();
  // A press may have begun the edit already.
  if (!kv_CaretManager::IsEditing()) kv_CaretManager::BeginEdit(*this);
}

void kv_TextInput::OnFocusOut() {
  kv_TextLabel::OnFocusOut();
  if (isEdited()) kv_CaretManager::EndEdit();
}

void kv_TextInput::DeActivatingCall() {
  if (isEdited()) kv_CaretManager::EndEdit();
  kv_TextLabel::DeActivatingCall();
}

void kv_TextInput::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // During an edit the caret manager follows the control, and the label's own drawing is left out.
  isEdited() ? kv_CaretManager::follow() : kv_TextLabel::InRender(renderer, args);
}

const kv_PropertyTable& kv_TextInput::properties() const {
  using I = kv_TextInput;
  static const kv_PropertyTable table(
      kv_TextLabel::properties(),
      {kv_Property::of<&I::maxcharacterlength>("maxcharacterlength"), kv_Property::of<&I::maxLineNum>("maxLineNum"),
       kv_Property::of<&I::restrict, &I::setRestrict>("restrict")});
  return table;
}
