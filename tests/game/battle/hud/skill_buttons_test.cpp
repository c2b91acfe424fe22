/*
 * Drives the skill buttons with events sent by hand and checks the state, text and place that
 * their rows take on. The usual path is `play`, `showPlayer`, an event on the player or a call on
 * the layer, a few frames, and then a look at the controls. Whether `play` comes before or after
 * `showPlayer` matters, since a row made before the scene plays waits for the start of the
 * mission. The tests at the end switch the scene to multi mode first, for the rows of other users
 * and the change with a partner.
 */
#include <sstream>

#include "base/time/time_helper.h"
#include "game/actors/net_fellow.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/battle/hud/skill_field.h"
#include "player/monitors.h"
#include "player/progress/mission_model.h"

namespace {

using SkillButtons = SkillField;

// Indexed by the value of GetState(), so the order has to follow the button's enumerators, from 0
// for "none" to 13 for "start".
constexpr const char* STATES[] = {"none",   "disabled", "enabled",     "lit",    "glows",    "pushed",  "cancel",
                                  "launch", "cooling",  "cooling end", "locked", "unlocked", "waiting", "start"};

// `steps` holds words parted by blanks, some with "=" and milliseconds. `states` holds one name
// for each step, each followed by a blank, the last one too, because the two strings are compared
// whole: "tap error" gives "pushed enabled ".
struct Case {
  const char* name;
  const char* steps;  // what happens to the skill, each followed by two frames
  const char* states;
};

TEST_F(SkillButtons, FollowTheirSkillFromTheTapToTheEndOfItsCoolDown) {
  // A plain "cool" during the launch shows only once the launch display is over: in "accepted" the
  // button still says "launch" after cool=3000 and says "cooling" after the next 1500 ms. A
  // "forced" one shows at once. "unanswered" brackets the time a pushed button waits for its
  // answer: still pushed after 1800 ms, enabled again 400 ms later. Each story has to end in
  // "enabled", because the next one starts with the same button.
  const Case cases[] = {
      {"accepted", "tap launch cool=3000 wait=1500 wait=1400 end", "pushed launch launch cooling cooling enabled "},
      {"refused", "tap error", "pushed enabled "},
      {"cancelled while it casts", "tap launch cancel wait=1500", "pushed launch launch enabled "},
      {"chased for longer than a button waits", "tap wait=3000 launch forced=3000 end",
       "pushed enabled enabled cooling enabled "},
      {"no cool-down", "tap launch cool=0 end wait=1500", "pushed launch launch launch enabled "},
      {"cooled before its effect has ended", "tap launch cool=60 end wait=1500",
       "pushed launch launch launch enabled "},
      {"unanswered", "tap wait=1800 wait=400", "pushed pushed enabled "},
      {"cast by itself", "launch forced=3000 end", "enabled cooling enabled "},
  };
  play();
  showPlayer();
  SkillButtonEx& wall = button("shield_wall");
  kv_SkillData& record = *player->SkillManager().SkillSlot().GetSkill(skill("shield_wall"));
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    // A tap sends a request that locks further ones for a while. Without this wait the next case
    // could tap while the lock of the last one still holds.
    robot.until([] { return !kv_NetSendLocker::INST().IsLock(CPacket_SKILL_BEGIN_REQ::ID.number); });
    std::string states;
    std::istringstream steps(one.steps);
    for (std::string step; steps >> step;) {
      // A word without "=" counts as 0 ms.
      const int ms = step.find('=') == std::string::npos ? 0 : std::stoi(step.substr(step.find('=') + 1));
      const int cid = record.skillCID();
      if (step == "tap") robot.tap(Target(wall, "icon_skill"));
      if (step == "launch") player->dispatchEventNow(Skill::SKILL_LAUNCHED, cid);
      if (step == "error") player->dispatchEventNow(Skill::SKILL_ERROR, cid);
      if (step == "cancel") player->dispatchEventNow(Skill::SKILL_CANCEL, cid);
      if (step.starts_with("wait")) robot.wait(ms);
      if (step.starts_with("cool") || step.starts_with("forced")) {
        // The event carries no time, only the skill and whether it is forced, so the remaining
        // time has to be in the record before it is sent.
        record.mRemainCoolTime = ms;
        player->dispatchEventNow(Skill::SKILL_COOLTIME_BEGIN, cid, step.starts_with("forced"));
      }
      // In "accepted" the waits add up to 2900 of 3000 ms, so the rest is cleared by hand before
      // the end is announced.
      if (step == "end") {
        record.mRemainCoolTime = 0;
        player->dispatchEventNow(Skill::SKILL_COOLTIME_END, cid);
      }
      // Qualified because the local string stream `steps` hides the method.
      SkillField::steps(2);
      states += std::string(STATES[wall.GetState()]) + " ";
    }
    EXPECT_EQ(states, one.states);
    robot.wait(250);
    // However the story went, the button must be back at its full size a quarter of a second
    // later.
    EXPECT_EQ(wall.tween_scale_push(), 1);
  }
}

