#include "sound/sound_resource.h"

#include "base/debugger.h"
#include "files/content.h"
#include "platform/workers.h"

void kv_SoundPlayer::dispose() {
  if (m_sound) m_sound->dispose();
  m_sound = nullptr;
  kv_IBase::dispose();
}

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
  using Buffers = std::shared_ptr<platform::SoundBuffers>;
  const auto use = [this](const Buffers& buffers) {
    m_player->Sound()->load(buffers);
    const bool isSound = m_player->Sound()->lengthMs() > 0;
    if (!isSound) kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "no sound in " + GetURL());
    OnDecorded(isSound ? 0 : -1);
  };
  platform::inBackground<Buffers>(
      [bytes = content.bytes] { return std::make_shared<platform::SoundBuffers>(platform::decodeMp3(*bytes)); },
      {this, use});
  return true;
}
