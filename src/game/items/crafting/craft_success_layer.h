#pragma once

#include "ui/screens/layer_ui.h"

class kv_FsmEntity;
struct kv_BuildingLevelInfoType;

// The small window in which a building makes something, with a dot for each second. Step_CraftSucessEffect updates and
// draws it over the darkened screen, and fades it when the time is up.
class LayerCraftSucessUI : public kv_CoreLayerUI {
 public:
  // All of the show. Nothing follows when the place is left before it has ended. One that runs gets the new end.
  static void play(const kv_BuildingLevelInfoType& building, kv_Call<> ended);

  void dispose() override;  // of the building too
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

  void SetInitData();
  void setHomebuilding(kv_Ref<kv_FsmEntity> building);  // once the window stands in its place
  double Opacity() const { return m_opacity; }
  void setOpacity(double opacity);

 private:
  void showProgress(double elapsed);

  kv_Ref<kv_FsmEntity> m_building;
  kv_Point m_buildingPos;
  double m_opacity = 1, m_seconds = 0;
};
