// What the mission's own screens show of it: target, goal, time, pause, chain and radar.

#include <fmt/format.h>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/skill_words.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/battle/hud/mission_doing_info.h"
#include "game/battle/hud/skill_connect.h"
#include "game/battle/hud/target_gauge.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mission_messages.h"
#include "support/changed_row.h"
#include "support/robot/middle.h"
#include "support/stages/actor_stage.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;
using Event = kv_EventType_Mission;
using Notify = MissionNotifyType;

// Goes from the name to the id and from there to the row, so the tests need not know the numbers.
const kv_MissionExInfoType* missionRow(std::string_view key) {
  return kv_DataFactory::MissionEx().Get(MissionCID::names().value(key));
}

// Shared ground for the panels: the stage shows them, and the mission's events are raised by hand.
// open() has to come first, since notify() and start() read the mission's id through a pointer
// that is null until then.
struct MissionPanels : testing::Test {
  void open(std::string_view key = "bog_01") {
    mission = missionRow(key);
    stage.open(key);
  }
  // Sends a notice as the mission model would, with two numbers whose meaning depends on the type,
  // and runs 40 ms so that the panels have reacted before the caller looks.
  void notify(int type, int first = 0, int second = 0) {
    kv_UserDB::MissionModel().DispatchEventWith(Event::EVENTNOTIFY, int(mission->m_cidKey), type, first, second);
    stage.run(40);
  }
  // Separate from the Begin notice: the clock stands still between the two.
  void start() {
    kv_UserDB::MissionModel().DispatchEventWith(Event::START_MISSION, int(mission->m_cidKey));
    stage.run(20);
  }
  std::string label(Id screen, const char* id) { return stage.text(screen, id); }

  ActorStage stage;
  const kv_MissionExInfoType* mission = nullptr;
};

// --- The target ---

struct Targeting : MissionPanels {
  Targeting() { open(); }
  // The lock is set by id, and an id of 0 releases it.
  void lockOn(const Net_CoreEntity& target) { stage.player().SetLockOnTarget(target.ID()); }
  bool isShown() { return stage.sees(Id::MissionTargetingGuage, "label_hp"); }
  std::string shown(const char* id) { return label(Id::MissionTargetingGuage, id); }
};

TEST_F(Targeting, ShowsItsHitPointsWithABarThatTrails) {
  Net_Monster& wolf = stage.addMonster("wolf", {120, 0});
  lockOn(wolf);
  stage.run(300);
  EXPECT_EQ(shown("label_name"), wolf.Name());
  EXPECT_EQ(shown("label_hp"), "1000/1000");

  const auto* const gauge = kv_UIMgr::INST->ckey_find<TargetingGuage_UI>(Id::MissionTargetingGuage);
  // Deals the damage, lets the given time pass and returns where the trailing bar stands, not the
  // hit points themselves.
  const auto hit = [&](int amount, int ms) {
    stage.tell(stage.damage(wolf, 0, 0, amount));
    stage.run(ms);
    return gauge->hp_effect_rate();
  };
  // 300 of 1000 points are gone, so the bar heads from 1.0 for 0.7 and is at 0.85 halfway.
  EXPECT_NEAR(hit(300, 600), 0.85, 0.03);  // half of 1.2 s
  stage.picture("trailing");
  // The goal is now 0.4. At the former pace the bar would only have come halfway from 0.85, to
  // about 0.63, so a value below 0.5 shows that it speeds up.
  EXPECT_LT(hit(300, 600), 0.5);  // the second one takes over, and hurries
  EXPECT_EQ(shown("label_hp"), "400/1000");
  stage.run(300);
  EXPECT_NEAR(gauge->hp_effect_rate(), 0.4, 0.001);
}

