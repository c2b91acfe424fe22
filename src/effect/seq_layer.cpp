/*
 * Shows one layer of a sequence effect at a given millisecond. The keys are blended into a pose,
 * the pose becomes a matrix and a colour, and both are combined with the current tops of the
 * shared matrix and colour stacks before the material or a plain rectangle is drawn. A picture
 * does this under guards that last until its call returns, while an owner layer changes the tops
 * in place.
 */
#include "effect/seq_layer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "model/material.h"
#include "render/render_stacks.h"

namespace {

kv_SeqEffPose between(const kv_SeqEffPose& a, const kv_SeqEffPose& b, float share) {
  const auto mix = [&](float kv_SeqEffPose::*value) { return a.*value + (b.*value - a.*value) * share; };
  using P = kv_SeqEffPose;
  return {mix(&P::x),     mix(&P::y),    mix(&P::scaleX), mix(&P::scaleY), mix(&P::degrees),  mix(&P::red),
          mix(&P::green), mix(&P::blue), mix(&P::alpha),  mix(&P::addRed), mix(&P::addGreen), mix(&P::addBlue)};
}

kv_Matrix3D matrixOf(const kv_SeqEffPose& pose) {
  const kv_Pair origin{pose.x, pose.y};
  if (pose.degrees == 0) return {kv_Pair{pose.scaleX, 0}, kv_Pair{0, pose.scaleY}, origin};
  const float angle = pose.degrees * (std::numbers::pi_v<float> / 180);
  const double cos = std::cos(angle), sin = std::sin(angle);
  // With y down, this x axis turns clockwise: at 90 degrees it is (0, 1), which points down the
  // screen.
  return {kv_Pair{cos, sin} * double(pose.scaleX), kv_Pair{-sin, cos} * double(pose.scaleY), origin};
}

// Easings overshoot, and alpha must not.
kv_ColorMatrix colorOf(const kv_SeqEffPose& pose) {
  kv_ColorMatrix color = kv_ColorMatrix::tint(pose.red, pose.green, pose.blue, std::clamp(pose.alpha, 0.f, 1.f));
  if (pose.addRed != 0 || pose.addGreen != 0 || pose.addBlue != 0)
    color.setOR(pose.addRed), color.setOG(pose.addGreen), color.setOB(pose.addBlue);
  return color;
}

void apply(const kv_SeqEffPose& pose, const kv_EffectArgs& args) {
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  // Each prepend acts on a point before what is already there, so the calls run in reverse of the
  // order a point goes through: pose, m_TempMatrix, parts origin, then the former top.
  if (args.m_bAttachParts) matrix.prepend(args.m_PartsOrigin);
  if (args.m_TempMatrix) matrix.prepend(*args.m_TempMatrix);
  matrix.prepend(matrixOf(pose));

  kv_ColorMatrix& color = kv_ColorStack::Current();
  color.concat(colorOf(pose));
  if (args.m_TempColor) color.concat(*args.m_TempColor);
}

// An attached effect turns and scales its owner round the parts origin. It does not carry the owner there.
void applyToOwner(const kv_SeqEffPose& pose, const kv_EffectArgs& args) {
  apply(pose, args);
  if (!args.m_bAttachParts) return;
  // With the origin at x 10 and a pose that scales by 2, a point at 13 goes to 3, 6 and then 16,
  // while the origin itself stays at 10.
  if (kv_Matrix3D back = args.m_PartsOrigin; back.invert()) kv_MatrixStack::Current().prepend(back);
}

}  // namespace

[[gnu::flatten]] void kv_SeqEff_Layer::show(kv_IRenderer& renderer, const kv_EffectArgs& args) const {
  const int ms = args.m_CurrentMs;
  const kv_SeqEffPose pose = poseAt(ms);
  if (type == OWNER) return applyToOwner(pose, args);
  // Stands after the owner branch, because an owner faded to alpha 0 must still leave that colour
  // on the stack.
  if (pose.alpha <= 0) return;
  const kv_Pushed pushed;
  const kv_PushedBlend blended(blend);
  apply(pose, args);
  draw(renderer, ms);
}

kv_SeqEffPose kv_SeqEff_Layer::poseAt(int ms) const {
  if (keys.empty()) return {};
  // The next key is strictly later than ms, so the divisor below is never 0, and of several keys
  // at one time the last wins. This relies on the keys being in order. With keys at 0 and 300, ms
  // 75 gives a share of 0.25.
  const auto next = std::ranges::find_if(keys, [ms](const kv_SeqEffKey& key) { return key.ms > ms; });
  if (next == keys.begin()) return next->pose;
  const kv_SeqEffKey& key = *(next - 1);
  if (next == keys.end()) return key.pose;
  const double share = double(ms - key.ms) / (next->ms - key.ms);
  return between(key.pose, next->pose, float(key.ease ? key.ease(share) : share));
}

void kv_SeqEff_Layer::draw(kv_IRenderer& renderer, int ms) const {
  if (blend == kv_BlendMode::Additive || blend == kv_BlendMode::Screen) {  // they ignore alpha, and fade by darkening
    kv_ColorMatrix& color = kv_ColorStack::Current();
    const double alpha = color.getAlpha();
    color.concatToARGBColor(1, alpha, alpha, alpha);
  }
  kv_MatrixStack::Current().prependTranslation(-pivotX, -pivotY);
  if (!material) return renderer.FillRectEx(0, 0, width, height);
  // With firstCell 2, cells 3, cellMs 100 and beginMs 50, ms 480 gives 430 / 100 = 4, then 4 % 3 =
  // 1, so cell 3. A cellMs of 0 holds the first cell.
  material->Render(renderer, firstCell + (cellMs > 0 ? (ms - beginMs) / cellMs % cells : 0));
}
