/*
 * Runs the player's buttons against the virtual server, so that launches, refusals and cool-downs
 * arrive as its answers. The fixture begins a mission, quiets the other actors and then opens the
 * layer with the player's row. A test changes the skill's data or the actor on the server, presses
 * with `tap`, which lets one frame pass, and calls `settle`, which runs on until the button can be
 * used again and checks it at each frame along the way.
 */
#include <list>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "game/actors/skills/skill_helper.h"
#include "game/actors/skills/skill_manager.h"
#include "game/battle/hud/skill_button.h"
#include "game/battle/hud/skill_layer.h"
#include "game/places/step_core_online.h"
#include "protocol/client_packets.h"
#include "protocol/messages/skill_messages.h"
#include "rules/skills/skill_data_manager.h"
#include "support/changed_row.h"
#include "support/stages/actor_stage.h"
#include "ui/ui_mgr.h"
#include "vserver/actors/user.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/skills/effects/state_effect.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

namespace {

using Button = SkillButtonEx;

// The player's buttons, whose requests the virtual server answers.
struct SkillButtonsInAFight : testing::Test {
  SkillButtonsInAFight() {
    stage.begin("forest_01");
    // Needs the mission's actors, so it comes after `begin`, and before the first long run, in
    // which they would start to fight.
    keepThePeace();
    stage.frameMs = 40;
    stage.scene().SetSceneState(Step_CoreRunning::STATE_PLAYING);
    kv_UIMgr::INST->ckey_active(UIFileCID::Skill);
    layer = kv_UIMgr::INST->ckey_find<SkillUI>(UIFileCID::Skill);
    layer->CreateSkillButtonGroup(&stage.player(), nullptr, true);
    stage.run(400);
  }

  // Else the fellows kill the wolf that the player goes for, or other wolves shove the player off its way.
  void keepThePeace() {
    for (const auto& fellow : qdvs_EntityHelper::Find_ByEntityType(EntityType::FELLOW))
      fellow->asServerActor()->OnDie(fellow->ID(), 0, true, true);
    // The changed rows are kept in a member because they have to hold for the whole test. A
    // std::list builds them in place and does not move them when it grows.
    for (const auto& kind : kv_DataFactory::Monster()) blind.emplace_back(&kind)->m_AI_Info.m_nVisible_Range = 0;
  }

  static int skill(std::string_view key) { return SkillCID::names().value(key); }
  Button& button(std::string_view key) {
    // A std::function, because the lambda has to call itself by name.
    const std::function<Button*(kv_CoreControl&)> find = [&](kv_CoreControl& from) -> Button* {
      if (auto* const one = dynamic_cast<Button*>(&from); one && one->GetSKillCID() == skill(key)) return one;
      for (const auto& child : from.Children())
        if (Button* const found = find(*child)) return found;
      return nullptr;
    };
    if (Button* const found = find(*layer)) return *found;
    stage.fail("no button of " + std::string(key));
  }
  kv_SkillData& record(std::string_view key) { return *stage.player().SkillManager().SkillSlot().GetSkill(skill(key)); }

  // Until it can be tapped again. Meanwhile it neither shines over a skill that cools nor waits for ever.
  void settle(std::string_view key, int limitMs) {
    Button& one = button(key);
    // Each counts one unbroken stretch and falls back to 0 as soon as its condition ends, so
    // several short waits do not add up.
    int litMs = 0, waitingMs = 0;
    const auto isLit = [&] {
      return one.IsInStateRange(Button::E_STATE_ENABLED, Button::E_STATE_CONDITION_READY02, false);
    };
    stage.runUntil(
        [&] {
          const bool waits = one.GetState() == Button::E_STATE_PUSH || one.GetState() == Button::E_STATE_NETWORK_LOCK;
          waitingMs = waits ? waitingMs + stage.frameMs : 0;
          litMs = isLit() && record(key).mRemainCoolTime > 0 ? litMs + stage.frameMs : 0;
          EXPECT_LE(waitingMs, 2200);
          // Two frames, 80 ms at this fixture's rate, are allowed for the button to catch up with
          // its record.
          EXPECT_LE(litMs, 2 * stage.frameMs);
          // Being lit is not enough: a button may be lit while the player still walks towards the
          // target or casts.
          return isLit() && record(key).mRemainCoolTime <= 0 && !stage.player().isCasting();
        },
        limitMs);
    // Reached after the time limit too, so the message tells which of the conditions was not met.
    EXPECT_TRUE(isLit()) << "state " << one.GetState() << ", cools for " << record(key).mRemainCoolTime
                         << " ms, casts: " << stage.player().isCasting()
                         << ", may cast: " << stage.player().SkillManager().Restriction().IsSkill();
  }
  void tap(std::string_view key) {
    stage.tap(Target(button(key), "icon_skill"));
    stage.frame();
  }

