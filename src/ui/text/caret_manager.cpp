/*
 * Moves one shared editing field from input to input. BeginEdit() ends any earlier edit, lays the
 * field over the new input with its look and text, and gives it the focus. Typing goes into the
 * field and raises INPUT_CHANGE on the input. Loss of focus or a call of EndEdit() cuts the text
 * to the allowed lines and hands it to the input if it has changed. The field and the state of the
 * edit live in one object, made on first use and dropped by reset().
 */
#include "ui/text/caret_manager.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "engine/core_engine.h"
#include "platform/display/edit_field.h"
#include "platform/text/utf8.h"
#include "ui/core/ui_helper.h"
#include "ui/text/text_input.h"

namespace kv_CaretManager {

namespace {

using platform::EditField;

struct Caret final : kv_IBase {
  Caret() {
    field->visible = false;
    field->background = true;
    container->addChild(field);
    field->add<&Caret::onFocusIn>(EditField::FOCUS_IN, this);
    field->add<&Caret::onFocusOut>(EditField::FOCUS_OUT, this);
    field->add<&Caret::onChange>(EditField::CHANGE, this);
    field->add<&Caret::onTextInput>(EditField::TEXT_INPUT, this);
    field->add<&Caret::onKeyboardClosed>(EditField::SOFT_KEYBOARD_DEACTIVATE, this);
  }

  void onFocusIn() {
    field->alwaysShowSelection = true;
    field->setText(beginText);
    // A text of five bytes is selected from 0 to 5 in a single-line field, while a multiline one
    // gets 5 to 5, a bare caret at the end.
    field->select(field->multiline() ? beginText.size() : 0, beginText.size());  // or one key would wipe a letter
  }

  void onFocusOut() { EndEdit(); }

  void onChange() {
    const auto input = target.lock();
    if (!input) return;
    // The character before the caret is the one just typed, so it is taken back, wherever in the
    // text it went.
    if (hasTooManyLines(*input)) removeBefore(field->caret());
    input->dispatchEventWith(kv_EventType_UIEvent::INPUT_CHANGE);
  }

  void onTextInput(EditField::Entry* entry) {
    const auto input = target.lock();
    // A lone character passes to the field even if it takes several bytes: for "é" next() gives 2,
    // the whole size, but for "ab" it gives 1.
    if (!onPaste || !input || platform::utf8::next(entry->text, 0) == entry->text.size()) return;
    entry->cancelled = true;
    onPaste(*input, std::string(entry->text));
  }

  void onKeyboardClosed() {
    if (const auto input = target.lock()) input->dispatchEventWith(kv_EventType_UIEvent::FOCUS_OUT);
  }

  bool hasTooManyLines(const kv_TextInput& input) const {
    // A limit of 0 is none, and a negative one counts as 1. One character is never too many,
    // however narrow the field, so that cutting stops there.
    const bool isOneCharacter = platform::utf8::next(field->text(), 0) == field->text().size();
    return input.maxLineNum != 0 && !isOneCharacter && field->numLines() > std::max(input.maxLineNum, 1);
  }

  void removeBefore(std::size_t offset) { field->replace(platform::utf8::previous(field->text(), offset), offset, ""); }

  // With a limit of 2, line(2) is the third. What follows it goes in one step, then single
  // characters go from the end until the text fits two lines, as only a new layout tells where it
  // wraps.
  void cutToLines(const kv_TextInput& input) {
    if (!hasTooManyLines(input)) return;
    const EditField::Line first =
        field->line(std::max(input.maxLineNum, 1));  // that is too many: all after it go at once
    field->replaceTail(first.offset + first.length, "");
    while (hasTooManyLines(input)) removeBefore(field->text().size());
  }

