/*
 * Drives an editable text field through Input, as keys, typed text, unfinished compositions,
 * pointer moves and SDL events, and compares what it holds afterwards. The fixture puts one
 * focused field on a stage. Scripts go in through play(), and state() turns text, caret and
 * selection into one string, so a single comparison covers all three. Where the order of events
 * matters, Log gathers them into a string that is checked together with the state.
 */
#include "platform/display/edit_field.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "platform/input/clipboard.h"
#include "platform/input/input.h"

namespace {

using namespace platform;

struct Log : kv_IBase {
  void note(kv_Event& event) { text += std::string(event.type.text) + ' '; }
  void entry(EditField::Entry* entry) {
    // Cancelling keeps the word "no" out of the field, so no change event follows it.
    text += "textInput:" + std::string(entry->text) + ' ';
    entry->cancelled = entry->text == "no";
  }
  void mouse(const MouseInput& input) { text += input.kind == MouseInput::Press ? "press " : ""; }
  // Empties the log as it is read, so each check sees just what came after the one before.
  std::string take() { return std::exchange(text, {}); }
  std::string text;
};

struct Editing : testing::Test {
  Editing() {
    field->setFormat({.font = "_typewriter", .size = 20});
    field->setSize(200, 100);
    stage->addChild(field);
    stage->setFocus(field.get());
  }

  // Keys by their names, "+" before one that selects and "*" before a far one; anything else is typed.
  void play(const std::string& script) {
    using enum EditKey::Kind;
    const std::map<std::string, EditKey::Kind> keys{
        {"left", Left}, {"right", Right},    {"up", Up},      {"down", Down},   {"home", Home},
        {"end", End},   {"back", Backspace}, {"del", Delete}, {"enter", Enter}, {"all", SelectAll},
        {"copy", Copy}, {"cut", Cut},        {"paste", Paste}};
    std::istringstream words(script);
    for (std::string word; words >> word;) {
      // Each word needs a character besides "+" and "*", as substr would throw on npos. Words end
      // at white space, so a script cannot type a space; such text has to come from the clipboard.
      const auto key = keys.find(word.substr(word.find_first_not_of("+*")));
      if (key == keys.end()) input.text(word);
      else input.edit({key->second, word.find('+') != word.npos, word.find('*') != word.npos});
    }
  }
  // With "|" at the caret, or the selection in brackets.
  std::string state() const {
    const std::size_t begin = field->selectionBegin(), end = field->selectionEnd();
    std::string text = field->text();
    // The closing bracket goes in first, since inserting at begin would shift end. Both offsets
    // count bytes of the UTF-8 text, not characters.
    return begin == end ? text.insert(begin, "|") : text.insert(end, "]").insert(begin, "[");
  }

