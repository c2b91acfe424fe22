#pragma once

#include <map>
#include <tuple>

#include "game/social/dunnet/dunnet_struct.h"
#include "game/social/late_load.h"
#include "ui/lists/item_renderer.h"

class kv_ListControl;

// The player's latest conversations at the social service.
class DunTalk_UI final : public kv_CoreLayerUI {
 public:
  DunTalk_UI();

  // The newest message of a conversation, now or later. Null when there is none.
  using TakeChat = kv_Call<const DunnetStruct::DuntalkChat*>;
  void GetLastChat(int idType, const std::string& id, int lastChatId, TakeChat callback);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void load();

  kv_Ref<kv_ListControl> m_list;
  std::map<std::pair<int, std::string>, DunnetStruct::DuntalkChat> m_lastChats;  // by id type and id
  const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
};

class kv_TileDunTalkChatGroup final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void OnClick() override;
};
