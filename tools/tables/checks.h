#pragma once

#include <string>
#include <string_view>
#include <vector>

// What is wrong in the loaded tables, a line each: "SkillInfo fireball: …".
std::vector<std::string> checkTables();

// Ids of kv_ConstTIDs that have no text, and texts that lack a place for a value.
std::vector<std::string> checkTexts();

class Findings {
 public:
  std::vector<std::string> lines;
  void add(std::string_view table, int row, std::string_view what);
  auto about(std::string_view table, int row) {  // complain("it offers nothing")
    return [=, this](std::string_view what) { add(table, row, what); };
  }
};

// The checks of one area each. A new one is a function here and a row in checks.cpp.
void checkSkills(Findings& findings);
void checkStates(Findings& findings);
void checkSpeech(Findings& findings);
void checkAI(Findings& findings);
void checkPlayers(Findings& findings);
void checkFellows(Findings& findings);
void checkMonsters(Findings& findings);
void checkDragons(Findings& findings);
void checkLevels(Findings& findings);
void checkMissions(Findings& findings);
void checkOrder(Findings& findings);
void checkWorldmap(Findings& findings);
void checkStories(Findings& findings);
void checkQuests(Findings& findings);
void checkTowns(Findings& findings);
void checkFishing(Findings& findings);
void checkItems(Findings& findings);
void checkStores(Findings& findings);
void checkCrafting(Findings& findings);
void checkPremiumStore(Findings& findings);
void checkRewards(Findings& findings);
void checkMenu(Findings& findings);
void checkGuides(Findings& findings);
void checkDucking(Findings& findings);
void checkHits(Findings& findings);
void checkWebPages(Findings& findings);

// "SkillInfo fireball": a row by its name, or by its number.
std::string rowName(std::string_view table, int row);
