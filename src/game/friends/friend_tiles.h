#pragma once

#include "protocol/records/profile_records.h"
#include "ui/lists/marked_tile.h"

// Somebody in one of the friend screen's two lists. It keeps a copy, since the model replaces its records.
class db_Friend final : public kv_IListCollectionData {
 public:
  enum : int { MODE_LIST, MODE_WISH };  // a friend, or somebody who would like to be one

  db_Friend(int mode, CFriendData user) : m_mode(mode), m_friend(std::move(user)) {}
  const int m_mode;
  const CFriendData m_friend;
};

// Writes to a friend, or answers a request. A tap on a row that is selected already opens the profile.
class kv_TileFriend final : public MarkedTile {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void mark(bool isSelected) override { Set_UIControlVisible("ID_select_bar", isSelected); }
  void show(const db_Friend& row);

  void act(void (*action)(const std::string& name));  // on the friend whom it shows
  void onTap();
};

class FriendChoice {  // MultiFriend
 public:
  std::vector<int> m_arrSelectFriend;  // the places in its list of those who are to be invited

 protected:
  ~FriendChoice() = default;
};

// A friend who can be invited to a mission. Its tick follows the choice of the screen, which takes the taps.
class kv_TileFriendList final : public kv_TileControl {
 public:
  struct Row {
    CFriendData friendData;
    int friendIndex = 0;  // its place in the list
  };

  void setData(kv_ListItem item) override;
  void Update(double elapsed) override;
  void switchActive() { tick(m_bIsSelected = true); }
  void switchNonActive() { tick(m_bIsSelected = false); }
  std::string GetFriendName() const;

  bool m_bIsSelected = false;

 protected:
  void ActivedCall() override { switchNonActive(); }
  void DeActivatingCall() override { setVisible(false); }

 private:
  void tick(bool isChosen);
};
