#pragma once

#include "ui/controls/bitmap_button.h"
#include "ui/lists/item_renderer.h"
#include "ui/text/text_label.h"

int widthOfText(const kv_TextLabel& label);  // in whole pixels: what stands behind it begins there

// The one line in the chat's box, where a long text is shortened.
class kv_TileChattingMsgBox final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;

  kv_Ref<kv_TextLabel> m_name, m_colon, m_text;
  kv_Ref<kv_CoreControl> m_back;
};

// A line in the lists of the other chat screens. In the main window, a tap on another player's name raises
// kv_EventType_HUD::CHATTING_OPENPOPUP_EVENT on the chat's manager.
class kv_TileChattingDefaultMsgBox final : public kv_ItemRenderer {
 public:
  void setData(kv_ListItem item) override;

  const std::string& OriginID() const { return m_strOriginID; }  // the plain name
  int highlightWidth() const { return m_highlight->width(); }
  void highlight(bool on) { m_highlight->setVisible(on); }

 private:
  void InitializedCall() override;
  void writeName(const std::string& marked);
  void tapName();

  kv_Ref<kv_BitmapButton> m_name;
  kv_Ref<kv_TextLabel> m_colon, m_text;
  kv_Ref<kv_CoreControl> m_plate, m_highlight;
  std::string m_strOriginID;
  bool m_bPlayerIsMe = false;  // or the client itself: nobody to talk to
};

// What can be said with a tap.
struct InstantChat {
  std::string desc;
  kv_Call<const std::string&> func;
};

class kv_TileInstantChatList final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override { m_selected->setVisible(true); }
  void onRemoveSelect() override { m_selected->setVisible(false); }

 private:
  void InitializedCall() override;
  void OnClick() override;

  kv_Ref<kv_TextLabel> m_phrase;
  kv_Ref<kv_CoreControl> m_selected;
};
