/*
 * Moves the player's figure about the home town. Reserve_Move rounds the target, shows the
 * indicator and queues a command; when that command is executed, it hands the target to the path
 * state and switches to it. Speed is set once loading is done, and time runs faster here than the
 * caller's clock.
 */
#include "game/town/home_player.h"

#include "data/constants/constant_table.h"
#include "game/battle/players/moving_indicator.h"
#include "game/battle/players/player_commands.h"
#include "world/states/map_fsm_mgr.h"

namespace {

constexpr double TIME_SCALE = 1.4;

class HomeTown_PlayerFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit HomeTown_PlayerFsmMgr(Home_Player& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override { return _RegisterState(kv_Make<State_MoveDijk>()); }
};

class PlayerCmd_Local_Move final : public PlayerCmd_Core {
 public:
  explicit PlayerCmd_Local_Move(const kv_Vector3D& to) : PlayerCmd_Core(PlayerCmdType::Move), m_to(to) {}

  bool Execute(kv_ActorEntity& player) override {
    fsm_CoreFsmMgr* const machine = player.FSM();
    if (auto* const walk = machine ? dynamic_cast<State_MoveDijk*>(machine->Get(kv_FsmType::MOVE_PATH)) : nullptr) {
      // The path state must know its target and speed before it is entered. Without a machine or
      // that state, the command does nothing.
      walk->InitData(false, m_to, std::uint32_t(player.Speed()));
      machine->TryChangeState(kv_FsmType::MOVE_PATH);
    }
    return false;
  }

 private:
  const kv_Vector3D m_to;
};

}  // namespace

Home_Player::Home_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender,
                         std::string userName)
    : Net_User(id, cid, classCid, level, classLv, gender, std::move(userName)) {
  SetShowHeadUpGauge(false);
}

void Home_Player::dispose() {
  m_commander.dispose();
  Net_User::dispose();
}

kv_Ref<fsm_CoreFsmMgr> Home_Player::CreateFsmManager() { return fsm_MakeMachine<HomeTown_PlayerFsmMgr>(*this); }

void Home_Player::LoadedCall() {
  Net_User::LoadedCall();
  // Runs after the base call and writes the result back, so that the stat and the actual speed
  // agree: 200 with a constant of 0.5 gives 100 in both.
  setSpeed(
      kv_ToInt(Stats().GetInt(kv_EStatsBasic::NORMAL_MOVE_SPEED) * kv_ConstantTable::INST().m_fHomeMoveSpeed_Constant));
  Stats().Set(kv_EStatsBasic::NORMAL_MOVE_SPEED, Speed());
}

// The base sees 0.14 for an elapsed 0.1, so all that it updates runs faster, not just walking.
void Home_Player::InUpdate(double elapsed) { Net_User::InUpdate(elapsed * TIME_SCALE); }

int Home_Player::Reserve_Move(kv_Vector3D& target, bool, bool) {
  // Rounds to whole coordinates, halves upwards: 2.5 becomes 3 and -2.5 becomes -2. The caller's
  // own vector is changed too.
  target = {std::floor(target.x + 0.5), std::floor(target.y + 0.5), std::floor(target.z + 0.5)};
  MovingIndicatorHelper::Play(target, false);
  return m_commander.Reserve(kv_Make<PlayerCmd_Local_Move>(target)) ? kv_S_OK : kv_E_FAIL;
}

void Home_Player::StopMove() {
  if (IsAlive()) SendStopMove(*this);
}

void Home_Player::Reserve_Clear() {
  // Drops the queued commands together with the indicator, which would otherwise still point at a
  // target that has been given up.
  m_commander.Clear();
  MovingIndicatorHelper::Stop();
}
