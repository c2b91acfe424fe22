#pragma once

#include "ui/controls/group.h"
#include "ui/lists/list_control.h"
#include "ui/screens/layer_ui.h"

// The phrases that a chat screen offers to say with a tap, four a page. It is a member of its screen, whose document
// has "btn_instant_chat", "list_instant_chat" and "group_instant_chat_list".
class PhrasePager {
 public:
  using Say = kv_Call<const std::string&>;

  void bind(kv_CoreLayerUI& screen, int phrasesAPage, Say say);  // it starts hidden
  void hide();

 private:
  void toggle();
  void SetInstantChat(int page);

  kv_Ref<kv_Group> m_group;
  kv_Ref<kv_ListControl> m_list;
  Say m_say;
  int m_phrasesAPage = 1;  // for the count of pages; a page holds four whatever it is
  int m_nInstantChatIndex = 0;
};
