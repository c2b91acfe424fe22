// Skills as the client shows them: from the request to the last blow, and what stays on those who are hit.

#include <fmt/format.h>

#include <climits>
#include <set>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/display/damage_mask.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_helper.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/step_battle_effect.h"
#include "game/friends/friend_helper.h"
#include "model/model.h"
#include "player/monitors.h"
#include "player/social/friend_model.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/status_reason.h"
#include "resource/resource_factory.h"
#include "rules/battle_refusal.h"
#include "support/changed_row.h"
#include "support/journeys/helping_friend.h"
#include "support/player_events.h"
#include "support/stages/actor_stage.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/virtual_server.h"

namespace {

using Event = kv_EventType_SkillMonitor;

// The animation whose signals mark the blows of a skill; the first test moves these signals to
// times it knows.
constexpr std::uint32_t LAUNCH = kv_FsmType::MakeAnimationType(kv_FsmType::SKILL_LAUNCH, 0);
// The action key that the notices of one cast share. Multiples of it stand for other casts, so 3 *
// KEY names one that never began.
constexpr int KEY = 0x100;

int skillOf(std::string_view key) { return SkillCID::names().value(key); }
int stateOf(std::string_view key) { return StateEffectCID::names().value(key); }

// The skill events of one actor, in the words of their buttons.
struct SkillLog : kv_IBase {
  // Each event goes through note(), which drops those of other skills. Nothing is watched at
  // first, so a test must set watched before the cast it wants to see.
  explicit SkillLog(kv_ActorEntity& actor) {
    actor.addEventListener<&SkillLog::onBegin>(Event::SKILL_BEGIN, this);
    actor.addEventListener<&SkillLog::onCasting>(Event::SKILL_CASTING_START, this);
    actor.addEventListener<&SkillLog::onLaunched>(Event::SKILL_LAUNCHED, this);
    actor.addEventListener<&SkillLog::onCancel>(Event::SKILL_CANCEL, this);
    actor.addEventListener<&SkillLog::onError>(Event::SKILL_ERROR, this);
    actor.addEventListener<&SkillLog::onEnd>(Event::SKILL_END, this);
    actor.addEventListener<&SkillLog::onCooling>(Event::SKILL_COOLTIME_BEGIN, this);
    actor.addEventListener<&SkillLog::onCooled>(Event::SKILL_COOLTIME_END, this);
  }
  // Words are joined by single spaces without one in front, so a whole cast compares as "begin
  // launched cooling".
  void note(int skillCid, std::string_view what) {
    if (skillCid == watched) text += fmt::format("{}{}", text.empty() ? "" : " ", what);
  }
  void onBegin(int cid) { note(cid, "begin"); }
  void onCasting(int cid) { note(cid, "casting"); }
  void onLaunched(int cid) { note(cid, "launched"); }
  void onCancel(int cid) { note(cid, "cancel"); }
  void onError(int cid) { note(cid, "error"); }
  void onEnd(int cid) { note(cid, "end"); }
  void onCooling(int cid, bool isForced) { note(cid, isForced ? "cooling!" : "cooling"); }
  void onCooled(int cid) { note(cid, "cooled"); }

  int watched = 0;
  std::string text;
};

// --- The test as the server ---

struct Skills : testing::Test {
  Skills() { stage.open(); }

  // Takes the places from the actors as they stand now. An empty list of times also clears the
  // time line flag; a test that wants a time line without entries has to set the flag again
  // itself.
  CPacket_SKILL_BEGIN_NOTIFY begin(const kv_CoreEntity& caster, const kv_CoreEntity& target, std::string_view skill,
                                   int key, std::vector<int> times) {
    CPacket_SKILL_BEGIN_NOTIFY notice{.m_UserUID = caster.ID(),
                                      .m_SkillCID = skillOf(skill),
                                      .m_nSkillCoolTime = 1000,
                                      .m_LockOnTargetUID = target.ID(),
                                      .m_vUserCurPos = {caster.OrgPos().x, caster.OrgPos().y},
                                      .m_vAffectGuidePos = {target.OrgPos().x, target.OrgPos().y},
                                      .m_nActionKey = key,
                                      .m_bIsTimeLine = !times.empty()};
    for (const int time : times) notice.m_TimeLineVec.push_back({time});
    return notice;
  }
  // The caster goes by its ID and not by the actor, so the notice can still be sent when the
  // caster has vanished. A hit is also marked critical, a miss is neither.
  static CPacket_SKILL_LAUNCH_NOTIFY launch(std::uint32_t casterId, const kv_CoreEntity& target, std::string_view skill,
                                            int key, bool isHit = true) {
    CPacket_SKILL_LAUNCH_NOTIFY notice{.m_UserUID = casterId, .m_SkillCID = skillOf(skill), .m_nActionKey = key};
    notice.m_AffectTargetListVec.push_back({.m_TargetUID = target.ID(), .m_bIsHit = isHit, .m_bIsCritical = isHit});
    return notice;
  }
  // The remaining time, in seconds, doubles as the duration, and -1 takes the effect away. With
  // the key of a cast the effect is seen only from its blow; without one it is seen at once.
  static CPacket_STATE_EFFECT state(std::uint32_t actorId, std::string_view effect, int remaining, bool isFlush = false,
                                    std::uint32_t casterId = 0, int key = 0) {
    CPacket_STATE_EFFECT notice{.m_UserUID = actorId};
    notice.m_StateEffectListVec.push_back({.m_CasterUID = casterId,
                                           .m_StateEffectCID = stateOf(effect),
                                           .m_nStack = 2,
                                           .m_nDuration = remaining,
                                           .m_nRemainTime = remaining,
                                           .m_nActionKey = key,
                                           .m_bIsFlush = isFlush});
    return notice;
  }

