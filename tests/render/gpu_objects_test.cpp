/*
 * Takes textures, buffers, programs and their context through creation, loss, recovery and
 * disposal, and checks sampler settings and the ATF reader on their own. Registry tests borrow the
 * context of an Offscreen stage, while the Context3DProxy tests build a layer and a proxy
 * themselves, so that they hear the first event. Sheet makes pictures comparable: draw fills its
 * buffers once, and after a loss drawRecorded shows them again with the same textures. Contexts
 * and loaded files arrive over later turns, hence the waits with turnsUntil.
 */
#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "render/render_stacks.h"
#include "support/stages/offscreen.h"

using platform::Bitmap;

namespace {

// Twelve cells by twelve make 144, exactly the number of textures in the first test.
constexpr int SIDE = 96, CELL = 8;

// Draws textures beside each other, in cells of equal size.
class Sheet {
 public:
  explicit Sheet(Offscreen& screen)
      : m_screen(screen),
        m_vertices(screen.manager->CreateVertexBuffer3D(6)),
        m_indices(screen.manager->CreateIndexBuffer3D()) {}

  kv_Ref<Bitmap> draw(const std::vector<kv_Ref<kv_TextureProxy>>& textures) {
    platform::GpuContext& context = m_screen.context();
    context.clear(1, 1, 1, 1);
    m_vertices->Reset();
    m_indices->Reset();
    for (std::size_t i = 0; i < textures.size(); ++i) {
      const kv_Pushed pushed;
      // Whole-number division picks the row: texture 13 gives 104, so x is 104 % 96 = 8 and y is
      // 104 / 96 * 8 = 8, the second cell of the second row.
      kv_MatrixStack::Current().prependTranslation(double(int(i) * CELL % SIDE), double(int(i) * CELL / SIDE * CELL));
      if (textures[i]->width())
        kv_MatrixStack::Current().prependScale(double(CELL) / textures[i]->width(),
                                               double(CELL) / textures[i]->height());
      if (m_vertices->Render(*textures[i], 0, 0, 1, 1)) m_indices->Render(1);
    }
    m_vertices->Flush(*m_screen.proxy);
    m_indices->Flush(*m_screen.proxy);
    return drawRecorded(textures);
  }
  // Draws what the device buffers already hold, so a right picture after a loss proves that
  // vertices and indices came back too. The list must be the one given to draw, in the same order,
  // because quads are matched to textures by counting.
  kv_Ref<Bitmap> drawRecorded(const std::vector<kv_Ref<kv_TextureProxy>>& textures) {
    platform::GpuContext& context = m_screen.context();
    context.clear(1, 1, 1, 1);
    int quad = 0;
    for (const auto& texture : textures) {
      if (!texture->width()) continue;
      // The variant is looked up by CurrentVars, so the format of this texture has to be set
      // first.
      m_screen.manager->SetTextureFormat(*texture);
      const kv_ShaderVariant& variant =
          m_screen.manager->Programs()[kv_Shader2DType::SIMPLEST]->DeviceProgram(m_screen.manager->CurrentVars());
      context.setBlend(kv_BlendMode::factors(kv_BlendMode::Normal));
      context.setProgram(variant.deviceProgram.get());
      constexpr float scale = 2.f / SIDE;
      // Rows of a matrix from pixels to clip space: x becomes x * 2 / 96 - 1 and y becomes 1 - y *
      // 2 / 96. So (0, 0) goes to (-1, 1), the upper left corner.
      context.setVertexConstants(std::array{scale, 0.f, 0.f, -1.f, 0.f, -scale, 0.f, 1.f,  //
                                            0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 1.f});
      context.setTexture(texture->base(), variant.sampler);
      context.drawTriangles(*m_vertices->deviceBuffer(), *m_indices->deviceBuffer(), 6 * quad++, 2);
    }
    return m_screen.picture();
  }

