#pragma once

#include "ui/screens/layer_ui.h"

// The map of the world, on which missions are chosen. So far it is empty.
class Worldmap_UI : public kv_CoreLayerUI {
 public:
  void SetOpenFromQuestCID(int questCID) { m_openingQuest = questCID; }  // it centres on that quest's spot
  int openingQuest() const { return m_openingQuest; }
  bool GetNewMissionNew() const { return false; }  // a mission has opened that the player has not seen

 private:
  int m_openingQuest = 0;
};
