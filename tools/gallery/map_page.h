#pragma once

#include "gallery/scene_page.h"

// Brookhollow with its town hall and the mayor, and the wood with its portals.
class MapPage final : public ScenePage {
 public:
  MapPage();
  void dispose() override;
  void open() override;
  void key(int code) override;

 private:
  double farthestZoom() const;
};
