/*
 * Pairs a core that owns the player of one file with an instance type that reaches it.
 */
#pragma once

#include "resource/resource.h"
#include "sound/sound_channel.h"

// An MP3 file.
class kv_Resource_CoreSound final : public kv_Resource_Core {
 public:
  explicit kv_Resource_CoreSound(Args args);
  void dispose() override;

  // Null once the core is disposed.
  kv_SoundPlayer* SoundCore() const { return m_player.get(); }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  kv_Ref<kv_SoundPlayer> m_player;
};

class kv_Resource_Sound final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  // The cast is unchecked: the core must be a kv_Resource_CoreSound.
  kv_Resource_CoreSound* Core() const { return static_cast<kv_Resource_CoreSound*>(core()); }
};
