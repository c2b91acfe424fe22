/*
 * Shows one spoken text at a time beside an entity and draws background, tail and text itself.
 * speak stores the entity and text and sends an event; onMessage accepts the text still awaited,
 * clears the last bubble with Init and lets show size the controls and activate the screen. Update
 * then counts the time, while InRender picks a side once, finds the corner and starts the appear
 * effect, whose end lets the tail and text in. Init ends a bubble, be it for time, a lost entity
 * or a new text.
 */
#include "game/actors/bubbles/speech_bubble_screen.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "render/render_stacks.h"
#include "sound/effect_players.h"
#include "ui/controls/image_material.h"
#include "ui/controls/slice_panel.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

using Vars = kv_ConstVars;

namespace {

constexpr std::size_t LINE = 15;
constexpr int LINES_BETWEEN_MARGINS = 3;                // of the background, in its vertical margins
constexpr double TAIL_EDGE = 102, TAIL_MIDDLE = 51;     // from the near side of the background
constexpr double TAIL_HEIGHT = 0.265, TAIL_LOWER = 14;  // for two lines
constexpr int TWO_LINES = 100;                          // a screen that is higher has them
constexpr double TEXT_LEFT = 10;

bool isInView(const kv_FsmEntity& entity) {
  const kv_EntityFactory* const registry = kv_EntityFactory::Running();
  return registry && registry->IsExist_Viewport(entity);
}

}  // namespace

// One break at most is put in: 40 units become a line of 15 and one of 25, while exactly 15 stay
// whole.
std::string kv_BreakSpeech(std::string_view text) {
  if (qd_StringHelper::unitLength(text) <= LINE || text.find_first_of("\r\n") != text.npos) return std::string(text);
  const std::string_view first = qd_StringHelper::unitSubstr(text, 0, LINE);
  return std::string(first) + '\n' + std::string(text.substr(first.size()));
}

SpeechBubble_UI::SpeechBubble_UI() {
  belongToPlace();
  addEventListener<&SpeechBubble_UI::onMessage>(kv_EventType_SpeechBubble::SPEECHBUBBLE_MESSAGE, this);
  addEventListener<&SpeechBubble_UI::setSpeechBubbleType>(kv_EventType_SpeechBubble::SPEECHBUBBLE_TPYE, this);
}

void SpeechBubble_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetInputEnable(false);
  bind("pnl_normalbubble_bg", m_PnlSpeechBubbleBG);
  bind("normaltailimg", m_ImgSpeechBubbleTail);
  bind("normallabel", m_lbSpeechBubbleMsg);
  m_lbSpeechBubbleMsg->textGraphic().setTextEllipsis(false);
}

kv_Ref<kv_FsmEntity> SpeechBubble_UI::attachEntity() const { return m_attachEntity.lock(); }

// --- A text ---

void SpeechBubble_UI::speak(kv_FsmEntity& entity, std::string_view text, bool isChat) {
  // All three fields are set before the event goes out, since onMessage reads them. A second speak
  // before it arrives replaces them, and the earlier text is then dropped.
  m_attachEntity = &entity;
  m_awaited = text;
  m_bActiveSound = isChat;
  dispatchEventWith(kv_EventType_SpeechBubble::SPEECHBUBBLE_MESSAGE, *m_awaited);
}

void SpeechBubble_UI::onMessage(const std::string& text) {
  // An empty m_awaited equals no text, so a message that arrives after Init, or a repeat of one
  // already shown, does nothing.
  if (m_awaited != text) return;
  Init();
  const auto entity = m_attachEntity.lock();
  if (!entity) return;
  m_lbSpeechBubbleMsg->textGraphic().setIsLiteral(m_bActiveSound);
  m_lbSpeechBubbleMsg->setText(kv_BreakSpeech(text));
  show(*entity);
}

