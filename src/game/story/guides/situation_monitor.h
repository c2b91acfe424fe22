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

  // What has no more to tell than itself, and what the tables of `Names` call by its id.
  template <int Type>
  void onOpen() {
    m_opens(Type, {}, 0);
  }
  template <int Type, class Names>
  void onNamed(int id) {
    m_opens(Type, Names::names().name(id), 0);
  }
  template <int Type>
  void onScreen(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onButton(const kv_Ref<kv_CoreControl>& button);
  void onCombat(std::uint32_t uid);
  void onDeath(std::uint32_t uid, int cid);
  void onQuestDone(int quest, int errorCode);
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
