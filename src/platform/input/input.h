#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/display/display.h"
#include "platform/input/input_method.h"

union SDL_Event;

namespace platform {

struct EditKey;

// What the player does, as notifications of the stage. Places are in pixels of the window's picture. The target is the
// display object under the pointer and valid during the notification only.
enum class MouseButton : std::uint8_t { None, Left, Middle, Right };
struct MouseInput {
  enum Kind : std::uint8_t { Release, Press, Move, Wheel, Leave };  // Leave: of the window, without a place
  Kind kind = Move;
  MouseButton button = MouseButton::None;
  double x = 0, y = 0;
  int delta = 0;  // steps of the wheel, positive away from the player
  DisplayObject* target = nullptr;
};
struct TouchInput {
  enum Kind : std::uint8_t { End, Begin, Move, Out };  // Out: has left the object that it was over, its target
  Kind kind = Move;
  std::uint32_t id = 0;
  double x = 0, y = 0;
  DisplayObject* target = nullptr;
};
inline const kv_EventType<MouseInput> MOUSE{"mouse"};
inline const kv_EventType<TouchInput> TOUCH{"touch"};

// Codes are the usual virtual key codes; special keys of phones lie above 0x1000000. Held keys do not repeat.
inline const kv_EventType<int> KEY_DOWN{"keyDown"}, KEY_UP{"keyUp"};
inline constexpr int KEY_BACK = 0x1000016;  // a keyboard's Escape too; the system never acts on it itself
inline const kv_EventType<> FOCUS_LOST{"deactivate"};

// Turns the window's events into notifications of a stage. Scripted input calls the same functions. The newest one gets
// what happens at the window.
class Input {
 public:
  explicit Input(kv_Ref<Stage> stage);
  ~Input();
  Input(const Input&) = delete;
  Input& operator=(const Input&) = delete;

  void key(int code, bool down);
  void loseFocus();
  void press(MouseButton button, double x, double y);
  void release(MouseButton button, double x, double y);
  void move(double x, double y);
  void wheel(int delta, double x, double y);
  void leave();

  // Fingers have any number. One that begins while no other is down also moves the mouse and is its left button.
  void fingerDown(std::int64_t finger, double x, double y);
  void fingerMove(std::int64_t finger, double x, double y);
  void fingerUp(std::int64_t finger, double x, double y);

  // For the field that has the stage's focus, while it is visible (edit_field.h). A press gives the focus to the field
  // that it meets, or to none, before anybody hears of the press.
  void text(std::string_view finished);
  void compose(std::string unfinished);
  void edit(const EditKey& key);
  void closeSoftKeyboard();

  // From the window: each of its events, and the end of those that were waiting.
  static void receive(const SDL_Event& event);
  static void received();

 private:
  struct Finger {
    std::int64_t number;
    std::uint32_t id;
    kv_Weak<DisplayObject> over;
  };
  void handle(const SDL_Event& event);
  void mouse(MouseInput::Kind kind, MouseButton button, double x, double y, int delta = 0);
  void touch(TouchInput::Kind kind, std::uint32_t id, double x, double y);
  Finger* find(std::int64_t number);
  kv_Ref<EditField> typingField() const;
  void aimAtField(const MouseInput& input);
  void followField();

  kv_Ref<Stage> m_stage;
  std::vector<Finger> m_fingers;  // that are down
  std::int64_t m_mouseFinger = 0;
  bool m_mouseFingerDown = false;
  bool m_isSelecting = false;  // the left button went down in the field
  InputMethod m_inputMethod;
};

}  // namespace platform
