/*
 * Checks drawing helpers by what they ask of a renderer: LogRenderer turns glyphs, tiles and fills
 * into words, and a test takes the log and compares it. The number font, the pattern and the
 * matrix and colour stacks are shared by the whole program, so the fixture clears the stacks
 * before a test and withdraws its font after it. A started engine on an offscreen window supplies
 * the graphics context and the frames.
 */
#include "engine/render_helper.h"

#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "render/render_stacks.h"
#include "resource/texture.h"
#include "support/stages/offscreen.h"
#include "support/stages/started_engine.h"
#include "support/turns.h"

namespace {

// The font is a single row of cells, so its texture is 64 * 15 = 960 wide and 21 high, and a cell
// is known by its left edge, cell / 64.
constexpr int CELLS = 64, WIDTH = 15, HEIGHT = 21;  // of the font

// Writes down what is drawn, where and how.
struct LogRenderer : kv_IRenderer {
  void ClearScreen() override {}
  int ScreenWidth() const override { return 0; }
  int ScreenHeight() const override { return 0; }
  void setScissorRectangle(const kv_Rectangle*) override {}
  bool RenderUV(kv_TextureProxy*, double u0, double, double, double) override {
    // The place is where the current matrix takes the origin. The cell is won back from u0, with
    // 0.5 added so that a rounding error just below 28 does not turn it into 27.
    const kv_Vector3D at = kv_MatrixStack::Current().transformVector({});
    return add(std::to_string(int(u0 * CELLS + 0.5)) + '@' + std::to_string(int(at.x)) + ',' +
               std::to_string(int(at.y)));
  }
  bool RenderTiling(kv_TextureProxy*, int width, int height) override {
    // The repeat mode has to be read during the call, because the helper sets it back to clamp
    // afterwards.
    const bool repeats = kv_Context3DManager::INST->TextureRepeat() == kv_Context3DVars::repeat_repeat;
    return add("tiles" + std::to_string(width) + 'x' + std::to_string(height) + (repeats ? "r" : "c"));
  }
  void RenderSegment(kv_BatchRenderer*) override {}
  void RenderCustom(const kv_RenderingBuffer&) override {}
  void FillRect(int, int, int width, int height, std::uint32_t, bool) override {
    add("fill" + std::to_string(width) + 'x' + std::to_string(height));
  }
  void FillRectEx(int, int, int, int) override {}
  void RenderCircle(unsigned, std::uint32_t) override {}
  bool Flush() override { return true; }

  bool add(const std::string& what) {
    log += log.empty() ? what : ' ' + what;
    return true;
  }
  std::string take() { return std::exchange(log, {}); }
  std::string log;
};

struct Program : kv_IRenderable {
  void Render(kv_IRenderer&, const kv_IRenderableArgs*) override {
    // Noted while drawing, as this is the moment the choice of program matters. -1 means that it
    // was never drawn.
    type = kv_Context3DManager::INST->CurrentProgramType();
  }
  int type = -1;
};

struct RenderHelperTest : testing::Test {
  RenderHelperTest() {
    stage->addChild(engine);
    engine->Initialize({0, 0, 400, 200}, {2, 2});
    turnsUntil([&] { return engine->initialized(); });
    texture->Reset(
        kv_Make<platform::GpuTexture>(layer->context().get(), CELLS * WIDTH, HEIGHT, platform::TextureFormat::Rgba8),
        false, CELLS * WIDTH, HEIGHT);
    // The font function holds this and looks at missing for each glyph, so a test can take a cell
    // away midway. The destructor must unset it before the fixture is gone.
    qd_RenderHelper::SetNumberFont([this](int cell) -> std::optional<qd_RenderHelper::Glyph> {
      if (cell == missing) return std::nullopt;
      return qd_RenderHelper::Glyph{texture.get(), double(cell) / CELLS, 0, (cell + 1.0) / CELLS, 1};
    });
    kv_MatrixStack::Clear();
    kv_ColorStack::Clear();
  }
  ~RenderHelperTest() override {
    qd_RenderHelper::SetNumberFont(nullptr);
    texture->dispose();
    engine->dispose();
  }

