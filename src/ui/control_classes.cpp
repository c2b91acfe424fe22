/*
 * Builds the table from a type number to the maker of its control class. Each row takes both from
 * the same class, so that number and maker cannot be mismatched; the map is built anew for each
 * call.
 */
#include "ui/control_classes.h"

#include "ui/controls/bitmap_button.h"
#include "ui/controls/color_panel.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"
#include "ui/controls/simple_button.h"
#include "ui/controls/skinable.h"
#include "ui/controls/slice_panel.h"
#include "ui/controls/tab_navigator.h"
#include "ui/controls/texture_mask.h"
#include "ui/lists/list_control.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_input.h"

template <class T>
static std::pair<const int, kv_ControlClass> row() {
  // For example, row<kv_Icon>() gives {kv_EControlType::ICON, makeControl<kv_Icon>}.
  return {T::TYPE, makeControl<T>};
}

std::map<int, kv_ControlClass> kv_StandardControlClasses() {
  // Two classes with the same TYPE would still build: the map keeps the first row and drops the
  // later one.
  return {
      row<kv_CoreLayerUI>(),      row<kv_Group>(),         row<kv_ColorPanel>(),
      row<kv_Slice9Panel>(),      row<kv_ImageMaterial>(), row<kv_ImageLoadable>(),
      row<kv_BitmapButton>(),     row<kv_SimpleButton>(),  row<kv_Icon>(),
      row<kv_TextureMask>(),      row<kv_TabNavigator>(),  row<kv_TabContent>(),
      row<kv_TextLabel>(),        row<kv_TextInput>(),     row<kv_Skinable>(),
      row<kv_Scroller>(),         row<kv_ListControl>(),   row<kv_ItemRenderer>(),
      row<kv_Scrollbar>(),        row<kv_ScrollArrow>(),   row<kv_ListSelection>(),
      row<kv_UIEntityRenderer>(),
  };
}
