#pragma once

#include "resource/atlas_factory.h"
#include "resource/icon_factory.h"

// The sample's content, forged into a folder that is gone at the end, and the factories that load them.
class Content {
 public:
  explicit Content(kv_AtlasConfig atlases);
  ~Content();
  Content(const Content&) = delete;
  Content& operator=(const Content&) = delete;

  static kv_AtlasConfig sampleAtlases();
  void waitForAll();   // until everything that was asked for has loaded
  void changeScene();  // takes away what no one may keep

  // How much there was then: cores, instances, textures and their memory.
  void drawReport(kv_IRenderer& renderer, double x, double y);

 private:
  void report();

  kv_Ref<kv_AtlasFactory> m_atlases;
  kv_Ref<kv_IconFactory> m_icons = kv_Make<kv_IconFactory>();
  int m_report = 0;
};
