/*
 * Creates the workers beside buildings, keeps them in one list and removes them singly, by
 * building or all together. The list holds a reference to each worker, so every removal takes the
 * worker out of it and also disposes of it. What a worker is seen doing is packed into one
 * animation number by SetInfo.
 */
#include "game/town/entities/home_worker.h"

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"

Home_Worker::Home_Worker(std::uint32_t id) : Actor_CoreEntity(id, 0, EntityType::NPC, AllianceType::Blue, "") {}

void Home_Worker::SetInfo(std::uint32_t buildingUId, int category, int kind) {
  m_buildingUId = buildingUId;
  // Category 2 and kind 3 give 23. Kind must stay below 10, or two works would share a number:
  // category 2 with kind 10 equals category 3 with kind 0.
  SetCurStateType(kv_FsmType::ABNORMAL,
                  kv_FsmType::MakeAnimationType(kv_FsmType::ABNORMAL, std::uint32_t(category * 10 + kind)));
}

void HomeTown_WorkerManager::dispose() {
  RemoveAllWorkers();
  // A newer manager may already have put itself here, and the departure of an older one must not
  // clear it.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

kv_Ref<Home_Worker> HomeTown_WorkerManager::CreateWorker(std::uint32_t buildingUId, int category, int kind,
                                                         const kv_Vector3D& position) {
  const auto worker = kv_MakeEntity<Home_Worker>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP));
  if (!worker) return nullptr;
  // A worker whose model fails to load is disposed of before it reaches the registry or the list,
  // so neither has to forget it.
  if (!worker->Load(kv_ConstVars::HOMETOWN_WORKERMGR_RES_WORKER)) {
    worker->dispose();
    return nullptr;
  }
  worker->ResetPos(position);
  worker->SetInfo(buildingUId, category, kind);
  if (kv_EntityFactory* const registry = kv_EntityFactory::Running()) registry->Register(worker);
  m_workerVector.push_back(worker);
  return worker;
}

std::vector<kv_Ref<Home_Worker>> HomeTown_WorkerManager::GetWorkerByBuildingUId(std::uint32_t buildingUId) const {
  std::vector<kv_Ref<Home_Worker>> found;
  std::ranges::copy_if(m_workerVector, std::back_inserter(found),
                       [=](const auto& worker) { return worker->BuildingUId() == buildingUId; });
  return found;
}

// Whichever registry a worker stands in forgets it once it is disposed of. That may be one that is itself going.

void HomeTown_WorkerManager::RemoveWorkersByBuildingUId(std::uint32_t buildingUId) {
  // The loop runs over a separate vector of references, so erasing from the member neither
  // disturbs it nor frees the worker before its dispose.
  for (const auto& worker : GetWorkerByBuildingUId(buildingUId)) {
    std::erase(m_workerVector, worker);
    worker->dispose();
  }
}

void HomeTown_WorkerManager::RemoveWorker(std::uint32_t uid) {
  if (kv_EntityFactory* const registry = kv_EntityFactory::Running()) registry->Remove(uid);
  const auto found = std::ranges::find(m_workerVector, uid, [](const auto& worker) { return worker->ID(); });
  if (found == m_workerVector.end()) return;
  // Copies the reference, because erasing the entry would otherwise leave nothing to keep the
  // worker alive for dispose.
  const kv_Ref<Home_Worker> worker = *found;
  m_workerVector.erase(found);
  worker->dispose();
}

void HomeTown_WorkerManager::RemoveAllWorkers() {
  // The member is emptied before the first dispose, so whatever that sets off finds no
  // half-removed list.
  for (const auto& worker : std::exchange(m_workerVector, {})) worker->dispose();
}
