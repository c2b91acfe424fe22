/*
 * Checks how earned experience is counted up after a mission, first as bare numbers and then on
 * the page that shows them. Both parts follow one order: the player and fellows are set to their
 * old experience, storeOldValues remembers it, the models are raised to the new experience, and
 * only then does the counting begin. It has to start at the remembered values and end exactly
 * where the models already stand. The models and the remembered values are global, so the order
 * matters and the fixtures put back what they switched.
 */
#include "game/results/pages/exp_page.h"

#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "data/tables/characters/fellow_tables.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "rules/sample_rules.h"
#include "rules/stats/experience.h"
#include "rules/stats/old_values.h"
#include "rules/stats/total_stats.h"
#include "sound/sound_manager.h"
#include "support/stages/item_stage.h"
#include "ui/controls/image_material.h"

namespace {

using namespace qd_CharStatsHelper;

// totalOf(level) is the total experience at which that level is left, and reaching it exactly is
// enough. If totalOf(1) is 100, then 99 gives level 1 and 100 gives level 2. At the highest level
// the loop stops without asking for a total.
int levelWith(int exp, int highest, auto totalOf) {
  int level = 1;
  while (level < highest && exp >= totalOf(level)) ++level;
  return level;
}

// Takes totals, not the experience within a level, and derives both levels from them so that the
// numbers agree. The rest of the login data is copied from the model and goes back unchanged
// through UpdateLevelUp.
void setPlayer(int exp, int classExp) {
  CLoginUserData login = kv_UserDB::UserStatusModel().userData();
  CUserData& user = login.m_UserBasicInfo;
  user.m_nExp = exp, user.m_sLevel = levelWith(exp, GetPCMaxLv(), playerTotal);
  login.m_StatusInfo.m_nClassExp = classExp;
  user.m_sClassLevel = levelWith(classExp, GetPCMaxClassLv(), classTotal);
  kv_UserDB::UserStatusModel().UpdateLevelUp(login);
}

// Writes straight into the model's own data. The fellow has to be in the model already and its
// kind in the table, as neither pointer is checked. The totals depend on the fellow's row, unlike
// the player's.
void setFellow(std::uint32_t uid, int exp) {
  CFellowData& fellow = *kv_UserDB::FellowModel().GetFellowData(uid);
  const auto& row = *kv_DataFactory::Fellow().Get(fellow.m_FellowCID);
  fellow.m_unExp = std::uint32_t(exp);
  fellow.m_sLevel = levelWith(exp, GetFellowMaxLv(uid), [&](int level) { return fellowTotal(row, level); });
}

// --- The numbers ---

struct ExpBars : SampleRules {
  static constexpr std::uint32_t FELLOW = 5;

  ExpBars() {
    changePlayer();
    CFellowData bram;
    bram.m_FellowUID = FELLOW, bram.m_FellowCID = id<FellowCID>("bram"), bram.m_ClassCID = id<ClassCID>("wrestler");
    kv_UserDB::FellowModel().AddFellowData(bram);
    kv_UserDB::FellowModel().FormationInfos()[kv_FellowModel::CURRENT_FORMATION].push_back({.m_FellowUID = FELLOW});
  }
  // The models outlive the fixture, so the fellow and the changed player would otherwise reach the
  // next test.
  ~ExpBars() override { kv_RenewClientStates(); }