// Needs the text set already, because the field's measured size decides that of the background,
// with the minimums as a floor.
void SpeechBubble_UI::show(kv_FsmEntity& entity) {
  const platform::TextField& field = m_lbSpeechBubbleMsg->Field();
  const int textWidth = std::max(Vars::SPEECHBUBBLE_MIN_WIDTH, kv_ToInt(field.textWidth()));
  const int textHeight = std::max(Vars::SPEECHBUBBLE_MIN_HEIGHT, kv_ToInt(field.textHeight()));
  m_PnlSpeechBubbleBG->setWidth(textWidth + 2 * Vars::SPEECHBUBBLE_ADJUST_PADDINGBG_WIDTH);
  m_PnlSpeechBubbleBG->setHeight(textHeight + LINES_BETWEEN_MARGINS * Vars::SPEECHBUBBLE_PADDING_BG);
  setWidth(m_PnlSpeechBubbleBG->width());
  setHeight(m_PnlSpeechBubbleBG->height() + m_ImgSpeechBubbleTail->height());
  m_lbSpeechBubbleMsg->setWidth(width());
  m_lbSpeechBubbleMsg->setHeight(height());

  m_ePosType = POSNONE;
  m_bDarwSwitch = true;
  kv_UIMgr::INST->Active(GetID());
  if (std::exchange(m_bActiveSound, false)) kv_PlayerWorldSe::Play(Vars::SPEECHBUBBLE_SEPLAY, false, entity.CurPos());
}

// The effect's end comes at once when it is stopped.
void SpeechBubble_UI::Init() {
  m_awaited.reset();
  m_bDarwSwitch = false;
  m_DrawElapsed = 0;
  if (kv_EffectMgr::INST && kv_EffectMgr::INST->IsHasOwner(m_PnlSpeechBubbleBG.get()))
    kv_EffectMgr::INST->StopOwner(m_PnlSpeechBubbleBG.get());
  // Cleared after StopOwner, because the callback it sets off turns m_bApperEffAfterEvt on, and
  // the next bubble would show its tail and text too early.
  m_hasAppearEffect = m_bApperEffAfterEvt = false;
  kv_SpeechBubbleMgr& manager = kv_SpeechBubbleMgr::INST();
  manager.OffSpeechBubbleUIType(m_eSpeechBubbleType);
  if (const auto entity = m_attachEntity.lock()) manager.SetEntityDrawImpossibleSpeechBubble(*entity, false);
  kv_UIMgr::INST->DeActive(GetID());
}

// Behind the loading screen nobody is in view yet, and nobody reads.
void SpeechBubble_UI::Update(double elapsed) {
  if (qd_LoadingBarHelper::NowLoading()) return;
  const auto entity = m_attachEntity.lock();
  if (!entity || !isInView(*entity)) return Init();
  if (m_bDarwSwitch) m_DrawElapsed += elapsed;
  if (m_DrawElapsed >= Vars::SPEECHBUBBLE_DRAW_TIME) {
    // Init sets this mark of the entity to false, so true has to follow it. A bubble that ends out
    // of view leaves it false.
    Init();
    return kv_SpeechBubbleMgr::INST().SetEntityDrawImpossibleSpeechBubble(*entity, true);
  }
  kv_CoreLayerUI::Update(elapsed);
}

// --- Drawing ---

void SpeechBubble_UI::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const auto entity = m_attachEntity.lock();
  const kv_IRunningScene* const scene = kv_RunningScene();
  if (!entity || !scene || !m_bDarwSwitch || !kv_SpeechBubbleMgr::INST().IsVisibleSpeechBubble() ||
      kv_UIMgr::INST->LastestFullScreenActivated())
    return;
  const double zoom = scene->GetSceneScaling();
  // Chosen once per text, so that the bubble does not jump across when the entity walks past the
  // middle.
  if (m_ePosType == POSNONE) m_ePosType = chooseSide(*entity, zoom);
  m_PnlSpeechBubbleBG->flip_h = m_ePosType == POSRIGHT;
  m_ImgSpeechBubbleTail->flip_h = m_ePosType == POSLEFT;

  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependScale(zoom, zoom);
  const kv_Point corner = place(*entity);
  const kv_PushedOrigin origin(corner.x, corner.y);
  appear();
  m_PnlSpeechBubbleBG->Render(renderer, args);
  if (m_bApperEffAfterEvt) renderTailAndText(renderer, args);
}