TEST_F(Targeting, ComesAndGoesWithTheLockOn) {
  Net_Monster &wolf = stage.addMonster("wolf", {120, 0}), &sprite = stage.addMonster("bog_sprite", {-120, 0}, 50);
  const kv_Ref<Net_Monster> third = &stage.addMonster("wolf", {0, 80}, 70);

  // The later lock wins, as the sprite's 50 points tell; the wolf has 1000.
  lockOn(wolf), lockOn(sprite);  // within one frame
  stage.run(60);
  EXPECT_EQ(shown("label_hp"), "50/1000");
  // A release followed by a new lock in the same frame must not leave the gauge hidden or on the
  // old target.
  stage.player().SetLockOnTarget(0), lockOn(wolf);
  stage.run(60);
  EXPECT_EQ(shown("label_hp"), "1000/1000");

  const kv_Vector3D place = wolf.CurPos();
  // The lock itself is not touched: distance alone hides the gauge, and coming back shows it
  // without a new lockOn().
  wolf.ResetPos(place + kv_Vector3D{3000, 0});
  stage.run(100);
  EXPECT_FALSE(isShown());
  wolf.ResetPos(place);
  stage.run(300);
  EXPECT_TRUE(isShown());

  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = wolf.ID()});
  stage.run(300);
  EXPECT_FALSE(isShown());

  lockOn(*third);
  stage.run(60);
  EXPECT_EQ(shown("label_hp"), "70/1000");
  // The second way to lose a target: it leaves without a death notice.
  third->vanish();
  stage.run(300);
  EXPECT_FALSE(isShown());
  // The sprite was a target earlier, so a hit on it must not bring the gauge back.
  stage.tell(stage.damage(sprite, 0, 0, 10));  // nobody listens to it any more
  stage.run(60);
  EXPECT_FALSE(isShown());
}

TEST_F(Targeting, TellsWhatABossIsImmuneTo) {
  // The row is changed before the wolf is added and locked on, so that the gauge meets a boss from
  // the start.
  const ChangedRow row(kv_DataFactory::Monster().Get(MonsterCID::names().value("wolf")));
  row->m_eGrade = MonsterGradeType::Boss;
  row->m_OnlyDisplayLv = "??";
  row->m_Immune_Info.m_eImmune_Restriction_Type = ImmuneRestrictionType::Action;
  row->m_Immune_Info.m_eImmune_Element_Type = ElementalType::Fire;
  lockOn(stage.addMonster("wolf", {120, 0}));
  stage.run(300);
  EXPECT_EQ(shown("label_lv"), "??");
  EXPECT_TRUE(stage.sees(Id::MissionTargetingGuage, "group_immune03"));
  EXPECT_FALSE(stage.sees(Id::MissionTargetingGuage, "group_immune04"));
  stage.picture("boss");
}

// --- The goal ---

TEST_F(MissionPanels, TheGoalReadsOnAsOneLine) {
  open();
  auto& panel = *static_cast<MissionDoingInfo_UI*>(kv_UIMgr::INST->ckey_active(Id::MissionDoingInfo));
  // The bar marks where the first label ends and the second goes on, so a wrong cut shows in the
  // comparison.
  const auto shown = [&] {
    stage.run(20);
    return label(Id::MissionDoingInfo, "label_mission") + "|" + label(Id::MissionDoingInfo, "label_mission_cnt");
  };
  // Long texts are cut after 16 characters, even within a word: "Protect the slui" and "ce gate".
  // The 14 characters of "Clear the wood" fit and leave the second label empty, while a count goes
  // into the second label however short the text is.
  const struct {
    const char *mission, *goal;
  } cases[] = {
      {"forest_01", "Clear the wood|"},
      {"bog_01", "Bog sprites |(0/10)"},
      {"mill_01", "Protect the slui|ce gate"},
      {"dragon_01", "Defeat the thirs|ty dragon"},
  };
  for (const auto& one : cases) {
    panel.InitMissionInfo(*missionRow(one.mission));
    EXPECT_EQ(shown(), one.goal) << one.mission;
    stage.picture(one.mission);
  }

  const int sprite = MonsterCID::names().value("bog_sprite"), wolf = MonsterCID::names().value("wolf");
  // The loop has left the panel on dragon_01. The notices carry the id of bog_01, which open() has
  // set, and the panel must show that goal again.
  notify(Notify::Begin);
  notify(Notify::TargetKill, sprite, 7);
  EXPECT_EQ(shown(), "Bog sprites |(7/10)");
  notify(Notify::TargetKill, wolf, 1);  // a sector's own target
  notify(Notify::TimeOver);
  EXPECT_EQ(shown(), "Bog sprites |(7/10)");
  // The display stops at the goal: a count of 12 still reads 10 of 10.
  notify(Notify::TargetKill, sprite, 12);
  EXPECT_EQ(shown(), "Bog sprites |(10/10)");

  const ChangedRow row(mission);
  // With this clear type the number sent is what remains, so 6 of 10 are shown as 4 done.
  row->m_Control.m_eClear_Type = MissionClearType::ZoneCounter;
  notify(Notify::StageObject, 6);
  EXPECT_EQ(shown(), "Bog sprites |(4/10)");
}

