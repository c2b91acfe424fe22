#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/display/text_field.h"

namespace platform {

// What a key means to a field. Unlike the stage's keys, these repeat while they are held.
struct EditKey {
  enum Kind : std::uint8_t { Left, Right, Up, Down, Home, End, Backspace, Delete, Enter, SelectAll, Copy, Cut, Paste };
  Kind kind;
  bool selects = false;  // the other end of the selection stays
  bool far = false;      // by words, or to the ends of the whole text
};

// A text field that the player types into while it has the stage's focus and is visible.
//
// What is typed or pasted loses the characters that `restrict` does not allow, and then those beyond `maxChars`.
// `restrict` lists characters and ranges, as "A-Z0-9_"; each "^" turns from allowing to forbidding and back, and a
// backslash makes the next character plain. Empty allows all. A small letter goes in as its capital when only that is
// allowed, as in a code. Text that the program sets is not checked.
class EditField final : public TextField {
 public:
  struct Entry {
    std::string_view text;
    bool cancelled = false;
  };
  static inline const kv_EventType<> FOCUS_IN{"focusIn"}, FOCUS_OUT{"focusOut"};
  static inline const kv_EventType<Entry*> TEXT_INPUT{"textInput"};  // before typed or pasted text goes in
  static inline const kv_EventType<> CHANGE{"change"};               // after the player has changed the text
  static inline const kv_EventType<> SOFT_KEYBOARD_DEACTIVATE{"softKeyboardDeactivate"};

  int maxChars = 0;  // in 16-bit units; 0: no limit
  bool alwaysShowSelection = false;

  std::size_t caret() const;
  std::size_t selectionBegin() const;
  std::size_t selectionEnd() const;
  void select(std::size_t anchor, std::size_t caret);
  void replace(std::size_t begin, std::size_t end, std::string_view text);  // the caret follows it; nobody is told
  Box caretBox() const;

  // What the player does, from input.h.
  void enter(std::string_view text);
  void compose(std::string text);  // shows in place of the selection and is no part of the text; empty ends it
  bool isComposing() const { return !m_composition.empty(); }
  void finish();  // what is being composed goes in as it stands: the player has turned to something else
  void press(EditKey key);
  void point(double px, double py, bool selects);

 private:
  ~EditField() override = default;
  StyledText shownText() const override;
  void show(DisplayPainter& painter, const Transform2D& place) override;
  void showSelection(DisplayPainter& painter, const Transform2D& place) const;
  void scrollToCaret();
  std::size_t shownCaret() const;
  std::size_t destination(EditKey key) const;
  std::size_t gapIn(std::size_t line, double px) const;
  std::string accepted(std::string_view text) const;
  void edit(std::size_t begin, std::size_t end, std::string_view text);

  std::size_t m_anchor = 0, m_caret = 0;  // may lie beyond a text that the program has set
  std::string m_composition;
  std::int64_t m_movedAt = 0;
};

}  // namespace platform