  // Turns a state into text, so that one comparison covers level, share and class and a failure
  // prints them together. Four decimals hide the rounding of the share.
  static std::string show(std::uint32_t uid, double level, double exp, double span, double classLevel, double classExp,
                          double classSpan) {
    if (uid == FELLOW) classLevel = 0;  // it is no part of a fellow's experience
    return fmt::format("{} {:.4f}, {} {}/{}", level, filledShare(exp, span), classLevel, classExp, classSpan);
  }
  static std::string shown(const RewardExpCharInfo& info) {
    return show(info.uidChar, info.nLevelCur, double(info.nExpCur), double(info.nExpMax), info.nClassLvCur,
                double(info.nClassExpCur), double(info.nClassExpMax));
  }
  // The same text from the player's or fellow's current data, the measure for what the counting
  // arrives at.
  static std::string modelOf(std::uint32_t uid) {
    const kv_StatDictionary stats = GetExpStat(uid);
    return show(uid, stats[E_STAT_TYPE_LEVEL], stats[E_STAT_TYPE_EXP], stats[E_STAT_TYPE_EXP_MAX],
                stats[E_STAT_TYPE_CLASS_LEVEL], stats[E_STAT_TYPE_CLASS_EXP], stats[E_STAT_TYPE_CLASS_EXP_MAX]);
  }
};

// The outcome must not depend on how many frames the counting takes, so each case runs in 1, 7 and
// 60 steps. The gains stop inside a level, exactly on its edge, several levels on, and at or
// beyond the highest one.
TEST_F(ExpBars, GoFromTheOldValuesToTheNewOnesInAnySteps) {
  const struct {
    const char* what;
    std::uint32_t uid;
    int exp, gain, classExp = 0, classGain = 0;
  } cases[] = {
      {"within a level", PLAYER, 110, 60, 10, 30},      {"just enough for a level", PLAYER, 0, 100},
      {"several levels at once", PLAYER, 50, 3000},     {"a class level", PLAYER, 0, 10, 190, 60},
      {"several class levels", PLAYER, 0, 10, 0, 1300}, {"to the highest level", PLAYER, 390000, 20000},
      {"at the highest level", PLAYER, 396900, 1000},   {"to the highest class level", PLAYER, 0, 10, 19000, 2000},
      {"a fellow that starts at 0", FELLOW, 0, 50},     {"a fellow that starts at 0 and rises", FELLOW, 0, 400},
      {"a fellow on its way", FELLOW, 300, 400},        {"a fellow at its highest level", FELLOW, 55740, 400},
  };
  for (const auto& c : cases)
    for (const int steps : {1, 7, 60}) {
      SCOPED_TRACE(fmt::format("{}, in {} steps", c.what, steps));
      const auto set = [&](int exp, int classExp) {
        if (c.uid == FELLOW) setFellow(FELLOW, exp);
        else setPlayer(exp, classExp);
      };
      set(c.exp, c.classExp);
      const std::string before = modelOf(c.uid);
      // Has to stand between the two calls of set: it keeps the old state, which the second call
      // overwrites in the models.
      storeOldValues();
      set(c.exp + c.gain, c.classExp + c.classGain);

      RewardExpCharInfo info;
      // ExpStat is the state after the gain; begin() still has to show the one before it.
      info.uidChar = c.uid, info.ExpStat = GetExpStat(c.uid);
      info.begin();
      EXPECT_EQ(shown(info), before);
      // Shares are differences of rounded running totals, so they add up to the gain exactly. A
      // gain of 100 in 7 steps gives 14, 14, 14, 15, 14, 14, 15. A gain of 10 in 60 steps has 50
      // shares of 0, which must do no harm either.
      for (int i = 0; i < steps; ++i)
        info.share(c.gain * (i + 1) / steps - c.gain * i / steps,
                   c.classGain * (i + 1) / steps - c.classGain * i / steps);
      EXPECT_EQ(shown(info), modelOf(c.uid));
    }
}

TEST_F(ExpBars, ARiseIsThatOfTheNumbersOnTheFellowsPage) {
  const CFellowData& bram = *kv_UserDB::FellowModel().GetFellowData(FELLOW);
  const auto hpAt = [&](int level) {
    // Cut to a whole number before the subtraction, as a player would subtract what is displayed:
    // 110.4 and 100.6 give 110 - 100 = 10, while the difference of 9.8 would be cut to 9.
    return int((*GetFellowStat(bram.m_FellowCID, level, bram.m_ClassCID, 1))[E_STAT_TYPE_HP_TOTAL]);
  };
  RewardExpCharInfo info;
  // Old and current class level are equal, so the rise comes from the level alone.
  info.uidChar = FELLOW, info.nClassLvOld = info.nClassLvCur = 1;
  for (int level = 1; level < 10; ++level) {
    info.nLevelOld = level, info.nLevelCur = level + 1;
    info.compareStats();
    EXPECT_EQ(info.nHpUp, hpAt(level + 1) - hpAt(level)) << level;
  }
}

TEST_F(ExpBars, BearWhatNoServerShouldSend) {
  setPlayer(0, 0);
  storeOldValues();
  // 99 and 0 belong to nobody the fixture has added, so begin() has to cope without data for them.
  for (const std::uint32_t uid : {PLAYER, FELLOW, 99u, 0u}) {
    RewardExpCharInfo info;
    info.uidChar = uid, info.ExpStat = GetExpStat(uid);
    info.begin();
    // Less than nothing, more than an int holds, and nothing. The second is what a base and a
    // bonus of INT_MAX add up to, hence the 64 bits.
    for (const std::int64_t amount : {std::int64_t(-5000), 2 * std::int64_t(INT_MAX), std::int64_t(0)})
      info.share(amount, amount);
    info.compareStats();
    EXPECT_LE(info.nLevelCur, GetPCMaxLv());
  }
}

// --- The page ---

struct ExpPage : testing::Test {
  static constexpr auto PAGE = UIFileCID::RewardResult_Exp;