TEST_F(SkillButtons, AreLockedWhileARequestIsOut) {
  // Made before `play`, so the buttons wait for the mission event sent below.
  showPlayer();
  SkillButtonEx &cleave = button("cleave"), &wall = button("shield_wall");
  EXPECT_EQ(wall.GetState(), SkillButtonEx::E_STATE_WAIT_MISSION);
  robot.picture("before the start");
  play();
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::START_MISSION, 1);
  addWolf(WOLF, 80);
  // Cleave can be cast only with a target, which the end of this test shows by taking it away
  // again.
  player->SetLockOnTarget(WOLF);
  steps(4);
  EXPECT_EQ(cleave.GetState(), SkillButtonEx::E_STATE_ENABLED);

  robot.tap(Target(wall, "icon_skill"));
  steps(2);
  EXPECT_EQ(casts, "shield_wall; ");
  EXPECT_EQ(cleave.GetState(), SkillButtonEx::E_STATE_NETWORK_LOCK);
  // Taps a bare point, 20 units inside the icon's box, while the button is locked. `casts` must
  // stay as it was, since no second request may leave before the first is answered.
  robot.tapAt({robot.box(Target(cleave, "icon_skill")).x + 20, robot.box(Target(cleave, "icon_skill")).y + 20});
  steps(2);
  EXPECT_EQ(casts, "shield_wall; ");
  // The answer to the one skill also frees the other button.
  player->dispatchEventNow(Skill::SKILL_LAUNCHED, wall.GetSKillCID());
  steps(2);
  EXPECT_EQ(cleave.GetState(), SkillButtonEx::E_STATE_ENABLED);

  player->SetLockOnTarget(0);
  steps(3);
  EXPECT_EQ(cleave.GetState(), SkillButtonEx::E_STATE_DISABLED) << "it needs a target";
}

TEST_F(SkillButtons, HearNothingMoreAfterAReset) {
  showPlayer();
  // Reset comes before the start of the mission, so the event below, which would wake the buttons
  // of a live row, must leave these waiting.
  row(player->ID()).Reset();
  play();
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::START_MISSION, 1);
  steps(4);
  EXPECT_EQ(button("shield_wall").GetState(), SkillButtonEx::E_STATE_WAIT_MISSION);
}

TEST_F(SkillButtons, AreDarkWhileTheirActorLies) {
  play();
  showPlayer();
  const auto isLit = [&] { return button("shield_wall").GetState() == SkillButtonEx::E_STATE_ENABLED; };
  EXPECT_TRUE(isLit()) << "it needs no target";
  player->OnDie(0, 0, false);
  robot.wait(500);
  EXPECT_FALSE(isLit());
  // The warning alone lights the buttons again; the test sends no further event of a revival.
  player->onReviveWarning();
  robot.wait(500);
  EXPECT_TRUE(isLit());
}

