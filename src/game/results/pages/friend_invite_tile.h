#pragma once

#include "ui/lists/item_renderer.h"

struct CPartnerData;

// Somebody who came along on a mission, as the friends page lists them. The document's forms show who it is.
class FriendInvitation final : public kv_FormItem {
 public:
  std::uint32_t user_uid = 0;  // 0 after a single mission
  bool is_single = false;
  std::string comment, user_name;
};

// After a single mission it shows what the user says, else the partner whom they brought, whose portrait opens more.
class Friend_Invite_Tile final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  const CPartnerData* partner() const;
  void showPartner(const CPartnerData* partner);
  void openPartner();
};