  ActorStage stage;
};

// Each case deals the same 100 points by the same skill, and only the order and the times of the
// notices differ, or what happens to the caster halfway. The points must fall with the blows of
// the animation, must not be lost when a blow is missed, and must leave no pending hit behind.
TEST_F(Skills, LandWithTheBlowWheneverTheirNoticesCome) {
  enum Twist { NONE, CANCELLED, OTHER_CANCELLED, REPLACED, REMOVED };
  struct Case {
    const char* name;
    int castingMs;  // below 0: no time line
    Twist twist;    // 200 ms after the begin
    int damageMs, flagsMs;
    const char* losses;  // each with its time, in frames of 20 ms
    double distance = 90;
  };
  // The blows lie at 100, 270 and 500 ms and show at the frames 120, 280 and 520, with 33, 34 and
  // 33 points. Damage that comes at 300 has missed two blows and shows 33 + 34 = 67 at once, then
  // 33 at 520. A casting of 100 ms moves all three to 220, 380 and 620. A cast cut off at 200 has
  // shown 33, so the other 67 follow without waiting for blows; when the caster is already gone
  // before the damage comes, all 100 show on arrival.
  const Case cases[] = {
      {"before", 0, NONE, 0, 0, "120:33 280:34 520:33"},
      {"between", 0, NONE, 300, 300, "300:67 520:33"},
      {"flags first", 0, NONE, 300, 60, "300:67 520:33"},
      {"after the end", 0, NONE, 680, 680, "680:100"},
      {"out of view", 0, NONE, 0, 0, "120:33 280:34 520:33", 1500},
      {"with a casting", 100, NONE, 100, 100, "220:33 380:34 620:33"},
      {"early, with a casting", 100, NONE, 0, 0, "220:33 380:34 620:33"},
      {"without a time line", -1, NONE, 0, 0, "0:100"},
      {"cancelled", 0, CANCELLED, 0, 0, "120:33 220:67"},
      {"cancelled while casting", 400, CANCELLED, 100, 100, "220:100"},
      {"another is cancelled", 0, OTHER_CANCELLED, 0, 0, "120:33 280:34 520:33"},
      {"replaced by a move", 0, REPLACED, 0, 0, "120:33 220:67"},
      {"removed", 0, REMOVED, 0, 0, "120:33 200:67"},
      {"removed, after", 0, REMOVED, 400, 400, "400:100"},
  };
  Net_Monster& target = stage.addMonster("wolf", {60, 0});
  kv_Resource_CoreModel& model = *target.Model()->Core();
  // The casters below are wolves too and share this core model, so the times set on the target's
  // model are the times of their blows. The signals that exist are moved to 100, and two more are
  // added.
  for (const auto& signal : *model.SignalsOf(LAUNCH, kv_eDIR::ALL)) signal->OffsetMs = 100;
  for (const int ms : {270, 500})
    model.AddSignal(LAUNCH, kv_eDIR::ALL, {.OffsetMs = ms, .body = kv_Signal_DamageEvent{}});

  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    // A new caster for each case, so nothing of the last cast can spill over. The reference keeps
    // the actor usable after it has vanished from the stage.
    const kv_Ref<Net_Monster> caster = &stage.addMonster("wolf", {60 + one.distance, 0}, 1);
    const std::uint32_t casterId = caster->ID();
    // Health and the numbers shown start afresh, since the losses and the final health are
    // compared for each case on its own.
    target.ResetHP(ActorStage::FULL_HP, 0, false);
    stage.numbers.clear();
    stage.tell(
        begin(*caster, target, "cleave", KEY, one.castingMs < 0 ? std::vector<int>() : std::vector{one.castingMs}));

    // The notices are compared with the exact time of a frame, so the times in the table must be
    // multiples of 20, or they would never be sent.
    const std::string losses = stage.lossesOf(target, 800, [&](int ms) {
      if (ms == one.damageMs) stage.tell(stage.damage(target, casterId, KEY, 100, StatusReason::SKILL));
      if (ms == one.flagsMs) stage.tell(launch(casterId, target, "cleave", KEY));
      // The twist for another cast uses a key that is not running: the cancel names the right
      // caster and skill, and the cast must go on all the same.
      if (ms == 200 && (one.twist == CANCELLED || one.twist == OTHER_CANCELLED))
        stage.tell(CPacket_SKILL_CANCEL_NOTIFY{casterId, skillOf("cleave"), 0, one.twist == CANCELLED ? KEY : 3 * KEY});
      if (ms == 200 && one.twist == REPLACED)
        stage.tell(CPacket_MOVE_NOTIFY{.m_UserUID = casterId, .m_vDestPos = stage.at({100, 30}), .m_nMoveSpeed = 200});
      // The actor goes first and the notice after it, so the notice finds no caster and the hits
      // still waiting have to be settled without one.
      if (ms == 200 && one.twist == REMOVED) caster->vanish(), stage.tell(CPacket_ATTACK_END_NOTIFY{casterId, KEY});
    });
    EXPECT_EQ(losses, one.losses);
    // However the loss was split or delayed, exactly 100 points are gone in the end.
    EXPECT_EQ(stage.hpOf(target), 900);
    EXPECT_TRUE(target.pendingHits().isEmpty());
    caster->vanish();
  }
}

