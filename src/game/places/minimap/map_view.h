#pragma once

#include <vector>

#include "base/maths/geometry.h"
#include "ui/controls/image_loadable.h"
#include "ui/screens/layer_ui.h"

struct kv_MapEntityInfo;

// What minimap and map window share: the sector's picture, on it an icon for each portal and building and one for the
// player, and a mark on the guide target.
class MapView_UI : public kv_CoreLayerUI {
 public:
  void Update(double elapsed) override;
  void dispose() override;

 protected:
  // Of its icons, and the animation that marks one.
  MapView_UI(double objectScale, std::string_view markAnimation)
      : m_objectScale(objectScale), m_markAnimation(markAnimation) {}

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  using Records = std::vector<const kv_MapEntityInfo*>;
  virtual void onPictureFitted(kv_Point /*left over of its box*/) {}
  virtual void onObjectsMade(const Records&) {}                  // the icons stand; the player's comes on top
  virtual void onMarked(std::size_t /*object*/, bool /*on*/) {}  // beside the animation
  virtual void onPlayerPlaced() {}                               // each frame

  // With that part of its height above a point of the map.
  void place(kv_CoreLayerUI& layer, kv_Point onMap, double above) const;
  void put(const kv_Ref<kv_CoreLayerUI>& layer, kv_Point onMap, double above);
  virtual void clearObjects();

  // A place in the list of GetMiniMapObjectData names an object: its record goes with the map.
  std::vector<kv_Ref<kv_CoreLayerUI>> m_icons;
  kv_Ref<kv_ImageLoadable> m_picture;
  kv_Ref<kv_CoreControl> m_objects;
  kv_Ref<kv_CoreLayerUI> m_player;

 private:
  void rebuild();
  void showPicture();
  void makeObjects();
  void placePlayer();
  void markGuideTarget();
  void unmark();

  const double m_objectScale;
  const std::string_view m_markAnimation;
  kv_Point m_room;          // the picture's box as the document has it
  double m_ScaleRatio = 1;  // points for a unit of the map
  int m_marked = -1;
};
