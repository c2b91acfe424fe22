/*
 * Acts at random on whatever the screen offers, like a player who presses without thinking, and
 * finds the way home from wherever that has led. Each act is drawn from the trial's dice and
 * announced before it is done, so a crash shows what came last. After each act the monkey starts
 * the game again if it has quit, and now and then signs in. The way home is a loop that looks at
 * the current state, takes one step out of it and looks again, until the game asks whether to
 * leave and the home town lies behind the question.
 */
#include "trials/monkey.h"

#include <fmt/format.h>

#include <set>
#include <sstream>

#include "data/enums/screen_ids.h"
#include "game/battle/prologue/character_making_screen.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/login/steps/step_login.h"
#include "game/menu/navi_handler.h"
#include "game/quests/quest_icons.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/information_manager.h"
#include "game/town/step_hometown.h"
#include "platform/loop.h"
#include "player/user_db.h"
#include "support/journeys/web_view_hand.h"
#include "support/robot/reach.h"
#include "support/robot/sight.h"
#include "ui/screens/state_monitor.h"
#include "vserver/virtual_server.h"

namespace {

constexpr int LONGEST_LOAD_MS = 60000;
constexpr const char* WORDS[] = {"7", "ann", "花", " ", "{0}", "<b>", "-1", "99999999999"};
constexpr int KEYS[] = {8,  9,  13, 16, 17, 27, 32, 37, 38, 39,  40,  46,
                        49, 50, 51, 65, 68, 73, 77, 83, 87, 112, 116, 192};

// A control must take input, have a name to report and be ready for a press. Those without a name
// are left out, since the log could not tell which was meant.
std::vector<kv_CoreControl*> pressable(const Monkey::Layers& layers) {
  std::vector<kv_CoreControl*> controls;
  for (kv_CoreLayerUI* const layer : layers)
    sight::eachShown(*layer, [&](kv_CoreControl& control, int) {
      if (control.inputenable && !control.GetCustomID().empty() && reach::whyNotReady({kv_Ref(&control)}).empty())
        controls.push_back(&control);
    });
  return controls;
}

// A newcomer's story begins above the login scene.
bool isAtLogin() {
  return kv_EngineINST->FindFromClass<Step_Login>() && !qd_LoadingBarHelper::NowLoading() && !TownRobot::seesStory();
}

}  // namespace

Monkey::Monkey(MissionRobot& robot, Trial& trial, std::string account)
    : m_robot(robot), m_trial(trial), m_account(std::move(account)) {}

void Monkey::play(int acts) {
  constexpr int ACTS_A_CHECK = 10;
  // Ends at the first failure, so that the log stops near its cause.
  for (; acts > 0 && !testing::Test::HasFailure(); --acts) {
    act();
    comeBack();
    // The count runs downwards: of 40 acts, those at 31, 21, 11 and 1 are followed by a check, so
    // the last one is always checked.
    if (acts % ACTS_A_CHECK == 1) m_robot.check();
  }
}

void Monkey::act() {
  // The bounds add up: below 10 is a double tap, 10 to 59 a tap, so half of the acts are plain
  // taps, and 95 to 99 a pause.
  const int chance = m_trial.below(100);
  if (chance < 10) tapTwice();
  else if (chance < 60) tap();
  else if (chance < 70) drag();
  else if (chance < 78) press(platform::KEY_BACK);
  else if (chance < 84) press(KEYS[m_trial.below(std::size(KEYS))]);
  else if (chance < 92) type();
  else if (chance < 95) pinch();
  else pause();
  m_robot.wait(m_trial.below(10) * Robot::FRAME_MS);
}

void Monkey::say(const std::string& what) {
  m_robot.announce(fmt::format("act {}: {}", ++m_acts, what));
  fmt::print("{} {}\n", m_acts, what);
  std::fflush(stdout);  // it may be the last
}

Monkey::Spot Monkey::anywhere() {
  const kv_Rectangle view = sight::view();
  const int x = m_trial.below(int(view.width)), y = m_trial.below(int(view.height));
  return {fmt::format("{},{}", x, y), {double(x), double(y)}};
}

