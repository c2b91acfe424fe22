/*
 * Runs whole missions under rough treatment and looks for damage that lasts. One test destroys a
 * mission at a chosen moment and then lets a new one run on the same stage, where anything left
 * over would show as a notice. The other feeds a running mission with random requests from Vandal,
 * which picks its UIDs from those the stage's view has seen. Both use strongParty() and a fighter
 * added after begin().
 */
#include <gtest/gtest.h>

#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/fights/battle_stage.h"

namespace {

vs_Party strongParty() {
  vs_Party party = BattleGround::party(8, {"bram", "odile", "tamsin"});
  BattleGround::arm(party, "notched_sword");
  return party;
}

// The sanitizers see what touches an ended mission, and the rules what reaches the next.
TEST(Survival, AMissionIsDestroyedAtAnyMomentAndTheNextRunsClean) {
  BattleStage stage;
  // Asks the stage for its player at every call, since each begin() brings a new one.
  const auto isDragon = [&] { return stage.player().GetModelTimeCategory() == kv_EModelTimeCategory::E_DRAGON; };
  const std::pair<const char*, std::function<bool()>> moments[] = {
      {"in a cast", [&] { return stage.player().isCasting(); }},
      {"beside a corpse", [&] { return !stage.heard<CPacket_DIE_NOTIFY>().empty(); }},
      {"in a teleport", [&] { return !vs_FindActor(stage.PLAYER); }},
      {"turning dragon", [&] { return !stage.heard<CPacket_DRAGON_FORM_NOTIFY>().empty(); }},
      {"as a dragon", isDragon},
  };
  for (const auto& [name, hasCome] : moments) {
    stage.begin("forest_01", strongParty());
    stage.addFighter();
    // Matches both moments that need the dragon form, and fills the points so that the change can
    // come at once.
    if (std::string_view(name).ends_with("dragon")) stage.player().SetLp(300, 0, 0, 0);
    // If the moment has not come, the notices are forgotten before the next look. So a death or a
    // change of form counts only when it is fresh, not when it happened long before.
    ASSERT_TRUE(stage.runUntil([&] { return hasCome() || (stage.forget(), false); }, 120'000)) << name;
    // The reference and the copied list of fellows keep the old actors alive past the end of the
    // mission, so that they can still be asked whether they are gone.
    const kv_Ref<vs_User> old = &stage.player();
    const std::vector fellows = old->fellows();
    stage.server().DestoryMission();
    EXPECT_TRUE(old->IsGone() && std::ranges::all_of(fellows, &kv_IBase::IsGone, &kv_Ref<vs_Fellow>::get)) << name;

    stage.begin("forest_01", BattleGround::party(8));
    // With everyone dead and the notices dropped, a minute must pass in silence. A timer or effect
    // left from the destroyed mission would break it.
    stage.server().KillAll();
    stage.forget();
    for (int second = 0; second < 60; ++second) stage.step(1000);
    EXPECT_EQ(stage.ids(), "") << name;
  }
}

// Requests of play with numbers that are right, nearly right and absurd.
class Vandal {
 public:
  // Holds the view by reference, so the stage has to outlive it, and UIDs seen later can be drawn
  // too. Its dice are its own: the same seed and the same view give the same requests.
  Vandal(const BattleView& view, unsigned seed) : m_view(view), m_dice(seed) {}

  kv_NetPacket next() {
    // Twelve kinds for thirteen numbers: 4 and 5 both begin a skill, which makes that twice as
    // likely, and 12 falls to the default.
    switch (below(13)) {
      case 0:
        return kv_NetPacket(CPacket_MOVE_REQ{uid(), point(), number(), point()});
      case 1:
        return kv_NetPacket(CPacket_MOVE_FOR_READER_REQ{point(), number(), point()});
      case 2:
        return kv_NetPacket(CPacket_ATTACK_BEGIN_REQ{uid(), uid()});
      case 3:
        return kv_NetPacket(CPacket_ATTACK_FOR_READER_REQ{uid()});
      case 4:
      case 5:
        return kv_NetPacket(CPacket_SKILL_BEGIN_REQ{uid(), uid(), skill()});
      case 6:
        return kv_NetPacket(CPacket_FELLOW_SKILL_BEGIN_REQ{uid(), uid(), skill()});
      case 7:
        return kv_NetPacket(CPacket_FRIEND_SKILL_BEGIN_REQ{skill(), number(), number(), number(), number()});
      case 8:
        return kv_NetPacket(CPacket_SKILL_CANCEL_REQ{uid(), skill()});
      case 9:
        return kv_NetPacket(CPacket_INSTANCE_ITEM_REQ{number(), {{number(), number(), number()}, {8, 1, number()}}});
      case 10:
        return kv_NetPacket(CPacket_MISSION_PORTAL_PREPARE_REQ{below(2) == 0, number(), number()});
      case 11:
        return kv_NetPacket(CPacket_MISSION_PORTAL_EX_REQ{number(), number(), point()});
      default:
        return kv_NetPacket(CPacket_DRAGON_FORM_REQ{});
    }
  }

 private:
  // The count must not be 0, as the remainder would be undefined. uid() therefore needs a view
  // that has seen at least one actor.
  int below(std::size_t count) { return int(m_dice() % count); }
  template <class T>
  T oneOf(std::initializer_list<T> values) {
    return values.begin()[below(values.size())];
  }
  // Repeated values are weights: 0 and 1 are drawn at least twice as often as each extreme. The
  // inner below(10) is drawn even when another value is picked.
  int number() { return oneOf({0, 0, 1, 1, below(10), -1, INT_MAX, INT_MIN}); }
  // One time in four any odd number, otherwise 0 up to and including the count of skills, so the
  // edge of the table is hit as well.
  int skill() { return below(4) == 0 ? number() : below(std::size_t(kv_DataFactory::Skill().Count()) + 1); }
  // Three in four are whole numbers below 1000. The rest do not fit a map or even an int: 0x1p31
  // is just one more than INT_MAX.
  double coordinate() { return below(4) > 0 ? below(1000) : oneOf<double>({NAN, INFINITY, -1, 1e300, 0x1p31, 2047.9}); }
  kv_Point point() { return {coordinate(), coordinate()}; }
  std::uint32_t uid() {
    const std::uint32_t seen = *std::next(m_view.everSeen.begin(), below(m_view.everSeen.size()));
    // Four of the seven are actors that have existed, perhaps dead by now; seen + 1 may be the
    // next one to come.
    return oneOf<std::uint32_t>({BattleGround::PLAYER, BattleGround::PLAYER, seen, seen, seen + 1, 0, 0xFFFFFFFF});
  }

  const BattleView& m_view;
  std::mt19937 m_dice;
};

TEST(Survival, RandomRequestsAreRefusedOrServed) {
  for (unsigned seed = 1; seed <= 4; ++seed) {
    SCOPED_TRACE(seed);
    BattleStage stage(seed);
    vs_Party party = strongParty();
    party.friendSkill = idOf<SkillCID>("friend_skl_novice01");
    stage.begin("forest_01", party);
    stage.addFighter();
    Vandal vandal(stage.view, seed);
    for (int round = 0; round < 1500; ++round) {
      stage.send(vandal.next().view());
      // Every third request is followed by the next without any time between them; the others by
      // up to 79 ms.
      if (round % 3 != 0) stage.step(int(BattleGround::dice() % 80));
    }
    // Shows that the fight really went on, so the run did not pass merely because everything was
    // refused.
    EXPECT_FALSE(stage.heard<CPacket_ATTACK_BEGIN_NOTIFY>().empty());
    EXPECT_LE(stage.player().Stats().Get(kv_EStatsUser::LIMIT_POINT), 300);
  }
}

}  // namespace
