#pragma once

#include "game/items/stores/store_question.h"

class kv_ListControl;
struct kv_CraftInfoType;

// The two popups that ask before something is made. Their money and materials are those of the moment.
class CraftQuestion : public StoreQuestion {
 public:
  void setCraftInfo(const kv_CraftInfoType* recipe);

 protected:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override { setCraftInfo(m_CraftInfo); }
  virtual void show(const kv_CraftInfoType& recipe);
  virtual void confirmed(const kv_CraftInfoType& recipe) = 0;  // it has closed

  const kv_CraftInfoType* m_CraftInfo = nullptr;

 private:
  void confirm() override;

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
