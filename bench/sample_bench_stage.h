/*
 * Extends the stage for UI benchmarks by the sample's data, so that documents and pictures can be
 * loaded through the resource factory; whoever has asked for resources calls awaitResources before
 * measuring.
 */
#pragma once

#include "forged_sample.h"
#include "model/shared_resource.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "tables/game_data.h"
#include "ui_bench_stage.h"
#include "world/resource_kinds.h"

// The UI manager with the sample's tables, documents and pictures.
struct SampleBenchStage : UiBenchStage {
  SampleBenchStage() {
    // The user database and the shared resource below exist by now, as members are initialised
    // before this body runs.
    if (!loadGameData(forgedSample())) throw std::runtime_error("the sample's tables cannot be loaded");
    kv_DOMAIN::SetFolders(forgedSample() + "/", "");
    kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
  }

  void awaitResources() {
    turnsUntil([] { return kv_ResourceFactory::IsEmpty(); });
  }

  kv_Ref<kv_UserDB> player = kv_Make<kv_UserDB>();
  kv_Ref<qd_SharedResource> shared = kv_Make<qd_SharedResource>();
};
