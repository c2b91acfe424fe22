/*
 * Tweens one numeric property of a control by way of the shared juggler, and reads or writes the
 * tween's settings as XML or bytes. Start looks the property up by its lower-case name, settles
 * both ends and hands the tween over; dispose takes it out again if it still lives.
 */
#include "ui/animation/tweener.h"

#include "base/bytes.h"
#include "base/time/tween.h"
#include "files/path_helper.h"
#include "ui/core/control.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

std::string kv_EUITweenTargetType::toString(int value) { return qd_PathHelper::ToLower(names().name(value)); }

void kv_UITweener::dispose() {
  if (const auto tween = std::exchange(m_tween, {}).lock(); tween && kv_Juggler::INST)
    kv_Juggler::INST->remove(tween.get());
  kv_IBase::dispose();
}

void kv_UITweener::Start(kv_CoreControl& target, kv_Call<> callback) {
  const kv_Property* moved = target.findProperty(kv_EUITweenTargetType::toString(property));
  if (!moved || !moved->get || !moved->set || !kv_Juggler::INST) return;
  // Must come before the source is written: with the property at 5 and a source of 0, the
  // destination is 5, not 0. isUsed stays false, so a later Start takes the value anew.
  if (!m_destination.isUsed) m_destination.value = moved->get(target).number();
  if (m_source.isUsed) moved->set(target, m_source.value);

  const auto tween = kv_Make<kv_Tween>(duration, transition);
  tween->animate({&target, [&target, moved](double& value) { value = moved->get(target).number(); }},
                 {&target, [&target, moved](double value) { moved->set(target, value); }}, m_destination.value);
  tween->onComplete = std::move(callback);
  kv_Juggler::INST->add(tween);
  m_tween = tween.get();
}

void kv_UITweener::describe(kv_UIRecord& record) {
  if (record.isXml()) {
    if (std::string target = kv_EUITweenTargetType::toString(property); record.field("target", target))
      property = kv_EUITweenTargetType::toEnum(target);
    if (record.reads() && property == kv_EUITweenTargetType::NIL) return;
    record.fieldOr("duration", duration, 0);
  } else {
    record.field("", property);
    if (int seconds = kv_ToInt(duration); record.field("", seconds)) duration = seconds;
  }
  record.fieldOr("transition", transition, "linear");
  m_source.describe(record, "src_value");
  m_destination.describe(record, "dest_value");
}

// The value is written whether it is used or not, so in XML it comes back as used.
void kv_UITweener::Value::describe(kv_UIRecord& record, const char* name) {
  bool isMarked = true;
  if (!record.isXml() && record.reads()) isMarked = record.in().u8() == 1;
  else if (!record.isXml()) record.out().flag(isUsed);
  // In the bytes the number is read even when its flag is not 1, so that the next field is found
  // in its place.
  if (double read = value; record.field(name, read) && isMarked) *this = {read, true};
}
