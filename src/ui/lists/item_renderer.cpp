/*
 * Fills a row from its item and turns a release on a tile into a click. setData() resets the forms
 * of the row's document before it puts in the item's values and handlers. A tile notes a drag in
 * m_isDragging, and while that is set a release is no click.
 */
#include "ui/lists/item_renderer.h"

#include "ui/animation/animator.h"
#include "ui/animation/play_info.h"
#include "ui/core/property.h"
#include "ui/documents/data_forms.h"

void kv_ItemRenderer::dispose() {
  m_data = nullptr;
  index = dataIndex = -1;
  kv_CoreLayerUI::dispose();
}

void kv_ItemRenderer::setData(kv_ListItem item) {
  m_data = item;
  const kv_Ref forms(&DataFormContainer());
  if (!item) return forms->ClearDataForm();
  // Comes before the item's own values: if the last item filled three forms and this one fills
  // two, the third goes back instead of keeping the old text.
  forms->InitDataForm();
  if (const auto* filled = kv_ListItemAs<kv_FormItem>(item.get())) {
    forms->setDataFormSource(filled->dataform);
    forms->setEventFormSource(filled->eventform);
  }
}

const kv_PropertyTable& kv_TileControl::properties() const {
  static const kv_PropertyTable table(kv_ItemRenderer::properties(),
                                      {kv_Property::of<&kv_TileControl::selected>("selected")});
  return table;
}

int kv_TileControl::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const kv_Ref held(this);
  const int answer = kv_ItemRenderer::OnMouseUp(point, mouse);
  // The base class answers first and may dispose of the row, hence the hold and the question
  // whether it is gone.
  if (kv_ReturnCodeType::BREAK(answer) && holdsPress() && !IsGone()) CheckValidClick();
  return answer;
}

void kv_TileControl::CheckValidClick() {
  if (!m_isDragging) OnClick();
}

void kv_TileControl::OnEndDrag() {
  kv_ItemRenderer::OnEndDrag();
  m_isDragging = false;
}

// The end of a drag does not reach the pool.
void kv_TileControl::OnRemoved() {
  kv_ItemRenderer::OnRemoved();
  m_isDragging = false;
}

bool kv_TileControl::startPlayInfo(const kv_AnimationPlayInfo& info) {
  // A delay of 0.5 among 4 children becomes 2; a row without a parent counts as one.
  const double delay = info.DelayTime * double(Parent() ? Parent()->Children().size() : 1);
  return info.IsPlayReverse ? GetAnimator().PlayReverseAnimation(delay, info.LoopCount, info.IsIncludeLoopDelay)
                            : GetAnimator().PlayAnimation(delay, info.LoopCount, info.IsIncludeLoopDelay);
}
