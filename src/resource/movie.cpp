/*
 * Keeps the bytes of a movie file unchanged and reports them as decoded at once.
 */
#include "resource/movie.h"

#include "files/content.h"

void kv_Resource_CoreMovie::dispose() {
  m_bytes = {};
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreMovie::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  m_bytes = *content.bytes;
  OnDecorded(0);
  return true;
}
