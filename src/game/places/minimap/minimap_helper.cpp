/*
 * Keeps the zone and sector of the running scene and the chosen guide target in one shared state,
 * and makes the icons and labels that stand for things on a map. InitMiniMapData empties that
 * state, fills it from the running place and then raises an event, on which listeners read the new
 * values through the accessors. The loaded map is not stored: MapData asks the running place for
 * it at every call. Portals and buildings are gathered as records from that map's entity layers,
 * and a record is then turned into a layer by way of the building, portal and text tables.
 */
#include "game/places/minimap/minimap_helper.h"

#include <cmath>
#include <limits>

#include "base/maths/math_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "data/text_l10n.h"
#include "game/places/step_core_running.h"
#include "objects/client_state.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"
#include "world/entities/core_entity.h"
#include "world/maps/world.h"

using V = kv_ConstVars;
using Event = kv_EventType_MiniMap;

namespace qd_MiniMapHelper {
namespace {

// Borrowed pointers. The sector is an element of the zone's own vector, so ClearMiniMapData drops
// both together; the guide target has its own setter because a change of it is announced.
struct State {
  const kv_ZoneExInfoType* zone = nullptr;
  const kv_ZoneSectorExType* sector = nullptr;
  const kv_MapEntityInfo* guideTarget = nullptr;
};
State& state = kv_ClientState<State>();

// Without a user database there is nobody to tell: the state has changed all the same, but no
// event goes out.
void raise(const kv_EventType<>& event) {
  if (kv_UserDB::exists()) kv_UserDB::HometownModel().DispatchEventNow(event);
}

// Null when a row is missing.
const kv_BuildingInfoType* buildingOf(const kv_MapEntityInfo& record) {
  // The record carries the key of a building's level, not of the building, so the way to the
  // building leads through the level's row.
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(record.m_CId);
  return level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
}

// --- Layers ---

template <class Change>
void forEachBelow(kv_CoreControl& control, const Change& change) {
  // The control itself comes first, then its descendants, so the starting control is changed too.
  change(control);
  for (const auto& child : control.Children()) forEachBelow(*child, change);
}

// In a button's every look there is an image and an icon, of which `show` leaves one.
template <class Show>
kv_Ref<kv_CoreLayerUI> sized(kv_Ref<kv_CoreLayerUI> layer, int width, int height, const Show& show) {
  forEachBelow(layer->FindCustomId_Safety("btn_icon"), [&](kv_CoreControl& control) {
    // The size goes to the button and to whatever lies in it, shown or hidden; `show` then decides
    // which of the looks can be seen.
    control.setWidth(width), control.setHeight(height);
    show(control);
  });
  layer->setWidth(width), layer->setHeight(height);
  return layer;
}

kv_Ref<kv_CoreLayerUI> CreateIconByMaterial(const std::string& document, int width, int height, int cell) {
  const auto layer = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(document, nullptr, UILayerGroup::NORMAL);
  return sized(layer, width, height, [cell](kv_CoreControl& control) {
    if (auto* const image = dynamic_cast<kv_ImageMaterial*>(&control)) {
      // Both branches set the visibility, so the result does not depend on what the document had
      // shown at first. Controls that are neither image nor icon are merely resized.
      image->SetVisible_NoAnim(true);
      image->setMaterial(cell);
    } else if (dynamic_cast<kv_Icon*>(&control)) {
      control.SetVisible_NoAnim(false);
    }
  });
}

kv_Ref<kv_CoreLayerUI> CreateIconByIcon(const std::string& document, int category, int index) {
  constexpr int SIZE = 64;
  const auto layer = kv_UIMgr::INST->CreateUI_Immediately(document, nullptr, UILayerGroup::NORMAL);
  return sized(layer, SIZE, SIZE, [=](kv_CoreControl& control) {
    if (auto* const icon = dynamic_cast<kv_Icon*>(&control)) {
      icon->SetVisible_NoAnim(true);
      icon->SetCategory(category);
      icon->index = index;
    } else if (dynamic_cast<kv_ImageMaterial*>(&control)) {
      control.SetVisible_NoAnim(false);
    }
  });
}

// The text is set before the label is measured, so that the layer takes the size of this text and
// not of the one in the document.
kv_Ref<kv_CoreLayerUI> CreateLabel(const std::string& document, std::string_view text) {
  const auto layer = kv_UIMgr::INST->CreateUI_Immediately(document, nullptr, UILayerGroup::NORMAL);
  auto& label = layer->FindCustomId_Safety<kv_TextLabel>("label_icon");
  label.setText(text);
  layer->setWidth(label.width()), layer->setHeight(label.height());
  return layer;
}

// Zero stands for no name: a record of another type, or one whose table row is missing, gives an
// empty string instead of a lookup.
std::string nameOf(const kv_MapEntityInfo& record) {
  std::uint32_t name = 0;
  if (record.m_eEntityType == EntityType::PORTAL) {
    if (const kv_PortalInfoType* const portal = kv_DataFactory::Portal().Get(record.m_CId))
      name = std::uint32_t(portal->m_nPortal_SignTID);
  } else if (record.m_eEntityType == EntityType::BUILDINGLEVEL_PROP) {
    if (const kv_BuildingInfoType* const building = buildingOf(record)) name = std::uint32_t(building->m_nNameTID);
  }
  return name ? kv_TextL10N::INST().Get(name) : std::string();
}

}  // namespace

// --- The sector ---

bool InitMiniMapData() {
  // The old data goes first, so a failure further down leaves no sector of the previous scene
  // behind. Dropping the guide target may raise its event here, while zone and sector are still
  // null.
  ClearMiniMapData();
  setGuideTarget(nullptr);
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  if (!place) return false;
  state.zone = kv_DataFactory::ZoneEx().Get(place->DoingZoneCID());
  // The cast turns a negative index into a huge one, so the single comparison refuses both ends.
  // On this exit the zone may already be set while the sector is null, which is why
  // IsInitializedMiniMapData asks for both.
  if (!state.zone || std::size_t(place->DoingSectorIndex()) >= state.zone->m_vecZoneSector.size()) return false;
  state.sector = &state.zone->m_vecZoneSector[std::size_t(place->DoingSectorIndex())];
  // Raised last, since listeners run at once and read the sector from within the event.
  raise(Event::UPDATE_MINIMAP_DATA);
  return true;
}

void ClearMiniMapData() { state.zone = nullptr, state.sector = nullptr; }

bool IsInitializedMiniMapData() { return state.zone && state.sector && MapData(); }

const kv_ZoneExInfoType* ZoneData() { return state.zone; }
const kv_ZoneSectorExType* SectorData() { return state.sector; }

// Null while no scene runs; otherwise whatever the place reports as its loaded map.
const kv_World* MapData() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  return place ? place->loadedWorld() : nullptr;
}

