#pragma once

#include "ui/lists/marked_tile.h"

struct CGuildMember;

// A member in the guild menu. It offers to talk and to read the profile on one tab, and on the other to the master, who
// may give the member another rank or send them away.
class GuildMember_Tile final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  const CGuildMember* member() const;
};
