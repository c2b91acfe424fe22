/*
 * Types into the one edit field that kv_CaretManager lays over a text input, and checks where it
 * lies, what it accepts and when its text goes back. BeginEdit() or a focus starts an edit,
 * platform::Input feeds the field, and an end of the edit writes the text to the input. The
 * manager is a set of free functions with shared state, so each fixture resets it when it is torn
 * down.
 */
#include "ui/text/caret_manager.h"

#include <gtest/gtest.h>

#include "base/events/event_helper.h"
#include "platform/display/edit_field.h"
#include "platform/input/input.h"
#include "support/stages/resource_stage.h"
#include "ui/controls/group.h"
#include "ui/core/control_factory.h"
#include "ui/text/text_input.h"

namespace {

using namespace kv_CaretManager;

struct Caret : testing::Test {
  Caret() {
    stage->addChild(&Container());
    group->AddChild(name);
    group->AddChild(other);
    // On the stage the input begins at 60 + 40 and 30 + 10, so it covers 100 to 299 by 40 to 69.
    group->MoveTo(60, 30);
    name->MoveTo(40, 10);
    name->setWidth(200);
    name->setHeight(30);
    name->setText("old");
  }
  ~Caret() override {
    group->dispose();
    reset();
  }

  // Members are made in this order, and input needs the stage.
  kv_Ref<platform::Stage> stage = kv_Make<platform::Stage>(400, 300);
  platform::Input input{stage};
  kv_Ref<kv_Group> group = kv_ControlFactory::Create<kv_Group>();
  kv_Ref<kv_TextInput> name = kv_ControlFactory::Create<kv_TextInput>();
  kv_Ref<kv_TextInput> other = kv_ControlFactory::Create<kv_TextInput>();
};

TEST_F(Caret, TheFieldLiesOverTheInputAndGivesItsTextBackAtTheEnd) {
  std::string log;
  name->SetEventFormHandler(kv_EventType_UIEvent::INPUT_CHANGE, [&] { log += "change "; });
  name->SetEventFormHandler(kv_EventType_UIEvent::FOCUS_OUT, [&] { log += "focusOut "; });
  name->maxcharacterlength = 6;
  name->setRestrict("^ ");
  name->OnFocusIn();
  EXPECT_EQ(stage->targetOf(100, 40), &Field());
  EXPECT_EQ(stage->targetOf(299, 69), &Field());
  EXPECT_EQ(stage->targetOf(299, 70), stage.get());

  // The restriction drops the space, and the limit of 6 counts UTF-16 units: three signs, two for
  // the emoji and one for b. So c is refused.
  input.text("{#1 😀");
  BeginEdit(*name);
  input.text("bc");
  input.closeSoftKeyboard();
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(log, "change change focusOut ");
  EXPECT_EQ(CaretLength(), 6);
  EXPECT_EQ(name->text(), "old");

  // Closing the soft keyboard has not given the text back; a press outside the field does.
  input.press(platform::MouseButton::Left, 5, 5);
  EXPECT_FALSE(IsEditing());
  EXPECT_EQ(name->Field().text(), "{#1😀b");
}

TEST_F(Caret, TheFieldGoesWithAnInputWhosePageMoves) {
  ResourceStage frame({});
  BeginEdit(*name);
  group->MoveTo(160, 130);
  // The field takes its new place when the input is drawn: 160 + 40 and 130 + 10.
  group->Render(*frame.renderer);
  EXPECT_EQ(stage->targetOf(200, 140), &Field());
  EXPECT_EQ(stage->targetOf(199, 139), stage.get());
}

TEST_F(Caret, EveryEndKeepsWhatWasWrittenAndHidesTheField) {
  // Disposing of name has to come last, since the other ends still need it.
  const std::function<void()> ends[] = {[] { EndEdit(); }, [&] { name->OnFocusOut(); },
                                        [&] { BeginEdit(*other), EndEdit(); }, [&] { group->OnDeActive(); },
                                        [&] { name->dispose(); }};
  std::string typed;
  for (const auto& end : ends) {
    BeginEdit(*name);
    input.text(typed += 'x');  // in place of the whole old text
    // Still being composed when the edit ends, yet it has to be kept.
    input.compose("ご");
    typed += "ご";
    end();
    input.text("lost");
    EXPECT_EQ(name->text(), typed);
    EXPECT_FALSE(IsEditing() || Field().visible);
  }
}

TEST_F(Caret, ATextThatWasNotEditedIsNotWrittenBack) {
  BeginEdit(*name);
  name->setText("from the server");
  EndEdit();
  EXPECT_EQ(name->text(), "from the server");
}

TEST_F(Caret, KeepsToTheMostLines) {
  name->Field().setMultiline(true);
  name->maxLineNum = 2;
  BeginEdit(*name);
  // The second line break is refused, so c joins b on the last line allowed. In a multiline field
  // the typing follows the old text.
  for (const char* key : {"a", "\n", "b", "\n", "c"}) input.text(key);
  EXPECT_EQ(Field().text(), "olda\nbc");
  setCaretText("1\n2ö\n3\n4");
  EndEdit();
  EXPECT_EQ(name->text(), "1\n2ö");
}

TEST_F(Caret, AScreenMayTakeWhatIsPasted) {
  std::string pasted;
  setPasteEventCall([&](kv_TextInput& into, const std::string& text) { pasted += &into == name.get() ? text : ""; });
  BeginEdit(*name);
  // The single character goes into the field as typing; the longer text goes to the callback and
  // not into the field. After PasteFunctionInit() longer text is typed again.
  for (const char* entry : {"あ", "code"}) input.text(entry);
  PasteFunctionInit();
  input.text("more");
  EXPECT_EQ(pasted + ' ' + Field().text(), "code あmore");
}

}  // namespace