TEST_F(SkillButtons, StandInARowForEachOfTheParty) {
  play();
  // Ids 41, 42 and 43 put the fellows at 640, 680 and 720, so that they do not stand on one spot.
  const auto fellow = [&](std::uint32_t id, std::string_view key) {
    const CFellowData record = PlayerField::fellow(key);
    return kv_Ref<Net_CoreEntity>(
        &add(kv_MakeEntity<Net_Fellow>(id, id, int(record.m_FellowCID), int(record.m_ClassCID), EntityType::FELLOW, 5,
                                       2, AllianceType::Blue),
             40.0 * id - 1000));
  };
  const auto bram = fellow(41, "bram"), odile = fellow(42, "odile");
  showPlayer();
  const auto tamsin = fellow(43, "tamsin");
  // Tamsin joins after the player's row was made and is given a row by hand. The second call must
  // find that row and not add a fifth.
  layer->CreateSkillButtonGroup(tamsin.get(), nullptr);
  layer->CreateSkillButtonGroup(tamsin.get(), nullptr);
  robot.wait(300);
  robot.picture("four rows");
  EXPECT_EQ(all<SkillButtonGroup>().size(), 4U);
  EXPECT_EQ(skillsOf(row(player->ID())), "cleave shield_wall ");
  EXPECT_EQ(skillsOf(row(41)), "shield_wall ");

  const int top = row(43).local_y();
  EXPECT_GT(top, 100);
  // A row made later stands higher up, with the smaller y.
  EXPECT_LT(top, row(42).local_y());
  odile->SetDeadTag();
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DIE_ACTOR, 42U, 0);
  // Time enough for the fallen fellow's row to slide out to the left. It still exists at this
  // point, or `row` would fail.
  robot.wait(600);
  EXPECT_LT(row(42).local_x(), -200);
  bram->dispose();  // before its row
  robot.wait(600);
  // The row that has gone is the fallen 42's. The row of 41 outlives its disposed owner and is
  // still found below, so the three are the player's, 41's and 43's.
  EXPECT_EQ(all<SkillButtonGroup>().size(), 3U);
  EXPECT_EQ(row(43).local_y(), top) << "the rows above keep their gap";
  // Resetting a row whose owner is already disposed must work, and so must removing it with the
  // others.
  row(41).Reset();
  layer->RemoveSkillButtonPartyGroupAll();
  steps(2);
  EXPECT_TRUE(all<SkillButtonGroup>().empty());
}

TEST_F(SkillButtons, OfTheDragonTakeThePlaceOfThePlayers) {
  play();
  showPlayer();
  layer->CreateSkillButtonGroup_Dragon(player.get(), DragonFormCID::names().value("ashwing_2"));
  // Hides the player's own row but keeps it, so the dragon's group can take its height.
  layer->SetVisibleSkillBtnGroup_Party(player.get(), false);
  steps(3);
  DragonSkillBtnGroup& dragon = *all<DragonSkillBtnGroup>().front();
  EXPECT_EQ(skillsOf(dragon), "dragon_breath fireball ");
  EXPECT_EQ(dragon.local_y(), all<SkillButtonGroup>().front()->local_y());
  EXPECT_FALSE(robot.sees(Target(button("cleave"))));
  // No frame passes from here to the check, so the label has to be right as soon as the group is
  // shown.
  player->Stats().Set(kv_EStatsBasic::HP, 7);
  layer->SetVisibleSkillBtnGroup_Dragon(true);
  EXPECT_TRUE(text(dragon, "label_hp").starts_with("7/"));
  robot.picture("dragon");

  // Without the player's own row, and without a form.
  layer->RemoveSkillBtnExtraGroupAll();
  layer->RemoveSkillButtonPartyGroupAll();
  // There is no form 99999: the group is made all the same, only without skills, and finds a
  // height of its own with no player's row to go by.
  layer->CreateSkillButtonGroup_Dragon(player.get(), 99999);
  steps(2);
  EXPECT_EQ(skillsOf(*all<DragonSkillBtnGroup>().front()), "");
  EXPECT_GT(all<DragonSkillBtnGroup>().front()->local_y(), 300);
}

TEST_F(SkillButtons, AreLeftOutWithoutDocumentsOrAClass) {
  play();
  // First the player's real class, read before the loop changes it, then two values without a
  // class. Even the first gives no buttons, as the group is handed no documents.
  for (const int itsClass : {player->Stats().GetInt(kv_EStatsBasic::CLASS_TYPE), 0, 99999}) {
    player->Stats().Set(kv_EStatsBasic::CLASS_TYPE, itsClass);
    const auto group = kv_ControlFactory::Create<SkillButtonGroup>();
    group->Initialize();
    group->InitSkillButton(player.get(), nullptr, {});
    // Each of these calls meets a group without buttons and has to pass quietly.
    player->dispatchEventNow(kv_EventType_NetEntity::UPDATE_DAMAGE_HP, 5);
    player->dispatchEventNow(Skill::SKILL_LAUNCHED, skill("cleave"));
    group->ViewOtherName("Nell"), group->SetUserNumber(2), group->DieMultiView(true), group->SnapShotByRevive();
    group->Update(0.1);
    robot.wait(1100);
    // No skill names, followed by the user number, which still reads "1" although 2 was set above.
    EXPECT_EQ(skillsOf(*group) + group->GetUserNumber(), "1");
    group->dispose();
  }
}

