/*
 * Plays the person at the client: waits until a thing can be pressed, presses, drags and types,
 * and reports what went wrong together with what the client shows. Each gesture hands its input to
 * the rig and then steps, so a method returns after the client has had a frame to react. Waiting
 * runs through awaitReason(), which asks for a reason why not until there is none. fail() throws,
 * so the code after a check may rely on it. The pointer, the pressed flag and the time of the
 * press carry a gesture from pressAt() over moveTo() to release().
 */
#include "support/robot/robot.h"

#include <fmt/format.h>

#include <filesystem>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "engine/mouse.h"
#include "files/local_storage.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/input/clipboard.h"
#include "platform/text/utf8.h"
#include "support/robot/pictures.h"
#include "support/robot/reach.h"
#include "support/robot/sight.h"
#include "ui/ui_mgr.h"

namespace {

// Together at most 250 seconds of the client's time for each wait of the start.
constexpr int HURRIED_STEP_MS = 500, MOST_HURRIED_STEPS = 500;
constexpr int LONGEST_ANIMATION_MS = 1500;  // one that takes longer is taken for endless
constexpr std::int64_t FINGER = 1, OTHER_FINGER = 2;
constexpr std::string_view TROUBLE = "The client has met trouble:\n";

// Else a dialog about them would meet every veteran who arrives in the home town.
void markClassesAsSeen() {
  for (const auto& row : kv_DataFactory::PCClassChangeInfo())
    kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_CLASS_CHANGE_NEW, std::uint32_t(row.m_cidKey), 1);
}

kv_Point between(kv_Point from, kv_Point to, double share) {
  return {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share};
}

// Rounds up to whole frames, and gives at least one: 50 ms take 3 steps of 20, and 0 ms take 1.
int stepsIn(int ms) { return std::max((ms + Robot::FRAME_MS - 1) / Robot::FRAME_MS, 1); }

}  // namespace

// --- The client ---

Robot::Robot(const RigOptions& options) : m_rig(options) { std::filesystem::remove_all(pictureFolder()); }

Robot::~Robot() {
  m_rig.polls.clear();  // their fixtures may have gone first
  check();
  // A failed expectation after the last step has not been explained yet, and the client must still
  // be there to be drawn.
  if (testing::Test::HasFailure() && !m_hasExplained) fmt::print("{}", explain());
  m_watch->doing = "the end of the client";
  end();
  // The end of the client can bring complaints of its own, which the first check was too early
  // for.
  check();
  m_watch->dispose();
}

void Robot::startAtLogin(Where where) {
  announce("the start", where);
  m_rig.launch();
  hurry([this] { return m_rig.awaitsTap(); }, "the launcher never asks for the tap", where);
  tapAt({m_rig.options().width / 2.0, m_rig.options().height / 2.0});
  // The first scene can run while input is still locked, and a press would then be refused.
  hurry([this] { return m_rig.hasStarted() && !client().IsLock_Input(); }, "the first scene never shows", where);
  markClassesAsSeen();
}

void Robot::start(Where where) {
  startAtLogin(where);
  client().LeaveRunning();
  step(where);
}

// Sets mayPass aside, so the long steps do not wait for leave to pass, and puts it back once the
// wait has succeeded. The condition is asked before each step, so one that already holds costs no
// time.
void Robot::hurry(const std::function<bool()>& isDone, const std::string& otherwise, Where where) {
  const auto mayPass = std::exchange(m_rig.mayPass, nullptr);
  for (int steps = 0; !isDone(); ++steps)
    if (steps == MOST_HURRIED_STEPS || !m_rig.step(HURRIED_STEP_MS))
      fail("The client does not start: " + otherwise, where);
  m_rig.mayPass = mayPass;
}

// --- Time ---

void Robot::step(Where where) {
  // A failed expectation does not stop the test. The next step therefore prints the state while it
  // is still close to the failure, and only once.
  if (!m_hasExplained && testing::Test::HasFailure()) fmt::print("{}", explain());
  if (!m_rig.step())
    fail(
        "A worker's job, a web request or a connection never ends. To hold an answer back, clear "
        "rig().waitsForNetwork.",
        where);
}

void Robot::wait(int ms, Where where) {
  // Whole frames only: 50 ms pass as 60, and 0 or less as nothing.
  for (; ms > 0; ms -= FRAME_MS) step(where);
}

