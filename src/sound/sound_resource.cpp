/*
 * Turns the bytes of a sound file into buffers for one player. The constructor makes the player
 * without a sound, and Deserialize decodes in the background before it loads the result.
 */
#include "sound/sound_resource.h"

#include "base/debugger.h"
#include "files/content.h"
#include "files/sound_decoder.h"
#include "platform/workers.h"

kv_Resource_CoreSound::kv_Resource_CoreSound(Args args) : kv_Resource_Core(std::move(args)) {
  static int keys = 0;
  m_player = kv_Make<kv_SoundPlayer>(keys++, kv_Make<platform::Sound>());
}

void kv_Resource_CoreSound::dispose() {
  if (m_player) m_player->dispose();
  m_player = nullptr;
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreSound::Deserialize(const kv_Content& content) {
  if (!content.bytes) return false;
  struct Decoded {
    std::shared_ptr<platform::SoundBuffers> buffers;
    std::string error;
  };
  // Captures the bytes alone and no member of the resource, because it runs on a worker.
  const auto decode = [bytes = content.bytes] {
    Decoded decoded;
    if (const auto samples = kv_DecodeSound(*bytes, decoded.error))
      decoded.buffers = std::make_shared<platform::SoundBuffers>(*samples);
    return decoded;
  };
  const auto use = [this](const Decoded& decoded) {
    m_player->Sound()->load(decoded.buffers);
    if (!decoded.buffers)
      kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "no sound in " + GetURL() + ": " + decoded.error);
    OnDecorded(decoded.buffers ? 0 : -1);
  };
  platform::inBackground<Decoded>(decode, {this, use});
  // True only says that decoding has begun; OnDecorded reports the outcome later, 0 or -1.
  return true;
}
