#pragma once

#include "ui/controls/group.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

namespace layouts {

// What documents say of an item icon. The real class needs the player's data: with it, forge and every test on the
// sample would wait for the whole client to be built.
class ItemFields final : public kv_Group {
 public:
  static constexpr int TYPE = kv_EControlType::ITEM_ICON;

  const kv_PropertyTable& properties() const override {
    using I = ItemFields;
    static const kv_PropertyTable table(
        kv_Group::properties(), {kv_Property::of<&I::m_element>("element"), kv_Property::of<&I::m_grade>("grade"),
                                 kv_Property::of<&I::m_stack>("stack"), kv_Property::of<&I::m_stackType>("stack_type"),
                                 kv_Property::of<&I::m_category>("category"), kv_Property::of<&I::m_index>("index")});
    return table;
  }

 private:
  void describeBody(kv_UIRecord& record) override {
    kv_Group::describeBody(record);
    record.field("element", m_element);
    record.field("grade", m_grade);
    record.field("stack", m_stack);
    record.field("stack_type", m_stackType);
    record.field("category", m_category);
    record.field("index", m_index);
  }

  int m_element = 0, m_grade = 0, m_stack = 0, m_stackType = 0, m_index = 0;
  std::string m_category = "None";
};

}  // namespace layouts