TEST_F(Skills, ShowThePhasesThatTheirNoticeAsksFor) {
  bringAFriend();
  // Makes a friend's skill active, which the next lines read without a check for null.
  kv_UserDB::FriendModel().SetActivateFriendSkillData();
  const std::string_view own = "cleave",
                         lent = SkillCID::names().name(kv_UserDB::FriendModel().GetActiveFriendSkillData()->skillcid);
  const struct {
    const char* name;
    std::string_view skill;
    std::vector<int> times;
    const char* shown;  // with a "+" in the same frame
  } cases[] = {
      {"at once", own, {0}, " begin+launch end"},
      {"with a cast", own, {300}, " begin+casting launch end"},
      {"with an empty time line", own, {}, " launch"},
      {"by a friend", lent, {0}, " cut-in+begin+launch end"},
  };

  // Each phase has an effect that nothing else here plays: it begins when the file is read.
  const std::tuple<const char*, VSkillVeffType, int> phases[] = {{"begin", VSkillVeffType::CastingBegin, 9006},
                                                                 {"casting", VSkillVeffType::CastingProcessing, 9022},
                                                                 {"launch", VSkillVeffType::Launch, 9024},
                                                                 {"end", VSkillVeffType::End, 9027}};
  const ChangedRow ownLooks(kv_DataFactory::VskillInfo().Get(skillOf(own)));
  const ChangedRow lentLooks(kv_DataFactory::VskillInfo().Get(skillOf(lent)));
  for (const auto* const looks : {&ownLooks, &lentLooks}) {
    (*looks)->m_vecSkill_Veff.clear();
    // The usual looks are replaced by one effect for each phase, so a phase can be told by which
    // file has been read.
    for (const auto& [phase, type, effect] : phases) (*looks)->m_vecSkill_Veff.push_back({type, effect});
  }
  const auto isRead = [](int effect) {
    return kv_ResourceFactory::IsReady(kv_VcommonEffectTable::INST().Find(effect)->m_Resource,
                                       kv_ResourceType::SEQ_EFF2);
  };
  const auto watch = [&] {
    std::string shown;
    int latest = -1;
    // Notes only the first time of each phase. A phase in the same frame as the last one noted is
    // joined with a plus, otherwise with a space; latest starts at -1, so the first always gets a
    // space. Cut-in and begin both in frame 0 and an end in frame 30 give " cut-in+begin end".
    const auto note = [&](const char* what, int frame) {
      if (shown.find(what) == shown.npos)
        shown += (std::exchange(latest, frame) == frame ? '+' : ' ') + std::string(what);
    };
    // The frame is played after the look, so frame 0 shows what the notices did on their own.
    for (int frame = 0; frame < 60; ++frame, stage.frame()) {
      if (stage.client().FindFromClass<Step_BattleEffect>()) note("cut-in", frame);
      for (const auto& [phase, type, effect] : phases)
        if (isRead(effect)) note(phase, frame);
    }
    return shown;
  };

  const Net_Monster &target = stage.addMonster("wolf", {60, 0}), &wolf = stage.addMonster("wolf", {150, 0});
  for (const auto& [name, skill, times, shown] : cases) {
    SCOPED_TRACE(name);
    const kv_CoreEntity* caster = &wolf;
    if (skill == lent) {
      constexpr std::uint32_t FRIEND = kv_UID_RANGE::NET_RANGE_START + 0x5000;
      stage.tell(CPacket_FRIEND_SKILL_BEGIN_RES{.m_SkillCID = skillOf(skill),
                                                .m_UserUID = FRIEND,
                                                .m_PcCID = PCCID::names().value("pc_witch"),
                                                .m_ClassCID = ClassCID::names().value("witch"),
                                                .m_Gender = GenderType::Female,
                                                .m_UserPos = stage.at({150, 60})});
      // The friend's figure is made by the answer and loads its model over several frames. Without
      // the wait the cast could start on a figure that has nothing to play yet, or the next line
      // would give a null caster.
      ASSERT_TRUE(stage.runUntil([&] { return stage.actor(FRIEND) && stage.actor(FRIEND)->IsModelReady(); }));
      caster = stage.actor(FRIEND);
    }
    // The effects go before the collection, because those still playing would hold on to their
    // files. A file left over from the case before would count as read at frame 0 and put its
    // phase too early.
    kv_EffectMgr::INST->DestoryForce();
    kv_ResourceFactory::GC();
    stage.run(100);
    auto notice = begin(*caster, target, skill, KEY, times);
    // Set for each case, since begin() clears it for an empty list. This is what makes the third
    // case a time line without entries, which shows only the launch.
    notice.m_bIsTimeLine = true;
    stage.tell(notice);
    stage.tell(launch(caster->ID(), target, skill, KEY));
    EXPECT_EQ(watch(), shown);
  }
}

