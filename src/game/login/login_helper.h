#pragma once

#include <string>

#include "base/stage_helper.h"
#include "engine/core_config.h"
#include "platform/network.h"

// The login's state, and the checks that go before it.
namespace qd_LoginHelper {

inline void CheckNetworkConnection(const kv_Call<bool>& callBack) {
  platform::checkReachable(kv_CoreConfig::INST->reachability_url(), callBack);
}
inline void RequestContentsMasking(const kv_Call<>& onComplete, const kv_Call<const std::string&>& /*onError*/) {
  onComplete();
}
inline void MoveStore(bool /*appExit*/ = true) { qd_Helper::exit(); }

inline void SetInitialLoginState() {}
inline int LoginState() { return 0; }  // a kv_LoginState
inline void RequestLoginPYX() {}

inline void reset() {}

}  // namespace qd_LoginHelper
