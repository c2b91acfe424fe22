#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "base/text/reg_exp_filter.h"
#include "resource/atlas_buffer.h"
#include "resource/text_atlas.h"

// Which atlas a picture goes into, by its path alone: groups of patterns, of which the first that accepts it counts.
class kv_AtlasConfig {
 public:
  static constexpr int BUFFER_MAX = 16;  // with the group "None", whose pictures stay by themselves

  // Without such a file no picture goes into an atlas. Throws when there is one that cannot be read.
  static kv_AtlasConfig fromFile(const std::string& path = "app:/config_atlas.xml");
  static kv_AtlasConfig fromXml(const std::string& text);

  int GetBufferType(std::string_view path) const;  // 1 to 15, or -1
  bool AddBuffer(kv_RegExpFilter group);           // false when there are enough
  void SetNoneBuffer(kv_RegExpFilter group) { m_groups[0] = std::move(group); }

 private:
  std::vector<kv_RegExpFilter> m_groups{kv_RegExpFilter("None")};
};

// The atlases, each made when it is first needed, and the textures of texts. Its static functions may be called before
// it is made and after it is gone: there is no atlas then.
class kv_AtlasFactory final : public kv_IBase {
 public:
  static inline kv_AtlasFactory* INST = nullptr;

  explicit kv_AtlasFactory(kv_AtlasConfig config);
  void dispose() override;

  static int GetAtlasBufferType(std::string_view url);
  // Null when the picture has to have a texture of its own.
  static kv_Ref<kv_AtlasSpace> AllocBitmapData(int bufferType, const kv_LoadedPicture& picture, const std::string& url);
  static kv_Ref<kv_AtlasSpace> AllocAtf(int bufferType, const kv_Ref<kv_AtfFormat>& container, const std::string& url);
  static bool Exist(const kv_AtlasSpace* space) { return space && space->isInAtlas(); }

  // From the first new picture to the next flush it is not valid: what depends on all pictures waits.
  static bool IsValid();
  static void Flush();  // once a lost context is back
  static void FlushTarget(int bufferType);

  kv_TextAtlasBuffer& TextAtlas() const { return *m_texts; }

 private:
  static kv_AtlasBuffer* buffer(int bufferType);

  const kv_AtlasConfig m_config;
  std::array<kv_Ref<kv_AtlasBuffer>, kv_AtlasConfig::BUFFER_MAX> m_buffers;
  kv_Ref<kv_TextAtlasBuffer> m_texts = kv_Make<kv_TextAtlasBuffer>();
  bool m_isFlushDue = false;
};
