/*
 * Lets code that has only a name read and write a control's values. One table pairs each name with
 * a getter, a setter or both, which receive the control as an argument; getProperty and
 * setProperty look the name up there and call what they find. The colour entries work on the
 * matrix that LocalColor returns, either on one of its numbers or through a preset.
 */
#include "ui/core/control.h"
#include "ui/core/property.h"

namespace {

using C = kv_CoreControl;
using P = kv_Property;

// A number of the control's colour.
template <int Place>
P colorPart(std::string_view name) {
  // Place is a template argument, so the lambdas capture nothing and serve every control alike.
  return {name, kv_UIValue::NUMBER, [](C& control) { return kv_UIValue(control.LocalColor()[Place]); },
          [](C& control, const kv_UIValue& value) {
            // The comma does the write first and then returns an empty value as the result.
            return control.LocalColor().set(Place, value.number()), kv_UIValue();
          }};
}

// A preset that replaces the control's colour.
template <void (kv_ColorMatrix::*Preset)(double)>
P colorPreset(std::string_view name) {
  // There is no getter, as a preset changes the matrix and leaves no number of its own to read
  // back; getProperty gives an empty value for it.
  return {name, kv_UIValue::NUMBER, nullptr, [](C& control, const kv_UIValue& value) {
            return (control.LocalColor().*Preset)(value.number()), kv_UIValue();
          }};
}

}  // namespace

const kv_PropertyTable& kv_CoreControl::properties() const {
  // Built on the first call and shared, so an entry must not hold anything that belongs to one
  // control. Entries with a setter write through it: a width set by name is clamped and marks the
  // alignment like any other. Order matters to the caller: pivot_x is turned into an offset at the
  // current width, so width has to be written before it. The colour places 0, 5, 10 and 15 are the
  // diagonal of the first sixteen numbers read as 4 by 4, and 16 to 19 are the four after them.
  static const kv_PropertyTable table{
      P::of<&C::width, &C::setWidth>("width"),
      P::of<&C::height, &C::setHeight>("height"),
      P::of<&C::local_x, &C::setLocal_x>("local_x"),
      P::of<&C::local_y, &C::setLocal_y>("local_y"),
      P::of<&C::pivot_x, &C::setPivot_x>("pivot_x"),
      P::of<&C::pivot_y, &C::setPivot_y>("pivot_y"),
      P::of<&C::scale_x, &C::setScale_x>("scale_x"),
      P::of<&C::scale_y, &C::setScale_y>("scale_y"),
      P::of<&C::inputenable>("inputenable"),
      P::of<&C::inputchildren>("inputchildren"),
      P::of<&C::visible, &C::setVisible>("visible"),
      P::of<&C::flip_h>("flip_h"),
      P::of<&C::flip_v>("flip_v"),
      P::of<&C::align_h, &C::setAlign_h>("align_h"),
      P::of<&C::align_v, &C::setAlign_v>("align_v"),
      P::of<&C::padding_left, &C::setPadding_left>("padding_left"),
      P::of<&C::padding_top, &C::setPadding_top>("padding_top"),
      P::of<&C::padding_right, &C::setPadding_right>("padding_right"),
      P::of<&C::padding_bottom, &C::setPadding_bottom>("padding_bottom"),
      P::of<&C::padding_center, &C::setPadding_center>("padding_center"),
      P::of<&C::padding_middle, &C::setPadding_middle>("padding_middle"),
      P::of<&C::evt_click, &C::setEvt_click>("evt_click"),
      P::of<&C::IsFocused, &C::setIsFocused>("IsFocused"),
      P::of<&C::order>("order"),
      P::of<&C::IsFocusEnable>("IsFocusEnable"),
      P::of<&C::LocalState>("LocalState"),
      P::of<&C::initialized>("initialized"),
      P::of<&C::DocumentVer>("DocumentVer"),
      P::finder<&C::Parent>("Parent"),
      P::finder<&C::FocusedChild>("FocusedChild"),
      P::finder<&C::Overed>("Overed"),
      colorPart<0>("LocalColor.MR"),
      colorPart<5>("LocalColor.MG"),
      colorPart<10>("LocalColor.MB"),
      colorPart<15>("LocalColor.MA"),
      colorPart<16>("LocalColor.OR"),
      colorPart<17>("LocalColor.OG"),
      colorPart<18>("LocalColor.OB"),
      colorPart<19>("LocalColor.OA"),
      colorPreset<&kv_ColorMatrix::setAlpha>("LocalColor.setAlpha"),
      colorPreset<&kv_ColorMatrix::setBrightness>("LocalColor.setBrightness"),
      colorPreset<&kv_ColorMatrix::setContrast>("LocalColor.setContrast"),
      colorPreset<&kv_ColorMatrix::setGrayScale>("LocalColor.setGrayScale"),
      colorPreset<&kv_ColorMatrix::setHue>("LocalColor.setHue"),
      colorPreset<&kv_ColorMatrix::setSaturation>("LocalColor.setSaturation"),
  };
  return table;
}

const kv_Property* kv_CoreControl::findProperty(std::string_view name) const { return properties().find(name); }

kv_UIValue kv_CoreControl::getProperty(std::string_view name) {
  const kv_Property* property = findProperty(name);
  // An unknown name and a property without a getter both give an empty value, so the caller cannot
  // tell them apart.
  return property && property->get ? property->get(*this) : kv_UIValue();
}

bool kv_CoreControl::setProperty(std::string_view name, const kv_UIValue& value) {
  const kv_Property* property = findProperty(name);
  // True means that a setter ran, not that it kept the value as given: a width of -5 is stored as
  // 0 and still answers true.
  return property && property->set && (property->set(*this, value), true);
}
