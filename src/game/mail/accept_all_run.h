#pragma once

#include <cstdint>
#include <deque>
#include <set>

#include "protocol/records/mail_records.h"

// Accepts all presents, one after the other. It passes over those that were refused, and over whatever else there is no
// room for then.
class AcceptAllRun {
 public:
  void begin() { *this = {}, m_isGoing = true; }
  int end();  // gives the last refusal, or 0
  bool isGoing() const { return m_isGoing; }

  // What to ask for now; null when there is nothing left.
  const CPresentData* next(const std::deque<CPresentData>& held) const;
  void noteRefusal(std::uint32_t uid, int code);

 private:
  bool isPassedOver(const CPresentData& present) const;

  bool m_isGoing = false, m_isBagFull = false, m_areFellowsFull = false, m_isPurseFull = false;
  std::set<std::uint32_t> m_refused;
  int m_lastRefusal = 0;
};
