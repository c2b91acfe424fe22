/*
 * Keeps a layer's index from custom ids to controls and tells of ids that lead nowhere. Reading a
 * document through describe registers its controls, and lookups then go through FindCustomId,
 * which accepts an entry only while its control lives and still bears the id. The index holds weak
 * references, so it keeps no control alive. Misses go to kv_Misses, so a lookup that must succeed
 * can give a null object instead of failing.
 */
#include "ui/screens/custom_id_provider.h"

#include "base/debugger.h"
#include "base/misses.h"
#include "platform/trace.h"
#include "ui/documents/data_forms.h"
#include "ui/documents/ui_record.h"

kv_CustomIdProvider::kv_CustomIdProvider() : m_forms(kv_Make<kv_DataFormContainer>(*this)) {}

kv_CustomIdProvider::~kv_CustomIdProvider() = default;

void kv_CustomIdProvider::dispose() {
  m_byCustomId.clear();
  m_forms->dispose();
  kv_CoreControl::dispose();
}

void kv_CustomIdProvider::describe(kv_UIRecord& record) {
  {
    // The scope makes this layer the provider while its own tree is read; the braces end it before
    // the forms are described.
    const kv_ControlFactory::ProviderScope scope(*this);
    kv_UIRecord root = record.child("Component");
    root.layer = this;
    if (std::string type(kv_EControlType::toString(GetType())); root.isXml()) root.field("type", type);
    kv_CoreControl::describe(root);
  }
  if (record.ok()) m_forms->describe(record);
}

bool kv_CustomIdProvider::RegisterControlId(kv_CoreControl* control) {
  if (!control || control->GetCustomID().empty() || FindCustomId(control->GetCustomID())) return false;
  // FindCustomId also fails for a dead control or one renamed since, whose entry is still here;
  // assigning replaces that entry, where a plain insert would keep it.
  m_byCustomId.insert_or_assign(control->GetCustomID(), control);
  return true;
}

kv_CoreControl* kv_CustomIdProvider::FindCustomId(std::string_view customId) const {
  const auto found = m_byCustomId.find(customId);
  kv_CoreControl* control = found == m_byCustomId.end() ? nullptr : found->second.lock().get();
  return control && control->GetCustomID() == customId ? control : nullptr;  // it may have given its id up
}

std::string_view kv_CustomIdProvider::SearchCustomIDBy(std::uint32_t controlId) const {
  const kv_CoreControl* control = kv_ControlFactory::FindControlInst(controlId);
  // Comparing the control found with the one asked about rules out a control of another layer, or
  // one whose id was already taken.
  return control && FindCustomId(control->GetCustomID()) == control ? control->GetCustomID() : std::string_view();
}

kv_CoreControl* kv_CustomIdProvider::FindCustomId_Safety(std::string_view customId, int type) const {
  kv_CoreControl* control = FindCustomId(customId);
  if (control && control->GetType() == type) return control;
  reportUnbound(customId);
  return kv_ControlFactory::IDENTITY(type);
}

void kv_CustomIdProvider::reportUnbound(std::string_view customId) const {
  kv_Misses::report(kv_MissKind::CONTROL, customId);
  kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "Can't find '" + std::string(customId) + "' <- null");
}

void kv_CustomIdProvider::Err_NoResource(std::string_view customId) const {
  kv_Misses::report(kv_MissKind::CONTROL, customId);
  platform::trace("[!] Err_NoResource : " + std::string(customId));
}

void kv_CustomIdProvider::Err_NullResource() const {
  kv_Misses::report(kv_MissKind::CONTROL, "[NULL]");
  platform::trace("[!] Err_NullResource : [NULL] !!");
}