  // The nearest that is at least so far away.
  std::uint32_t monsterFrom(double least) {
    // Stays 0 if no monster is farther away than `least`.
    std::uint32_t found = 0;
    double nearest = 1e9;
    kv_EntityFactory::Running()->ForEach_All([&](kv_IEntity& entity) {
      const double distance = (entity.CurPos() - stage.player().CurPos()).length();
      if (entity.EType() == EntityType::MONSTER && distance > least && distance < nearest)
        nearest = distance, found = entity.ID();
      return true;
    });
    return found;
  }
  vs_User& serverPlayer() {
    return dynamic_cast<vs_User&>(*vs_VirtualServer::INST().EntityFactory()->Get(stage.player().ID()));
  }
  // Puts the effect on the server's actor alone, so the client learns of it only through the
  // server.
  void stun() {
    kv_SkillEffectParam param(serverPlayer().GenMainKey());
    param.pStateEffectData =
        vs_VirtualServer::INST().SkillDataManager()->FindStateEffect(StateEffectCID::names().value("dazed"));
    serverPlayer().SkillManager().AddStateEffect(vs_StateEffect::Factory(param, false).get(), stage.player().ID());
  }

  ActorStage stage;
  std::list<ChangedRow<kv_MonsterExInfoType>> blind;
  SkillUI* layer = nullptr;
};

TEST_F(SkillButtonsInAFight, AreNeverStuckAndNeverShineTooEarly) {
  Net_Player& player = stage.player();
  ChangedRow wall(kv_DataFactory::Skill().Get(skill("shield_wall")));
  Button& one = button("shield_wall");
  // An ordinary cool-down, none at all, and one of 100 ms, which lasts only two and a half frames.
  for (const int coolDownMs : {1500, 0, 100}) {
    SCOPED_TRACE(coolDownMs);
    wall->m_nCoolDown_Time = coolDownMs;
    tap("shield_wall");
    EXPECT_TRUE(stage.runUntil([&] { return one.GetState() == Button::E_STATE_LAUNCH; }, 1000));
    settle("shield_wall", 4000);
  }
  {
    SCOPED_TRACE("stunned while it casts");
    // Long enough that the stun, 400 ms after the tap, falls in the middle of the cast.
    wall->m_nCasting_Time = 2000;
    wall->m_nCoolDown_Time = 0;
    tap("shield_wall");
    stage.run(400);
    stun();
    stage.run(200);
    // The stun still holds at this point, so the button has to have left its launch state without
    // being lit.
    EXPECT_EQ(one.GetState(), Button::E_STATE_DISABLED);
    settle("shield_wall", 8000);
  }
  {
    SCOPED_TRACE("shoved while it casts");
    tap("shield_wall");
    stage.run(400);
    serverPlayer().SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(), 100);
    // The limit is shorter than what remains of the 2000 ms cast, so this passes only if the shove
    // breaks the cast off. The cool-down is still 0 from the block before.
    settle("shield_wall", 1000);
    wall->m_nCasting_Time = 0;
  }
  // Far enough away that the player has to walk there before cleave can hit.
  const std::uint32_t wolf = monsterFrom(700);
  player.SetLockOnTarget(wolf);
  std::uint32_t asked = 12345;  // there is no such target
  {
    SCOPED_TRACE("refused");
    // Replaces the target in each outgoing request. `asked` is captured by reference, so setting
    // it to the wolf later changes the requests without a new handler.
    kv_DefClientPacket::INST().onSend<CPacket_SKILL_BEGIN_REQ>(
        [&](CPacket_SKILL_BEGIN_REQ& cast) { return cast.m_LockOnTargetUID = asked, true; });
    tap("cleave");
    settle("cleave", 1000);
    asked = wolf;
  }
  {
    SCOPED_TRACE("chased");
    tap("cleave");
    // Longer than a button waits for an answer. It must be lit again while the player is still on
    // the way, and start to cool when the launch comes at last.
    stage.run(2200);
    EXPECT_EQ(button("cleave").GetState(), Button::E_STATE_ENABLED) << "it no longer waits";
    EXPECT_TRUE(stage.runUntil([&] { return button("cleave").GetState() == Button::E_STATE_COOLING; }, 8000));
    EXPECT_GT(record("cleave").mRemainCoolTime, 1000);
  }
  stage.picture("a fight");
}

TEST_F(SkillButtonsInAFight, TheDragonWaitsForASkillFromItsRequestOn) {
  ChangedRow wall(kv_DataFactory::Skill().Get(skill("shield_wall")));
  // Gives the cast a length, so that there is something for the dragon to wait for.
  wall->m_nCasting_Time = 600;
  // Fills the LP on the server. The run that follows lets the client hear of it before the button
  // is clicked.
  serverPlayer().RestoreLP(stage.player().ID(), 100'000, 0, 0, 0, 0, 0);
  kv_UIMgr::INST->ckey_active(UIFileCID::MissionLPBar);
  stage.run(400);
  kv_SkillHelper::LaunchUserSkill(skill("shield_wall"), stage.player().ID());
  kv_CoreControl& dragon = *kv_UIMgr::INST->ckey_find(UIFileCID::MissionLPBar)->FindCustomId("btn_transform");
  // The request is out, but its answer has not come, so the player is not casting yet. The click
  // must neither be refused nor overtake the skill: first the cast is seen, then the
  // transformation.
  dragon.dispatchEventNow(kv_EventType_UIEvent::CLICK);  // no frame has passed
  EXPECT_TRUE(stage.runUntil([&] { return stage.player().isCasting(); }, 400));
  EXPECT_TRUE(stage.runUntil([&] { return stage.player().IsTransformed(); }, 4000));
  EXPECT_FALSE(stage.sees("Finish your skill first."));
}

}  // namespace
