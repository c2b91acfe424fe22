#pragma once

#include "objects/ref.h"

class Home_Building;
class Home_Npc;

// What a building does beside standing there. It belongs to its building.
class kv_IBuildingFunc : public kv_IBase {
 public:
  virtual void OpenUI() = 0;  // the player has come
  virtual void Update(double elapsed) = 0;
};

// A building in which the player makes things. Its NPC shows whether there is a new recipe.
class kv_BuildingFuncCraft final : public kv_IBuildingFunc {
 public:
  explicit kv_BuildingFuncCraft(Home_Building& building);
  void OpenUI() override;
  void Update(double elapsed) override;

 private:
  Home_Building& m_building;
  kv_Weak<Home_Npc> m_npc;  // looked up once, not in every frame
};
