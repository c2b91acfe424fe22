#include "game/actors/marks/mission_target_indicator.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "render/render_stacks.h"
#include "ui/controls/image_material.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"

MissionTargetIndicator::MissionTargetIndicator() {
  if (kv_UIMgr::INST)
    m_screen = kv_UIMgr::INST->CreateUI_Immediately(kv_ConstVars::MONSTER_UI_INDICATOR, nullptr, UILayerGroup::NORMAL);
  if (m_screen) m_screen->bindOptional("img_gage", m_gauge);
}

MissionTargetIndicator::~MissionTargetIndicator() {
  if (m_screen && !m_screen->IsGone() && kv_UIMgr::INST) kv_UIMgr::INST->Destroy(m_screen.get());
}

void MissionTargetIndicator::setGauge(double ratio) {
  if (!m_gauge) return;
  if (ratio > 0) m_gauge->SetUVOffsetRate(0, 0, std::min(ratio, 1.0), 1);
  else m_gauge->SetVisible_NoAnim(false);
}

void MissionTargetIndicator::hide() {
  if (m_screen) m_screen->SetVisible_NoAnim(false);
}

// The screen has aligned itself in the view, which is taken back. At the upper border it stays in sight, below the
// gauge of the player's target.
void MissionTargetIndicator::render(kv_IRenderer& renderer, kv_Point above) const {
  constexpr double HIGHEST = 88;
  if (!m_screen) return;
  const kv_Point corner = m_screen->localpos();
  const double top = std::max(above.y - m_screen->height(), HIGHEST);
  const kv_PushedOrigin origin(above.x - m_screen->width() / 2 - corner.x, top - corner.y);
  const kv_UIArgs args;
  m_screen->Render(renderer, &args);
}
