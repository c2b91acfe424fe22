#pragma once

#include "gallery/fighter.h"
#include "gallery/scene_page.h"

class kv_SoundManager;

// A practice range in the wood. A click on the ground walks there. A click on a wolf strikes it from near; from afar it
// does what the keys have chosen: L the leap, 1 to 5 a kind of bullet. A wolf that is beaten is healed.
class RangePage final : public ScenePage {
 public:
  enum Deed { BLOW, LEAP, MISSILE, GUIDED_MISSILE, SHELL, GROUND_MISSILE, BLIZZARD };

  RangePage();
  void dispose() override;
  void open() override;
  void key(int code) override;
  void savePictures(SmallGame& game, platform::TestClock& clock,
                    const std::string& stem) override;  // strips of all deeds, a sheet of all effects

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  void Update(double elapsed) override;

  Fighter& hero() const { return *m_hero; }
  const std::vector<kv_Ref<Fighter>>& wolves() const { return m_wolves; }

 private:
  ~RangePage() override;
  kv_Ref<Fighter> stand(kv_Ref<Fighter> fighter, const kv_Vector3D& place) const;
  void attack(Fighter& wolf, Deed deed);
  void shoot(Fighter& wolf, Deed deed, int actionKey) const;
  bool launch(Fighter& wolf, Deed deed, int actionKey) const;
  void film(SmallGame& game, platform::TestClock& clock, Deed deed, bool toTheRight, platform::Bitmap& strips, int row);

  kv_Ref<kv_SoundManager> m_sounds;
  kv_Ref<Fighter> m_hero;
  std::vector<kv_Ref<Fighter>> m_wolves;
  Deed m_fromAfar = MISSILE;
};