// --- The time ---

struct Clock : MissionPanels, testing::WithParamInterface<int> {};

// Runs once for a single and once for a shared mission, and both must show the same times. The
// limit of 33 s is written into the row before the timer opens.
TEST_P(Clock, CountsFromTheStart) {
  open();
  const ChangedRow row(mission);
  row->m_eMultiPlay = GetParam();
  row->m_Control.m_nLimit_TimeSec = 33;
  const auto time = [&] { return label(Id::MissionTimer, "label_mission_time"); };

  kv_UIMgr::INST->ckey_active(Id::MissionTimer);
  notify(Notify::Begin);
  // A second passes after the Begin notice without being counted, as the mission has not started.
  stage.run(1000);
  EXPECT_EQ(time(), "00:33");
  start();
  stage.run(2000);
  notify(Notify::SectorClear);  // only among several users the first notice after the start sets the time
  // About 2060 ms have run since the start: 2000 here and the short runs inside start() and
  // notify(). That leaves 30.94 s, which is shown rounded down.
  EXPECT_EQ(time(), "00:30");
  stage.picture("counting");

  stage.run(1000);
  int hidden = 0;
  // A hundred looks 20 ms apart cover two seconds. An empty label adds 1, so the text has to be
  // blank for roughly 0.8 s of them.
  for (int i = 0; i < 100; ++i) stage.run(20), hidden += time().empty();
  EXPECT_NEAR(hidden, 40, 6) << "it blinks";
  // Longer frames from here on, so the remaining half minute takes far fewer of them.
  stage.frameMs = 100;
  stage.run(18500);
  // Waiting for a blank and then for its end puts the picture at the beginning of a visible phase;
  // about 9 s are left by then.
  stage.until([&] { return time().empty(); }, 1000);
  stage.until([&] { return !time().empty(); }, 1000);
  stage.picture("red");
  // This runs past the limit, and the clock must stop at zero instead of going below it.
  stage.run(12000);
  EXPECT_EQ(time(), "00:00");
}
INSTANTIATE_TEST_SUITE_P(InBothModes, Clock, testing::Values(MissionPlayType::Single, MissionPlayType::Multi));

// --- Brief and pause ---

struct Brief : MissionPanels {
  Brief() {
    // Counts the start requests; returning true by way of the comma keeps the handler to one
    // expression.
    kv_DefClientPacket::INST().onSend<CPacket_MISSION_START_REQ>([this](auto&) { return ++starts, true; });
  }
  // The screen has to be awake before the Begin notice arrives, as it is this notice that fills in
  // the conditions.
  void openBrief() {
    open();
    kv_UIMgr::INST->ckey_force_awake_immediately(Id::MissionBrief);
    notify(Notify::Begin);
    stage.until([&] { return stage.sees(Id::MissionBrief, "label_condition_desc"); });
  }
  // Tells the brief that loading is done, which is what brings up its confirm button; the Begin
  // notice alone does not.
  void loaded() {
    kv_UserDB::MissionModel().DispatchEventWith(Event::BEGIN_MISSION, int(mission->m_cidKey));
    stage.run(200);
  }
  int starts = 0;
};

