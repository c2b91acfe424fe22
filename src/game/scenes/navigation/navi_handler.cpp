#include "game/scenes/navigation/navi_handler.h"

#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"

NaviHandler& NaviHandler::INSTANCE() {
  static const auto& handler = *new kv_Ref(kv_Make<NaviHandler>());
  return *handler;
}

NaviHandler::NaviHandler()
    : m_StepBuilding(kv_Make<Step_HomeTown_Building>()), m_StepDeco(kv_Make<Step_HomeTown_Deco>()) {}
NaviHandler::~NaviHandler() = default;

void NaviHandler::OnUI_Root(bool) {}
