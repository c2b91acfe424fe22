#pragma once

#include <cstdint>

#include "objects/call.h"
#include "objects/result.h"

// What the back key does on a screen, and whether it then goes on to the screen's controls and to what lies below.
class kv_BackKey {
 public:
  static constexpr int KEY = 278;  // of kv_Keyboard

  explicit kv_BackKey(int returnCode, kv_Call<> action = nullptr) : m_code(returnCode), m_action(std::move(action)) {}

  int ReturnCode() const { return m_code; }  // a word of kv_ReturnCodeType
  void Execute() const { m_action(); }

 private:
  int m_code;
  kv_Call<> m_action;
};
using kv_IBackKey = kv_BackKey;

//   SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { stepBack(); }}));
namespace BackKeyHelper {

inline kv_BackKey BackKeyContinueFunction(kv_Call<> func) {
  return kv_BackKey(kv_ReturnCodeType::S_OK_CONTINUE, std::move(func));
}
inline kv_BackKey BackKeyBreakFunction(kv_Call<> func) {
  return kv_BackKey(kv_ReturnCodeType::S_OK_BREAK, std::move(func));
}
inline kv_BackKey BackKeyContinueNone() { return BackKeyContinueFunction(nullptr); }  // of the HUD and overlays
inline kv_BackKey BackKeyBreakNone() { return BackKeyBreakFunction(nullptr); }        // of a screen that sets none
kv_BackKey BackKeyBreakDeActive(std::uint32_t uid);                                   // closes the layer of that id

}  // namespace BackKeyHelper