  kv_Ref<platform::GpuLayer> layer = kv_Make<platform::GpuLayer>(offscreenWindow(400, 200));
  kv_Ref<platform::Stage> stage = kv_Make<platform::Stage>(400, 200, layer);
  kv_Ref<StartedEngine> engine = kv_Make<StartedEngine>();
  kv_Ref<kv_TextureProxy> texture = kv_Make<kv_TextureProxy>();
  int missing = -1;
  LogRenderer dest;
};

TEST_F(RenderHelperTest, NumbersInEveryFontAndAlignment) {
  using namespace qd_RenderHelper;
  constexpr int LEFT_TOP = kv_EAlignType::LEFT_TOP;
  // The digits of font 2 follow each other from cell 27, so 1, 2 and 0 are 28, 29 and 27. Aligned
  // right, the number begins at minus its width, 3 * 15 = 45, which is also the result.
  EXPECT_EQ(RenderNumber(dest, 120, kv_EAlignType::RIGHT_TOP, 2), 45);
  EXPECT_EQ(dest.take(), "28@-45,0 29@-30,0 27@-15,0");
  // The minus is not drawn and takes no width.
  EXPECT_EQ(RenderNumber(dest, -5, LEFT_TOP), 15);
  EXPECT_EQ(dest.take(), "19@0,0");
  // Half of 15 x 21 is 7.5 and 10.5, which the log shows as whole numbers.
  EXPECT_EQ(RenderNumber(dest, 7, kv_EAlignType::CENTER_MIDDLE, 0), 15);
  EXPECT_EQ(dest.take(), "7@-7,-10");
  // Font 3 has its digits out of order, 1 in cell 40 and 2 in 45, so the number holds each digit
  // once.
  EXPECT_EQ(RenderNumber(dest, 1234567890, LEFT_TOP, 3), 150);
  EXPECT_EQ(dest.take(), "40@0,0 45@15,0 44@30,0 42@45,0 46@60,0 48@75,0 47@90,0 39@105,0 41@120,0 43@135,0");
  // Font numbers outside 0 to 3 give width 0. That they draw nothing shows in the next take(),
  // which holds only the glyphs of 212.
  EXPECT_EQ(RenderNumber(dest, 1, LEFT_TOP, 4) + RenderNumber(dest, 1, LEFT_TOP, -1), 0);
  // Without its 1, the number 212 closes up: the second 2 stands at 15, not 30, and the width is
  // 30.
  missing = 1;
  EXPECT_EQ(RenderNumber(dest, 212, LEFT_TOP, 0), 30);
  EXPECT_EQ(dest.take(), "2@0,0 2@15,0");

  // Ten calls leave six glyphs, since a text or font without a sign draws nothing. Cells 11 and 13
  // come twice because two texts can share a sign.
  for (const char* sign : {"-", "%", "/", "+", "X", "*", "?", "--", ""}) RenderSign(dest, sign, LEFT_TOP, 2);
  RenderSign(dest, "+", LEFT_TOP, 3);
  EXPECT_EQ(dest.take(), "10@0,0 11@0,0 11@0,0 37@0,0 13@0,0 13@0,0");
  RenderLv(dest, kv_EAlignType::RIGHT | kv_EAlignType::BOTTOM);
  RenderNumberOfIndex(dest, 1, LEFT_TOP);
  RenderNumberOfIndex(dest, 11, LEFT_TOP);
  EXPECT_EQ(dest.take(), "38@-15,-21 52@0,0");
}

TEST_F(RenderHelperTest, ScreenIsDimmedOnceAFrame) {
  for (int frame = 0; frame < 2; ++frame) {
    // Starts a new frame. Of the two calls that follow only the first fills, so two frames give
    // two fills.
    engine->Run(kv_RunningFilter::NEED_UPDATE);
    qd_RenderHelper::RenderDimmedScreen(dest);
    qd_RenderHelper::RenderDimmedScreen(dest);
  }
  EXPECT_EQ(dest.take(), "fill400x200 fill400x200");
}

TEST_F(RenderHelperTest, PatternTilesTheScreenOnceItHasLoaded) {
  const FreshFolder folder;
  qd_BitmapHelper::SaveToFile(*kv_Make<platform::Bitmap>(32, 32), folder.path() + "/media/ui/instant/bg_pattern.png");
  kv_DOMAIN::SetFolders(folder.path(), "");
  kv_ResourceKinds kinds{};
  kinds[kv_ResourceType::TEXTURE] = kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>();
  kv_ResourceFactory::init(kinds, kv_ResourceFiles::CONTENT);

  const auto pattern =
      kv_ResourceFactory::Create<kv_Resource_Texture>("media/ui/instant/bg_pattern.png", kv_ResourceType::TEXTURE);
  qd_RenderHelper::SetPatternBG(pattern);

  // Create() returns before the picture is loaded, and until then the pattern is left out without
  // an error.
  qd_RenderHelper::RenderPatternBG(dest);
  EXPECT_EQ(dest.take(), "");
  EXPECT_TRUE(turnsUntil(kv_ResourceFactory::IsEmpty));
  qd_RenderHelper::RenderPatternBG(dest);
  // 200 x 100 is half the stage in each direction, and "r" tells that the texture repeated while
  // it was drawn.
  EXPECT_EQ(dest.take(), "tiles200x100r");
  EXPECT_EQ(kv_Context3DManager::INST->TextureRepeat(), std::uint32_t(kv_Context3DVars::repeat_clamp));
  // The helper keeps the pattern beyond the test unless it is taken back.
  qd_RenderHelper::SetPatternBG(nullptr);
}

TEST_F(RenderHelperTest, CheapestProgramForTheColour) {
  Program target;
  const auto program = [&] {
    qd_RenderHelper::RenderOptimizedShading(dest, target);
    return target.type;
  };
  EXPECT_EQ(program(), int(kv_Shader2DType::SIMPLEST));
  // The changes add up: alpha alone needs SIMPLE_ALPHA, and the red offset on top of it needs
  // BASIC.
  kv_ColorStack::Current().setAlpha(0.5);
  EXPECT_EQ(program(), int(kv_Shader2DType::SIMPLE_ALPHA));
  kv_ColorStack::Current().setOR(0.1);
  EXPECT_EQ(program(), int(kv_Shader2DType::BASIC));
  EXPECT_EQ(kv_Context3DManager::INST->CurrentProgramType(), int(kv_Shader2DType::BASIC));
}

}  // namespace
