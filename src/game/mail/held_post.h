#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <unordered_map>

#include "protocol/records/mail_records.h"

// What the client knows of the letters or the presents that wait on the server: the newest stand first. The server is
// asked for them each minute of play, in whatever place.
template <class Record, std::uint32_t Record::*Uid>
class HeldPost {
 public:
  const std::deque<Record>& records() const { return m_records; }
  Record* find(std::uint32_t uid) {
    const auto found = std::ranges::find(m_records, uid, Uid);
    return found == m_records.end() ? nullptr : &*found;
  }

  // Of what is held already, an answer tells only whether the server has withdrawn it. True when it has brought more.
  bool merge(const kv_List<Record>& answer) {
    const std::size_t before = m_records.size();
    std::unordered_map<std::uint32_t, Record*> held;  // not each with each: others may have sent very many
    for (Record& record : m_records) held[record.*Uid] = &record;
    for (const Record& record : answer) {
      Record*& known = held[record.*Uid];
      if (known) known->m_bIsDelete = record.m_bIsDelete;
      else if (!record.m_bIsDelete) known = &m_records.emplace_front(record);
    }
    return m_records.size() > before;
  }
  void remove(std::uint32_t uid) {
    std::erase_if(m_records, [=](const Record& record) { return record.*Uid == uid; });
  }
  void removeWithdrawn() { std::erase_if(m_records, &Record::m_bIsDelete); }

  bool isDue(double elapsed) {  // whether to ask now
    constexpr double CYCLE = 60;
    if ((m_sinceRequest += elapsed) < CYCLE) return false;
    m_sinceRequest = 0;
    return true;
  }

 private:
  std::deque<Record> m_records;
  double m_sinceRequest = 0;
};
