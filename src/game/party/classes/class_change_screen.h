#pragma once

#include "ui/screens/page_tabs.h"

class kv_ListControl;
class kv_ScrollPageController;
struct kv_PCClassChangeInfoType;

// Where the player takes another class: all classes, and three pages about the chosen one. A change is followed by the
// cut-in and the result of class_change_cut_screens.h.
class ClassChange_UI final : public kv_CoreLayerUI {
 public:
  ClassChange_UI();

  void OnSendChange();                 // the request has left
  void OnRecvChange(int formerClass);  // the player has the new class
  void EndClassChange();               // the result has been seen

 private:
  enum Page { CHANGE_INFO, BASIC_INFO, SKILL_INFO };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void redraw() override { UpdateClassList(); }

  void UpdateClassList();
  void OnChangeSelectionList();
  void updatePages();
  void UpdateChangeInfo();
  void UpdateBasicInfo();
  void UpdateSkillInfo();

  const kv_PCClassChangeInfoType* selectedRow() const;
  bool IsCanClassChange() const;
  void UpdateConfirmButton();
  void OnClickBtnConfirm();
  void send();

  kv_Ref<kv_ListControl> m_classes, m_qualifications;
  kv_Ref<kv_ScrollPageController> m_marks;
  kv_Ref<kv_CoreControl> m_confirm;
  kv_PageTabs m_tabs;
  int m_SelectedClassCID = -1;
};
