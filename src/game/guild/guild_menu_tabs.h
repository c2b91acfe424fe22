#pragma once

#include <optional>
#include <string>

#include "ui/lists/list_collection.h"
#include "ui/screens/layer_ui.h"

class GuildMember_Data;
class kv_ListControl;
class kv_TextInput;
class kv_TextLabel;

// What a tab of the guild menu does between its entering and its leaving. The menu owns it, and has it show every
// change of the guild in between.
class GuildMenu_Base : public kv_IBase {
 public:
  explicit GuildMenu_Base(kv_CoreLayerUI& ui) : UI(ui) {}
  virtual void OnEnter() {}
  virtual void OnExit() {}
  virtual void OnUpdateInfo() {}
  virtual void OnUpdateMemberList() {}

 protected:
  kv_CoreLayerUI& UI;
};

// The guild's name, message and size. The master writes the message; everybody else may leave.
class GuildMenu_Main final : public GuildMenu_Base {
 public:
  explicit GuildMenu_Main(kv_CoreLayerUI& ui);
  void OnEnter() override;
  void OnExit() override;
  void OnUpdateInfo() override;

 private:
  void showMessage();  // and no longer edits it
  void edit();
  void confirm();
  void setEditing(bool isEditing);

  kv_Ref<kv_TextLabel> m_name, m_created, m_memberCount;
  kv_Ref<kv_TextInput> m_message;
  kv_Ref<kv_CoreControl> m_write, m_confirm, m_cancel, m_dropOut;
  std::optional<std::string> m_shownMessage;  // the guild's, whatever the master has written over it
  bool m_isEditing = false;
};

// A list of the guild's members, whose tiles offer what the open tab is for.
class GuildMenu_Members : public GuildMenu_Base {
 public:
  void OnEnter() override;
  void OnUpdateMemberList() override;

 protected:
  GuildMenu_Members(kv_CoreLayerUI& ui, std::string_view list);

 private:
  kv_Ref<kv_ListControl> m_list;
  const kv_Ref<kv_ListOf<GuildMember_Data>> m_rows = kv_Make<kv_ListOf<GuildMember_Data>>();
};

class GuildMenu_MemberList final : public GuildMenu_Members {
 public:
  explicit GuildMenu_MemberList(kv_CoreLayerUI& ui) : GuildMenu_Members(ui, "list_member_list") {}
  void OnExit() override;  // whoever was new has been seen
};

class GuildMenu_MemberManage final : public GuildMenu_Members {
 public:
  explicit GuildMenu_MemberManage(kv_CoreLayerUI& ui);
  void OnEnter() override;
  void OnUpdateInfo() override;

 private:
  kv_Ref<kv_TextLabel> m_count, m_maximum;
  kv_Ref<kv_CoreControl> m_invite;
};
