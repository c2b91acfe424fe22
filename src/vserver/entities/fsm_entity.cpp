/*
 * Passes updates, state changes and messages on to the state machine, each dropped while there is
 * none, and takes the entity's sizes and model times from a model head.
 */
#include "vserver/entities/fsm_entity.h"

#include "base/maths/numbers.h"
#include "objects/result.h"
#include "vserver/entities/model_head.h"

void vs_FsmEntity::dispose() {
  kv_SafeDispose(m_machine.get());
  vs_CoreEntity::dispose();
}

bool vs_FsmEntity::createMachine() {
  m_machine = CreateFsmManager();
  return bool(m_machine);
}

void vs_FsmEntity::Loop(double elapsed) {
  if (m_machine) m_machine->Update(elapsed);
}

void vs_FsmEntity::ChangeFSM(int stateType, kv_Ref<kv_IBase> data) {
  if (m_machine) m_machine->TryChangeState(stateType, std::move(data));
}

bool vs_FsmEntity::HandleMessage(const fsm_Message& message) { return m_machine && m_machine->HandleMessage(message); }

bool vs_FsmEntity::Load(std::string_view path, int category) { return LoadBySource(vs_ModelHead::of(path), category); }

bool vs_FsmEntity::LoadBySource(const vs_ModelHead* model, int category) {
  if (!model) return false;
  // A model without a body still loads: the sizes set before stay.
  if (model->body) {
    setCollisionRadius(model->body->radius);
    // Three fifths of the collision radius: 50 gives 30. Dividing by 5.0 keeps the fraction until
    // the conversion.
    setAvoidRadius(kv_ToUint(model->body->radius / 5.0 * 3));
    m_viewBox = model->body->viewBox;
  }
  takeModelTimes(*model, category);
  return true;
}
