#pragma once

#include "ui/lists/item_renderer.h"

class kv_UIEntityRenderer;
struct kv_PCClassChangeActiveQualificationType;

// One thing that opens a class to the player.
class ClassQualificationData final : public kv_IListCollectionData {
 public:
  const kv_PCClassChangeActiveQualificationType* qualificationInfo = nullptr;  // none: a level in another class
  int cls_cid = 0, cls_level = 0;                                              // which, and the level
  int change_cls_cid = 0;                                                      // the class that it opens
  bool complete = false;
};

// Shows one: a mission with its spot of the world map, or a class and its level. The first classes ask for nothing, and
// show none.
class ClassChange_Qualification_Tile final : public kv_TileControl {
 public:
  static bool isFirstClass(int classCid) { return classCid >= 1 && classCid <= 3; }

  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void showMission(const std::string& name);
  void showClass(int classCid, int level);

  kv_Ref<kv_UIEntityRenderer> m_spot;
};
