#pragma once

#include "ui/lists/marked_tile.h"

class kv_ItemIcon;
class kv_UIEntityRenderer;
struct kv_FishInfoType;
struct kv_WorldmapSpotInfoType;

// The rows of the fish book's two lists.

struct db_FishingSpot {
  const kv_WorldmapSpotInfoType* m_FishingSpot;

  int placeCid() const;
};

struct db_Fish {
  explicit db_Fish(const kv_FishInfoType& fish);

  const kv_FishInfoType* m_Fish;
  bool isNew, isRecord;  // when its list was made: the player sees that once
};

// A spot, with how much of its fish the player has caught. A tap shows these fish, unless the water is closed.
class kv_TileFishingSpot final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void OnClick() override;
  void mark(bool isSelected) override { Set_UIControlVisible("panel_seleted", isSelected); }
  void lock(bool isLocked);

  kv_Ref<kv_UIEntityRenderer> m_model;
};

// A kind of fish, with the player's largest one. A tap on its icon tells all about it.
class kv_TileFishingFish final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void showCatch(const db_Fish& row);
  bool isInView() const;

  kv_Ref<kv_ItemIcon> m_icon;
  bool m_hasUnseenMark = false;
};
