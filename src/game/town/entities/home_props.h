#pragma once

#include <optional>

#include "data/enums/character_types.h"
#include "game/actors/entities/local_entity.h"

class Home_Npc;
class kv_IBuildingFunc;

// What stands in the player's town and can be edited there. Whatever comes from one of the server's records has that
// record's prop uid in its id.
class Home_CoreEntity : public Local_CoreEntity, public kv_IHomeTownActor {
 public:
  enum : std::uint32_t { NORMAL, CREATE, EDIT };  // a preview; one whose copy is being edited

  Home_CoreEntity(std::uint32_t id, int cid, int entityType);

  std::uint32_t GetNetPropUID() const;
  static std::uint32_t GetUIDByPropUID(std::uint32_t propUid);

  void ProcessAction() override {}
  virtual void ChangeMode(std::uint32_t mode);
  std::uint32_t mode() const { return m_mode; }
  virtual bool consistsOf(const kv_CoreEntity& entity) const { return &entity == this; }  // itself, or a part of it

  // Its pick box, in screen directions: where it stands, and around its foot. None while it has no model.
  std::optional<kv_Rectangle> CollisionForIsoByCurPos() const;
  const kv_Rectangle* GetCollisionForIso() const;

 protected:
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void RenderShadowCall(kv_IRenderer&, const kv_IRenderableArgs*) override {}

  kv_ColorMatrix m_modeColor;

 private:
  std::uint32_t m_mode = NORMAL;
};

// One of the player's buildings. When the player has walked up to it, it opens the screen of its function.
class Home_Building final : public Home_CoreEntity {
 public:
  Home_Building(std::uint32_t id, int cid);
  void dispose() override;

  void SetInfo(int buildingLevelCid, bool playAttachEffect = true);  // 0 keeps the rows that it has
  void SetLevelUp(int level);
  int BuildLevelCID() const { return m_buildingLevelCID; }
  int BuildLevel() const { return m_buildLevel; }
  const kv_BuildingLevelInfoType* buildingLevelInfo() const { return m_levelInfo; }  // null without a row
  const kv_BuildingInfoType* buildInfo() const { return m_info; }
  kv_IBuildingFunc* BuildingFunc() const { return m_func.get(); }  // only craft buildings have one

  Home_Npc* GetNPC() const;  // who works there, when they are in the running scene
  void RemoveWorker();
  void UpdateBldStateOnUserDB(int state);  // announces its record again; no record holds a state

  void ChangeMode(std::uint32_t mode) override;
  bool consistsOf(const kv_CoreEntity& entity) const override { return &entity == this || &entity == m_bottom.get(); }
  void ResetPos(const kv_Vector3D& position) override;
  void ProcessAction() override;

 private:
  ~Home_Building() override;
  void InUpdate(double elapsed) override;
  void playTwo(int frontEffect, int backEffect);
  void showRow();
  void rebuildBottom();
  void openScreen(const kv_BuildingLevelInfoType& level);

  const kv_BuildingLevelInfoType* m_levelInfo = nullptr;
  const kv_BuildingInfoType* m_info = nullptr;
  kv_Ref<kv_IBuildingFunc> m_func;
  kv_Ref<Local_CoreEntity> m_bottom;  // lies behind everything around it
  int m_buildingLevelCID = 0, m_buildLevel = 1;
};

// A decoration that the player has placed.
class Home_DecoProp final : public Home_CoreEntity {
 public:
  Home_DecoProp(std::uint32_t id, int cid) : Home_CoreEntity(id, cid, EntityType::DECO_PROP) {}
  bool IsMovable() const { return mode() == CREATE || mode() == EDIT; }
  bool CanPicking(kv_Point screen, const kv_IGeometryWorld& world) override;
};

// A prop in a size of its own.
class Home_GarbageProp final : public Local_CoreEntity {
 public:
  Home_GarbageProp(std::uint32_t id, int cid, double scaling)
      : Local_CoreEntity(id, cid, EntityType::PROP, AllianceType::None), m_scaling(scaling) {}
  double scaling() const { return m_scaling; }

 private:
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void ApplyAmbientColor() override;
  void RenderShadowCall(kv_IRenderer&, const kv_IRenderableArgs*) override {}

  const double m_scaling;
};
