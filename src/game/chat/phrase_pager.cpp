/*
 * Shows the instant phrases page by page and hands a tapped one to the screen's own function.
 * SetInstantChat does the work for the opening button and both arrows: it picks the phrases for
 * the current place, limits the page, and writes the numbers and the list. bind must come first,
 * as the other methods use the controls it finds.
 */
#include "game/chat/phrase_pager.h"

#include <fmt/format.h>

#include "game/chat/chat_manager.h"
#include "game/chat/chat_rows.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"

namespace {

constexpr std::size_t PHRASES_A_PAGE = 4;

// By its place among the group's controls.
enum Place : std::size_t { PAGE_NUMBER = 1, PAGE_COUNT, PREVIOUS = 4, NEXT };

}  // namespace

void PhrasePager::bind(kv_CoreLayerUI& screen, int phrasesAPage, Say say) {
  // At least 1, because the count of pages divides by it.
  m_phrasesAPage = std::max(phrasesAPage, 1);
  m_say = std::move(say);
  screen.bind("group_instant_chat_list", m_group);
  screen.bind("list_instant_chat", m_list);
  m_list->setItemRendererClass<kv_TileInstantChatList>();
  for (const auto& [place, pages] : {std::pair(PREVIOUS, -1), {NEXT, 1}})
    if (auto* const button = qd_UIDataSettingHelper::childAt<kv_BitmapButton>(m_group.get(), place))
      button->setEvt_click({&screen, [this, pages] { SetInstantChat(m_nInstantChatIndex + pages); }});
  screen.onClick("btn_instant_chat", [this] { toggle(); });
  hide();
}

void PhrasePager::toggle() {
  if (m_group->visible()) hide();
  else SetInstantChat(0);
}

void PhrasePager::hide() { qd_UIDataSettingHelper::SetEnableUI(m_group.get(), false); }

void PhrasePager::SetInstantChat(int page) {
  qd_UIDataSettingHelper::SetEnableUI(m_group.get(), true);
  const Chatting_Mgr& chat = Chatting_Mgr::INST();
  const bool isInMission = GamePlace::here() == GamePlace::MISSION;
  const auto& phrases = isInMission ? chat.InstantMsgMission() : chat.InstantMsgUsual();
  // Rounds up: 9 phrases at 4 a page give (9 + 3) / 4 = 3 pages.
  const int pages = (int(phrases.size()) + m_phrasesAPage - 1) / m_phrasesAPage;
  // The next arrow on the last page ends here and changes nothing; without phrases, even page 0
  // does. The previous arrow on the first page asks for -1, which becomes 0 below.
  if (page >= pages) return;
  m_nInstantChatIndex = std::max(page, 0);
  qd_UIDataSettingHelper::writeChild(m_group.get(), PAGE_NUMBER, std::to_string(m_nInstantChatIndex + 1));
  qd_UIDataSettingHelper::writeChild(m_group.get(), PAGE_COUNT, fmt::format("/ {}", pages));
  std::vector<InstantChat> shown;
  // Page 1 starts at phrase 4. Of 6 phrases it shows numbers 4 and 5, since the loop ends with the
  // list.
  const std::size_t first = std::size_t(m_nInstantChatIndex) * PHRASES_A_PAGE;
  for (std::size_t i = first; i < std::min(first + PHRASES_A_PAGE, phrases.size()); ++i)
    shown.push_back({phrases[i], m_say});
  // Each entry carries the function along with its text, so a tile can say its phrase without
  // knowing the pager.
  m_list->DataProvider().Set(shown);
}