void Robot::until(const std::function<bool()>& condition, int limitMs, Where where) {
  const auto whyNot = [&]() -> std::string {
    // While m_answers holds a string, isOpen(), sees() and text() note what they answered. It
    // starts empty at each round, so a timeout shows the answers of the last one only.
    m_answers = "";
    const bool isSo = condition();
    const std::string answers = std::exchange(m_answers, std::nullopt).value_or("");
    return isSo ? "" : "it is still false" + answers;
  };
  awaitReason(whyNot, "The condition never holds", limitMs, where);
}

void Robot::awaitReason(const std::function<std::string()>& whyNot, const std::string& failure, int limitMs,
                        Where where) {
  // Asks before the first step and once more at the limit: with 40 ms it asks at 0, 20 and 40.
  // What is true at once costs no frame.
  for (int waited = 0;; waited += FRAME_MS) {
    const std::string why = whyNot();
    if (why.empty()) return;
    if (waited >= limitMs) fail(fmt::format("{}: after {} ms {}", failure, waited, why), where);
    step(where);
  }
}

// --- Asking ---

void Robot::answered(const std::string& question, const std::string& answer) {
  if (m_answers) *m_answers += fmt::format("\n  {}: {}", question, answer);
}

std::optional<Thing> Robot::findOne(const Target& target, std::string& whyNone) {
  Target::Found found = target.find(m_rig.stage());
  whyNone = std::move(found.whyNone);
  // Several matches fail at once, even inside a wait: the target is ambiguous, and the caller
  // could not know which one is meant.
  if (found.things.size() < 2) return found.things.empty() ? std::nullopt : std::optional(found.things[0]);
  std::string all;
  for (const Thing& thing : found.things) all += "\n  " + reach::nameOf(thing);
  fail(fmt::format("{} is there {} times:{}", target.name, found.things.size(), all), target.where);
}

Thing Robot::require(const Target& target) {
  std::string why;
  const auto thing = findOne(target, why);
  if (!thing) fail(fmt::format("There is no {}: {}", target.name, why), target.where);
  return *thing;
}

kv_CoreControl& Robot::control(const Target& target) {
  const Thing thing = require(target);
  if (!thing.control) fail(target.name + " is on the display list, and no control", target.where);
  return *thing.control;
}

kv_Rectangle Robot::box(const Target& target) { return reach::boxOf(require(target)); }

bool Robot::isOpen(int screen) {
  const bool isSo = sight::openScreen(screen);
  answered("is " + sight::nameOf(screen) + " open", isSo ? "yes" : "no");
  return isSo;
}

bool Robot::sees(const Target& target) {
  auto [things, why] = target.find(m_rig.stage());
  // One visible match is enough here, and several are no failure, unlike in findOne(). If none
  // shows, the reason noted is that of the last one tried.
  const bool isSo =
      std::ranges::any_of(things, [&why = why](auto& thing) { return (why = reach::whyUnseen(thing)).empty(); });
  answered("sees " + target.name, isSo ? "yes" : "no, " + why);
  return isSo;
}

std::string Robot::text(const Target& target) {
  std::string why, text;
  const auto thing = findOne(target, why);
  // Only a control is asked whether it shows; a text of the display list is read as it stands. An
  // unseen control gives an empty string, which only the noted answer tells from an empty text.
  if (thing) why = thing->control ? sight::whyUnseen(*thing->control) : "";
  if (why.empty()) text = thing->control ? sight::textOf(*thing->control) : sight::textOf(*thing->field);
  answered("text of " + target.name, why.empty() ? '"' + text + '"' : "none, " + why);
  return text;
}

bool Robot::sees(int screen, const std::string& path, Where where) { return sees({screen, path, where}); }

std::string Robot::text(int screen, const std::string& path, Where where) { return text({screen, path, where}); }

// --- The pointer ---

Robot::Reached Robot::await(const Target& target) {
  Reached reached;
  int animatedMs = 0;
  const auto whyNot = [&]() -> std::string {
    std::string why;
    // Kept from the previous look for the comparison below. A look that finds the thing missing or
    // not ready leaves it empty, so the thing must prove itself still from the beginning.
    const Reached before = std::exchange(reached, {});
    const auto thing = findOne(target, why);
    if (!thing || !(why = reach::whyNotReady(*thing)).empty()) return why;
    reached = {*thing, reach::spotOn(*thing)};
    // The time adds up over all animated looks. From the 75th on, at 20 ms each, the animation is
    // ignored, but the spot must still be at rest.
    if (reach::isAnimated(*thing) && (animatedMs += FRAME_MS) < LONGEST_ANIMATION_MS) return "it is being animated";
    const bool isSame = before.thing.control == thing->control && before.thing.field == thing->field;
    // Ready means the same thing within one unit in two looks running, so at least one frame
    // passes before a press.
    return isSame && qd_PointHelper::DistSQ(before.spot, reached.spot) < 1 ? "" : "it still moves";
  };
  awaitReason(whyNot, "Cannot reach " + target.name, PATIENCE_MS, target.where);
  return reached;
}

