#pragma once

#include "objects/object.h"

inline constexpr int kv_S_OK = 0;
inline constexpr int kv_E_FAIL = -1;
inline constexpr int kv_CID_NIL = 0;  // the content id that names no content

struct kv_Const {
  enum : int { Invalid = -1, NIL = 0, None = 0, S_OK = 0, E_FAIL = -1 };
};

// For kv_S_OK, kv_E_FAIL and negative error ids; result words have tests of their own below.
constexpr bool kv_SUCCESSED(int result) { return result >= 0; }

// The result word of input procedures: bit 0 lets the next layer see the event, bit 1 says that it was consumed,
// bit 31 is failure. A result of 0 does not continue.
struct kv_ReturnCodeType {
  enum : int {
    S_OK_CONTINUE = 1,
    S_OK_BREAK = 2,
    E_FAILED_CONTINUE = int(0x80000001),
    E_FAILED_BREAK = int(0x80000002),
  };
  static constexpr bool FAILED(int code) { return code < 0; }
  static constexpr bool SUCCESSED(int code) { return code >= 0; }
  static constexpr bool CONTINUE(int code) { return code & 1; }
  static constexpr bool BREAK(int code) { return code & 2; }
};

inline void kv_SafeDispose(kv_IBase* object) {
  if (object) object->dispose();
}
