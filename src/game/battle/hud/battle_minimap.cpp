/*
 * Shows a radar around the player, inside a frame whose button folds it away. The frame creates
 * the radar when it is initialised, hangs it into its own group and destroys it in dispose. With
 * each Update the radar turns its facing image, while the enemy list and the markers are renewed
 * only when m_scans lets a cycle through. findEnemies sorts the list and showEnemies relies on
 * that order, so the one must run before the other.
 */
#include "game/battle/hud/battle_minimap.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/characters/monster_tables.h"
#include "engine/core_engine.h"
#include "game/actors/players/net_player.h"
#include "game/places/step_core_running.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

using V = kv_ConstVars;

namespace {

constexpr int MARKERS = 5, STATES = 4;
constexpr kv_Point CENTRE{70, 70};
constexpr double RING = 45, MARKER_WIDTH = 35, MARKER_HEIGHT = 25;  // the markers stand around the ring

constexpr double NEAREST = 650, NEAR = 800, FAR = 1500, FURTHEST = 2000;
constexpr std::uint32_t NEAR_COLOUR = 0xFFFF0000, MIDDLE_COLOUR = 0xFFFF4A2C, FAR_COLOUR = 0xFFFFB72C;

// The tests run from the far band inwards, so each needs only its lower bound: 1500 takes the far
// colour, 1499 the middle one, and 800 still the near one.
kv_ColorMatrix colourAt(double distance) {
  kv_ColorMatrix colour;
  if (distance >= FAR) colour.concatToColor(FAR_COLOUR);
  else if (distance > NEAR) colour.concatToColor(MIDDLE_COLOUR);
  else if (distance > NEAREST) colour.concatToColor(NEAR_COLOUR);
  return colour;
}

// The upper left corner of the marker's box. The map's y grows upwards.
kv_Point markerPlace(kv_Point offset, double distance) {
  // Dividing by the distance leaves only the direction, so the distance must not be 0; showEnemies
  // skips whatever is nearer than NEAREST. An offset of (600, 800) at 1000 gives x 27 and y -36,
  // and the box then moves up by its height to -61, so that it lies outside the ring.
  const double x = RING * offset.x / distance, y = -RING * offset.y / distance;
  return {double(kv_ToInt(x < 0 ? x - MARKER_WIDTH : x)), double(kv_ToInt(y < 0 ? y - MARKER_HEIGHT : y))};
}

bool isOnRadar(const kv_IEntity& entity) {
  if (entity.EType() != EntityType::MONSTER || !entity.IsAlive()) return false;
  const kv_MonsterExInfoType* const row = kv_DataFactory::Monster().Get(entity.CID());
  return row && !row->m_Prop && row->m_eLocalAlliance == AllianceType::Red && row->m_Targeting;
}

}  // namespace

// --- The radar ---

BattleMiniMap_UI::BattleMiniMap_UI() : m_scans(V::MOVE_CYCLE_NETENTITY) { belongToPlace(); }

void BattleMiniMap_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("player_dir", m_facing);
  m_markers.resize(MARKERS);
  for (int i = 0; i < MARKERS; ++i) {
    bind("enemy_" + std::to_string(i), m_markers[std::size_t(i)].group);
    bind("enemy_color_" + std::to_string(i), m_markers[std::size_t(i)].picture);
  }
}

void BattleMiniMap_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // Without a scene, an entity factory or a Net_Player the radar stays as it was. findEnemies uses
  // the scene and its factory unchecked and depends on this test.
  auto* const player = place && place->EntityFactory() ? dynamic_cast<Net_Player*>(place->Player()) : nullptr;
  if (!player) return;
  turn(player->DirVec());
  if (!m_scans.CanCycle()) return;
  findEnemies(*player);
  showEnemies();
}

// It knows only left and right.
void BattleMiniMap_UI::turn(const kv_Vector3D& direction) {
  kv_Matrix3D matrix;
  // The rotation has to come before the translation: the image turns about its own origin and then
  // moves to the centre. The other way round, a half turn would carry it to (-70, -70). A
  // direction.x of 0 counts as right.
  if (direction.x < 0) matrix.appendRotation(-180, {0, 0, 1});
  matrix.appendTranslation(CENTRE.x, CENTRE.y);
  m_facing->setLocalMatrix(matrix);
}

