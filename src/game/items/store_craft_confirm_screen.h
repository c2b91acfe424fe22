#pragma once

#include "ui/screens/popup_ui.h"

class kv_ListControl;
struct kv_CraftInfoType;

// The two popups that ask before something is made. Their money and materials are those of the moment.
class CraftQuestion : public Popup_UI {
 public:
  void setCraftInfo(const kv_CraftInfoType* recipe);

 protected:
  CraftQuestion();
  void InitializedCall() override;
  void ActivedCall() override;
  virtual void show(const kv_CraftInfoType& recipe);
  virtual void confirmed(const kv_CraftInfoType& recipe) = 0;  // it has closed

  const kv_CraftInfoType* m_CraftInfo = nullptr;

 private:
  kv_Ref<kv_ListControl> m_materials;
};

// The first also tells what comes out, and what else may come.
class StoreCraft_Confirm_UI final : public CraftQuestion {
  void InitializedCall() override;
  void show(const kv_CraftInfoType& recipe) override;
  void confirmed(const kv_CraftInfoType& recipe) override;
  void showOther(const kv_CraftInfoType& recipe, unsigned index);
  void openDetailsOfOther(unsigned index);
};

class StoreCraft_Confirm_Last_UI final : public CraftQuestion {
  void confirmed(const kv_CraftInfoType& recipe) override;
};