TEST_F(Skills, AShakeMovesThePlaceAndNotTheCaster) {
  const Net_Monster &target = stage.addMonster("wolf", {60, 0}), &wolf = stage.addMonster("wolf", {150, 0});
  // An actor or scene at rest has the identity as its local matrix; anything else counts as
  // shaken.
  const auto isShaken = [](const kv_IRenderableProperty& shown) { return shown.LocalMatrix() != kv_Matrix3D(); };
  stage.tell(begin(wolf, target, "dragon_breath", KEY, {0}));
  EXPECT_TRUE(stage.runUntil([&] { return isShaken(*kv_RunningScene()); }));
  // While the scene shakes, the caster has a shift of its own and the target has none, so the
  // target goes along with the place. Both the scene and the caster must come back to the
  // identity, or a shift would stay for good.
  EXPECT_TRUE(isShaken(wolf) && !isShaken(target));
  EXPECT_TRUE(stage.runUntil([&] { return !isShaken(*kv_RunningScene()) && !isShaken(wolf); }));
}

TEST_F(Skills, AMissShowsOnceAndAnImmunityAndAnOverkillWithTheBlow) {
  Net_Monster &wolf = stage.addMonster("wolf", {60, 0}), &target = stage.addMonster("wolf", {150, 0});
  stage.tell(begin(wolf, target, "cleave", KEY, {0}));
  // The three notices are all there before the blow. None may show a number in the first 200 ms,
  // and all must have done so by 800.
  stage.tell(launch(wolf.ID(), target, "cleave", KEY, false));
  stage.tell(CPacket_ACTOR_IMMUNE_NOTIFY{.m_CasterUID = wolf.ID(),
                                         .m_ActorUID = target.ID(),
                                         .m_sElementalType = ElementalType::Fire,
                                         .m_nActionKey = KEY});
  stage.tell(CPacket_SKILL_OVER_KILL_NOTIFY{target.ID(), wolf.ID(), skillOf("cleave"), KEY});
  stage.run(200);
  EXPECT_TRUE(stage.numbers.empty());
  stage.run(600);
  // A set drops repeats, so it is checked together with the count: three numbers with three
  // different masks mean that each was shown exactly once.
  std::set<std::uint32_t> masks;
  for (const auto& number : stage.numbers) masks.insert(number.mask);
  using Bit = kv_EDamageMask;
  EXPECT_EQ(stage.numbers.size(), 3u);
  EXPECT_EQ(masks, (std::set{damageMask(Bit::BM_MISS), damageMask(Bit::BM_IMMUNE), damageMask(Bit::BM_OVERKILL)}));
}

TEST_F(Skills, StateEffectsLieOnAnActorAndShowFromTheBlow) {
  Net_Monster &wolf = stage.addMonster("wolf", {60, 0}), &target = stage.addMonster("wolf", {150, 0});
  kv_SkillManager& skills = target.SkillManager();
  PlayerEvents events;
  events.hear(kv_EventType_StateEffectMonitor::SKILL_STATE_EFFECT_BEGIN,
              kv_EventType_StateEffectMonitor::SKILL_STATE_EFFECT_END,
              kv_EventType_StateEffectMonitor::SKILL_PERIODIC_EFFECT);
  const auto told = [&](std::string_view what, std::uint32_t caster, std::string_view effect) {
    return fmt::format("{}({},{},{}) ", what, caster, target.ID(), stateOf(effect));
  };

  stage.tell(begin(wolf, target, "cleave", KEY, {0}));
  // This effect carries the key of the cast and waits for its blow to be seen; burn_1 has no key
  // and no caster. Both are announced at once and in the order they came, as the events show.
  stage.tell(state(target.ID(), "dazed", 2, false, wolf.ID(), KEY));
  stage.tell(state(target.ID(), "burn_1", 5));
  EXPECT_EQ(events.take(), told("stateeffectbegin", wolf.ID(), "dazed") + told("stateeffectbegin", 0, "burn_1"));
  // The question is whether a skill is allowed, so false means held. The restriction counts from
  // the notice, although the target still looks idle until the blow.
  EXPECT_FALSE(skills.Restriction().IsSkill());
  EXPECT_TRUE(target.IsExistStateEffect(stateOf("dazed")) && target.IsExistStateEffectGroup(1));
  std::vector<const kv_StateEffectHandle*> list;
  skills.GetStateEffectList(list, 1);
  ASSERT_EQ(list.size(), 1u);
  EXPECT_EQ(list[0]->GetCasterUID(), wolf.ID());
  EXPECT_EQ(list[0]->GetStack(), 2);
  stage.run(100);
  // At 100 ms the blow has not landed and the target stands idle; at 360 it has, and the target is
  // in the state of the effect.
  EXPECT_TRUE(target.isIdle());
  stage.run(260);
  EXPECT_EQ(target.GetCurStateType(), int(kv_FsmType::PHYSICAL_STATEEFEFCT));
  stage.picture("dazed_and_burning");

  stage.run(1000);
  stage.tell(state(target.ID(), "burn_1", 4, true));
  EXPECT_EQ(events.take(), told("stateeffect", 0, "burn_1"));
  // The effect began with 5 seconds, and 100 + 260 + 1000 ms have passed: 5000 - 1360 = 3640. A
  // flush therefore tells of another tick and leaves the running time alone; taking over its 4
  // seconds would give 4000, outside the tolerance of 60.
  EXPECT_NEAR(double(skills.FindStateEffectHandle(1)->GetRemainDuration()), 3640, 60);
  stage.tell(state(target.ID(), "burn_2", 6));  // takes its place
  // With dazed gone the target may use skills again, and only burn_2 is left of the list.
  stage.tell(state(target.ID(), "dazed", -1));
  EXPECT_TRUE(skills.Restriction().IsSkill());
  skills.GetStateEffectList(list, 9);
  EXPECT_EQ(list.size(), 1u);
  stage.run(60);
  EXPECT_TRUE(target.isIdle());

  // A whole status replaces them. An effect may last for ever.
  CPacket_SKILL_STATUS_NOTIFY status{.m_UserUID = target.ID()};
  status.m_StateEffectListVec.push_back(
      {.m_StateEffectCID = stateOf("iron_skin"), .m_nDuration = INT_MAX, .m_nRemainTime = INT_MAX});
  // Only what the status names remains, so burn_2 is gone without a notice of its own.
  stage.tell(status);
  skills.GetStateEffectList(list, 9);
  ASSERT_EQ(list.size(), 1u);
  // The full value is still there, so an endless effect does not count down. In milliseconds it is
  // 2,147,483,647,000, which does not fit into an int; hence the long long factor.
  EXPECT_EQ(list[0]->GetRemainDuration(), INT_MAX * 1000LL);
  events.take();
  // Death ends the effects and announces each end. The events before it are thrown away first, so
  // that only this one is compared.
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = target.ID(), .m_Attacker = target.ID()});
  EXPECT_EQ(events.take(), told("stateeffectend", 0, "iron_skin"));
  // An effect that arrives for the dead is not laid on them, so the restriction stays off.
  stage.tell(state(target.ID(), "dazed", 2));
  EXPECT_TRUE(skills.Restriction().IsSkill());
}

