/*
 * Pairs buttons with pages by their place in one list, so that a tap carries only an index, and
 * opening one page hides the others and stops their input.
 */
#include "ui/screens/page_tabs.h"

void kv_PageTabs::add(kv_CoreLayerUI& screen, std::string_view button, std::string_view page) {
  add(screen, &screen.FindCustomId_Safety(button), &screen.FindCustomId_Safety(page));
}

void kv_PageTabs::add(kv_CoreLayerUI& screen, kv_CoreControl* button, kv_CoreControl* page) {
  const int index = int(m_tabs.size());
  m_tabs.push_back({button, page});
  // The click keeps this object's address, so the object must stay where it is once a tab has been
  // added.
  if (button) button->setEvt_click({&screen, [this, index] { onTap ? onTap(index) : show(index); }});
}

void kv_PageTabs::show(int page) {
  m_shown = page;
  for (int i = 0; const Tab& tab : m_tabs) {
    const bool isOpen = i++ == page;
    if (tab.button) tab.button->SetEnable(!isOpen);
    if (!tab.page) continue;
    tab.page->setVisible(isOpen);
    tab.page->SetInputEnable(isOpen);
  }
}
