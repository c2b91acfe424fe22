#pragma once

#include "base/events/event_dispatcher.h"
#include "base/events/message_dispatcher.h"
#include "base/maths/facing.h"
#include "data/enums/character_types.h"
#include "world/entities/entity.h"

class vs_ActorEntity;

// Anything that a mission has in its registry: an id, a side and a place on the map. It is never drawn.
class vs_CoreEntity : public kv_EventDispatcher, public virtual kv_IEntity, public kv_IMessageReceiver {
 public:
  static constexpr std::uint32_t DISPOSED_ID = 0xFFFFFFFF;

  vs_CoreEntity(std::uint32_t uid, int cid, int entityType, int alliance)
      : m_id(uid), m_cid(cid), m_entityType(entityType), m_alliance(alliance) {}
  void dispose() override;

  int VitalTag() const final { return kv_IBase::VitalTag(); }
  std::uint32_t ID() const final { return m_id; }
  int CID() const final { return m_cid; }
  int EType() const final { return m_entityType; }
  bool IsAlive() const override { return false; }
  using kv_IEntity::Stats;
  kv_Parameter& Stats() override;  // an error unless a kind answers it
  virtual vs_ActorEntity* asServerActor() { return nullptr; }

  int Alliance() const final { return m_alliance; }
  void setAlliance(int alliance) final { m_alliance = alliance; }
  void OnChangeAllianceType(int alliance);  // and tells the clients, even of the same one

  const kv_Vector3D& CurPos() const final { return m_position; }
  void setCurPos(const kv_Vector3D& position) { m_position = position; }
  virtual void ResetPos(int x, int y) { m_position = {double(x), double(y)}; }
  void ResetPosFromVector3D(const kv_Vector3D& position);  // cut to whole numbers
  std::uint32_t DIR() const { return m_dir; }              // a kv_eDIR
  void setDIR(std::uint32_t dir) { m_dir = dir; }

  std::uint32_t CollisionRadius() const final { return m_collisionRadius; }
  void setCollisionRadius(std::uint32_t radius) override { m_collisionRadius = radius; }
  std::uint32_t AvoidRadius() const { return m_avoidRadius; }  // the distance that the AI keeps from others
  void setAvoidRadius(std::uint32_t radius) { m_avoidRadius = radius; }

  virtual void Loop(double /*elapsed*/) {}  // seconds; 0 while the game clock is paused
  // It has been registered, or is about to be removed, with notice.
  virtual void OnNofity_EnterIn() {}
  virtual void OnNofity_LeaveOut() {}
  bool MessageHandler(kv_IMessage&) override { return true; }

 private:
  std::uint32_t m_id;
  const int m_cid, m_entityType;
  int m_alliance;
  kv_Vector3D m_position;
  std::uint32_t m_dir = kv_eDIR::LEFTDOWN, m_collisionRadius = 32, m_avoidRadius = 0;
};