// Often on the topmost layer, since that may shield all others.
Monkey::Spot Monkey::somethingToPress(const Layers& layers) {
  std::vector<kv_CoreControl*> controls;
  // Falls back in two steps: if the top layer has nothing to press, all layers are searched, and
  // if these have nothing either, any point will do.
  if (!layers.empty() && m_trial.below(2) == 0) controls = pressable({layers.back()});
  if (controls.empty()) controls = pressable(layers);
  if (controls.empty()) return anywhere();
  kv_CoreControl& chosen = *controls[std::size_t(m_trial.below(int(controls.size())))];
  return {sight::nameOf(chosen), reach::spotOn({kv_Ref(&chosen)})};
}

void Monkey::tap() {
  // One tap in five ignores the controls, to hit gaps and edges too.
  const auto [name, spot] = m_trial.below(5) == 0 ? anywhere() : somethingToPress(sight::openLayers());
  say("tap on " + name);
  m_robot.pressAt(spot);
  // Held down for long in one case of twelve, as some things react to that alone.
  if (m_trial.below(12) == 0) m_robot.wait(800);
  m_robot.release();
}

// --- Double taps ---

void Monkey::tapTwice(int page) {
  // The spaces around both keep a name from being found inside a longer one: BUY_REQ does not
  // match REBUY_REQ.
  const auto sends = [](const std::string& log, const std::string& message) {
    return (' ' + log).find(' ' + message + ' ') != std::string::npos;
  };
  // Reading the log also empties it, so each call below gives only what came since the last. This
  // one throws away the past.
  m_robot.server.log();
  m_robot.wait(300);
  const std::string sentAnyway = m_robot.server.log();  // "Take all" asks for one gift after the other
  kv_CoreLayerUI* const screen = sight::openScreen(page);
  const auto [name, spot] = somethingToPress(screen ? Layers{screen} : sight::openLayers());
  // Hears of the buttons touched. Up to the second tap it notes their names; from then on it
  // collects those that were not there before, which a quick second tap has hit by accident.
  struct Witness : kv_IBase {
    void onButton(const kv_Ref<kv_CoreControl>& button) {
      const std::string name = sight::nameOf(*button);
      if (!isSecond) there.insert(name);  // also what an empty row hides
      else if (there.count(name) == 0) late += name + "; ";
    }
    std::set<std::string> there;  // by name, as rows may be made anew
    bool isSecond = false;
    std::string late;
  };
  const auto witness = kv_Make<Witness>();
  // Whatever already lies under the spot counts as there, even if the first tap does not touch it.
  for (kv_CoreLayerUI* const layer : sight::openLayers())
    sight::eachShown(*layer, [&](kv_CoreControl& control, int) {
      if (qd_RectangleHelper::IsInPoint(sight::boxOf(control), spot)) witness->there.insert(sight::nameOf(control));
    });
  kv_UserDB::AddEventListener<&Witness::onButton>(kv_EventType_UIEventMonitor::UI_BUTTON_TOUCH, witness.get());
  const int pauseMs = 60 + m_trial.below(120);
  say(fmt::format("taps {} twice within {} ms", name, pauseMs));
  m_robot.tapAt(spot);
  // Two frames are taken off for the tap itself. The lower bound keeps the wait from going below
  // zero.
  m_robot.wait(std::max(pauseMs - 2 * Robot::FRAME_MS, 0));
  const std::string sentByFirst = m_robot.server.log();
  witness->isSecond = true;
  m_robot.tapAt(spot);
  m_robot.wait(300);
  EXPECT_EQ(witness->late, "") << "was not there at the first tap";
  // A request that follows both taps has been sent twice, unless it was also sent in the quiet
  // time before them. Words that do not end in _REQ are ignored.
  std::istringstream sentBySecond(m_robot.server.log());
  for (std::string message; sentBySecond >> message;)
    if (message.ends_with("_REQ") && !sends(sentAnyway, message))
      EXPECT_FALSE(sends(sentByFirst, message)) << message << " was sent twice";
}

void Monkey::drag() {
  const auto [name, from] = somethingToPress(sight::openLayers());
  const auto [place, to] = anywhere();
  say(fmt::format("drag of {} to {}", name, place));
  m_robot.dragAt(from, to, 20 + m_trial.below(400));
}

void Monkey::press(int key) {
  say(key == platform::KEY_BACK ? "the back key" : fmt::format("key {}", key));
  // Down and up each get a step of their own, so that the game sees the key held for a moment.
  for (const bool down : {true, false}) m_robot.rig().input().key(key, down), m_robot.step();
}

