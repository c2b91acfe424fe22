#pragma once

#include "game/party/fellow_picker.h"
#include "ui/screens/screen_part.h"

struct CPacket_UPGRADE_FELLOW_SLOT_REQ;
struct CPacket_UPGRADE_FELLOW_SLOT_RES;

// All fellows of the player, one of them in detail, and more room for them.
class FellowInfo_UI final : public Party_FellowSelect_UI {
 public:
  FellowInfo_UI();

  // For their hooks. The new size comes as a status.
  void OnSendExtend(const CPacket_UPGRADE_FELLOW_SLOT_REQ& request);
  void OnRecvExtend(const CPacket_UPGRADE_FELLOW_SLOT_RES& answer);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override;
  void Picked(const CFellowData& fellow) override;
  void Confirmed(const CFellowData*) override {}

  void showNobody();
  void setDimmed(bool isDimmed);

  void UpdateStorageInfo();

  CharacterInfo_UIProc m_info{*this};
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
  kv_Ref<kv_CoreControl> m_extend;
};
