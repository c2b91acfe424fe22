#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "ui/lists/item_renderer.h"

// What a trophy is for. The one of another title lists all of that title's, and leads to its download page.
namespace DunTrophyInfoPopupHelper {

void OpenQavmTrophyInfo(const DunnetStruct::DunnetAchievement& achievement);
void OpenAnohterTrophyInfo(const DunnetStruct::DunnetAchievement& achievement);

}  // namespace DunTrophyInfoPopupHelper

// One trophy in a list, with its cleared mark. Its item is a DunTrophyItem; a tap calls what that says, if anything.
class kv_TileDunTrophyDetailList final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void OnClick() override;
};
