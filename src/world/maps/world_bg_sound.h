#pragma once

#include <optional>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class kv_SoundDuckingManager;
class kv_World;

// The music and the two ambiences of a map, which its environment names.
class kv_WorldBGSound final : public kv_IBase {
 public:
  explicit kv_WorldBGSound(const kv_World& world);
  void dispose() override;

  void PlayAtAll(int zoneCid);  // whatever does not play yet. The zone decides nothing.
  void PlayBaseAmb();
  void StopBaseAmb(int fadeMs);
  void StopAtAll();  // what others play since goes on
  // Ambiences that began while effects were switched off, or as many played as may, come later. One that somebody stops
  // stays so.
  void Update(double elapsed);

 private:
  struct Loop {
    int activeId = -1;
    bool isUnheard = false;  // it ended before it began
  };

  ~kv_WorldBGSound() override;
  void playAmbience();
  void keepLooping(Loop& loop, std::uint32_t soundId, void (kv_SoundDuckingManager::*fillSlot)(int));

  const kv_World& m_world;  // which disposes this
  bool m_hasMusic = false;
  Loop m_ambience, m_base;
  int m_fadingBase = -1;  // an active id
  double m_sinceTry = 0;  // seconds
};

// For the sound manager: a map point's place from the middle of the running scene's view. Nothing without a world.
std::optional<kv_Point> kv_PlaceInView(const kv_Vector3D& point);
