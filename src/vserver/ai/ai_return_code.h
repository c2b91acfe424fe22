#pragma once

#include "objects/result.h"

// What a trigger, a procedure or a reflex answers: whether it was carried out, whether it must be looked at again, and
// whether the brain may go on to the next one in the same think.
namespace vs_AIReturnCode {

inline constexpr int NEXT_STEP_BIT = kv_ReturnCodeType::S_OK_CONTINUE, PENDING_BIT = 4, SUCCEEDED_BIT = 8;

constexpr int MakeReturn(bool succeeded, bool pending, bool nextStep) {
  return (succeeded ? SUCCEEDED_BIT : 0) | (pending ? PENDING_BIT : 0) | (nextStep ? NEXT_STEP_BIT : 0);
}
constexpr bool SUCCESSED(int result) { return result & SUCCEEDED_BIT; }
constexpr bool PENDING(int result) { return result & PENDING_BIT; }
constexpr bool NEXTSTEP(int result) { return result & NEXT_STEP_BIT; }
constexpr bool isFinished(int result) { return SUCCESSED(result) || !PENDING(result); }

// The engine's word breaks where the next step is forbidden.
constexpr int CONVTO_RETURNCODE(int result) {
  using Word = kv_ReturnCodeType;
  if (SUCCESSED(result) || PENDING(result)) return NEXTSTEP(result) ? Word::S_OK_CONTINUE : Word::S_OK_BREAK;
  return NEXTSTEP(result) ? Word::E_FAILED_CONTINUE : Word::E_FAILED_BREAK;
}

inline constexpr int DONE = MakeReturn(true, false, false);
inline constexpr int DONE_GO_ON = MakeReturn(true, false, true);
inline constexpr int WAITING = MakeReturn(false, true, true);
inline constexpr int NOT_DONE = MakeReturn(false, false, true);
inline constexpr int NOT_DONE_STOP = MakeReturn(false, false, false);

}  // namespace vs_AIReturnCode
