/*
 * Adds to the shared map view what the window needs: a centred picture, names beside the icons,
 * and taps that set or unset the guide target. Labels and icons share the index of their record.
 */
#include "game/places/minimap/map_screen.h"

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "game/menu/back_home.h"
#include "game/places/minimap/minimap_helper.h"
#include "world/maps/map_entity_info.h"

Map_UI::Map_UI() : MapView_UI(kv_ConstVars::MAPUI_MAP_OBJECT_SCALE, "set_target") {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { closeToRoot(*this); }}));
}

void Map_UI::InitializedCall() {
  MapView_UI::InitializedCall();
  // Read before the first fitting moves the picture. Measured later, the corner would shift
  // further with each rebuild.
  m_corner = m_picture->localpos();
  onClick("btn_unset_guide", [] { qd_MiniMapHelper::setGuideTarget(nullptr); });
  onClick("btn_close", [this] { closeToRoot(*this); });
}

void Map_UI::onPictureFitted(kv_Point leftOver) {
  // If the box leaves 100 points over in width, the picture moves 50 to the right of the box's
  // corner.
  m_picture->MoveTo(kv_ToInt(m_corner.x + leftOver.x / 2), kv_ToInt(m_corner.y + leftOver.y / 2));
}

void Map_UI::onObjectsMade(const Records& records) {
  for (std::size_t i = 0; i < records.size(); ++i) {
    m_icons[i]->onClick("btn_icon", [i] {
      // The tap keeps an index and fetches the list anew, as a record may be gone by then.
      const Records now = qd_MiniMapHelper::GetMiniMapObjectData();
      if (i < now.size()) qd_MiniMapHelper::setGuideTarget(now[i]);
    });
    m_labels.push_back(qd_MiniMapHelper::CreateMiniMapObjectLabel(*records[i]));
    m_labels.back()->SetInputEnable(false);
    put(m_labels.back(), {double(records[i]->m_PosX), double(records[i]->m_PosY)}, 0);
  }
}

void Map_UI::clearObjects() {
  m_labels.clear();
  MapView_UI::clearObjects();
}

void Map_UI::onMarked(std::size_t object, bool on) {
  // The mark takes the third factor of the tint from 1 to 0, and unmarking restores it.
  m_labels[object]->FindCustomId_Safety("label_icon").setLocalColor(kv_ColorMatrix::tint(1, 1, on ? 0 : 1, 1));
}
