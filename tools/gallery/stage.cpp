/*
 * Draws gallery pages into a window through one GPU context and reads the result back as bitmaps.
 * The layer carries the context, and the registry and the renderer are built on that context. A
 * page has to be drawn before its picture is taken, since that copies the back buffer. The proof
 * compares later drawings with a first one by drawing calls and bytes.
 */
#include "gallery/stage.h"

#include "gallery/waiting.h"
#include "render/camera.h"

Stage::Stage()
    : m_layer(kv_Make<platform::GpuLayer>(kv_Make<platform::Window>("gallery", WIDTH, HEIGHT))),
      m_context(kv_Make<kv_Context3DProxy>(m_layer, WIDTH, HEIGHT)) {
  // The loop has to turn until the context is valid, because the registry and the renderer are
  // made on it right after.
  waitUntil([this] { return m_context->isValid(); }, "no GPU context");
  m_registry = kv_Make<kv_Context3DManager>(m_context);
  m_renderer = kv_Make<kv_Renderer2D>();
  m_renderer->Create(m_context, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}),
                     WIDTH, HEIGHT);
}

Stage::~Stage() {
  m_renderer->dispose();
  m_registry->dispose();
  m_context->dispose();
  m_layer->dispose();
}

void Stage::draw(Page& page, double seconds) {
  // While buffers are still being restored, nothing is cleared or drawn.
  if (m_registry->IsRecoveringBuffer()) return;
  m_context->ActiveContext3D()->clear();
  m_renderer->ClearScreen();
  m_registry->ResetDrawingState();
  page.draw(*m_renderer, seconds);
  m_renderer->Flush();
}

void Stage::present() {
  if (m_context->isValid()) m_context->ActiveContext3D()->present();
}

kv_Ref<platform::Bitmap> Stage::picture() const {
  auto bitmap = kv_Make<platform::Bitmap>(WIDTH, HEIGHT, false);
  m_context->ActiveContext3D()->readBackBuffer(*bitmap);
  // Bytes 3, 7, 11 and so on are the alpha of four-byte pixels.
  for (std::size_t i = 3; i < bitmap->bytes().size(); i += 4) bitmap->bytes()[i] = 255;
  return bitmap;
}

void Stage::loseContext() {
  m_context->ActiveContext3D()->lose();
  waitUntil([this] { return !m_registry->IsRecoveringBuffer(); }, "no GPU context");
}

Proof prove(Stage& stage, Page& page) {
  stage.draw(page, 0);
  Proof proof{stage.picture(), stage.drawingCalls(), false, false};
  const auto isSame = [&] {
    stage.draw(page, 0);
    return stage.drawingCalls() == proof.drawingCalls &&
           stage.picture()->pixels().bytes == proof.picture->pixels().bytes;
  };
  stage.loseContext();
  proof.isSameAfterLoss = isSame();
  page.changeScene();
  proof.isSameAfterChange = isSame();
  return proof;
}
