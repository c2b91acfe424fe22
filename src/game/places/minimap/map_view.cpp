/*
 * Builds the sector's map and keeps it current while the screen is active. A rebuild fits the
 * picture, which sets the scale, then makes the icons with that scale, then marks the guide target
 * among them. The player's icon is moved each frame, while the mark changes on the guide target's
 * events. Derived views join in through the on... hooks, and both they and this class rely on an
 * icon having the same index as its record.
 */
#include "game/places/minimap/map_view.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "data/tables/world/zone_tables.h"
#include "game/places/minimap/minimap_helper.h"
#include "game/places/step_core_running.h"
#include "player/user_db.h"
#include "ui/animation/animator.h"
#include "ui/ui_mgr.h"
#include "world/entities/core_entity.h"
#include "world/maps/world.h"

using Event = kv_EventType_MiniMap;

void MapView_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("img_map", m_picture);
  bind("group_map", m_objects);
  // Measured before showPicture resizes the picture, since each later fitting must start from the
  // full box and not from the last result.
  m_room = {double(m_picture->width()), double(m_picture->height())};
}

void MapView_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  kv_UserDB::AddEventListener<&MapView_UI::rebuild>(Event::UPDATE_MINIMAP_DATA, this);
  kv_UserDB::AddEventListener<&MapView_UI::markGuideTarget>(Event::SET_GUIDE_TARGET, this);
  kv_UserDB::AddEventListener<&MapView_UI::markGuideTarget>(Event::UNSET_GUIDE_TARGET, this);
  rebuild();
}

void MapView_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  kv_UserDB::RemoveEventListener<&MapView_UI::rebuild>(Event::UPDATE_MINIMAP_DATA, this);
  kv_UserDB::RemoveEventListener<&MapView_UI::markGuideTarget>(Event::SET_GUIDE_TARGET, this);
  kv_UserDB::RemoveEventListener<&MapView_UI::markGuideTarget>(Event::UNSET_GUIDE_TARGET, this);
}

void MapView_UI::dispose() {
  // Without InitializedCall there is no m_objects and nothing to clear.
  if (m_objects) clearObjects();
  kv_CoreLayerUI::dispose();
}

// --- Building ---

void MapView_UI::rebuild() {
  // The order matters: the icons are placed by the scale and position that showPicture sets, and
  // the mark needs the icons.
  showPicture();
  makeObjects();
  markGuideTarget();
}

void MapView_UI::showPicture() {
  if (!qd_MiniMapHelper::IsInitializedMiniMapData()) qd_MiniMapHelper::InitMiniMapData();
  const kv_ZoneSectorExType* const sector = qd_MiniMapHelper::SectorData();
  const kv_World* const map = qd_MiniMapHelper::MapData();
  if (!sector || !map) return;
  m_picture->setImage(sector->m_MiniMapResource);
  // The smaller ratio makes the whole map fit without distortion. A box of 400 by 300 and a map of
  // 2000 by 1000 give 0.2 and 0.3; with 0.2 the picture is 400 by 200, and onPictureFitted gets 0
  // and 100 left over.
  m_ScaleRatio = std::min(m_room.x / map->Width(), m_room.y / map->Height());
  m_picture->setWidth(kv_ToInt(map->Width() * m_ScaleRatio));
  m_picture->setHeight(kv_ToInt(map->Height() * m_ScaleRatio));
  onPictureFitted({m_room.x - m_picture->width(), m_room.y - m_picture->height()});
}

void MapView_UI::makeObjects() {
  if (!qd_MiniMapHelper::MapData()) return;
  clearObjects();
  const Records records = qd_MiniMapHelper::GetMiniMapObjectData();
  for (const kv_MapEntityInfo* const record : records) {
    m_icons.push_back(qd_MiniMapHelper::CreateMiniMapObjectIcon(*record));
    // 0.5 centres the icon on its point, while the player's icon below stands on its point with
    // its lower edge.
    put(m_icons.back(), {double(record->m_PosX), double(record->m_PosY)}, 0.5);
  }
  onObjectsMade(records);
  m_player = qd_MiniMapHelper::CreatePlayerObject();
  m_player->SetInputEnable(false);
  put(m_player, {}, 1);
  placePlayer();
}

// The UI manager knows the layers too, and some of them even survive a change of place.
void MapView_UI::clearObjects() {
  // The index would otherwise point into a list that is about to be emptied.
  m_marked = -1;
  m_icons.clear();
  m_player = nullptr;
  // The loop removes children, so it walks a list of its own rather than the one being changed.
  const auto children = m_objects->Children();
  for (const auto& child : children) {
    auto* const layer = dynamic_cast<kv_CoreLayerUI*>(child.get());
    // Controls that are not layers belong to the document and stay.
    if (!layer) continue;
    m_objects->RemoveChild(layer);
    if (kv_UIMgr::INST) kv_UIMgr::INST->Destroy(layer);
  }
}

void MapView_UI::put(const kv_Ref<kv_CoreLayerUI>& layer, kv_Point onMap, double above) {
  layer->setScale_x(m_objectScale), layer->setScale_y(m_objectScale);
  place(*layer, onMap, above);
  m_objects->AddChild(layer);
}

void MapView_UI::place(kv_CoreLayerUI& layer, kv_Point onMap, double above) const {
  const kv_World* const map = qd_MiniMapHelper::MapData();
  if (!map) return;
  const kv_Point picture = m_picture->localpos(), objects = m_objects->localpos();
  // The layers are children of m_objects, so the picture's corner is expressed relative to that
  // group.
  const kv_Point corner{picture.x - objects.x, picture.y - objects.y};
  // Centred across, and with y turned over, as the map counts upwards and the screen downwards. On
  // a map 1000 high at scale 0.2, a point at y 900 lies 20 below the picture's top. With above at
  // 1, a layer 40 high at object scale 0.5 is then raised by 20, so its lower edge touches the
  // point.
  layer.MoveTo(kv_ToInt(corner.x + onMap.x * m_ScaleRatio - layer.width() * m_objectScale / 2),
               kv_ToInt(corner.y + (map->Height() - onMap.y) * m_ScaleRatio - layer.height() * m_objectScale * above));
}

// --- The player ---

void MapView_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  placePlayer();
}

void MapView_UI::placePlayer() {
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  // A scene without a world yet has no position to show, and the icon stays where it is.
  const kv_CoreEntity* const player = scene && scene->World() ? scene->Player() : nullptr;
  if (!player || !m_player) return;
  place(*m_player, {player->CurPos().x, player->CurPos().y}, 1);
  onPlayerPlaced();
}

// --- The guide target ---

void MapView_UI::markGuideTarget() {
  // The old mark goes first, so at most one icon is marked and an unset target ends with none.
  unmark();
  const kv_MapEntityInfo* const target = qd_MiniMapHelper::GuideTarget();
  if (!target) return;
  const Records records = qd_MiniMapHelper::GetMiniMapObjectData();
  const auto found = std::size_t(std::ranges::find(records, target) - records.begin());
  // A target that is not in the list gives the list's size as its index. Comparing with the icons
  // covers that, and also a list that has grown since they were made.
  if (found >= m_icons.size()) return;
  m_marked = int(found);
  m_icons[found]->GetAnimator().PlayAnimationByName(m_markAnimation, 0, -1);
  onMarked(found, true);
}

void MapView_UI::unmark() {
  // Cleared as it is read, so a second call finds -1 and does nothing.
  const int marked = std::exchange(m_marked, -1);
  if (marked < 0) return;
  m_icons[std::size_t(marked)]->GetAnimator().GoToFrameStop(0);
  onMarked(std::size_t(marked), false);
}
