#pragma once

#include "model/material.h"

// What so many screens and characters draw that it is loaded at the start and stays until the end, also when the scene
// changes. A getter gives null when there is no such file; nobody disposes of what it gives.
class qd_SharedResource final : public kv_IBase {
 public:
  static inline qd_SharedResource* INST = nullptr;

  qd_SharedResource();  // also gives the render helper its number font and the pattern
  void dispose() override;

  kv_Resource_Material* UICommonMaterial() const { return m_uiCommon.get(); }
  kv_Resource_Material* CommonShadow() const { return m_commonShadow.get(); }  // cell 0
  kv_Resource_Material* UserShadow() const { return m_userShadow.get(); }      // cell 0, of player characters
  kv_Resource_Material* NumberMaterial() const { return m_number.get(); }
  kv_Resource_Texture* PatternBG() const { return m_pattern.get(); }

 private:
  kv_Ref<kv_Resource_Material> m_uiCommon, m_commonShadow, m_userShadow, m_number;
  kv_Ref<kv_Resource_Texture> m_pattern;
};