  // Builds the formation anew from the first three fellows of the account. open() reads fellows[0]
  // to fellows[2] unchecked, so the account needs at least three.
  ExpPage() {
    kv_NetworkUtil::SwitchVirtualServer();
    auto& formation = kv_UserDB::FellowModel().FormationInfos()[kv_FellowModel::CURRENT_FORMATION];
    formation.clear();
    for (const auto& [uid, fellow] : kv_UserDB::FellowModel().FellowInfos())
      if (fellows.size() < 3) fellows.push_back(uid), formation.push_back({.m_FellowUID = uid});
  }
  // The choice of server is global and would otherwise stay for the next test.
  ~ExpPage() override { kv_NetworkUtil::SwitchRealServer(); }

  struct Reward {
    int exp, bonus = 0, classExp = 0, classBonus = 0;
  };
  // The player begins at exp and classExp, the fellows at 0, and both then gain the same. The
  // models get at most 1000000, added up in 64 bits because the sum may not fit an int, while the
  // page is told the full amounts.
  void open(Reward reward, int exp = 0, int classExp = 0) {
    const auto set = [&](int earned, int earnedClass) {
      setPlayer(exp + earned, classExp + earnedClass);
      for (const std::uint32_t uid : fellows) setFellow(uid, earned);
    };
    set(0, 0);
    storeOldValues();
    set(int(std::min<std::int64_t>(std::int64_t(reward.exp) + reward.bonus, 1000000)),
        reward.classExp + reward.classBonus);
    kv_UIMgr::INST->ckey_active<ExpResultPage>(PAGE, &robot.client(), [&](ExpResultPage& page) {
      // The page learns who is in the party, then the amounts, and is shown last.
      page.BackupBeforeStat(fellows[0], fellows[1], fellows[2]);
      page.RecvMissionExp(reward.exp, reward.bonus, reward.classExp, reward.classBonus);
      page.ShowUI(true);
    });
  }
  std::string text(const char* id) { return robot.text(PAGE, id); }
  double filled(const std::string& id) {  // -1 when it is hidden
    const auto& bar = dynamic_cast<kv_ImageMaterial&>(robot.control({PAGE, id}));
    return bar.visible() ? bar.rates().u1 : -1;
  }
  // The amount and then its four bars, with a dash for a hidden one. A bar is drawn in a left and
  // a right half, so its filling is the mean of the two; whether it is hidden is read from the
  // left half alone.
  std::string total() {
    std::string all = text("txt_total_exp_value");
    for (const char* bar : {" 0", " 1", " 2", " 3"}) {
      const std::string id = std::string("total_exp_bar_") + bar[1];
      all +=
          filled(id + "_left") < 0 ? " -" : fmt::format(" {:.2f}", (filled(id + "_left") + filled(id + "_right")) / 2);
    }
    return all;
  }
  std::string levels() {
    std::string all;
    for (const char* id : {"txt_level_0", "txt_level_1", "txt_level_2", "txt_level_3"}) all += text(id) + " ";
    return all + text("txt_class_exp_value");
  }
  // The sum counts down while it flows into the bars, so +0 means that everything has been shared
  // out.
  bool isDone() { return text("txt_total_exp_value") == "+0"; }
  // All stand where the player's data say.
  void expectModelsValues() {
    // Slot 0 is the player and slots 1 to 3 are the fellows in the order of the formation.
    const auto expectBar = [&](const std::string& slot, std::uint32_t uid) {
      const kv_StatDictionary stats = GetExpStat(uid);
      EXPECT_EQ(text(("txt_level_" + slot).c_str()), fmt::to_string(stats[E_STAT_TYPE_LEVEL]));
      EXPECT_NEAR(filled("char_exp_bar_" + slot), filledShare(stats[E_STAT_TYPE_EXP], stats[E_STAT_TYPE_EXP_MAX]),
                  1e-9);
    };
    expectBar("0", kv_UserDB::UserStatusModel().UID());
    for (std::size_t i = 0; i < fellows.size(); ++i) expectBar(std::to_string(i + 1), fellows[i]);
    const kv_StatDictionary stats = GetExpStat(kv_UserDB::UserStatusModel().UID());
    EXPECT_EQ(text("txt_class_exp_value"), fmt::to_string(stats[E_STAT_TYPE_CLASS_LEVEL]));
    EXPECT_NEAR(filled("class_exp_bar"), stats[E_STAT_TYPE_CLASS_EXP] / stats[E_STAT_TYPE_CLASS_EXP_MAX], 1e-9);
  }

