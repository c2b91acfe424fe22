/*
 * Gives the world map its life as a screen, and draws it. Its first call sets the size and makes
 * tiles and spots; opening starts a glide to the full view and refreshes the spots; closing clears
 * the selection and a list that was waiting. An update moves the camera, then the spots, then
 * their buttons, and Render() draws the tiles under the layer's own controls.
 */
#include "game/worldmap/worldmap_screen.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/sound_list.h"
#include "data/tables/world/quest_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "engine/core_engine.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/menu/back_home.h"
#include "game/worldmap/spot_button.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/ui_mgr.h"

using V = kv_ConstVars;
using Id = UIFileCID;

Worldmap_UI::Worldmap_UI() : m_view(kv_EngineINST->GetViewPort()) { SetBackKey(kv_BackKey_BackHome::INST()); }

Worldmap_UI::~Worldmap_UI() = default;

void Worldmap_UI::dispose() {
  if (IsGone()) return;
  for (const auto& tile : std::exchange(m_TileResList, {})) kv_SafeDispose(tile.get());
  // Before the base is disposed, since RemoveSpot() still takes the buttons out of its children.
  RemoveSpotAll();
  kv_CoreLayerUI::dispose();
}

bool Worldmap_UI::isActive() const { return kv_UIMgr::INST && kv_UIMgr::INST->IsExistActivated(GetID()); }

// --- Its life ---

void Worldmap_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  setWidth(kv_ToInt(m_view.screen().width)), setHeight(kv_ToInt(m_view.screen().height));
  SetWorldMapPos(kv_ToInt(m_view.middle().x), kv_ToInt(m_view.middle().y), V::WORLDMAP_ZOOM_DEFAULT);
  CreateTile(kv_WorldmapUIInfoType::ROW);
  CreateSpots();

  constexpr int MUSIC = 35;
  const auto sounds = kv_Make<kv_UISoundPlayer>(this);
  sounds->AddSoundInfo({.Name = "1",
                        .Key = MUSIC,
                        .Category = kv_SoundFileCategoryType::BGM,
                        .PlayType = kv_eUISoundPlayType::AS_BGM,
                        .Trigger = kv_eUISoundTrigger::ACTIVE});
  setSoundContainer(sounds);
}

void Worldmap_UI::letGo() {
  m_bDragStart = false;
  m_view.stopCamera();
}

void Worldmap_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  // First, because it stops the camera and would end the glide that the next call starts.
  letGo();
  SetZoomFullBegin();
}

void Worldmap_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  _RefreshSpots();
}

void Worldmap_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  // Works through m_SelectedSpot, so it comes before that is emptied. _selectedSpot is left alone,
  // as a trip to another screen needs it on return.
  deselectSpot();
  m_SelectedSpot = {};
  m_bReservedActiveMission = false;
  m_openingQuest = 0;
  letGo();
}

void Worldmap_UI::SetZoomFullBegin() {
  CloseMissionUI();
  // Replaces the glide to the default zoom that CloseMissionUI() has just asked for.
  SetCameraEvent(m_view.middle(), V::WORLDMAP_ZOOM_FULL);
}

void Worldmap_UI::SetOpenFromQuestCID(int questCID) {
  m_openingQuest = questCID;
  const kv_QuestInfoType* const quest = kv_DataFactory::Quest().Get(questCID);
  if (!quest) return;
  // The first purpose whose spot has a row decides; later ones are not looked at.
  for (const kv_PurposeType& purpose : quest->m_vecPurpose)
    if (const auto* const spot = kv_DataFactory::WorldmapSpotInfo().Get(purpose.m_cidWorldmap_Spot))
      return SetCameraEvent({double(spot->m_nSpotPos_X), double(spot->m_nSpotPos_Y)}, V::WORLDMAP_ZOOM_DEFAULT);
}

// --- Its picture ---

void Worldmap_UI::CreateTile(int worldmapUICID) {
  for (const auto& tile : std::exchange(m_TileResList, {})) kv_SafeDispose(tile.get());
  const kv_WorldmapUIInfoType* const row = kv_DataFactory::WorldmapUIInfo().Get(worldmapUICID);
  if (!row) return;
  for (const kv_WorldmapUIResourceType& tile : row->m_vecResourceInfo) {
    if (std::ssize(m_TileResList) >= V::WORLDMAP_NUM_TILE) break;
    // The position in the list is the tile's number, by which Render() finds its corner.
    m_TileResList.push_back(kv_ResourceFactory::Create<kv_Resource_Texture>(
        tile.m_Resource_ImgFile, kv_ResourceType::TEXTURE, {.dontDestoryForce = true}));
  }
}

void Worldmap_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (IsGone()) return;
  if (m_view.moveCamera()) onCompleteForceMoving();
  // Backwards, because a spot can remove itself in its Update(): if number 4 of 0 to 4 goes, 3 to
  // 0 keep their places. The reference below keeps it alive until its call returns.
  for (std::size_t i = m_vSpotModel.size(); i-- > 0;) {
    if (i >= m_vSpotModel.size()) continue;  // one that has disappeared removes itself
    const kv_Ref spot = m_vSpotModel[i];
    spot->Update(elapsed);
  }
  placeButtons();
}

void Worldmap_UI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone() || !visible()) return;
  {
    // Lasts for the block, so a colour that the effects set covers the tiles, and is gone before
    // the controls are drawn.
    const kv_Pushed coloured;
    renderEffects(renderer, DepthType::back);  // which may darken the map
    const kv_Pushed pushed(m_view.ViewMat(), kv_ColorMatrix::IDENTITY);
    for (const int tile : m_view.visibleTiles()) {
      if (tile >= std::ssize(m_TileResList) || !m_TileResList[std::size_t(tile)]) continue;
      const kv_Point corner = WorldmapView::tileCorner(tile);
      const kv_PushedOrigin origin(corner.x, corner.y);
      m_TileResList[std::size_t(tile)]->RenderUV(renderer, 0, 0, 1, 1);
    }
  }
  kv_CoreLayerUI::Render(renderer, args);
}
