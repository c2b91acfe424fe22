#pragma once

#include "game/actors/display/damage_entity_mgr.h"
#include "support/stages/figure_stage.h"
#include "support/stages/plain_actor.h"
#include "world/entities/stats.h"

// A figure stage with the manager of numbers, for what is drawn over actors. Its actors have no model, so all that
// shows is over their heads.
struct MarkedStage : FigureStage {
  MarkedStage() { numbers->RegistCaching(), game.waitForAll(); }
  ~MarkedStage() override { numbers->dispose(); }

  template <class Actor>
  kv_Ref<Actor> add(std::uint32_t id, const kv_Vector3D& position = SPOT) {
    const auto actor = kv_Make<Actor>(id);
    actor->Create();
    actor->ResetPos(position);
    entities().Register(actor);
    return actor;
  }

  struct Seen {
    int count = 0, top = INT_MAX;
  };
  // The pixels that pass.
  Seen find(auto passes) {
    Seen seen;
    const auto picture = game.picture();
    for (int y = 0; y < picture->height(); ++y)
      for (int x = 0; x < picture->width(); ++x)
        if (passes(picture->pixel(x, y))) ++seen.count, seen.top = std::min(seen.top, y);
    return seen;
  }
  Seen coloured(std::uint32_t argb) {
    return find([argb](std::uint32_t pixel) { return pixel == argb; });
  }
  Seen anything() {
    return find([](std::uint32_t pixel) { return pixel != BLACK; });
  }

  kv_Ref<kv_DamageEntityMgr> numbers = kv_Make<kv_DamageEntityMgr>();
};
