#pragma once

#include "engine/core_engine.h"

// A place on the engine root's stack.
struct kv_CoreEngine::Layer final : kv_IBase {
  enum State { ENTERING, RUNNING, LEAVING };

  Layer(kv_Ref<kv_IScene> scene, State state) : scene(std::move(scene)), state(state) {}

  bool isRunning() const { return state == RUNNING; }
  bool isUpdated() const { return isRunning() && updates != 0; }
  void update(double elapsed) {
    if (!isRunning()) return;
    if (updates++ == 0) scene->OnBeforeRunning();
    if (isRunning()) scene->Update(elapsed);
  }

  const kv_Ref<kv_IScene> scene;
  State state;
  int updates = 0;
};

// The layers of one moment from the top down, so that each has its turn once while they enter and leave. One that has
// left is no longer running. The list is lent by the engine, so that no frame allocates.
class kv_CoreEngine::Walk {
 public:
  explicit Walk(kv_CoreEngine& engine) : m_engine(engine), m_layers(std::move(engine.m_walking)) {
    m_layers.assign(engine.m_layers.rbegin(), engine.m_layers.rend());
  }
  ~Walk() {
    m_layers.clear();
    m_engine.m_walking = std::move(m_layers);
  }
  Walk(const Walk&) = delete;
  Walk& operator=(const Walk&) = delete;

  auto begin() const { return m_layers.begin(); }
  auto end() const { return m_layers.end(); }

 private:
  kv_CoreEngine& m_engine;
  Layers m_layers;
};
