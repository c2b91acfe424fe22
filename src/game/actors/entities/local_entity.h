#pragma once

#include "world/entities/fsm_entity.h"

class kv_Resource_Texture;
struct kv_BuildingInfoType;
struct kv_BuildingLevelInfoType;

// An entity that no server knows: it stands and idles. By itself it is an anchor, or a further part of another one.
class Local_CoreEntity : public kv_FsmEntity {
 public:
  using kv_FsmEntity::kv_FsmEntity;
  bool IsAlive() const override { return false; }

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
};

// A building that a map places. Its content id is that of a building level.
class Local_Building : public Local_CoreEntity {
 public:
  Local_Building(std::uint32_t id, int cid);
  void dispose() override;

  // Null without a row, and after dispose().
  const kv_BuildingLevelInfoType* LevelInfo() const { return m_levelInfo; }
  const kv_BuildingInfoType* Info() const { return m_info; }

 private:
  const kv_BuildingLevelInfoType* m_levelInfo;
  const kv_BuildingInfoType* m_info;
};

// The building where parties are found. The banner of the current event covers its pick box.
class Local_MultiMatching final : public Local_Building {
 public:
  Local_MultiMatching(std::uint32_t id, int cid);
  void dispose() override;

  void LoadExResource(std::string_view url);  // "" and "None": no banner

 private:
  ~Local_MultiMatching() override;
  void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void renderBanner(kv_IRenderer& renderer) const;

  kv_Ref<kv_Resource_Texture> m_banner;
};
