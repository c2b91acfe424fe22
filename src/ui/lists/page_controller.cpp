/*
 * Keeps a row of page dots in step with a list. The constructor collects the images beside the
 * list once, and from then on two events of the list drive the rest: a reset chooses the pairs
 * anew for the number of items and then lights one, while the end of a scroll only moves the
 * light. Both paths meet in m_litMarks, which chooseMarks leaves ordered from left to right,
 * because lightMark takes the place in it as the page number.
 */
#include "ui/lists/page_controller.h"

#include <algorithm>

#include "ui/controls/image_material.h"
#include "ui/lists/kept_places.h"
#include "ui/lists/list_control.h"

using Self = kv_ScrollPageController;

kv_ScrollPageController::kv_ScrollPageController(kv_ListControl* list, Places places) : m_list(list), m_places(places) {
  if (!list) return;
  list->DataProvider().addEventListener<&Self::onReset>(kv_ListCollectionEvent::RESET, this);
  list->addEventListener<&Self::lightMark>(kv_EventType_UIEvent::SCROLL_COMPLETE, this);
  list->scrollBarDisplayMode = kv_Scroller::SCROLL_BAR_DISPLAY_MODE_NONE;
  if (!list->Parent()) return;
  for (const auto& sibling : list->Parent()->Children())
    if (dynamic_cast<kv_ImageMaterial*>(sibling.get())) m_images.push_back(sibling);
  chooseMarks(0);
}

void kv_ScrollPageController::dispose() {
  if (const auto list = std::exchange(m_list, {}).lock()) {
    list->DataProvider().removeEventListener<&Self::onReset>(kv_ListCollectionEvent::RESET, this);
    list->removeEventListener<&Self::lightMark>(kv_EventType_UIEvent::SCROLL_COMPLETE, this);
  }
  m_images.clear();
  m_litMarks.clear();
  kv_IBase::dispose();
}

void kv_ScrollPageController::onReset() {
  const auto list = m_list.lock();
  if (!list) return;
  // While kv_KeptPlaces is on, the position is left alone, and lightMark below lights the dot that
  // belongs to it.
  if (!kv_KeptPlaces::isOn()) list->setHorizontalScrollPosition(0);
  chooseMarks(list->DataProvider().length());
  lightMark();
}

void kv_ScrollPageController::chooseMarks(int pages) {
  for (const auto& image : m_images) image->SetVisible_NoAnim(false);
  m_litMarks.clear();
  // With 5 pairs there are 10 images: 7 pages show 5 dots, 11 pages show none.
  if (pages > std::ssize(m_images)) return;  // more than twice the pairs: so few dots would mislead

  const int pairs = int(m_images.size() / 2), middle = pairs / 2;
  for (int turn = 0; std::ssize(m_litMarks) < std::min(pages, pairs); ++turn) {
    // Even turns go left from the middle and odd ones right. With 5 pairs the order is 1, 2, 0, 3,
    // then -1, which is skipped, and 4; so 3 pages use the pairs 1, 2 and 0.
    const int pair = turn % 2 == 0 ? middle - 1 - turn / 2 : middle + turn / 2;
    if (pair < 0 || pair >= pairs) continue;
    const auto &lit = m_images[std::size_t(2 * pair)], &plain = m_images[std::size_t(2 * pair + 1)];
    if (m_places == CENTRED)
      for (const auto& mark : {lit, plain}) mark->setLocal_x(placeInRow(int(m_litMarks.size()), pages));
    plain->SetVisible_NoAnim(true);
    m_litMarks.push_back(lit);
  }
  std::ranges::stable_sort(m_litMarks, {}, [](const auto& mark) { return mark->local_x(); });
}

// The row is as wide as if each page had a mark.
int kv_ScrollPageController::placeInRow(int mark, int pages) const {
  constexpr int SIZE = 18, GAP = 24;
  const kv_CoreControl* const parent = m_images.front()->Parent();
  const int width = pages * SIZE + (pages - 1) * GAP;
  return ((parent ? parent->width() : 0) - width) / 2 + mark * (SIZE + GAP);
}

void kv_ScrollPageController::lightMark() {
  constexpr double NEXT_PAGE_FROM = 0.3;  // of a slot
  const auto list = m_list.lock();
  if (!list) return;
  const double position = list->horizontalScrollPosition(), slot = list->GetSlotWidth();
  // With a slot of 200, position 250 is 50 into page 1 and stays there; 270 is 70 in, more than
  // 60, and counts as page 2.
  const double page =
      slot > 0 ? std::trunc(position / slot) + (std::fmod(position, slot) > NEXT_PAGE_FROM * slot ? 1 : 0) : 0;
  for (std::size_t i = 0; i < m_litMarks.size(); ++i) m_litMarks[i]->SetVisible_NoAnim(double(i) == page);
}