void Monkey::type() {
  const std::string word = WORDS[m_trial.below(std::size(WORDS))];
  platform::EditField* const field = m_robot.rig().stage().focus();
  // Without a visible field in focus the words would go nowhere, so it taps instead.
  if (!field || !field->isShown()) return tap();
  say("types " + word);
  m_robot.rig().input().text(word);
  m_robot.step();
}

void Monkey::pinch() {
  const auto [place, centre] = anywhere();
  say("zooms at " + place);
  // Fingers on the phone, the wheel elsewhere. The wheel turns by -4 to 4, which includes not at
  // all.
  if (m_robot.rig().options().phone) m_robot.pinch(centre, 20 + m_trial.below(400), 20 + m_trial.below(400));
  else m_robot.wheelAt(centre, m_trial.below(9) - 4);
}

void Monkey::pause() {
  // Resting is kept for long trials, as it lasts 5 to 24 minutes of game time.
  if (m_trial.isLong() && m_trial.below(5) == 0) return rest();
  const int seconds = 1 + m_trial.below(5);
  say(fmt::format("waits {} s", seconds));
  m_robot.wait(seconds * 1000);
}

// Until all has happened that waits for a quiet moment, such as the end of screens that nobody opens again.
void Monkey::rest() {
  constexpr int LONG_FRAME_MS = 200;
  const int minutes = 5 + m_trial.below(20);
  say(fmt::format("rests {} min", minutes));
  // Long frames keep the number of steps down: five minutes take 1500.
  for (int passed = 0; passed < minutes * 60000; passed += LONG_FRAME_MS) m_robot.rig().step(LONG_FRAME_MS);
}

// --- The way home ---

// It may have left the game, or logged out.
void Monkey::comeBack() {
  if (platform::isExiting()) startAnew();
  // Rare, so that the login screen gets its share of acts before the monkey leaves it.
  if (isAtLogin() && !sight::topPopup() && m_trial.below(20) == 0) signIn();
}

void Monkey::startAnew() {
  say("comes back");
  // The game may end only by its own choice, never with an error.
  EXPECT_EQ(m_robot.rig().exitCode(), 0);
  m_robot.end();
  m_robot.startAtLogin();
}

void Monkey::signIn() {
  constexpr int BUTTON_RESTS_MS = 2000;  // after each press
  const auto hasArrived = [] {
    return !isAtLogin() && !qd_LoadingBarHelper::NowLoading() && reach::whyNoInput().empty();
  };
  say("signs in");
  m_robot.wait(BUTTON_RESTS_MS);
  if (!isAtLogin() || sight::topPopup()) return;  // it has pressed the button itself
  m_robot.submit(m_account, SampleServer::PASSWORD);
  // A popup or an exit also ends the wait, so the caller cannot rely on having arrived. goHome
  // looks again in its next turn, and play goes on from wherever this is.
  m_robot.until([&] { return hasArrived() || sight::topPopup() || platform::isExiting(); }, LONGEST_LOAD_MS);
  if (hasArrived()) closeNews(m_robot);
}

// Home is where nothing is open any more, so that the back key asks whether to leave the game.
void Monkey::goHome() {
  constexpr int MOST_STEPS = 200, PATIENT_STEPS = 6;
  for (int steps = 0; steps < MOST_STEPS; ++steps) {
    m_robot.wait(600);
    if (platform::isExiting()) startAnew();
    m_robot.until([] { return !qd_LoadingBarHelper::NowLoading() && reach::whyNoInput().empty(); }, LONGEST_LOAD_MS);
    if (isAtLogin() && !sight::topPopup()) {
      signIn();
    } else if (m_robot.sees("Leave the game?")) {
      // Back answers the question and should close it. Only when it has gone does the HUD tell
      // where the player stands.
      m_robot.back();
      m_robot.wait(600);
      if (m_robot.sees("Leave the game?")) continue;  // something lay above the question
      if (TownRobot::hudSet() == HUDCID::HomeTown_Stage)
        return say(fmt::format("is home after {} s", platform::nowMs() / 1000));
      // The city asks the same question, but is not home.
      if (NaviHandler::INSTANCE().IsMetropolis()) m_robot.tapNavi(NaviNodeId::CITY_TO_HOME);
    } else if (passPrologue()) {
      continue;
    } else if (m_robot.sees("Give up this mission?")) {
      m_robot.tap("OK");
    } else if (m_robot.sees(UIFileCID::MissionBrief, "btn_stop_mission") && !Step_Prologue::IsOnPrologue()) {
      m_robot.tap(UIFileCID::MissionBrief, "btn_stop_mission");
    } else if (m_robot.sees(UIFileCID::FishingConfirm, "btn_stop_fishing") && !sight::topPopup()) {
      // After six patient steps the even ones try the buttons and the odd ones the key, so a
      // screen that ignores one of them is still left by the other.
      m_robot.tap(UIFileCID::FishingConfirm, "btn_stop_fishing");
    } else if (steps > PATIENT_STEPS && steps % 2 == 0 && leaveByButton()) {
      continue;  // not every screen knows the key
    } else {
      say("goes back");
      m_robot.back();
    }
  }
  m_robot.fail("Neither the back key nor the buttons lead home");
}

