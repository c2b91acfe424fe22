/*
 * Keeps the dots and arrows of a banner list in step with its scroll position. bind() must come
 * first, as the other methods use the store and list that it stores. placeDots() lays the dots out
 * for the number of banners, and update() colours them and sets the arrows, after showFirst() and
 * whenever a scroll completes.
 */
#include "game/shop/lottery_pages.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "ui/lists/list_control.h"

void LotteryPages::bind(kv_CoreLayerUI& store, kv_Ref<kv_ListControl> list, std::string_view dots) {
  m_store = &store;
  m_list = std::move(list);
  m_hasOwnArrow = m_list->ArrowRight();
  m_list->hasElasticItemEdge = true;
  m_list->perScroll = 0.15;
  m_list->scrollBarDisplayMode = kv_Scroller::SCROLL_BAR_DISPLAY_MODE_NONE;
  m_list->SetEventFormHandler(kv_EventType_UIEvent::SCROLL_COMPLETE, {&store, [this] { update(); }});
  for (int i = 0; i < LIMIT_GACHA_VIEW && !dots.empty(); ++i) {
    kv_CoreControl& dot = store.FindCustomId_Safety(std::string(dots) + std::to_string(i));
    // The place is kept because placeDots() moves the dot and must start from the layout each
    // time.
    m_dots.push_back({&dot, dot.local_x()});
  }
}

int LotteryPages::count() const { return m_list->DataProvider().length(); }

int LotteryPages::current() const {
  constexpr double NEXT_FROM = 0.3;  // of a banner
  const double width = m_list->GetSlotWidth(), position = std::max(m_list->horizontalScrollPosition(), 0.0);
  const int passed = kv_ToInt(position / width);
  // With a width of 400, position 900 is 100 into banner 2 and gives 2; position 930 is 130 into
  // it, past the 120 allowed, and gives 3.
  return passed + (position - passed * width > NEXT_FROM * width);
}

// In a row round their place in the layout, which is the same for all.
void LotteryPages::placeDots() {
  constexpr int STEP = 24;
  for (int i = 0; const Dot& dot : m_dots) {
    dot.control->setVisible(i < count());
    // Three dots are shifted by -12, 12 and 36, four by -24, 0, 24 and 48.
    dot.control->setLocal_x(dot.place + STEP * i - STEP / 2 * count() + STEP);
    ++i;
  }
}

void LotteryPages::showFirst() {
  m_list->stopScrolling();
  m_list->scrollToIndex(0);
  update();
}

void LotteryPages::update() {
  static const kv_ColorMatrix PALE = [] {
    kv_ColorMatrix matrix;
    matrix.setGrayScale(0);
    matrix.concatAlpha(0.5);
    return matrix;
  }();
  const int shown = current();
  for (int i = 0; const Dot& dot : m_dots) dot.control->setLocalColor(i++ == shown ? kv_ColorMatrix::IDENTITY : PALE);
  if (m_hasOwnArrow) m_list->setArrowRight(shown < count() - 1);
  m_store->FindCustomId_Safety("button_pageLeft").SetEnable(shown > 0);
  // Without banners 0 < -1 is false, so both arrows are off.
  m_store->FindCustomId_Safety("button_pageRight").SetEnable(shown < count() - 1);
}

void LotteryPages::turn(int by) {
  // Off until the scroll completes and update() decides anew, which keeps a second tap from
  // turning on in mid-scroll.
  m_store->FindCustomId_Safety(by < 0 ? "button_pageLeft" : "button_pageRight").SetEnable(false);
  m_list->scrollThrowTo(by);
}
