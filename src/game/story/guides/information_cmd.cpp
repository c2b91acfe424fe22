/*
 * Moves a guide command through its states. SetCmdState is the single gate, and it leaves
 * COMPLETED and CLOSING to hooks that a subclass may delay.
 */
#include "game/story/guides/information_cmd.h"

void kv_InformationCmdBase::dispose() {
  m_bIsKeepCmd = false;
  m_pEventDispatcher = nullptr;
  kv_IBase::dispose();
}

void kv_InformationCmdBase::SetActivation(int eCmdActivation) {
  m_bIsKeepCmd = eCmdActivation == InformationActivateType::Keep_On;
}

void kv_InformationCmdBase::SetCmdState(int eState) {
  // Setting the present state again must not run a hook twice.
  if (eState == m_eCmdState) return;
  if (eState == kv_EInformationCmdState::COMPLETED) return onCompleted();
  m_eCmdState = eState;
  if (eState == kv_EInformationCmdState::CLOSING) OnReadyToClose();
}

bool kv_InformationCmdBase::Begin() {
  SetCmdState(kv_EInformationCmdState::BEGUN);
  return true;
}

void kv_InformationCmdBase::End() {
  SetCmdState(kv_EInformationCmdState::IDLE);
  m_bIsKeepCmd = false;
}