  kv_Ref<Stage> stage = kv_Make<Stage>(400, 300);
  kv_Ref<EditField> field = kv_Make<EditField>();
  Input input{stage};
};

TEST_F(Editing, KeysAndLimits) {
  // A maxChars of 0 and an empty restrict set no limit. With a limit of 4, "ab" takes the c of
  // "c😀d" but not the emoji, which counts as more than one, and the d after it is dropped too.
  // Under "A-Z 0-9", pasting "Ab1 -C2" raises b to B, drops the hyphen and stops at five: "AB1 C".
  const struct {
    std::string text, script, result;
    int maxChars = 0;
    std::string restrict;
    bool multiline = false;
    std::string clipboard;
  } cases[] = {
      {"", "a b left c", "ac|b"},
      {"", "back del left right enter", "|"},
      {"aö😀", "back", "aö|"},
      {"e\u0301👩‍👩‍👧", "left home del", "|👩‍👩‍👧"},
      {"abc", "+left +left", "a[bc]"},
      {"abc", "+left +left left", "a|bc"},
      {"abc", "left +home x", "x|c"},
      {"one two", "*left", "one |two"},
      {"one two", "*back home +*right", "[one] "},
      {"abc", "all copy end paste paste", "abcabcabc|"},
      {"abc", "+left cut home paste", "c|ab"},
      {"abcd\nef", "up x", "abx|cd\nef", 0, "", true},
      {"abcd\nef", "*home end down enter", "abcd\nef\n|", 0, "a-z", true},
      {"ab", "cde f", "abcd|", 4},
      {"ab", "c😀d", "abc|", 4},
      {"abcd", "+left xy", "abcx|", 4},
      {"abcdef", "x back", "abcde|", 4},
      {"", "paste", "AB1 C|", 5, "A-Z 0-9", false, "Ab1 -C2"},
      {"", "a-b^c\\", "-^\\|", 0, "\\-\\^\\\\"},
      {"", "aQbq1", "ab|", 0, "a-z^q"},
      {"", "a1あ", "aあ|", 0, "^0-9"},
      {"ab", "all 1", "[ab]", 0, "a-z"},
      {"", "paste", "abc|", 0, "", false,
       "a\r\nb\t\xFF"
       "c"},
      {"", "paste", "a\nb\nc|", 0, "", true, "a\r\nb\rc"},
  };
  for (const auto& [text, script, result, maxChars, restrict, multiline, clipboard] : cases) {
    // maxChars binds what is typed or pasted, not this call: "abcdef" is set while a limit of 4
    // stands and stays whole; then x is refused and back leaves "abcde".
    field->setText(text);
    field->select(text.size(), text.size());
    field->maxChars = maxChars;
    field->restrict = restrict;
    field->setMultiline(multiline);
    setClipboardText(clipboard);
    play(script);
    EXPECT_EQ(state(), result) << text << ": " << script;
  }
}

TEST_F(Editing, APasswordStaysInItsField) {
  setClipboardText("old");
  field->setDisplayAsPassword(true);
  // The far left passes the hyphen and reaches the very start, so x lands in front. Copy and cut
  // then change neither clipboard nor text.
  play("top-secret *left x all copy cut");
  EXPECT_EQ(state(), "[xtop-secret]");
  EXPECT_EQ(clipboardText(), "old");
}

TEST_F(Editing, OnlyFinishedTextCounts) {
  const auto log = kv_Make<Log>();
  for (const auto* type : {&EditField::FOCUS_IN, &EditField::FOCUS_OUT, &EditField::CHANGE})
    field->add<&Log::note>(*type, log.get());
  field->add<&Log::entry>(EditField::TEXT_INPUT, log.get());
  stage->add<&Log::mouse>(MOUSE, log.get());

  // An unfinished composition moves the caret, here past two signs of size 20, but is not part of
  // text() and raises no event. Back leaves the text alone as well.
  input.compose("にほ");
  play("back");
  EXPECT_GE(field->caretBox().x, 40);
  EXPECT_EQ(log->take() + state(), "|");
  play("日本 no back");
  EXPECT_EQ(log->take() + state(), "textInput:日本 change textInput:no change 日|");

  input.compose("ご");
  // This point lies outside the 200 by 100 field. The composition is entered before the focus goes
  // and before the press is reported, and x then finds no field.
  input.press(MouseButton::Left, 300, 200);
  play("x");
  EXPECT_EQ(log->take() + state(), "textInput:ご change focusOut press 日ご|") << "as it stood";

  input.press(MouseButton::Left, 150, 10);
  field->visible = false;
  play("x back");
  EXPECT_EQ(log->take() + state(), "focusIn press 日ご|");
}

TEST_F(Editing, ThePointerPlacesTheCaretAndSelects) {
  field->setText("abcdef");
  field->x = 20, field->scaleX = 2;
  // Turns an offset in the text into a stage x, undoing the field's place and scale. The press 3
  // pixels to the left is 1.5 in the field's own units, still nearest to the gap before c.
  const auto before = [&](std::size_t offset) { return 20 + 2 * field->charBox(offset)->x; };
  input.press(MouseButton::Left, before(2) - 3, 10);
  EXPECT_EQ(state(), "ab|cdef");
  // The drag goes on selecting at y 290, far below the field. After the release, moving changes
  // nothing.
  input.move(before(5), 290);
  input.release(MouseButton::Left, before(5), 290);
  input.move(0, 0);
  EXPECT_EQ(state(), "ab[cde]f");
}

TEST_F(Editing, TheWindowsKeysRepeatInTheField) {
  SDL_Event typed{.text = {.type = SDL_TEXTINPUT, .text = "abcd"}};
  Input::receive(typed);
  for (const Uint8 repeat : {0, 1})
    Input::receive({.key = {.type = SDL_KEYDOWN, .repeat = repeat, .keysym = {.sym = SDLK_BACKSPACE}}});
  EXPECT_EQ(state(), "ab|");
  Input::receive({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_a, .mod = KMOD_LCTRL}}});
  EXPECT_EQ(state(), "[ab]");
}

}  // namespace
