#pragma once

#include <vector>

#include "base/time/time_helper.h"
#include "ui/controls/image_material.h"
#include "ui/screens/layer_ui.h"

class kv_CoreEntity;

// The radar: which way the player faces, and where the nearest enemies are that are out of reach. It runs inside
// BattleMinimap, and its markers move in steps.
class BattleMiniMap_UI final : public kv_CoreLayerUI {
 public:
  BattleMiniMap_UI();
  void Update(double elapsed) override;

 private:
  struct Marker {
    kv_Ref<kv_CoreControl> group;
    kv_Ref<kv_ImageMaterial> picture;
  };
  struct Enemy {
    kv_Point offset;  // from the player
    double distance;
  };

  void InitializedCall() override;
  void turn(const kv_Vector3D& direction);
  void findEnemies(const kv_CoreEntity& player);
  void showEnemies();

  kv_Ref<kv_CoreControl> m_facing;
  std::vector<Marker> m_markers;
  std::vector<Enemy> m_enemies;
  kv_Cycle m_scans;
};

// The frame at the lower edge, with the button that folds the radar away.
class BattleMinimap final : public kv_CoreLayerUI {
 public:
  BattleMinimap();
  void dispose() override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void toggle();
  void showState();

  kv_Ref<kv_CoreControl> m_radarGroup;
  kv_Weak<kv_CoreLayerUI> m_radar;
};
