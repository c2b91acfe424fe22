#pragma once

#include <optional>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_CmdBgmPlay;
class kv_SoundDuckingManager;
class kv_World;

// The music and the two ambiences of a map, which its environment names. It stops only what it has asked for itself:
// the music of a victory or a story plays on.
class kv_WorldBGSound final : public kv_IBase {
 public:
  explicit kv_WorldBGSound(const kv_World& world);
  void dispose() override;

  // The music from its beginning, the ambiences unless they play. The zone decides nothing.
  void PlayAtAll(int zoneCid);
  void PlayBaseAmb();
  void StopBaseAmb(int fadeMs);
  void StopAtAll();  // also a request for music that still waits
  // Ambiences that began while effects were switched off, or as many played as may, come later. One that somebody stops
  // stays so.
  void Update(double elapsed);

 private:
  struct Loop {
    int activeId = -1;
    bool isUnheard = false;  // it ended before it began
  };

  ~kv_WorldBGSound() override;
  void stopMusic();
  void playAmbience();
  void keepLooping(Loop& loop, std::uint32_t soundId, void (kv_SoundDuckingManager::*fillSlot)(int));

  const kv_World& m_world;  // which disposes this
  kv_Ref<kv_CmdBgmPlay> m_music;
  Loop m_ambience, m_base;
  int m_fadingBase = -1;  // an active id
  double m_sinceTry = 0;  // seconds
};

// For the sound manager: a map point's place from the middle of the running scene's view. Nothing without a world.
std::optional<kv_Point> kv_PlaceInView(const kv_Vector3D& point);
