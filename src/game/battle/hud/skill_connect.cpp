/*
 * Shows the count of connected skills while its time runs out, and slides in the text of the next
 * buff. SetConnectCnt draws the number, restarts the time and turns counting on. Only then does
 * Update take off time, choose the flicker pace, flicker and slide, in that order, so a slide
 * begun by SetBufValue moves only during a count. Time reaching zero does not end the count in
 * Update; OnMsgSkillConnectEnd does that.
 */
#include "game/battle/hud/skill_connect.h"

#include <algorithm>

#include "base/align_type.h"
#include "base/maths/numbers.h"
#include "data/constants/constant_table.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"

namespace {

// Indexed by the digit itself, so 7 takes 1410.
constexpr int DIGITS[] = {1411, 1412, 416, 436, 437, 65, 1409, 1410, 841, 6};  // cells
constexpr int HIGHEST = 99, LEAN_ONE = 10;                                     // a 1 in front stands closer
constexpr double STEP_SCALES[] = {1, 1.1, 1.2};
constexpr double FLICKER_INTERVALS[] = {0.2, 0.1, 0.08}, HURRIES_FROM = 3.6, ENDS_FROM = 1.8;  // seconds
constexpr double DEFAULT_TIME = 4.4, DEFAULT_FLICKERS_FROM = 5.4;

// A slide runs from OUTSIDE up to EDGE, so OUTSIDE must stay the smaller or the slide would end at
// once.
constexpr int EDGE = -1, OUTSIDE = -300;  // right paddings of the buffs
// The speed is padding per update, not per second.
constexpr double FIRST_SPEED = 2, STEADY_TIME = 0.4, ACCELERATION = 10;

constexpr std::string_view COUNT_EFFECT = "media/effect/ui_sklconnect_next001_2.eff.xml";
enum : int { BONUS_EFFECT = 6270, SPARE_EFFECT = 6271, BUFF_EFFECT = 6272 };

const kv_ColorMatrix RED = kv_ColorMatrix::tint(1.03, 0, 0, 1);

// Zero in the table stands for the default; 4400 gives 4.4.
double secondsOr(int milliseconds, double otherwise) {
  return milliseconds == 0 ? otherwise : double(milliseconds) / 1000;
}

void alignRight(kv_CoreControl& control, int padding) {
  control.setAlign_h(kv_EAlignType::RIGHT);
  control.setPadding_right(padding);
  control.ValidateNow();
}

void setAlpha(kv_CoreControl& control, double alpha) { control.LocalColor().setMA(alpha); }

}  // namespace

SkillConnect_UI::SkillConnect_UI() { belongToPlace(); }

void SkillConnect_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  for (const int key : {BONUS_EFFECT, BUFF_EFFECT, SPARE_EFFECT}) kv_EffectMgr::INST->RegistFromKey(key);
  kv_EffectMgr::INST->RegistFromPath(COUNT_EFFECT);
  // Later methods use these controls without a null check, so the layout must have every one.
  bind("connect_count_group", m_countGroup);
  bind("connect_buf_group", m_buffGroup);
  bind("connect_nextbuf_group", m_nextBuffGroup);
  bind("connect_unitdigit_img", m_units);
  bind("connect_tensdigit_img", m_tens);
  bind("connect_label", m_caption);
  bind("connect_buf_label", m_buff);
  bind("connect_nextbuf_label", m_nextBuff);
  // Read before showDigits first moves the tens, since it works out each later padding from this
  // value.
  m_tensPadding = m_tens->padding_right();
  m_tens->SetVisible_NoAnim(false);
  hideGroups();
}

void SkillConnect_UI::ActivedCall() {
  rest();
  m_flickersFrom = secondsOr(kv_ConstantTable::INST().m_nSkillConnectUIFlickeringTime, DEFAULT_FLICKERS_FROM);
  kv_CoreLayerUI::ActivedCall();
}

void SkillConnect_UI::DeActivatingCall() {
  rest();
  stopEffects();
  kv_CoreLayerUI::DeActivatingCall();
}

void SkillConnect_UI::rest() {
  hideGroups();
  alignRight(*m_buffGroup, EDGE);
}

void SkillConnect_UI::hideGroups() {
  for (const auto& group : {m_countGroup, m_buffGroup, m_nextBuffGroup}) group->SetVisible_NoAnim(false);
}

void SkillConnect_UI::stopEffects() {
  if (!kv_EffectMgr::INST) return;
  // Swapping in 0 forgets the handle, so a later call does not stop the same effect again.
  kv_EffectMgr::INST->Stop(std::exchange(m_buffEffect, 0));
  kv_EffectMgr::INST->Stop(std::exchange(m_bonusEffect, 0));
}

// --- The count ---

void SkillConnect_UI::SetConnectCnt(int nCount, int nCurBufStep) {
  if (nCount < 1) return;
  // A step outside 0 to 2 falls back to the normal size.
  const int step = nCurBufStep >= 0 && nCurBufStep < int(std::size(STEP_SCALES)) ? nCurBufStep : 0;
  showDigits(std::min(nCount, HIGHEST));

  const kv_Matrix3D place = kv_Matrix3D::translation(120, 40);
  kv_EffectMgr::INST->PlayFromPath(m_units.get(), COUNT_EFFECT, DepthType::back, {.matrix = &place});
  m_countGroup->setScale_x(STEP_SCALES[step]);
  m_countGroup->setScale_y(STEP_SCALES[step]);
  // Takes off the red that hurry() may have left from the previous count.
  colourDigits(kv_ColorMatrix::IDENTITY);

  m_isCounting = true;
  m_flickers = m_isPaused = false;
  SetVisible_NoAnim(true);
  m_countGroup->SetVisible_NoAnim(true);
  setAlpha(*this, 1);
  m_remaining = secondsOr(kv_ConstantTable::INST().m_nSkillConnectTime, DEFAULT_TIME);
  m_slideTime = 0;
}

