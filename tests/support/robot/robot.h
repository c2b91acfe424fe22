#pragma once

#include <gtest/gtest.h>

#include "platform/display/edit_field.h"
#include "support/robot/client_rig.h"
#include "support/robot/target.h"
#include "support/robot/watch.h"

// Plays the real client as a person would: it looks at what is drawn, and acts through the window's input alone.
//
//   Robot robot;
//   robot.start();
//   robot.tap(UIFileCID::StoreBuy, "btn_buy");
//   robot.tap("Yes");
//   robot.until([&] { return robot.text(UIFileCID::StoreBuy, "label_money") == "40"; });
//   robot.picture("bought");
//
// Time passes only inside its calls, a frame a step. What it cannot do ends the test, with the reason, the client's
// trouble (robot/watch.h), a picture and the tree of the visible controls; any other failure of the test gets these
// three as well. When it goes it fails the test on all trouble that was not expected. Places are in units of the view.
class Robot {
 public:
  static constexpr int FRAME_MS = ClientRig::FRAME_MS;
  static constexpr int PATIENCE_MS = 10000;  // of game time

  explicit Robot(const RigOptions& options = {});
  ~Robot();

  // --- The client ---

  // These hurry through logos, launcher and loading screen. To play those, call rig().launch() and go on by hand.
  void startAtLogin(Where where = Where::current());
  void start(Where where = Where::current());  // and leaves the login scene: no scene runs and no screen is open
  void end() { m_rig.end(); }
  void restart(Where where = Where::current()) { end(), start(where); }  // on the same storage
  code_tessel& client() const { return *m_rig.client(); }
  ClientRig& rig() { return m_rig; }  // what it polls and waits for; the stage and the raw input

  void expect(Trouble kind, std::string name) { m_watch->expect(kind, std::move(name)); }  // before provoking it
  void check();                                                                            // for trouble, now

  // --- Time ---

  void step(Where where = Where::current());
  void wait(int ms, Where where = Where::current());
  // A failure tells what the condition has asked of the robot, and the answers.
  void until(const std::function<bool()>& condition, int limitMs = PATIENCE_MS, Where where = Where::current());

  // --- Asking, which neither waits nor steps. See robot/target.h for the ways to name a thing. ---

  bool isOpen(int screen);
  bool sees(const Target& target);         // it is drawn, and some of it is inside the window and its clips
  std::string text(const Target& target);  // all that it shows; empty when it is not drawn. A password is stars
  bool sees(int screen, const std::string& path, Where where = Where::current());
  std::string text(int screen, const std::string& path, Where where = Where::current());
  kv_CoreControl& control(const Target& target);  // seen or not; fails without one
  kv_Rectangle box(const Target& target);

  // --- The pointer: a finger when the client runs as a phone ---

  // These wait until input is unlocked and the thing is visible, enabled, at rest, and inside the window and its clips.
  // They fail unless it takes the press; for one that takes no input, its nearest ancestor that does.
  void tap(const Target& target) { press(target), release(); }
  void tap(int screen, const std::string& path, Where where = Where::current()) { tap({screen, path, where}); }
  void hold(const Target& target, int ms) { press(target), wait(ms, target.where), release(); }
  void drag(const Target& target, kv_Point by, int ms = 300);  // released while it moves
  void wheel(const Target& target, int steps) { wheelAt(await(target).spot, steps); }
  kv_Point press(const Target& target);

  // These check nothing: for the world, and for what must do nothing.
  void tapAt(kv_Point point) { pressAt(point), release(); }
  void dragAt(kv_Point from, kv_Point to, int ms = 300) { pressAt(from), moveTo(to, ms), release(); }
  void wheelAt(kv_Point point, int steps);  // positive: away from the player
  void pinch(kv_Point centre, double fromDistance, double toDistance, int ms = 300);
  void pressAt(kv_Point point);
  void moveTo(kv_Point point, int ms = FRAME_MS);
  void release();

  // --- The keyboard. Typing fails unless a field has the focus. ---

  void type(std::string_view text, Where where = Where::current());  // a character a step
  void compose(const std::string& unfinished, Where where = Where::current());
  void commit(std::string_view finished, Where where = Where::current());  // what the input method has made of it
  void paste(const std::string& text, Where where = Where::current());
  void edit(const platform::EditKey& key, Where where = Where::current());
  void key(int code, Where where = Where::current());  // waits until input is unlocked
  void back(Where where = Where::current());

  // --- For people ---

  // After a step, with the display list: pictures/<test>/<number>-<name>.png in the build folder.
  kv_Ref<platform::Bitmap> picture(const std::string& name, Where where = Where::current());
  std::string tree() const;
  void announce(const std::string& action, Where where = Where::current());  // for messages: what it does now
  [[noreturn]] void fail(const std::string& why, Where where = Where::current());

 private:
  struct Reached {
    Thing thing;
    kv_Point spot;
  };

  void hurry(const std::function<bool()>& isDone, const std::string& otherwise, Where where);
  std::optional<Thing> findOne(const Target& target, std::string& whyNone);
  Thing require(const Target& target);
  Reached await(const Target& target);
  bool isDoubleTap(kv_Point spot) const;
  void awaitReason(const std::function<std::string()>& whyNot, const std::string& failure, int limitMs, Where where);
  void typeWith(const std::function<void(platform::Input&)>& action, Where where);
  void answered(const std::string& question, const std::string& answer);
  std::string save(const platform::Bitmap& picture, const std::string& name);
  std::string explain();

  const kv_Ref<Watch> m_watch = kv_Make<Watch>();
  ClientRig m_rig;
  kv_Point m_pointer;
  std::int64_t m_pressedAt = 0;
  bool m_isPressed = false, m_hasExplained = false;
  int m_pictures = 0;
  std::optional<std::string> m_answers;  // while a condition is asked
};
