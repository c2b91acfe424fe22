#pragma once

#include "resource/resource.h"

// What the factory and its resources have to do with each other, and nobody else.
struct kv_ResourceLoading {
  // To the factory.
  static void reported(kv_Resource_Core& core, int code);
  static void unused(kv_Resource_Core& core);

  // From the factory.
  static bool decode(kv_Resource_Core& core, const kv_Content& content) { return core.Deserialize(content); }
  static void complete(kv_Resource_Core& core, int code) { core.OnComplete(code); }
  static kv_ResourceLoad*& load(kv_Resource_Core& core) { return core.m_load; }
  static void setHandle(kv_Resource_Core& core, std::uint32_t handle) { core.m_handle = handle; }
  static std::uint32_t handle(const kv_Resource_Core& core) { return core.m_handle; }
  static bool& owned(kv_Resource_Inst& instance) { return instance.m_owned; }
};
