/*
 * Draws a frame and carries the engine through the loss of its graphics context. Render() looks
 * from the top for a layer that hides the rest, draws from there upwards between the two sets of
 * screen effects, and presents. After a loss, onContextDisposed() holds the restore lock until
 * endRestoring() finds the buffers recovered.
 */
#include <algorithm>

#include "base/capabilities_helper.h"
#include "engine/engine_helper.h"
#include "engine/guarded_turn.h"
#include "engine/layer.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "render/snapshot_factory.h"

void kv_CoreEngine::Render() {
  if (qd_CapabilitiesHelper::IsMobile() && !m_bActivated) return;
  if (!m_bInitialized || kv_Context3DManager::INST->IsRecoveringBuffer()) return;
  if (kv_SnapshotFactory::INST) kv_SnapshotFactory::INST->Process(m_BackgroundColor);

  const Walk layers(*this);
  const auto hiding = std::ranges::find_if(layers, [](auto& layer) { return layer->scene->IsSkipNextRendering(); });
  // One past the hiding layer, so that layer is still drawn. Of A, B and C from the top, with B
  // hiding, B is drawn and then A.
  const auto last = hiding == layers.end() ? hiding : hiding + 1;

  m_2dRenderer->ClearScreen();
  if (!IsLock_Render()) {
    const auto begin = [] {
      kv_Context3DManager::INST->ResetDrawingState();
      qd_EngineHelper::ApplyScreenScaling(kv_MatrixStack::Current());
    };
    // A part may darken all those above it. One that fails leaves nothing.
    const auto draw = [&](const auto& part) {
      bool hasFailed = true;
      // The flag is cleared only once the part has returned. If it throws, begin() resets state
      // and matrix for the next part.
      kv_GuardedTurn([&] { part(), hasFailed = false; });
      if (hasFailed) begin();
    };
    begin();
    draw([&] { _renderScreenEffects(*m_2dRenderer, BELOW_LAYERS); });
    for (auto layer = last; layer != layers.begin();)
      if ((*--layer)->isUpdated() && (*layer)->scene->isVisible())
        draw([&] { (*layer)->scene->Render(*m_2dRenderer); });
    draw([&] { _renderScreenEffects(*m_2dRenderer, ABOVE_LAYERS); });
    if (m_frameRate.visible) begin(), m_frameRate.Render(*m_2dRenderer, m_DeltaTime);
    m_2dRenderer->Flush();
  }
  present();
}

// The next frame starts from the background colour, so a locked frame shows that alone.
void kv_CoreEngine::present() {
  if (auto* context = m_Context3DProxy->ActiveContext3D()) context->present();
  if (!m_Context3DProxy->isValid()) return;
  // Takes one byte of the ARGB colour as 0 to 1: for 0xFF336699 a shift of 16 gives 0x33, which is
  // 51 / 255 = 0.2.
  const auto channel = [&](int shift) { return (m_BackgroundColor >> shift & 0xFF) / 255.0; };
  m_Context3DProxy->ActiveContext3D()->clear(channel(16), channel(8), channel(0), channel(24));
}

// --- A lost context ---

void kv_CoreEngine::onContextDisposed() {
  m_2dRenderer->ClearScreen();
  m_restoreLock.lock(FOR_EVER);
  _showRestoring(true);
  m_isRestoringContext3D = true;
}

void kv_CoreEngine::endRestoring() {
  // Does nothing unless a loss is pending and the buffers are back, so it can be called
  // repeatedly.
  if (!m_isRestoringContext3D || kv_Context3DManager::INST->IsRecoveringBuffer()) return;
  m_isRestoringContext3D = false;
  _showRestoring(false);
  m_restoreLock.lock(200);
}
