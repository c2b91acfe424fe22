/*
 * Times whole client frames in a mission crowded with fighters. The robot starts the mission,
 * monsters fill it up to a fixed number of actors, and the hero is set to fight by itself. One
 * frame function serves both the long run-up and the measuring, so the fight simply goes on
 * between them. The counters taken at the end tell how busy the last frame was, which shows
 * whether two results can be compared.
 */
#include "data/constants/const_vars.h"
#include "data/tables/characters/monster_tables.h"
#include "engine/vars.h"
#include "game/battle/actors/skill_records.h"
#include "game/battle/display/damage_entity.h"
#include "game/battle/skills/skill_helper.h"
#include "game/battle/skills/skill_manager.h"
#include "measure.h"
#include "platform/gpu_switch.h"
#include "render/renderer2d.h"
#include "support/mission_robot.h"
#include "vserver/actors/monster.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

// A frame of the whole client in the thick of a fight, with the HUD open and buttons cooling. Mesa's null driver takes
// every call and draws nothing.

namespace {

// ACTORS includes those that the mission brings along, not only the added monsters.
constexpr int ACTORS = 60, FRAME_MS = 16;

void addMonsters(int count) {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  const kv_Vector3D start = MissionRobot::player().CurPos();
  // Kinds change every two monsters and alliances every one, so both sides get both kinds: 0 and 1
  // are wolves, 2 and 3 bog sprites.
  const int kinds[] = {MonsterCID::names().value("wolf"), MonsterCID::names().value("bog_sprite")};
  for (int i = 0; i < count; ++i) {  // two bands that face each other; the hero's is friendly
    const int alliance = i % 2 ? AllianceType::Red : AllianceType::Blue;
    // Ten to a row, 50 apart: monster 13 stands at x + 60 + 3 * 50 = x + 210 and y - 120 + 50 = y
    // - 70 from the hero.
    const int x = int(start.x) + 60 + i % 10 * 50, y = int(start.y) - 120 + i / 10 * 50;
    server.EntityFactory()->Register(qdvs_EntityHelper::CreateMonster(0, kinds[i / 2 % 2], 8, alliance, 0,
                                                                      MonsterSpawnGradeType::Normal, x, y, 1, 0, 0),
                                     true);
  }
}

void SixtyFighters(benchmark::State& state) {
  // Must come before the robot, whose client brings up the graphics. The last argument of 0 keeps
  // a value that is already set outside.
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  MissionRobot robot;
  robot.server.account("veteran").m_vecClearedMission.push_back(
      {.m_ncid = kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_CLEAR_MISSION_CID});  // for its gauge
  robot.begin("bog_01");
  int present = 0;
  vs_VirtualServer::INST().EntityFactory()->forEachActor([&](vs_ActorEntity&) { ++present; });
  // Adds nothing if the mission already holds that many, as the loop does not run for a negative
  // count.
  addMonsters(ACTORS - present);
  kv_Vars::AutoBattleMode = 2;
  MissionRobot::player().ActivateBattleController(true);

  const platform::WindowDrawing drawing(true);
  const int skills[] = {SkillCID::names().value("cleave"), SkillCID::names().value("shield_wall")};
  auto frame = [&, frames = 0]() mutable {
    // Every 60 frames, or 960 ms of game time, one of the two skills is launched in turn: frame 60
    // gives shield_wall, frame 120 cleave.
    if (++frames % 60 == 0) kv_SkillHelper::LaunchUserSkill(skills[frames / 60 % 2], MissionRobot::player().ID());
    // Repeated before each step, so actors that joined since the last frame cannot die either and
    // the crowd does not thin out.
    vs_VirtualServer::INST().EntityFactory()->forEachActor([](vs_ActorEntity& actor) { actor.SetUndying(true); });
    robot.rig().step(FRAME_MS);
  };
  // 48 seconds of game time, with 50 launches of skills, pass before anything is measured.
  for (int i = 0; i < 3000; ++i) frame();
  measure(state, frame);

  int inView = 0, numbers = 0, cooling = 0;
  kv_EntityFactory::Running()->ForEach_Viewport([&](kv_IEntity& entity) {
    inView += dynamic_cast<Net_CoreEntity*>(&entity) != nullptr;
    numbers += dynamic_cast<DamageEntity*>(&entity) != nullptr;
    return true;
  });
  for (const int key : skills) {
    // May be null when the skill is not in a slot, which then counts as not cooling.
    const auto* const skill = MissionRobot::player().SkillManager().SkillSlot().GetSkill(key);
    cooling += skill && skill->mRemainCoolTime > 0;
  }
  state.counters["inView"] = inView;
  state.counters["numbers"] = numbers;
  state.counters["cooling"] = cooling;
  // Adds up one for each open panel, so a value under 7 means that part of the HUD was missing.
  state.counters["hud"] = robot.isOpen(UIFileCID::Skill) + robot.isOpen(UIFileCID::BattleMinimap) +
                          robot.isOpen(UIFileCID::MissionTimer) + robot.isOpen(UIFileCID::SkillConnect) +
                          robot.isOpen(UIFileCID::MissionTargetingGuage) + robot.isOpen(UIFileCID::MissionDoingInfo) +
                          robot.isOpen(UIFileCID::MissionLPBar);
  state.counters["drawCalls"] = robot.client().Renderer()->DrawingCall();
}
// The fixed number of iterations keeps the length of the measured fight from depending on the
// machine's speed.
BENCHMARK(SixtyFighters)->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
