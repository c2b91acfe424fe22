/*
 * Turns SDL's events into input for the stage and for the edit field that has the focus. receive()
 * passes an event to the current Input, whose handle() converts window positions to the stage's
 * with Picture and calls the method for that kind of event. Presses, releases, moves and the wheel
 * meet in mouse(), which finds the target, lets an edit field react and then tells the stage. The
 * first finger acts as the mouse besides sending touches. received() brings the input method up to
 * date with the field and its caret.
 */
#include "platform/input/input.h"

#include <SDL.h>

#include <algorithm>
#include <optional>

#include "platform/display/edit_field.h"
#include "platform/window.h"

namespace platform {

namespace {

Input* current = nullptr;

// 0 for a key that has no code.
int keyCode(SDL_Keycode key) {
  // SDL names letters by their small form, and the codes here use the capital: SDLK_a, 97, becomes
  // 65.
  if (key >= SDLK_a && key <= SDLK_z) return key - SDLK_a + 'A';
  if (key >= SDLK_0 && key <= SDLK_9) return key;
  // F1 is 112, so F5 becomes 116.
  if (key >= SDLK_F1 && key <= SDLK_F12) return key - SDLK_F1 + 112;
  switch (key) {
    case SDLK_BACKSPACE:
    case SDLK_TAB:
    case SDLK_RETURN:
    case SDLK_SPACE:
      return key;
    case SDLK_KP_ENTER:
      return 13;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT:
      return 16;
    case SDLK_LCTRL:
    case SDLK_RCTRL:
      return 17;
    case SDLK_LEFT:
      return 37;
    case SDLK_UP:
      return 38;
    case SDLK_RIGHT:
      return 39;
    case SDLK_DOWN:
      return 40;
    case SDLK_BACKQUOTE:
      return 192;
    case SDLK_AC_BACK:
    case SDLK_ESCAPE:
      return KEY_BACK;
    default:
      return 0;
  }
}

// Plain keys carry Shift and the command keys as flags: Shift with Left gives {Left, true, false}.
// The four letters count only as commands; without one they give nothing here, and their
// characters come as SDL_TEXTINPUT.
std::optional<EditKey> editKeyOf(const SDL_Keysym& key) {
  constexpr std::pair<SDL_Keycode, EditKey::Kind> plain[] = {
      {SDLK_LEFT, EditKey::Left},    {SDLK_RIGHT, EditKey::Right},    {SDLK_UP, EditKey::Up},
      {SDLK_DOWN, EditKey::Down},    {SDLK_HOME, EditKey::Home},      {SDLK_END, EditKey::End},
      {SDLK_RETURN, EditKey::Enter}, {SDLK_KP_ENTER, EditKey::Enter}, {SDLK_BACKSPACE, EditKey::Backspace},
      {SDLK_DELETE, EditKey::Delete}};
  constexpr std::pair<SDL_Keycode, EditKey::Kind> commands[] = {
      {SDLK_a, EditKey::SelectAll}, {SDLK_c, EditKey::Copy}, {SDLK_x, EditKey::Cut}, {SDLK_v, EditKey::Paste}};
  const bool isCommand = key.mod & (KMOD_CTRL | KMOD_GUI) && !(key.mod & KMOD_ALT);  // with Alt they type characters
  for (const auto& [code, kind] : plain)
    if (code == key.sym) return EditKey{kind, bool(key.mod & KMOD_SHIFT), isCommand};
  for (const auto& [code, kind] : commands)
    if (code == key.sym && isCommand) return EditKey{kind};
  return std::nullopt;
}

MouseButton buttonOf(const SDL_MouseButtonEvent& event) {
  switch (event.button) {
    case SDL_BUTTON_LEFT:
      return MouseButton::Left;
    case SDL_BUTTON_MIDDLE:
      return MouseButton::Middle;
    case SDL_BUTTON_RIGHT:
      return MouseButton::Right;
    default:
      return MouseButton::None;
  }
}

// The stage's picture in a window, which counts in points of its own and which the player may have resized.
struct Picture {
  int windowWidth, windowHeight;
  double left = 0, top = 0, scale = 1;
  Picture(const Stage& stage, SDL_Window* window)
      : windowWidth(stage.fullScreenWidth()), windowHeight(stage.fullScreenHeight()) {
    // Without a window its size is taken to be the stage's, and positions pass unchanged.
    if (!window) return;
    SDL_GetWindowSize(window, &windowWidth, &windowHeight);
    const Area area = pictureIn(windowWidth, windowHeight, stage.fullScreenWidth(), stage.fullScreenHeight());
    left = area.x, top = area.y;
    // A picture 800 wide at left = 100 for a stage 400 wide gives a scale of 2, and x = 500 in the
    // window is (500 - 100) / 2 = 200 on the stage. An empty picture keeps the scale at 1, since
    // x() and y() divide by it.
    if (area.width > 0) scale = double(area.width) / stage.fullScreenWidth();
  }
  Picture(const Stage& stage, Uint32 windowId) : Picture(stage, SDL_GetWindowFromID(windowId)) {}
  double x(double inWindow) const { return (inWindow - left) / scale; }
  double y(double inWindow) const { return (inWindow - top) / scale; }
};

}  // namespace

Input::Input(kv_Ref<Stage> stage) : m_stage(std::move(stage)) {
  current = this;
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // the first finger is the mouse by our own doing
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  // Android's back button then arrives as the key SDLK_AC_BACK and does not leave the program.
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
  SDL_SetHint(SDL_HINT_MOUSE_AUTO_CAPTURE, "1");         // releases outside the window arrive
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // a composition of any length comes in one piece
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");                // the system shows the candidates
}

Input::~Input() {
  // An older Input that goes after a newer one was made must not cut the newer one off.
  if (current == this) current = nullptr;
}

void Input::key(int code, bool down) { m_stage->dispatch(down ? KEY_DOWN : KEY_UP, code); }

// The ends of fingers may not arrive any more, and the next one has to be the mouse again.
void Input::loseFocus() {
  m_fingers.clear();
  m_mouseFingerDown = m_isSelecting = false;
  // No release and no end of a touch is sent for what was held down; this is all that the stage
  // hears.
  m_stage->dispatch(FOCUS_LOST);
}

void Input::press(MouseButton button, double x, double y) { mouse(MouseInput::Press, button, x, y); }
void Input::release(MouseButton button, double x, double y) { mouse(MouseInput::Release, button, x, y); }
void Input::move(double x, double y) { mouse(MouseInput::Move, MouseButton::None, x, y); }
void Input::wheel(int delta, double x, double y) { mouse(MouseInput::Wheel, MouseButton::Middle, x, y, delta); }

void Input::leave() {
  m_stage->pointAt(nullptr);
  m_stage->dispatch(MOUSE, {.kind = MouseInput::Leave});
}

void Input::mouse(MouseInput::Kind kind, MouseButton button, double x, double y, int delta) {
  // The reference keeps the target alive while listeners run, whatever they remove from the stage.
  const kv_Ref<DisplayObject> target = m_stage->targetOf(x, y);
  const MouseInput input{kind, button, x, y, delta, target.get()};
  // Comes before the dispatch, so listeners to a press find the focus already moved.
  aimAtField(input);
  m_stage->pointAt(target.get());
  m_stage->dispatch(MOUSE, input);
  // The left button comes only with a press or a release, as moves carry None and the wheel
  // Middle, so what is not a press is a release.
  if (button == MouseButton::Left) kind == MouseInput::Press ? m_stage->press() : m_stage->release();
}

void Input::aimAtField(const MouseInput& input) {
  const bool isPress = input.kind == MouseInput::Press, isLeft = input.button == MouseButton::Left;
  if (isPress) {
    // A press of any button on something other than a field gives null and so takes the focus
    // away.
    m_stage->setFocus(dynamic_cast<EditField*>(input.target));
    m_inputMethod.showKeyboardAgain();
  }
  // Selecting begins with a left press on a field and ends with the left release. Moves have no
  // button and leave it as it is, which makes a drag go on.
  if (isLeft) m_isSelecting = isPress && m_stage->focus();
  if (const auto field = typingField(); field && m_isSelecting) {
    const Transform2D place = field->toStage();
    // Undoes the field's shift and scale: with tx = 100 and a = 2, x = 140 on the stage is 20 in
    // the field. The last argument is false for the press and true for the drag after it.
    field->point((input.x - place.tx) / place.a, (input.y - place.ty) / place.d, !isPress);
  }
}

// Null when the focused field is not shown, so that text, compositions and editing keys for it are
// dropped.
kv_Ref<EditField> Input::typingField() const {
  EditField* field = m_stage->focus();
  return field && field->isShown() ? field : nullptr;
}

void Input::text(std::string_view finished) {
  if (const auto field = typingField()) field->enter(finished);
}

void Input::compose(std::string unfinished) {
  if (const auto field = typingField()) field->compose(std::move(unfinished));
}

void Input::edit(const EditKey& key) {
  if (const auto field = typingField()) field->press(key);
}

void Input::closeSoftKeyboard() {
  if (const auto field = typingField()) field->dispatch(EditField::SOFT_KEYBOARD_DEACTIVATE);
}

void Input::followField() {
  // Done before the field is looked up, since a listener may move the focus when it hears of this.
  if (m_inputMethod.hasKeyboardClosed()) closeSoftKeyboard();
  const auto field = typingField();
  if (!field) return m_inputMethod.follow(std::nullopt);
  const Picture picture(*m_stage, SDL_GL_GetCurrentWindow());
  const Transform2D place = field->toStage();
  const Box caret = field->caretBox();
  // The way from field to stage to window, the reverse of Picture::x() and y(): a caret at 10 with
  // a = 2 and tx = 30 is at 50 on the stage, and with a scale of 1.5 and left = 20 at 95 in the
  // window.
  const Area area{int(picture.left + (place.tx + caret.x * place.a) * picture.scale),
                  int(picture.top + (place.ty + caret.y * place.d) * picture.scale), 1,
                  int(caret.height * place.d * picture.scale)};
  m_inputMethod.follow(InputMethod::Wish{area, field->isComposing()});
}

void Input::touch(TouchInput::Kind kind, std::uint32_t id, double x, double y) {
  m_stage->dispatch(TOUCH, {kind, id, x, y, m_stage->targetOf(x, y)});
}

void Input::fingerDown(std::int64_t number, double x, double y) {
  if (find(number)) fingerUp(number, x, y);  // whose end got lost
  // A finger becomes the mouse only when no other is down. If it lifts while a second stays, the
  // next finger is no mouse either. The move goes first, so that the pointer is over the target
  // before the press.
  if (m_fingers.empty()) {
    m_mouseFinger = number;
    m_mouseFingerDown = true;
    move(x, y);
    press(MouseButton::Left, x, y);
  }
  // The smallest number that is free: with 1 and 3 in use, the new finger gets 2.
  std::uint32_t id = 1;
  while (std::ranges::find(m_fingers, id, &Finger::id) != m_fingers.end()) ++id;
  m_fingers.push_back({number, id, m_stage->targetOf(x, y)});
  touch(TouchInput::Begin, id, x, y);
}

void Input::fingerMove(std::int64_t number, double x, double y) {
  if (m_mouseFingerDown && number == m_mouseFinger) move(x, y);
  // Looked up after the mouse's listeners have run, because the pointer leads into m_fingers and
  // is good only while that list stays unchanged.
  Finger* finger = find(number);
  if (!finger) return;
  const std::uint32_t id = finger->id;
  const auto now = m_stage->targetOf(x, y);
  // The finger does not keep the object under it alive. One that is gone by now gives null, and no
  // Out is sent.
  const auto before = std::exchange(finger->over, now).lock();
  if (before && before.get() != now) m_stage->dispatch(TOUCH, {TouchInput::Out, id, x, y, before.get()});
  touch(TouchInput::Move, id, x, y);
}

void Input::fingerUp(std::int64_t number, double x, double y) {
  if (m_mouseFingerDown && number == m_mouseFinger) {
    // Cleared before the listeners run, so that a second end of this finger releases nothing.
    m_mouseFingerDown = false;
    release(MouseButton::Left, x, y);
  }
  Finger* finger = find(number);
  if (!finger) return;
  // Copied because erasing moves the later fingers into this place. The finger leaves the list
  // before its end is told.
  const std::uint32_t id = finger->id;
  m_fingers.erase(m_fingers.begin() + (finger - m_fingers.data()));
  touch(TouchInput::End, id, x, y);
}

Input::Finger* Input::find(std::int64_t number) {
  const auto found = std::ranges::find(m_fingers, number, &Finger::number);
  return found == m_fingers.end() ? nullptr : &*found;
}

void Input::receive(const SDL_Event& event) {
  if (current) current->handle(event);
}

void Input::received() {
  if (current) current->followField();
}

void Input::handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      // A key held down is told to the stage once, while its repeats still reach the field below,
      // so that Backspace goes on deleting.
      if (const int code = keyCode(event.key.keysym.sym); code && !event.key.repeat)
        key(code, event.type == SDL_KEYDOWN);
      if (const auto meant = editKeyOf(event.key.keysym); meant && event.type == SDL_KEYDOWN) edit(*meant);
      break;
    case SDL_TEXTINPUT:
      text(event.text.text);
      break;
    case SDL_TEXTEDITING:
      compose(event.edit.text);
      break;
    case SDL_TEXTEDITING_EXT:
      compose(event.editExt.text);
      // SDL leaves this text to the receiver to free; compose() was given a copy.
      SDL_free(event.editExt.text);
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      const MouseButton button = buttonOf(event.button);
      const Picture picture(*m_stage, event.button.windowID);
      if (button == MouseButton::None) break;
      if (event.type == SDL_MOUSEBUTTONDOWN) press(button, picture.x(event.button.x), picture.y(event.button.y));
      else release(button, picture.x(event.button.x), picture.y(event.button.y));
      break;
    }
    case SDL_MOUSEMOTION: {
      const Picture picture(*m_stage, event.motion.windowID);
      move(picture.x(event.motion.x), picture.y(event.motion.y));
      break;
    }
    case SDL_MOUSEWHEEL: {
      const Picture picture(*m_stage, event.wheel.windowID);
      // Turning the wheel sideways alone has y = 0 and sends nothing.
      if (event.wheel.y) wheel(event.wheel.y, picture.x(event.wheel.mouseX), picture.y(event.wheel.mouseY));
      break;
    }
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      const SDL_TouchFingerEvent& touch = event.tfinger;
      const Picture picture(*m_stage, touch.windowID);
      // SDL gives fingers as shares of the window, so 0.5 in a window 1000 wide is 500, which
      // Picture then converts like a mouse position.
      const double x = picture.x(touch.x * picture.windowWidth), y = picture.y(touch.y * picture.windowHeight);
      if (event.type == SDL_FINGERDOWN) fingerDown(touch.fingerId, x, y);
      else if (event.type == SDL_FINGERMOTION) fingerMove(touch.fingerId, x, y);
      else fingerUp(touch.fingerId, x, y);
      break;
    }
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_LEAVE) leave();
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) loseFocus();
      break;
  }
}

}  // namespace platform