TEST_F(Skills, WhoeverIsHeldByTwoStateEffectsIsFreeAfterBoth) {
  // Gives the burn group the animation of the stun group, so that two effects of different groups
  // hold the target in the same state. It has to happen before the effects are sent.
  const ChangedRow frost(kv_DataFactory::VstateEffectGroupInfo().Get(StateEffectGroupCID::names().value("burn")));
  frost->m_vecStateAnimation =
      kv_DataFactory::VstateEffectGroupInfo().Get(StateEffectGroupCID::names().value("stun"))->m_vecStateAnimation;
  Net_Monster& target = stage.addMonster("wolf", {150, 0});
  stage.tell(state(target.ID(), "dazed", 9));
  stage.tell(state(target.ID(), "burn_1", 5));
  stage.run(200);
  // Ending one of them must not end the state, because dazed still holds the target. Only when
  // both are gone may it be idle.
  stage.tell(state(target.ID(), "burn_1", -1));
  stage.run(200);
  EXPECT_EQ(target.GetCurStateType(), int(kv_FsmType::PHYSICAL_STATEEFEFCT));
  stage.tell(state(target.ID(), "dazed", -1));
  stage.run(200);
  EXPECT_TRUE(target.isIdle());
}

TEST_F(Skills, ACastThatIsCutShortLaunchesNothing) {
  Net_Monster &caster = stage.addMonster("wolf", {60, 0}), &target = stage.addMonster("wolf", {150, 0});
  // Carries 2 * KEY because it is the second end in the list: the loop casts with KEY first and
  // with 2 * KEY after it, and the notice must name the cast that is running.
  const CPacket_SKILL_END_NOTIFY frozen{caster.ID(), skillOf("fireball"), 2 * KEY};
  const std::function<void()> ends[] = {[&] { caster.OnMissionEnd(); }, [&] { stage.tell(frozen); }};
  for (int key = KEY; const auto& end : ends) {
    stage.tell(begin(caster, target, "fireball", key, {1000}));
    // Half of the casting of 1000 ms has passed when it is cut short. The 600 ms after that go
    // beyond its planned end, so a launch that was still waiting would show as a caster that is
    // not idle.
    stage.run(500);
    EXPECT_EQ(caster.GetCurStateType(), int(kv_FsmType::SKILL_CASTING));
    end();
    stage.run(600);
    EXPECT_TRUE(caster.isIdle());
    key += KEY;
  }
}

// A portal stops the effects of whoever goes through. The server then names anew what still lies on them.
TEST_F(Skills, StateEffectsAreSeenAgainBehindAPortal) {
  Net_Monster& target = stage.addMonster("wolf", {150, 0});
  // Plays a few frames first, so an effect has time to appear or to go.
  const auto isSeen = [&] {
    stage.run(60);
    return kv_EffectMgr::INST->IsHasOwner(&target);
  };
  CPacket_SKILL_STATUS_NOTIFY status{.m_UserUID = target.ID()};
  status.m_StateEffectListVec.push_back({.m_StateEffectCID = stateOf("burn_1"), .m_nDuration = 9, .m_nRemainTime = 9});
  stage.tell(status);
  EXPECT_TRUE(isSeen());
  kv_EffectMgr::INST->StopOwner(&target);
  EXPECT_FALSE(isSeen());
  // The same status as before: the effect already lies on the target as far as the data goes, and
  // only its picture was stopped. It must be played again although nothing in the list is new.
  stage.tell(status);
  EXPECT_TRUE(isSeen());
}

