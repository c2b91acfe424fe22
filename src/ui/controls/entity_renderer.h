#pragma once

#include <functional>
#include <vector>

#include "ui/core/control.h"
#include "world/entities/ui_entity.h"

// Shows an entity that stands on no map, over its own children. The foot is at the top left corner of the box; size and
// tint come from the control's matrix and colour.
class kv_UIEntityRenderer : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::UI_ENTITY;
  enum : int { E_STATE_STOP, E_STATE_PLAYING };

  void dispose() override;

  // One that it owns is disposed when it is replaced, and with the control. Whoever keeps one disposes of it.
  void SetTargetEntity(bool own, kv_Ref<IUIEntity> entity);
  // Owns and plays what `make` gives. While a page redraws, a figure that has that look already just goes on.
  using Look = std::vector<std::int64_t>;  // whatever it is made of
  void show(Look look, const std::function<kv_Ref<IUIEntity>()>& make);
  IUIEntity* GetTargetEntity() const { return m_entity.get(); }
  void SetUpdateState(int state) { m_updateState = state; }  // unless it plays, it is drawn as it stands

  void Update(double elapsed) override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  kv_Ref<IUIEntity> m_entity;
  Look m_look;
  bool m_ownsEntity = false;
  int m_updateState = E_STATE_PLAYING;
};
