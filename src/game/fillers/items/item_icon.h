#pragma once

#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/item_icon_interface.h"

struct CFellowData;

// A slot that shows an item or a fellow with all its marks, straight from its fields, and never its children. A fill
// with null, or with something that has no row, empties it. Whoever reads documents with one registers it first:
// kv_ControlFactory::Register<kv_ItemIcon>().
class kv_ItemIcon : public kv_Group, public kv_IItemIcon {
 public:
  static constexpr int TYPE = kv_EControlType::ITEM_ICON;

  // Documents hold these, the category and the index.
  int element = 0, grade = 0, stack = 0, stack_type = 0;
  int level = 0, class_level = 0, fellowSpecificType = 0;
  bool upgradeString = false, setcostumeString = false;

  std::string_view category() const { return kv_IconCategoryName(m_category); }
  void setCategory(std::string_view name) override { m_category = kv_IconCategoryNamed(name); }
  int iconType() const { return m_category; }  // the category as an IconType
  int index() const { return m_index; }
  void setIndex(int index) override { m_index = index; }

  void Set_ItemType(const kv_ItemBaseInfoType* itemInfo, int itemStack) override;
  void Set_ItemBase(const kv_ItemBase* item) override;  // also tints it by its wear
  void Set_FellowInfo(const kv_FellowNPCInfoType* fellowInfo, int fellowLevel = 0) override;
  void Set_FellowData(const CFellowData* fellow);
  void SetVisibleStackNum(bool isVisible);  // of a stack of one; larger ones always show their count

  const kv_PropertyTable& properties() const override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  void clear();
  void setFellow(const kv_FellowNPCInfoType& row, int classCid);

  int m_category = 0, m_index = 0;
};
