#pragma once

#include <vector>

#include "objects/ref.h"

class kv_CoreControl;
class kv_ListControl;

// The row of dots under a list that is paged sideways, in place of its bar. The dots are the images among the list's
// siblings, in pairs: the lit one first, then the plain one. After each reset of the items it shows as many pairs as
// there are items, from the middle outwards, and after each scroll it lights the one of the item in view.
//   m_pages = kv_Make<kv_ScrollPageController>(m_list.get());  // before the list is filled
class kv_ScrollPageController final : public kv_IBase {
 public:
  enum Places { AS_LAID_OUT, CENTRED };  // where the layout has the dots, or in the middle of their parent

  explicit kv_ScrollPageController(kv_ListControl* list = nullptr, Places places = AS_LAID_OUT);
  void dispose() override;

 private:
  using Marks = std::vector<kv_Ref<kv_CoreControl>>;

  void onReset();
  void chooseMarks(int pages);
  int placeInRow(int mark, int pages) const;
  void lightMark();

  kv_Weak<kv_ListControl> m_list;
  const Places m_places;
  Marks m_images;    // all of them, as they were at the construction
  Marks m_litMarks;  // one a page, from the left
};
