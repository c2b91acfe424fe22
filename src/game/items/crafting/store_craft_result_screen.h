#pragma once

#include "game/party/result_popup.h"

struct kv_ItemBaseInfoType;

// Shows what was made, and offers to put it on.
class StoreCraft_Result_UI final : public ResultPopup {
 public:
  StoreCraft_Result_UI();
  void SetRewardItem(std::uint32_t uid, int cid, int stack);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void Finished(bool continues) override;
  void show();

  std::uint32_t m_ItemUID = 0;
  int m_ItemCID = 0, m_ItemStack = 0;
};
