#pragma once

#include "world/entities/fsm_entity.h"

class kv_CoreLayerUI;
class kv_TextLabel;
struct kv_WorldmapSpotInfoType;

// A place on the world map, as a small model with its marks and its name. It stands in a plane whose y grows downwards,
// and needs no scene: whoever makes it updates and draws it.
//   const auto spot = kv_MakeEntity<UI_WorldmapSpot>(id, spotCid, EntityType::PROP, kv_Call<int>(this, …));
//   spot->Load(row->m_Resource_Info.m_Resource_BinFile);
//   spot->SetSpotState(UI_WorldmapSpot::STATE_OPEN);
// The boxes are null until the model has loaded, and for good when it is missing.
class UI_WorldmapSpot final : public kv_FsmEntity {
 public:
  // Each plays the animation of that state. Opening and a click end in idling.
  enum : int {
    STATE_NONE = kv_FsmType::NIL,
    STATE_OPEN = kv_FsmType::APPEAR,
    STATE_IDLE = kv_FsmType::IDLE,
    STATE_OVER = kv_FsmType::MOVE,
    STATE_CLICK = kv_FsmType::ATTACK,
    STATE_CLOSE = kv_FsmType::DIE
  };
  enum : int { FISHING_NONE, FISHING_OPEN, FISHING_CLOSE };  // the last: there is water, but it is not open

  // `closed` gets the spot's content id once it has disappeared, and may dispose of it.
  UI_WorldmapSpot(std::uint32_t id, int cid, int entityType, kv_Call<int> closed);
  void dispose() override;
  bool Load(std::string_view path) override;  // only once

  void SetSpotState(int state);  // whatever comes after STATE_CLOSE, it still disappears
  int spotState() const { return m_SpotState; }
  void SetNewMission(bool isNew) { m_isNewMission = isNew; }
  bool IsNewMission() const { return m_isNewMission; }
  void SetFisingState(int state) { m_eFishingPlaceType = state; }
  bool Selected() const { return m_bSeledted; }  // then it shows no name
  void setSelected(bool selected) { m_bSeledted = selected; }
  void SetStage(std::uint32_t textId);

  const kv_Rectangle* PickAABB() const override;
  const kv_Rectangle* ViewAABB() const override;
  kv_Resource_MeshANI* GetCurAnimation() const override;
  std::uint32_t GetCurAnimationType() const override { return m_animationType; }
  bool IsAlive() const override { return !IsGone(); }

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override { return nullptr; }
  void LoadedCall() override;

  bool BeginUpdate(double elapsed) override;
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  void onStageLoaded(kv_CoreLayerUI& layer);
  void showStage();
  void onAnimationEnded();
  void renderMarks(kv_IRenderer& renderer) const;
  void renderFishingMark(kv_IRenderer& renderer) const;

  int m_SpotState = STATE_OPEN, m_NextSpotState = STATE_NONE;
  std::uint32_t m_animationType = kv_FsmType::MakeAnimationType(STATE_OPEN, 0);
  bool m_isNewMission = false, m_bSeledted = false;
  int m_eFishingPlaceType = FISHING_NONE;
  std::uint32_t m_nStageTID = 0;
  kv_Ref<kv_CoreLayerUI> m_layerStage;
  kv_Ref<kv_TextLabel> m_labelInableStage, m_labelDisableStage;
  kv_Call<int> m_Func_Closed;
};

// One that a list shows beside its name.
kv_Ref<UI_WorldmapSpot> makeShownSpot(const kv_WorldmapSpotInfoType& row);
