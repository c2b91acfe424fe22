#pragma once

#include <string>
#include <string_view>

// What a row means, in a few words, beside the plain list of its cells; empty for most tables. A description is a
// function and a row in descriptions.cpp.
std::string describe(std::string_view table, int row);

std::string describeClass(int id);
std::string describePlayer(int id);
std::string describeFellow(int id);
std::string describeMonster(int id);
std::string describeDragons(int id);
std::string describeMission(int id);
std::string describeBuilding(int id);
std::string describeFishing(int id);
std::string describeItem(int id);
std::string describeStore(int id);
std::string describeRecipe(int id);
std::string describeLottery(int id);
std::string describeMenu(int id);
std::string describeGuide(int id);
