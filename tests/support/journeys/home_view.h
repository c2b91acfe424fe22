#pragma once

#include "engine/core_engine.h"
#include "game/actors/players/home_player.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "game/town/step_hometown.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "support/robot/robot.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

// The running home town, and where its things are on the screen.
namespace HomeView {

inline Step_Hometown& town() { return dynamic_cast<Step_Hometown&>(*kv_RunningScene()); }
inline Home_Player& player() { return dynamic_cast<Home_Player&>(*town().Player()); }
inline bool isStanding() { return player().GetCurStateType() == kv_FsmType::IDLE; }

inline kv_Point onScreen(const kv_Vector3D& onMap, double above = 0) {
  const kv_Point point = *town().World()->ConvLogicToScreen(onMap);
  return qd_PointHelper::ScaleTo({point.x, point.y - above}, town().SceneScale(), town().SceneScale());
}

inline Home_Npc* npc(std::string_view name) { return Step_Hometown::Find_HomeNpcFromCID(NPCCID::names().value(name)); }

// What is being placed or moved, once its model has come.
inline Home_CoreEntity* preview() {
  const auto found = kv_EntityFactory::Running()->Find_All([](kv_CoreEntity& entity) {
    const auto* const owned = dynamic_cast<Home_CoreEntity*>(&entity);
    return owned && owned->mode() == Home_CoreEntity::CREATE && owned->IsModelReady();
  });
  return found.empty() ? nullptr : dynamic_cast<Home_CoreEntity*>(found.front().get());
}
inline void dragPreview(Robot& robot, const kv_Vector3D& to, double grabbedAbove = 10) {
  robot.dragAt(onScreen(preview()->CurPos(), grabbedAbove), onScreen(to));
  robot.wait(100);
}
inline bool isRed(const kv_CoreEntity& entity) {  // and no outline covers that
  return entity.LocalColor().MG() == 0 && kv_EntityFactory::Running()->GetMouseOver() != &entity;
}

// By the name of its level, which is how the records have it.
inline Home_Building* building(std::string_view level) {
  const auto* const record = kv_UserDB::HometownModel().GetBuildingData(BuildingLevelCID::names().value(level));
  return record ? dynamic_cast<Home_Building*>(
                      kv_EntityFactory::GetInRunning(Home_Building::GetUIDByPropUID(record->m_PropUID)))
                : nullptr;
}

}  // namespace HomeView