TEST_F(SkillButtons, StandStillInAPauseAndMayBeLeftAtAnyMoment) {
  play();
  const CFellowData record = fellow();
  add(kv_MakeEntity<Net_Fellow>(41, 41, int(record.m_FellowCID), int(record.m_ClassCID), EntityType::FELLOW, 5, 2,
                                AllianceType::Blue),
      50);
  showPlayer();
  SkillButtonEx& wall = button("shield_wall");
  // The label rounds up: 9500 ms less the 200 waited for is 9300, shown as "10". The 3000 ms of
  // the pause must not count, so 2000 ms after it 7300 remain, shown as "8". Had the pause
  // counted, 4300 would show as "5".
  player->SkillManager().SkillSlot().GetSkill(wall.GetSKillCID())->mRemainCoolTime = 9500;
  player->dispatchEventNow(Skill::SKILL_COOLTIME_BEGIN, wall.GetSKillCID(), true);
  robot.wait(200);
  const auto seconds = [&] { return wall.FindCustomId<kv_TextLabel>("label_cooldown")->text(); };
  EXPECT_EQ(seconds(), "10");
  MissionBrief_UI::ActiveMissionBrief(true);
  robot.wait(3000);
  EXPECT_EQ(seconds(), "10");
  robot.back();
  robot.wait(2000);
  EXPECT_EQ(seconds(), "8");

  // Sets several things going at once, a pushed button, a row that leaves, a chain display and a
  // pause, so that the mission is left in the middle of them.
  wall.ChangeStateForce(SkillButtonEx::E_STATE_PUSH);
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DIE_ACTOR, 41U, 0);
  auto* const chain = kv_WakeScreen<SkillChainReceiver>(UIFileCID::SkillConnect);
  chain->SetConnectCnt(12, 1);
  chain->SetBufValue("Stronger");
  steps(2);
  MissionBrief_UI::ActiveMissionBrief(true);
  steps(2);
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
  robot.client().LeaveRunning();
  kv_UIMgr::INST->DestoryForce();
  robot.wait(1500);
  // Leaving must also lift the pause, or time would stand still for whatever comes next.
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
}

// --- Several users ---

struct SkillButtonsOfSeveral : SkillField {
  // The base has already opened the layer, but before multi mode was set, so it is opened again
  // and emptied of its rows.
  SkillButtonsOfSeveral() {
    Step_MissionPlay::running()->SetMultiMode();
    openLayer();
    play();
  }
};

TEST_F(SkillButtonsOfSeveral, ShowTheOthersStateAndFollowTheirPartners) {
  kv_UserDB::MissionModel().BeginMission(MissionCID::names().value("forest_01"));
  showPlayer();
  // The line break in the name must not reach the label, which reads "Willow".
  Net_User& stranger = add(makeUser(STRANGER, 1, "Wil\nlow"), 100);
  stranger.Stats().Set(kv_EStatsBasic::MAXHP, 900), stranger.Stats().Set(kv_EStatsBasic::HP, 450);
  const CFellowData record = fellow("odile");
  Net_User_Partner& partner =
      bind(stranger, qd_EntityCreationHelper::CreateUserMultiSwitchingFellow(77, &BASICS, &record));
  layer->CreateSkillButtonGroup_MultiUser(&stranger);
  layer->SetPeopleNumber(&stranger, 2), layer->SetPeopleNumber(player.get(), 1);
  // The partner's picture is not there at once, and the rows are looked at only when it is.
  robot.until([&] { return partner.Snapshot(); });
  robot.wait(300);
  SkillButtonGroup& theirs = row(STRANGER);
  EXPECT_EQ(text(theirs, "label_name"), "Willow");
  EXPECT_EQ(text(theirs, "label_hp"), "450/900");
  EXPECT_EQ(theirs.GetUserNumber(), "{#22P#}");
  robot.picture("two users");

  layer->PlayDieViewBar(&stranger, true);
  robot.wait(1100);
  EXPECT_EQ(text(theirs, "label_hp"), "Cannot fight");
  // Changes only the words of a row that already shows a fallen user. Ending that view brings the
  // hit points back.
  layer->DieLabelState(&stranger, true);
  robot.wait(600);
  EXPECT_EQ(text(theirs, "label_hp"), "Reviving");
  layer->PlayDieViewBar(&stranger, false);
  robot.wait(1100);
  EXPECT_EQ(text(theirs, "label_hp"), "450/900");

  // Both halves are needed for a change: one asks, the other accepts. The row then belongs to 77
  // and `row(STRANGER)` would no longer find it, which is why the reference `theirs` is kept.
  stranger.RequestTag(), partner.AcceptTag();
  steps(3);
  EXPECT_EQ(theirs.ownerId(), 77U);
  EXPECT_EQ(text(theirs, "label_hp"), "400/500");
  partner.RequestTag(), stranger.AcceptTag();
  steps(3);
  EXPECT_EQ(theirs.ownerId(), std::uint32_t(STRANGER));

  layer->PlayDieViewBar(&stranger, true);  // which ends with the row
  // The owner goes while the row still plays its change. Afterwards only the player's row is left.
  stranger.dispose();
  robot.wait(1500);
  EXPECT_EQ(all<SkillButtonGroup>().size(), 1U);
}