void SkillConnect_UI::showDigits(int count) {
  m_hasTens = count > 9;
  m_units->setMaterial(DIGITS[count % 10]);
  if (m_hasTens) m_tens->setMaterial(DIGITS[count / 10]);
  // 17 brings the tens 10 closer than laid out, while 27 keeps the full padding. Starting from the
  // stored value keeps the shift from adding up.
  m_tens->setPadding_right(count / 10 == 1 ? m_tensPadding - LEAN_ONE : m_tensPadding);
  m_units->SetVisible_NoAnim(true);
  m_tens->SetVisible_NoAnim(m_hasTens);
  m_caption->SetVisible_NoAnim(true);
}

void SkillConnect_UI::colourDigits(const kv_ColorMatrix& colour) {
  m_units->setLocalColor(colour);
  m_tens->setLocalColor(colour);
}

void SkillConnect_UI::OnMsgFlickering() {
  m_flickers = true;
  m_grade = 0;
}

void SkillConnect_UI::OnMsgSkillConnectEnd() {
  m_units->SetVisible_NoAnim(false);
  m_tens->SetVisible_NoAnim(false);
  hideGroups();
  m_flickers = m_isPaused = m_hasTens = m_slides = m_isCounting = false;
  SetVisible_NoAnim(true);
  setAlpha(*this, 1);
  stopEffects();
}

void SkillConnect_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (!m_isCounting) return;
  // A pause stops only the clock; flickering and sliding go on.
  if (!m_isPaused) m_remaining -= elapsed;
  hurry();
  if (m_flickers) flicker(elapsed);
  if (m_slides) slide(elapsed);
}

void SkillConnect_UI::hurry() {
  // This puts the grade back to 0 on each update, so the choice below must follow it. With the
  // default times, 4.4 seconds is already under 5.4, so flickering starts on the first update:
  // every 0.2 seconds, then 0.1 from 3.6 left, then 0.08 and red from 1.8.
  if (m_remaining <= m_flickersFrom) OnMsgFlickering();
  if (m_remaining <= ENDS_FROM) m_grade = 2, colourDigits(RED);
  else if (m_remaining <= HURRIES_FROM) m_grade = 1;
}

void SkillConnect_UI::flicker(double elapsed) {
  m_sinceFlicker += elapsed;
  if (m_sinceFlicker <= FLICKER_INTERVALS[m_grade]) return;
  m_sinceFlicker = 0;
  // The caption's visibility holds the phase of the flicker, and the digits copy it.
  const bool shows = !m_caption->visible();
  m_caption->SetVisible_NoAnim(shows);
  m_units->SetVisible_NoAnim(shows);
  // The tens of a count below 10 must stay hidden.
  if (m_hasTens) m_tens->SetVisible_NoAnim(shows);
}

// --- The buff ---

void SkillConnect_UI::SetBufValue(std::string_view text) {
  m_slides = true;
  m_nextBuff->setText(text);
  m_nextBuffGroup->SetVisible_NoAnim(true);
  alignRight(*m_nextBuffGroup, OUTSIDE);

  // The handles are overwritten below, so the old effects must be stopped first.
  stopEffects();
  const kv_Matrix3D buffPlace = kv_Matrix3D::translation(60, 35), bonusPlace = kv_Matrix3D::translation(220, 15);
  m_buffEffect = kv_EffectMgr::INST->PlayFromKey(m_units.get(), BUFF_EFFECT, DepthType::back, {.matrix = &buffPlace});
  m_bonusEffect =
      kv_EffectMgr::INST->PlayFromKey(m_nextBuffGroup.get(), BONUS_EFFECT, DepthType::back, {.matrix = &bonusPlace});
}

void SkillConnect_UI::slide(double elapsed) {
  m_slideTime += elapsed;
  // The old buff stays half transparent until endSlide replaces its text.
  if (m_buffGroup->visible()) setAlpha(*m_buffGroup, 0.5);
  if (m_nextBuffGroup->padding_right() < EDGE) {
    m_nextBuffGroup->setPadding_right(kv_ToInt(m_nextBuffGroup->padding_right() + m_slideSpeed));
    // After 0.4 seconds of sliding the speed grows with itself: an update of 0.05 seconds takes it
    // from 2 to 3.
    if (m_slideTime > STEADY_TIME) m_slideSpeed += m_slideSpeed * elapsed * ACCELERATION;
  }
  if (m_nextBuffGroup->padding_right() >= EDGE) endSlide();
}

void SkillConnect_UI::endSlide() {
  // The last step may overshoot, so the padding is set to the edge exactly.
  m_nextBuffGroup->setPadding_right(EDGE);
  m_nextBuffGroup->SetVisible_NoAnim(false);
  // The sliding label only carries the text in; the resting one takes it over, leaving the other
  // free for the next buff.
  m_buff->setText(m_nextBuff->text());
  m_buffGroup->SetVisible_NoAnim(true);
  setAlpha(*m_buffGroup, 1);
  m_slideSpeed = FIRST_SPEED;
  m_slides = false;
}