TEST_F(Skills, TellTheirButtonsWhatBecomesOfThem) {
  const Net_Monster& wolf = stage.addMonster("wolf", {60, 0});
  Net_Player& player = stage.player();
  const auto log = kv_Make<SkillLog>(player);
  log->watched = skillOf("cleave");
  // Plays the time, delivers the events still waiting, and then takes the text, so each call
  // returns only what was told since the last one.
  const auto events = [&](int ms = 0) {
    stage.run(ms);
    qd_EventHelper::ForceFlush();
    return std::exchange(log->text, {});
  };
  const auto refusal = [&](int code) { return CPacket_SKILL_BEGIN_RES{code, player.ID(), skillOf("cleave")}; };

  kv_SkillHelper::LaunchUserSkill(log->watched, player.ID());
  stage.tell(begin(player, wolf, "cleave", KEY, {0}));
  EXPECT_EQ(events(), "begin launched cooling");
  EXPECT_FALSE(player.IsEnableUseSkill(log->watched));
  stage.run(400);
  // The cool time from begin() is 1000, and 400 of it have passed. The 620 ms that follow cover
  // the 600 left and one frame more.
  EXPECT_EQ(player.SkillManager().SkillSlot().GetSkill(log->watched)->mRemainCoolTime, 600);
  EXPECT_EQ(events(620), "cooled");
  EXPECT_TRUE(player.IsEnableUseSkill(log->watched));

  kv_SkillHelper::LaunchUserSkill(log->watched, player.ID());
  // Being out of range is no error for the button: nothing is told, and the next begin notice for
  // the skill is followed as usual.
  stage.tell(refusal(kv_BattleRefusal::OUT_OF_RANGE));
  EXPECT_EQ(events(100), "");
  auto instant = begin(player, wolf, "cleave", 2 * KEY, {0});
  // Without a cool time the button still hears a beginning and an end of it, the beginning marked
  // as forced, so it does not stay in a cooling state.
  instant.m_nSkillCoolTime = 0;
  stage.tell(instant);
  EXPECT_EQ(events(40), "begin launched cooling! cooled");
  // The end is told only on the server's notice. The first cast had no such notice, and its log
  // has no "end".
  stage.tell(CPacket_SKILL_END_NOTIFY{player.ID(), log->watched, 2 * KEY});
  EXPECT_EQ(events(600), "end");

  kv_SkillHelper::LaunchUserSkill(log->watched, player.ID());
  stage.tell(refusal(kv_BattleRefusal::INVALID_TARGET));
  EXPECT_EQ(events(), "error");
  // No cast with this key is running, yet the button must hear of the cancel.
  stage.tell(CPacket_SKILL_CANCEL_NOTIFY{player.ID(), log->watched, kv_BattleRefusal::INVALID_TARGET, 4 * KEY});
  EXPECT_EQ(events(), "cancel");

  CPacket_SKILL_STATUS_NOTIFY status{.m_UserUID = player.ID()};
  // A cool time that comes with the status counts as forced. A status that does not name the skill
  // ends it early, long before the 5 seconds are over.
  status.m_SkillCoolTimeListVec.push_back({log->watched, 5000});
  stage.tell(status);
  EXPECT_EQ(events(100), "cooling!");
  stage.tell(CPacket_SKILL_STATUS_NOTIFY{.m_UserUID = player.ID()});
  EXPECT_EQ(events(40), "cooled");
}

