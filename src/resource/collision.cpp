/*
 * Keeps the bytes of a file as the cells of a map, unchanged and without checking their number.
 */
#include "resource/collision.h"

#include "files/content.h"

void kv_Resource_CoreCollision::dispose() {
  m_cells = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreCollision::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  m_cells.assign(content.bytes->begin(), content.bytes->end());
  OnDecorded(0);
  return true;
}

void kv_Resource_CoreCollision::CreateEmpty(int width, int height) {
  // 40 by 30 gives 1200 cells, all 0.
  m_cells.assign(std::size_t(width) * std::size_t(height), 0);
  SetTag(kv_VitalType::READY);
}