TEST_F(Brief, StartsTheMissionOnceItHasLoaded) {
  openBrief();
  EXPECT_EQ(label(Id::MissionBrief, "label_condition_desc"), "Bog sprites to defeat: 10");
  EXPECT_EQ(label(Id::MissionBrief, "label_condition_fail_desc"), "You have 300 s.");
  EXPECT_FALSE(stage.sees(Id::MissionBrief, "btn_confirm"));
  stage.back();  // must not start it either
  EXPECT_EQ(starts, 0);
  loaded();
  stage.picture("brief");
  // The place is worked out once, so the second tap lands there whatever the first has done to the
  // button. Both together may send one request.
  const kv_Point middle = middleOf(stage, {Id::MissionBrief, "btn_confirm"});
  stage.tapAt(middle), stage.tapAt(middle);
  EXPECT_EQ(starts, 1);
}

TEST_F(Brief, WaitsForAPauseThatCameFirst) {
  open();
  kv_UIMgr::INST->ckey_force_awake_immediately(Id::MissionBrief);
  loaded();
  // The pause opens before the Begin notice here. The brief must neither replace it nor get lost,
  // and it follows once the player resumes.
  MissionBrief_UI::ActiveMissionBrief(true);
  notify(Notify::Begin);
  stage.run(500);
  EXPECT_TRUE(stage.sees(Id::MissionBrief, "btn_resume"));
  stage.tap(Id::MissionBrief, "btn_resume");
  stage.run(500);
  EXPECT_TRUE(stage.sees(Id::MissionBrief, "btn_confirm"));
}

TEST_F(Brief, PausesASingleMission) {
  open();
  kv_UIMgr::INST->ckey_active(Id::MissionTimer);
  notify(Notify::Begin), start();
  stage.run(300);
  // The brief is closed first, so that the call below opens it as a pause screen.
  kv_UIMgr::INST->ckey_deActive(Id::MissionBrief);
  stage.run(300);

  const auto time = [&] { return label(Id::MissionTimer, "label_mission_time"); };
  MissionBrief_UI::ActiveMissionBrief(true);
  stage.wait(300);
  const std::string before = time();
  stage.wait(3000);
  stage.picture("pause");
  EXPECT_EQ(time(), before);
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
  // The back key resumes just as the button does, and two seconds later the time must have moved.
  stage.back();
  stage.wait(2000);
  EXPECT_NE(time(), before);

  // Its question goes with it, and so does the pause.
  MissionBrief_UI::ActiveMissionBrief(true);
  stage.tap(Id::MissionBrief, "btn_stop_mission");
  stage.wait(300);
  stage.picture("question");
  EXPECT_TRUE(stage.sees("OK"));
  stage.client().LeaveRunning();
  // The screens are torn down with the question still open. The pause is asked of a static helper
  // and could outlive them, so it is checked separately.
  kv_UIMgr::INST->DestoryForce();
  stage.wait(100);
  EXPECT_FALSE(stage.sees("OK"));
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
}

TEST_F(Brief, LetsOthersFightOn) {
  open();
  const ChangedRow row(mission);
  // Whether the mission is shared decides if the pause screen stops the time, so the row is
  // changed before that screen opens.
  row->m_eMultiPlay = MissionPlayType::Multi;
  MissionBrief_UI::ActiveMissionBrief(true);
  stage.wait(300);
  EXPECT_TRUE(stage.sees(Id::MissionBrief, "btn_resume"));
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  // The end of the mission closes the pause screen, and a later call must not open it again.
  notify(Notify::End);
  stage.wait(300);
  EXPECT_FALSE(stage.isOpen(Id::MissionBrief));
  MissionBrief_UI::ActiveMissionBrief(true);  // it is over
  EXPECT_FALSE(stage.isOpen(Id::MissionBrief));
}

// --- The chain ---

