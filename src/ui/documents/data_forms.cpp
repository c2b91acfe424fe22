#include "ui/documents/data_forms.h"

#include "base/misses.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/custom_id_provider.h"

namespace {

kv_UIValue valueOf(const std::optional<std::string>& text) { return text ? kv_UIValue(*text) : kv_UIValue(); }

void setData(const kv_PropertyPath::End& target, const kv_UIValue& value) {
  target.property->set(*target.control, value);
  if (!target.control->IsGone()) target.control->Invalidate(kv_CoreControl::INVALIDATE_FLAG_DATA);
}

void describeTarget(kv_UIRecord& record, std::string& customid, kv_PropertyPath& property) {
  record.field("customid", customid);
  std::string path = property.text();
  record.fieldOr("property", path, "");
  if (record.reads()) property = std::move(path);
}

// None is an absent attribute, and in the bytes the text "null".
void describeValue(kv_UIRecord& record, const char* name, std::optional<std::string>& value) {
  if (record.isXml() && !record.reads() && !value) return;
  std::string text = value.value_or("null");
  if (record.field(name, text) && (record.isXml() || text != "null")) value = std::move(text);
}

}  // namespace

kv_DataFormContainer::kv_DataFormContainer(kv_CustomIdProvider& owner) : m_owner(&owner) {}

void kv_DataFormContainer::dispose() {
  dataForms.clear();
  eventForms.clear();
  m_owner = {};
  kv_IBase::dispose();
}

kv_PropertyPath::End kv_DataFormContainer::targetOf(const std::string& customid,
                                                    const kv_PropertyPath& property) const {
  const auto owner = m_owner.lock();
  if (kv_CoreControl* control = owner ? owner->FindCustomId(customid) : nullptr) return property.follow(*control);
  kv_Misses::report(kv_MissKind::CONTROL, customid);
  return {};
}

void kv_DataFormContainer::fill(const kv_DataForm& form, const kv_UIValue& value) {
  const auto target = targetOf(form.customid, form.property);
  if (!target) return;
  if (target.property->kind == kv_UIValue::FLAG) setData(target, value.text() == "true");
  else setData(target, value);
}

// A setter may dispose of the layer, and with it of the forms: every walk goes by index and holds the container.

void kv_DataFormContainer::setDataFormSource(const std::vector<kv_UIValue>& values) {
  const kv_Ref held(this);
  for (std::size_t i = 0; i < values.size() && i < dataForms.size(); ++i) fill(dataForms[i], values[i]);
}

void kv_DataFormContainer::setEventFormSource(const std::vector<kv_UIHandler>& handlers) {
  const kv_Ref held(this);
  for (int i = 0; i < std::ssize(handlers); ++i) SetEventFormProperty(i, handlers[std::size_t(i)]);
}

void kv_DataFormContainer::ClearDataForm() {
  const kv_Ref held(this);
  for (std::size_t i = 0; i < dataForms.size(); ++i)
    if (const kv_DataForm& form = dataForms[i]; form.empty) fill(form, *form.empty);
}

void kv_DataFormContainer::InitDataForm() {
  const kv_Ref held(this);
  for (std::size_t i = 0; i < dataForms.size(); ++i)
    if (const kv_DataForm& form = dataForms[i]; form.empty && form.value != "") fill(form, valueOf(form.value));
}

bool kv_DataFormContainer::SetDataFormProperty(int index, const kv_UIValue& value) {
  if (index < 0 || index >= dataFormLength()) return false;
  const kv_DataForm& form = dataForms[std::size_t(index)];
  const auto target = targetOf(form.customid, form.property);
  if (target) setData(target, value);
  return bool(target);
}

bool kv_DataFormContainer::SetEventFormProperty(int index, const kv_UIHandler& handler) {
  if (index < 0 || index >= eventFormLength()) return false;
  const kv_EventForm& form = eventForms[std::size_t(index)];
  const auto target = targetOf(form.customid, form.property);
  if (target) target.property->set(*target.control, handler);
  return bool(target);
}

void kv_DataFormContainer::describe(kv_UIRecord& record) {
  if (record.reads()) dataForms.clear(), eventForms.clear();
  record.list("DataForm", kv_UIRecord::INT32, dataForms, [](kv_UIRecord& entry, kv_DataForm& form) {
    describeTarget(entry, form.customid, form.property);
    describeValue(entry, "value", form.value);
    describeValue(entry, "empty", form.empty);
  });
  if (record.reads() && record.ok())
    for (std::size_t i = 0; i < dataForms.size(); ++i) fill(dataForms[i], valueOf(dataForms[i].value));
  record.list("EventForm", kv_UIRecord::INT32, eventForms,
              [](kv_UIRecord& entry, kv_EventForm& form) { describeTarget(entry, form.customid, form.property); });
}
