#pragma once

// The actors that have another form at present. So far it knows none.
namespace kv_TransformerEntityManager {
inline void ClearAll() {}
}  // namespace kv_TransformerEntityManager
