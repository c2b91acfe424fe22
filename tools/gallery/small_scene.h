#pragma once

#include <string>
#include <vector>

#include "engine/empty_scene.h"
#include "gallery/plain_entity.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"

class kv_Portal;
struct kv_ZoneExInfoType;

// The least running scene: a map with what stands on it, and a hero whom the camera follows. A click sends him there,
// what is under the pointer gets an outline, and a portal takes him to the sector that its link names.
class SmallScene : public kv_EmptySceneOf<kv_IRunningScene> {
 public:
  SmallScene();
  void dispose() override;

  // Each takes the place of the map before and of all entities but the hero, who goes to the destination. What the map
  // places stands once it has loaded. False when it cannot be read.
  bool openSector(std::string_view zoneKey, int sector = 0, int destination = 0);
  bool openMap(const std::string& path, int destination = 0);
  void openEmpty(int width, int height);  // without ground, and free everywhere
  int sector() const { return m_sector; }

  // They are registered at once and show when they have loaded. Nothing when there is no such row or model.
  kv_Ref<PlainEntity> addHero(const kv_Vector3D& position);
  kv_Ref<PlainEntity> addFigure(int entityType, std::string_view model, const kv_Vector3D& position, int cid = 0);
  kv_Ref<PlainEntity> addVillager(int npcCid, const kv_Vector3D& position);
  kv_Ref<kv_FsmEntity> place(const kv_MapEntityInfo& entry);  // a prop, NPC, building or portal

  kv_World* World() const override { return m_world.get(); }
  kv_EntityFactory* EntityFactory() const override { return m_entities.get(); }
  PlainEntity* Player() const override { return m_hero.get(); }

  void setSceneScale(double zoom) override { m_zoom = zoom; }  // any will do: a picture may show a whole map
  double SceneScale() const override { return m_zoom; }
  double GetSceneScaling() const override { return m_zoom; }
  kv_Rectangle GetSceneViewPort() const override;

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return kv_ReturnCodeType::S_OK_CONTINUE; }
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 protected:
  ~SmallScene() override;
  static bool dressAsHero(kv_FsmEntity& figure);  // model and clothes

 private:
  bool openSector(const kv_ZoneExInfoType* zone, int sector, int destination);
  void change(kv_Ref<kv_World> world, const kv_Vector3D& start);
  void populate();
  void registerHero();
  kv_Ref<kv_FsmEntity> make(const kv_MapEntityInfo& entry);
  void watchPortals();

  kv_Ref<kv_World> m_world;
  kv_Ref<kv_EntityFactory> m_entities = kv_Make<kv_EntityFactory>();
  kv_Ref<PlainEntity> m_hero;
  std::vector<kv_Ref<kv_Portal>> m_portals;  // by their index; empty where one could not be made
  const kv_ZoneExInfoType* m_zone = nullptr;
  int m_sector = 0;
  bool m_isLeaving = false;
  double m_zoom = 1;
};