// --- The guide target ---

const kv_MapEntityInfo* GuideTarget() { return state.guideTarget; }

void setGuideTarget(const kv_MapEntityInfo* target) {
  // The new target is stored before the event, so listeners already see it. Setting the same
  // target again, or null twice, raises nothing.
  if (std::exchange(state.guideTarget, target) == target) return;
  raise(target ? Event::SET_GUIDE_TARGET : Event::UNSET_GUIDE_TARGET);
}

double GuideTargetDirection() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  const kv_CoreEntity* const player = place ? place->Player() : nullptr;
  // NaN serves as "no direction", so callers must test for it before they turn anything.
  if (!player || !state.guideTarget) return std::numeric_limits<double>::quiet_NaN();
  const double right = player->CurPos().x - state.guideTarget->m_PosX;
  const double above = player->CurPos().y - state.guideTarget->m_PosY;
  // The arctangent covers just -90 to 90 degrees, so a target with the larger y gets half a turn
  // more. With the player at (30, 50) and the target at (40, 40), right is -10 and above is 10,
  // which gives -45; with the player at (30, 40) and the target at (40, 50) both are -10, which
  // gives 45 + 180 = 225. At equal heights the division yields an infinity and so 90 or -90; on
  // the very same point 0 / 0 yields NaN.
  return qd_MathHelper::ConvRad2Deg(std::atan(right / above)) + (above < 0 ? 180 : 0);
}

// --- What stands on the map ---

std::vector<const kv_MapEntityInfo*> GetMiniMapObjectData() {
  using Layers = kv_MapEntityLayerPack;
  std::vector<const kv_MapEntityInfo*> records;
  const kv_World* const map = MapData();
  const auto add = [&](std::uint32_t index) {
    // A missing map or layer adds nothing, so without a map the result is an empty list.
    const kv_MapEntityLayer* const layer = map ? map->EntityLayer().Get(index) : nullptr;
    if (!layer) return;
    for (const auto& record : layer->m_list)
      if (record->m_eEntityType == EntityType::PORTAL || record->m_eEntityType == EntityType::BUILDINGLEVEL_PROP)
        records.push_back(record.get());
  };
  add(Layers::COMMON);
  // A map comes from a running place, so once there is one, running() needs no test of its own.
  const kv_MissionExInfoType* const mission = map ? Step_CoreRunning::running()->DoingMissionInfo() : nullptr;
  const auto layer = mission ? std::uint32_t(int(mission->m_eDifficulty)) : Layers::COMMON;
  if (layer != Layers::COMMON) add(layer);  // the easiest difficulty has the number of the common layer
  return records;
}

kv_Ref<kv_CoreLayerUI> CreateMiniMapObjectIcon(const kv_MapEntityInfo& record) {
  if (record.m_eEntityType == EntityType::PORTAL)
    return CreateIconByMaterial(V::MINIMAPHELPER_RES_MINIMAPICON, V::MINIMAPHELPER_WIDTH_PORTALICON,
                                V::MINIMAPHELPER_HEIGHT_PORTALICON, V::MINIMAPHELPER_ICON_PORTAL);
  // Whatever is no portal is looked up as a building. If a row is missing, the icon is still made,
  // with category 0 and index 0.
  const kv_BuildingInfoType* const building = buildingOf(record);
  return CreateIconByIcon(V::MINIMAPHELPER_RES_MINIMAPICON, building ? int(building->m_eIconType) : 0,
                          building ? building->m_nIconIndex : 0);
}

kv_Ref<kv_CoreLayerUI> CreateMiniMapObjectLabel(const kv_MapEntityInfo& record) {
  return CreateLabel(V::MINIMAPHELPER_RES_MINIMAPLABEL, nameOf(record));
}

kv_Ref<kv_CoreLayerUI> CreatePlayerObject() {
  constexpr int WIDTH = 36, HEIGHT = 50;
  return CreateIconByMaterial(V::MINIMAPHELPER_RES_MINIMAPICON, WIDTH, HEIGHT, V::MINIMAPHELPER_PLAYER_OBJECT_MAT);
}

}  // namespace qd_MiniMapHelper