  const kv_Ref<platform::DisplayContainer> container = kv_Make<platform::DisplayContainer>();
  const kv_Ref<EditField> field = kv_Make<EditField>();
  kv_Weak<kv_TextInput> target;
  std::string beginText;
  kv_Call<kv_TextInput&, const std::string&> onPaste;
};

kv_Ref<Caret>& made = *new kv_Ref<Caret>;

Caret& caret() {
  if (!made) made = kv_Make<Caret>();
  return *made;
}

void placeOver(const kv_TextInput& control, EditField& field) {
  const kv_Matrix3D world = qd_UIHelper::CalcWorldMatrix(control);
  kv_Point scale{1, 1}, corner;
  if (const kv_CoreEngine* engine = kv_EngineINST) {
    // From the interface's units to the display's: an input at x = 100 with a scale of 1.5 and a
    // corner at 20 comes to 170. The size below stays unscaled, because scaleX and scaleY already
    // stretch the field.
    scale = engine->GetViewportScale();
    corner = {engine->GetViewPort().x + engine->GetOriginalViewPort().x,
              engine->GetViewPort().y + engine->GetOriginalViewPort().y};
  }
  field.x = world.origin()[0] * scale.x + corner.x;
  field.y = world.origin()[1] * scale.y + corner.y;
  field.scaleX = scale.x;
  field.scaleY = scale.y;
  field.setSize(control.width(), control.height());
}

void copyLook(const kv_TextInput& control, EditField& field) {
  const platform::TextField& own = control.Field();
  field.setFormat(own.format());
  field.setVerticalAlign(own.verticalAlign());
  field.background = own.background;
  field.backgroundColor = own.backgroundColor;
  field.setWordWrap(own.wordWrap());
  field.setMultiline(own.multiline());
  field.setDisplayAsPassword(own.displayAsPassword());
  field.maxChars = control.maxcharacterlength;
  field.restrict = own.restrict;
}

}  // namespace

platform::DisplayContainer& Container() { return *caret().container; }
EditField& Field() { return *caret().field; }
// Does not make the field just to ask, as the two above do.
kv_TextInput* Target() { return made ? made->target.lock().get() : nullptr; }

void BeginEdit(kv_TextInput& control) {
  if (Target() == &control || control.IsGone() || control.isNullObject()) return;
  // Comes before the field is changed: the old text must be cut to lines while the field still has
  // the old input's size and format.
  EndEdit();
  placeOver(control, Field());
  copyLook(control, Field());
  Field().visible = true;
  // Must be set before onFocusIn(), which fills the field from it.
  caret().beginText = control.text();
  caret().target = &control;
  caret().onFocusIn();  // the field may have kept the focus since the last edit
  if (platform::Stage* stage = Field().stage()) stage->setFocus(&Field());
}

void follow() {
  if (const kv_TextInput* input = Target()) placeOver(*input, Field());
}

void EndEdit() {
  if (!made || !Field().visible) return;
  EditField& field = Field();
  field.finish();
  // The target is cleared before setText(), so whatever that sets off finds no edit under way and
  // cannot hand the text over twice. If the input is gone, the text is dropped.
  if (const auto input = std::exchange(caret().target, {}).lock()) {
    caret().cutToLines(*input);
    if (field.text() != caret().beginText) input->setText(field.text());
  }
  field.alwaysShowSelection = field.visible = false;
  // Both are emptied, since onFocusIn() would otherwise bring the password back from beginText.
  if (field.displayAsPassword()) field.setText(caret().beginText = "");
}

int CaretLength() { return int(qd_StringHelper::unitLength(Field().text())); }

void setCaretText(std::string_view text) {
  // An equal text is not replaced, which leaves the caret and the selection alone.
  if (text != Field().text()) Field().replace(0, Field().text().size(), text);
}

void setPasteEventCall(kv_Call<kv_TextInput&, const std::string&> call) { caret().onPaste = std::move(call); }
void PasteFunctionInit() { caret().onPaste = nullptr; }

void reset() {
  // Let go first, so that a loss of focus during the removal finds nothing to end. An edit under
  // way is dropped without reaching its input.
  const auto old = std::exchange(made, nullptr);
  if (old && old->container->parent()) old->container->parent()->removeChild(old->container.get());
}

}  // namespace kv_CaretManager
