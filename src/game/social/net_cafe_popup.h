#pragma once

#include "game/menu/menu_screen.h"
#include "ui/lists/item_renderer.h"

class kv_ImageLoadable;
class kv_ListControl;

// Shows how long the net-cafe bonus has run, and the points, above two banners of the member site.
class NetCafePopup final : public kv_CoreLayerUI, public MenuScreen {
 public:
  NetCafePopup();
  void onMenu(int) override;
  void SetInfo(const std::string& strNetcafeStartTime);  // "2026-12-27 09:05:00"; anything else changes nothing
  void OnBannerSkinButton(int skinIndex);

 private:
  void InitializedCall() override;
  void ActivatingCall() override {}

  kv_Ref<kv_ListControl> m_banners;
};

// A banner. Its item is the picture's address; one that cannot be loaded stays hidden.
class ItemRendererNetCafe final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;

  kv_Ref<kv_ImageLoadable> m_picture;
};