TEST_F(SkillButtonsOfSeveral, OfferTheChangeWithThePartner) {
  kv_UserDB::MissionModel().BeginMission(MissionCID::names().value("forest_01"));
  showPlayer();
  Net_Player_Partner& partner = addPartner();
  robot.until([&] { return partner.Snapshot(); });
  layer->CreateSkillButtonGroup_Partner(&partner);
  // A hidden row stays in the layer, so its skills can still be listed below.
  layer->SetVisibleSkillBtnGroup_Partner(false);
  layer->CreateFellowSwitchingBtnGrp(player.get());
  robot.wait(300);
  auto& switching = *all<SkillButtonGroup_FellowSwitching>().front();
  EXPECT_EQ(skillsOf(row(PARTNER)), "war_banner ");
  EXPECT_EQ(text(switching, "label_partner_hp"), "400/500");
  robot.picture("partner waits");

  // The owner is the one who acts, while the label shows the hit points of the one who waits. So
  // it reads 400/500, the partner's, now and no longer does once the partner acts.
  EXPECT_EQ(switching.Owner(), player.get());
  player->SetToPartnerTurn(), partner.SetToMyTurn();
  steps(3);
  EXPECT_EQ(switching.Owner(), &partner);
  EXPECT_TRUE(text(switching, "label_partner_hp") != "400/500");

  const auto isDim = [&] { return switching.FindCustomId("group_skillbtn_slot")->LocalColor().getAlpha() < 1; };
  // The table is set before the event is sent, and cleared before the event of the end. It is
  // static, so an entry left behind would reach later tests.
  UserTables::UserTransformedTable[player->ID()] = true;
  player->dispatchEventNow(kv_EventType_NetEntity::TRANSFORMER_DRAGON_TRANSFORM);
  EXPECT_TRUE(isDim());
  UserTables::UserTransformedTable.clear();
  player->dispatchEventNow(kv_EventType_NetEntity::TRANSFORMER_DRAGON_TRANSFORM_END);
  EXPECT_FALSE(isDim());
  // The partner acts at this moment, so the fall dims the button, and the player's revival must
  // not undo that. The mark of the fallen belongs to the one who waits and appears only after the
  // change back.
  partner.dispatchEventNow(kv_EventType_NetEntity::DIE_ENTITY, std::uint32_t(PARTNER));
  player->dispatchEventNow(kv_EventType_NetEntity::REVIVE_ENTITY);
  EXPECT_TRUE(isDim());
  const auto hasFallen = [&] { return switching.FindCustomId("label_die")->visible(); };
  EXPECT_FALSE(hasFallen()) << "the one who waits is well";
  partner.SetToPartnerTurn(), player->SetToMyTurn();
  steps(3);
  EXPECT_TRUE(hasFallen());
  EXPECT_FALSE(switching.FindCustomId("label_partner_hp")->visible());
  robot.picture("partner has fallen");
}

}  // namespace
