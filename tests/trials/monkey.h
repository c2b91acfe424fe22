#pragma once

#include "support/journeys/mission_robot.h"
#include "trials/trial.h"

class CharacterMaking_UI;

// Plays without any sense: taps, drags, keys and the back key on whatever shows.
//   Monkey monkey(robot, trial, "veteran");
//   monkey.play(100);
//   monkey.goHome();
class Monkey {
 public:
  using Layers = std::vector<kv_CoreLayerUI*>;

  Monkey(MissionRobot& robot, Trial& trial, std::string account);

  const std::string& account() const { return m_account; }
  void signIn();                    // on the login screen
  void play(int acts);              // until the first failure
  void goHome();                    // by the back key and the buttons that show; fails when they don't lead there
  bool poke(const Target& target);  // taps the uppermost that shows; false when none takes the press
  // On that page, or anywhere. Fails when the second tap acts on what was not there at the first, or sends again.
  void tapTwice(int page = -1);

 private:
  using Spot = std::pair<std::string, kv_Point>;

  void act();
  void tap();
  void drag();
  void press(int key);
  void type();
  void pause();
  void rest();
  void pinch();
  void say(const std::string& what);
  Spot anywhere();
  Spot somethingToPress(const Layers& layers);

  void comeBack();
  void startAnew();
  bool leaveByButton();
  bool passPrologue();
  void makeCharacter(CharacterMaking_UI& screen);

  MissionRobot& m_robot;
  Trial& m_trial;
  const std::string m_account;
  int m_acts = 0;
};
