#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "game/social/late_load.h"
#include "objects/client_state.h"
#include "ui/text/text_input.h"

class kv_ListControl;

// The player's friends at the social service, who has asked to be one, who may be invited to the game, and a page to
// find somebody by a friend pass.
class DunTomo_UI final : public kv_CoreLayerUI {
 public:
  enum : int { TAB_INDEX_LIST, TAB_INDEX_REQUEST, TAB_INDEX_ACCEPT, TAB_INDEX_INVITE };

  DunTomo_UI();
  static int TabIndex() { return s_tab; }  // it outlives the screen
  void UpdateCurrentList() { showTab(true); }

 private:
  using Friends = std::vector<DunnetStruct::DunnetFriend>;

  void InitializedCall() override;
  void ActivedCall() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;

  void showTab(bool isFirstLoad = false);
  void loadFriends(bool isFirstLoad);
  void loadEntries(int tab);
  void showRows(const Friends& rows);
  void loadMore();

  void showHint();
  void search();
  void onFound(const kv_WebValue& answer);
  void searchAmongFriends(const std::string& code);
  void request(const std::string& uniqueId);
  void endSearch(std::uint32_t notice = 0);

  static inline int& s_tab = kv_ClientState<int>(TAB_INDEX_LIST);
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<kv_TextInput> m_code;
  const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
};
