#pragma once

#include "ui/screens/layer_ui.h"

// The choice of who lends a skill for the mission. So far it is empty.
class Friend_Skill_UI : public kv_CoreLayerUI {
 public:
  void InitFriendSkill(int /*missionCid*/, const kv_Call<>& /*start*/) {}
};
