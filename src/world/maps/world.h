#pragma once

#include <memory>
#include <vector>

#include "base/events/event_dispatcher.h"
#include "world/maps/entity_layers.h"
#include "world/maps/map.h"
#include "world/maps/map_file.h"
#include "world/maps/map_layer.h"

class kv_OneTileLayer;
class kv_WorldBGSound;

// They carry a code: 0, or -2 for a size that no grid can be made for.
struct kv_WorldEvent {
  static inline const kv_EventType<int> CREATED{"created"}, DESTORY{"destory"};
};

// One loaded sector of a map, with its camera. The running scene owns it.
//   world->Deserialize(kv_PackFactory::INST().OpenFile(path), path);
//   kv_ResourceFactory::ReserveEvent({this, [this] { PlaceEntities(); }});
// Map, entity layers and environment are read at once. The ground's texture and the grid arrive later, before a call
// that is reserved behind them.
class kv_World final : public kv_EventDispatcher, public kv_IMap {
 public:
  kv_World();
  bool Create(std::uint32_t width, std::uint32_t height, std::string path);  // an empty one
  void Destory();
  void dispose() override;

  // A map file that cannot be read changes nothing. When a companion file fails, the world stays as far as it got.
  bool Deserialize(const kv_Content& source, std::string path);
  kv_MapFile Serialize() const;  // the record of its file, which writes either form

  const std::string& GetPath() const { return m_strPath; }
  const std::string& GetKey() const { return m_strKey; }  // the file's name alone, in lower case
  std::uint32_t Width() const override { return m_size.width; }
  std::uint32_t Height() const override { return m_size.height; }

  const kv_Vector3D& CurPos() const override { return m_vCurPos; }
  kv_Vector3D CenterPos() const;
  void OnMove(double dx, double dy) override;
  void OnSetMove(double x, double y);  // on a map smaller than the view, it keeps the far edge in place of the near one
  void OnMoveToCenterX(double x) override;
  void OnMoveToCenterY(double y) override;
  void OnMoveToCenter(const kv_Vector3D& point) override;
  std::optional<kv_Point> ConvLogicToScreen(const kv_Vector3D& point) const override;
  kv_Vector3D ConvScreenToLogic(kv_Point screen) const override;

  kv_CollisionMgr* Collision() const override { return m_CollisionMgr.get(); }
  kv_DijkSearcher* RoadFinder() const override;
  const kv_CollisionGrid& Grid() const override;
  std::uint32_t CheckCollision(const kv_Vector3D& point) const override;

  kv_WorldEnv* Environment() const override { return m_EnvProp.get(); }
  kv_WorldBGSound* BgSound() const { return m_BgSound.get(); }
  const kv_MapEntityLayerPack& EntityLayer() const { return m_entityLayer; }
  // With `random`, a whole point within the destination's radius on each axis.
  std::optional<kv_Vector3D> FindDestinationPosition(std::uint32_t index, bool random) const;

  // At most one layer of each type.
  const std::vector<kv_Ref<kv_IMapLayer>>& Layers() const { return m_Maplayers; }
  kv_IMapLayer* FindMapLayer(int type) const;
  bool IsExistMapLayerType(int type) const { return FindMapLayer(type) != nullptr; }
  bool InsertMapLayer(kv_Ref<kv_IMapLayer> layer);
  void RemoveMapLayerType(int type);
  kv_OneTileLayer* OneTileLayer() const;

  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  void RenderAfter(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  ~kv_World() override;

  void release();
  bool readCompanions(const kv_MapFile& file);
  void addForeground();
  kv_MapRendererArgs rendererArgs() const;

  std::string m_strPath, m_strKey;
  kv_MapSize m_size;
  kv_Vector3D m_vCurPos;
  std::vector<kv_Ref<kv_IMapLayer>> m_Maplayers;
  kv_Ref<kv_CollisionMgr> m_CollisionMgr;
  std::unique_ptr<kv_WorldEnv> m_EnvProp;
  kv_Ref<kv_WorldBGSound> m_BgSound;
  kv_MapEntityLayerPack m_entityLayer;
};
