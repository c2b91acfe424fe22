/*
 * Gives an entity a state machine that idles or walks a path, and sends such entities walking. The
 * target goes to the walking state first, and only then is the machine asked to change to it.
 */
#include "gallery/plain_entity.h"

#include "data/enums/character_types.h"
#include "world/entities/uid_range.h"
#include "world/states/map_fsm_mgr.h"

namespace {

class Machine final : public fsm_CoreFsmMgr {
 public:
  explicit Machine(PlainEntity& owner) : fsm_CoreFsmMgr(owner, kv_Make<State_Loop>(kv_FsmType::IDLE)) {}
  bool Init() override { return _RegisterState(kv_Make<State_MoveDijk>()); }
};

}  // namespace

PlainEntity::PlainEntity(int entityType, int cid)
    : kv_FsmEntity(kv_UID_RANGE::NewNextEmptyUID(entityType), cid, entityType, AllianceType::None) {}

kv_Ref<fsm_CoreFsmMgr> PlainEntity::CreateFsmManager() { return fsm_MakeMachine<Machine>(*this); }

void sendWalking(kv_FsmEntity& walker, const kv_Vector3D& target, int speed) {
  fsm_CoreFsmMgr& fsm = *walker.FSM();
  // The cast is unchecked: what is registered under MOVE_PATH has to be a State_MoveDijk, as
  // Machine::Init() provides.
  static_cast<State_MoveDijk*>(fsm.Get(kv_FsmType::MOVE_PATH))->InitData(false, target, std::uint32_t(speed));
  fsm.TryChangeState(kv_FsmType::MOVE_PATH);
}

void PlainEntity::walkTo(const kv_Vector3D& target, int speed) { sendWalking(*this, target, speed); }

bool PlainEntity::isWalking() const { return FSM()->IsInBoth(kv_FsmType::MOVE_PATH); }