 private:
  Offscreen& m_screen;
  kv_Ref<kv_VertexBuffer3DProxy> m_vertices;
  kv_Ref<kv_IndexBuffer3DProxy> m_indices;
};

// Neighbouring numbers differ in width and colour, so a mix-up after recovery would show; number
// 77 is 22 pixels wide. From 5 on the product reaches into the alpha byte, which the OR sets to
// 255 regardless.
kv_Ref<Bitmap> colored(int i) {
  const auto bitmap = kv_Make<Bitmap>(5 + i % 20, 7, true, 0xFF000000 | std::uint32_t(i) * 0x35B9D1);
  bitmap->fillRect({0, 0, 3, 3}, 0x80FFFF00);
  return bitmap;
}

// Builds the shorter header. The length 6 is given because the text would otherwise end at the
// first zero byte. Sides are powers of two: 2 means 4 texels, 10 means 1024.
std::string atfFile(int code, int widthPower, int heightPower, const std::string& texels) {
  return std::string("ATF\0\0\0", 6) + char(code) + char(widthPower) + char(heightPower) + '\1' + texels;
}

TEST(GpuObjects, ComeBackAfterALostContext) {
  Offscreen screen(SIDE, SIDE);
  const FreshFolder fresh;
  const std::string& folder = fresh.path();
  const std::string block = {char(0x88), 0x40, char(0xC8), 2, 0, 0, 0, 0};
  platform::writeFile(folder + "/block.atf", atfFile(2, 2, 2, block));
  qd_BitmapHelper::SaveToFile(*colored(77), folder + "/picture.png");

  std::vector<kv_Ref<kv_TextureProxy>> textures;
  int restored = 0, disposed = 0;
  const kv_TextureCalls calls{[&](int) { ++restored; }, [&](int) { ++disposed; }};
  for (int i = 0; i < 140; ++i) textures.push_back(screen.manager->CreateFromExistBitmapData(colored(i), {}, calls));
  textures.push_back(screen.manager->CreateFromClass([] { return colored(99); }));
  textures.push_back(screen.manager->CreateFromAtfURL(folder + "/block.atf"));
  textures.push_back(screen.manager->CreateFromURL(folder + "/picture.png"));
  // This wait must come before the next push_back, since the condition looks at the last texture
  // in the list.
  ASSERT_TRUE(turnsUntil([&] { return textures.back()->valid(); }));
  kv_Ref<kv_TextureProxy> page;
  // The page has no source but this callback. Without the return to the back buffer, later drawing
  // would go into the texture.
  const auto paint = [&](int handle) {
    screen.context().renderTo(*screen.manager->GetTexture(handle)->base());
    screen.context().clear(0, 1, 0, 1);
    screen.context().renderToBackBuffer();
  };
  textures.push_back(screen.manager->CreateTextureEmpty(40, 20, false, {paint, nullptr}));

  Sheet sheet(screen);
  const auto before = sheet.draw(textures);
  screen.manager->DbgSaveToFile(folder);
  EXPECT_EQ(platform::readFile(folder + "/report.txt"),
            "[ Texture Report ]\r\ntotal count : 144\r\ntotal volume (2048x2048) : 0.01 pieces\r\n");
  EXPECT_TRUE(platform::fileExists(folder + "/256_8x8.png"));
  for (int loss = 1; loss <= 2; ++loss) {
    ASSERT_TRUE(screen.loseContext());
    EXPECT_EQ(disposed, 140 * loss);
    // The callback also ran when the textures were made, so it is one round of 140 ahead of the
    // losses: 280 after the first.
    EXPECT_EQ(restored, 140 * (loss + 1));
    EXPECT_EQ(screen.proxy->identity(), loss + 1);
    EXPECT_EQ(sheet.drawRecorded(textures)->pixels().bytes, before->pixels().bytes);
  }
}

// Recovery has to wait for the context and for a page still being painted, but not for a bitmap
// that is too small, files that do not exist or a source that was disposed of.
TEST(GpuObjects, RecoveryWaitsForWhatIsComingAndForNothingElse) {
  Offscreen screen(SIDE, SIDE);
  const auto tooSmall = screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(1, 1));
  const auto noFile = screen.manager->CreateFromAtfURL("/nowhere.atf");
  const auto bitmap = kv_Make<Bitmap>(4, 4);
  const auto gone = screen.manager->CreateFromExistBitmapData(bitmap);
  const auto last = screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(100, 50));
  EXPECT_FALSE(tooSmall->valid() || noFile->valid() || screen.manager->CreateFromAtfURL("/")->valid());
  EXPECT_TRUE(gone->valid());
  // No bitmap gives no object, whereas an unsuitable one gives an object that is not valid.
  EXPECT_FALSE(screen.manager->CreateFromExistBitmapData(nullptr));
  bitmap->dispose();

  bool isPainted = false;
  const kv_TextureToDrawInto::IsPainted answer = [&](int, bool& done) { done = isPainted; };
  const auto page = screen.manager->CreateTextureEmpty(30, 20, false, {}, answer);
  EXPECT_FALSE(screen.manager->IsRecoveringBuffer());  // nothing was lost yet

  screen.context().lose();
  EXPECT_TRUE(screen.manager->IsRecoveringBuffer());
  EXPECT_FALSE(last->valid());
  ASSERT_TRUE(turnsUntil([&] { return screen.proxy->isValid(); }));
  EXPECT_TRUE(last->valid() && page->valid());
  EXPECT_FALSE(gone->valid());
  // The page is valid but not yet painted, and this keeps recovery open.
  EXPECT_TRUE(screen.manager->IsRecoveringBuffer());
  isPainted = true;
  EXPECT_FALSE(screen.manager->IsRecoveringBuffer());
  isPainted = false;
  EXPECT_FALSE(screen.manager->IsRecoveringBuffer());  // until the next loss
}

