#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "objects/call.h"

class kv_CoreControl;
class kv_CoreLayerUI;
class kv_EventSchedule;

// Hears for a running guide what may open or close one of its steps, until it is disposed of.
class SituationMonitor final : public kv_IBase {
 public:
  // An InformationOpenSituationType, how the tables call what it happened to, and the sector of a teleport.
  using Opens = std::function<void(int eType, std::string_view name, int sector)>;
  using Closes = std::function<void(int eType)>;  // an InformationCloseSituationType

  SituationMonitor(const std::vector<int>& steps, Opens opens, Closes closes);
  void dispose() override;

 private:
  void hearWhatOpens();
  void hearWhatCloses();
  void lookFor(int step);  // if nobody reports what it waits for

  void onHometown();
  void onMetropolis();
  void onMission(int mission);
  void onScreenOn(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onScreenOff(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onCombat(std::uint32_t uid);
  void onCombo();
  void onQuestDone(int quest, int errorCode);
  void onQuestOpen(int quest);
  void onInteraction(int interaction);
  void onWarehouse();
  void onButton(const kv_Ref<kv_CoreControl>& button);
  void onDeath(std::uint32_t uid, int cid);
  void onInformation(int step);
  void onEnter();
  void onTeleport(int mission, int sector);
  void onTrigger(const std::string& name);

  template <int Type>
  void onClose() {
    m_closes(Type);
  }

  Opens m_opens;
  Closes m_closes;
  std::vector<kv_Ref<kv_EventSchedule>> m_arIntervalSchedule;
};