// A person reads what has come under the finger.
kv_Point Robot::press(const Target& target) {
  while (isDoubleTap(await(target).spot)) step(target.where);
  // Awaited again, because steps spent on avoiding a double tap may have moved the thing.
  const auto [thing, spot] = await(target);
  announce("the press on " + target.name, target.where);
  // The display list is asked beforehand, and a shielded spot is not pressed at all. Whether the
  // right control took the press shows only in the step that pressAt() runs, so that is asked
  // straight after. On success the finger stays down until release().
  std::string why = reach::whatShields(thing, m_rig.stage(), spot);
  if (why.empty()) pressAt(spot);
  if (why.empty() && thing.control) why = reach::whyNotPressed(*thing.control);
  if (!why.empty())
    fail(fmt::format("The press at {:.0f},{:.0f} misses {}: {}", spot.x, spot.y, target.name, why), target.where);
  return spot;
}

void Robot::drag(const Target& target, kv_Point by, int ms) {
  const kv_Point from = press(target);
  moveTo({from.x + by.x, from.y + by.y}, ms);
  release();
}

bool Robot::isDoubleTap(kv_Point spot) const {
  const bool isSoon = platform::nowMs() - m_pressedAt < kv_SecondTap::MOST_MS;
  return isSoon && qd_PointHelper::Dist(m_pointer, spot) <= kv_SecondTap::FINGER_WIDTH;
}

// Keeps the point in units of the view, as do moveTo() and isDoubleTap(); only the input gets
// units of the window. A mouse is moved there first, a finger just comes down.
void Robot::pressAt(kv_Point point) {
  const auto [x, y] = sight::toWindow(m_pointer = point);
  if (m_rig.options().phone) m_rig.input().fingerDown(FINGER, x, y);
  else m_rig.input().move(x, y), m_rig.input().press(platform::MouseButton::Left, x, y);
  m_isPressed = true;
  m_pressedAt = platform::nowMs();
  step();
}

void Robot::moveTo(kv_Point point, int ms) {
  const kv_Point from = std::exchange(m_pointer, point);
  for (int done = 1, steps = stepsIn(ms); done <= steps; ++done) {
    // The last share is 1, so the pointer ends at the point: 60 ms go by in thirds.
    const auto [x, y] = sight::toWindow(between(from, point, double(done) / steps));
    if (m_rig.options().phone) m_rig.input().fingerMove(FINGER, x, y);
    else m_rig.input().move(x, y);
    step();
  }
}

void Robot::release() {
  // Does nothing unless pressAt() came before, so a second release sends no input and takes no
  // frame.
  if (!std::exchange(m_isPressed, false)) return;
  const auto [x, y] = sight::toWindow(m_pointer);
  if (m_rig.options().phone) m_rig.input().fingerUp(FINGER, x, y);
  else m_rig.input().release(platform::MouseButton::Left, x, y);
  step();
}

void Robot::wheelAt(kv_Point point, int steps) {
  const auto [x, y] = sight::toWindow(m_pointer = point);
  m_rig.input().move(x, y);
  m_rig.input().wheel(steps, x, y);
  step();
}

// Both fingers lie level, half the distance to each side of the centre, and act within the same
// frame. From 100 to 200 in 40 ms they go down at 100, move to 150 and 200, and lift at 200. The
// first finger is the one that pressAt() uses on a phone, so no press may be under way.
void Robot::pinch(kv_Point centre, double fromDistance, double toDistance, int ms) {
  const auto both = [&](auto action, double distance) {
    const kv_Point left = sight::toWindow({centre.x - distance / 2, centre.y});
    const kv_Point right = sight::toWindow({centre.x + distance / 2, centre.y});
    (m_rig.input().*action)(FINGER, left.x, left.y);
    (m_rig.input().*action)(OTHER_FINGER, right.x, right.y);
    step();
  };
  both(&platform::Input::fingerDown, fromDistance);
  for (int done = 1, steps = stepsIn(ms); done <= steps; ++done)
    both(&platform::Input::fingerMove, std::lerp(fromDistance, toDistance, double(done) / steps));
  both(&platform::Input::fingerUp, toDistance);
}

// --- The keyboard. No message holds what is typed. ---

