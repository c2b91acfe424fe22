#pragma once

#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/item_icon_fields.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"

namespace layouts {

// What documents say of an item icon. The real class needs the player's data: with it, forge and every test on the
// sample would wait for the whole client to be built.
class ItemFields final : public kv_Group {
 public:
  static constexpr int TYPE = kv_EControlType::ITEM_ICON;

  static void registerOnce() {
    if (!kv_ControlFactory::IDENTITY(TYPE)) kv_ControlFactory::Register<ItemFields>();
  }

  const kv_PropertyTable& properties() const override {
    using I = ItemFields;
    static const kv_PropertyTable table(
        kv_Group::properties(),
        {kv_Property::of<&I::m_element>("element"), kv_Property::of<&I::m_grade>("grade"),
         kv_Property::of<&I::m_stack>("stack"), kv_Property::of<&I::m_stackType>("stack_type"),
         kv_Property::of<&I::category, &I::setCategory>("category"), kv_Property::of<&I::m_index>("index")});
    return table;
  }

 private:
  void describeBody(kv_UIRecord& record) override {
    kv_Group::describeBody(record);
    kv_ItemIconFields{m_element, m_grade, m_stack, m_stackType, m_category, m_index}.describe(record);
  }

  std::string_view category() const { return kv_IconCategoryName(m_category); }
  void setCategory(std::string_view name) { m_category = kv_IconCategoryNamed(name); }

  int m_element = 0, m_grade = 0, m_stack = 0, m_stackType = 0, m_category = 0, m_index = 0;
};

}  // namespace layouts