TEST_F(Skills, SurviveHostileNotices) {
  const std::uint32_t wolf = stage.addMonster("wolf", {100, 0}).ID(), player = stage.player().ID();
  // Sends each kind of skill notice about one actor with values at the ends of their range: skills
  // that do not exist next to real ones, places that are not numbers, and keys that match no cast.
  // Little is expected afterwards, as getting through it is most of the test.
  const auto assault = [&](std::uint32_t uid) {
    for (const int n : {0, INT_MIN, INT_MAX, -1}) {
      const kv_Point far{double(n), std::nan("")};
      for (const int cid : {n, skillOf("ram"), skillOf("fireball"), skillOf("friend_skl_mage01")}) {
        CPacket_SKILL_BEGIN_NOTIFY begin{uid, cid, n, wolf, far, far, n, true};
        // Sent first with the time line flag and no entries, then again under the same key with n
        // as its only time, so a cast also meets its own repetition.
        stage.tell(begin);
        begin.m_TimeLineVec.push_back({n});
        stage.tell(begin);
        stage.frame();
        CPacket_SKILL_LAUNCH_NOTIFY launch{
            .m_UserUID = uid, .m_SkillCID = cid, .m_vCasterFinalPos = far, .m_nActionKey = n};
        // The inverted key never equals n, so the pump belongs to another cast than the begin: 0
        // becomes -1, and -1 becomes 0.
        CPacket_SKILL_PUMP_NOTIFY pump{.m_UserUID = uid, .m_SkillCID = cid, .m_nActionKey = ~n};
        // Nobody, the actor itself, the wolf, and an ID that no actor has.
        for (const std::uint32_t target : {0u, uid, wolf, 4711u}) {
          launch.m_AffectTargetListVec.push_back({target, true, true, true, n, far});
          pump.m_AffectTargetListVec.push_back({target, true, true, true, stateOf("shoved"), far});
        }
        stage.tell(launch);
        stage.tell(pump);
        // The last number in the braces alternates between 1 for the even values of n and 2 for
        // the odd ones.
        stage.tell(CPacket_SKILL_CONNECT_NOTIFY{uid, cid, {n, true, n, 1 + (n & 1)}, n});
        stage.tell(CPacket_SKILL_OVER_KILL_NOTIFY{uid, wolf, cid, n});
        stage.tell(CPacket_ACTOR_IMMUNE_NOTIFY{wolf, uid, n, n, n, n});
        stage.tell(CPacket_SKILL_BEGIN_RES{n, uid, cid, n});
        stage.tell(CPacket_FRIEND_SKILL_BEGIN_RES{.m_SkillCID = cid, .m_UserUID = uid, .m_PcCID = n, .m_ClassCID = n});
        stage.tell(CPacket_SKILL_CANCEL_NOTIFY{uid, cid, n, n});
        stage.tell(CPacket_SKILL_END_NOTIFY{uid, cid, n});
      }
      CPacket_SKILL_STATUS_NOTIFY status{.m_UserUID = uid, .m_nPhysicsRestrictionRemainTime = n};
      CPacket_STATE_EFFECT effects{.m_UserUID = uid};
      // Three effects, each with and without a flush, give six entries. The same skill gets its
      // cool time six times, so duplicates within one list are covered too.
      for (const int cid : {n, stateOf("dazed"), stateOf("burn_1")})
        for (const bool isFlush : {false, true}) {
          status.m_SkillCoolTimeListVec.push_back({skillOf("ram"), n});
          effects.m_StateEffectListVec.push_back({wolf, cid, n, n, n, n, n, n, n, isFlush});
        }
      status.m_StateEffectListVec = effects.m_StateEffectListVec;
      stage.tell(effects);
      stage.tell(status);
      stage.run(60);
    }
  };
  // After nobody and an unknown ID come the player and the wolf, whose notices reach real actors.
  for (const std::uint32_t uid : {0u, 4711u, player, wolf}) assault(uid);
  stage.run(1000);
  EXPECT_TRUE(stage.player().pendingHits().isEmpty());
  // Once more without a running scene, where notices can still arrive. There is no check after it:
  // reaching the end is the result.
  stage.client().LeaveRunning();
  assault(player);
}

// --- Against the virtual server ---

void forEachFighter(auto visit) {
  vs_VirtualServer::INST().EntityFactory()->forEach([&](vs_CoreEntity& entity) {
    if (vs_ActorEntity* const actor = entity.asServerActor()) visit(*actor);
  });
}

// Measures from the player's place on the client to the actors' places on the server. A foe must
// be seen by the client as well, for a lock-on needs an actor there; that check stands first
// because the last one uses the actor found. Of two at the same distance the first stays, and 0
// means that there is none.
std::uint32_t nearestEnemy(const ActorStage& stage) {
  const vs_ActorEntity* nearest = nullptr;
  const auto distance = [&](const vs_ActorEntity& actor) {
    return (actor.CurPos() - stage.player().OrgPos()).length();
  };
  forEachFighter([&](const vs_ActorEntity& actor) {
    const Net_CoreEntity* const seen = stage.actor(actor.ID());
    const bool isFoe =
        seen && actor.IsAlive() && actor.EType() == EntityType::MONSTER && stage.player().CheckEnemy(*seen);
    if (isFoe && (!nearest || distance(actor) < distance(*nearest))) nearest = &actor;
  });
  return nearest ? nearest->ID() : 0;
}