  OnlineRobot robot;
  std::vector<std::uint32_t> fellows;  // of the formation
};

TEST_F(ExpPage, TheSumFlowsIntoTheBarsAndLevelsRise) {
  open({900, 300, 250}, 40, 150);
  robot.wait(250);
  robot.picture("title");
  // While the title is shown the characters are still hidden, but the button is already there.
  EXPECT_FALSE(robot.sees(PAGE, "char_wnd_0"));
  EXPECT_TRUE(robot.sees(PAGE, "btn_confirm"));
  robot.until([&] { return robot.sees(PAGE, "char_wnd_2"); });
  robot.picture("party");
  // The two blanks enclose the empty level of the third fellow, whose window has not appeared yet;
  // the last number is the class level.
  EXPECT_EQ(levels(), "1 1 1  1");
  // The first bar stands for the base of 900, so the bonus of 300 fills a third of the next one.
  EXPECT_EQ(total(), "+1200 1.00 0.33 - -");
  EXPECT_EQ(text("class_exp_value"), "Class experience +250");
  EXPECT_FALSE(robot.sees(PAGE, "char_hpup_wnd_0"));
  for (const char* name : {"early", "half", "late"}) {
    robot.wait(350);
    robot.picture(name);
  }
  const int jingle = kv_SoundManager::INST->GetActiveIdBySoundCID(603);
  EXPECT_NE(jingle, -1);
  robot.until([&] { return isDone(); });
  EXPECT_EQ(total(), "+0 - - - -");
  robot.wait(2000);
  robot.picture("done");
  expectModelsValues();
  EXPECT_TRUE(robot.sees(PAGE, "char_hpup_wnd_0"));
  EXPECT_FALSE(robot.sees(PAGE, "char_exp_bar_white_0"));

  // It was the only one, though the levels went on to rise.
  const int last = kv_SoundManager::INST->GetActiveIdBySoundCID(603);
  // Either the sound has ended or it is still the same one; another number would mean that a
  // second had been started.
  EXPECT_TRUE(last == -1 || last == jingle);
  kv_AwakeScreen<ExpResultPage>(PAGE)->StopLvUpSound();
  robot.wait(700);
  EXPECT_FALSE(kv_SoundManager::INST->IsActive(jingle));

  // What is remembered serves one page only.
  kv_UIMgr::INST->ckey_force_sleep(PAGE);
  robot.wait(100);
  EXPECT_EQ(OldExp, -1);
  EXPECT_EQ(GetFellowOldLevel(fellows[0]), 0);
}

TEST_F(ExpPage, APressSharesAllAtOnce) {
  // The press comes at different moments of the show, from before the characters appear to later
  // stages, and has to end it in the same state.
  for (const int ms : {50, 900, 1700, 2600}) {
    open({1500, 0, 600});
    robot.wait(ms);
    robot.tapAt({700, 300});
    robot.wait(100);
    EXPECT_TRUE(isDone()) << ms;
    expectModelsValues();
    EXPECT_TRUE(robot.sees(PAGE, "char_wnd_3"));
    if (ms == 50) robot.picture("at once");
  }
}

TEST_F(ExpPage, EachBarHoldsTheBaseAndTheBonusFillsTheNextOnes) {
  // A full bar is worth the base. With 1000 and 1500 the bonus fills one and a half more; with
  // 1000 and 3500 it would need three and a half, but only three are left. A bonus of -100 takes
  // the first bar of 300 down to 200 / 300 = 0.67, and without a base there is nothing to measure
  // by, so no bar is shown.
  const struct {
    Reward reward;
    const char* total;
  } cases[] = {
      {{2500}, "+2500 1.00 - - -"},
      {{1000, 1500}, "+2500 1.00 1.00 0.50 -"},
      {{1000, 3500}, "+4500 1.00 1.00 1.00 1.00"},
      {{300, -100}, "+200 0.67 - - -"},
      {{INT_MAX, INT_MAX}, "+4294967294 1.00 1.00 - -"},
      {{0, 100}, "+100 - - - -"},
  };
  for (const auto& c : cases) {
    open(c.reward);
    robot.wait(500);
    EXPECT_EQ(total(), c.total);
  }
}

TEST_F(ExpPage, AtTheHighestLevelNothingRises) {
  // The player is at the top before the reward, so the sum still runs down to 0 while the bar
  // stays full.
  open({5000}, 421500);
  robot.tapAt({700, 300});
  robot.wait(2000);
  robot.tapAt({700, 300});
  robot.until([&] { return isDone(); });
  robot.picture("highest");
  EXPECT_EQ(text("txt_level_0"), "50");
  EXPECT_EQ(filled("char_exp_bar_0"), 1);
  EXPECT_FALSE(robot.sees(PAGE, "char_hpup_wnd_0"));
  EXPECT_FALSE(robot.sees(PAGE, "char_exp_bar_white_0"));
}

TEST_F(ExpPage, InAMissionForSeveralOnlyThePlayerLearns) {
  // Without the virtual server the mission counts as one for several players, and the fellows get
  // no window although the formation has them.
  kv_NetworkUtil::SwitchRealServer();
  open({300});
  robot.until([&] { return isDone(); });
  robot.picture("alone");
  EXPECT_TRUE(robot.sees(PAGE, "char_wnd_0"));
  EXPECT_FALSE(robot.sees(PAGE, "char_wnd_1"));
}

TEST_F(ExpPage, TellsTheBonusThatIsInForce) {
  // The value is in hundredths of a percent: 5000 is 50% and 300 is 3%. With 0 the text is empty,
  // which also shows that the earlier bonus does not linger.
  for (const auto& [value, shown] : {std::pair(5000, "50%"), std::pair(300, "3%"), std::pair(0, "")}) {
    CPacket_UPDATE_BUFF_NOTIFY notice;
    notice.m_BuffListVec.push_back({kv_BuffModel::EXPERIENCE, value});
    kv_UserDB::BuffModel().UpdateBuffInfoList(notice);
    open({300});
    robot.wait(500);
    EXPECT_EQ(text("txt_total_exp_bonus_value"), shown);
  }
}

}  // namespace
