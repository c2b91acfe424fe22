/*
 * Checks the static stacks of matrices, colours and blend modes that drawing code pushes to and
 * pops from. Their state outlasts a test, so each test begins with Clear.
 */
#include "render/render_stacks.h"

#include <gtest/gtest.h>

namespace {

// A reference to an entry must survive 100 pushes. Get counts from the bottom, where the base
// already holds 1, so entry 50 has 51. The last entry is 100, and surplus pops leave the base.
TEST(RenderStacks, EntriesKeepTheirPlaceHoweverDeepTheDrawingGoes) {
  kv_MatrixStack::Clear();
  kv_Matrix3D& base = kv_MatrixStack::Current();
  base.prependTranslation(1, 0);
  for (int depth = 0; depth < 100; ++depth) {
    kv_MatrixStack::Push();
    kv_MatrixStack::Current().prependTranslation(1, 0);
  }
  EXPECT_EQ(kv_MatrixStack::Current().origin()[0], 101);
  EXPECT_EQ(base.origin()[0], 1);
  EXPECT_EQ(kv_MatrixStack::Get(0), &base);
  EXPECT_EQ(kv_MatrixStack::Get(50)->origin()[0], 51);
  EXPECT_EQ(kv_MatrixStack::Get(101), nullptr);
  for (int depth = 0; depth < 103; ++depth) kv_MatrixStack::Pop();  // three too many
  EXPECT_EQ(&kv_MatrixStack::Current(), &base);
  kv_MatrixStack::Push();
  kv_MatrixStack::Clear();
  EXPECT_EQ(kv_MatrixStack::Current(), kv_Matrix3D());
}

// Under a lock, even changes made through the reference from Current are lost. Clear also lifts
// the lock.
TEST(RenderStacks, ALockedColourIgnoresWhatDrawablesDo) {
  kv_ColorStack::Clear();
  kv_ColorStack::setCurrent(kv_ColorMatrix::tint(0.5, 0.5, 0.5, 1));
  const kv_ColorMatrix shadow = kv_ColorStack::Current();
  kv_ColorStack::lock();
  kv_ColorStack::Push();
  kv_ColorStack::Current().concatAlpha(0.5);
  kv_ColorStack::setCurrent({});
  EXPECT_EQ(kv_ColorStack::Current(), shadow);
  kv_ColorStack::Pop();
  kv_ColorStack::unLock();
  EXPECT_EQ(kv_ColorStack::Current(), shadow);
  kv_ColorStack::lock();
  kv_ColorStack::Clear();
  EXPECT_FALSE(kv_ColorStack::isLock());
  EXPECT_EQ(kv_ColorStack::Current(), kv_ColorMatrix());
}

TEST(RenderStacks, BlendModes) {
  kv_BlendStack::Clear();
  EXPECT_EQ(kv_BlendStack::Get(1), kv_BlendMode::NIL);
  {
    const kv_PushedBlend additive(kv_BlendMode::Additive);
    kv_BlendStack::Push();
    EXPECT_EQ(kv_BlendStack::Current(), kv_BlendMode::Additive);
    kv_BlendStack::Pop();
  }
  EXPECT_EQ(kv_BlendStack::Current(), kv_BlendMode::Normal);

  EXPECT_EQ(kv_BlendMode::toString(kv_BlendMode::Screen), "Screen");
  EXPECT_EQ(kv_BlendMode::toString(kv_BlendMode::ONE_and_ZERO), "");
  EXPECT_EQ(kv_BlendMode::toUint("ONE_and_ZERO"), 7u);
  // Names are matched by case, and an unknown one gives the highest number instead of an error.
  EXPECT_EQ(kv_BlendMode::toUint("screen"), 0xFFFFFFFFu);
  EXPECT_EQ(kv_BlendMode::factors(42), kv_BlendMode::factors(kv_BlendMode::NIL));
}

}  // namespace
