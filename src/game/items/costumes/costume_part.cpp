/*
 * Shows and hides a part's group and calls the derived class around it: fill() runs after the
 * group is shown, forget() before it is hidden.
 */
#include "game/items/costumes/costume_part.h"

#include "game/items/costumes/costume_screen.h"
#include "game/scenes/panel.h"

using qd_UIDataSettingHelper::SetEnableUI;

void CostumePart::Initialize() {
  bindControls();
  SetEnableUI(&m_screen.FindCustomId_Safety(m_group), false);
}

void CostumePart::OnActive() {
  SetEnableUI(&m_screen.FindCustomId_Safety(m_group), true);
  fill();
}

void CostumePart::refresh() {
  if (m_screen.FindCustomId_Safety(m_group).visible()) fill();
}

void CostumePart::OnDeActive() {
  forget();
  SetEnableUI(&m_screen.FindCustomId_Safety(m_group), false);
}
