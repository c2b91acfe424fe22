/*
 * Draws one icon from the icon factory and converts its category between number and name. The
 * number is stored, while documents and properties see the name. SetCategory also fetches the
 * category's icon size, so the two must change together.
 */
#include "ui/controls/icon.h"

#include "render/render_stacks.h"
#include "resource/icon_factory.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

int kv_IconCategoryNamed(std::string_view name) {
  static const kv_Names names = IconType::names().orElse(IconType::None);
  return names.valueInAnyCase(name);
}

std::string_view kv_IconCategoryName(int category) {
  // Numbers outside the range, such as -1 or MAX itself, get the name of 0.
  return IconType::names().name(category > 0 && category < IconType::MAX ? category : 0);
}

void kv_Icon::SetCategory(int iconType) {
  m_category = iconType;
  // Without a factory the size keeps its former value, 0 at first.
  if (kv_IconFactory::INST) m_iconSize = kv_IconFactory::GetIconSize(iconType);
}

void kv_Icon::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (m_category == IconType::None || index < 0) return;
  {
    // The shift ends with this block, so that the children are drawn from the unshifted origin.
    const kv_PushedOrigin corner(localPivot().x, localPivot().y);
    kv_IconFactory::RenderIcon(renderer, m_category, index, boundfit ? width() : m_iconSize,
                               boundfit ? height() : m_iconSize);
  }
  kv_CoreControl::InRender(renderer, args);
}

const kv_PropertyTable& kv_Icon::properties() const {
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {
                                          kv_Property::of<&kv_Icon::category, &kv_Icon::setCategory>("category"),
                                          kv_Property::of<&kv_Icon::index>("index"),
                                          kv_Property::of<&kv_Icon::boundfit>("boundfit"),
                                      });
  return table;
}

void kv_Icon::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  // Goes through the setter, so that reading a category also updates m_iconSize.
  record.property("category", *this, &kv_Icon::category, &kv_Icon::setCategory);
  record.field("index", index);
  record.fieldOr("boundfit", boundfit, false);
}
