#pragma once

class kv_FsmEntity;
struct kv_Signal;

// What the signals of an animation do.
namespace qd_SignalHelper {

inline void RegistCaching(const kv_Signal&, kv_FsmEntity& /*actor*/) {}  // loads what it will play

}  // namespace qd_SignalHelper
