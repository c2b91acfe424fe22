#pragma once

#include "base/events/event_helper.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "measure.h"
#include "platform/files.h"
#include "platform/input/input.h"
#include "resource/atlas_factory.h"
#include "support/stages/offscreen.h"
#include "support/stages/started_engine.h"
#include "ui/ui_mgr.h"

// The UI manager on a real engine, with a content folder for the documents that a benchmark writes.
struct UiBenchStage {
  static constexpr int WIDTH = 1136, HEIGHT = 640;

  UiBenchStage() {
    kv_DOMAIN::SetFolders(folder.path() + "/", "");
    stage->addChild(engine);
    engine->Initialize({0, 0, WIDTH, HEIGHT}, {1, 1});
    turnsUntil([&] { return engine->initialized(); });
    engine->InputDevice()->Start();
    ui->Initialize();
    engine->Enter(ui, true);
    atlases = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
  }
  ~UiBenchStage() { ui->dispose(), atlases->dispose(), engine->dispose(); }

  void save(const std::string& path, const std::string& content) const {
    platform::writeFile(folder.path() + "/" + path, content);
  }

  // Up to the renderer's batches; what follows is the graphics driver's work.
  void frame() const {
    engine->Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_UPDATE);
    engine->Renderer()->ClearScreen();
    ui->Render(*engine->Renderer());
  }

  FreshFolder folder;
  kv_Ref<platform::Stage> stage =
      kv_Make<platform::Stage>(WIDTH, HEIGHT, kv_Make<platform::GpuLayer>(offscreenWindow(WIDTH, HEIGHT)));
  platform::Input input{stage};
  kv_Ref<StartedEngine> engine = kv_Make<StartedEngine>();
  kv_Ref<kv_AtlasFactory> atlases;
  kv_Ref<kv_UIMgr> ui = kv_Make<kv_UIMgr>();
};
