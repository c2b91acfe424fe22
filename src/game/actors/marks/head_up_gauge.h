#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/geometry.h"
#include "objects/call.h"

class IPlayer;
class kv_ActorEntity;
class kv_IRenderableArgs;
class kv_IRenderer;

struct ReviveState {
  enum : int { NONE, FAILED = 6, REVIVED, BEING_REVIVED };
};

// What stands over an actor's head: its hit points, its player number, the revive mark. The bar shows for a while after
// a change and then fades; when few hit points are left it stays and blinks, the quicker the fewer. It only watches the
// actor as it is drawn, by the game clock, so it costs nothing out of view.
class HeadUpGauge_DataRenderer {
 public:
  void dispose() { *this = {}; }  // it may still be called afterwards

  void AttachTarget(kv_ActorEntity& actor);  // what changed before does not show
  void RemoveTarget(kv_ActorEntity&) { m_isAttached = false; }
  // Before the actor has pushed its place.
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*, kv_ActorEntity& actor);
  void RenderMark(kv_IRenderer& renderer, kv_ActorEntity& actor) const;  // above all actors: it is there to be tapped
  void HeadupNumbering(int number) { m_number = number; }
  int number() const { return m_number; }
  void ShowCasting(double seconds);  // a bar that fills meanwhile; 0 ends it

  void DieHpgauge() { m_hasFallen = true; }
  void ReviveSkiilView(kv_ActorEntity&, int skillCid) { m_mark = Mark{.skillCid = skillCid}; }
  void ResurrectSkill(int reviveState);
  void UnViewReviveSkill() { m_mark.reset(); }
  void onDisposeRevive() { m_mark.reset(); }
  void onRevive() { m_hasFallen = false; }

  bool isOffered() const;  // there is a mark, and nobody is at it yet
  // Whether the mark is on offer and covers that point of the scene.
  bool isReviveMarkAt(kv_Point point, const kv_ActorEntity& fallen) const;
  // For the scene, when the fallen actor is tapped: `cast` runs at once, or when the player has walked near enough.
  // False when there is no mark, somebody is at it already, or the player cannot help.
  bool tapReviveMark(kv_ActorEntity& fallen, IPlayer& player, const kv_Call<>& cast) const;

 private:
  struct Mark {
    int skillCid = 0;
    int state = ReviveState::NONE;
    std::int64_t stateTick = 0;
  };

  void watch(const kv_ActorEntity& actor);
  double barAlpha() const;
  bool isLow() const;
  double trail() const;
  void drawBar(kv_IRenderer& renderer, const kv_ActorEntity& actor) const;
  void drawCasting(kv_IRenderer& renderer) const;
  void drawNumber(kv_IRenderer& renderer) const;
  void drawMark(kv_IRenderer& renderer) const;

  bool m_isAttached = false, m_hasFallen = false;
  double m_share = 0, m_trailFrom = 0;  // of the hit points: now, and where the pale trail began
  std::optional<std::int64_t> m_changeTick;
  int m_number = 0;
  double m_castingSeconds = 0;
  std::int64_t m_castingTick = 0;
  std::optional<Mark> m_mark;
};
