/*
 * Keeps a reusable message and a hook for each registered number, and finds them by plain
 * indexing.
 */
#include "protocol/packet_table.h"

#include <stdexcept>
#include <string>

void kv_CorePktTable::dispose() {
  // The table is already empty while the old rows are destroyed, so lookups from then on find
  // nothing.
  std::exchange(m_rows, {});
  kv_IBase::dispose();
}

void kv_CorePktTable::Regist(const kv_MessageType& type, kv_PktHook hook) {
  // Throws std::out_of_range for a number outside the table; a negative one becomes a huge index.
  std::optional<Row>& row = m_rows.at(std::size_t(type.id.number));
  if (!row) row = Row{kv_NetPacket(type)};
  if (&row->cached.type() != &type) throw std::logic_error(std::string(type.name) + " goes in the other direction");
  row->hook = std::move(hook);
}

const kv_PktHook* kv_CorePktTable::Processor(int id) const {
  return has(id) ? &m_rows[std::size_t(id)]->hook : nullptr;
}

kv_NetPacket* kv_CorePktTable::Cached(int id) { return has(id) ? &m_rows[std::size_t(id)]->cached : nullptr; }

void* kv_CorePktTable::cachedBody(kv_MessageId id) {
  kv_NetPacket* const cached = Cached(id.number);
  // The number alone is not enough: the whole ID must match before the body is cast to the
  // caller's type.
  if (!cached || cached->type().id != id)
    throw std::logic_error(std::string(kv_MessageTypeOf(id).name) + " is not in this table");
  return cached->ref().body();
}