TEST_F(MissionPanels, TheChainHurriesTowardsItsEnd) {
  open();
  auto& chain = *static_cast<SkillConnect_UI*>(kv_UIMgr::INST->ckey_active(Id::SkillConnect));
  // Taken once by reference, so the checks below read the current picture and colour of the units
  // digit.
  const auto& units = static_cast<kv_ImageMaterial&>(stage.control({Id::SkillConnect, "connect_unitdigit_img"}));
  const auto sees = [&](const char* id) { return stage.sees(Id::SkillConnect, id); };
  const auto isRed = [&] { return units.LocalColor().MG() == 0; };
  // A chain of 0 shows no digits, and one of 7 only the units.
  chain.SetConnectCnt(0);
  stage.run(40);
  EXPECT_FALSE(sees("connect_unitdigit_img"));
  chain.SetConnectCnt(7);
  stage.run(40);
  EXPECT_EQ(units.material(), 1410);
  EXPECT_FALSE(sees("connect_tensdigit_img"));

  // The count and the buff text are given together; the text is checked once the slide has had
  // time to finish.
  chain.SetConnectCnt(120, 2), chain.SetBufValue("Defence +40%");
  stage.run(400);
  stage.picture("slide");
  EXPECT_EQ(units.material(), 6);
  stage.run(1500);
  EXPECT_EQ(label(Id::SkillConnect, "connect_buf_label"), "Defence +40%");
  stage.picture("buff");

  // Six seconds pass in the pause without turning the digits red, while two after resuming are
  // enough: the chain's remaining time stands still meanwhile.
  chain.OnMsgPause();
  stage.frameMs = 100;
  stage.run(6000);
  EXPECT_FALSE(isRed());
  chain.OnMsgResume();
  stage.run(2000);
  EXPECT_TRUE(isRed());
  stage.picture("ending");
  // A new count starts the time afresh, and the colour is back at once, before another frame has
  // run.
  chain.SetConnectCnt(12);
  EXPECT_FALSE(isRed());
  chain.OnMsgSkillConnectEnd();
  stage.run(40);
  EXPECT_FALSE(sees("connect_count_group") || sees("connect_buf_group"));
}

// --- The radar ---

TEST_F(MissionPanels, TheRadarPointsAtTheFarEnemies) {
  open();
  kv_UIMgr::INST->ckey_active(Id::BattleMinimap);
  // The distances are added out of order with those below, so the checks can tell whether the
  // markers are sorted.
  for (const double x : {600, 700, 900, 1600, 2100}) stage.addMonster("wolf", {x, 0});
  for (const double y : {-1000, 1000, 1700}) stage.addMonster("wolf", {-10, y});
  stage.run(2100);
  stage.picture("radar");
  auto* const frame = kv_UIMgr::INST->ckey_find(Id::BattleMinimap);
  // Puts the position and one colour part of a marker into a single text, or gives "hidden", so
  // that each check is one comparison.
  const auto marker = [&](int i) -> std::string {
    auto& radar = static_cast<kv_CoreLayerUI&>(*frame->FindCustomId("group_minimap")->Children().at(0));
    const auto& group = radar.FindCustomId_Safety("enemy_" + std::to_string(i));
    const auto& colour = radar.FindCustomId_Safety("enemy_color_" + std::to_string(i)).LocalColor();
    return group.visible() ? fmt::format("{},{} {:.2f}", group.local_x(), group.local_y(), colour.MG()) : "hidden";
  };
  EXPECT_EQ(marker(0), "45,0 0.00");    // 700: the one at 600 is in reach
  EXPECT_EQ(marker(1), "45,0 0.29");    // 900
  EXPECT_EQ(marker(2), "-35,44 0.29");  // below the player, and a little to the left
  // The enemy at y 1000 appears at -69 and the one at -1000 at 44: the world's y grows upwards and
  // the screen's downwards.
  EXPECT_EQ(marker(3), "-35,-69 0.29");
  // This is the enemy at 1600. Markers go by distance, so it follows the two at about 1000 and
  // comes before the one at 1700, although it was added earlier than either pair.
  EXPECT_EQ(marker(4), "45,0 0.72");

  // Folding hides the map but leaves the button, whose label then names what it brings back.
  stage.tap(Id::BattleMinimap, "btn_control");
  stage.run(200);
  EXPECT_FALSE(stage.sees(Id::BattleMinimap, "group_minimap"));
  EXPECT_EQ(label(Id::BattleMinimap, "btn_control"), "Radar");
  stage.picture("folded");
}

}  // namespace