// Where the back key does not get a newcomer on.
bool Monkey::passPrologue() {
  // True means that something was done or is under way and the caller should look again; false
  // leaves the step to the caller. Popups are left to the caller.
  if (sight::topPopup() || m_robot.isOpen(UIFileCID::FriendCodePopup)) return false;
  const Step_CharacterMaking* const making = Step_CharacterMaking::running();
  if (making && making->CharacterMakingUI()) return makeCharacter(*making->CharacterMakingUI()), true;
  // A guide is running: its quest is pressed if the icon is there, otherwise the turn just passes.
  if (kv_InformationManager::RunningInfoGroup() != 0 && NaviHandler::INSTANCE().IsRoot()) {
    if (kv_CoreControl* const task = QuestIcon_UI::GetQuestIconWith_QuestCID("brook_1"))
      poke({*task, "btn_quest"});  // the first guide of the home town ends there
    return true;
  }
  if (!Step_Prologue::IsOnPrologue() || !MissionRobot::isPlayed() || MissionRobot::isOver()) return false;
  // Wins the prologue's fight at once instead of playing it.
  vs_VirtualServer::INST().ForceClearMission();
  return true;
}

void Monkey::makeCharacter(CharacterMaking_UI& screen) {
  say("makes a character");
  poke({screen, "input_name"});
  m_robot.wait(200);
  if (platform::EditField* const field = m_robot.rig().stage().focus(); field && field->isShown()) {
    // Selects what already stands in the field, so that the account's name replaces it instead of
    // being added.
    m_robot.rig().input().edit({platform::EditKey::SelectAll});
    m_robot.rig().input().text(m_account);
  }
  m_robot.wait(200);
  poke({screen, "btn_ok"});
}

bool Monkey::poke(const Target& target) {
  const auto things = target.find(m_robot.rig().stage()).things;
  // Of several matches the last is taken. Nothing is pressed if there is none or it cannot be
  // seen.
  if (things.empty() || !reach::whyUnseen(things.back()).empty()) return false;
  const Thing& thing = things.back();
  m_robot.pressAt(reach::spotOn(thing));
  // Must be asked while the finger is still down, as the release ends the press. Something without
  // a control of its own counts as taken.
  const bool isTaken = !thing.control || reach::whyNotPressed(*thing.control).empty();
  m_robot.release();
  return isTaken;
}

bool Monkey::leaveByButton() {
  std::vector<kv_Ref<kv_CoreLayerUI>> layers;  // from the top
  // Held by reference, because a press may close a layer while the others are still to be tried.
  for (kv_CoreLayerUI* const layer : sight::openLayers()) layers.insert(layers.begin(), kv_Ref(layer));
  const auto press = [&](const char* button) {
    // Stops at the first layer that takes the press, so one call presses one button with success
    // at most.
    return std::ranges::any_of(layers, [&](const auto& layer) { return poke({*layer, button}); });
  };
  // From the mildest to the boldest: closing and cancelling come before confirming, which may set
  // something going.
  return press("btn_close") || press("btn_cancel") || poke(TownRobot::hudItem(HudItemId::BACK)) ||
         press("btn_confirm") || poke("Tap to take it.") || press("btn_home") ||
         press("btn_again");  // all there is in the prologue
}