// A picture that fits is not stretched: 100 by 60 lies in the corner of 128 by 64 with transparent
// texels around it, and scaleX is 128 / 100. One of 700 is shrunk to 512 and fills the width.
TEST(GpuObjects, FitPicturesIntoTextures) {
  Offscreen screen(SIDE, SIDE);
  const auto texture = screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(100, 60));
  EXPECT_EQ(texture->width(), 128);
  EXPECT_EQ(texture->height(), 64);
  EXPECT_EQ(texture->imageWidth(), 100);
  EXPECT_DOUBLE_EQ(texture->scaleX(), 1.28);
  EXPECT_TRUE(texture->premultipliedAlpha());
  const auto read = screen.proxy->DbgTextureToBitmapData(*texture);
  EXPECT_EQ(read->pixel(99, 59), 0xFFFFFFFFu);
  EXPECT_EQ(read->pixel(100, 59), 0u);

  const auto shrunk = screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(700, 10, true, 0xFF00FF00));
  EXPECT_EQ(shrunk->width(), 512);
  EXPECT_EQ(screen.proxy->DbgTextureToBitmapData(*shrunk)->pixel(511, 5), 0xFF00FF00u);
  EXPECT_FALSE(screen.manager->CreateFromExistBitmapData(kv_Make<Bitmap>(3001, 2))->valid());
}

// Programs, textures and buffers share one range of handles: here a program has 4, the texture 256
// and the vertex buffer 257. Asking for a handle as another kind gives null.
TEST(GpuObjects, HaveHandlesAndOneOwner) {
  Offscreen screen(SIDE, SIDE);
  kv_Context3DManager& manager = *screen.manager;
  const auto texture = manager.CreateTextureEmpty(4, 4, true);
  const auto vertices = manager.CreateVertexBuffer3D(26);
  EXPECT_EQ(manager.Programs()[4]->Handle(), 4);
  EXPECT_EQ(texture->Handle(), 256);
  EXPECT_EQ(manager.GetTexture(256), texture.get());
  EXPECT_EQ(manager.GetVertexBuffer(256), nullptr);
  EXPECT_THROW(manager.CreateVertexBuffer3D(7), std::invalid_argument);

  vertices->dispose();  // through the object or through the registry: the same end
  vertices->dispose();
  EXPECT_FALSE(manager.Has(257));
  const kv_Ref<platform::GpuTexture> device = texture->base();
  manager.Release(256);
  manager.Release(256);
  EXPECT_TRUE(texture->IsGone() && device->IsGone());
  EXPECT_EQ(texture->Handle(), -1);

  // Programs give their handles back: there are 65.
  for (int i = 0; i < 100; ++i) manager.CreateProgram3D(kv_IProgram3D::of(0))->dispose();
  // Takes the handles that are still free, COUNT to 64. The results are dropped and yet the
  // handles stay in use, so the registry itself keeps the programs. The 100 rounds above pass
  // because disposing frees a handle.
  for (int i = kv_IProgram3D::COUNT; i <= 64; ++i) manager.CreateProgram3D(kv_IProgram3D::of(0));
  EXPECT_THROW(manager.CreateProgram3D(kv_IProgram3D::of(0)), std::length_error);
}

