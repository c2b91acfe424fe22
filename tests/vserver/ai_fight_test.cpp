// What brains make of a fight: aggro, orders, fellows and the mission's driver.

#include "ai_script.h"
#include "data/tables/characters/class_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/changed_row.h"
#include "vserver/ai/dummy_mission_ai.h"
#include "vserver/ai/fellow_ai.h"

namespace {

using namespace vs_AIReturnCode;

// The lookups in here are made anew on each call, so they still hold after begin() has built
// another arena. fellow() does not check its index, which must lie within the party given to
// begin().
struct AiFight : AiScript {
  void begin(std::initializer_list<std::string_view> fellows = {}) { stage.beginArena(stage.party(1, fellows)); }
  static vs_Fellow& fellow(std::size_t index = 0) { return *BattleStage::player().fellows()[index]; }
  static double distance(const vs_ActorEntity& actor, const kv_Vector3D& place) {
    return qd_Vector3DHelper::Dist2D(actor.CurPos(), place);
  }
  static bool isHurt(const vs_ActorEntity& actor) {
    return actor.Stats().GetInt(kv_EStatsBasic::HP) < actor.Stats().GetInt(kv_EStatsBasic::MAXHP);
  }
  // The HP goes into the shared wolf row before the monster is added, so wolves added later in the
  // same test last as long.
  vs_Monster& dummy(int x, int y = 500) {  // it only stands, and lasts
    wolfRow.m_Basic_Combat.m_nBasic_HP = 100'000;
    return stage.addMonster("wolf", x, y);
  }
};

TEST_F(AiFight, AWolfOfTheSampleGoesForWhomItSees) {
  // The AiScript constructor has cleared the group of the wolf's row, so it must be put back
  // before the wolves are added.
  wolfRow.m_AI_Info.m_cidAIEventGroupID = idOf<AIEventGroupCID>("beast");
  begin();
  // The player stands at x = 500, so the two are 600 and 601 away, just on either side of the
  // limit of a wolf's sight.
  auto &near = stage.addMonster("wolf", 1100, 500), &far = stage.addMonster("wolf", 1101, 500);
  EXPECT_TRUE(stage.runUntil([&] { return isHurt(stage.player()); }, 10'000));
  EXPECT_EQ(near.GetLockOnTarget(), BattleStage::PLAYER);
  EXPECT_EQ(far.GetLockOnTarget(), 0u);
}

TEST_F(AiFight, AnIdleMonsterTurnsOnItsWorstAttackerAndThenOnTheNext) {
  begin();
  auto& wolf = dummy(1900);
  std::vector<vs_Monster*> attackers;
  vs_Aggro& aggro = wolf.BrainAI()->Aggro();
  // The loop runs to MAX_ATTACKERS inclusive, one attacker more than the limit. Attacker i enters
  // with 10 + i, so the first has the least and the last the most.
  for (int i = 0; i <= vs_Aggro::MAX_ATTACKERS; ++i) {
    attackers.push_back(&stage.addMonster("wolf", 100, 100 + 50 * i, 1, AllianceType::Blue));
    aggro.add(attackers.back()->ID(), 10 + i);
  }
  // This second entry must lift attackers[2] above the last one, who has 10 + MAX_ATTACKERS.
  aggro.add(attackers[2]->ID(), 20);
  // The wolf's own entry is by far the highest, yet it must not become its own target.
  aggro.add(wolf.ID(), 1000);  // a poison's tick
  stage.run(120);
  EXPECT_EQ(wolf.GetLockOnTarget(), attackers[2]->ID());

  attackers[2]->OnDie(0, 0, true, true);
  stage.run(120);
  // The last attacker came in when the list was already full, so this also shows that a newcomer
  // with more aggro is kept.
  EXPECT_EQ(wolf.GetLockOnTarget(), attackers.back()->ID());

  // With INT_MAX as its wait the reflex would not run out in this test, so only the death can have
  // removed it.
  wolf.BrainAI()->OnReflex(kv_Make<vs_Reflex_RequestMoving>(INT_MAX, kv_Vector3D{100, 100}));
  wolf.OnDie(0, 0, true, true);
  EXPECT_EQ(wolf.GetLockOnTarget(), 0u);
  EXPECT_FALSE(wolf.BrainAI()->IsInReflex<vs_IReflex>());
  wolf.Resurrection(true);
  stage.run(500);
  // The other attackers are still there. A target here would mean that aggro had survived the
  // death.
  EXPECT_EQ(wolf.GetLockOnTarget(), 0u);
}

TEST_F(AiFight, AMonsterWalksToItsRallyPointUnlessItIsAttacked) {
  begin();
  // Each wolf has its own lane in y, so they do not get in each other's way.
  auto &walker = dummy(1900), &attacked = dummy(1900, 900), &lost = dummy(1900, 100);
  walker.setRallyPoint(kv_Vector3D{1500, 500});
  attacked.setRallyPoint(kv_Vector3D{100, 900});
  // x = -500 lies outside the arena. The test expects such a point to be given up, not walked to
  // forever.
  lost.setRallyPoint(kv_Vector3D{-500, 100});
  // All three get half a second to set out, so the attack meets a wolf that is already under way.
  stage.run(500);
  attacked.BrainAI()->Aggro().add(BattleStage::PLAYER, 1);
  stage.run(120);
  EXPECT_EQ(attacked.GetLockOnTarget(), BattleStage::PLAYER);
  EXPECT_FALSE(lost.rallyPoint());
  EXPECT_TRUE(stage.runUntil([&] { return distance(walker, {1500, 500}) == 0; }, 5000));
}

TEST_F(AiFight, MonstersThatWaitDoNotStandInsideEachOther) {
  begin();
  std::vector<vs_Monster*> pack;
  // Even numbers stand at 1300, 1302 and so on to 1310, odd ones all on the same spot at 1800. The
  // latter are then sent into the former, so both a stack and a crowd have to spread out.
  for (int i = 0; i < 12; ++i) pack.push_back(&dummy(i % 2 ? 1800 : 1300 + i));
  for (vs_Monster* const wolf : pack)
    if (wolf->CurPos().x == 1800) wolf->setRallyPoint(kv_Vector3D{1300, 500});
  // Compares each pair by address, so that a wolf's distance of 0 to itself does not count.
  const auto nearest = [&] {
    double least = 1e9;
    for (const vs_Monster* const one : pack)
      for (const vs_Monster* const other : pack)
        if (one != other) least = std::min(least, distance(*one, other->CurPos()));
    return least;
  };
  stage.run(5000);
  // Two circles of AvoidRadius just touch when their centres are two radii apart.
  EXPECT_GE(nearest(), 2 * pack[0]->AvoidRadius());
  // Drops the moves of the spreading, so that only those of the last second are counted.
  stage.forget();
  stage.run(1000);
  EXPECT_TRUE(stage.heard<CPacket_MOVE_NOTIFY>().empty()) << "then they stand still";
}

TEST_F(AiFight, AnOrderedWalkIsTakenUpAgainUntilArrival) {
  begin();
  auto& wolf = scriptedWolf({{combat({CombatProcessType::Move, 0}), EventCategoryType::Idle}});
  stage.run(1000);
  // Breaks off the walk from outside without touching the reflex, which has to start it again on
  // the next step.
  wolf.ChangeFSM(StateType::IDLE);
  stage.step();
  EXPECT_TRUE(wolf.BrainAI()->IsInReflex<vs_Reflex_RequestMoving>());
  EXPECT_TRUE(stage.runUntil([&] { return distance(wolf, {500, 500}) == 0; }, 8000));
  stage.run(500);
  // The reflex must end with the arrival, or the wolf would be kept from anything else.
  EXPECT_FALSE(wolf.BrainAI()->IsInReflex<vs_Reflex_RequestMoving>());
}

TEST_F(AiFight, ASkillWaitsForTheCastOnlyIfItMay) {
  begin();
  auto& dragon = stage.addMonster("thirsty_dragon", 750, 500);
  // Takes away the dragon's own script, so that the skills begun are those ordered here.
  dragon.BrainAI()->ChangeSelfAI(0);
  dragon.Think();
  const int breath = idOf<SkillCID>("dragon_breath"), ring = idOf<SkillCID>("frost_ring");
  const auto order = [&](int waitMs, int skill) {
    return dragon.BrainAI()->OnReflex(
        kv_Make<vs_Reflex_RequestSkill>(waitMs, skill, BattleStage::PLAYER, nullptr, true, false));
  };
  // Nothing is being cast yet, so the breath starts at once. The ring then meets a running cast:
  // with a wait of 0 it is refused, with INT_MAX it is kept for later.
  EXPECT_EQ(order(0, breath), DONE);
  EXPECT_EQ(order(0, ring), NOT_DONE);
  EXPECT_EQ(order(INT_MAX, ring), WAITING);
  // The target has to outlive the breath, or the waiting ring would have nobody to hit.
  stage.player().SetUndying(true);
  stage.run(6000);
  std::vector<int> begun;
  for (const auto& notice : stage.heard<CPacket_SKILL_BEGIN_NOTIFY>()) begun.push_back(notice.m_SkillCID);
  // Exactly one ring shows that the refused order left nothing behind.
  EXPECT_EQ(begun, (std::vector{breath, ring}));
}

TEST_F(AiFight, FellowsFollowInFormation) {
  begin({"bram", "odile", "tamsin"});
  std::vector<kv_Vector3D> places;
  // The player goes from x = 500 to 1100, so a fellow that keeps its place in the formation ends
  // up 600 further on as well.
  for (std::size_t i = 0; i < 3; ++i) places.push_back({fellow(i).CurPos().x + 600, fellow(i).CurPos().y});
  stage.player().OnMove({1100, 500});
  stage.run(6000);
  for (std::size_t i = 0; i < 3; ++i) EXPECT_LT(distance(fellow(i), places[i]), 2) << i;
}

TEST_F(AiFight, OnlyAPartyOrderTakesAFellowFromItsTarget) {
  begin({"bram"});
  auto &first = dummy(750), &second = dummy(900, 800);
  ASSERT_TRUE(stage.runUntil([&] { return isHurt(first); }, 5000));
  stage.player().OnMove({400, 500});
  // This is the player's own attack, which must not draw the fellow away, just as the walk before
  // it must not. OnAttackForReader() below is the order to the party.
  stage.player().OnAttack(second.ID());
  stage.run(3000);
  EXPECT_EQ(fellow().GetLockOnTarget(), first.ID());

  stage.player().OnAttackForReader(second.ID());
  stage.run(3000);
  EXPECT_EQ(fellow().GetLockOnTarget(), second.ID());

  ASSERT_TRUE(stage.runUntil([&] { return fellow().IsInState(StateType::ATTACK); }, 5000));
  stage.player().OnMoveForReader({300, 300});
  // The brain thinks between the order and the change of state, while the fellow is still in
  // ATTACK. The order must survive that.
  fellow().Think();  // before its state has changed
  EXPECT_TRUE(stage.runUntil([&] { return distance(fellow(), {300, 300}) < 200; }, 6000));
}

TEST_F(AiFight, AFellowUsesOnlyWhatItsRankHasTaughtIt) {
  begin({"bram"});
  ChangedRow itsClass(fellow().ClassInfo());
  auto& first = itsClass->m_vecClass_Active_Skill_Info.front();
  first.m_AI_CanUse = true;
  EXPECT_EQ(fellow().GetActiveSkill(0, true), first.m_cidSkill_ID);
  // One level above what the fellow has is enough to withhold the skill, and the answer is then 0.
  first.m_nActivation_Class_Level = fellow().Stats().GetInt(kv_EStatsBasic::CLASS_LEVEL) + 1;
  EXPECT_EQ(fellow().GetActiveSkill(0, true), 0);
}

TEST_F(AiFight, AFellowIsCalledBackFromBeyond700) {
  begin({"bram"});
  // The player is at x = 500, so 1200 is exactly 700 away and the fellow stays where it is. From
  // 1201, which is 701 away, it has to come back.
  fellow().ResetPos(1200, 500);
  stage.run(2000);
  EXPECT_EQ(distance(fellow(), {500, 500}), 700);
  fellow().ResetPos(1201, 500);
  stage.run(6000);
  EXPECT_LT(distance(fellow(), {500, 500}), 300);
}

TEST_F(AiFight, AFellowWithoutAnEnemyInSightSeesThePartysTargets) {
  begin({"bram", "odile"});
  fellow().ResetPos(100, 500);
  // From the player these are 699, 700 and 1500 away. A fellow's target is shared only below 700,
  // while the player's own is seen at any of these distances.
  auto &nearUser = dummy(1199), &tooFar = dummy(1200), &usersOwn = dummy(2000);
  using Seen = std::vector<const vs_ActorEntity*>;
  // The buffer keeps its last look until it is cleared. Get_VisibleBuffer() is called twice, so a
  // second call that added to the list would show up as duplicates.
  const auto seen = [&] {
    fellow().BrainAI()->Clear_VisibleBuffer();
    fellow().BrainAI()->Get_VisibleBuffer();
    Seen all;
    for (const auto& actor : fellow().BrainAI()->Get_VisibleBuffer()) all.push_back(actor.get());
    return all;
  };
  stage.player().SetLockOnTarget(usersOwn.ID());
  fellow(1).SetLockOnTarget(tooFar.ID());
  EXPECT_EQ(seen(), (Seen{&fellow(), &fellow(1), &stage.player(), &usersOwn}));
  fellow(1).SetLockOnTarget(nearUser.ID());
  EXPECT_EQ(seen(), (Seen{&fellow(), &fellow(1), &stage.player(), &nearUser, &usersOwn}));

  // An enemy in the fellow's own sight, 700 away from it, ends the sharing: usersOwn is no longer
  // in the list although the player still has it locked on.
  auto& inSight = dummy(800);
  stage.server().EntityFactory()->destroy(fellow(1).ID());
  EXPECT_EQ(seen(), (Seen{&inSight, &fellow(), &stage.player()}));
}

TEST_F(AiFight, TheMissionsGroupRunsForTheFellowOfItsRule) {
  using Rule = MissionFellowAIProgressType;
  // The script raises the counter of whoever runs it, so a counter above 0 marks a fellow that the
  // driver has chosen.
  const int counting = group("boss", {{countOwn()}});
  const auto counted = [&](int rule) {  // which of the three
    begin({"bram", "odile", "tamsin"});
    const kv_MissionFellowAIType record{counting, rule};
    const auto driver = kv_Make<vs_DummyMissionAI>(&record);
    stage.server().EntityFactory()->Register(driver, false);
    // Thirty steps of a second give Rule::Random the time to reach all three, which the "xxx"
    // below relies on.
    for (int i = 0; i < 30; ++i) stage.step(1000);
    std::string which;
    for (std::size_t i = 0; i < 3; ++i) which += fellow(i).GetActorCounter() > 0 ? 'x' : '-';

    if (const auto picked = which.find('x'); picked != which.npos) {
      stage.server().EntityFactory()->destroy(fellow(picked).ID());  // as a portal does with the fallen
      // The player's list still holds the destroyed fellow, so all three indices stay valid. The
      // reset makes sure that only counts after the change are seen.
      for (std::size_t i = 0; i < 3; ++i) fellow(i).SetActorCounter(0);
      for (int i = 0; i < 5; ++i) stage.step(1000);
      EXPECT_TRUE(fellow(0).GetActorCounter() + fellow(1).GetActorCounter() + fellow(2).GetActorCounter() > 0)
          << "another takes over the mission's script";
    }
    for (std::size_t i = 0; i < 3; ++i) stage.server().EntityFactory()->destroy(fellow(i).ID());
    stage.step(1000);  // it has nobody left
    stage.server().EntityFactory()->destroy(driver->ID());
    return which;
  };
  EXPECT_EQ(counted(Rule::First), "x--");
  EXPECT_EQ(counted(Rule::Last), "--x");
  // Which fellow is drawn is left to chance, so only their number can be checked.
  EXPECT_EQ(std::ranges::count(counted(Rule::RandomOnce), 'x'), 1);
  EXPECT_EQ(counted(Rule::Random), "xxx");
  // A rule that does not exist must choose nobody.
  EXPECT_EQ(counted(-1), "---");
}

}  // namespace
