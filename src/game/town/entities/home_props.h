#pragma once

#include "data/enums/character_types.h"
#include "game/scenes/entities/local_entity.h"

// What stands in the player's town and can be edited there.
class Home_CoreEntity : public Local_CoreEntity, public kv_IHomeTownActor {
 public:
  enum : std::uint32_t { NORMAL, CREATE, EDIT };  // a preview; one whose copy is being edited

  Home_CoreEntity(std::uint32_t id, int cid, int entityType)
      : Local_CoreEntity(id, cid, entityType, AllianceType::None) {}
  void ProcessAction() override {}
  virtual void ChangeMode(std::uint32_t mode) { m_mode = mode; }
  std::uint32_t mode() const { return m_mode; }

 private:
  std::uint32_t m_mode = NORMAL;
};

// One of the player's buildings. So far it only keeps what it is told.
class Home_Building final : public Home_CoreEntity {
 public:
  Home_Building(std::uint32_t id, int cid) : Home_CoreEntity(id, cid, EntityType::BUILDINGLEVEL_PROP) {}

  void SetInfo(int buildingLevelCid, bool /*playAttachEffect*/ = true) { m_buildingLevelCID = buildingLevelCid; }
  void SetLevelUp(int level) { m_buildLevel = level; }
  int BuildLevelCID() const { return m_buildingLevelCID; }
  int BuildLevel() const { return m_buildLevel; }

 private:
  int m_buildingLevelCID = 0, m_buildLevel = 1;
};

// A decoration that the player has placed. So far its mode does not show.
class Home_DecoProp final : public Home_CoreEntity {
 public:
  Home_DecoProp(std::uint32_t id, int cid) : Home_CoreEntity(id, cid, EntityType::DECO_PROP) {}
};

// A prop in a size of its own. So far that does not show.
class Home_GarbageProp final : public Local_CoreEntity {
 public:
  Home_GarbageProp(std::uint32_t id, int cid, double scaling)
      : Local_CoreEntity(id, cid, EntityType::PROP, AllianceType::None), m_scaling(scaling) {}
  double scaling() const { return m_scaling; }

 private:
  const double m_scaling;
};
