#pragma once

#include <optional>

#include "base/geometry.h"
#include "objects/ref.h"

class kv_CmdBgmPlay;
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
  // Ambiences that were refused, as they are while effects are switched off, are tried again.
  void Update(double elapsed);

 private:
  ~kv_WorldBGSound() override;
  void stopMusic();
  void playAmbience();

  const kv_World& m_world;  // which disposes this
  kv_Ref<kv_CmdBgmPlay> m_music;
  int m_ambience = -1, m_base = -1, m_fadingBase = -1;  // active ids
  bool m_wantsAmbience = false, m_wantsBase = false;
  double m_sinceTry = 0;  // seconds
};

// For the sound manager: a map point's place from the middle of the running scene's view. Nothing without a world.
std::optional<kv_Point> kv_PlaceInView(const kv_Vector3D& point);
