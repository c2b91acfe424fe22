#pragma once

#include <cstdint>
#include <functional>

#include "base/maths/geometry.h"

// Rules, registries and states are written against these, so that they serve the client's entities and those of the
// virtual server alike.

class kv_ICoreActor;
class kv_Parameter;

class kv_IEntity {
 public:
  virtual int VitalTag() const = 0;      // a kv_VitalType: DELETE once it is disposed
  virtual std::uint32_t ID() const = 0;  // unique in its registry: see uid_range.h
  virtual int CID() const = 0;           // of the table row that it was made from
  virtual int EType() const = 0;         // an EntityType
  virtual int Alliance() const = 0;      // an AllianceType
  virtual void setAlliance(int alliance) = 0;
  virtual const kv_Vector3D& CurPos() const = 0;  // on the map
  virtual std::uint32_t CollisionRadius() const = 0;
  virtual void setCollisionRadius(std::uint32_t radius) = 0;
  virtual kv_Parameter& Stats() = 0;  // an error for a kind that has none
  const kv_Parameter& Stats() const { return const_cast<kv_IEntity*>(this)->Stats(); }
  virtual bool IsAlive() const = 0;

  virtual kv_ICoreActor* asActor() { return nullptr; }  // when it fights
  const kv_ICoreActor* asActor() const { return const_cast<kv_IEntity*>(this)->asActor(); }
  virtual bool isServerActor() const { return false; }  // a fighter of the virtual server
  virtual bool isTargetable() const { return true; }    // the rows of monsters and totems may forbid it

 protected:
  ~kv_IEntity() = default;
};

// Entities by id. A visitor answers whether to go on; a walk, whether it came to its end.
class kv_IEntityFactory {
 public:
  using Visitor = std::function<bool(kv_IEntity&)>;

  virtual bool ForEach_All(const Visitor& visit) = 0;
  virtual bool ForEach_Viewport(const Visitor& visit) = 0;  // false at once where there is no view
  virtual kv_IEntity* Get(std::uint32_t id) const = 0;

 protected:
  ~kv_IEntityFactory() = default;
};

// What the player can act on in the home town.
class kv_IHomeTownActor {
 public:
  virtual void ProcessAction() = 0;

 protected:
  ~kv_IHomeTownActor() = default;
};
