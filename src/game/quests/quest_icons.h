#pragma once

#include "ui/screens/layer_ui.h"

// The player's quests as a column of buttons: the story's, an NPC's, the day's and two of events. It follows them for
// as long as it is awake, accepts and completes them, and opens their windows.
class QuestIcon_UI final : public kv_CoreLayerUI {
 public:
  static constexpr int QUESTBUTTON_MAX = 5;

  // The button that shows the quest of that name, or null.
  static kv_CoreControl* GetQuestIconWith_QuestCID(std::string_view /*name*/) { return nullptr; }

  bool isCheckSameQuestType(int /*questType*/) const { return false; }  // whether a quest of that QuestType shows
  std::uint32_t OpenQuestInfoUI(int /*questCid*/) { return 0; }  // the id of the quest's window, or 0 without one
};
