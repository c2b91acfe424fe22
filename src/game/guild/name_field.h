#pragma once

#include "base/events/event_schedule.h"
#include "ui/text/text_input.h"

class kv_CoreLayerUI;

// An input for a name without blanks, which disappear as the player types them, under a hint that shows while it is
// empty.
//   const kv_Ref<NameField> m_name = kv_Make<NameField>();
//   m_name->bind(*this, "input_name", "label_name", {this, [this](const std::string& name) { refresh(name); }});
class NameField final : public kv_IBase {
 public:
  static constexpr int MAX_LENGTH = 12;
  static constexpr double CHECK_SECONDS = 0.1;
  static std::string ValidateInputName(std::string text);  // without spaces, tabs and line feeds

  // The function gets the name at every change, and when the player comes to the input or leaves it.
  void bind(kv_CoreLayerUI& screen, std::string_view input, std::string_view hint, kv_Call<const std::string&> onName);
  void dispose() override;

  void open();   // empty, for a name
  void close();  // until then its text is the screen's, and nobody edits it

  kv_TextInput& input() const { return *m_input; }
  std::string name() const;  // with what is being typed

 private:
  void onFocus();
  void onChange();
  void check();
  void stopChecks();

  kv_Ref<kv_TextInput> m_input;
  kv_Ref<kv_CoreControl> m_hint;
  kv_Call<const std::string&> m_onName;
  kv_Ref<kv_EventSchedule> m_checks;
  bool m_isOpen = false;
};
