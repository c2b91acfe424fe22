#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/core/property_path.h"

class kv_CustomIdProvider;
class kv_UIRecord;

struct kv_DataForm {
  std::string customid;
  kv_PropertyPath property;
  std::optional<std::string> value = {};  // the document's own: reading hands it to the control, also when it is none
  std::optional<std::string> empty = {};  // what the control shows when there is no data
};

struct kv_EventForm {
  std::string customid;
  kv_PropertyPath property = "evt_click";
};

// Ties the places of a list of values, or of handlers, to properties of a layer's controls, so that code fills a
// document without knowing its custom ids:
//   DataFormContainer().setDataFormSource({"Potion", 3, true});
//   DataFormContainer().setEventFormSource({{this, [this] { close(); }}, {this, [this] { buy(); }}});
// A form whose control or property is not there is a miss, and is passed over.
class kv_DataFormContainer final : public kv_IBase {
 public:
  explicit kv_DataFormContainer(kv_CustomIdProvider& owner);
  void dispose() override;

  // Reading replaces them; whoever makes a document fills them.
  std::vector<kv_DataForm> dataForms;
  std::vector<kv_EventForm> eventForms;
  int dataFormLength() const { return int(dataForms.size()); }
  int eventFormLength() const { return int(eventForms.size()); }

  // For the forms that there are now, as far as both lists go. A flag is set only by what reads "true", not by 1.
  void setDataFormSource(const std::vector<kv_UIValue>& values);
  void setEventFormSource(const std::vector<kv_UIHandler>& handlers);

  // False without such a form, control or property. The value arrives as it is.
  bool SetDataFormProperty(int index, const kv_UIValue& value);
  bool SetEventFormProperty(int index, const kv_UIHandler& handler);

  // Both leave out the forms without an empty value.
  void ClearDataForm();  // to the empty values
  void InitDataForm();   // to the document's, but for those that are ""

  void describe(kv_UIRecord& record);  // in XML the record is the document's body

 private:
  kv_PropertyPath::End targetOf(const std::string& customid, const kv_PropertyPath& property) const;
  void fill(const kv_DataForm& form, const kv_UIValue& value);

  kv_Weak<kv_CustomIdProvider> m_owner;
};
