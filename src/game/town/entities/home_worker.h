#pragma once

#include <vector>

#include "game/actors/actor_core_entity.h"

// Somebody at work beside a building of the home town. Nothing happens when the player comes.
class Home_Worker final : public Actor_CoreEntity, public kv_IHomeTownActor {
 public:
  explicit Home_Worker(std::uint32_t id);

  std::uint32_t BuildingUId() const { return m_buildingUId; }
  void SetInfo(std::uint32_t buildingUId, int category, int kind);  // of the work, from 0 to 9

  void ProcessAction() override {}
  bool IsAlive() const override { return true; }

 private:
  std::uint32_t m_buildingUId = 0;
};

// All workers of the running home town. They leave with their building, and all of them with the town.
class HomeTown_WorkerManager final : public kv_IBase {
 public:
  static inline HomeTown_WorkerManager* INST = nullptr;

  HomeTown_WorkerManager() { INST = this; }
  void dispose() override;

  // The building by its entity's id. Nothing when there is no model for workers.
  kv_Ref<Home_Worker> CreateWorker(std::uint32_t buildingUId, int category, int kind, const kv_Vector3D& position);
  std::vector<kv_Ref<Home_Worker>> GetWorkerByBuildingUId(std::uint32_t buildingUId) const;

  void RemoveWorkersByBuildingUId(std::uint32_t buildingUId);
  void RemoveWorker(std::uint32_t uid);  // takes any entity of that id from the running scene
  void RemoveAllWorkers();

 private:
  std::vector<kv_Ref<Home_Worker>> m_workerVector;  // in the order of their creation
};
