#pragma once

#include "game/actors/display/damage_entity.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/net_player.h"
#include "protocol/messages/entity_messages.h"
#include "support/journeys/online_robot.h"

class Step_CoreOnline;

// The real client with the veteran on a mission's first map, in a scene without HUD or story. Nothing is drawn unless a
// picture is asked for. Either the test is the server, or the virtual one is:
//   ActorStage stage;                                 ActorStage stage;
//   stage.open();                                     stage.begin("forest_01");
//   auto& wolf = stage.addMonster(WOLF, {100, 0});    stage.fightByItself();
//   stage.tell(CPacket_DIE_NOTIFY{…});                stage.runUntil([&] { return stage.isQuiet() && …; });
//   stage.run(500);                                   EXPECT_EQ(stage.differences(), "");
// It fails the test when the net of the action events was needed.
class ActorStage : public OnlineRobot {
 public:
  static constexpr std::uint32_t FIRST_MONSTER = 0x12000001;
  static constexpr int FULL_HP = 1000;

  explicit ActorStage(const RigOptions& options = {});
  ~ActorStage();

  void open(std::string_view mission = "forest_01");
  void begin(std::string_view mission);  // up to the start of play
  void fightByItself();                  // the player's controller, in its full mode

  Step_CoreOnline& scene() const { return *m_scene; }
  Net_Player& player() const;
  static Net_CoreEntity* actor(std::uint32_t uid) { return Net_CoreEntity::GetInRunning(uid); }
  static int hpOf(const kv_IEntity& actor) { return actor.Stats().GetInt(kv_EStatsBasic::HP); }

  // --- The test as the server ---

  kv_Point at(kv_Point offset) const { return {m_start.x + offset.x, m_start.y + offset.y}; }  // from the start
  void tell(kv_MessageView notice);                                                            // its hook runs at once
  // By its notice, with the next uid. It has loaded and stands idle.
  Net_Monster& addMonster(std::string_view key, kv_Point offset, int hp = FULL_HP);
  static CPacket_ATTACK_BEGIN_NOTIFY attack(const kv_CoreEntity& attacker, const kv_CoreEntity& target, int actionKey);
  // Leaves the target with that much less than the server last said.
  static CPacket_UPDATE_STATUS damage(const kv_CoreEntity& target, std::uint32_t causerId, int actionKey, int amount,
                                      int reason = 1);

  // --- Time. Only these note the numbers. ---

  int frameMs = FRAME_MS;
  void frame();
  void run(int ms);
  bool runUntil(const std::function<bool()>& isSo, int limitMs = PATIENCE_MS);

  // For that long, with `at` called before each frame. Gives what the numbers over the target have shown, each with its
  // time: "120:33 280:34". Its gauge must fall with them.
  std::string lossesOf(const kv_IEntity& target, int ms, const std::function<void(int)>& at);

  std::vector<DamageEntity::Shown> numbers;  // all that have risen
  int sumOfNumbers(std::uint32_t targetId) const;

  // --- Beside the virtual server ---

  bool isQuiet() const;  // on both sides nobody moves or fights
  // In who is there, life, hit points, what is queued, and place: a line each. An idle actor puts up with that drift.
  std::string differences(double toleratedDrift = 64) const;

 private:
  void noteNumbers();

  kv_Ref<Step_CoreOnline> m_scene;
  kv_Point m_start;
  std::uint32_t m_nextMonster = FIRST_MONSTER;
  std::vector<DamageEntity::Shown> m_rising;
  const int m_autoBattleBefore = kv_Vars::AutoBattleMode;
};