void BattleMiniMap_UI::findEnemies(const kv_CoreEntity& player) {
  m_enemies.clear();
  const kv_Vector3D from = player.CurPos();
  Step_CoreRunning::running()->EntityFactory()->ForEach_All([this, &from](kv_IEntity& entity) {
    if (!isOnRadar(entity)) return true;
    const kv_Point offset{entity.CurPos().x - from.x, entity.CurPos().y - from.y};
    m_enemies.push_back({offset, std::hypot(offset.x, offset.y)});
    return true;
  });
  // Nearest first, so that the few markers go to the closest enemies in range.
  std::ranges::sort(m_enemies, {}, &Enemy::distance);
}

void BattleMiniMap_UI::showEnemies() {
  std::size_t shown = 0;
  for (const Enemy& enemy : m_enemies) {
    // An enemy out of range uses up no marker: of enemies at 400, 700 and 900, the one at 700 gets
    // marker 0.
    if (enemy.distance < NEAREST || enemy.distance > FURTHEST || shown == m_markers.size()) continue;
    const Marker& marker = m_markers[shown++];
    const kv_Point place = markerPlace(enemy.offset, enemy.distance);
    marker.group->SetVisible_NoAnim(true);
    marker.group->MoveTo(int(place.x), int(place.y));
    marker.picture->setLocalColor(colourAt(enemy.distance));
  }
  // Hides the markers left over from an earlier scan; with no enemy in range that is all of them.
  for (; shown < m_markers.size(); ++shown) m_markers[shown].group->SetVisible_NoAnim(false);
}

// --- Its frame ---

BattleMinimap::BattleMinimap() { belongToPlace(); }

void BattleMinimap::dispose() {
  if (const auto radar = m_radar.lock(); radar && kv_UIMgr::INST) kv_UIMgr::INST->Destroy(radar.get());
  kv_CoreLayerUI::dispose();
}

void BattleMinimap::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("group_minimap", m_radarGroup);
  onClick("btn_control", [this] { toggle(); });
  FindCustomId_Safety("btn_control").SetInputEnable(true);

  const auto radar =
      kv_UIMgr::INST->CreateUI_Immediately<BattleMiniMap_UI>(V::BATTLEMINIMAP_POPUP_UI, UILayerGroup::TOP);
  m_radar = radar.get();
  while (!m_radarGroup->Children().empty()) m_radarGroup->RemoveChild(m_radarGroup->Children().back().get());
  // The group was emptied first, so the radar is its only child. If the radar could not be
  // created, the group stays empty.
  if (radar) m_radarGroup->AddChild(radar);
  showState();
}

void BattleMinimap::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  MoveTo(kv_ToInt((view.width - width()) / 2), kv_ToInt(view.height - height()));
}

void BattleMinimap::toggle() {
  const bool opens = !m_radarGroup->visible();
  m_radarGroup->setVisible(opens);
  m_radarGroup->SetInputEnable(opens);
  showState();
}

void BattleMinimap::showState() {
  const bool isOpen = m_radarGroup->visible();
  const int cell = isOpen ? V::BATTLEMINI_OPEN : V::BATTLEMINI_CLOSE;
  // The lambda takes itself as an argument because it cannot name itself. It turns back at the
  // radar's group, so the images of the radar keep their own cells.
  const auto paint = [&](const auto& self, kv_CoreControl& control) -> void {
    if (&control == m_radarGroup.get()) return;
    if (auto* const image = dynamic_cast<kv_ImageMaterial*>(&control)) image->setMaterial(cell);
    for (const auto& child : control.Children()) self(self, *child);
  };
  paint(paint, *this);
  // The text names what the next press does, so an open radar shows the text for closing.
  for (int i = 0; i < STATES; ++i)
    if (auto* const label = FindCustomId<kv_TextLabel>("label_state_" + std::to_string(i)))
      label->setTextTID(isOpen ? kv_ConstTIDs::BATTLEMINI_CLOSE_TID : kv_ConstTIDs::BATTLEMINI_OPEN_TID);
}
