#pragma once

#include "platform/sound.h"
#include "resource/resource.h"

// Plays the sound of one file: all its channels belong to the file's one player.
class kv_SoundPlayer final : public kv_IBase {
 public:
  kv_SoundPlayer(int key, kv_Ref<platform::Sound> sound) : m_key(key), m_sound(std::move(sound)) {}
  void dispose() override;

  int Key() const { return m_key; }
  const kv_Ref<platform::Sound>& Sound() const { return m_sound; }

 private:
  const int m_key;
  kv_Ref<platform::Sound> m_sound;
};

// An MP3 file.
class kv_Resource_CoreSound final : public kv_Resource_Core {
 public:
  explicit kv_Resource_CoreSound(Args args);
  void dispose() override;

  kv_SoundPlayer* SoundCore() const { return m_player.get(); }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  kv_Ref<kv_SoundPlayer> m_player;
};

class kv_Resource_Sound final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreSound* Core() const { return static_cast<kv_Resource_CoreSound*>(core()); }
};