TEST(SkillsInAMission, OfEveryClassAreCastAndLeaveNothing) {
  ActorStage stage;
  stage.begin("forest_01");
  stage.run(500);
  forEachFighter([](vs_ActorEntity& actor) {  // nobody dies yet
    actor.Stats().Set(kv_EStatsBasic::ATTACK, 1);
    // The maximum is raised first, so health is never set above it.
    for (const int points : {kv_EStatsBasic::MAXHP, kv_EStatsBasic::HP}) actor.Stats().Set(points, 100'000);
  });
  Net_Player& player = stage.player();
  const auto log = kv_Make<SkillLog>(player);

  // Collects each skill once, although classes may share them; a slot with 0 is empty. The lower
  // bound below keeps the loop from passing on an empty table.
  std::vector<int> cast{skillOf("ram")};  // while it has a way to run
  for (const kv_ClassInfoType& row : kv_DataFactory::Class())
    for (const auto& slot : row.m_vecClass_Active_Skill_Info)
      if (slot.m_cidSkill_ID != 0 && std::ranges::count(cast, int(slot.m_cidSkill_ID)) == 0)
        cast.push_back(slot.m_cidSkill_ID);
  EXPECT_GE(cast.size(), 8u);
  for (const int skillCid : cast) {
    const std::string name(SkillCID::names().name(skillCid));
    SCOPED_TRACE(name);
    ChangedRow skill(kv_DataFactory::Skill().Get(skillCid));
    // A short cool time lets the loop go on soon, and without a least distance a skill can also be
    // cast at a wolf that has come close.
    skill->m_nCoolDown_Time = 300;
    skill->m_nCast_Min_Distance = 0;
    // Chosen anew for each skill, because the player and the wolves move during the fight.
    player.SetLockOnTarget(nearestEnemy(stage));
    log->watched = skillCid;
    const auto hasCome = [&](std::string_view event) { return log->text.find(event) != std::string::npos; };
    int tries = 5;
    // At most five tries, each starting with an empty text, so the words of a failed try do not
    // get into the comparison below. A try ends with a launch, with a cancel or after 15 seconds.
    // If none succeeds, the expectations after the loop fail and name the skill.
    do {  // a wolf may shove the player off the way to it
      log->text.clear();
      kv_SkillHelper::LaunchUserSkill(skillCid, player.ID());
      stage.runUntil([&] { return hasCome("launched") || hasCome("cancel"); }, 15'000);
    } while (!hasCome("launched") && --tries > 0);
    for (int i = 0; i < 3; ++i) {
      // The pictures are taken 100, 300 and 500 ms after the wait for the launch has ended.
      stage.run(i == 0 ? 100 : 200);
      stage.picture(fmt::format("{}_{}", name, i));
    }
    // Waits for the cool time and for the player to stand idle, so the next cast does not begin
    // inside this one.
    EXPECT_TRUE(stage.runUntil([&] { return hasCome("cooled") && player.isIdle(); }, 5000));
    const std::string casting = skill->m_nCasting_Time > 0 ? " casting" : "";
    // Compares only the beginning, since "cooled" and perhaps "end" follow. A skill with a casting
    // time must read "begin casting launched cooling", one without it "begin launched cooling".
    EXPECT_TRUE(log->text.starts_with("begin" + casting + " launched cooling")) << log->text;
  }
  // From now on a single blow is enough, so the fight can come to its end.
  forEachFighter([](vs_ActorEntity& actor) {
    if (actor.EType() == EntityType::MONSTER) actor.Stats().Set(kv_EStatsBasic::HP, 1);
  });
  // The field has a minute to become quiet. If it does not, the player must at least still be in
  // combat, so a fight that goes on is accepted and a stage that is stuck without one is not.
  EXPECT_TRUE(stage.runUntil([&] { return stage.isQuiet(); }, 60'000) || player.IsInCombat());
  stage.run(2500);
  EXPECT_TRUE(player.pendingHits().isEmpty());
}

TEST(SkillsInAMission, AFriendDropsByOnce) {
  ActorStage stage;
  bringAFriend();
  kv_FriendModel& model = kv_UserDB::FriendModel();
  model.SetActivateFriendSkillData();
  ASSERT_TRUE(model.GetActiveFriendSkillData());
  const int skillCid = model.GetActiveFriendSkillData()->skillcid;

  stage.begin("forest_01");
  // Making a figure and throwing it away must not use up the visit: the launch below still works,
  // and only after it is no further figure given.
  const kv_Ref<Net_User> figure = FriendHelper::Create_FriendSkillUserFromUserDB();
  ASSERT_TRUE(figure);
  figure->dispose();
  PlayerEvents events;
  events.hear(Event::SKILL_LAUNCHED_FRIEND, Event::SKILL_END_FRIEND);
  kv_SkillHelper::LaunchFriendSkill(skillCid);
  std::string told;
  // The condition takes the events as it looks, so they are added to told; otherwise they would be
  // lost for the search further down.
  ASSERT_TRUE(stage.runUntil([&] { return !(told += events.take()).empty(); }));
  EXPECT_FALSE(model.CanUseActiveFriendSkill());
  EXPECT_FALSE(FriendHelper::Create_FriendSkillUserFromUserDB());
  // The friend's ID is the first value in the brackets of the event. The conversion stops at the
  // first character that is no digit, so the rest need not be cut off.
  const std::uint32_t uid = std::uint32_t(std::stoul(told.substr(told.find('(') + 1)));
  ASSERT_TRUE(stage.actor(uid));
  for (int i = 0; i < 6; ++i) {
    stage.run(300);
    stage.picture(fmt::format("friend_{}", i));
  }
  EXPECT_TRUE(stage.runUntil([&] { return (told += events.take()).find("skillendfriend") != std::string::npos; }));
  // The end of the skill is told first; the figure must then leave the stage as well.
  EXPECT_TRUE(stage.runUntil([&] { return !stage.actor(uid); }));

  const auto log = kv_Make<SkillLog>(stage.player());
  log->watched = skillCid;
  // The friend has already been used, so a second call sends nobody, and the button hears nothing
  // but an error.
  kv_SkillHelper::LaunchFriendSkill(skillCid);
  EXPECT_TRUE(stage.runUntil([&] { return log->text == "error"; }, 1000)) << log->text;
}

}  // namespace
