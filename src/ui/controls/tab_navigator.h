#pragma once

#include "ui/controls/group.h"

class kv_SimpleButton;
class kv_Slice9Panel;

// What one tab shows.
class kv_TabContent : public kv_Group {
 public:
  static constexpr int TYPE = kv_EControlType::TAB_CONTENT;

  int tabTID = 0;   // the text id of its header
  int tabSize = 0;  // the width of its header

  const kv_PropertyTable& properties() const override;

 protected:
  void describeBody(kv_UIRecord& record) override;
};

// A row of headers over a body that shows the content of one tab. All is built when its document is read, for the size
// that it has then. It owns all headers and contents, though only those that show are its children.
class kv_TabNavigator : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::TAB_NAVIGATOR;

  void dispose() override;

  kv_TabContent* seletected() const;  // null without tabs
  int seletectedIndex() const { return m_iseleted; }
  void setSeletectedIndex(int index);  // beyond the end: the last; below 0 changes nothing. It raises no event

  const kv_PropertyTable& properties() const override;
  void describe(kv_UIRecord& record) override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  void readTabs(kv_UIRecord& record);
  void buildPanels();
  void addTab(const kv_Ref<kv_TabContent>& content);
  void placeInBody(kv_CoreControl& control) const;
  kv_Ref<kv_SimpleButton> makeHeader(int templateIndex) const;
  void coverHeader(kv_SimpleButton& header);
  void disposeParts();

  int m_ipanel_bg = 0, m_ipanel_body = 0, m_ipanel_tab = 0, m_ipanel_sel_tab = 0;  // slice templates; 0: none
  int m_header_height = 80, m_padding_header = 15, m_padding_body = 10;
  int m_header_fontSize = 16, m_header_fontColor = 0xFFFFFF, m_header_textFilterColor = 0;
  int m_header_fontLetterspacing = 0, m_header_textPaddingCenter = 0, m_header_textPaddingMiddle = 0;

  kv_Ref<kv_Slice9Panel> m_panel_bg, m_panel_tab;  // never children
  std::vector<kv_Ref<kv_SimpleButton>> m_headers;
  kv_Ref<kv_SimpleButton> m_selectedHeader;  // stands in the place of the selected tab's header
  std::vector<kv_Ref<kv_TabContent>> m_contents;
  int m_iseleted = -1;
};