// An NPC's mark stands to the right.
SpeechBubble_UI::Side SpeechBubble_UI::chooseSide(const kv_FsmEntity& entity, double zoom) const {
  const auto* const npc = dynamic_cast<const kv_INpc*>(&entity);
  if (npc && npc->isInteraction()) return POSLEFT;
  // ScreenPosition is without zoom: at zoom 2 in a viewport of 1000, x 200 gives 400 and goes
  // left, x 300 gives 600 and goes right.
  return entity.ScreenPosition().x * zoom < kv_EngineINST->GetViewPort().width / 2 ? POSLEFT : POSRIGHT;
}

// Without a box the figure counts as a point. With foot (500, 400), figure 80 by 120, background
// 200 by 80 and text width 160, x is 500 - 40 - 100 - 80 = 280 on the left and 500 + 20 - 100 + 80
// = 500 on the right. y is 400 - 120 - 60 = 220, so the lowest quarter of the background reaches
// below the figure's top.
kv_Point SpeechBubble_UI::place(const kv_FsmEntity& entity) const {
  const kv_Rectangle* const box = entity.ViewAABB();
  const double figureWidth = box ? box->width : 0, figureHeight = box ? box->height : 0;
  const double width = m_PnlSpeechBubbleBG->width(), height = m_PnlSpeechBubbleBG->height();
  const double textWidth = m_lbSpeechBubbleMsg->Field().textWidth();
  const kv_Point foot = entity.ScreenPosition();
  const double x = m_ePosType == POSLEFT ? foot.x - figureWidth / 2 - width / 2 - textWidth / 2
                                         : foot.x + figureWidth / 4 - width / 2 + textWidth / 2;
  return {x, foot.y - figureHeight - height * 0.75};
}

void SpeechBubble_UI::appear() {
  // InRender calls this for each frame it draws; the flag lets the effect start once per text.
  if (std::exchange(m_hasAppearEffect, true)) return;
  kv_EffectMgr::INST->PlayFromKey(m_PnlSpeechBubbleBG.get(), Vars::SPEECHBUBBLE_NORMAL_APPEAR_EFF, DepthType::back,
                                  {.leaving = {this, [this] { m_bApperEffAfterEvt = true; }}});
}

// From the background's corner. Each control adds its own place in the document; the tail's x is taken off here.
void SpeechBubble_UI::renderTailAndText(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const kv_CoreControl &back = *m_PnlSpeechBubbleBG, &tail = *m_ImgSpeechBubbleTail;
  const platform::TextField& field = m_lbSpeechBubbleMsg->Field();
  const bool hasTwoLines = height() > TWO_LINES || qd_StringHelper::unitLength(m_lbSpeechBubbleMsg->text()) > LINE;
  // For a background of 200 and a tail of 30 this is 200 - 102 + 30 = 128 on the left and 51 - 15
  // = 36 on the right.
  const double tailX =
      m_ePosType == POSLEFT ? back.width() - TAIL_EDGE + tail.width() : TAIL_MIDDLE - tail.width() / 2.0;
  {
    const kv_PushedOrigin place(tailX - tail.local_x(),
                                back.height() * TAIL_HEIGHT - tail.height() / 2.0 + (hasTwoLines ? TAIL_LOWER : 0));
    m_ImgSpeechBubbleTail->Render(renderer, args);
  }
  // Centres a text narrower than the minimum: with a minimum of 80, a width of 50 leaves 15 on
  // each side. A wider text gets 0.
  const double spare = std::max(0.0, (Vars::SPEECHBUBBLE_MIN_WIDTH - field.textWidth()) / 2);
  const kv_PushedOrigin place(kv_ToInt(TEXT_LEFT + spare) + Vars::SPEECHBUBBLE_ADJUST_PADDINGBG_WIDTH / 2.0,
                              back.height() / 2.0 - field.textHeight() / 2);
  m_lbSpeechBubbleMsg->Render(renderer, args);
}
