/*
 * Replaces the engine's singleton start-up with a context registry and a resource factory given
 * empty arguments, and disposes of both again.
 */
#pragma once

#include "engine/core_engine.h"
#include "render/context3d_manager.h"
#include "render/renderer2d.h"
#include "resource/resource_factory.h"

// An engine root with the singletons that it cannot do without.
class StartedEngine : public kv_CoreEngine {
 protected:
  void _initialize_singleton(const kv_Call<>& loaded) override {
    m_registry = kv_Make<kv_Context3DManager>(Context3DProxy());
    kv_ResourceFactory::init({}, {});
    // Nothing above is waited for, so completion is reported within the call.
    loaded();
  }
  void _dispose_singleton() override {
    if (m_registry) m_registry->dispose();
    kv_ResourceFactory::disposeAll();
  }

 private:
  kv_Ref<kv_Context3DManager> m_registry;
};
