/*
 * Cross-fades two sets of layers by drawing them with opposite opacity and zoom. Start() sorts the
 * layers found below into m_before and m_after and has a tween raise Fading to 1, from which
 * InRender() draws both. The tween's completion, its loss and a direct call all meet in Stop(),
 * which runs the callback and then disposes of the scene. Layers are held weakly, so one that
 * vanishes midway is just not drawn.
 */
#include "game/scenes/step_switching_screen.h"

#include "base/time/tween.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "render/render_stacks.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

namespace {

constexpr double SECONDS = 0.5, ZOOM = 0.3;
constexpr std::size_t LAYERS = 2;

void showEffectsAndHighlight(bool shown) {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->setVisible(shown);
  const kv_IRunningScene* running = kv_RunningScene();
  if (running && running->EntityFactory()) running->EntityFactory()->setVisibleMouseOver(shown);
}

// The lowest first. An overlay may lie above the cross-fade, and the one whose callback starts it right below.
std::vector<kv_IScene*> layersBelow(const kv_IScene& fade) {
  std::vector<kv_IScene*> layers;
  bool isBelow = false;
  for (std::size_t index = 0; kv_IScene* layer = kv_EngineINST->FindFromTop(index); ++index) {
    // The walk goes downwards, so inserting in front turns the order round: overlay, fade,
    // interface, world gives {world, interface}.
    if (isBelow && layers.size() < LAYERS && !dynamic_cast<Step_SwitchingScreen*>(layer))
      layers.insert(layers.begin(), layer);
    isBelow = isBelow || layer == &fade;
  }
  return layers;
}

}  // namespace

Step_SwitchingScreen::Step_SwitchingScreen() : m_view(kv_EngineINST->GetViewPort()) {}
Step_SwitchingScreen::~Step_SwitchingScreen() = default;

void Step_SwitchingScreen::dispose() {
  const kv_Ref held(this);
  if (const auto tween = std::exchange(m_tween, nullptr); tween && !tween->IsGone()) tween->dispose();
  if (kv_EngineINST) {
    kv_EngineINST->Leave(this);
    // A callback may have started another fade; effects and highlight come back only when none is
    // left.
    if (!kv_EngineINST->FindFromClass<Step_SwitchingScreen>()) showEffectsAndHighlight(true);
  }
  kv_CoreScene::dispose();
}

void Step_SwitchingScreen::Start(bool bActive, kv_CoreLayerUI* lastestUI, kv_Call<> done) {
  if (m_tween || IsGone()) return Stop();
  for (kv_IScene* layer : layersBelow(*this)) {
    // Towards the interface, its whole manager fades in. On the way back the single screen given
    // by the caller stands in for it and fades out.
    if (layer != kv_UIMgr::INST) (bActive ? m_before : m_after).emplace_back(layer);
    else if (bActive) m_after.emplace_back(layer);
    else m_before.emplace_back(lastestUI);
  }
  m_done = std::move(done);
  m_tween = kv_Tween::fromPool(SECONDS, kv_Transitions::EASE_IN_OUT);
  m_tween->animate<&Step_SwitchingScreen::Fading>(this, 1);
  m_tween->onComplete = {this, [this] { Stop(); }};
  kv_Juggler::INST->add(m_tween);
  showEffectsAndHighlight(false);
}

void Step_SwitchingScreen::Stop() {
  const kv_Ref held(this);
  // The call is emptied before it runs, so it cannot run twice, and it may itself dispose of this
  // scene, hence the second test.
  if (!IsGone()) std::exchange(m_done, nullptr)();
  if (!IsGone()) dispose();
}

// A change of place clears the tweens and tells nobody.
void Step_SwitchingScreen::InUpdate(double) {
  if (m_tween && m_tween->IsGone()) Stop();
}

void Step_SwitchingScreen::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  draw(renderer, m_after, Fading);
  draw(renderer, m_before, 1 - Fading);
}

// The fainter, the larger, about the middle of the view.
void Step_SwitchingScreen::draw(kv_IRenderer& renderer, const Pictures& pictures, double opacity) const {
  // At opacity 0.5 the growth is 0.15: a view 1000 wide is shifted by -75 and scaled by 1.15,
  // reaching from -75 to 1075.
  const double growth = (1 - opacity) * ZOOM;
  const kv_Pushed pushed;
  kv_ColorStack::Current().concatAlpha(opacity);
  kv_MatrixStack::Current().prependTranslation(-m_view.width * growth / 2, -m_view.height * growth / 2);
  kv_MatrixStack::Current().prependScale(1 + growth, 1 + growth);
  const kv_UIArgs args;
  for (const auto& picture : pictures)
    if (const auto shown = picture.lock()) shown->Render(renderer, &args);
}
