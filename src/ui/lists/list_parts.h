#pragma once

#include "ui/controls/skinable.h"

// What a list draws beside its rows: bars, arrows and the selection. Each hosts a document of its own, takes that one's
// size and no input, and is no child of the list.
template <int Type>
class kv_ListPart : public kv_Skinable {
 public:
  static constexpr int TYPE = Type;
  kv_ListPart() { SetInputEnable(false); }

  // Most lists never show most of their parts, so the standard documents are read when they are first needed.
  void readOnce(std::string_view path) {
    if (skinres().empty()) setSkinres(std::string(path));
  }
};

using kv_Scrollbar = kv_ListPart<kv_EControlType::SCROLLBAR>;
using kv_ScrollArrow = kv_ListPart<kv_EControlType::SCROLLARROW>;

// Lies over one row, at that row's size: the controls of its document are aligned in it.
class kv_ListSelection final : public kv_ListPart<kv_EControlType::LISTSELECTION> {
 public:
  void AttachTarget(kv_CoreControl& row) { m_target = &row; }  // it only observes it
  void RemoveTarget() { m_target = {}; }
  bool IsTarget(const kv_CoreControl* row) const { return m_target.refersTo(row); }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;  // in the space of the rows

 private:
  kv_Weak<kv_CoreControl> m_target;
};

// The four arrows that all lists share.
namespace kv_ScrollArrows {

enum Side { TOP, BOTTOM, LEFT, RIGHT, SIDES };

kv_ScrollArrow& at(Side side);                         // made on first request
kv_ScrollArrow& replace(Side side, std::string path);  // a hidden one; without a look when the document is missing
void reset();                                          // as at the start of the program

}  // namespace kv_ScrollArrows
