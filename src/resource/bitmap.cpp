/*
 * Keeps a picture in main memory as a resource: decoded from a file, blank, or copied from
 * another. Pictures made in memory go through hold() and are READY at once, while a decoded one is
 * reported through OnDecorded() when the decoder answers.
 */
#include "resource/bitmap.h"

#include "base/pictures/bitmap_helper.h"
#include "files/content.h"
#include "files/domain.h"
#include "files/file_helper.h"

void kv_Resource_CoreBitmapData::dispose() {
  if (m_image) m_image->dispose();
  m_image = nullptr;
  kv_Resource_Core::dispose();
}

void kv_Resource_CoreBitmapData::hold(kv_Ref<platform::Bitmap> image) {
  // The old picture is disposed even if others still refer to it, so do not keep
  // SourceBitmapData() across a change.
  if (m_image) m_image->dispose();
  m_image = std::move(image);
  SetTag(kv_VitalType::READY);
}

bool kv_Resource_CoreBitmapData::CreateEmpty(int width, int height) {
  if (m_image) return false;
  hold(kv_Make<platform::Bitmap>(width, height, true, 0));
  return true;
}

// The copy is made before hold() disposes the old picture, so the resource's own picture may be
// passed.
void kv_Resource_CoreBitmapData::Refresh(const platform::Bitmap& image) { hold(image.clone()); }

bool kv_Resource_CoreBitmapData::Save(const std::string& path) {
  if (!m_image) return false;
  SetURL(path);
  return qd_BitmapHelper::SaveToFile(*m_image, kv_DOMAIN::WorkingFolder() + path);
}

bool kv_Resource_CoreBitmapData::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  qd_FileHelper::Load_ImageFromBytesAndDestory(*content.bytes, {this, [this](const kv_Ref<platform::Bitmap>& image) {
                                                                  m_image = image;
                                                                  OnDecorded(image ? 0 : -1);
                                                                }});
  // True means only that decoding was begun; its outcome is the 0 or -1 above.
  return true;
}

kv_Ref<kv_Resource_Bitmap> qd_ResourceHelper::CreateEmpty_Resource_Bitmap(std::string key, int width, int height) {
  const auto core = kv_Make<kv_Resource_CoreBitmapData>(kv_Resource_Core::Args{std::move(key)});
  core->CreateEmpty(width, height);
  return kv_Make<kv_Resource_Bitmap>(kv_Resource_Inst::Args{core});
}