// In a pause the proxy turns invalid at once, but its device texture lives until the pause ends.
// The pause is static and would outlast the test if it were not taken back.
TEST(GpuObjects, TexturesDisposedOfInAPauseWait) {
  Offscreen screen(SIDE, SIDE);
  const auto texture = screen.manager->CreateTextureEmpty(4, 4, true);
  const kv_Ref<platform::GpuTexture> device = texture->base();
  kv_Context3DProxy::setPause(true);
  texture->dispose();
  EXPECT_FALSE(texture->valid());
  EXPECT_FALSE(device->IsGone());
  kv_Context3DProxy::setPause(false);
  EXPECT_TRUE(device->IsGone());
}

// The second call returns false because the type stays the same, yet it needs a SetProgramBefore
// of its own. One call too many leaves BASIC in place.
TEST(GpuObjects, ProgramTypesNest) {
  Offscreen screen(SIDE, SIDE);
  kv_Context3DManager& manager = *screen.manager;
  EXPECT_TRUE(manager.SetProgramType(kv_Shader2DType::COLOR));
  EXPECT_FALSE(manager.SetProgramType(kv_Shader2DType::COLOR));
  manager.SetProgramBefore();
  EXPECT_EQ(manager.CurrentProgramType(), kv_Shader2DType::COLOR);  // that of the outer caller
  manager.SetProgramBefore();
  manager.SetProgramBefore();
  EXPECT_EQ(manager.CurrentProgramType(), kv_Shader2DType::BASIC);
  EXPECT_FALSE(manager.SetProgramType(5));
}

// Writes events down as words in the order they arrive. It must exist before the first turn runs,
// or the first event would be missed.
struct EventLog : kv_IBase {
  explicit EventLog(kv_Context3DProxy& proxy) {
    proxy.addEventListener<&EventLog::OnCreated>(kv_Context3DEvent::CONTEXT3D_CREATED, this);
    proxy.addEventListener<&EventLog::OnDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED, this);
    proxy.addEventListener<&EventLog::OnRecreated>(kv_Context3DEvent::CONTEXT3D_RECREATED, this);
    proxy.addEventListener<&EventLog::OnFailed>(kv_Context3DEvent::CONTEXT3D_FAILED, this);
  }
  void OnCreated() { text += "created "; }
  void OnDisposed() { text += "disposed "; }
  void OnRecreated() { text += "recreated "; }
  void OnFailed() { text += "failed "; }
  std::string text;
};

TEST(Context3DProxy, TellsEachChangeOnce) {
  const auto layer = kv_Make<platform::GpuLayer>(offscreenWindow(8, 8));
  const auto proxy = kv_Make<kv_Context3DProxy>(layer, 8, 8);
  const auto log = kv_Make<EventLog>(*proxy);
  EXPECT_FALSE(proxy->isValid());
  ASSERT_TRUE(turnsUntil([&] { return proxy->identity() == 1; }));
  EXPECT_EQ(log->text, "created ");

  proxy->ActiveContext3D()->lose();
  ASSERT_TRUE(turnsUntil([&] { return proxy->identity() == 2; }));  // the loss was not noticed before
  EXPECT_EQ(log->text, "created disposed recreated ");

  proxy->ActiveContext3D()->lose();
  // Deactivation makes the proxy notice the loss at once, so the event is there without waiting
  // for a turn.
  platform::application().dispatch(platform::DEACTIVATE);
  EXPECT_EQ(log->text, "created disposed recreated disposed ");
  EXPECT_EQ(proxy->ActiveContext3D(), nullptr);
  ASSERT_TRUE(turnsUntil([&] { return proxy->isValid(); }));
  EXPECT_EQ(log->text, "created disposed recreated disposed recreated ");
  layer->dispose();
}

