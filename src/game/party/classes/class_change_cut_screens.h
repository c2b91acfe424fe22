#pragma once

#include "game/party/cut_in.h"
#include "game/party/result_popup.h"
#include "ui/screens/page_tabs.h"
#include "ui/screens/popup_ui.h"

class kv_ScrollPageController;

// The show after a change of class: the player in the old one, then in the new one.
class ClassChange_Cut_UI final : public Popup_UI {
 public:
  ClassChange_Cut_UI() = default;

  int OrgClass = 0;  // the class that the player has left; 0: none
  void StartCut();   // before it is active

 private:
  void InitializedCall() override;
  void DeActivatingCall() override;
  void UpdateClassInfo(int classCid);
  void EndCut();

  const kv_Ref<CutIn> m_cut = kv_Make<CutIn>(*this);
};

// Both classes side by side, with pages of their own, and what has become of the stats. It leads back to the class
// screen.
class ClassChange_Result_UI final : public ResultPopup {
 public:
  ClassChange_Result_UI();
  void UpdateClassInfo(int formerClass);  // before it is active

 private:
  // One of the two: "before" or "after".
  struct Side {
    kv_PageTabs tabs;
    kv_Ref<kv_ScrollPageController> marks;
  };

  void InitializedCall() override;
  void ActivedCall() override;
  void Finished(bool continues) override;
  void initialize(Side& side, const std::string& name);

  Side m_before, m_after;
};