void Robot::typeWith(const std::function<void(platform::Input&)>& action, Where where) {
  platform::EditField* field = m_rig.stage().focus();
  // Without a shown field in focus the input would have nowhere to go, and the test would fail
  // later for a less obvious reason.
  if (!field || !field->isShown()) fail("Cannot type: no field is being edited", where);
  announce("typing", where);
  action(m_rig.input());
  step(where);
}

void Robot::type(std::string_view text, Where where) {
  for (std::size_t from = 0, to = 0; from < text.size(); from = to) {
    // Steps by whole characters, so one of several bytes is not split. Each gets its own frame,
    // and the focus is checked again before it.
    to = platform::utf8::next(text, from);
    typeWith([&](platform::Input& input) { input.text(text.substr(from, to - from)); }, where);
  }
}

void Robot::compose(const std::string& unfinished, Where where) {
  typeWith([&](platform::Input& input) { input.compose(unfinished); }, where);
}

void Robot::commit(std::string_view finished, Where where) {
  // The empty composition takes away the unfinished text first, else it would still be open when
  // the finished one arrives. Both happen in one frame.
  typeWith([&](platform::Input& input) { input.compose(""), input.text(finished); }, where);
}

void Robot::paste(const std::string& text, Where where) {
  platform::setClipboardText(text);
  edit({platform::EditKey::Paste}, where);
}

void Robot::edit(const platform::EditKey& key, Where where) {
  typeWith([&](platform::Input& input) { input.edit(key); }, where);
}

void Robot::key(int code, Where where) {
  awaitReason(reach::whyNoInput, "Cannot press a key", PATIENCE_MS, where);
  announce(code == platform::KEY_BACK ? "the back key" : fmt::format("key {}", code), where);
  // Down and up fall into separate frames, so the client sees the key held for one.
  for (const bool down : {true, false}) m_rig.input().key(code, down), step(where);
}

void Robot::back(Where where) { key(platform::KEY_BACK, where); }

// --- For people ---

void Robot::announce(const std::string& action, Where where) {
  m_watch->doing = fmt::format("{} (line {})", action, where.line());
}

kv_Ref<platform::Bitmap> Robot::picture(const std::string& name, Where where) {
  // Taken before the check for blindness, so that a run without pictures spends the same time as
  // one with them.
  step(where);
  // Null is no failure here, so callers must be ready for it. A missing context in a rig that is
  // not blind is one.
  if (m_rig.isBlind()) return nullptr;
  const auto picture = m_rig.draw();
  if (!picture) fail("No picture \"" + name + "\": there is no GPU context", where);
  save(*picture, name);
  return picture;
}

std::string Robot::save(const platform::Bitmap& picture, const std::string& name) {
  // The counter keeps the files in the order they were taken: the first, named "login", becomes
  // 01-login.png.
  const std::string path = pictureFolder() / fmt::format("{:02}-{}.png", ++m_pictures, name);
  const std::vector<std::uint8_t> png = platform::encodePng(picture.pixels());
  if (!platform::writeFile(path, {reinterpret_cast<const char*>(png.data()), png.size()}))
    ADD_FAILURE() << "cannot write " << path;
  return path;
}

std::string Robot::tree() const { return sight::tree(m_rig.stage()); }

std::string Robot::explain() {
  // Set before anything else, so that step() and the destructor do not print a second explanation.
  m_hasExplained = true;
  std::string text;
  if (const std::string trouble = m_watch->takeTrouble(); !trouble.empty()) text.append(TROUBLE) += trouble;
  if (const std::string log = Watch::lastLogLines(); !log.empty()) text += "The client's last lines:\n" + log;
  // Before the launch and after the end there is no client to draw, and without a GPU no picture;
  // the text then goes without one.
  if (const auto picture = m_rig.client() ? m_rig.draw() : nullptr)
    text += "Picture: " + save(*picture, "failure") + '\n';
  return text + fmt::format("The robot's last act was {}. It sees:\n{}", m_watch->doing, tree());
}

void Robot::check() {
  const std::string complaints = m_watch->takeComplaints();
  if (!complaints.empty()) ADD_FAILURE() << TROUBLE << complaints << explain();
}

// The test runner knows that this kind of error has been reported.
void Robot::fail(const std::string& why, Where where) {
  // A failure inside the condition of until() leaves it by an exception, past the line that stops
  // the noting of answers, so it is stopped here.
  m_answers.reset();
  const std::string message = why + '\n' + explain();
  ADD_FAILURE_AT(where.file_name(), int(where.line())) << message;
  throw testing::AssertionException(
      {testing::TestPartResult::kFatalFailure, where.file_name(), int(where.line()), message.c_str()});
}
