/*
 * Draws a stretchable frame from the measured pieces of a slice template. On each render the panel
 * fetches the common material and its template, moves the origin to the box's corner, mirrors it
 * if asked, and lets Frame lay out nine or three pieces. Sizes come from the template in texels,
 * so a piece's scale is the room it must fill divided by its own size. Children are drawn
 * afterwards, on top.
 */
#include "ui/controls/slice_panel.h"

#include "base/misses.h"
#include "render/render_stacks.h"
#include "ui/controls/slice_templates.h"
#include "ui/core/property.h"
#include "ui/core/ui_args.h"
#include "ui/documents/ui_record.h"

namespace {

using Piece = const kv_PanelSegment&;

// Draws the pieces of a template into a box at the origin.
struct Frame {
  kv_IRenderer& renderer;
  const kv_Resource_Material& material;
  const std::vector<kv_PanelSegment>& pieces;
  double width, height;

  // A piece without a size or without room is left out.
  void put(Piece piece, double x, double y, double scaleX, double scaleY, double flipH, double flipV) const {
    // The callers divide by piece sizes without checking them, so the results are sorted out here.
    // Too little room gives a negative scale, 0 / 0 gives NaN, which fails the > 0 test, and 50 /
    // 0 gives infinity.
    if (piece.dw <= 0 || piece.dh <= 0 || !(scaleX > 0 && scaleY > 0) || std::isinf(scaleX * scaleY)) return;
    material.RenderUtil(renderer, piece.index, kv_ToInt(x), kv_ToInt(y), scaleX * flipH, scaleY * flipV);
  }
  void put(Piece piece, double x, double y, double scaleX = 1, double scaleY = 1) const {
    put(piece, x, y, scaleX, scaleY, piece.flip_H, piece.flip_V);
  }

  // With a width of 100 and upper corners 20 and 30 wide, 50 remain across; a top piece 10 wide is
  // scaled by 5. The right and bottom edges reckon with their own corners, so corners may differ
  // in size. The pieces are indexed unchecked: the template must hold all nine.
  void nine() const {
    using enum kv_Slice9Words::Word;
    Piece top = pieces[HT], bottom = pieces[HD], left = pieces[VL], right = pieces[VR], fill = pieces[Fill];
    Piece lu = pieces[LU], ru = pieces[RU], ld = pieces[LD], rd = pieces[RD];
    const double across = width - (lu.dw + ru.dw), down = height - (lu.dh + ld.dh);
    put(left, 0, lu.dh, 1, down / left.dh);
    put(right, width - right.dw, ru.dh, 1, (height - (ru.dh + rd.dh)) / right.dh);
    put(top, lu.dw, 0, across / top.dw, 1);
    put(bottom, ld.dw, height - bottom.dh, (width - (ld.dw + rd.dw)) / bottom.dw, 1);
    put(lu, 0, 0);
    put(ru, width - ru.dw, 0);
    put(rd, width - rd.dw, height - rd.dh);
    put(ld, 0, height - ld.dh);
    // The fill ignores its own flips.
    put(fill, lu.dw, lu.dh, across / fill.dw, down / fill.dh, 1, 1);
  }

  // In both of these the middle takes its thickness from the scale of the first end.
  void threeAcross() const {
    using enum kv_Slice3AcrossWords::Word;
    Piece left = pieces[Left], right = pieces[Right], middle = pieces[Middle];
    // At a height of 60, a left end with dh 20 is scaled by 3 in height and keeps its width.
    put(left, 0, 0, 1, height / left.dh);
    put(right, width - right.dw, 0, 1, height / right.dh);
    put(middle, left.dw, 0, (width - (left.dw + right.dw)) / middle.dw, height / left.dh, 1, middle.flip_V);
  }
  void threeDown() const {
    using enum kv_Slice3DownWords::Word;
    Piece top = pieces[Top], bottom = pieces[Bottom], middle = pieces[Middle];
    put(top, 0, 0, width / top.dw, 1);
    put(bottom, 0, height - bottom.dh, width / bottom.dw, 1);
    put(middle, 0, top.dh, width / top.dw, (height - (top.dh + bottom.dh)) / middle.dh, middle.flip_H, 1);
  }
};

}  // namespace

void kv_Slice9Panel::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  renderFrame(renderer, args);
  kv_CoreControl::InRender(renderer, args);
}

void kv_Slice9Panel::renderFrame(kv_IRenderer& renderer, const kv_IRenderableArgs* args) const {
  // Until the material is ready nothing is drawn, and that is no miss.
  const kv_Resource_Material* material = kv_MaterialArgs::readyMaterial(args);
  if (!material) return;
  const kv_Slice9PanelInfo* info = kv_Slice9PanelFactory::Get(templateIndex);
  if (!info || info->type == kv_eSliceType::SLICE_UNSET) {
    // 0 stands for a panel without a template, so it is not reported.
    if (templateIndex > 0) kv_Misses::report(kv_MissKind::FILE, "slice template " + std::to_string(templateIndex));
    return;
  }
  // A flip moves the origin to the far edge and then negates the axis: at a width of 100, x = 10
  // lands at 90. Without the shift the frame would lie outside its box.
  const kv_PushedOrigin corner(localPivot().x + (flip_h ? width() : 0), localPivot().y + (flip_v ? height() : 0));
  if (flip_h || flip_v) kv_MatrixStack::Current().prependScale(flip_h ? -1 : 1, flip_v ? -1 : 1);
  const Frame frame{renderer, *material, info->Segments, double(width()), double(height())};
  if (info->type == kv_eSliceType::SLICE_9) frame.nine();
  else if (info->type == kv_eSliceType::SLICE_3_H) frame.threeAcross();
  else frame.threeDown();
}

const kv_PropertyTable& kv_Slice9Panel::properties() const {
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {kv_Property::of<&kv_Slice9Panel::templateIndex>("templateIndex"),
                                       kv_Property::of<&kv_Slice9Panel::static_>("static")});
  return table;
}

void kv_Slice9Panel::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  // The record calls this field itemplate, the property table templateIndex; the two names are
  // independent.
  record.fieldOr("itemplate", templateIndex, 0);
  record.field("static", static_);
}
