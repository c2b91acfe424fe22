#pragma once

#include <cstdint>

// A heading of which the low 16 bits count. Remainders and turns go by 65535, not by 65536.
struct kv_Rotator {
  static constexpr int TURN = 65535;

  int m_nYaw = 0;

  static int NormalizeAxis(int angle) { return std::int16_t(angle); }  // from -32768 to 32767

  bool IsZero() const { return (m_nYaw & TURN) == 0; }
  void Add(int delta) { m_nYaw = int(unsigned(m_nYaw) + unsigned(delta)); }
  kv_Rotator Clamp() const { return {m_nYaw % TURN}; }
  kv_Rotator ClampPos() const { return {m_nYaw < 0 ? -(m_nYaw % TURN) : m_nYaw % TURN}; }
  void Normalize() { m_nYaw &= TURN; }
  kv_Rotator& Denormailize() { return Normalize(), *this; }
  void Reduce() {}

  // On the way up from a to b, which is the whole turn when they are equal. It changes all three.
  bool IsBetween(kv_Rotator& a, kv_Rotator& b) {
    Normalize(), a.Normalize(), b.Normalize();
    if (a.m_nYaw == b.m_nYaw) return true;
    if (a.m_nYaw > b.m_nYaw) b.Add(TURN);
    if (a.m_nYaw > m_nYaw) Add(TURN);
    return a.m_nYaw <= m_nYaw && m_nYaw <= b.m_nYaw;
  }
};
