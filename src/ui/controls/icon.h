#pragma once

#include "ui/core/control.h"

// An IconType as documents and forms name it.
int kv_IconCategoryNamed(std::string_view name);     // in any case; None for what is no such name
std::string_view kv_IconCategoryName(int category);  // "None" for a number without a name

// One icon of kv_IconFactory. Without a category, or with an index below 0, it draws nothing, not even its children.
class kv_Icon : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::ICON;

  std::string_view category() const { return kv_IconCategoryName(m_category); }
  void setCategory(std::string_view name) { SetCategory(kv_IconCategoryNamed(name)); }
  void SetCategory(int iconType);
  int index = 0;
  bool boundfit = false;  // as large as the box; else as the category's icons are

  const kv_PropertyTable& properties() const override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  int m_category = 0, m_iconSize = 0;
};
