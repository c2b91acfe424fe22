/*
 * Feeds SDL events and direct finger calls to an Input and reads what the stage reports from a
 * log. It covers the way from window to stage coordinates, fingers acting as the mouse, and the
 * Escape key.
 */
#include "platform/input/input.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "support/stages/offscreen.h"

namespace {

struct PlatformInputTest : testing::Test {
  struct Log : kv_IBase {
    void onMouse(const platform::MouseInput& input) {
      // The kind serves as an index into the letters, so the log depends on the enum's numbers: 1
      // is p, 2 is m.
      text += "-pm"[input.kind] + std::to_string(int(input.x)) + ',' + std::to_string(int(input.y)) + ' ';
    }
    void onKey(int code) { keys.push_back(code); }
    std::string text;
    std::vector<int> keys;
  };
  PlatformInputTest() { stage->add<&Log::onMouse>(platform::MOUSE, log.get()); }

  kv_Ref<platform::Window> window = offscreenWindow(400, 200);
  kv_Ref<platform::Stage> stage = kv_Make<platform::Stage>(400, 200);
  platform::Input input{stage};
  kv_Ref<Log> log = kv_Make<Log>();
};

TEST_F(PlatformInputTest, PointersMeetThePictureInTheMiddleOfAResizedWindow) {
  auto* handle = static_cast<SDL_Window*>(window->handle());
  // The 400 by 200 picture shrinks to half and starts at x 300. The mouse at 400, 25 is therefore
  // at (400 - 300) * 2 = 200 and 25 * 2 = 50. The finger's fractions of the window name the same
  // point.
  SDL_SetWindowSize(handle, 800, 100);
  SDL_Event event{};
  event.motion.type = SDL_MOUSEMOTION;
  event.motion.windowID = SDL_GetWindowID(handle);
  event.motion.x = 400;
  event.motion.y = 25;
  platform::Input::receive(event);
  event = {};
  event.tfinger.type = SDL_FINGERDOWN;
  event.tfinger.windowID = SDL_GetWindowID(handle);
  event.tfinger.x = 0.5F, event.tfinger.y = 0.25F;
  platform::Input::receive(event);
  EXPECT_EQ(log->text, "m200,50 m200,50 p200,50 ");
}

TEST_F(PlatformInputTest, AFingerLostWithTheFocusLeavesTheMouseToTheNext) {
  input.fingerDown(1, 10, 10);
  // Finger 1 is never lifted. Were it still remembered, finger 2 would not get to move and press
  // the mouse.
  input.loseFocus();
  input.fingerDown(2, 20, 20);
  EXPECT_EQ(log->text, "m10,10 p10,10 m20,20 p20,20 ");
}

TEST_F(PlatformInputTest, EscapeIsTheBackKeyOfAKeyboardAndDoesNotRepeat) {
  stage->add<&Log::onKey>(platform::KEY_DOWN, log.get());
  SDL_Event event{};
  event.key.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_ESCAPE;
  platform::Input::receive(event);
  event.key.repeat = 1;
  platform::Input::receive(event);
  EXPECT_EQ(log->keys, std::vector{platform::KEY_BACK});
}

}  // namespace