TEST(Context3DProxy, TellsThatThereIsNoContext) {
  const auto layer = kv_Make<platform::GpuLayer>(offscreenWindow(8, 8));
  // A width of 1 << 20 is 1048576 pixels, too many for a back buffer.
  const auto proxy = kv_Make<kv_Context3DProxy>(layer, 1 << 20, 8);
  const auto log = kv_Make<EventLog>(*proxy);
  ASSERT_TRUE(turnsUntil([&] { return !log->text.empty(); }));
  EXPECT_EQ(log->text, "failed ");
  EXPECT_FALSE(proxy->isValid());
  layer->dispose();
}

TEST(SamplerState, ReplacesOneFieldAndFillsTheTexts) {
  using namespace kv_Context3DVars;
  EXPECT_EQ(SetVar(DefaultVars, filter_nearest), 0x1141100u);
  EXPECT_EQ(SetVar(DefaultVars, mipmap_miplinear), 0x8141200u);
  // A call replaces one field. Two settings together, or a number that is no setting, leave the
  // value as it was.
  EXPECT_EQ(SetVar(DefaultVars, repeat_repeat | filter_linear), DefaultVars);
  EXPECT_EQ(SetVar(DefaultVars, 5), DefaultVars);

  const kv_IProgram3D program("vertices", "{sample_options}|{fixed_pre_multiplied_alpha}|{sample_options}", nullptr);
  EXPECT_EQ(ConvVars(program, DefaultVars).fragment, "clamp,linear,mipnone||clamp,linear,mipnone");
  const auto other = SetVar(SetVar(DefaultVars, atf_compressed_alpha), pre_multiplied_alpha);
  EXPECT_EQ(ConvVars(program, other).fragment,
            "clamp,linear,mipnone,compressedalpha|c.rgb = c.a > 0.0 ? c.rgb / c.a : vec3(0.0);\n|"
            "clamp,linear,mipnone,compressedalpha");
}

TEST(AtfFormat, ReadsBothHeadersAndRefusesTheRest) {
  const std::string texels(1024 * 512, 'x');
  const kv_Ref<kv_AtfFormat> older = kv_Make<kv_AtfFormat>(atfFile(0x85, 10, 9, texels));
  EXPECT_EQ(older->format(), platform::TextureFormat::CompressedAlpha);
  EXPECT_TRUE(older->isCubeMap());
  EXPECT_EQ(older->width(), 1024);
  EXPECT_EQ(older->height(), 512);
  EXPECT_EQ(older->texels(), texels);
  // Explicit lengths keep the zero bytes. The count of 3 is not the 1 that ends this header.
  std::string newer = std::string("ATF\0\0\6\xFF\0\0\0\0\0", 12) + std::string("\0\0\0\1", 4) + "1234";
  EXPECT_EQ(kv_Make<kv_AtfFormat>(newer)->numTextures(), 3);
  EXPECT_EQ(kv_Make<kv_AtfFormat>(newer)->texels(), "1234");
  // Refused are a bare sign without a header, a format code of 6, a width power of 200 and texels
  // one byte short of 1024 * 512.
  for (const std::string& bad : {std::string("atf"), std::string("ATF"), atfFile(6, 1, 1, texels),
                                 atfFile(0, 200, 1, texels), atfFile(0x85, 10, 9, texels.substr(1))})
    EXPECT_THROW(kv_Make<kv_AtfFormat>(bad), std::runtime_error);
}

}  // namespace
